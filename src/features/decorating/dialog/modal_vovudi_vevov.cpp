#include "features/decorating/dialog/modal_vovudi_vevov.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/scene_helpers/music.hpp"
#include "common/settings/constants_passes.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/preloading.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "features/decorating/boxes/modal_supply_box_open.hpp"
#include "features/decorating/boxes/shared_supply_box_gift.hpp"
#include "features/decorating/dialog/paying_reply.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/items/chicklet_vovudi_vevov.hpp"
#include "features/decorating/progress/shared_vovudi_vevov_progress.hpp"
#include "features/decorating/recipe/modal_recipe_crafting1.hpp"
#include "features/decorating/scroller/shared_vovudi_vevov_icon_tray.hpp"
#include "features/decorating/side/side_dialogs.hpp"
#include "features/gifts/returning/login_rewards_live_operation.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/previews/shared_preview_area.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/passes/designer/designer_levels.hpp"
#include "features/passes/designer/shared_designer_points_icon.hpp"
#include "features/passes/salon/shared_designer_pass.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/tutorial/mascot/shared_mascot_dialog.hpp"
#include "features/tutorial/mascot/shared_tutorial_popup.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_observers.hpp"
#include "framework/screens/pop_up_turns.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "framework/widgets/shared_background_fade.hpp"
#include "net/commands/live/schedule.hpp"
#include "net/commands/progress/tutorials.hpp"
#include "net/pipeline/server_time.hpp"

using Decorating = ModalVovudiVevov;

const ClassInfo Decorating::info(
    "ModalVovudiVevov", &MonoModal::info, makes<Decorating>(),
    {field("_headerParent", &Decorating::_headerParent), field("_progressInfo", &Decorating::_progressInfo),
     field("_preview", &Decorating::_preview), field("_endPreview", &Decorating::_endPreview),
     field("_animationScreen", &Decorating::_animationScreen), field("_eventIdText", &Decorating::_eventIdText),
     field("_skipButton", &Decorating::_skipButton), field("_supplyBoxGift", &Decorating::_supplyBoxGift),
     field("_sharedDesignerPass", &Decorating::_sharedDesignerPass),
     field("_sharedDesignerPointsIcon", &Decorating::_sharedDesignerPointsIcon)},
    {method("tapHelp", &Decorating::tapHelp), method("tapStorage", &Decorating::tapStorage),
     method("tapShop", &Decorating::tapShop), method("tapProfile", &Decorating::tapProfile),
     method("tapClose", &Decorating::tapClose), method("tapBack", &Decorating::tapBack),
     method("tapSkipButton", &Decorating::tapSkipButton),
     method("tryEnableSkipButton", &Decorating::tryEnableSkipButton),
     method("disableSkipButton", &Decorating::disableSkipButton), method("starterBoxCame", &Decorating::starterBoxCame),
     method("starterBoxPutAway", &Decorating::starterBoxPutAway), method("hammerRests", &Decorating::hammerRests),
     method("payStartSupplyBoxTutorial", &Decorating::payStartSupplyBoxTutorial)});

namespace {
constexpr const char* pieceLesson = "roomsFirstPiece";
}

// Shows one node, and watches for the moment when that can be crafted.
class Decorating::ParentState : public StateOf<Decorating> {
public:
    const CraftingNode& node() const { return *_node; }

protected:
    void setNode(const CraftingNode& node, SharedCraftingProgress::NodeType type, void (Decorating::*layOut)()) {
        _node = node;
        for (const char* column : {"cost", "req_ml"}) {
            TabulonML& watched = *_watched.emplace_back(node.nodeRow()->getZML(column));
            watched.activateEvents();
            watched.onProgress.add(this, [this](TabulonML&) { _m->checkNodeComplete(); });
        }
        _m->createCraftingNodes(node);
        _m->_progressInfo->init(type, node, _m->_op->isPremiumRoot(node), *_m->_op);
        _m->afterSeconds(0.1, whileHere([this, layOut] { (_m->*layOut)(); }));
        _m->checkNodeComplete();
    }

private:
    std::optional<CraftingNode> _node;
    std::vector<TabulonMLPtr> _watched;
};

class Decorating::StateArea : public ParentState {
    void enter() override {
        setNode(*_m->_activeAreaNode, SharedCraftingProgress::NodeType::Area, &Decorating::areaBoundsSetup);
    }
};

class Decorating::StateRoom : public ParentState {
    void enter() override {
        setNode(*_m->_activeRoomNode, SharedCraftingProgress::NodeType::Room, &Decorating::roomBoundsSetup);
    }
    void exit() override { _m->clearRoom(); }
};

Decorating* Decorating::Open() {
    return findDialog<Decorating>();
}

