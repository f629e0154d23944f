#include "framework/widgets/shared_quick_popup.hpp"

#include "base/text/format.hpp"
#include "common/content/content_slot.hpp"
#include "common/localization/text_label.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo FloatingText::info("FloatingText", &Component::info, nullptr,
                                   {field("_displayText", &FloatingText::_displayText),
                                    field("_alphaGroup", &FloatingText::_alphaGroup)});
const ClassInfo SharedQuickPopUp::info("SharedQuickPopUp", &FloatingText::info, makes<SharedQuickPopUp>(),
                                       {field("_displayImage", &SharedQuickPopUp::_displayImage),
                                        field("_Mats", &SharedQuickPopUp::_Mats)});
const ClassInfo SharedQuickPopUp1::info("SharedQuickPopUp1", &FloatingText::info, makes<SharedQuickPopUp1>(),
                                        {field("_boostColors", &SharedQuickPopUp1::_boostColors),
                                         field("_lossColor", &SharedQuickPopUp1::_lossColor)});

// What they share

void FloatingText::put(Vec2 worldPos, Object* parent, CanvasManager::Layer layer) {
    if (parent)
        object().setParent(parent);
    else
        TransformExtensions::SetCanvasLayer(object(), layer);
    object().setWorldPosition(worldPos);
}

void FloatingText::setText(const Value& text) {
    if (!_displayText) return;
    bool empty = text.none() || text.text("-").empty();
    _displayText->object().setActive(!empty);
    if (!empty) TextLabelExtensions::SetTextProperties(*_displayText, text);
}

void FloatingText::endWith(Sequence animation, bool destroys, Action callback) {
    animation.target(this).onComplete([this, destroys, callback = std::move(callback)] {
        if (destroys) object().destroy();
        if (callback) callback();
    });
}

void FloatingText::updateDisplayValue(int32_t originalscore, int32_t score, Action callback) {
    if (!_displayText) {
        if (callback) callback();
        return;
    }
    tween::between(_displayText.get(), originalscore, score, 0.5, [label = _displayText](int32_t shown) {
        label->setText(Format::grouped(shown));
    }).onComplete(std::move(callback));
}

// Texts and pictures

SharedQuickPopUp* SharedQuickPopUp::Make(Vec2 worldPos, const Value& text, const Options& options) {
    return make("shared/sharedQuickPopUp", worldPos, text, options);
}

SharedQuickPopUp* SharedQuickPopUp::MakeAlt(Vec2 worldPos, const Value& text, const Options& options) {
    return make("shared/sharedQuickPopUpAlt", worldPos, text, options);
}

SharedQuickPopUp* SharedQuickPopUp::make(const char* source, Vec2 worldPos, const Value& text, const Options& options) {
    Object* made = Helpers::CreateSceneObject(source);
    auto* popup = made ? made->get<SharedQuickPopUp>() : nullptr;
    if (!popup) return nullptr;
    popup->put(worldPos, options.parent, CanvasManager::Layer::TopMost);
    popup->fill(text, options);
    popup->animate(options);
    return popup;
}

void SharedQuickPopUp::fill(const Value& text, const Options& options) {
    auto colour = static_cast<size_t>(options.textColor);
    if (_displayText && colour < _Mats.size()) _displayText->setFontMaterial(_Mats[colour]);
    setText(text);
    if (!_displayImage) return;
    bool picture = !options.picture.none() && !options.picture.text("-").empty();
    _displayImage->object().setActive(picture);
    if (picture) Helpers::SetContent(_displayImage.get(), options.picture);
}

void SharedQuickPopUp::animate(const Options& options) {
    float scale = object().scale().x * options.scale;
    object().setScale(scale * 0.6f);
    if (_alphaGroup) _alphaGroup->setAlpha(0);
    Sequence rise;
    rise.append(tween::moveBy(object(), {0, options.yOffset}, options.duration).ease(Ease::OutCubic))
        .join(tween::fadeTo(_alphaGroup, 1, options.duration / 3))
        .join(tween::scaleTo(object(), scale, options.duration / 3).ease(Ease::OutBack));
    if (options.kill) rise.append(tween::fadeTo(_alphaGroup, 0, 0.4));
    endWith(rise, options.kill, options.callback);
}

// Numbers over cells

SharedQuickPopUp1* SharedQuickPopUp1::Make(Vec2 worldPos, const Value& text, int32_t boostLevel, Action callback,
                                           Object* parent) {
    SharedQuickPopUp1* popup = make("shared/sharedQuickPopUp1", worldPos, text, boostLevel, parent);
    if (popup) popup->endWith(popup->pop(), true, std::move(callback));
    return popup;
}

SharedQuickPopUp1* SharedQuickPopUp1::MakeAlt(Vec2 worldPos, const Stamp& stamp, const Value& text, int32_t boostLevel,
                                              Action callback, Object* parent) {
    SharedQuickPopUp1* popup = make("shared/sharedQuickPopUpAlt1", worldPos, text, boostLevel, parent);
    if (!popup) return nullptr;
    Object& object = popup->object();
    object.setAnchoredPosition(object.anchoredPosition() + Vec2{0, stamp.yOffset});
    popup->endWith(popup->stampOn(stamp), true, std::move(callback));
    return popup;
}

SharedQuickPopUp1* SharedQuickPopUp1::make(const char* source, Vec2 worldPos, const Value& text, int32_t boostLevel,
                                           Object* parent) {
    Object* made = Helpers::CreateSceneObject(source);
    auto* popup = made ? made->get<SharedQuickPopUp1>() : nullptr;
    if (!popup) return nullptr;
    popup->put(worldPos, parent, CanvasManager::Layer::UI);
    popup->setText(text);
    popup->object().setScale(0);
    if (popup->_displayText) popup->_displayText->setColour(popup->colourOf(boostLevel));
    return popup;
}

Colour SharedQuickPopUp1::colourOf(int32_t boostLevel) const {
    if (boostLevel < 0) return _lossColor;
    if (_boostColors.empty()) return Colour::white;
    auto last = static_cast<int32_t>(_boostColors.size()) - 1;
    return _boostColors[static_cast<size_t>(std::clamp(boostLevel - 1, 0, last))];
}

Sequence SharedQuickPopUp1::pop() {
    Sequence pop;
    pop.append(tween::scaleTo(object(), 1, 0.6).ease(Ease::InOutCubic))
        .append(tween::scaleTo(object(), 1.15f, 1.25))
        .append(tween::fadeTo(_alphaGroup, 0, 0.25));
    return pop;
}

Sequence SharedQuickPopUp1::stampOn(const Stamp& stamp) {
    double third = stamp.duration / 3;
    Sequence stamping;
    stamping.append(tween::scaleTo(object(), stamp.scale, third).ease(Ease::InOutCubic))
        .join(tween::turnTo(object(), -10, third))
        .wait(third)
        .append(tween::scaleTo(object(), 0, third).ease(Ease::InQuad));
    return stamping;
}
