#include "features/progression/mascot/quip_controller.hpp"

#include "common/base/chance.hpp"
#include "common/settings/constants.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"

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
Text clipOf(std::string_view animationKey) {
    for (auto [key, clip] : Constants::CharacterAnimation::characterAnimation)
        if (key == animationKey) return Text(clip);
    throw GameError("a character has no animation called " + std::string(animationKey));
}
}  // namespace

std::optional<StringLocalized> QuipController::getQuip(bool playQuipAnim) {
    if (_quips.empty()) return std::nullopt;
    auto count = static_cast<int32_t>(_quips.size());
    bool skipsLast = _lastQuipIndex >= 0 && count > 1;
    int32_t index = Helpers::Random(0, skipsLast ? count - 1 : count);
    _lastQuipIndex = skipsLast && index >= _lastQuipIndex ? index + 1 : index;

    const StringLocalized& quip = _quips[static_cast<size_t>(_lastQuipIndex)];
    if (playQuipAnim) playQuipAnimation(quip);
    return quip;
}

void QuipController::playQuipAnimation(const Text& key) {
    using Play = AnimationSequenceSkeleton::PlayType;
    auto found = std::ranges::find(_characterQuipAnimations, key, &QuipAnimation::localizationKey);
    if (found == _characterQuipAnimations.end() || !_skeletonAnimation) return;

    _returnToIdle.kill();
    if (found->animationKey != "None")
        _skeletonAnimation->play(clipOf(found->animationKey.view()), Play::PlayOnceAndReturnToCurrentLoop);
    if (found->durationOverride <= 0) return;
    _returnToIdle = Sequence(this).wait(found->durationOverride).call([this] {
        if (_skeletonAnimation) _skeletonAnimation->play(clipOf("Idle"), Play::PlayLoop);
    });
}
