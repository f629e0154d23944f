#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/draw/sprite.hpp"
#include "features/minigames/memory/memory_mini_game_controller.hpp"
#include "framework/lists/mono_chicklet.hpp"

class CanvasGroup;
class Image;
class MLDisplay;

// A card of Pairs: its back, or a picture with the prize that lies under both cards of its pair. Dealt face up.
class SharedMinigameMemoryCard : public MonoChicklet, public MemoryCard {
    REGISTERED_CLASS
public:
    struct Game {
        std::weak_ptr<MemoryMiniGameController> controller;
        Ref<Object> particleLayer;  // above all cards
        SpritePtr figure;
    };
    void initData(const TypeRowPtr& row, Game game);
    void setCardDealt() { _cardDealt = true; }  // from now on it is heard when it turns

    void selectCard();

    int32_t cardNum() const override { return type()->id(); }
    bool matched() const override { return _matched; }
    void tryFlip(Action callback = {}) override;
    void lockCard(bool lock) override;
    void setCardMatched(bool playSound) override;

    class StateFaceUp;
    class StateFaceDown;

private:
    using MonoChicklet::initData;

    // Authored.
    Ref<Object> _cardFront, _cardBack, _matchCard;
    Ref<Image> _cardFrontImage, _figure;
    SpritePtr _cardSetCorrect;
    Ref<MLDisplay> _rewardImage;
    Ref<CanvasGroup> _taps;
    Ref<Object> _aura;  // rises from a pair
    SoundClipPtr _cardFlip, _wonRound;

    Game _game;
    bool _matched = false, _cardDealt = false;
};
