/*
 * Moves a content object behind a window and, for pages, brings one child to the middle. Drag,
 * wheel, tween and the frame's glide all end in place, which alone sets the position and reports a
 * change. outside gives the shift that would bring the content back within its ends; the limits,
 * the rubber band and the spring are built on it. While a drag lasts, onFrame only measures speed;
 * afterwards it glides or springs back, unless a tween is running. PageView switches the limits
 * off and does its own pulling and settling through goTo.
 */
#include "engine/ui/scroll_view.hpp"

#include <cmath>

#include "base/life/callback.hpp"
#include "base/time/clock.hpp"
#include "engine/motion/move.hpp"

const EnumNames<ScrollView::Movement> movements("ScrollView.Movement", {{"Elastic", ScrollView::Movement::Elastic},
                                                                        {"Clamped", ScrollView::Movement::Clamped},
                                                                        {"Free", ScrollView::Movement::Free}});
const ClassInfo ScrollView::info("ScrollView", &PointerHandler::info, makes<ScrollView>(),
                                 {field("_content", &ScrollView::_content), field("_viewport", &ScrollView::_viewport),
                                  field("_moreBelow", &ScrollView::_moreBelow),
                                  field("_horizontal", &ScrollView::_horizontal),
                                  field("_vertical", &ScrollView::_vertical),
                                  field("_movement", &ScrollView::_movement), field("_glide", &ScrollView::_glide),
                                  field("_wheelStep", &ScrollView::_wheelStep)});
const ClassInfo PageView::info("PageView", &ScrollView::info, makes<PageView>(),
                               {field("_startPage", &PageView::_startPage)},
                               {method("next", &PageView::next), method("previous", &PageView::previous)});

namespace {
constexpr float slowest = 8;      // units a second: slower looks like standing still
constexpr float springBack = 14;  // how fast it returns from beyond an end

// The farther beyond the end, the less it follows the finger.
float rubber(float beyond, float window) {
    // Approaches the window's size but never reaches it. In a window of 400, 100 beyond the end
    // shows as about 48. The sign is that of beyond.
    if (window <= 0) return 0;
    float far = std::abs(beyond);
    return std::copysign((1 - 1 / (far * 0.55f / window + 1)) * window, beyond);
}

// The result is the shift that puts things right, not the distance itself. For a window from 0 to
// 100, content from 20 to 200 gives -20. Content that is smaller than the window is held to one
// end: from 10 to 50 it gives -10, or 50 with alignEnd.
float outsideOn(float from, float to, float start, float end, bool alignEnd) {
    if (to - from <= end - start) return alignEnd ? end - to : start - from;
    if (from > start) return start - from;
    if (to < end) return end - to;
    return 0;
}
}  // namespace

void ScrollView::setDirections(bool horizontal, bool vertical) {
    _horizontal = horizontal;
    _vertical = vertical;
}

// Here by is a move that is only tried out. Since the result is a difference, callers may add it
// to the anchored position although it is worked out from the local one. A direction that is
// switched off gives 0.
Vec2 ScrollView::outside(Vec2 by) const {
    if (!_content) return {};
    Rect window = viewport().rect();
    Rect rect = _content->rect();
    Vec2 at = _content->localPosition() + by, scale = _content->scale();
    bool hangs = _content->pivot().y > 0;  // else it grows from below, as a chat does
    return {_horizontal
                ? outsideOn(at.x + rect.x * scale.x, at.x + rect.endX() * scale.x, window.x, window.endX(), false)
                : 0,
            _vertical ? outsideOn(at.y + rect.y * scale.y, at.y + rect.endY() * scale.y, window.y, window.endY(), hangs)
                      : 0};
}

// An unchanged position sends no onMoved, so onFrame can call this in every frame.
void ScrollView::place(Vec2 position) {
    if (!_content || _content->anchoredPosition() == position) return;
    _content->setAnchoredPosition(position);
    onMoved();
}

// Negative where the content is smaller than the window; callers have to test for that.
Vec2 ScrollView::hidden() const {
    return _content ? _content->size() * _content->scale() - viewport().size() : Vec2{};
}

