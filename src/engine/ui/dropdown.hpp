#pragma once

#include "engine/ui/button.hpp"

class Label;

// Shows what is chosen, and on a tap everything that could be, in a list over all else. A choice or a tap beside the
// list closes it.
class Dropdown : public Selectable {
    REGISTERED_CLASS
public:
    using Notice = Toggle::Notice;

    Dropdown() : Selectable(Press, false) {}  // the list hangs on it and must not move along

    Event<int> onChange;  // the new choice's place

    const std::vector<Text>& choices() const { return _choices; }
    void setChoices(std::vector<Text> choices);  // the first one is chosen then; nobody is told
    void clear() { setChoices({}); }

    int chosen() const { return _chosen; }  // -1: there is nothing to choose
    void choose(int place, Notice notice = Notice::Tell);

    bool open() const { return _list && _list->activeSelf(); }
    void setOpen(bool open);

    void onClick(const PointerEvent&) override { setOpen(!open()); }

private:
    void onCreated() override;
    void onDisabled() override;
    void showChosen();
    void fill();
    void closeBeside(Vec2 tap);

    std::vector<Text> _choices;
    int _chosen = -1;
    Ref<Label> _label;  // what is chosen
    Ref<Object> _list;  // appears when it opens; give it a canvas with an order above everything
    Ref<Object> _item;  // a button inside the list, copied for each choice; its child "chosen" marks that one
    Bindings _changed;  // called with the new choice's place
    Vec2 _place;        // of the list, as authored
    ScopedConnection _tapping;
};
