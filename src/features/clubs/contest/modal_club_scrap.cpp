/*
 * Lists the keepsakes of earlier weeks and hands them in for a payout. The caller's step passes
 * the running week to init, which fills the grid from the player's "club_collection_items".
 * tapScrap then sends one request, shows what was paid, and closes this dialog after the payout
 * dialog.
 */
#include "features/clubs/contest/modal_club_scrap.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/social/clubs.hpp"

using Scrap = ModalClubScrap;

const ClassInfo Scrap::info("ModalClubScrap", &MonoModalAnimated::info, makes<Scrap>(),
                            {field("_grid", &Scrap::_grid), field("_scrap", &Scrap::_scrap)},
                            {method("tapScrap", &Scrap::tapScrap)});

namespace {
const DialogSample leftKeepsakes("modal_club_scrap", [] {
    Server::ClubCollection(false, [](const ServerRequest& reply) {
        auto week = static_cast<int32_t>(reply["collection"]["id"].integer());
        Scrap::Make([week](Scrap& dialog) { dialog.init(week); });
    });
});
}  // namespace

void Scrap::Make(Step<Scrap> initialization, const Text& prefabKey) {
    MonoModal::Make<Scrap>(std::move(initialization), prefabKey);
}

void Scrap::init(int32_t scheduleId) {
    restWhileAsked(*_scrap, "ClubScrapItems");
    List left;
    // With a running week of 12, a row of week 11 with amount 3 is listed with target "3". A row
    // of week 12, or one with amount 0, is left out.
    for (TabulonRow& keepsake : (*Game::Me())["club_collection_items"])
        if (keepsake.getInt("schedule_id") < scheduleId && keepsake.getInt("amount") > 0)
            left.add(Map{{"type", "cell"},
                         {"rowSet", "club_collection_items"},
                         {"rowKey", keepsake.rowKey()},
                         {"column", "amount"},
                         {"operator", "+="},
                         {"target", std::to_string(keepsake.getInt("amount"))}});
    _grid->show(TabulonML::Make(left));
}

void Scrap::tapScrap() {
    // The exchange sets the flag and returns its old value, so a second tap ends here while the
    // first request is out. A failure clears the flag for another try; after a success it stays
    // set, since the dialog is about to close.
    if (std::exchange(_tapped, true)) return;
    Server::ClubScrapItems([self = Ref(this)](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) {
            if (self) self->_tapped = false;
            return explainRefusal(reply);
        }
        afterClosing(ModalItemsReceived::Make(TabulonML::Make(reply["paid"]), {.closesNext = self}), [self] {
            if (self) self->close();
        });
    });
}