Vec2 ScrollView::normalised() const {
    if (!_content) return {};
    Vec2 hidden = this->hidden();
    // The content's lower left corner. With 1000 of content in a window of 400, 600 are hidden; at
    // the upper end the corner lies 600 below the window's, which gives 1. Where nothing is
    // hidden, the answer is 0 across and 1 upwards.
    Vec2 corner = _content->localPosition() + _content->rect().position() * _content->scale();
    Vec2 gone = viewport().rect().position() - corner;
    return {hidden.x > 0 ? gone.x / hidden.x : 0, hidden.y > 0 ? gone.y / hidden.y : 1};
}

void ScrollView::setNormalised(Vec2 wanted) {
    if (!_content) return;
    stop();
    Vec2 hidden = this->hidden();
    // A smaller value moves the content up or to the right, hence the order of the subtraction:
    // from 1 to 0.5 with 600 hidden is 300 upwards. Content that fits its window stays where it
    // is. The wanted value is not limited here.
    Vec2 by = (normalised() - wanted) *
              Vec2{_horizontal ? std::max(0.f, hidden.x) : 0, _vertical ? std::max(0.f, hidden.y) : 0};
    place(_content->anchoredPosition() + by);
}

void ScrollView::stop() {
    _speed = {};
    _motion.kill();
}

void ScrollView::moveTo(Vec2 position, double seconds, Action onComplete) {
    stop();
    if (!_content) {
        if (onComplete) onComplete();
        return;
    }
    // The goal is corrected before the tween starts, so that it ends within the ends and onFrame
    // has nothing to spring back.
    if (_movement != Movement::Free) position += outside(position - _content->anchoredPosition());
    if (seconds <= 0) {
        place(position);
        if (onComplete) onComplete();
        return;
    }
    _motion = tween::to(
                  this, [this] { return _content ? _content->anchoredPosition() : Vec2{}; },
                  [this](Vec2 at) { place(at); }, position, seconds)
                  .ease(Ease::OutCubic)
                  .onComplete(std::move(onComplete));
}

void ScrollView::scrollTo(const Object& target, double seconds, Action onComplete) {
    if (!_content) return moveTo({}, 0, std::move(onComplete));
    // Both centres are taken in the window's own space; their difference is the way that the
    // content has to go. A direction that is switched off keeps its place.
    Vec2 centre = viewport().toLocal(target.toWorld(target.rect().centre()));
    Vec2 way = viewport().rect().centre() - centre;
    moveTo(_content->anchoredPosition() + way * Vec2{_horizontal ? 1.f : 0, _vertical ? 1.f : 0}, seconds,
           std::move(onComplete));
}

ScrollView* ScrollView::above() const {
    return object().parent() ? object().parent()->getAbove<ScrollView>() : nullptr;
}

// The larger part of the way since the press decides; equal parts count as upright. In its own
// direction the view takes the drag only if something is hidden or it is Free, and otherwise
// nobody gets it. Only a drag in a direction that is switched off is passed on to the view above.
PointerHandler* ScrollView::dragged(const PointerEvent& event) {
    Vec2 way = event.position - event.start;
    bool across = std::abs(way.x) > std::abs(way.y);
    if (across ? _horizontal : _vertical)
        return _movement == Movement::Free || (across ? hidden().x : hidden().y) > 0 ? this : nullptr;
    ScrollView* next = above();
    return next ? next->dragged(event) : nullptr;
}

// Who taps what hardly moves any more means it, and what the game itself brings into view may be tapped on its way.
// Pages are not stopped.
bool ScrollView::halts() {
    constexpr float visible = 60;  // units a second
    if (_movement == Movement::Free) return false;
    // Springing back counts as movement too: 5 units outside make a speed of 70. All this must be
    // read before stop, which clears the speed and the tween.
    float speed = std::max(distance(_speed, {}), distance(outside(), {}) * springBack);
    bool glides = speed > visible && !_motion.active();
    stop();
    return glides;
}

void ScrollView::onDragBegin(const PointerEvent& event) {
    if (!_content) return;
    stop();
    _dragging = true;
    // onDrag reckons from this place and not from the last event, so the rubber band's corrections
    // do not add up.
    _grabbed = _last = _content->anchoredPosition();
    _grabbedAt = viewport().toLocal(event.position);
}

