#pragma once

#include "engine/input/pointer_handler.hpp"
#include "engine/motion/tween.hpp"

// Moves its content behind a window, by drag, wheel or code; it glides on and springs back from beyond the ends. A drag
// across its own direction goes to the scroll view above it. The content's place is its anchored position.
class ScrollView : public PointerHandler {
    REGISTERED_CLASS
public:
    enum class Movement : uint8_t { Elastic, Clamped, Free };

    ScrollView() : PointerHandler(Drag | Wheel) {}

    Event<> onMoved;
    Object* content() const { return _content.get(); }
    void setContent(Object* content) { _content = content; }
    Object& viewport() const { return _viewport ? *_viewport : object(); }
    bool horizontal() const { return _horizontal; }
    bool vertical() const { return _vertical; }
    void setDirections(bool horizontal, bool vertical);
    void setMovement(Movement movement) { _movement = movement; }

    // 0 to 1 from the left and the lower end.
    Vec2 normalised() const;
    void setNormalised(Vec2 place);
    void moveTo(Vec2 contentPosition, double seconds = 0, Action onComplete = {});  // kept within the ends
    // So that the object stands in the middle, or as near as the ends allow.
    void scrollTo(const Object& target, double seconds = 0.3, Action onComplete = {});
    void stop();
    bool resting() const { return !_dragging && !_motion.active() && _speed == Vec2{}; }

    PointerHandler* dragged(const PointerEvent& event) override;
    bool halts() override;
    void onDragBegin(const PointerEvent& event) override;
    void onDrag(const PointerEvent& event) override;
    void onDragEnd(const PointerEvent& event) override;
    void onWheel(const PointerEvent& event) override;

protected:
    void onFrame() override;
    Vec2 hidden() const;  // how much larger the content is than its window
    // How far the content lies outside, if it were moved by this much.
    Vec2 outside(Vec2 by = {}) const;
    bool dragging() const { return _dragging; }
    Vec2 speed() const { return _speed; }
    void setSpeed(Vec2 unitsPerSecond) { _speed = unitsPerSecond; }
    void place(Vec2 position);

private:
    ScrollView* above() const;

    Ref<Object> _content, _viewport;
    Ref<Object> _moreBelow;  // shown while the content goes on below the window
    bool _horizontal = false, _vertical = true;
    Movement _movement = Movement::Elastic;
    float _glide = 0.135f;  // how much of the speed is left after a second; 0: it stops at once
    float _wheelStep = 120;

    bool _dragging = false;
    Vec2 _grabbed, _grabbedAt;  // content position and pointer when the drag began
    Vec2 _speed, _last;
    Tween _motion;
};

// A scroll view that comes to rest on one of its content's children: pages, or books on a shelf. A turn of the wheel
// is one page, however far it goes, and beyond the first and the last it follows the finger less and less.
class PageView : public ScrollView {
    REGISTERED_CLASS
public:
    enum class Motion { Glide, Jump };

    Event<int> onCentred;  // another page is the nearest now
    Event<int> onSettled;  // … and rests in the middle
    Event<int> onBeyond;   // the player wants past the first page (-1) or the last (1)

    void setStartPage(int page) { _startPage = page; }
    int page() const { return _page; }
    int pages() const;
    void goTo(int page, Motion motion = Motion::Glide);
    void next() { goTo(_page + 1); }
    void previous() { goTo(_page - 1); }

    void onDragBegin(const PointerEvent& event) override;
    void onDrag(const PointerEvent& event) override;
    void onDragEnd(const PointerEvent& event) override;
    void onWheel(const PointerEvent& event) override;

private:
    void onStarted() override;
    void onFrame() override;
    std::vector<Object*> all() const;
    int nearest() const;
    float wayTo(const Object& page) const;  // from the middle, in the direction of the later pages
    float pulledBeyond() const;             // below 0: before the first page
    void turnTo(int page);

    int _startPage = 0;
    int _page = 0;
    int _from = 0;     // the page when the drag began
    float _wheel = 0;  // turned since it last stood still; touch pads turn it finely, and on and on
    double _wheeled = 0;
};
