#pragma once

#include <string_view>

#include "engine/layout/groups.hpp"

// The proportions of a screen in whole numbers: 16:9.
struct AspectRatio {
    int width = 0, height = 0;

    AspectRatio(float across, float up);
    explicit AspectRatio(std::string_view text);  // "4:3"; 0:0 when it is none
    friend bool operator==(const AspectRatio&, const AspectRatio&) = default;
};

// Fits its content to a fixed proportion, but only on screens that are longer than this.
class MaxAspectRatio : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override;

    Ref<FitAspect> aspectRatioFitter;
    double maxRatio = 16 / 9.;
};

// Shows something only on screens of certain proportions.
class ResolutionChecker : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override;

    Ref<Object> _decorParent;
    float _minRatio = 0, _maxRatio = 0;
};
