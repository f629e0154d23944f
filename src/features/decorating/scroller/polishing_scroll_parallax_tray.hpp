#pragma once

#include "common/templates/template_source.hpp"
#include "engine/scene/component.hpp"

class MonoTray2;
class ScrollView;

// A strip of repeated art behind a scroll view, which follows the content sideways at a pace of its own. Each copy
// holds its art as its only child, which is switched off while it is out of view.
class PolishingScrollParallaxTray : public Component {
    REGISTERED_CLASS
public:
    // Fills the strip so that it spans the target, with the tray's own template or another.
    void init(Object* target = nullptr);
    void init(const TemplateSource& art, Object* target);
    void trayPositionUpdate();

private:
    void fill(Object* first, Object* target);

    Ref<ScrollView> _followRect;
    Ref<Object> _targetRect;
    Ref<MonoTray2> _tray;
    float _parallaxSpeed = 1;
    bool _hideChildrenWhenOutOfView = true;

    ScopedConnection _following;
};
