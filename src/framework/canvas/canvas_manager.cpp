#include "framework/canvas/canvas_manager.hpp"

#include <cmath>
#include <optional>

#include "base/life/world.hpp"
#include "engine/platform/profile.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/canvas.hpp"
#include "framework/canvas/safe_areas.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/input/event_mediator.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"

namespace {
using Layer = CanvasManager::Layer;

const EnumNames<Layer> layerNames("CanvasManager.Layer", {{"ContextOverlay", Layer::ContextOverlay},
                                                          {"BottomMost", Layer::BottomMost},
                                                          {"UI", Layer::UI},
                                                          {"Modal", Layer::Modal},
                                                          {"TopMost", Layer::TopMost},
                                                          {"DoNotDestroy", Layer::DoNotDestroy}});
constexpr const char* objectNames[] = {"ContextOverlay", "BottomMost", "UI", "Modal", "TopMost", "DoNotDestroy"};

// The same for all layers.
struct Fitting {
    Vec2 design{1920, 1080};  // fits between the margins
    float match = -1;
    Padding padding;

    void applyTo(CanvasScaler& scaler) const {
        scaler.setReference(design + Vec2{padding.left + padding.right, padding.top + padding.bottom});
        scaler.setMatch(match);
        scaler.fit();
    }
};
struct State {
    std::optional<Fitting> fitting;
    Ref<CanvasManager> newest;
    Ref<CanvasLayer> doNotDestroy;
};
PerWorld<State> state;

// Long screens are fitted by the other side, so that what fills a usual one still fits.
bool isLong(Vec2 screen) {
    float ratio = screen.x / screen.y;
    return ratio > 1 ? ratio > 11 / 6.f : ratio < 6 / 11.f;
}

Padding marginsFor(const PlatformProfile& screen, const Fitting& fitting) {
    float across = screen.width / fitting.design.x, up = screen.height / fitting.design.y;
    float scale = fitting.match < 0 ? std::min(across, up) : fitting.match == 1 ? up : across;
    const auto& unsafe = screen.unsafe;
    float side = std::nearbyint(std::max(unsafe.left, unsafe.right) / scale);
    return {side, side, std::nearbyint(unsafe.top / scale), std::nearbyint(unsafe.bottom / scale)};
}

void keepClear(Object& container, const Padding& margins) {
    container.setOffsetMin({margins.left, margins.bottom});
    container.setOffsetMax({-margins.right, -margins.top});
}

// With what lies behind their containers.
std::vector<Object*> layersFromTop() {
    std::vector<Object*> layers;
    for (int i = CanvasManager::layerCount; --i > 0;)
        if (Object* container = CanvasManager::GetLayer(static_cast<Layer>(i)))
            layers.push_back(CanvasManager::GetLayerOf(*container));
    return layers;
}
}  // namespace

const ClassInfo CanvasManager::info("CanvasManager", &Component::info, makes<CanvasManager>(),
                                    {field("_layerPadding", &CanvasManager::_layerPadding),
                                     field("_autoMargins", &CanvasManager::_autoMargins)});
const ClassInfo CanvasLayer::info("CanvasManager.CanvasLayer", &Component::info, makes<CanvasLayer>());
const ClassInfo CanvasLayerOverride::info("CanvasLayerOverride", &Component::info, makes<CanvasLayerOverride>(),
                                          {field("_target", &CanvasLayerOverride::_target),
                                           field("_gameObjectLayer", &CanvasLayerOverride::_gameObjectLayer)});
const ClassInfo ForceCanvasLayer::info("ForceCanvasLayer", &Component::info, makes<ForceCanvasLayer>(),
                                       {field("_forcedCanvasLayer", &ForceCanvasLayer::_forcedCanvasLayer),
                                        field("_keepWorldPosition", &ForceCanvasLayer::_keepWorldPosition)});

CanvasManager* CanvasManager::SINGLETON() {
    return state->newest.get();
}

Object* CanvasManager::GetLayer(Layer layer) {
    CanvasManager* manager = SINGLETON();
    CanvasLayer* found = manager ? manager->_layers[static_cast<size_t>(layer)].get() : nullptr;
    return found ? &found->container() : nullptr;
}

Object* CanvasManager::GetLayerOf(const Object& object) {
    auto* layer = object.getAbove<CanvasLayer>();
    return layer ? &layer->object() : GetLayer(Layer::ContextOverlay);
}

int CanvasManager::GetSortOrderForLayer(Layer layer) {
    CanvasManager* manager = SINGLETON();
    return manager ? static_cast<int>(layer) * manager->_layerPadding : 0;
}

int CanvasManager::GetSortOrderOf(const Object& object) {
    auto* layer = object.getAbove<CanvasLayer>();
    return layer ? GetSortOrderForLayer(layer->layer()) : -1;
}

