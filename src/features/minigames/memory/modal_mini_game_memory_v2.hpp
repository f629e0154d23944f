#pragma once

#include "features/minigames/games/prize_minigame.hpp"
#include "features/minigames/memory/memory_mini_game_controller.hpp"

class MonoTray2;
class SharedMinigameMemoryCard;

// Pairs: eight cards on an open book, with four prizes. The player sees them all while they are dealt, then they turn
// and change places.
class ModalMiniGameMemoryV2 : public PrizeMinigame, public MemoryTable {
    REGISTERED_CLASS
public:
    // `payout` lists the prizes, rows of "mini_game_memory".
    static ModalMiniGameMemoryV2* Make(const Text& gameId, const Text& payout, const Text& payoutId);

    void startTitleAnim(Action callback) override;
    void playIncorrectFeedback(Action callback) override;
    int32_t decreaseLifeCount() override;
    void pairFound() override;
    void setGameOver(bool won) override;

private:
    void start(const Text& gameId, const Text& payout);
    void populateCardData();
    void playShuffleAnim(Action callback);
    void cardsToCentre(Action callback);
    void flipAllCards();
    void setAllCards();

    // Authored.
    Ref<Object> _titleScreen, _lossScreen;
    Ref<Image> _rainbow, _cloudLeft, _cloudRight;
    Ref<Object> _title;
    Ref<Object> _lifeCounter;
    int32_t _lifeAmount = 3;
    Ref<MonoTray2> _stagingTray2;
    Ref<Object> _gridAnchorParent, _particleLayer;
    Ref<Image> _incorrectFeedBack;
    SoundClipPtr _levelUpSfx, _incorrectSfx, _cardDealSfx, _cardFlipSfx, _lossSfx;
    std::vector<SpritePtr> _figures, _partners;  // what belongs together stands at the same place in both

    std::vector<Ref<Object>> _lifeCounters;
    std::vector<Ref<SharedMinigameMemoryCard>> _cards;
    std::shared_ptr<MemoryMiniGameController> _gameController;
    Prizes _payouts;
};
