/*
 * Draws how far a track has come towards its targets. A ChickletProgressFill turns an amount into
 * the fill of one bar by asking its milestone; ChickletProgressArea2 joins one such bar with a
 * number and a target, and ChickletProgressArea keeps a row of bars under one number. An area is
 * set up first, by setMilestone or addFill, and then takes amounts: setUpFill jumps to one, while
 * animateFill returns a sequence. A bar needs init before it is given amounts; setMilestone sees
 * to that, addFill leaves it to the caller.
 */
#include "features/passes/widgets/progress_areas.hpp"

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "engine/layout/groups.hpp"
#include "engine/layout/layout_element.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "fx/text/polishing_text_tween.hpp"

using CountMode = PolishingTextTween::AnimationMode;

namespace {
// The sound is a step of the sequence, so it is heard when the sequence plays and not when it is
// built. The clip is captured by value and does not depend on the owner's field.
Sequence fillWithSound(const Tracked* owner, const SoundClipPtr& sound) {
    Sequence sequence(owner);
    return sequence.call([sound] { SoundPlayer::PlaySoundClip(sound); });
}
}  // namespace

const ClassInfo ChickletProgressFill::info("ChickletProgressFill", &MonoChicklet::info, makes<ChickletProgressFill>(),
                                           {field("_fillBar", &ChickletProgressFill::_fillBar)});

ChickletProgressFill* ChickletProgressFill::Make() {
    return Helpers::Create<ChickletProgressFill>("chicklet/ChickletProgressFill");
}

void ChickletProgressFill::init(int32_t rewardMilestonesTypeId, const TypeRowPtr& milestoneType) {
    _rm = RewardMilestones::GetRewardMilestones(rewardMilestonesTypeId);
    _milestone.emplace(*_rm, milestoneType);
}

void ChickletProgressFill::handleProgressCustom(int32_t customProgressValue, bool checkPrevious) {
    // This test stands before the use of _milestone, so a bar without a picture can be given
    // amounts even if it was never initialised.
    if (!_fillBar) return;
    _fillBar->setFillAmount(checkPrevious ? _milestone->getProgressValue(customProgressValue)
                                          : _milestone->getProgressValueSingle(customProgressValue));
}

std::optional<Tween> ChickletProgressFill::handleProgressCustomAnim(int32_t customProgressValue, double duration) {
    if (!_fillBar) return {};
    return tween::fillTo(_fillBar, _milestone->getProgressValueSingle(customProgressValue), duration);
}

// A bar without a picture reports 0 and so is not taken for filled. The areas then ask it for a
// tween and get none, which they handle.
float ChickletProgressFill::fillAmount() const {
    return _fillBar ? _fillBar->fillAmount() : 0;
}

// One target's area

using Area2 = ChickletProgressArea2;
const ClassInfo Area2::info("ChickletProgressArea2", &MonoChicklet::info, makes<Area2>(),
                            {field("_fill", &Area2::_fill), field("_textTween", &Area2::_textTween),
                             field("_textTarget", &Area2::_textTarget), field("_currencyImage", &Area2::_currencyImage),
                             field("_tweenSound", &Area2::_tweenSound), field("_overLayParent", &Area2::_overLayParent),
                             field("_progressBarLayoutGroup", &Area2::_progressBarLayoutGroup),
                             field("_progressBarLayoutElement", &Area2::_progressBarLayoutElement),
                             field("_maskLayoutElement", &Area2::_maskLayoutElement),
                             field("_canvasItemArea", &Area2::_canvasItemArea),
                             field("layoutGroupPadding", &Area2::layoutGroupPadding)});

void Area2::setMilestone(int32_t target, int32_t current, int32_t milestoneId, const TypeRowPtr& row) {
    _target = target;
    _textTween->setValue(current, 0.25, {});
    _textTarget->setText(std::to_string(target));
    _fill->init(milestoneId, row);
}

void Area2::setCurrencyImage(const Text& path) {
    Helpers::SetContent(_currencyImage.get(), path);
}
void Area2::updateCurrentText(int32_t amount) {
    _textTween->setValue(amount, CountMode::Never);
}

// Whether the bar is full is judged while the sequence is built, not when it plays. A full bar
// gives a sequence with the sound alone and leaves the number as it is; a bar without a picture
// still gets its number updated.
Sequence Area2::animateFill(int32_t amount) {
    Sequence sequence = fillWithSound(this, _tweenSound);
    if (_fill->isFilled()) return sequence;
    if (std::optional<Tween> fill = _fill->handleProgressCustomAnim(amount, 0.5)) sequence.append(*fill);
    return sequence.joinCall([this, amount] { _textTween->setValue(amount, CountMode::Always, {}, 0.25); });
}

