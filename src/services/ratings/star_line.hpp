#pragma once

#include "engine/scene/component.hpp"

// Stars on a line that light up one after the other, up to the one that was tapped.
class StarLine : public Component {
    REGISTERED_CLASS
public:
    void light(int32_t stars, Action then = {});
    int32_t lit() const { return _lit; }

private:
    std::vector<Ref<Object>> _stars;  // each is grey until its child "lit" appears
    int32_t _lit = 0;
};