void ScrollView::onDrag(const PointerEvent& event) {
    if (!_dragging || !_content) return;
    Vec2 way = viewport().toLocal(event.position) - _grabbedAt;
    Vec2 wanted = _grabbed + way * Vec2{_horizontal ? 1.f : 0, _vertical ? 1.f : 0};
    if (_movement != Movement::Free) {
        Vec2 back = outside(wanted - _content->anchoredPosition());
        // First brought back to the end, then let out again by the softened distance. 100 too far
        // in a window of 400 leaves the content about 48 beyond the end. Clamped stays at the end.
        wanted += back;
        if (_movement == Movement::Elastic)
            wanted -= Vec2{rubber(back.x, viewport().width()), rubber(back.y, viewport().height())};
    }
    place(wanted);
}

void ScrollView::onDragEnd(const PointerEvent&) {
    // The speed stays as last measured; onFrame glides on with it.
    _dragging = false;
}

void ScrollView::onWheel(const PointerEvent& event) {
    if (!_content) return;
    Vec2 turned = event.wheel;
    // A view that only goes sideways also obeys an ordinary wheel.
    if (_horizontal && !_vertical && turned.x == 0) turned = {-turned.y, 0};
    Vec2 by = Vec2{_horizontal ? -turned.x : 0, _vertical ? -turned.y : 0} * _wheelStep;
    // Nothing turned in a direction of this view: the view above may use it.
    if (by == Vec2{}) {
        if (ScrollView* next = above()) next->onWheel(event);
        return;
    }
    stop();
    // outside(by) cuts the step at the end, so the wheel does not pull beyond it, not even when
    // Elastic.
    place(_content->anchoredPosition() + by + outside(by));
}

void ScrollView::onFrame() {
    // Stands before the early returns, so that it is also hidden when there is no content.
    if (_moreBelow) _moreBelow->setActive(hidden().y > 0 && normalised().y > 0.01f);
    auto seconds = static_cast<float>(Clock::current().frameTime());
    if (!_content || seconds <= 0) return;
    Vec2 now = _content->anchoredPosition();
    // The new speed weighs ten times the frame's length: a sixth at 60 frames a second, all of it
    // from a tenth of a second on.
    if (_dragging) {
        // Smoothed, so that the last trembling of a finger does not decide where it flies.
        _speed = mix(_speed, (now - _last) / seconds, std::min(1.f, seconds * 10));
        _last = now;
        return;
    }
    if (_speed == Vec2{} && _movement == Movement::Free) return;
    // The tween moves the content now; gliding or springing as well would work against it.
    if (_motion.active()) return;
    Vec2 back = _movement == Movement::Free ? Vec2{} : outside();
    for (float Vec2::* axis : {&Vec2::x, &Vec2::y}) {
        if (back.*axis != 0) {
            _speed.*axis = 0;
            // The exponential makes the return equally fast at any frame rate: at 60 frames a
            // second about a fifth of the way is made in each. The last half unit is done at once,
            // as the curve alone would never arrive.
            now.*axis += std::abs(back.*axis) < 0.5f || _movement == Movement::Clamped
                             ? back.*axis
                             : back.*axis * (1 - std::exp(-springBack * seconds));
            continue;
        }
        // _glide is what remains after a whole second, so the power fits it to the frame: 0.135
        // leaves about 0.967 after a sixtieth.
        _speed.*axis *= std::pow(_glide, seconds);
        if (std::abs(_speed.*axis) < slowest) _speed.*axis = 0;
        now.*axis += _speed.*axis * seconds;
    }
    place(now);
}

// Pages

std::vector<Object*> PageView::all() const {
    // Page numbers count active children only, so they shift when a child before them is switched
    // on or off.
    std::vector<Object*> found;
    if (content())
        for (Object* child : content()->liveChildren())
            if (child->activeSelf()) found.push_back(child);
    return found;
}

int PageView::pages() const {
    return static_cast<int>(all().size());
}

int PageView::nearest() const {
    std::vector<Object*> pages = all();
    Vec2 middle = viewport().toWorld(viewport().rect().centre());
    int best = 0;
    float least = INFINITY;
    for (size_t i = 0; i < pages.size(); ++i) {
        float away = distance(pages[i]->toWorld(pages[i]->rect().centre()), middle);
        // Of two pages equally far away the earlier one wins. Without pages the result is 0, so
        // callers check before they use it as an index.
        if (away < least) {
            least = away;
            best = static_cast<int>(i);
        }
    }
    return best;
}

