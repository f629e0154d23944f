#pragma once

#include <array>

#include "base/registry/convert_geometry.hpp"
#include "engine/layout/groups.hpp"
#include "engine/scene/object.hpp"

class CanvasLayer;

// The six layers in which everything lies, one above the other. All are as large as the screen and measured in the same
// units; what they hold stands in a container that keeps clear of notches and round corners. The scene's manager builds
// them anew with each screen, except for the top one, which stays with all that is in it.
class CanvasManager : public Component {
    REGISTERED_CLASS
public:
    enum class Layer : uint8_t {
        ContextOverlay,  // what stands in no layer counts as part of this one
        BottomMost,
        UI,
        Modal,         // dialogs
        TopMost,       // pop-ups, toasts, and whatever must cover dialogs
        DoNotDestroy,  // survives screens: transitions, loading, tutorials
    };
    static constexpr int layerCount = 6;

    static CanvasManager* SINGLETON();  // the newest, while it lives

    // Where to put what belongs into a layer; none while there is no manager.
    static Object* GetLayer(Layer layer);
    // The root of the layer above an object.
    static Object* GetLayerOf(const Object& object);
    static int GetSortOrderForLayer(Layer layer);
    static int GetSortOrderOf(const Object& object);  // -1 outside the layers

    // What the containers leave free at the edges, in the layers' units. It changes when the screen has turned.
    static const ::Padding& Padding();
    static Rect SafeArea();   // of the screen, in pixels
    static Vec2 SizeDelta();  // the containers' size, while a screen is open; else 0
    static float LayerScale(Layer layer);
    // From the world's pixels to a layer's units, from its middle.
    static Vec2 WorldToCanvasSpace(Layer layer, Vec2 worldPoint);

    int layerPadding() const { return _layerPadding; }  // between the sort orders of two neighbours
    bool autoMargins() const { return _autoMargins; }

private:
    static void StaticSetup(bool autoMargins);
    void onCreated() override;
    void setUp();
    void applyLayerOverrides(const Object& screen);

    int _layerPadding = 10;
    bool _autoMargins = true;
    std::array<Ref<CanvasLayer>, layerCount> _layers;
};

// The root of one layer.
class CanvasLayer : public Component {
    REGISTERED_CLASS
public:
    CanvasLayer() : Component(Steps::None) {}

    CanvasManager::Layer layer() const { return _layer; }
    Object& container() const { return _middle ? *_middle : object(); }
    // What the container leaves free.
    const Padding& padding() const { return _padding; }

private:
    friend class CanvasManager;
    void setUpLayer(CanvasManager::Layer layer, int sortOrder, bool autoMargins);

    CanvasManager::Layer _layer{};
    Padding _padding;
    Ref<Object> _middle;
};

// On a screen's root: gives one layer another render layer while the screen is open.
class CanvasLayerOverride : public Component {
    REGISTERED_CLASS
public:
    CanvasLayerOverride() : Component(Steps::None) {}
    CanvasManager::Layer target() const { return _target; }
    int gameObjectLayer() const { return _gameObjectLayer; }

private:
    CanvasManager::Layer _target{};
    int _gameObjectLayer = 0;
};

// Moves its object into a layer whenever it is enabled.
class ForceCanvasLayer : public Component {
    REGISTERED_CLASS
private:
    void onEnabled() override;

    CanvasManager::Layer _forcedCanvasLayer = CanvasManager::Layer::TopMost;
    bool _keepWorldPosition = false;
};
