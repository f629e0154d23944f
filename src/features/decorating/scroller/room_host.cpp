/*
 * Runs two short shows in the decorating dialog: a mascot who cheers and speaks, and a card with a
 * room's unlock payout. The payout goes from fetch() through the server's reply to show(), which
 * holds the counters back, and on to present(), which releases them midway. Both shows look at the
 * stack of open modals first, but praise() is dropped when another modal is in front, while
 * present() waits.
 */
#include "features/decorating/scroller/room_host.hpp"

#include "common/audio/sound_player.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/move.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/decorating/dialog/paying_reply.hpp"
#include "features/decorating/dialog/shared_mascot.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "net/commands/progress/things.hpp"
#include "net/pipeline/server_request.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo RoomHost::info("RoomHost", &Component::info, makes<RoomHost>(),
                               {field("_figure", &RoomHost::_figure), field("_bubble", &RoomHost::_bubble),
                                field("_words", &RoomHost::_words), field("_quips", &RoomHost::_quips)});
const ClassInfo RoomGift::info("RoomGift", &Component::info, makes<RoomGift>(),
                               {field("_card", &RoomGift::_card), field("_gift", &RoomGift::_gift),
                                field("_wallet", &RoomGift::_wallet)});

namespace {
// The last open modal counts as the front one; with none open, everything is in front.
bool isInFront(const Object& object) {
    std::vector<Ref<MonoModal>> open = MonoModal::OpenModals();
    return open.empty() || open.back() == object.getAbove<MonoModal>();
}
}  // namespace

// While a recipe is open she stands there, too, and one of the two is enough.
void RoomHost::praise() {
    if (!isInFront(object())) return;
    SharedMascot::Cheer(*_figure);
    if (!Zolvane::Tutorial::Tutorial::Running().empty()) return;              // she speaks already
    // Zero means that nothing has been said yet, so the server's time picks the start. With 5
    // quips, a time of 1003 begins at index 3, then come 4 and 0. The list must not be empty, as
    // its size is the divisor.
    _said = _said == 0 ? static_cast<size_t>(ServerTime::Now()) : _said + 1;  // in turn, beginning anywhere
    _words.setKey(_quips[_said % _quips.size()]);
    _bubble->setScale(0);
    _bubble->setActive(true);
    // Praise may come again while the bubble is up; the old sequence would otherwise shrink and
    // hide it in the middle of the new words.
    _speaking.kill();
    _speaking = Sequence(this);
    _speaking.wait(0.6)
        .append(tween::scaleTo(_bubble, 1, 0.3).ease(Ease::OutBack))
        .wait(2.8)
        .append(tween::scaleTo(_bubble, 0, 0.2).ease(Ease::InBack))
        .call([this] { _bubble->setActive(false); });
}

void RoomGift::fetch(const CraftingNode& room) {
    // Only a room whose progress row has no unlock yet, and whose node has a payout, is worth a
    // request.
    if (room.craftingPRow()->getInt("unlocked") > 0 || !room.nodeRow()->hasColumn("unlock_payout")) return;
    Server::CraftingUnlock(room.nodeId(), payingReply(this, room.nodeRow()->getZML("unlock_payout"),
                                                      [this, room](const ServerRequest& reply) {
                                                          if (reply.wasSuccessful()) show(room);
                                                      }));
}

// The counters must not go on waiting for it.
void RoomGift::onDestroyed() {
    // Still set after the card has gone, so the amounts are also reset when the show had run to
    // its end.
    if (_shown) SharedInventoryToast1::ResetAmounts(*_shown);
}

void RoomGift::show(const CraftingNode& room) {
    _shown = room.nodeRow()->getZML("unlock_payout");
    _gift->show(_shown);
    _wallet->init(_shown);
    _wallet->holdBackPayout();
    afterSeconds(0.6, [this] { present(); });  // a toast leads on to a recipe, which opens a moment after the room
}

// Not under a recipe that has been opened meanwhile.
void RoomGift::present() {
    // Asks again every half second until this dialog is in front, so the gift is delayed and not
    // lost.
    if (!isInFront(object())) return void(afterSeconds(0.5, [this] { present(); }));
    _card->setScale(0);
    _card->setActive(true);
    SoundPlayer::PlaySound("effects/prize-claim");
    _showing.kill();
    _showing = Sequence(this);
    // The held-back amounts are released 0.8 seconds after the gift sets off, while the card is
    // still at full size.
    _showing.append(tween::scaleTo(_card, 1, 0.35).ease(Ease::OutBack))
        .wait(0.9)
        .append(_wallet->animateDown(0.3f))
        .call([this] { _gift->aToB({}); })
        .wait(0.8)
        .call([this] { _wallet->resetInventory(); })
        .append(tween::scaleTo(_card, 0, 0.25).ease(Ease::InBack))
        .call([this] { _card->setActive(false); })
        .wait(0.6)
        .append(_wallet->animateUp(0.3f));
}
