#include "fx/tween/named_eases.hpp"

#include <array>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/registry/class_info.hpp"
#include "engine/files/files.hpp"
#include "engine/motion/curve.hpp"

namespace {
using enum AnimationEase;
const EnumNames<AnimationEase> easeNames("AnimationEase", {{"EaseAntElastic1", EaseAntElastic1},
                                                           {"EaseIn1", EaseIn1},
                                                           {"EaseInHoldOut1", EaseInHoldOut1},
                                                           {"EaseInOut1", EaseInOut1},
                                                           {"EaseInOut2", EaseInOut2},
                                                           {"EaseInOut3", EaseInOut3},
                                                           {"EaseInOutElastic1", EaseInOutElastic1},
                                                           {"EaseInOutElastic2", EaseInOutElastic2},
                                                           {"EaseInOutElasticAggro", EaseInOutElasticAggro},
                                                           {"EaseOut", EaseOut},
                                                           {"EaseOutElastic", EaseOutElastic},
                                                           {"EaseOutElasticSoft", EaseOutElasticSoft},
                                                           {"BounceDiminish", BounceDiminish},
                                                           {"BounceDiminish2", BounceDiminish2}});
}  // namespace

struct AnimationCurveLibrary::Curves {
    std::array<Easing, 14> eases;

    Curves() {
        Value drawn = Files::readJson(Files::resources(), "curves/eases.json");
        for (auto& [name, ease] : easeNames.members()) {
            const Value& curve = drawn[name];
            if (curve.none())
                Log::error("There is no curve for the ease \"" + std::string(name) + "\"");
            else
                guard("curves/eases.json", [&, at = static_cast<size_t>(ease)] { eases[at] = Curve::read(curve); });
        }
    }
};

const Easing& AnimationCurveLibrary::GetCurve(AnimationEase ease) {
    static const PerWorld<Curves> curves;
    return curves->eases.at(static_cast<size_t>(ease));
}