ProgressCraftingLiveOperation* Decorating::op() const {
    return _op.get();
}
SharedVovudiVevovIconTray* Decorating::roomTray() const {
    return _roomTray.get();
}
SharedVovudiVevovIconTray* Decorating::decorTray() const {
    return _decorTray.get();
}
SharedVovudiVevovProgress* Decorating::progressInfo() const {
    return _progressInfo.get();
}
Value Decorating::setting(std::string_view key) const {
    return data() ? (*data())[key] : Value();
}

// Opening

void Decorating::make() {
    MonoModal::make();
    disableSkipButton();
    setAnimationScreen(false);
    _op = dynamic_cast<ProgressCraftingLiveOperation*>(
        LiveOps::FindItemByContentId(Helpers::ToInt32(setting("scheduler_id"))));
    _eventIdText->object().setActive(_op && Game::Me()->isDev());
    _endPreview->object().setActive(false);
    if (_op && !_op->Nodes().empty()) return setUp();
    _op = nullptr;
    _headerParent->setActive(false);
    _preview->object().destroy();
}

void Decorating::setUp() {
    ModalBlocker::OnBlockerCreated->add(this, [this](ModalBlocker& blocker) {
        if (_tutorialActive) _createdBlockers.push_back(&blocker);
    });
    SharedMascotDialog::OnMascotDialogCreated->add(
        this, [this](SharedMascotDialog& dialog) { _createdDialogs.push_back(&dialog); });
    SharedTutorialPopup::onTutorialSkipped->add(this, [this] {
        _tutorialActive = false;
        disableSkipButton();
    });
    _eventIdText->setText("id: " + std::to_string(_op->id()));
    setupCraftingNodes();
    _op->endPauseSet();
    _endPreview->init(_op->title());
    _activeAreaNode = _op->hasReset() ? _op->getActiveParentNode() : _op->getStarterArea();
    showArea();

    if (_op->ended() || _op->isReady()) {
        _preview->object().destroy();
        _op->ended() ? startTimer() : onReady();
    } else {
        _preview->object().setActive(true);
        _preview->init(*_op);
        _readyFlag = _op->onReady.add(this, &Decorating::onReady);
    }
    bool hasLevels = !setting(DesignerLevels::trackKey).none();
    _sharedDesignerPointsIcon->object().setActive(hasLevels);
    if (hasLevels) _sharedDesignerPointsIcon->setup(*_op);
    const Value pool = setting("modal_pool");
    Helpers::CreatePooledObjects(mapIn(pool));
}

void Decorating::onReady() {
    if (auto* gifts = _op->getChildOp<LoginRewardsLiveOperation>()) _supplyBoxGift->init(*gifts);
    _readyFlag.disconnect();
    startTimer();
    _op->playEducation(whileAlive(this, [this] {
        _op->educationPlayed();
        if (!_op->hasSeen()) ServerBase::SchedulerSetFlag(_op->id(), "has_seen", 1);
        playTutorial();
    }));
}

void Decorating::startTimer() {
    _t = TickingTimer(this, 1, [this] {
        if (ServerTime::Now() < _op->endTime()) return;
        if (_tutorialActive) _activeTutorial->giveUp();  // what it leads to goes with the season
        _t.dispose();
        _endPreview->object().setActive(true);
        afterSeconds(2, [ending = OpenModals()] {  // what has come since still shows him what he has won
            for (const Ref<MonoModal>& modal : ending)
                if (modal) modal->close();
        });
    });
}

// Rooms and areas

bool Decorating::isStateArea() const {
    return state<StateArea>();
}
bool Decorating::isStateRoom() const {
    return state<StateRoom>();
}
bool Decorating::modalAreaCraftState() const {
    return _activeAreaNode && _activeAreaNode->canCraft() == (_activeAreaNode->crafts() == 0);
}

void Decorating::showArea() {
    _activeRoomNode.reset();
    Renderer::dissolve();
    toState<StateArea>();
}

void Decorating::switchToRoom(const CraftingNode& node) {
    if (isStateRoom() && _activeRoomNode->nodeId() == node.nodeId()) return;
    _activeRoomNode = _lastVisitRoomNode = node;
    _activeAreaNode = node.getRootParent();  // at the border the header may have shown its neighbour
    Renderer::dissolve();
    toState<StateRoom>();
}

void Decorating::clearAnchor(Object& anchor) {
    anchor.destroyChildren();
}

void Decorating::checkNodeComplete() {
    auto* shown = state<ParentState>();
    if (_listenersPaused || !shown || !_op->hasReset() || !shown->node().canCraft()) return;
    CraftingNode node = shown->node();
    setPause();
    if (auto* observers = Context::Get<ContextObservers>(); observers && !_pausedObservers) {
        _pausedObservers = observers;
        observers->pause();
    }
    _lastPayout = node.nodeRow()->getZML("payout");
    auto answered =
        payingReply(this, _lastPayout, [this, node](const ServerRequest& reply) { afterCraft(node, reply); });
    MonoModal* recipe = findDialog<ModalRecipeCrafting1>();  // of its last piece, which would hide the veil
    _op->craftItem(*node.nodeRow(), WaitingVeil::until(answered, recipe ? &recipe->object() : &object()));
}

