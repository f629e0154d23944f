#include "features/progression/mascot/quip_controller.hpp"

#include <map>

#include "base/life/world.hpp"
#include "common/base/chance.hpp"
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

namespace {
// The line that was last taken of each list, known by its first one. It outlives screens.
const PerWorld<std::map<std::string, int32_t>> lastTaken;
}  // namespace

std::optional<StringLocalized> QuipController::getQuip(bool playQuipAnim) {
    if (_quips.empty()) return std::nullopt;
    auto count = static_cast<int32_t>(_quips.size());
    int32_t& last = lastTaken->try_emplace(_quips.front().localizationsKey().string(), -1).first->second;
    bool skipsLast = last >= 0 && count > 1;
    int32_t index = Helpers::Random(0, skipsLast ? count - 1 : count);
    last = skipsLast && index >= last ? index + 1 : index;

    const StringLocalized& quip = _quips[static_cast<size_t>(last)];
    if (playQuipAnim) playQuipAnimation(quip);
    return quip;
}

void QuipController::playQuipAnimation(const Text& key) {
    using Play = AnimationSequenceSkeleton::PlayType;
    auto found = std::ranges::find(_characterQuipAnimations, key, &QuipAnimation::localizationKey);
    if (found == _characterQuipAnimations.end() || !_skeletonAnimation) return;

    _returnToIdle.kill();
    if (Text clip = clipOfMood(found->animationKey); !clip.empty())
        _skeletonAnimation->play(clip, Play::PlayOnceAndReturnToCurrentLoop);
    if (found->durationOverride <= 0) return;
    _returnToIdle = Sequence(this).wait(found->durationOverride).call([this] {
        if (_skeletonAnimation) _skeletonAnimation->play(clipOfMood("Idle"), Play::PlayLoop);
    });
}
