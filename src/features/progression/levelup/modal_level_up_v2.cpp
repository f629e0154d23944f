/*
 * Plays a level-up celebration and then hands over the reward. Make passes the levels, the reply
 * and the actions to initalize; onStarted builds one sequence from the stage, crown and count. The
 * end of that sequence and a tap both lead to tapClose, which lets handOver run once. Without a
 * reply handOver runs the two actions and closes; with one it opens the dialog of received items,
 * and this dialog stays open, faded out, until that is done.
 */
#include "features/progression/levelup/modal_level_up_v2.hpp"

#include "common/audio/sound_player.hpp"
#include "common/rules/payouts.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/gifts/daily/daily_gift.hpp"
#include "features/gifts/daily/shared_daily_reward_bonus.hpp"
#include "framework/core/threader.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "fx/decor/rainbow_stage.hpp"
#include "net/pipeline/keep_reply.hpp"

const ClassInfo ModalLevelUpV2::info("ModalLevelUpV2", &MonoModal::info, makes<ModalLevelUpV2>(),
                                     {field("_stage", &ModalLevelUpV2::_stage),
                                      field("_crown", &ModalLevelUpV2::_crown),
                                      field("_crownDest", &ModalLevelUpV2::_crownDest),
                                      field("_star", &ModalLevelUpV2::_star), field("_level", &ModalLevelUpV2::_level),
                                      field("_maxLevelScale", &ModalLevelUpV2::_maxLevelScale),
                                      field("_setLevelDuration", &ModalLevelUpV2::_setLevelDuration),
                                      field("_levelUpSfx", &ModalLevelUpV2::_levelUpSfx)},
                                     {method("tapClose", &ModalLevelUpV2::tapClose)});

namespace {
const DialogSample levelUpSample("modal_levelup", [] { ModalLevelUpV2::Make(24, 28, nullptr); });
}  // namespace

void ModalLevelUpV2::Make(int32_t oldLevel, int32_t newLevel, const ServerRequest* req, Action pause, Action callBack,
                          Step<ModalLevelUpV2> initialization, const Text& prefabKey) {
    // The step below may run after the caller's request is gone, so it holds the kept reply and
    // not the pointer.
    auto reply = req ? keepReply(*req) : nullptr;
    MonoModal::Make<ModalLevelUpV2>(
        [=](ModalLevelUpV2& dialog) {
            // The levels and actions are set before the caller's own step, which can therefore
            // read or replace them.
            dialog.initalize(oldLevel, newLevel, reply, pause, callBack);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

ModalLevelUpV2& ModalLevelUpV2::initalize(int32_t oldLevel, int32_t newLevel, std::shared_ptr<const ServerRequest> req,
                                          Action pause, Action callBack) {
    _oldLevel = oldLevel;
    _newLevel = newLevel;
    _req = std::move(req);
    _pause = std::move(pause);
    _callback = std::move(callBack);
    return *this;
}

void ModalLevelUpV2::onStarted() {
    MonoModal::onStarted();
    SoundPlayer::PlaySoundClip(_levelUpSfx);
    _star->setScale(0);
    // The inserts start at fixed times from the beginning and overlap; the wait follows the end of
    // what was added before it, and then the dialog closes itself.
    _seq = Sequence(this);
    _seq.append(_stage->intro())
        .insert(0.3, _stage->clouds())
        .insert(0.5, crown())
        .insert(0.7, tween::scaleTo(_star, 1, 0.35).ease(Ease::OutBack))
        .insert(1, count())
        .wait(0.8)
        .call([this] { tapClose(); });
}

Sequence ModalLevelUpV2::crown() {
    _crown->setScale(0);
    // This rocking repeats without end, so it runs by itself: as a part of the returned sequence
    // it would keep that from finishing.
    tween::turnTo(_crownDest, -6, 2).ease(Ease::InOutQuad).loops(-1, Loop::Yoyo);
    return Sequence(this).append(tween::moveTo(_crown, {0, 0}, 0.2)).join(tween::scaleTo(_crown, 1, 0.2));
}

// The levels in between flash by, each a little larger than the one before.
Sequence ModalLevelUpV2::count() {
    Object& number = _level->object();
    number.setScale(0);
    Sequence counting(this);
    // Each number starts at scale 0 and tilted by 25 degrees, so that the tweens after it make it
    // grow and turn upright.
    auto show = [&](int32_t level) {
        counting.call([this, level] {
            _level->setText(std::to_string(level));
            _level->object().setScale(0);
            _level->object().setRotation(-25);
        });
    };
    // Half of _setLevelDuration is shared among the steps. From 24 to 28 in 2 seconds each gets
    // 0.25: 0.1875 to grow and 0.0625 to stand. The 1 prevents a division by zero when both levels
    // are equal.
    double each = static_cast<double>(_setLevelDuration) / std::max(1, _newLevel - _oldLevel) / 2;
    float scale = 1.1f;
    for (int32_t level = _oldLevel + 1; level < _newLevel; ++level) {
        show(level);
        counting.append(tween::scaleTo(number, scale, 0.75 * each))
            .join(tween::turnTo(number, 0, 0.75 * each))
            .wait(0.25 * each);
        // With a maximum of 1.5 the scales run 1.1, 1.25, 1.4 and then stay at 1.4, so the new
        // level remains the largest.
        if (scale + 0.15f < _maxLevelScale) scale += 0.15f;
    }
    show(_newLevel);
    return counting.append(tween::scaleTo(number, _maxLevelScale, 1).ease(Ease::OutElastic))
        .join(tween::turnTo(number, 0, 0.3))
        .join(_stage->burst());
}

void ModalLevelUpV2::tapClose() {
    // Killed first, so that after a tap the sequence neither goes on counting under the fade nor
    // calls this again.
    _seq.kill();
    // Further taps during the fade end here, so the reward is handed over once.
    if (std::exchange(_claimed, true)) return;
    rootCanvasGroup().setTakesTaps(false);
    Sequence(this).append(tween::fadeTo(rootCanvasGroup(), 0, 0.3)).call([this] { handOver(); });
}

void ModalLevelUpV2::handOver() {
    if (!_req) {
        if (_pause) _pause();
        if (_callback) _callback();
        return close();
    }
    bool giftGrows = DailyGift::growth(_oldLevel, _newLevel) > 0;
    Ref<SharedDailyRewardBonus> bonus = giftGrows ? SharedDailyRewardBonus::Make(_oldLevel, _newLevel) : nullptr;
    // The one count held from the start belongs to the received dialog and is released when that
    // closes. A claim with a bonus adds another for its flight, and this dialog closes when both
    // are back.
    auto landing = std::make_shared<Threader>(1, whileAlive(this, [this] { close(); }));
    // The claim action is made before the dialog it has to animate out, so it reaches it through
    // this holder, filled just below.
    auto received = std::make_shared<Ref<ModalItemsReceived>>();
    Action claim = [bonus, landing, received] {
        if (bonus) {
            landing->claim();
            bonus->aToB([landing] { landing->release(); });
        }
        (*received)->animateOut();
    };
    *received = ModalItemsReceived::Make(Helpers::ServerRequestPayout(*_req),
                                         {.resumeUpdate = once(_pause), .onTapClaim = claim});
    // With no dialog left to close, onClose could not release the count, so the bonus is removed
    // and this dialog closes directly.
    if (!*received || (*received)->closing()) {
        if (bonus) bonus->object().destroy();
        return close();
    }
    if (blocker()) blocker()->modalClosed();
    if (bonus) (*received)->addItemToTray(&bonus->object());
    (*received)->onClose.add([landing] { landing->release(); });
}
