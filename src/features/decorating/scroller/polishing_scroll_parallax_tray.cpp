/*
 * Fills a strip with side-by-side copies of one piece of art and shifts it as the followed scroll
 * view moves. Both init() overloads end in fill(), which lays the copies, places the strip once
 * and only then subscribes trayPositionUpdate() to the scroll view. Until then the strip does not
 * react to scrolling.
 */
#include "features/decorating/scroller/polishing_scroll_parallax_tray.hpp"

#include <cmath>

#include "base/log/log.hpp"
#include "common/templates/templates.hpp"
#include "engine/ui/scroll_view.hpp"
#include "framework/lists/mono_tray2.hpp"

using ParallaxTray = PolishingScrollParallaxTray;

const ClassInfo ParallaxTray::info("PolishingScrollParallaxTray", &Component::info, makes<ParallaxTray>(),
                                   {field("_followRect", &ParallaxTray::_followRect),
                                    field("_targetRect", &ParallaxTray::_targetRect),
                                    field("_tray", &ParallaxTray::_tray),
                                    field("_parallaxSpeed", &ParallaxTray::_parallaxSpeed),
                                    field("_hideChildrenWhenOutOfView", &ParallaxTray::_hideChildrenWhenOutOfView)});

void ParallaxTray::init(Object* target) {
    fill(_tray->addDefaultChicklet(), target);
}

void ParallaxTray::init(const TemplateSource& art, Object* target) {
    fill(Helpers::CreateSceneObject(art, &_tray->object()), target);
}

void ParallaxTray::fill(Object* first, Object* target) {
    if (target) _targetRect = target;
    if (!first || !_targetRect) return;
    float width = first->width();
    if (width <= 0) {
        first->destroy();
        return Log::error("the art of the parallax tray " + object().path() + " has no width");
    }
    // Rounded up, with one copy to spare: a target 2500 wide and art 1000 wide give 3 + 1 = 4. The
    // first already exists, so the loop adds three.
    int copies = static_cast<int>(std::ceil(_targetRect->width() / width)) + 1;
    for (int i = 1; i < copies; ++i)
        first->copy(&_tray->object()).setAnchoredPosition(first->anchoredPosition() + Vec2{width * float(i), 0});
    trayPositionUpdate();
    _following = _followRect->onMoved.add(this, &ParallaxTray::trayPositionUpdate);
}

void ParallaxTray::trayPositionUpdate() {
    if (!_targetRect) return;
    Object& strip = _tray->object();
    // At a speed of 0.5, content at x = -400 puts the strip at -200; its height stays as it was.
    strip.setAnchoredPosition({_targetRect->anchoredPosition().x * _parallaxSpeed, strip.anchoredPosition().y});
    if (!_hideChildrenWhenOutOfView) return;

    // By more than its corners: a copy may be larger than the window. Beside the window lie the screen's unsafe edges.
    Rect window = _followRect->viewport().worldRect();
    // An eighth is added on either side: a window from 100 to 900 becomes one from 0 to 1000.
    window = {window.x - window.width / 8, window.y, window.width * 1.25f, window.height};
    for (Object* copy : strip.liveChildren()) {
        if (copy->childCount() != 1) return Log::error("each copy in " + object().path() + " needs exactly one child");
        copy->childAt(0)->setActive(copy->worldRect().overlaps(window));
    }
}