void Area2::setLayoutGroupPadding() {
    // The present padding is read first so that the other three sides keep their values.
    Padding padding = _progressBarLayoutGroup->padding();
    padding.left = layoutGroupPadding;
    _progressBarLayoutGroup->setPadding(padding);
}

// The side padding goes at once; then the fade and the shrinking widths run together for the same
// time. The sequence is not returned, so a caller cannot append to it.
void Area2::reset(double speed) {
    Padding padding = _progressBarLayoutGroup->padding();
    padding.left = padding.right = 0;
    _progressBarLayoutGroup->setPadding(padding);

    Sequence fold(this);
    fold.append(tween::fadeTo(_canvasItemArea, 0, speed));
    // The bar may carry no LayoutElement and the mask may be none, hence the test for each part.
    for (auto* part : {_fill->object().get<LayoutElement>(), _progressBarLayoutElement.get(), _maskLayoutElement.get()})
        if (part)
            fold.join(tween::between(part, part->preferred().x, 0, speed,
                                     [part](float width) { part->setPreferredWidth(width); }));
    // Switching off comes as the last step, since an earlier one would hide the area before it has
    // folded.
    fold.call([this] { object().setActive(false); });
}

// A tier's area

const ClassInfo ChickletProgressArea::info("ChickletProgressArea", &MonoChicklet::info, makes<ChickletProgressArea>(),
                                           {field("_progressGrid2", &ChickletProgressArea::_progressGrid2),
                                            field("_tierChicklets", &ChickletProgressArea::_tierChicklets),
                                            field("_textTween", &ChickletProgressArea::_textTween),
                                            field("_currencyImage", &ChickletProgressArea::_currencyImage),
                                            field("_tweenSound", &ChickletProgressArea::_tweenSound)});

ChickletProgressFill* ChickletProgressArea::addFill(size_t tierIndex, int32_t target, int32_t current) {
    // Tier 1 takes the first prefab, _tierChicklets[0]. Tier 0, or one past the end of the list,
    // throws before anything has been changed.
    if (tierIndex < 1 || tierIndex > _tierChicklets.size()) throw GameError("there is no bar for that tier");
    // Each call replaces the target, so the last bar added sets the limit for animateText. Add
    // bars in rising order: after targets 50, 100 and 150, an amount of 180 is shown as 150.
    _target = target;
    _textTween->setValue(current, 0.25, {});
    _progressGrid2->setChickletPrefabDefault(_tierChicklets[tierIndex - 1]);
    return _progressGrid2->addDefaultChicklet<ChickletProgressFill>();
}

// The bars are gathered from the grid on each call and not cached, so ones added since the last
// call are included.
std::vector<ChickletProgressFill*> ChickletProgressArea::fills() const {
    return _progressGrid2->object().getAllBelow<ChickletProgressFill>(true);
}

void ChickletProgressArea::setCurrencyImage(const Text& path) {
    Helpers::SetContent(_currencyImage.get(), path);
}

void ChickletProgressArea::setUpFill(int32_t amount) {
    for (ChickletProgressFill* fill : fills()) fill->handleProgressCustom(amount, true);
}

Sequence ChickletProgressArea::animateFill(int32_t amount) {
    // Bars are appended one after another and so fill in turn, each with the number's update
    // joined to its step. Bars that are full when the sequence is built are left out; if all are,
    // only the sound remains.
    Sequence sequence = fillWithSound(this, _tweenSound);
    for (ChickletProgressFill* fill : fills())
        if (std::optional<Tween> step = fill->isFilled() ? std::nullopt : fill->handleProgressCustomAnim(amount, 0.5))
            sequence.append(*step).joinCall([this, amount] { _textTween->setValue(amount, 0.25, {}); });
    return sequence;
}

Tween ChickletProgressArea::animateText(int32_t amount) {
    return _textTween->setValue(std::min(amount, _target), 0.25, {});
}
Tween ChickletProgressArea::setTextCanvas(bool set) {
    return tween::fadeTo(_textTween->object(), set ? 1 : 0, 0.5);
}

// A row without bars counts as complete. Each bar must have had init, as isCompleted reads its
// milestone.
bool ChickletProgressArea::isComplete(int32_t amount) const {
    return std::ranges::all_of(fills(), [=](ChickletProgressFill* fill) { return fill->isCompleted(amount); });
}
