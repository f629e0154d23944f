#include "lobby/queue/main_queue.hpp"

#include "bingo/flow/interrupted_round.hpp"
#include "common/game/screens.hpp"
#include "common/platform/navigation.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/scene_helpers/paths.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "display/connection/session_observers.hpp"
#include "engine/input/input.hpp"
#include "engine/sound/sound.hpp"
#include "features/clubs/contest/modal_club_prize.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "features/liveops/boards/dialogs/modal_tourney_rewards.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/core/pop_up.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/minigames/games/mini_game_invoker.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/news/modal_news.hpp"
#include "features/passes/enchanted/lantern_pass.hpp"
#include "features/store/web/webstore.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "features/tutorial/unlock/feature_lead.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "framework/screens/visit.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/queue/detail/steps.hpp"
#include "net/commands/progress/tutorials.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/notifications/offers/notification_offer.hpp"
#include "services/ratings/rating_get.hpp"
#include "sync/conversion/item_conversion_sync.hpp"
#include "sync/looks/customization_sync.hpp"
#include "sync/rewards/login_reward_groups_sync.hpp"
#include "sync/unlocks/feature_unlocks_sync.hpp"

const ClassInfo MainQueue::info("MainQueue", &ContextQueue::info, makes<MainQueue>(),
                                {field("_loader", &MainQueue::_loader)},
                                {method("setNewsIndicator", &MainQueue::setNewsIndicator)});

namespace {
// Locations of roll calls.
constexpr int32_t inLobby = 16, beforeTutorials = 17, dailyGift = 19, sale = 21, saleOfStory = 22, whatIsNew = 23,
                  lanternPass = 24, afterNews = 30;

List lobbyTutorials() {
    return FeatureLead::isPutOff() ? List() : Helpers::settingList("mainqueue_tutorials_progression").value_or(List());
}

List eventTutorials() {
    return Helpers::settingList("event_unlocks").value_or(List());
}

bool dailyGiftPopsUp() {
    return Helpers::settingInt("daily_reward_main_queue", 0) == 1 && User::dailyRewardReset() &&
           !Helpers::TutorialsAvailable(eventTutorials()) &&
           Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::DailyRewardId);
}
}  // namespace

bool MainQueue::isEventTutorialsReady() const {
    return tutorialFlowActive || Helpers::TutorialsAvailable(eventTutorials()) ||
           Helpers::TutorialsAvailable(lobbyTutorials());
}

void MainQueue::checkObserversComplete(Action next) {
    ContextObservers::whenIdle(whileAlive(this, std::move(next)));
}

void MainQueue::setNewsIndicator() {
    if (!_newsIndicator) _newsIndicator = Helpers::findByPath("newsIndicator");
    if (_newsIndicator) _newsIndicator->setActive(ModalNews::HasUnSeenNews());
}

void MainQueue::whenFree(Action call) {
    whenNothingOpen(whileAlive(this, std::move(call)));
}

void MainQueue::popUp(PopUpKind kind, const Step& show, Action next) {
    auto isSilent = [this] { return _visitIsOver || popsDisabled(); };
    if (isSilent() || !Game::hasTurnFor(kind)) return next();
    whenFree([=, this] { isSilent() ? next() : Game::popUpInTurn(*this, kind, show, next); });
}

// The order

void MainQueue::addSteps() {
    if (_loader) {
        TransformExtensions::SetCanvasLayer(*_loader, CanvasManager::Layer::Modal);
        _loader->toBack();
    }
    BingoStreaks::resetActiveBingoStreakFlag();
    Game::Me()->setLobbyContext(Game::CurrentContext());
    disablePops(Game::Me()->getInt("skip_main_queue_pops") == 1);

    MonoModal::OnModalOpen->add(this, [](MonoModal& dialog) { FeatureLead::found(dialog); });
    beginAnewAfterSleep();

    addArrival();
    addWhatIsOwed();
    addWelcome();
    if (Helpers::TutorialsAvailable(eventTutorials()))
        return addStep("eventUnlocks", [this](Action next) {
            whenFree([this, next] {
                eventUnlocks();
                next();
            });
        });
    addPopUps();
}

