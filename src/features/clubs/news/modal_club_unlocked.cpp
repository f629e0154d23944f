/*
 * Plays a celebration and then passes the club balls on to the dialog that shows what was
 * received. make() prepares the payout and starts the sequence; its end or a tap leads through
 * tapClose() and a fade to handOver(). This dialog stays alive, though invisible, until the second
 * one closes, and then runs its callback.
 */
#include "features/clubs/news/modal_club_unlocked.hpp"

#include "common/audio/sound_player.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "fx/decor/rainbow_stage.hpp"

using ClubsOpen = ModalClubUnlocked;

const ClassInfo ClubsOpen::info("ModalClubUnlocked", &ModalItemsConverted::info, makes<ClubsOpen>(),
                                {field("_stage", &ClubsOpen::_stage), field("_crown", &ClubsOpen::_crown),
                                 field("_titleScreen", &ClubsOpen::_titleScreen), field("_sound", &ClubsOpen::_sound)},
                                {method("tapClose", &ClubsOpen::tapClose)});

namespace {
const DialogSample clubsOpenSample("clubs are open", [] { ClubsOpen::Make(); });
}  // namespace

ClubsOpen* ClubsOpen::Make(Action callback) {
    auto* dialog = Helpers::Create<ClubsOpen>("modal/modalClubUnlocked");
    if (!dialog) return nullptr;
    dialog->_callback = std::move(callback);
    dialog->make();
    return dialog;
}

void ClubsOpen::make() {
    ModalItemsConverted::make();
    setLayer(CanvasManager::Layer::Modal);
    int32_t balls = Helpers::settingInt("clubs_unlocked_amount", 0);
    _payout = Helpers::CreatePayoutZML("currencies", Constants::Currencies::ClubBallId, "+=", balls);
    SoundPlayer::PlaySoundClip(_sound);
    _titleScreen->setScale(0);
    _crown->setScale(0);
    // Swings forever and is not part of _celebration, so killing that sequence does not stop it.
    tween::turnTo(_crown, -12, 1.5).ease(Ease::InOutQuad).loops(-1, Loop::Yoyo);
    _celebration = Sequence(this);
    // Both start at scale 0: the title grows from 0.5 to 1.0 seconds, the crown from 0.75 to 1.1.
    _celebration.append(_stage->intro())
        .insert(0.3, _stage->clouds())
        .insert(0.5, tween::scaleTo(_titleScreen, 1, 0.5).ease(Ease::OutBack))
        .insert(0.75, tween::scaleTo(_crown, 1, 0.35).ease(Ease::OutBack))
        .insert(1, _stage->burst())
        .wait(3.5)
        .call([this] { tapClose(); });
}

void ClubsOpen::tapClose() {
    // The sequence's end, a tap and processInput() all arrive here; the first one wins, so the
    // payout is handed over once.
    if (std::exchange(_claimed, true)) return;
    _celebration.kill();
    rootCanvasGroup().setTakesTaps(false);
    Sequence(this).append(tween::fadeTo(rootCanvasGroup(), 0, 0.3)).call([this] { handOver(); });
}

void ClubsOpen::handOver() {
    constexpr int32_t welcomeToClubs = 15;
    init(_payout, TypeSelect::Select("item_conversions", welcomeToClubs), {}, nullptr);
    ModalItemsReceived* received = ModalItemsReceived::Make(_payout);
    // Without a dialog that is still open, onClose could not be relied on to come, and the
    // callback would wait for it; so close now.
    if (!received || received->closing()) return close();
    if (blocker()) blocker()->modalClosed();
    received->onClose.add(this, [this] { close(); });
}

void ClubsOpen::close() {
    // Emptied before it is called, so a second close(), even from inside the callback, does not
    // run it again.
    if (Action callback = std::exchange(_callback, {})) callback();
    ModalItemsConverted::close();
}
