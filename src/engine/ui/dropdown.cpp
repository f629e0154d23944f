#include "engine/ui/dropdown.hpp"

#include "engine/input/pointers.hpp"
#include "engine/layout/layout.hpp"
#include "engine/text/label.hpp"

const ClassInfo Dropdown::info("Dropdown", &Selectable::info, makes<Dropdown>(),
                               {field("_choices", &Dropdown::_choices), field("_chosen", &Dropdown::_chosen),
                                field("_label", &Dropdown::_label), field("_list", &Dropdown::_list),
                                field("_item", &Dropdown::_item), field("_changed", &Dropdown::_changed)});

void Dropdown::onCreated() {
    if (_list) {
        _place = _list->anchoredPosition();
        _list->setActive(false);
    }
    if (_item) _item->setActive(false);
    if (_chosen < 0 && !_choices.empty()) _chosen = 0;
    showChosen();
}

void Dropdown::onDisabled() {
    Selectable::onDisabled();
    setOpen(false);
}

void Dropdown::setChoices(std::vector<Text> choices) {
    _choices = std::move(choices);
    _chosen = _choices.empty() ? -1 : 0;
    showChosen();
    if (open()) fill();
}

void Dropdown::choose(int place, Notice notice) {
    if (place < 0 || static_cast<size_t>(place) >= _choices.size() || place == _chosen) return;
    _chosen = place;
    showChosen();
    if (notice == Notice::Silent) return;
    Ref<Dropdown> self(this);
    call(_changed, place);
    if (self) onChange(place);
}

void Dropdown::showChosen() {
    if (_label) _label->setText(_chosen < 0 ? Text() : _choices[static_cast<size_t>(_chosen)]);
}

void Dropdown::setOpen(bool open) {
    if (!_list || open == this->open() || (open && _choices.empty())) return;
    _list->setActive(open);
    if (!open) return _tapping.disconnect();
    fill();
    _tapping = Input::current().onAct.add(this, [this](const InputAct& act) {
        if (act.kind == InputAct::Kind::Touch && act.touch.phase == Touch::Phase::Began)
            closeBeside(act.touch.position);
    });
}

void Dropdown::closeBeside(Vec2 tap) {
    std::vector<Object*> met = Pointers::objectsAt(tap);
    if (met.empty() || !(met[0]->isBelow(_list.get()) || met[0]->isBelow(&object()))) setOpen(false);
}

void Dropdown::fill() {
    if (!_item) return;
    Object* column = _item->parent();
    for (Object* old : column->children())
        if (_item != old) old->destroy();
    for (size_t i = 0; i < _choices.size(); ++i) {
        Object& item = _item->copy(column, _choices[i]);
        item.setActive(true);
        if (auto* label = item.getBelow<Label>()) label->setText(_choices[i]);
        if (Object* mark = item.child("chosen")) mark->setActive(static_cast<int>(i) == _chosen);
        if (auto* button = item.get<Button>())
            button->onTap.add(this, [this, i] {
                setOpen(false);
                choose(static_cast<int>(i));
            });
    }
    // A list at the lower end of the screen moves up.
    _list->setAnchoredPosition(_place);
    Layout::rebuild(*_list);
    float below = _list->worldRect().y;
    if (below < 0) _list->setWorldPosition(_list->worldPosition() - Vec2{0, below});
}