// A new visit finds what he is owed and what is new. A link that woke the game is followed first.
void MainQueue::beginAnewAfterSleep() {
    constexpr double untilLinksOpen = 1;
    Game::OnNewVisit->add(this, [this] {
        _visitIsOver = true;
        Game::DelayedCallback(whileAlive(this, [this] { arriveAnew(); }), untilLinksOpen);
    });
}

// Not under his finger: what he is about to open would go with the old lobby.
void MainQueue::arriveAnew() {
    constexpr double soon = 0.1;
    whenLobbyQuiet(whileAlive(this, [this] {
        if (Input::current().touches().empty()) return Helpers::reloadContext();
        afterSeconds(soon, [this] { arriveAnew(); });
    }));
}

void MainQueue::addArrival() {
    addAtOnce("setAudioMix", [] { Sound::current().mixer().transitionTo("Base", 1); });
    addStep("checkSessionExpired", [this](const Action& next) {
        auto* expirer = object().get<SessionExpirer>();
        expirer ? expirer->onSessionExpire(next) : next();
    });
    addAtOnce("initUserAnalytics", lobby::initUserAnalytics);
    addAtOnce("initAlertManager", AlertManager::InitAlerts);
    addAtOnce("newsIndicator", [this] {
        AlertManager::GetAlert("News")->onUpdate.add(this, &MainQueue::setNewsIndicator);
        setNewsIndicator();
    });
    addStep("observers", [this](Action next) {
        ModalScreenTransition::uncover();  // what they do is for his eyes, and takes long on a slow line
        auto* observers = object().get<MainObservers>();
        observers ? observers->queueTap(std::move(next)) : next();
    });
    addStep("uncoverScreen", [this](Action next) { lobby::whenUncovered(*this, std::move(next)); });
    addAtOnce("makeDevConsole", lobby::makeDevConsole);
}

// Before anything that may silence the visit or lead away from the lobby, so that none of it waits for another one.
void MainQueue::addWhatIsOwed() {
    addOwed("salePackageSync", lobby::claimInstalments);
    addAtOnce("initializeItemConversionSync", [this] { initializeItemConversionSync(); });
    addStep("bonusCodes", lobby::followBonusCode);
    addOwed("restoreSalePackage", [this](Action next) { lobby::recoverSales(*this, std::move(next)); });
    addOwed("unseenPayout", LeftBehind::tellUnseen);
    addOwed("restoreItems", std::bind_front(&MainQueue::restoreItems, this));
    addOwed("loginReward", [this](Action next) {
        auto* gifts = object().get<LoginRewardGroupsSync>();
        gifts ? gifts->mainQueue(std::move(next)) : next();
    });
    if (popsDisabled()) return;  // by the player's own switch
    addOwed("webStoreCheck", [](Action next) {
        // Mostly nothing has come: who waits to be led to something new is not held up to hear so.
        if (!Webstore::mayHaveOrders() || FeatureLead::onTheWay()) return next();
        Webstore::CheckForPurchase(std::move(next), true);
    });
    addOwed("seasonRewards", [this](Action next) { LeftBehind::handOver(*this, std::move(next)); });
    addOwed("storyLeftOver", [this](Action next) { lobby::finishStory(*this, std::move(next)); });
    addOwed("nextLevel", lobby::riseInLevel);
    addOwed("contestPrizes", ModalTourneyRewards::handOverNew);
    addOwed("clubPrize", ModalClubPrize::PopUp);
    addOwed("notificationBonus", NotificationOffer::claimLeftOver);
    addOwed("enchantedPass", lobby::claimLanternGift);
}

void MainQueue::addWelcome() {
    // Who has come for something finds that, and nothing that he has not asked for.
    addStep("eventDeepLinks", [this](Action next) {
        ModalScreenTransition::whenAway(whileAlive(this, [next = std::move(next)] {
            if (lobby::followOtherLinks()) disablePops();
            next();
        }));
    });
    addStep("newFeature", std::bind_front(&MainQueue::leadToNewFeature, this));
    // After its round, unless the game ended too early, or the level came in here. Who comes home from a story's ending
    // sees his books first, and hears of it after the next round.
    addStep("introductions", [this](Action next) {
        if (popsDisabled() || lobby::storyWaitsToUnlock()) return next();
        FeatureUnlocksSync::Instance().waitForPendingUnlocks(whileAlive(
            this, [this, next] { whenFree([this, next] { _introductions.play(UnlockTutorials::usual(), next); }); }));
    });
    addStep("introducedFeature", std::bind_front(&MainQueue::leadToNewFeature, this));
    if (dailyGiftPopsUp()) addPopUp("dailyRewardRollCall", rollCalls(dailyGift));
    addAtOnce("checkProgression", [] {
        if (lobby::storyWaitsToUnlock()) disablePops();
    });
    addPopUp("preTutorialRollCallStart", rollCalls(beforeTutorials));
}

