#include "framework/lists/scroll_to_object.hpp"

#include "engine/layout/layout.hpp"
#include "engine/ui/scroll_view.hpp"

namespace {
using PlacementType = ScrollToObject::PlacementType;
const EnumNames<PlacementType> placements("ScrollToObject.PlacementType", {{"First", PlacementType::First},
                                                                           {"Center", PlacementType::Center},
                                                                           {"Last", PlacementType::Last}});
constexpr double settling = 0.1;  // so that a list that was just filled has its places
}  // namespace

const ClassInfo ScrollToObject::info("ScrollToObject", &Component::info, makes<ScrollToObject>());

void ScrollToObject::start(Object& item, PlacementType placement, double seconds, Action callback) {
    auto* scroller = item.get<ScrollToObject>();
    if (!scroller) scroller = &item.add<ScrollToObject>();
    scroller->scrollToSelf(placement, seconds, std::move(callback));
}

void ScrollToObject::scrollToSelf(PlacementType placement, double seconds, Action callback) {
    _placementType = placement;
    _duration = seconds;
    if (callback) _callback = std::move(callback);
    _scrollView = object().getAbove<ScrollView>();
    stopRoutines();
    if (_scrollView) afterSeconds(settling, [this] { scroll(); });
}

void ScrollToObject::scroll() {
    Object* content = _scrollView ? _scrollView->content() : nullptr;
    if (!content || !content->parent()) return end();
    Layout::current().settle();  // the list may have been filled in this very frame, a slow one
    const Object& window = _scrollView->viewport();
    Rect item = Rect::around(window.toLocal(object().toWorld(object().rect().position())),
                             window.toLocal(object().toWorld(object().rect().end())));
    Vec2 way = window.rect().centre() - item.centre();
    Vec2 toEdge = (window.rect().size() - item.size()) / 2;
    if (_placementType == PlacementType::First) way += {-toEdge.x, toEdge.y};
    if (_placementType == PlacementType::Last) way += {toEdge.x, -toEdge.y};
    if (!_scrollView->horizontal()) way.x = 0;
    if (!_scrollView->vertical()) way.y = 0;
    _scrollView->moveTo(content->anchoredPosition() + way, _duration);
    afterSeconds(_duration, [this] { end(); });  // also when the player has taken hold of the list meanwhile
}

void ScrollToObject::killScroll() {
    if (_scrollView) _scrollView->stop();
    end();
}

void ScrollToObject::end() {
    stopRoutines();
    Action callback = std::exchange(_callback, {});
    destroy();
    if (callback) callback();
}
