#pragma once

#include "engine/layout/layout.hpp"

// Where content that does not fill its space gathers.
enum class Gather : uint8_t { UpperLeft, Upper, UpperRight, Left, Middle, Right, LowerLeft, Lower, LowerRight };

struct Padding {
    float left = 0, right = 0, top = 0, bottom = 0;
    friend bool operator==(const Padding&, const Padding&) = default;
};
template <>
struct ConvertType<Padding> {
    static constexpr const char* name = "padding";
    static Padding read(const Value& value, Resolver*);  // one for all sides, or left, right, top, bottom
    static Value write(const Padding& padding);
};

// Base of the layouts that place their object's children.
class LayoutGroup : public LayoutControl {
    REGISTERED_CLASS
public:
    const Padding& padding() const { return _padding; }
    void setPadding(const Padding& padding) { change(_padding, padding); }

protected:
    template <class T>
    void change(T& member, const T& value) {
        if (member == value) return;
        member = value;
        object().layoutChanged();
    }
    std::vector<Object*> members() const;  // in order, without those outside the layout
    float paddingOn(Axis axis) const;
    float start(Axis axis, float content) const;  // from the left or upper edge
    // Distance from the left or upper edge.
    static void place(Object& child, Axis axis, float from);

    Padding _padding;
    Gather _gather = Gather::UpperLeft;
};

// Children one after another: a row from the left, a column from the top. Children keep their sizes unless the group
// gives them; then they get what they wish for, and those that want more, or all when `expand` is set, share the rest.
class LinearLayout : public LayoutGroup {
    REGISTERED_CLASS
public:
    float spacing() const { return _spacing; }
    void setSpacing(float spacing) { change(_spacing, spacing); }

protected:
    explicit LinearLayout(Axis main) : _main(main) {}
    LayoutWish measure(Axis axis) override;
    void arrange(Axis axis) override;

private:
    bool sizes(Axis axis) const { return axis == Axis::Across ? _sizeWidth : _sizeHeight; }
    bool expands(Axis axis) const { return axis == Axis::Across ? _expandWidth : _expandHeight; }
    LayoutWish wishOfChild(Object& child, Axis axis) const;

    Axis _main;
    float _spacing = 0;
    bool _sizeWidth = false, _sizeHeight = false;
    bool _expandWidth = false, _expandHeight = false;
    bool _reversed = false;
};

class Row : public LinearLayout {
    REGISTERED_CLASS
public:
    Row() : LinearLayout(Axis::Across) {}
};
class Column : public LinearLayout {
    REGISTERED_CLASS
public:
    Column() : LinearLayout(Axis::Up) {}
};

// Equal cells in rows from the upper left, as many in a row as fit, or a given number of columns or rows.
class Grid : public LayoutGroup {
    REGISTERED_CLASS
public:
    Vec2 cell() const { return _cell; }
    void setCell(Vec2 size) { change(_cell, size); }
    void setSpacing(Vec2 spacing) { change(_spacing, spacing); }
    void setColumns(int columns) { change(_columns, columns); }

protected:
    LayoutWish measure(Axis axis) override;
    void arrange(Axis axis) override;

private:
    int columnsFor(size_t count) const;
    Vec2 _cell{100, 100}, _spacing;
    int _columns = 0, _rows = 0;
};

// Makes its object as large as its content wishes.
class FitContent : public LayoutControl {
    REGISTERED_CLASS
protected:
    LayoutWish measure(Axis) override { return {}; }
    void arrange(Axis axis) override;

private:
    bool _width = true, _height = true;
};

// Keeps its object's width and height in proportion.
class FitAspect : public LayoutControl {
    REGISTERED_CLASS
public:
    enum class Mode : uint8_t { HeightFollows, WidthFollows, Inside, Around };  // the last two: of the parent

protected:
    LayoutWish measure(Axis) override { return {}; }
    void arrange(Axis axis) override;

private:
    Mode _mode = Mode::HeightFollows;
    float _ratio = 1;  // width by height
};
