#include "lobby/queue/detail/steps.hpp"

#include "base/value/convert.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/clubs/news/modal_club_unlocked.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/liveops/core/pop_up.hpp"
#include "features/news/modal_news.hpp"
#include "features/passes/enchanted/lantern_pass.hpp"
#include "features/progression/levelup/modal_level_up_v2.hpp"
#include "features/progression/restoring/modal_post_game_progression_book_base.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dev/overlay/developer_overlay_controller.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/links/deep_link_manager.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/queue/main_queue.hpp"
#include "net/commands/shop/purchases.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "sync/rewards/login_reward_groups.hpp"

namespace {
const PerWorld<bool> LaunchCodes_, LaunchEvent_;

void recoverSale(const Tracked& queue, int triesLeft, const Action& next) {
    if (triesLeft == 0 || !SalePackages::hasRecoverablePackage()) return next();
    std::function<void(int)> again = whileAlive(&queue, [&queue, next](int tries) { recoverSale(queue, tries, next); });
    ServerBase::SalePackagesRecover(whenFreeToSee([again, triesLeft](const ServerRequest& reply) {
        if (reply["payout"].none()) return again(triesLeft - 1);
        Action handOver = [again, triesLeft, payout = TabulonML::Make(reply["payout"])] {
            afterClosing(ModalItemsReceived::Make(payout),
                         [again, triesLeft] { whenNothingOpen([again, triesLeft] { again(triesLeft); }); });
        };
        ModalMessage::Make(StringLocalized("missing_sales_packages"), StringLocalized("okay"),
                           [handOver](ModalMessage& apology) { whenLeaving(apology, handOver); });
    }));
}
}  // namespace

void lobby::openClubs(Action next) {
    TabulonMLPtr requirement = Helpers::settingZML("alliance_join_req_ml");
    bool withoutTutorialRoom = Helpers::settingInt(Constants::Settings::NoTutorialRoom) == 1;
    bool due = withoutTutorialRoom || (requirement && requirement->canAfford());
    if (Game::Me()->personal()->getBool("club_unlocked") || !due) return next();
    Server::ClubUnlocked(whenFreeToSee([=](const ServerRequest& reply) {
        auto celebrate = [=, opened = reply.wasSuccessful()] {
            afterClosing(opened ? ModalClubUnlocked::Make() : nullptr, next);
        };
        if (!withoutTutorialRoom) return celebrate();
        Helpers::TriggerTutorialWithKey("tutorialClubUnlock", celebrate, [next](bool) { next(); });
    }));
}

void lobby::showNews(Action next) {
    if (!ModalNews::HasNewsInQueue()) return next();
    PopUp::open<ModalNews>(
        ModalNews::usualKey,
        [next](ModalNews& news) {
            news.beginWithQueued();
            whenLeaving(news, next);
        },
        next);
}

void lobby::initUserAnalytics() {
    Game::Me()->initUserAnalytics();
    AnalyticsManager::SetPresetParameter("userLevel", Game::Me()->getLevel());
    AnalyticsManager::LogEvent("enters_lobby");
}

// Of the messages that were held back one is shown.
void lobby::enableNotifications() {
    constexpr const char* breadcrumb = "MainQueue messaging";
    ErrorReporting::ErrorOccured(breadcrumb, LogKind::Message, -1);
    NotificationWrapper::EnableInAppMessages();
    NotificationWrapper::EnableContentCards();
    NotificationWrapper::DisplayNextInAppMessage();
    ErrorReporting::ErrorOccured(breadcrumb, LogKind::Message, -2);
    NotificationWrapper::EnableAndDiscardAfterTriggerIAM();
    NotificationWrapper::EnableInAppMessages();
}

// Nothing shall pop up behind the curtain; a silenced visit has no need to wait for it.
void lobby::whenUncovered(const Tracked& queue, Action next) {
    if (ModalScreenTransition::isAway() || ContextQueue::popsDisabled())
        return Game::DelayedCallback(std::move(next), 0.4);
    ModalScreenTransition::whenAway(whileAlive(&queue, std::move(next)));
}

void lobby::makeDevConsole() {
    auto* overlay = DeveloperOverlayController::MakeForDeveloper();
    if (overlay && Game::Me()->getInt("dev_stats") == 1) overlay->openStats();
}

bool lobby::storyWaitsToUnlock() {
    for (TypeRow& story : TypeSelect::Select("crafting_recipes")) {
        if (story.getInt("parent_node") != Constants::CraftingRecipes::ProgressionParentStoryId ||
            story.getInt("active") != 1 || story.getInt("node_sequence") <= 1)
            continue;
        TabulonRowPtr mine = (*Game::Me())["crafting_recipes"]->get(story.id());
        if ((!mine || mine->getInt("unlocked") < 1) && story.getZML("unlock_ml")->canAfford()) return true;
    }
    return false;
}