const Padding& CanvasManager::Padding() {
    static const ::Padding none;
    return state->fitting ? state->fitting->padding : none;
}

Rect CanvasManager::SafeArea() {
    const PlatformProfile& screen = PlatformProfile::current();
    const auto& unsafe = screen.unsafe;
    return {unsafe.left, unsafe.bottom, screen.width - unsafe.left - unsafe.right,
            screen.height - unsafe.top - unsafe.bottom};
}

Vec2 CanvasManager::SizeDelta() {
    if (!SINGLETON() || !Game::Context()) return {};
    for (const auto& layer : SINGLETON()->_layers)
        if (layer && layer->object().active()) return layer->container().size();
    return {};
}

float CanvasManager::LayerScale(Layer layer) {
    Object* container = GetLayer(layer);
    return container && container->scale().x != 0 ? 1 / container->scale().x : 1;
}

Vec2 CanvasManager::WorldToCanvasSpace(Layer layer, Vec2 worldPoint) {
    Object* container = GetLayer(layer);
    return container ? GetLayerOf(*container)->toLocal(worldPoint) : worldPoint;
}

void CanvasManager::StaticSetup(bool autoMargins) {
    if (state->fitting) return;
    Fitting& fitting = state->fitting.emplace();
    const PlatformProfile& screen = PlatformProfile::current();
    Object* canvas = Scene::current().find("Canvas");
    if (auto* scaler = canvas ? canvas->get<CanvasScaler>() : nullptr) {
        fitting.design = scaler->reference();
        fitting.match = scaler->match();
    }
    if (fitting.match >= 0 && isLong({screen.width, screen.height})) fitting.match = fitting.match == 1 ? 0 : 1;
    if (autoMargins) fitting.padding = marginsFor(screen, fitting);
    EventMediator::setLayers(layersFromTop);
}

void CanvasManager::onCreated() {
    state->newest = this;
    StaticSetup(_autoMargins);
    setUp();
    Game::OnContextChange->add(this, [this](Object*, Object* opened) {
        if (opened) applyLayerOverrides(*opened);
    });
}

void CanvasManager::setUp() {
    for (int i = 0; i < layerCount; ++i) {
        auto layer = static_cast<Layer>(i);
        Ref<CanvasLayer>& made = _layers[static_cast<size_t>(i)];
        if (layer == Layer::DoNotDestroy && state->doNotDestroy) {
            made = state->doNotDestroy;
            continue;
        }
        made = &Object::make(objectNames[i]).add<CanvasLayer>();
        made->setUpLayer(layer, i * _layerPadding, _autoMargins);
        if (layer != Layer::DoNotDestroy) continue;
        state->doNotDestroy = made;
        made->object().survive();
    }
    if (!_autoMargins) return;

    // A phone that is turned has its notch elsewhere, and many a game in a browser begins upright.
    eachFrame([this] {
        Fitting& fitting = *state->fitting;
        ::Padding margins = marginsFor(PlatformProfile::current(), fitting);
        if (margins == fitting.padding) return true;
        fitting.padding = margins;
        for (const Ref<CanvasLayer>& layer : _layers) {
            if (!layer || !layer->_middle) continue;
            fitting.applyTo(*layer->object().get<CanvasScaler>());
            layer->_padding = margins;
            keepClear(*layer->_middle, margins);
        }
        for (auto* each : Scene::current().findComponents<IgnoreSafeArea>(true)) each->fixPadding();
        for (auto* each : Scene::current().findComponents<ScreenAlignment>(true)) each->pin();
        return true;
    });
}

void CanvasManager::applyLayerOverrides(const Object& screen) {
    for (Component* component : screen.components())
        if (auto* change = dynamic_cast<CanvasLayerOverride*>(component))
            if (CanvasLayer* layer = _layers[static_cast<size_t>(change->target())].get())
                layer->object().setLayer(change->gameObjectLayer());
}

void CanvasLayer::setUpLayer(CanvasManager::Layer layer, int sortOrder, bool autoMargins) {
    _layer = layer;
    object().add<Canvas>().setOrder(sortOrder);
    state->fitting->applyTo(object().add<CanvasScaler>());
    if (!autoMargins) return;
    _padding = state->fitting->padding;
    _middle = &Object::make("middle", &object());
    _middle->setAnchors({0, 0}, {1, 1});
    keepClear(*_middle, _padding);
}

void ForceCanvasLayer::onEnabled() {
    TransformExtensions::SetCanvasLayer(object(), _forcedCanvasLayer,
                                        _keepWorldPosition ? Placement::KeepWorld : Placement::KeepLocal);
}
