// The ways of showing club balls that no screen uses now, in Henrik's room.
#include "features/clubs/balls/bingo_club_call_bingo.hpp"
#include "features/clubs/balls/shared_call_a_ball.hpp"
#include "features/clubs/balls/shared_club_ball.hpp"
#include "features/clubs/balls/shared_max_club_balls.hpp"
#include "features/clubs/card/shared_club_daub_log.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/root/game.hpp"
#include "net/commands/social/clubs.hpp"
#include "sync/local/local_inventory_manager.hpp"

namespace {
// Opens the club view and waits for its intro to finish before showing the sample in its room. The
// parameter is a plain function pointer, so only lambdas that capture nothing can be passed.
void inTheClub(void (*show)(Object& room)) {
    ModalClubView::Make([show](ModalClubView& hub) {
        hub.init();
        hub.IntroAnimationComplete.add(&hub, [show, &hub] { show(hub.object()); });
    });
}

void countBalls() {
    if (auto* shown = LocalInventoryManager::Instance()) shown->resetLocalRow("currencies", {13});
}

// The last argument is autoCall; with false the steps run at plain speed. The ball comes from the
// server, so nothing emerges without a good reply.
const DialogSample oneBall("a club ball, by itself",
                           [] { inTheClub([](Object& room) { SharedCallABall::Make(room, countBalls, false); }); });
const DialogSample manyBalls("club balls, by themselves", [] {
    inTheClub([](Object& room) {
        // The reply comes later, when the room may be gone, so the room is held by a Ref and
        // tested first.
        Server::ClubBallBulkCallWithBet(5, [hall = Ref(&room)](const ServerRequest& reply) {
            if (hall && reply.wasSuccessful()) SharedMaxClubBalls::Make(reply, *hall, countBalls);
        });
    });
});
const DialogSample clubColours("a ball in the club's colours", [] {
    inTheClub([](Object& room) {
        if (auto* ball = SharedClubBall::Make({'G', 54})) ball->object().setParent(&room);
    });
});
// The object is a temporary that dies at once; its flights carry on without it. Callback and
// sounds are left empty.
const DialogSample fullCard("a full card of the club, by itself",
                            [] { inTheClub([](Object&) { BingoClubCallBingo({}, 1, {}, {}); }); });
const DialogSample hiddenLog("daubs of others, without their names", [] {
    inTheClub([](Object&) { SharedClubDaubLog::MakeHiddenVersion(std::make_shared<BingoClubCard>(), false); });
});
}  // namespace
