#include "framework/lists/scroll_views.hpp"

#include "base/log/log.hpp"
#include "framework/canvas/transform_extensions.hpp"

const ClassInfo ScrollViewHideChildren::info("ScrollViewHideChildren", &Component::info,
                                             makes<ScrollViewHideChildren>(),
                                             {field("_monoTrays", &ScrollViewHideChildren::_monoTrays),
                                              field("_hideChildrenWhenOutOfView",
                                                    &ScrollViewHideChildren::_hideChildrenWhenOutOfView)});
const ClassInfo InnerScrollView::info("InnerScrollView", &ScrollView::info, makes<InnerScrollView>());
const ClassInfo StoryBookScrollView::info("StoryBookScrollView", &ScrollView::info, makes<StoryBookScrollView>());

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

void InnerScrollView::onWheel(const PointerEvent& event) {
    Vec2 hidden = content() ? content()->size() - viewport().size() : Vec2{};
    bool scrolls = (horizontal() && hidden.x > 0) || (vertical() && hidden.y > 0);
    auto* outer = object().parent() ? object().parent()->getAbove<ScrollView>() : nullptr;
    if (scrolls || !outer) return ScrollView::onWheel(event);
    outer->onWheel(event);
}