// What has begun, then what is new, then offers. Where he could go one of these days comes last.
void MainQueue::addPopUps() {
    addPopUp("unlockClubs", lobby::openClubs);
    for (auto& [key, operation] : LiveOps::LiveOperations())
        if (operation->display())
            addPopUp(
                "liveOpAction",
                [operation](Action next) { FeatureLead::isPutOff() ? next() : operation->mainQueue(std::move(next)); },
                PopUpKind::Announcement);

    addPopUp("progressionLaunch", rollCalls(whatIsNew));
    addPopUp("gotNews", lobby::showNews, PopUpKind::Announcement);
    addPopUp("rollCallStart", rollCallsWithLoader(inLobby), PopUpKind::Announcement);
    addPopUp("ratings", [this](Action next) {
        auto* ratings = object().get<RatingGet>();
        ratings ? ratings->run(std::move(next)) : next();
    });
    addAtOnce("enableNotifications", lobby::enableNotifications);
    addPopUp("finalRollCallStart", rollCallsWithLoader(afterNews));

    if (Game::onShelf()) {
        addPopUp("ProgressionStorySaleRollCall", rollCalls(saleOfStory), PopUpKind::Offer);
        addPopUp("ProgressionSaleRollCall", rollCalls(sale), PopUpKind::Offer);
    }
    if (!LanternPass::running()) addPopUp("enchantedPassOffer", rollCalls(lanternPass), PopUpKind::Offer);
    addStep("mainQueueTutorials", std::bind_front(&MainQueue::mainQueueTutorials, this));
}

void MainQueue::addAtOnce(const Text& step, Action work) {
    addStep(step, [work = std::move(work)](const Action& next) {
        work();
        next();
    });
}

// Whatever he has opened himself comes first. A reply that begins more than a dialog asks again: see whenFreeToSee.
void MainQueue::addOwed(const Text& step, Step handOver) {
    addStep(step, [this, handOver = std::move(handOver)](Action next) {
        whenFree([handOver, next = std::move(next)] { handOver(next); });
    });
}

void MainQueue::addPopUp(const Text& step, Step show, PopUpKind kind) {
    addStep(step, [this, kind, show = std::move(show)](Action next) { popUp(kind, show, std::move(next)); });
}

// Running

// Who leaves meanwhile would see nothing of what began behind the falling curtain: that is up to the next lobby.
void MainQueue::doNext() {
    _mqTimer.dispose();
    _curtainRose = _curtainRose || ModalScreenTransition::isAway();
    if (_curtainRose && !ModalScreenTransition::isAway())
        return ModalScreenTransition::whenAway(whileAlive(this, [this] { doNext(); }));
    if (!waitingSteps().empty())
        _mqTimer = TickingTimer(this, Helpers::settingInt(Constants::Settings::MainQueueNoResponseTimer), {}, 1,
                                [this] { logNoResponse(); });
    ContextQueue::doNext();
}

// A step that takes long is only reported, by the one that is kept waiting: the player may simply be reading.
void MainQueue::logNoResponse() const {
    if (waitingSteps().empty()) return;
    Helpers::BigDataLog(Helpers::Log_type::QA, "MainQueue", "",
                        {{"Method", waitingSteps().front().step}, {"Target", object().name()}});
}

// Looks that were won elsewhere and never shown are announced before they count as seen. A silenced visit leaves them
// for the next.
void MainQueue::completeQueue() {
    ContextQueue::completeQueue();
    if (_loader) _loader->destroy();
    auto* looks = object().get<CustomizationSync>();
    if (!looks || popsDisabled()) return;
    looks->showCustomizationUnlockAnimation();
    looks->clearOldPendingUnlocks();
}

// The steps

