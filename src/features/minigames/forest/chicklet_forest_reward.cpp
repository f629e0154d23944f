#include "features/minigames/forest/chicklet_forest_reward.hpp"

#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"

using ForestCard = ChickletForestReward;

const ClassInfo ForestCard::info("ChickletForestReward", &MonoChicklet::info, makes<ForestCard>(),
                                 {field("_face", &ForestCard::_face), field("_gateArrow", &ForestCard::_gateArrow),
                                  field("_tierObjects", &ForestCard::_tierObjects), field("_gate", &ForestCard::_gate),
                                  field("_correct", &ForestCard::_correct),
                                  field("_incorrect", &ForestCard::_incorrect), field("_reward", &ForestCard::_reward),
                                  field("_rewardML", &ForestCard::_rewardML),
                                  field("_selectSplash", &ForestCard::_selectSplash),
                                  field("_arrowBounceDuration", &ForestCard::_arrowBounceDuration),
                                  field("_arrowBounceStrength", &ForestCard::_arrowBounceStrength),
                                  field("_dimColor", &ForestCard::_dimColor)},
                                 {method("tapChoice", &ForestCard::tapChoice)});

void ForestCard::initData(const TypeRowPtr& row, int32_t rewardNum,
                          const std::shared_ptr<ForestMiniGameController>& game) {
    MonoChicklet::initData(row);
    _rewardNum = rewardNum;
    _gameController = game;
    _isPath = game->isGate(rewardNum);
    _rewardML->fillDisplay(row->getZML("payout"));
    _reward->object().setScale(0);
    _gateArrow->object().setActive(false);
    _face->setSprite(_tierObjects[static_cast<size_t>(ForestMiniGameController::tierOf(rewardNum))]);
}

void ForestCard::tapChoice() {
    if (auto game = _gameController.lock()) game->addReward(_rewardNum, type()->id(), [this] { revealRewardToken(); });
}

// Before the game

void ForestCard::revealStart() {
    popToken();
    if (!_isPath) return;
    showFace(_gate);
    _gateArrow->object().setActive(true);
    tween::moveBy(_gateArrow->object(), {0, _arrowBounceStrength}, _arrowBounceDuration).loops(-1, Loop::Yoyo);
}

void ForestCard::fadeRewardToken() {
    tween::fadeTo(_reward.get(), 0, 0.4);
}

void ForestCard::fadeArrows() {
    if (!_isPath) return;
    tween::fadeTo(_gateArrow.get(), 0, 0.4);
    showFace(_tierObjects[static_cast<size_t>(ForestMiniGameController::tierOf(_rewardNum))]);
}

// During the game

void ForestCard::dimImage(double seconds) {
    tween::colourTo(_face.get(), _dimColor, seconds);
}

void ForestCard::unDimImage() {
    tween::colourTo(_face.get(), Colour::white, 0.5);
}

void ForestCard::revealRewardToken() {
    _wasTapped = true;
    _selectSplash->play();
    _reward->object().setRotation(15);
    tween::turnTo(_reward->object(), 0, 0.5);
    popToken();
}

void ForestCard::popToken() {
    _reward->setAlpha(1);
    tween::scaleTo(_reward->object(), 1, 0.5).from(Vec2{}).ease(Ease::OutBack);
}

// The other two follow the one that was picked, and stay in its shadow.
void ForestCard::changeState(bool isFinalPath) {
    if (isFinalPath) return;
    double later = _wasTapped ? 0 : 0.7;
    afterSeconds(later, [this] {
        showFace(_isPath ? _correct : _incorrect);
        if (!_wasTapped) dimImage(0.2);
    });
}

// It squashes, and is something else when it springs back.
void ForestCard::showFace(const SpritePtr& face) {
    Object& picture = _face->object();
    Sequence(this)
        .append(tween::scaleTo(picture, {1.12f, 0.5f}, 0.12).ease(Ease::InSine))
        .call([this, face] { _face->setSprite(face); })
        .append(tween::scaleTo(picture, 1, 0.5).ease(Ease::OutBack, 2.5));
}