void lobby::claimInstalments(Action next) {
    auto show = [](const ServerRequest& reply, const Action& goOn) {
        if (ContextQueue::popsDisabled()) return goOn();
        ModalItemsReceived* shown = ModalItemsReceived::Make(TabulonML::Make(reply["paid"]), {.req = &reply});
        if (TypeRowPtr product = TypeSelect::Select("iaps", reply["product"]); shown && product) {
            Text ofAll = StringLocalized("progress_of", {reply["day"], reply["days"]}).value();
            Text day = StringLocalized("modal_enchanted_pass_days", {ofAll}).value();
            shown->setTitleText(product->getString("name").string() + "\n" + day.string());
        }
        afterClosing(shown, [goOn] { whenNothingOpen(goOn); });
    };
    SalePackages::SalePackageClaim(show, std::move(next));
}

void lobby::recoverSales(const Tracked& queue, Action next) {
    constexpr int tries = 3;
    recoverSale(queue, tries, next);
}

// An ending leads to the lobby anew.
void lobby::finishStory(const Tracked& queue, Action next) {
    std::vector<Story> stories = Story::all();
    auto found = std::ranges::find_if(stories, StoryClaim::isLeftOver);
    if (found == stories.end()) return next();

    Text bookKey = "post_game_book_" + found->key().string();
    auto claim = ModalPostGameProgressionBookBase::claim(Helpers::GetPrefabData(bookKey).value_or(Map()));
    if (!claim) return next();
    bool wasRestored = found->isRestored();
    Action tellEnding = whileAlive(&queue, [=, story = *found, pause = std::make_shared<LobbyPause>()] {
        if (wasRestored || !story.isRestored()) return next();
        story.load([bookKey, next] {
            ModalPostGameProgressionBookBase::Make(
                [next](ModalPostGameProgressionBookBase& book) {
                    book.setInk(0);
                    book.setEndingOnly();
                    book.setFinishCallback(next);       // he may close it before its end
                    book.object().add<ModalBlocker>();  // after a round it has one already
                },
                bookKey);
        });
    });
    // The claim keeps this call until it is answered, so the call must not keep the claim.
    claim->whenAnswered([own = claim.get(), tellEnding, askedFrom = AskedFrom()] {
        askedFrom.whenFree(
            [tellEnding, payout = own->wholePayout()] { afterClosing(ModalItemsReceived::Make(payout), tellEnding); });
    });
}

void lobby::riseInLevel(Action next) {
    TypeTablePtr levels = TypeSelect::Select("levels");
    int32_t oldLevel = Game::Me()->getLevel();
    TypeRowPtr row = oldLevel < levels->last()->id() ? levels->row(oldLevel) : nullptr;
    if (!row || !row->getZML("cost_ml")->canAfford()) return next();
    Game::Me()->levelUp(whenFreeToSee([oldLevel, next](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return next();
        ModalLevelUpV2::Make(oldLevel, Convert::integer32(reply["new_level"]).value_or(oldLevel), &reply, {}, {},
                             [next](ModalLevelUpV2& dialog) { dialog.onClose.add(next); });
    }));
}

void lobby::claimLanternGift(Action next) {
    std::optional<LanternPass::Running> pass = LanternPass::running();
    if (!pass || !LoginRewardGroups::Claimable(*pass->row)) return next();
    PopUp::open<MonoModal>("modal_enchanted_pass_claim", [next](MonoModal& claim) { whenLeaving(claim, next); }, next);
}

void lobby::followBonusCode(Action next) {
    if (std::exchange(*LaunchCodes_, true)) return next();
    Helpers::Log("[Deep Links]: Checking for bonus codes.");
    Text code = RunParameters::LaunchParam("bonusCode");
    DeepLinkManager* links = DeepLinkManager::Instance();
    if (code.empty() || !links) return next();
    links->onRunParamsClear.add(once(std::move(next)));
    links->invokeParams({{"bonusCode", code}});
}

// All else that the game was opened for.
bool lobby::followOtherLinks() {
    if (std::exchange(*LaunchEvent_, true)) return false;
    Helpers::Log("Checking for event deep link");
    DeepLinkManager* links = DeepLinkManager::Instance();
    size_t before = RunParameters::LaunchParams().size();
    if (links && before > 0) links->invokeParams(RunParameters::LaunchParams());
    return RunParameters::LaunchParams().size() < before;
}