MainQueue::Step MainQueue::rollCalls(int32_t locationId) {
    return [=, this](Action next) { RollCallLocation::Make(locationId, std::move(next), &object())->fire(); };
}

MainQueue::Step MainQueue::rollCallsWithLoader(int32_t locationId) {
    return [=, this](Action next) {
        Action show = whileAlive(this, [this] { showLoader(true); });
        Action hide = whileAlive(this, [this] { showLoader(false); });
        Connection shown = MonoModal::OnModalOpen->add(this, [hide](MonoModal&) { hide(); });
        auto done = [=]() mutable {
            shown.disconnect();
            hide();
            next();
        };
        show();
        RollCallLocation::Make(locationId, done, &object(), {}, show)->fire();
    };
}

void MainQueue::showLoader(bool show) {
    if (_loader) _loader->setActive(show);
}

void MainQueue::mainQueueTutorials(Action next) {
    constexpr int32_t metaIntroRule = 485, withMetaIntro = 486;
    if (popsDisabled() || !Helpers::TutorialsAvailable(lobbyTutorials())) return next();
    if (Helpers::settingInt(Constants::Settings::NoTutorialRoom) != 1 || Helpers::settingInt(withMetaIntro) != 1) {
        tutorialFlowActive = true;
        return popUp(PopUpKind::Notice, std::bind_front(&MainQueue::offerTour, this), next);
    }
    if (!Helpers::settingZML(metaIntroRule, 1)->canAfford()) return next();
    disablePops();
    // This one leads away from the lobby, and the queue ends here.
    PopUp::open<MonoModal>("modal_meta_unlock_intro", [](MonoModal&) {}, next);
}

// Nobody is led to a place unasked. Three times "later" is a no.
void MainQueue::offerTour(const Action& next) {
    List tutorials = lobbyTutorials().copy();
    tutorials.add("progressionAsBingosLobby");
    TypeRowPtr tour;
    for (const Value& name : tutorials)
        if (TypeRowPtr row = Helpers::TutorialRow({}, Convert::text(name)); !tour && Helpers::TutorialAvailable(row))
            tour = row;
    if (!tour) return next();

    Text place = tour->hasColumn("place") ? tour->getString("place") : Text();
    auto agreed = std::make_shared<bool>(place.empty());
    Action go = [agreed, next, key = tour->getString("key_name")] {
        if (*agreed) return Helpers::TriggerTutorialWithKey(key, next, [next](bool) { next(); });
        FeatureLead::putOff();
        ServerBase::TutorialStart(key, "");
        next();
    };
    if (*agreed) return go();
    auto ask = whileAlive(this, [this, go, place](ModalConfirm1& question) {
        question.initTitle(StringLocalized(place));
        question.initYesButtonText(StringLocalized("button_show_me")).initNoButtonText(StringLocalized("button_later"));
        whenLeaving(question, whileAlive(this, go));  // before he can open anything else
    });
    ModalConfirm1::Make(StringLocalized("tour_offer"), [agreed] { *agreed = true; }, ask);
}

void MainQueue::leadToNewFeature(Action next) {
    if (!FeatureLead::onTheWay()) return next();
    FeatureLead::whenCelebrated(*this, whileAlive(this, [this, next, stopWaiting = WaitingVeil::cover()] {
        stopWaiting();
        Action lead = [next] {
            if (FeatureLead::arrive()) disablePops();
            next();
        };
        isPlayerBusy() ? whenFree(lead) : lead();  // at once, or it would get bright before the lesson is asked for
    }));
}

void MainQueue::initializeItemConversionSync() {
    auto* conversions = object().get<ItemConversionSync>();
    if (!conversions) return;
    LiveOps::IsCreated() ? conversions->init() : (void)LiveOps::OnCreated->add(conversions, &ItemConversionSync::init);
}

// A bonus game that he has begun meanwhile would be paid as if it had been cut off, and end.
void MainQueue::restoreItems(Action next) {
    MiniGameInvoker::Singleton().whenOver(whileAlive(this, [this, next] {
        bingo::restoreInterruptedRound(whileAlive(this, [this, next] { checkObserversComplete(next); }));
    }));
}

void MainQueue::eventUnlocks() {
    if (!Game::onShelf()) return;
    tutorialFlowActive = true;
    Helpers::TriggerTutorials(eventTutorials());
}
