#include "features/tutorial/guides/spotlight.hpp"

#include "common/game/deferred.hpp"
#include "engine/draw/tap_area.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/canvas.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"

namespace Zolvane::Tutorial {
namespace {
constexpr float darkness = 0.7f;
constexpr double fadeTime = 0.35;
// Within a layer, whose neighbours are ten apart: above what others bring forward there.
constexpr int aboveItsLayer = 6, highest = 9;

// What an object is drawn with now.
int orderOf(const Object& object) {
    for (const Object* at = &object; at; at = at->parent())
        if (auto* canvas = at->get<Canvas>(); canvas && canvas->drawOrder()) return canvas->order();
    return 0;
}

// Some buttons are only an area that lies on the pictures beside them.
Object& pictureOf(Object& target) {
    for (Graphic* graphic : target.getAllBelow<Graphic>())
        if (!dynamic_cast<TapArea*>(graphic)) return target;
    Object* around = target.parent();
    constexpr float muchLarger = 3;
    Vec2 size = target.size(), room = around ? around->size() : Vec2{};
    return room.x * room.y > 0 && room.x * room.y < muchLarger * size.x * size.y ? *around : target;
}
}  // namespace

Dim::~Dim() {
    if (_shown && _block) _block->object().destroy();
}

void Dim::fadeIn(CanvasManager::Layer layer, Blocks blocks, Action onComplete) {
    if (!_block) {
        _block = &SharedTutorialBlock::Make(layer);
        _block->object().add<Canvas>().setOrder(CanvasManager::GetSortOrderForLayer(layer) + aboveItsLayer);
    }
    _shown = true;
    _fade.kill();
    auto* image = _block->object().get<Image>();
    if (image) image->setTakesTaps(blocks == Blocks::Taps);
    _fade = tween::fadeTo(image, darkness, fadeTime).onComplete(std::move(onComplete));
}

void Dim::fadeOut() {
    if (!std::exchange(_shown, false) || !_block) return;
    _fade.kill();
    auto* image = _block->object().get<Image>();
    if (image) image->setTakesTaps(false);
    _fade = tween::fadeTo(image, 0, fadeTime).onComplete([block = Ref<Object>(&_block->object())] {
        if (block) block->destroy();
    });
}

int Dim::orderAbove() const {
    return _block ? orderOf(_block->object()) + 1 : 0;
}

Spotlight::Spotlight(Object& target) : _target(&target), _lit(&pictureOf(target)) {
    for (Component* component : target.components())
        if (auto* graphic = dynamic_cast<Graphic*>(component); graphic && graphic->takesTaps()) return;
    _tapArea = &target.add<TapArea>();
}

Spotlight::~Spotlight() {
    lower();
    if (_tapArea) _tapArea->destroy();
    if (!_pulse.active() || !_lit) return;
    _pulse.kill();
    _lit->setScale(_scale);
    // A press that began at another size would bring that back.
    tween::between(_lit.get(), 0.f, 1, 0.25, [target = _lit, scale = _scale](float) { target->setScale(scale); });
}

void Spotlight::raise(int order) {
    lower();
    if (!_lit) return;
    int now = orderOf(*_lit), roof = order - order % 10 + highest;
    if (now >= order) return;
    for (Canvas* canvas : _lit->getAllBelow<Canvas>(true)) {
        _orders.emplace_back(canvas, canvas->order());
        canvas->setOrder(std::min(canvas->order() + order - now, roof));
    }
    if (_lit->get<Canvas>()) return;
    _added = &_lit->add<Canvas>();
    _added->setOrder(order);
}

void Spotlight::lower() {
    for (auto& [canvas, order] : std::exchange(_orders, {}))
        if (canvas) canvas->setOrder(order);
    if (_added) _added->destroyNow();
}

// What is still growing to its size, or breathes by itself, is left alone.
void Spotlight::pulse() {
    if (!_lit) return;
    _scale = _lit->scale();
    auto start = [this] {
        if (!_lit) return;
        if (_lit->scale() != _scale) return pulse();
        _pulse = Sequence(_lit.get())
                     .append(tween::scaleTo(_lit, _scale * 1.1f, 1).ease(Ease::InOutSine))
                     .loops(-1, Loop::Yoyo);
    };
    Game::DelayedCallback(whileAlive(this, start), 0.2);
}
}  // namespace Zolvane::Tutorial
