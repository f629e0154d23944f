#include "engine/layout/groups.hpp"

#include <algorithm>
#include <cmath>

#include "base/registry/convert_geometry.hpp"

const EnumNames<Gather> gatherNames("Gather", {{"UpperLeft", Gather::UpperLeft},
                                               {"Upper", Gather::Upper},
                                               {"UpperRight", Gather::UpperRight},
                                               {"Left", Gather::Left},
                                               {"Middle", Gather::Middle},
                                               {"Right", Gather::Right},
                                               {"LowerLeft", Gather::LowerLeft},
                                               {"Lower", Gather::Lower},
                                               {"LowerRight", Gather::LowerRight}});
const EnumNames<FitAspect::Mode> aspectModes("FitAspect.Mode", {{"HeightFollows", FitAspect::Mode::HeightFollows},
                                                                {"WidthFollows", FitAspect::Mode::WidthFollows},
                                                                {"Inside", FitAspect::Mode::Inside},
                                                                {"Around", FitAspect::Mode::Around}});

const ClassInfo LayoutGroup::info("LayoutGroup", &LayoutControl::info, nullptr,
                                  {field("_padding", &LayoutGroup::_padding), field("_gather", &LayoutGroup::_gather)});
const ClassInfo LinearLayout::info(
    "LinearLayout", &LayoutGroup::info, nullptr,
    {field("_spacing", &LinearLayout::_spacing), field("_sizeWidth", &LinearLayout::_sizeWidth),
     field("_sizeHeight", &LinearLayout::_sizeHeight), field("_expandWidth", &LinearLayout::_expandWidth),
     field("_expandHeight", &LinearLayout::_expandHeight), field("_reversed", &LinearLayout::_reversed)});
const ClassInfo Row::info("Row", &LinearLayout::info, makes<Row>());
const ClassInfo Column::info("Column", &LinearLayout::info, makes<Column>());
const ClassInfo Grid::info("Grid", &LayoutGroup::info, makes<Grid>(),
                           {field("_cell", &Grid::_cell), field("_spacing", &Grid::_spacing),
                            field("_columns", &Grid::_columns), field("_rows", &Grid::_rows)});
const ClassInfo FitContent::info("FitContent", &LayoutControl::info, makes<FitContent>(),
                                 {field("_width", &FitContent::_width), field("_height", &FitContent::_height)});
const ClassInfo FitAspect::info("FitAspect", &LayoutControl::info, makes<FitAspect>(),
                                {field("_mode", &FitAspect::_mode), field("_ratio", &FitAspect::_ratio)});

Padding ConvertType<Padding>::read(const Value& value, Resolver*) {
    const List* sides = value.ifList();
    if (sides && sides->size() != 4) registry::wrongKind("one number or four", value);
    auto side = [&](size_t i) { return static_cast<float>(registry::readNumber(sides ? (*sides)[i] : value)); };
    return {side(0), side(1), side(2), side(3)};
}
Value ConvertType<Padding>::write(const Padding& padding) {
    return List{padding.left, padding.right, padding.top, padding.bottom};
}

// Groups

std::vector<Object*> LayoutGroup::members() const {
    std::vector<Object*> found;
    for (Object* child : object().liveChildren())
        if (!Layout::ignored(*child)) found.push_back(child);
    return found;
}

float LayoutGroup::paddingOn(Axis axis) const {
    return axis == Axis::Across ? _padding.left + _padding.right : _padding.top + _padding.bottom;
}

float LayoutGroup::start(Axis axis, float content) const {
    int third = axis == Axis::Across ? static_cast<int>(_gather) % 3 : static_cast<int>(_gather) / 3;
    float free = along(object().size(), axis) - paddingOn(axis) - content;
    return (axis == Axis::Across ? _padding.left : _padding.top) + free * static_cast<float>(third) / 2;
}

void LayoutGroup::place(Object& child, Axis axis, float from) {
    float size = along(child.size(), axis);
    Vec2 anchor = child.anchorMin(), position = child.anchoredPosition();
    if (axis == Axis::Across) {
        anchor.x = 0;
        position.x = from + child.pivot().x * size;
    } else {
        anchor.y = 1;
        position.y = -from - (1 - child.pivot().y) * size;
    }
    if (child.anchorMin() != anchor || child.anchorMax() != anchor) {
        Vec2 whole = child.size();
        child.setAnchor(anchor);
        child.setSize(whole);
    }
    child.setAnchoredPosition(position);
}

// Rows and columns

LayoutWish LinearLayout::wishOfChild(Object& child, Axis axis) const {
    LayoutWish wish;
    if (sizes(axis))
        wish = Layout::wishOf(child, axis);
    else
        wish.least = wish.preferred = along(child.size(), axis);
    if (expands(axis)) wish.flexible = std::max(wish.flexible, 1.f);
    return wish;
}

LayoutWish LinearLayout::measure(Axis axis) {
    LayoutWish sum;
    std::vector<Object*> all = members();
    for (Object* child : all) {
        LayoutWish wish = wishOfChild(*child, axis);
        if (axis == _main)
            sum = {sum.least + wish.least, sum.preferred + wish.preferred, sum.flexible + wish.flexible};
        else
            sum = {std::max(sum.least, wish.least), std::max(sum.preferred, wish.preferred),
                   std::max(sum.flexible, wish.flexible)};
    }
    float around = paddingOn(axis);
    if (axis == _main && all.size() > 1) around += _spacing * static_cast<float>(all.size() - 1);
    return {sum.least + around, sum.preferred + around, sum.flexible};
}

