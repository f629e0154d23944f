#pragma once

#include "display/counters/shared_inventory_rows.hpp"

// Counts all the player's power-ups as one number, with those that are still currencies and have no kind yet. It
// watches the amounts that he is shown, so its screen needs a LocalInventoryManager.
class SharedPowerupDisplay1 : public SharedInventoryTabulonRowSet {
    REGISTERED_CLASS
public:
    static bool IsPowerUp(std::string_view rowSet, int32_t rowKey);

    void initialize() override;
    void addListeners() override;
    void removeListeners() override { _rowChanges.clear(); }
    int32_t getCurrentValue() override;
    int32_t getPowerUpCurrencyAmount() const;
    void updateDisplayValue(Action onComplete = {}, float duration = 0.25f) override;  // always takes as long
    static void resetInventoryDisplay();                                               // to the server's amounts

    // A tutorial lets it count between numbers of its own.
    void tutorialOverrideFrom(int32_t fromAmount);
    void tutorialOverrideTo(int32_t toAmount) { hardSetValue(toAmount); }

    void tapPowerups();
    void tapPowerupInfo();
    virtual void hideShopButton();
    Image* icon() const { return _icon.get(); }

private:
    // Authored.
    Ref<Image> _icon;
    Ref<Object> _shopButton;

    std::vector<ScopedConnection> _rowChanges;
};
