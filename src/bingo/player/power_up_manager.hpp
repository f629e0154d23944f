#pragma once

#include <map>

#include "bingo/card/bingo_card_cell.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/audio/clip_field.hpp"

class BingoInformation;
class BingoPlayer;

// The local player's power-ups in one round. Daubs of called numbers fill a charge; when it is full one of his
// power-ups is drawn, and waits to be used. The room's display shows all this, and decides when that is.
class PowerUpManager : public Tracked {
public:
    enum class PowerUpStatus { NotReady, Ready, Consuming };

    PowerUpManager(BingoPlayer& bingoPlayer, BingoInformation& bingoInformation);

    Event<float> onProgressChange;
    Event<const TypeRowPtr&, bool> onPowerUpSet;  // and whether he has none left; not for one of a rigged order
    Event<const TypeRowPtr&> onPowerUpUse;        // before it works
    Event<> onNoInventory;                        // there was nothing to draw
    Event<> onExchanged;                          // what waited would have done nothing any more
    Event<float> onBankedPowerUp;
    Event<> onShopClosed;
    Event<> onAutoPowerUpsUpdated;
    Event<> onAutoPowerUpUsed;  // the display shall act as if it was tapped

    float progress() const { return _progress; }  // 0 to 1
    PowerUpStatus status() const { return _status; }
    bool powerUpReady() const { return _status == PowerUpStatus::Ready; }
    const TypeRowPtr& powerUp() const { return _powerUp; }  // drawn and not yet used, or none
    const TypeRowPtr& lastPowerUp() const { return _lastPowerUp; }
    void preparePowerUp();
    static bool hidesPrize(const TypeRow& powerUp);  // which is won by a later daub
    bool canUse() const;                             // one is drawn, and he has it or its price
    void requestUse();
    void setUseSound(SoundClipPtr clip) { _usePowerUp = std::move(clip); }
    int32_t getPowerupUsed(int32_t id) const;
    int32_t powerUpsUsed() const;

    // Out of stock a power-up is bought as it is used.
    bool noInventory() const { return _noInventory; }
    bool noItemsUsable() const;
    bool canAffordCurrentPowerup() const;
    void openShop();
    bool shopOpen() const { return _shopOpen; }
    void onStockupClosed() { preparePowerUp(); }
    bool hasStock() const { return !inStock().empty(); }  // now; `noInventory` is of the last draw or use

    // Automatic use; daubs on a full charge are then kept for the next.
    bool autoPowerupEnabled() const { return _autoPowerupEnabled; }
    void setAutoPowerupEnabled(bool enabled) { _autoPowerupEnabled = enabled; }
    void toggleAutoPowerUp();  // through the server
    void autoPowerUpFlow();    // by the display, when the charge is full
    bool nextDaubPowerUp() const;
    bool fastmodeEnabled() const { return _fastmode; }
    bool hasBankedPowerup() const { return _hasBankedPowerup; }
    void checkBankedPowerUp();
    void requestBankedPowerUp();

    // A lesson tells him to tap the next one: it does not fire by itself.
    void tutorialPowerup() { _tutorialPowerup = true; }
    bool waitsForTap() const { return _tutorialPowerup; }

private:
    void setUpRoom(const BingoRoomSettingsPtr& settings);
    void charge(BingoCardCell& cell, BingoCardCell::Reason reason);
    void setDaubs(int32_t daubs);
    std::vector<TypeRowPtr> allowed() const;
    bool hasItsEffect(const TypeRow& powerUp) const;
    void exchangeWhatIsWon();
    std::vector<TypeRowPtr> inStock() const;
    std::vector<TypeRowPtr> forSale() const;
    std::vector<TypeRowPtr> worthNow(std::vector<TypeRowPtr> candidates) const;
    bool chooseRigged();
    void updateAvailability(const TypeRow& powerUp);
    TypeRowPtr draw(const std::vector<TypeRowPtr>& candidates) const;
    void apply(const TypeRow& powerUp);
    void rollOver();

    BingoPlayer& _bingoPlayer;
    BingoInformation& _bingoInformation;
    PowerUpStatus _status = PowerUpStatus::NotReady;
    float _progress = 0;
    int32_t _daubs = 0, _rollOverDaubs = 0, _daubsPerPowerup = 1;
    int32_t _rarityGroup = 1;
    std::vector<int32_t> _activePowerUpTypes, _riggedList;
    std::vector<int32_t> _usedLimitedPowerups;  // not drawn again in this round, unless he has new ones
    size_t _riggedIndex = 0;
    TypeRowPtr _powerUp, _lastPowerUp;
    std::map<int32_t, int32_t> _powerupUsed;
    bool _noInventory = false, _shopOpen = false, _tutorialPowerup = false;
    bool _autoPowerupEnabled = false, _hasBankedPowerup = false, _fastmode = false;
    SoundClipPtr _usePowerUp;
};
