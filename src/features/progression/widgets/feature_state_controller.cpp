#include "features/progression/widgets/feature_state_controller.hpp"

#include "common/rules/feature_unlocks.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/root/game.hpp"
#include "framework/widgets/shared_popup_text.hpp"

class FeatureStateController::ParentState : public StateOf<FeatureStateController> {};
class FeatureStateController::StateLocked : public ParentState {
    void enter() override { _m->dress(_m->_grayScaleMaterial); }
};
class FeatureStateController::StateUnlocked : public ParentState {
    void enter() override { _m->dress(nullptr); }
};

const ClassInfo FeatureStateController::info(
    "FeatureStateController", &MonoStateMachine::info, makes<FeatureStateController>(),
    {field("_featureUnlockId", &FeatureStateController::_featureUnlockId),
     field("_button", &FeatureStateController::_button),
     field("_grayScaleMaterial", &FeatureStateController::_grayScaleMaterial),
     field("_lockedPopupMessage", &FeatureStateController::_lockedPopupMessage),
     field("_stringLocalizedUnlockPerGame", &FeatureStateController::_stringLocalizedUnlockPerGame),
     field("_levelReq", &FeatureStateController::_levelReq)},
    {method("determineState", &FeatureStateController::determineState),
     method("tapFeatureLocked", &FeatureStateController::tapFeatureLocked)});
const ClassInfo SharedUnlockTitle::info("SharedUnlockTitle", &MonoStateMachine::info, makes<SharedUnlockTitle>());

namespace {
const DialogSample titleSample("a title above the lobby", [] {
    if (Object* title = Helpers::CreateSceneObject("shared/unlockTitle"))
        title->get<Button>()->onTap.add([title = Ref(title)] { title->destroy(); });
});
}  // namespace

// A new level may come in the same lobby.
void FeatureStateController::onStarted() {
    determineState();
    if (!_isFeatureUnlocked && Game::Me())
        Game::Me()->defaultRow()->onUpdate.add(this, [this](TabulonRow*) {
            if (!_isFeatureUnlocked) determineState();
        });
    if (_button) _button->onTap.add(this, [this] { tapFeatureLocked(); });
}

void FeatureStateController::determineState() {
    _isFeatureUnlocked = Helpers::IsFeatureUnlocked(_featureUnlockId);
    if (_isFeatureUnlocked) return void(toState<StateUnlocked>());
    if (_levelReq) _levelReq->setText(std::to_string(Helpers::getFeatureLevelReq(_featureUnlockId)));
    toState<StateLocked>();
}

void FeatureStateController::dress(const MaterialPtr& material) {
    if (Graphic* face = _button ? _button->object().get<Graphic>() : nullptr) face->setMaterial(material);
}

void FeatureStateController::tapFeatureLocked() {
    TypeRowPtr feature = TypeSelect::Select("feature_unlocks", _featureUnlockId);
    if (_isFeatureUnlocked || !_lockedPopupMessage || !feature) return;
    List parameters{feature->getString("name"), std::to_string(Helpers::getFeatureLevelReq(_featureUnlockId))};
    if (!_stringLocalizedUnlockPerGame.empty() && Helpers::featureUnlockedByGamesPlayed(_featureUnlockId))
        _lockedPopupMessage->animateScrollUpAndFadeCustom(StringLocalized(_stringLocalizedUnlockPerGame), parameters);
    else
        _lockedPopupMessage->animateScrollUpAndFade(parameters);
}

void SharedUnlockTitle::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::UI);
}
