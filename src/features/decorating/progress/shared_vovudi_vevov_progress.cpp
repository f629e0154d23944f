/*
 * Drives a header that shows a room or an area with its name, progress, payout and countdown. init
 * does the whole set-up, and updateContent runs it again for another area in the middle of a short
 * hop. The bar normally follows the recipe rows through reqMLProgress, but completeBar and
 * resetBar can set it directly. _showcaseComplete and the node's crafts decide whether the parent
 * still counts as an open part of the bar.
 */
#include "features/decorating/progress/shared_vovudi_vevov_progress.hpp"

#include "common/audio/sound_player.hpp"
#include "common/localization/text_label.hpp"
#include "common/settings/constants.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/particles/particles.hpp"
#include "engine/text/label.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/progress/payout_view.hpp"
#include "framework/widgets/shared_timer_display.hpp"
#include "fx/decor/sparkles.hpp"

using RoomHeader = SharedVovudiVevovProgress;

const ClassInfo RoomHeader::info(
    "SharedVovudiVevovProgress", &SharedCraftingProgress1::info, makes<RoomHeader>(),
    {field("_fillbar", &RoomHeader::_fillbar), field("_premiumMat", &RoomHeader::_premiumMat),
     field("_defaultMat", &RoomHeader::_defaultMat), field("_title", &RoomHeader::_title),
     field("_display", &RoomHeader::_display), field("_displayRoom", &RoomHeader::_displayRoom),
     field("_confettiEffect", &RoomHeader::_confettiEffect), field("_glintSparkle", &RoomHeader::_glintSparkle),
     field("_glintAudio", &RoomHeader::_glintAudio), field("_timer", &RoomHeader::_timer),
     field("_rewardStateMachine", &RoomHeader::_rewardStateMachine),
     field("_chickletDefaultBase", &RoomHeader::_chickletDefaultBase),
     field("_chickletPremiumBase", &RoomHeader::_chickletPremiumBase)});

class SharedVovudiVevovProgress::StateArea : public MonoState {};
class SharedVovudiVevovProgress::StateRoom : public MonoState {};

void RoomHeader::init(NodeType nType, const CraftingNode& node, bool isPremium, ProgressCraftingLiveOperation& op) {
    // The hop calls init itself with an area and has to live on to come back down, so just a room
    // stops it. The position is reset because the hop may be cut off halfway up.
    if (nType == NodeType::Room && _hop.active()) {  // it would come back with an area
        _hop.kill();
        object().setAnchoredPosition({});
    }
    // Set before the state is entered, since reqMLProgress may already read it from there.
    _showcaseComplete = op.isEventComplete();
    SharedCraftingProgress1::init(nType, node, isPremium, op);
    setup();
    // Needs setup first: isPremium reads the state that was entered, not the argument.
    showRewards();
    // Fills the header even if the operation has not reset yet, in which case entering the state
    // leaves setInfo out.
    setInfo();
    _timer->setCountDown(op.endTime());
}

void RoomHeader::showRewards() {
    // Both displays are cleared because just one is filled below, and the other could still hold
    // the previous node's payout.
    _display->clear();
    _displayRoom->clear();
    _display->setChickletTemplateDefault(isPremium() ? _chickletPremiumBase : _chickletDefaultBase);
    bool room = _nType == NodeType::Room;
    room ? (void)_rewardStateMachine->toState<StateRoom>() : (void)_rewardStateMachine->toState<StateArea>();
    (room ? _displayRoom : _display)
        ->show(PayoutView::condensed(*_node->nodeRow()->getZML("payout"), Constants::Currencies::PowerupsGeneral));
}

void RoomHeader::setInfo() {
    TextLabelExtensions::SetTextProperties(*_title, _node->nodeRow()->getString("name"));
    SharedCraftingProgress1::setInfo();
}

void RoomHeader::reqMLProgress(TabulonML&) {
    // An unfinished area with 3 complete rooms stands at 3 / 4 = 0.75, and reaches 1 once the area
    // itself is crafted.
    bool finished = _showcaseComplete || _node->crafts() > 0;
    setFillAmount(_fillbar.get(), finished ? Parent::Without : Parent::Included, Filling::Tween);
}

void RoomHeader::completeBar(Filling tween) {
    // Otherwise a running fill would pull the bar back to its own target.
    Tweens::current().kill(_fillbar.get());
    tween == Filling::Tween ? (void)tween::fillTo(_fillbar, 1, 1) : _fillbar->setFillAmount(1);
}

void RoomHeader::resetBar() {
    Tweens::current().kill(_fillbar.get());
    _fillbar->setFillAmount(0);
}

void RoomHeader::setDefaultAssets() {
    _title->setMaterial(_defaultMat);
}
void RoomHeader::setPremiumAssets() {
    _title->setMaterial(_premiumMat);
}

void RoomHeader::updateContent(const CraftingNode& area, bool premium) {
    _hop.kill();
    _hop = Sequence(this);
    // The node and the flag are captured by value, because init runs 0.15 seconds later, when the
    // caller's node may be gone.
    _hop.append(tween::moveYTo(&object(), 400, 0.15))
        .call([this, area, premium] { init(NodeType::Area, area, premium, *_op); })
        .wait(0.05)
        .append(tween::moveYTo(&object(), 0, 0.15));
}

void RoomHeader::onCraftAnimation() {
    Sequence(this).wait(1).append(tween::scaleTo(&_title->object(), 1.2f, 0.25).loops(2, Loop::Yoyo)).call([this] {
        _glintSparkle->animateSparkle();
        if (_glintAudio) SoundPlayer::PlaySoundClip(_glintAudio);
        _confettiEffect->restart();
    });
}
