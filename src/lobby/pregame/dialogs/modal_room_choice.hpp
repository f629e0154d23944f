#pragma once

#include "engine/template/template.hpp"
#include "framework/dialogs/mono_modal.hpp"

class ChickletPreGame;
class Image;
class LiveOperation;
class MonoTray2;
class SharedAutoPlayToggle;
class SharedCardCountSelectorV3;
class SharedStreakBlastDisplay;

// What the dialogs before a round have in common: a tile for each light of one group of rooms, the choice of cards that
// all tiles follow, the switch for auto play and the lamps of the streak. They open in the lobby, and on the bingo
// screen after a round.
class ModalRoomChoice : public MonoModal {
    REGISTERED_CLASS
public:
    void make() override;
    void processInput() override;  // not while a round is being ordered
    void close() override;         // after a round it leads to the lobby

    const std::vector<Ref<ChickletPreGame>>& chicklets() const { return _chicklets; }
    void updateCardBoostDisplays();

protected:
    Value entry(std::string_view key) const { return data() ? (*data())[key] : Value(); }
    static bool afterARound();

    // One for each template, while the group has rooms.
    void makeChicklets(int32_t roomGroup);
    virtual void initPregameChicklet(ChickletPreGame& chicklet);

    void followStreak();

    Ref<Image> _background;
    Ref<Object> _minigameButton;
    Ref<SharedCardCountSelectorV3> _cardSelector;
    std::vector<Ref<ChickletPreGame>> _chicklets;

private:
    void showStreak();
    void awaitNextStreak();
    void checkWebPurchase();
    void arrive();

    // Authored.
    Ref<MonoTray2> _boostersTray2;
    std::vector<TemplateRef> _boostChicklets;
    Ref<SharedAutoPlayToggle> _autoPlayArea;
    Ref<Object> _fastModeMessage, _fastModeMessageAnchor;
    Ref<SharedStreakBlastDisplay> _streakBlastDisplay;

    ScopedConnection _upcomingBingoStreak;
};
