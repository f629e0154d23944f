/*
 * Shows the player's waiting club prizes one at a time and claims them from the server. PopUp
 * opens the dialog and, when it is left, compares the number of "club_prizes" rows with the number
 * before to choose between the next prize and `next`. The dialog takes the first row when it is
 * made, and tapClaim sends that row's week. A successful answer opens the received items and
 * closes the dialog.
 */
#include "features/clubs/contest/modal_club_prize.hpp"

#include "base/text/format.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/rules/payouts.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/rich_text.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/social/clubs.hpp"

using ClubPrize = ModalClubPrize;

const ClassInfo ClubPrize::info("ModalClubPrize", &MonoModalAnimated::info, makes<ClubPrize>(),
                                {field("_textResult", &ClubPrize::_textResult), field("_medal", &ClubPrize::_medal),
                                 field("_payout", &ClubPrize::_payout), field("_claim", &ClubPrize::_claim)},
                                {method("tapClaim", &ClubPrize::tapClaim)});

namespace {
constexpr const char* clubPrizeKey = "modal_club_prize";
const DialogSample prizeOfAWeek(clubPrizeKey, nullptr);  // only after a week of clubs
}  // namespace

TabulonRowPtr ClubPrize::waiting() {
    return (*Game::Me())["club_prizes"]->first();
}

void ClubPrize::PopUp(Action next) {
    auto count = [] { return (*Game::Me())["club_prizes"]->count(); };
    // A dialog of this kind that is already open also sends the caller straight on to `next`, so a
    // second is not stacked on it.
    if (count() == 0 || findDialog<ClubPrize>()) return next ? next() : void();
    // Whoever has taken one is shown that of the next week.
    auto goOn = [next, count, before = count()] {
        // If 2 rows were there and 1 is left, the prize was taken, and PopUp runs again once the
        // received items are closed. If there are still 2, he left without claiming, and asking
        // again would show him the same prize in a loop.
        if (count() < before) return afterClosing(ModalItemsReceived::Open(), [next] { PopUp(next); });
        if (next) next();
    };
    MonoModal::Make<ClubPrize>([goOn](ClubPrize& dialog) { whenLeaving(dialog, goOn); }, clubPrizeKey);
}

void ClubPrize::make() {
    MonoModalAnimated::make();
    _prize = waiting();
    TypeRowPtr medal = TypeSelect::Select("club_rewards", _prize->getInt("prize"));
    _textResult.apply({Markup::literal(_prize->getString("club")), Format::grouped(_prize->getInt("rank")),
                       Format::grouped(_prize->getInt("score"))});
    Helpers::SetContent(_medal.get(), medal->getRaw("sprite"));
    _payout->show(medal->getZML("payout"));
    restWhileAsked(*_claim, "ClubPrizeClaim");
}

void ClubPrize::tapClaim() {
    if (closing() || !_claim->interactable()) return;
    int32_t week = _prize->getInt("schedule_id");
    auto answered = [self = Ref(this), week](const ServerRequest& reply) {
        bool waits = (*Game::Me())["club_prizes"]->get(week) != nullptr;  // else his other device has brought it
        if (reply.wasSuccessful())
            ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply), {.req = &reply, .autoClaim = true});
        else if (waits)
            return explainRefusal(reply);
        // Reached after a success, and after a failure whose row is gone. With the row still
        // there, the refusal has returned above and the dialog stays open for another try.
        if (self) self->close();
    };
    Server::ClubPrizeClaim(week, answered);
}
