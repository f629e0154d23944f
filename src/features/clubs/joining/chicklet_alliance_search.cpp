#include "features/clubs/joining/chicklet_alliance_search.hpp"

#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/game/session.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/selectable.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/clubs/joining/modal_alliance_search.hpp"
#include "features/clubs/showing/club_description.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "sync/club/alliance_sync.hpp"

using FoundClub = ChickletAllianceSearch;

const ClassInfo FoundClub::info("ChickletAllianceSearch", &MonoChicklet::info, makes<FoundClub>(),
                                {field("_textMemberCount", &FoundClub::_textMemberCount),
                                 field("_name", &FoundClub::_name), field("_description", &FoundClub::_description)},
                                {method("tapJoin", &FoundClub::tapJoin)});

void FoundClub::initData(const Map& result) {
    _dict = result.copy();
    auto* club = TabulonAuthorityServer::Singleton().get<Alliance>(Convert::text(result["id"]));
    _dict.set("name", club->name());
    showStateObject(object().siblingIndex() == 0 ? "StateFirst" : "StateFurther");
    restWhileAsked(*object().getBelow<Selectable>(), "AlliancesJoin");
    _textMemberCount.apply({Convert::text(result["members"]), Helpers::settingInt("alliance_size", 0)});
    _name->setTypedText(club->name());
    if (club->getInt("regular") == 1)
        _description->setText(wordsOfRegulars(*club));
    else
        showDescription(Convert::text(result["description"]));
}

// One line, and dots where the list's text was cut.
void FoundClub::showDescription(Text description) {
    std::string shown = Strings::replace(Strings::replace(description.view(), "\n", ""), "\v", "");
    bool cut =
        std::cmp_equal(Elements::count(shown), Helpers::settingInt(Constants::Settings::AllianceSearchCharLimit));
    shown = Strings::trim(shown);
    if (cut) shown += "...";
    _description->setTypedText(shown);
}

void FoundClub::tapJoin() {
    ServerBase::AlliancesJoin(Convert::integer32(_dict["id"]).value_or(0), Convert::text(_dict["passcode"]),
                              [row = Ref(this)](const ServerRequest& reply) {
                                  if (reply.wasSuccessful()) return afterJoin(reply);
                                  if (row) row->object().getAbove<ModalAllianceSearch>()->leaveOut(*row);
                                  explain(reply);
                              });
}

void FoundClub::explain(const ServerRequest& refusal) {
    constexpr int clubGone = -6, levelTooLow = -7, noChair = -9, notOpen = -10;
    if (Game::Me()->alliance()) return;  // another club has taken him in
    explainRefusal(refusal, {{clubGone, "club_accept_invite_fail_6"},
                             {levelTooLow, "club_join_failed_level"},
                             {noChair, "club_accept_invite_fail_9"},
                             {notOpen, "club_join_failed_closed"}});
}

// Whoever is still looking for a club then, also by another search or in another dialog, is led to his.
void FoundClub::afterJoin(const ServerRequest& reply) {
    if (!Game::Me()->alliance()) return;
    greet();
    if (!ModalAllianceSearch::StopLooking()) return;
    auto open = [kept = keepReply(reply)] { openClubView(kept); };
    Context::Get<AllianceSync>() ? AllianceSync::maintain(open) : open();
}

// His game greets the others, a little later: it has to enter the club's chat first.
void FoundClub::greet() {
    constexpr double untilInTheChat = 3;
    AnalyticsManager::LogEvent("attribution_club_join_token");
    AnalyticsManager::LogEvent(
        "clubJoin", {{"allianceID", Game::Me()->getInt("alliance")}, {"clubBallBank", User::clubballBank()}});
    Game::DelayedCallback(
        [] {
            SharedChatClient::InjectMessage(SharedChatClient::MessageType::System, SharedChatClient::ClubRoom,
                                            StringLocalized("player_joined_club", {Game::Me()->name(), false}).value());
        },
        untilInTheChat);
}

void FoundClub::openClubView(const std::shared_ptr<const ServerRequest>& reply) {
    ModalClubView::Make([](ModalClubView& hub) { hub.init(); });
    if (!(*reply)["payout"].none()) ModalItemsReceived::Make(*reply);
}
