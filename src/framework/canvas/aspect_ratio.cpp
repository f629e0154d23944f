#include "framework/canvas/aspect_ratio.hpp"

#include <cmath>

#include "base/value/convert.hpp"
#include "engine/platform/profile.hpp"

const ClassInfo MaxAspectRatio::info("MaxAspectRatio", &Component::info, makes<MaxAspectRatio>(),
                                     {field("aspectRatioFitter", &MaxAspectRatio::aspectRatioFitter),
                                      field("maxRatio", &MaxAspectRatio::maxRatio)});
const ClassInfo ResolutionChecker::info("resolutionChecker", &Component::info, makes<ResolutionChecker>(),
                                        {field("_decorParent", &ResolutionChecker::_decorParent),
                                         field("_minRatio", &ResolutionChecker::_minRatio),
                                         field("_maxRatio", &ResolutionChecker::_maxRatio)});

namespace {
double screenRatio() {
    const PlatformProfile& screen = PlatformProfile::current();
    return static_cast<double>(screen.width) / screen.height;
}
}  // namespace

// The smallest height that gives a width which is whole to two decimals: within a few hundred there always is one.
AspectRatio::AspectRatio(float across, float up) {
    if (!(across > 0) || !(up > 0)) return;
    float ratio = across / up;
    for (int n = 1; n <= 1000; ++n) {
        float wide = ratio * static_cast<float>(n);
        if (std::nearbyint(wide * 100) != std::nearbyint(wide) * 100) continue;
        width = static_cast<int>(std::nearbyint(wide));
        height = n;
        return;
    }
}

AspectRatio::AspectRatio(std::string_view text) {
    size_t colon = text.find(':');
    if (colon == text.npos) return;
    auto across = Convert::integer32(text.substr(0, colon)), up = Convert::integer32(text.substr(colon + 1));
    if (across && up) width = *across, height = *up;
}

void MaxAspectRatio::onStarted() {
    if (aspectRatioFitter) aspectRatioFitter->setEnabled(screenRatio() > maxRatio);
}

void ResolutionChecker::onStarted() {
    if (_decorParent) _decorParent->setActive(screenRatio() >= _minRatio && screenRatio() <= _maxRatio);
}