void PageView::goTo(int page, Motion motion) {
    std::vector<Object*> pages = all();
    if (pages.empty()) return;
    page = std::clamp(page, 0, static_cast<int>(pages.size()) - 1);
    // onCentred comes before the movement, and only if the number changes; onSettled follows at
    // the end even for the same page.
    if (page != std::exchange(_page, page)) onCentred(page);
    scrollTo(*pages[static_cast<size_t>(page)], motion == Motion::Jump ? 0 : 0.32,
             whileAlive(this, [this, page] { onSettled(page); }));
}

void PageView::onStarted() {
    setMovement(Movement::Free);  // the first and the last page also come to the middle
    // _page is 0 at first, so a start page of 0 sends onSettled but no onCentred.
    nextFrame([this] { goTo(_startPage, Motion::Jump); });
}

void PageView::onDragBegin(const PointerEvent& event) {
    _from = _page;
    ScrollView::onDragBegin(event);
}

float PageView::wayTo(const Object& page) const {
    Vec2 way = viewport().toLocal(page.toWorld(page.rect().centre())) - viewport().rect().centre();
    // Later pages lie to the right or further down, where y is smaller; hence the minus.
    return horizontal() ? way.x : -way.y;
}

float PageView::pulledBeyond() const {
    std::vector<Object*> pages = all();
    if (pages.empty()) return 0;
    // At most one term counts. If the first page is pulled 50 to the right of the middle, the
    // result is -50; if the last is 50 to the left, it is 50; in between it is 0.
    return std::min(0.f, -wayTo(*pages.front())) + std::max(0.f, -wayTo(*pages.back()));
}

void PageView::turnTo(int page) {
    goTo(page);
    // goTo limits the number, so the wish to go further shows only in the number as it was asked
    // for.
    if (page < 0 || page >= pages()) onBeyond(page < 0 ? -1 : 1);
}

void PageView::onDrag(const PointerEvent& event) {
    ScrollView::onDrag(event);
    float beyond = dragging() ? pulledBeyond() : 0;
    if (beyond == 0) return;
    // The base class has followed the finger fully, as Free has no ends. This takes back the
    // surplus: 100 beyond in a window of 400 keeps about 48 and gives back 52.
    float back = beyond - rubber(beyond, horizontal() ? viewport().width() : viewport().height());
    place(content()->anchoredPosition() + (horizontal() ? Vec2{back, 0} : Vec2{0, -back}));
}

void PageView::onDragEnd(const PointerEvent& event) {
    constexpr float flicked = 300, pulled = 150;
    // Read before the base class clears it: without a drag of its own the view must not turn.
    bool mine = dragging();
    ScrollView::onDragEnd(event);
    if (!mine) return;
    int page = nearest();
    // If another page is already nearest, that one is taken. Otherwise a quick flick, or failing
    // that a pull of more than 150 units, turns one page from where the drag began.
    if (page == _from && page < pages()) {
        // Both are positive towards later pages: content that moves left or up brings the next
        // one.
        float flick = horizontal() ? -speed().x : speed().y, way = -wayTo(*all()[static_cast<size_t>(page)]);
        if (std::abs(flick) > flicked)
            page += flick > 0 ? 1 : -1;
        else if (std::abs(way) > pulled)
            page += way > 0 ? 1 : -1;
    }
    // goTo stops the content only if there are pages; without this an empty view would glide on.
    setSpeed({});
    turnTo(page);
}

void PageView::onWheel(const PointerEvent& event) {
    constexpr double stillness = 0.1;
    constexpr float enough = 0.5f;  // notches
    if (dragging()) return;
    double now = Clock::current().gameTime();
    // The frame's own length is added, so that one slow frame between two events does not pass for
    // a pause and turn a second page.
    if (now - std::exchange(_wheeled, now) > stillness + Clock::current().frameTime()) _wheel = 0;
    bool turned = std::abs(_wheel) >= enough;
    _wheel += event.wheel.x != 0 && horizontal() ? event.wheel.x : -event.wheel.y;
    // Turns only at the event that crosses the threshold. With steps of 0.3 the sum is 0.3, 0.6,
    // 0.9, and the second step turns the page.
    if (!turned && std::abs(_wheel) >= enough) turnTo(_page + (_wheel > 0 ? 1 : -1));
}

void PageView::onFrame() {
    ScrollView::onFrame();
    // Only a finger changes the page from here. While goTo's tween runs, _page already names the
    // goal, and the pages passed on the way are not reported.
    if (!dragging()) return;
    int page = nearest();
    if (page != std::exchange(_page, page)) onCentred(page);
}
