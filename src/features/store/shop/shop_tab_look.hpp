#pragma once

#include "engine/scene/object.hpp"

// A tab of the shop: a button of cloth, and in its place, while it is chosen, a page that rises.
class ShopTabLook : public Component {
    REGISTERED_CLASS
public:
    ShopTabLook() : Component(Steps::None) {}
    void setChosen(bool chosen);

private:
    Ref<Object> _on, _off;
    float _moveYValue = 30, _moveYDuration = 0.2f;
};