void Decorating::afterCraft(const CraftingNode& node, const ServerRequest& reply) {
    if (!reply.wasSuccessful()) {  // it is tried again when something has changed; at once, there would be no end
        releaseObservers();
        _listenersPaused = false;
        return endPause();
    }
    if (node.isRoot()) return areaCrafted(node);
    roomCrafted(node);
    AnalyticsManager::LogEvent("vv_room_complete", {{"room_id", node.nodeId()}});
}

void Decorating::releaseObservers(Action afterResume) {
    if (Ref<ContextObservers> observers = std::exchange(_pausedObservers, nullptr))
        observers->unpause(std::move(afterResume));
    else if (afterResume)
        afterResume();
}

// The listener pause

void Decorating::setPause() {
    setAnimationScreen(true);
    _listenersPaused = true;
    listenerPauseUpdated();
}

void Decorating::releasePause() {
    _listenersPaused = false;
    checkNodeComplete();
    if (!_listenersPaused) endPause();
}

void Decorating::endPause() {
    setAnimationScreen(false);
    listenerPauseUpdated();
    if (!_listenersPaused) afterListenerPauseRelease();
}

void Decorating::setAnimationScreen(bool shown) {
    if (_animationScreen) _animationScreen->setActive(shown);
}

void Decorating::setAnimationScreenIgnoreTop(bool ignore) {
    if (_animationScreen) _animationScreen->setOffsetMax({_animationScreen->offsetMax().x, ignore ? -200.f : 0});
}

bool Decorating::levelIsDue() const {
    return RewardMilestones::GetRewardMilestones(Helpers::ToInt32(setting(DesignerLevels::trackKey)))
               ->claimableCount() > 0;
}

// Its buttons

bool Decorating::showsDesignerPass() const {
    return _sharedDesignerPass->object().activeSelf();
}

void Decorating::tapHelp() {
    MonoModal::Make(showsDesignerPass() ? Text(Constants::DesignerPass::EducationPrefabKey)
                                        : Convert::text(setting("education")));
}

void Decorating::tapStorage() {
    if (!_op) return;
    ModalVovudiVevovInventory::Make(*_op, [area = _activeAreaNode](ModalVovudiVevovInventory& shed) {
        if (area) shed.beginWith(*area);
    });
}

void Decorating::tapProfile() {
    ModalProfileV2::Make({});
}

void Decorating::tapShop() {
    Helpers::OpenShop();
}

// The first visit

TypeRow* Decorating::tutorialRow() const {
    int32_t id = Helpers::ToInt32(setting("tutorial_id"));
    return id < 1 ? TypeSelect::Select("tutorials")->firstWhere("key_name", "progressCrafting")
                  : TypeSelect::Select("tutorials", id).get();
}

void Decorating::playTutorial() {
    if (!_op->active()) return;
    if (playLesson()) return;
    if (Value needed = setting("premium_education_req"); !needed.none() && TabulonML::Make(needed)->canAfford())
        premiumEducation();
    Game::popUpInTurn(*this, PopUpKind::Offer, [this](Action next) {
        RollCallLocation::Make(Constants::DesignerPass::RollCallVovudiVevovArea, std::move(next), &object())->fire();
    });
}

// There are two: whoever leaves with the box of the first is still shown what it is good for.
std::vector<TypeRow*> Decorating::lessons() const {
    std::vector<TypeRow*> due{tutorialRow(), TypeSelect::Select("tutorials")->firstWhere("key_name", pieceLesson)};
    std::erase_if(due, [](TypeRow* each) { return !each || !Helpers::TutorialAvailable(each->getString("key_name")); });
    return due;
}

bool Decorating::playLesson() {
    for (TypeRow* lesson : lessons()) {
        _activeTutorial = Helpers::TutorialCreate(lesson->getString("asset_name"));
        if (!_activeTutorial) continue;
        _tutorialActive = true;
        _activeTutorial->play(whileAlive(this, [this, goesOn = lesson == tutorialRow()](bool completed) {
            _tutorialActive = false;
            disableSkipButton();
            if (completed && goesOn) playLesson();
        }));
        return true;
    }
    return false;
}

// Once a season.
void Decorating::premiumEducation() {
    constexpr const char* flag = "education_premium";
    int32_t value = Helpers::ToInt32(setting("premium_education_flag"));
    if (!_op->isFlagAllowable(flag) || _op->schedulerDataRow()->getInt(flag) >= value) return;
    if (ServerRequest::IsAsked("SchedulerSetFlag", {{"schedulerId", _op->id()}, {"flag", flag}})) return;
    MonoModal::Make(Convert::text(setting("premium_education")),
                    [season = _op->id(), value](MonoModal&) { ServerBase::SchedulerSetFlag(season, flag, value); });
}

