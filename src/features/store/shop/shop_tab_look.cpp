#include "features/store/shop/shop_tab_look.hpp"

#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"

const ClassInfo ShopTabLook::info("ShopTabLook", &Component::info, makes<ShopTabLook>(),
                                  {field("_on", &ShopTabLook::_on), field("_off", &ShopTabLook::_off),
                                   field("_moveYValue", &ShopTabLook::_moveYValue),
                                   field("_moveYDuration", &ShopTabLook::_moveYDuration)});

void ShopTabLook::setChosen(bool chosen) {
    _off->setActive(!chosen);
    _on->setActive(chosen);
    Tweens::current().kill(_on.get());
    if (chosen) tween::moveTo(_on, {0, 0}, _moveYDuration).from(Vec2{0, -_moveYValue});
}
