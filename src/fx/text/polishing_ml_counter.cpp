/*
 * Builds a rule from authored text, writes its progress on a counter whenever it changes, and
 * fades the container in or out to match.
 */
#include "fx/text/polishing_ml_counter.hpp"

#include "engine/motion/fade.hpp"

const ClassInfo PolishingMLCounter::info("PolishingMLCounter", &Component::info, makes<PolishingMLCounter>(),
                                         {field("zml", &PolishingMLCounter::zml),
                                          field("_container", &PolishingMLCounter::_container),
                                          field("_text", &PolishingMLCounter::_text)});

void PolishingMLCounter::onCreated() {
    _zml = TabulonML::Make(Value(zml));
    // This uses up the counter's first value, which by default is written without counting, so the
    // show() below can already count up from 0.
    if (_text) _text->setValue(0, PolishingTextTween::AnimationMode::Never);
    if (_container) _container->setAlpha(0);
    _visible = false;
    show();
    _zml->activateEvents();
    _zml->onProgress.add(this, [this](TabulonML&) { show(); });
}

void PolishingMLCounter::onDestroyed() {
    if (_zml) _zml->dispose();
}

void PolishingMLCounter::show() {
    auto value = static_cast<float>(_zml->progress());
    if (_text) _text->setValue(value);
    // A negative progress leaves things as they are: 3 shows the container, 0 hides it, and -1
    // keeps whichever was last.
    bool visible = value == 0 ? false : value > 0 ? true : _visible;
    // Fades only when the flag changes, so a run of positive values does not start the fade over.
    if (std::exchange(_visible, visible) != visible) tween::fadeTo(_container, visible ? 1 : 0, 0.25);
}
