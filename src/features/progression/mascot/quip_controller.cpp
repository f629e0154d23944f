/*
 * Hands out one quip of an authored list, chosen by nextLine, and can play the animation paired
 * with its key. getQuip passes its choice to playQuipAnimation, which looks up the pair and, if
 * that has a duration of its own, uses _returnToIdle to bring the idle loop back.
 */
#include "features/progression/mascot/quip_controller.hpp"

#include "features/progression/mascot/next_line.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/skeleton/moods.hpp"

using QuipAnimation = QuipController::QuipAnimation;
template <>
const std::vector<Field> ConvertStruct<QuipAnimation>::fields = {
    field("localizationKey", &QuipAnimation::localizationKey), field("animationKey", &QuipAnimation::animationKey),
    field("durationOverride", &QuipAnimation::durationOverride)};
template <>
struct ConvertType<QuipAnimation> : ConvertStruct<QuipAnimation> {};

const ClassInfo QuipController::info("QuipController", &Component::info, makes<QuipController>(),
                                     {field("_quips", &QuipController::_quips),
                                      field("_characterQuipAnimations", &QuipController::_characterQuipAnimations),
                                      field("_skeletonAnimation", &QuipController::_skeletonAnimation),
                                      field("_frequency", &QuipController::_frequency)});

std::optional<StringLocalized> QuipController::getQuip(bool playQuipAnim) {
    if (_quips.empty()) return std::nullopt;
    // The first quip's key names the record of what was said, so another first entry begins a new
    // record.
    const StringLocalized& quip = _quips[nextLine(_quips.front().localizationsKey().view(), _quips.size())];
    if (playQuipAnim) playQuipAnimation(quip);
    return quip;
}

void QuipController::playQuipAnimation(const Text& key) {
    using Play = AnimationSequenceSkeleton::PlayType;
    auto found = std::ranges::find(_characterQuipAnimations, key, &QuipAnimation::localizationKey);
    if (found == _characterQuipAnimations.end() || !_skeletonAnimation) return;

    // A return still pending from an earlier quip would cut this clip short.
    _returnToIdle.kill();
    if (Text clip = clipOfMood(found->animationKey); !clip.empty())
        _skeletonAnimation->play(clip, Play::PlayOnceAndReturnToCurrentLoop);
    // Without a duration above 0 the skeleton goes back to its current loop by itself when the
    // clip ends.
    if (found->durationOverride <= 0) return;
    _returnToIdle = Sequence(this).wait(found->durationOverride).call([this] {
        if (_skeletonAnimation) _skeletonAnimation->play(clipOfMood("Idle"), Play::PlayLoop);
    });
}
