#pragma once

#include "engine/draw/image.hpp"
#include "engine/layout/groups.hpp"
#include "engine/layout/layout_element.hpp"

class MonoTray2;

// Small parts with which templates, and the data of their rows, set layouts and pictures.

// Gives the grid on its object as many columns as its children need for a number of rows.
class GridController : public Component {
    REGISTERED_CLASS
public:
    void updateGridConstaint();

private:
    void onStarted() override { updateGridConstaint(); }
    float _contraintMin = 1, _constraintMax = 1, _numRows = 1;
};

// Spacing, padding and size of a list, as a row's data says.
class BoundsController : public Component {
    REGISTERED_CLASS
public:
    BoundsController() : Component(Steps::None) {}

    // "spacing", "padding_left" and so on, "max_width", "max_height"; what is missing stays as it is.
    void setup(const Map& data);
    void setSpacing(int spacing);
    void setPadding(const Padding& padding);
    void setMaxSize(Vec2 size);
    void addSpacer();  // takes up what is left of a row

private:
    Ref<LayoutGroup> _padding, _spacing;
    Ref<LayoutElement> _size;
    Ref<MonoTray2> _tray2;
    bool _flexibleSpacing = false;
};

// Shows progress as the fill of an image.
class ProgressFillReceiver : public Component {
    REGISTERED_CLASS
public:
    // A number, or a map with "_fill" and "_duration". It sounds when the bar grows.
    void process(const Value& data);
    void onProgess(float fill);  // without a sound

private:
    Image* image() const;
    void fillTo(float fill, float seconds);

    float _duration = 0;
    Ref<Image> _image;  // the one on this object when none is named
    Text _sound;
};

// Shows or hides several objects at once.
class DimLayer : public Component {
    REGISTERED_CLASS
public:
    DimLayer() : Component(Steps::None) {}
    void dimLayerSet(bool on);

private:
    std::vector<Ref<Object>> _display;
};