void Decorating::tryEnableSkipButton() {
    _skipButton->setActive(Game::Me()->personal()->getInt(SkipFunctionFlag) == 1);
    if (!_skipButton->activeSelf()) return;
    // Where a tutorial's blocker lies, and in front of each bubble that comes after it.
    TransformExtensions::SetCanvasLayer(*_skipButton, CanvasManager::Layer::DoNotDestroy, Placement::KeepWorld);
    eachFrame([this] {
        if (_skipButton) _skipButton->toFront();
        return _skipButton && _skipButton->activeSelf();
    });
}

void Decorating::disableSkipButton() {
    _skipButton->setActive(false);
}

void Decorating::tapSkipButton() {
    skipTutorialDialogs();
    disableSkipButton();
}

void Decorating::skipTutorialDialogs() {
    if (!std::exchange(_tutorialActive, false)) return;
    Renderer::dissolve();
    _activeTutorial->pause();
    _activeTutorial->finish(false);
    _activeTutorial->releaseHolds();
    for (const Ref<SharedMascotDialog>& dialog : std::exchange(_createdDialogs, {}))
        if (dialog) dialog->removeDialog();
    for (const Ref<ModalBlocker>& blocker : std::exchange(_createdBlockers, {}))
        if (blocker) blocker->object().destroy();
    SharedBackgroundFade::DestoryModalBlocker();
    afterTutorialSkip();
}

void Decorating::afterTutorialSkip() {
    payStartSupplyBox(whileAlive(this, [this] { goToRoom(); }));
    ServerBase::TutorialSeen2(pieceLesson, "");
}

void Decorating::goToRoom() {
    if (!_roomTray) return;
    _afterDecorCreated = [this] { _decorTray->chicklets().front()->tapOpenNode(); };
    _roomTray->chicklets().front()->tapOpenNode();
}

void Decorating::payStartSupplyBox(Action onClose) {
    payStarterBox(Helpers::NamingService("vovudi_vevov_speaker"), SharedMascot::Facing::Flipped, std::move(onClose));
}

// The tutorial's reward, which the server pays with the mark that he has seen it: once.
void Decorating::payStarterBox(const Value& mascotPicture, SharedMascot::Facing facing, Action onClose) {
    _starterBoxCame = _starterBoxPutAway = false;
    disableSkipButton();  // only the box is left
    TypeRow* tutorial = tutorialRow();
    Action goOn = [self = Ref(this), onClose] {
        if (self) self->_starterBoxCame = self->_starterBoxPutAway = true;
        if (self) self->releasePause();
        if (onClose) onClose();
    };
    if (!tutorial || Helpers::TutorialWasSeen(tutorial->getString("key_name"))) return goOn();
    TabulonMLPtr payout = tutorial->getZML("payout");
    auto open = [=, this](const ServerRequest& reply) {
        reply.wasSuccessful() ? openStarterBox(payout, mascotPicture, facing, onClose) : goOn();
    };
    ServerBase::TutorialSeen2(tutorial->getString("asset_name"), "",
                              WaitingVeil::until(payingReply(this, payout, open), &object()));
}

void Decorating::openStarterBox(const TabulonMLPtr& payout, const Value& mascotPicture, SharedMascot::Facing facing,
                                Action onClose) {
    _starterBoxCame = true;
    Renderer::dissolve();
    Ref mascot = SharedMascot::Make(mascotPicture, SharedMascot::Mood::Cheer, facing, CanvasManager::Layer::TopMost);
    Action putAway = [mascot, self = Ref(this)] {
        if (mascot) tween::fadeAway(mascot->object(), 0.4);
        if (self) self->afterSeconds(0.5, [self] { self->releasePause(); });
    };
    ModalSupplyBoxOpen::Make([=, self = Ref(this)](ModalSupplyBoxOpen& box) {
        box.payStarterSupplyBox(payout, putAway);
        if (self) box.onClose.add(self.get(), [self] { self->_starterBoxPutAway = true; });
        if (onClose) box.onClose.add(onClose);
    });
}

// Closing

void Decorating::processInput() {
    if (!_tutorialActive) close();
}

void Decorating::close() {
    if (_tutorialActive || closing()) return;
    Helpers::MusicRestartMain();
    MonoModal::close();
}

void Decorating::onDestroyed() {
    if (_skipButton) _skipButton->destroy();  // it may lie on another layer
    if (_tutorialActive) _activeTutorial->forceKill();
    if (_lastPayout) SharedInventoryToast1::ResetAmounts(*_lastPayout);
    releaseObservers();
    MonoModal::onDestroyed();
    if (_op) _op->endPauseDisable();
}
