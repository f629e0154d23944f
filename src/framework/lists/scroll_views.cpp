#include "framework/lists/scroll_views.hpp"

#include <cmath>

#include "base/log/log.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo ScrollViewHideChildren::info("ScrollViewHideChildren", &Component::info,
                                             makes<ScrollViewHideChildren>(),
                                             {field("_monoTrays", &ScrollViewHideChildren::_monoTrays),
                                              field("_hideChildrenWhenOutOfView",
                                                    &ScrollViewHideChildren::_hideChildrenWhenOutOfView)});
const ClassInfo InnerScrollView::info("InnerScrollView", &ScrollView::info, makes<InnerScrollView>(),
                                      {field("deltaThresholdX", &InnerScrollView::deltaThresholdX),
                                       field("deltaThresholdY", &InnerScrollView::deltaThresholdY)});
const ClassInfo StoryBookScrollView::info("StoryBookScrollView", &ScrollView::info, makes<StoryBookScrollView>());

namespace {
ScrollView* outerOf(const InnerScrollView& inner) {
    return inner.object().parent() ? inner.object().parent()->getAbove<ScrollView>() : nullptr;
}
}  // namespace

void ScrollViewHideChildren::onStarted() {
    auto* view = object().get<ScrollView>();
    if (!view || _monoTrays.empty())
        return Log::error(object().path() + " needs a scroll view and the trays whose children it hides");
    view->onMoved.add(this, &ScrollViewHideChildren::hideOutside);
}

void ScrollViewHideChildren::hideOutside() {
    auto* view = object().get<ScrollView>();
    if (!_hideChildrenWhenOutOfView || !view) return;
    for (auto& tray : _monoTrays) {
        if (!tray) continue;
        for (Object* slot : tray->object().children()) {
            if (slot->childCount() == 1)
                slot->childAt(0)->setActive(RendererExtensions::IsVisibleFrom(*slot, view->viewport()));
            else if (slot->childCount() > 1)
                return Log::error("the slot " + slot->path() + " has more than one child");
        }
    }
}

void InnerScrollView::onDrag(const PointerEvent& event) {
    ScrollView::onDrag(event);
    ScrollView* outer = dragging() ? outerOf(*this) : nullptr;
    bool slants = std::abs(event.moved.x) >= deltaThresholdX && std::abs(event.moved.y) >= deltaThresholdY;
    if (!outer || !slants) return letGo(event);
    if (!_parentDragged) {
        PointerEvent begin = event;  // as if the finger had come down just now, and moved in the outer one's direction
        begin.position -= event.moved;
        begin.start = begin.position - (outer->vertical() ? Vec2{0, 1} : Vec2{1, 0});
        outer->onDragBegin(begin);
        _parentDragged = outer;
    }
    _parentDragged->onDrag(event);
}

void InnerScrollView::onDragEnd(const PointerEvent& event) {
    ScrollView::onDragEnd(event);
    letGo(event);
}

void InnerScrollView::letGo(const PointerEvent& event) {
    if (_parentDragged) std::exchange(_parentDragged, nullptr)->onDragEnd(event);
}

void InnerScrollView::onWheel(const PointerEvent& event) {
    bool scrolls = (horizontal() && hidden().x > 0) || (vertical() && hidden().y > 0);
    ScrollView* outer = outerOf(*this);
    if (scrolls || !outer) return ScrollView::onWheel(event);
    outer->onWheel(event);
}
