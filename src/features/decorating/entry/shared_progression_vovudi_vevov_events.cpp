#include "features/decorating/entry/shared_progression_vovudi_vevov_events.hpp"

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/game/per_player.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/scroller/modal_vovudi_vevov_scroll_single1.hpp"
#include "features/gifts/returning/login_rewards_live_operation.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/canvas/bring_forward.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/widgets/shared_popup_text.hpp"
#include "net/commands/account/profile.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/alerts/red_dot.hpp"
#include "sync/conversion/modal_items_converted.hpp"

using RoomsButton = SharedProgressionVovudiVevovEvents;

namespace {
// What the server has changed a season's supplies into. It says so until it has heard that he has read it.
constexpr const char* soldLeftovers = "leftovers_sold";
const PerPlayer<Text> toldLeftovers;
}  // namespace

const ClassInfo RoomsButton::info("SharedProgressionVovudiVevovEvents", &MonoStateMachine::info, makes<RoomsButton>(),
                                  {field("_levelReq", &RoomsButton::_levelReq), field("_alert", &RoomsButton::_alert),
                                   field("_greyScaleMat", &RoomsButton::_greyScaleMat),
                                   field("_lockedPopupText", &RoomsButton::_lockedPopupText),
                                   field("_tutorialHighlight", &RoomsButton::_tutorialHighlight),
                                   field("_featureUnlockId", &RoomsButton::_featureUnlockId)},
                                  {method("tapMe", &RoomsButton::tapMe),
                                   method("setButtonTutorialHighlight", &RoomsButton::setButtonTutorialHighlight)});

// Until the keys have come, and from a tap until the dialog or its loading screen lies over the lobby.
class RoomsButton::StateLoading : public MonoState {};

class RoomsButton::StateUnlocked : public StateOf<RoomsButton> {
    void enter() override { _m->_greyScaleMat->setNumber("_GreyscaleBlend", 0); }
};

class RoomsButton::StateLocked : public StateOf<RoomsButton> {
    void enter() override {
        _m->_greyScaleMat->setNumber("_GreyscaleBlend", 1);
        _m->_alert->setupCustom(nullptr);
        _m->_levelReq->setText(std::to_string(Helpers::getFeatureLevelReq(_m->_featureUnlockId)));
        // That level is often reached right here, in the lobby.
        Game::Me()->defaultRow()->onUpdate.add(this, [this](TabulonRow*) {
            if (Helpers::IsFeatureUnlocked(_m->_featureUnlockId)) _m->getKeys(_m->_chickletKeys);
        });
    }
};

void RoomsButton::onCreated() {
    MonoStateMachine::onCreated();
    toState<StateLoading>();
    LiveOps::OnGathered->add(this, [this] {
        if (!state<StateLoading>()) getKeys(_chickletKeys);
    });
}

void RoomsButton::getKeys(List keys) {
    _chickletKeys = std::move(keys);
    _featuredEventLiveOps.clear();
    _following.clear();
    _currentVVTemplateData = Map();
    for (const Value& key : _chickletKeys) {
        Map data = Helpers::GetPrefabData(key.text()).value_or(Map());
        LiveOperation* op = LiveOps::FindItemByData(data);
        if (!op) continue;
        // The season's free box is an operation of its own, and is ready after it.
        for (LiveOperation* counted :
             std::initializer_list<LiveOperation*>{op, op->getChildOp<LoginRewardsLiveOperation>()}) {
            if (!counted) continue;
            _featuredEventLiveOps.push_back(counted);
            _following.emplace_back(counted->onReady.add(this, &RoomsButton::setUpAlerts));
        }
        _following.emplace_back(op->onEnded.add(this, &RoomsButton::onEventEnded));
        if (data.has("active_ml") && TabulonML::Make(data["active_ml"])->canAfford()) _currentVVTemplateData = data;
    }
    if (!Helpers::IsFeatureUnlocked(_featureUnlockId)) return (void)toState<StateLocked>();
    toState<StateUnlocked>();
    setUpAlerts();
}

void RoomsButton::onEventEnded() {
    Game::WaitOneFrame(whileAlive(this, [this] { getKeys(_chickletKeys); }));
}

Text RoomsButton::dialogKey() const {
    return Convert::text(_currentVVTemplateData["modal_prefab"]);
}

void RoomsButton::setUpAlerts() {
    if (state<StateLocked>()) return;
    if (!AlertManager::Initialized())  // a frame after them, so that the seasons have made theirs
        return AlertManager::whenInitialized(this, [this] { nextFrame([this] { setUpAlerts(); }); });
    std::vector<AlertPtr> alerts;
    for (const Ref<LiveOperation>& op : _featuredEventLiveOps)
        if (op && op->active()) alerts.push_back(op->alertList() ? op->alertList() : op->alert());
    if (Value points = dialogKey().empty() ? Value() : Helpers::PrefabGet(dialogKey(), "designer_points_id");
        !points.none())
        alerts.push_back(AlertManager::GetOrCreateAlert(Convert::text(points).string() + "_milestones",
                                                        Constants::Alerts::AlertMilestones, {points}));
    alerts.push_back(AlertManager::GetAlert("DesignerPass"));
    _alert->setupCustom(std::make_shared<AlertList>(std::move(alerts)));
}

void RoomsButton::tapMe() {
    if (state<StateLoading>()) return;
    if (state<StateUnlocked>()) getKeys(_chickletKeys);  // a season may have begun since
    if (state<StateUnlocked>() && Helpers::GetPrefabRow(dialogKey())) return openVovudiVevov();
    SoundPlayer::PlaySound("effects/tap-locked");
    Text name = TypeSelect::Select("feature_unlocks", _featureUnlockId)->getString("name");
    if (state<StateLocked>())
        _lockedPopupText->animateScrollUpAndFade({name, std::to_string(Helpers::getFeatureLevelReq(_featureUnlockId))});
    else
        _lockedPopupText->animateScrollUpAndFadeCustom(StringLocalized("decor_no_season"));
}

void RoomsButton::openVovudiVevov() {
    auto* loading = toState<StateLoading>();
    MonoModal::OnModalOpen->add(loading, [this](MonoModal&) { toState<StateUnlocked>(); });
    ModalVovudiVevovScrollSingle1::Make({}, dialogKey());
}

void RoomsButton::onFrame() {
    MonoStateMachine::onFrame();
    Text sold = Game::Me() ? Game::Me()->personal()->getString(soldLeftovers) : Text();
    if (sold.empty() || sold == *toldLeftovers || ContextQueue::popsDisabled() || isLobbyBusy()) return;
    *toldLeftovers = sold;
    Value sale = Json::read(sold.view());
    TypeRowPtr group = TypeSelect::Select("item_conversion_groups", Helpers::ToInt32(sale["group"]));
    Value dialog = group ? group->getJsonDictionary("display_content").value_or(Map())["prefab"] : Value();
    if (dialog.none()) return;
    ModalItemsConverted::Make(
        [=](ModalItemsConverted& shown) {
            shown.init(group, Helpers::ToInt32(sale["count"]), nullptr, TabulonML::Make(sale["paid"]), {});
            shown.onClose.add([] {
                // The next season may leave exactly the same behind.
                ServerBase::SettingPersonal(soldLeftovers, "", [](const ServerRequest&) { *toldLeftovers = {}; });
            });
        },
        Convert::text(dialog));
}

void RoomsButton::setButtonTutorialHighlight(int32_t enable) {
    _tutorialHighlight->setActive(enable == 1);
    Helpers::bringForward(object(), enable == 1);
}
