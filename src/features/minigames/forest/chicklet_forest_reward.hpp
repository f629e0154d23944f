#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/sprite.hpp"
#include "features/minigames/forest/forest_mini_game_controller.hpp"
#include "framework/lists/mono_chicklet.hpp"

class MLDisplay;
class Particles;

// One of the nine cards of Forest Post: a bush, a stump or a letterbox with a prize, behind which there may be a gate.
class ChickletForestReward : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initData(const TypeRowPtr& row, int32_t rewardNum, const std::shared_ptr<ForestMiniGameController>& game);

    void tapChoice();
    bool wasTapped() const { return _wasTapped; }  // and counted

    // Before the game: shows the prize and, if it is there, the gate; then takes both away again.
    void revealStart();
    void fadeRewardToken();
    void fadeArrows();

    void dimImage(double seconds = 0.5);  // it is not its turn
    void unDimImage();
    void revealRewardToken();            // it was picked
    void changeState(bool isFinalPath);  // shows what was behind it

private:
    using MonoChicklet::initData;
    void showFace(const SpritePtr& face);
    void popToken();

    // Authored.
    Ref<Image> _face, _gateArrow;
    std::vector<SpritePtr> _tierObjects;
    SpritePtr _gate, _correct, _incorrect;
    Ref<CanvasGroup> _reward;
    Ref<MLDisplay> _rewardML;
    Ref<Particles> _selectSplash;
    float _arrowBounceDuration = 0.35f, _arrowBounceStrength = 24;
    Colour _dimColor{0.62f, 0.62f, 0.75f, 1};

    std::weak_ptr<ForestMiniGameController> _gameController;
    int32_t _rewardNum = 0;
    bool _isPath = false, _wasTapped = false;
};
