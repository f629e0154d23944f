#pragma once

#include "common/localization/text_localized.hpp"
#include "features/minigames/games/prize_minigame.hpp"
#include "features/minigames/potion/potion_recipe.hpp"

class Button;
class MLDisplay;
class Particles;
class Puppet;

// The potion kitchen: Sidonie brews, and the player repeats it, three potions, then five, then all eight. He may tap
// ahead while a bottle still flies.
class ModalMiniGamePotionv2 : public PrizeMinigame {
    REGISTERED_CLASS
public:
    using Potion = PotionRecipe::Potion;
    enum class PotionMaster : uint8_t { Witch, User };

    // `payoutId` lists one prize for each round, rows of "mini_game_potions".
    static ModalMiniGamePotionv2* Make(const Text& gameId, const Text& payouts, const Text& payoutId);

    void tapStart();
    void tapPotion(int32_t potionId);

    class StateStartUp;
    class StateWitch;
    class StatePlayer;
    class StateOver;

private:
    void start(const Text& gameId, const Text& payoutId);
    void parsePayout(const Text& payoutId);
    void offerPotions();
    bool trembles(Potion potion);
    void validatePotion(Potion potion);
    void turnChange(PotionMaster master, Action callback);
    void animatePotion(Potion potion, Action callback);
    void splash(Potion potion);
    void showSteps(int32_t done);
    void showRound();
    void markRoundDone();
    Prizes won() const;
    void newRound();

    // Authored, for each potion.
    std::vector<Ref<Object>> _potions, _potionRings;
    std::vector<Colour> _brewColours;
    std::vector<SpritePtr> _bubbles;
    std::vector<SoundClipPtr> _notes;  // one can remember them by ear, too

    // For each round.
    std::vector<Ref<CanvasGroup>> _chickletCanvasGroups;
    std::vector<Ref<MLDisplay>> _mlDisplays;
    std::vector<Ref<Object>> _checkMarks, _steps;
    std::vector<Ref<Particles>> _rewardSparkles;

    TextLocalized _textTurn, _levelText;
    Ref<Object> _yourTurn;
    Ref<Image> _midDim;
    Ref<Object> _cauldron, _brewPlace, _flights;
    Ref<Image> _brew, _brewGlow, _splash, _face;
    SpritePtr _soup, _stepOpen, _stepDone, _faceCalm, _faceWatch, _faceGlad, _faceOops;
    Ref<Object> _bubble;
    Ref<Puppet> _witch;

    Ref<Object> _actionDisplay, _startScreen;
    std::vector<Ref<Object>> _swirls, _glyph;
    float _glyphSpeed = 0.1f;
    Ref<Button> _startButton;
    SoundClipPtr _wonRoundSfx, _oopsSfx, _turnChangeSfx, _callToActionSfx, _startGameSfx, _bottleSfx;

    PotionRecipe _recipe;
    Prizes _rewardIds;
    bool _potionsEnabled = false;
    Potion _tapped{};
    double _tappedAt = 0;
    Sequence _ribbon;  // that says whose turn it is
    Tween _wobble;     // of the cauldron
};