void LinearLayout::arrange(Axis axis) {
    std::vector<Object*> all = members();
    if (_reversed) std::reverse(all.begin(), all.end());
    float space = along(object().size(), axis) - paddingOn(axis);
    auto resize = [axis](Object& child, float size) {
        Vec2 whole = child.size();
        along(whole, axis) = size;
        child.setSize(whole);
    };
    if (axis != _main) {
        for (Object* child : all) {
            if (sizes(axis)) {
                LayoutWish wish = wishOfChild(*child, axis);
                resize(*child,
                       std::clamp(space, wish.least, wish.flexible > 0 ? std::max(space, wish.least) : wish.preferred));
            }
            place(*child, axis, start(axis, along(child->size(), axis)));
        }
        return;
    }
    LayoutWish sum;
    std::vector<LayoutWish> wishes;
    for (Object* child : all) {
        wishes.push_back(wishOfChild(*child, axis));
        sum = {sum.least + wishes.back().least, sum.preferred + wishes.back().preferred,
               sum.flexible + wishes.back().flexible};
    }
    float gaps = all.empty() ? 0 : _spacing * static_cast<float>(all.size() - 1);
    float room = space - gaps;
    // Between the least and the preferred sizes all give way alike; what is left over goes to those that want it.
    float given =
        sum.preferred > sum.least ? std::clamp((room - sum.least) / (sum.preferred - sum.least), 0.f, 1.f) : 1;
    float share = sum.flexible > 0 ? std::max(0.f, room - sum.preferred) / sum.flexible : 0;
    float at =
        start(axis, sum.flexible > 0 ? std::max(room, sum.preferred) + gaps : std::min(room, sum.preferred) + gaps);
    if (!sizes(axis) && sum.flexible == 0) at = start(axis, sum.preferred + gaps);
    for (size_t i = 0; i < all.size(); ++i) {
        const LayoutWish& wish = wishes[i];
        float size = wish.least + (wish.preferred - wish.least) * given + wish.flexible * share;
        if (sizes(axis)) resize(*all[i], size);
        place(*all[i], axis, at + (sizes(axis) ? 0 : (size - along(all[i]->size(), axis)) / 2));
        at += size + _spacing;
    }
}

// Grid

int Grid::columnsFor(size_t count) const {
    if (_columns > 0) return _columns;
    if (_rows > 0)
        return std::max(1, static_cast<int>((count + static_cast<size_t>(_rows) - 1) / static_cast<size_t>(_rows)));
    float step = _cell.x + _spacing.x;
    return step > 0
               ? std::max(1,
                          static_cast<int>((object().width() - paddingOn(Axis::Across) + _spacing.x + 0.001f) / step))
               : 1;
}

LayoutWish Grid::measure(Axis axis) {
    size_t count = members().size();
    int columns = columnsFor(count);
    int lines = axis == Axis::Across ? (_columns > 0 || _rows > 0 ? std::min(columns, static_cast<int>(count)) : 1)
                                     : (static_cast<int>(count) + columns - 1) / columns;
    auto size = [&](int n) {
        return paddingOn(axis) + static_cast<float>(n) * along(_cell, axis) +
               static_cast<float>(std::max(0, n - 1)) * along(_spacing, axis);
    };
    float least = size(lines);
    if (axis == Axis::Across && _columns == 0 && _rows == 0)
        return {least, size(static_cast<int>(std::ceil(std::sqrt(static_cast<float>(count))))), 0};
    return {least, least, 0};
}

void Grid::arrange(Axis axis) {
    if (axis == Axis::Up) return;  // all at once
    std::vector<Object*> all = members();
    int columns = columnsFor(all.size());
    int used = std::min(columns, static_cast<int>(all.size()));
    int rows = (static_cast<int>(all.size()) + columns - 1) / columns;
    Vec2 step = _cell + _spacing;
    Vec2 whole{static_cast<float>(used) * step.x - _spacing.x, static_cast<float>(rows) * step.y - _spacing.y};
    Vec2 from{start(Axis::Across, whole.x), start(Axis::Up, whole.y)};
    for (size_t i = 0; i < all.size(); ++i) {
        int column = static_cast<int>(i) % columns, row = static_cast<int>(i) / columns;
        all[i]->setSize(_cell);
        place(*all[i], Axis::Across, from.x + static_cast<float>(column) * step.x);
        place(*all[i], Axis::Up, from.y + static_cast<float>(row) * step.y);
    }
}

// Fitters

void FitContent::arrange(Axis axis) {
    if (!(axis == Axis::Across ? _width : _height)) return;
    Vec2 size = object().size();
    along(size, axis) = Layout::wishOf(object(), axis).preferred;
    object().setSize(size);
}

void FitAspect::arrange(Axis axis) {
    if (axis == Axis::Up || _ratio <= 0) return;
    Vec2 size = object().size();
    if (_mode == Mode::HeightFollows) size.y = size.x / _ratio;
    if (_mode == Mode::WidthFollows) size.x = size.y * _ratio;
    if (_mode == Mode::Inside || _mode == Mode::Around) {
        Vec2 space = object().parent() ? object().parent()->size() : size;
        bool wide = (space.x > space.y * _ratio) == (_mode == Mode::Inside);
        size = wide ? Vec2{space.y * _ratio, space.y} : Vec2{space.x, space.x / _ratio};
    }
    object().setSize(size);
}
