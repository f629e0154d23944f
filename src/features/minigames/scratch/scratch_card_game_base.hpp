#pragma once

#include "common/audio/clip_field.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_table.hpp"
#include "features/minigames/games/mono_minigame.hpp"

class AudioSource;
class MonoTray2;
class Particles;
class ScratchTile;

// Base of the scratch cards. The server has chosen the win before the card opens; the player rubs all fields free, the
// card reports its rewards and hands them over. Wax crumbles where the finger rubs, and one hears it.
//
// A card lays its boards in `setUp` and registers a function Make. MiniGameInvoker calls it with five texts: the game's
// type, the rewards as "[12,40]", whether they are to be reported, the card's id in "scratch_cards", and its template.
class ScratchCardGameBase : public MonoMinigame {
    REGISTERED_CLASS
public:
    void tapAutoScratch();  // one field after another; the payout then claims itself
    void processInput() override { tapAutoScratch(); }

    // By the fields.
    void rubbed(Vec2 finger);
    void updateChickletCount(ScratchTile& opened);

    // A prize as it is printed: where the game tells only a power-up's rarity, so does the card.
    static TabulonMLPtr printed(const TabulonMLPtr& prize);

protected:
    struct Win {
        std::vector<int32_t> rewards;  // ids of "scratch_rewards"
        int32_t quality = 0;           // of the first
        TabulonMLPtr payout;           // of all
    };
    // Throws GameError when there is no such win.
    static Win readWin(const Text& payoutIds);
    template <class Card>
    static Card* open(const Text& path, const Text& payoutIds, const Text& scratchId, bool reports = true) {
        Win win = readWin(payoutIds);
        auto* card = Helpers::Create<Card>(path);
        if (card) card->begin(std::move(win), scratchId, reports);
        return card;
    }

    // Fills the trays. Gives the fields, in the order of the board.
    virtual std::vector<ScratchTile*> setUp(const Win& win) = 0;
    virtual void tileOpened(ScratchTile& tile) { (void)tile; }

    // What this card could have paid as well: to be drawn by "weight" for the places that don't win.
    TypeTablePtr decoys() const;

    // Authored.
    Ref<MonoTray2> _leftGrid2, _rightGrid2;

private:
    void begin(Win win, const Text& scratchId, bool reports);
    void finish();
    void rewardPlayer();
    void onFrame() override;

    // Authored.
    Ref<Object> _card, _quickScratch, _closeButton;
    Ref<AudioSource> _audioSource;
    Ref<Particles> _crumbs;
    TextLocalized _textReady;
    SoundClipPtr _gameDoneSfx;

    Win _win;
    std::vector<Ref<ScratchTile>> _tiles;
    bool _reports = true;  // else the server has paid the win beforehand
    bool _autoClaim = false;
    double _rubsUntil = 0;  // game time
};
