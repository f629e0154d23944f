#include "features/news/chicklet_news_tab.hpp"

#include "common/content/content_slot.hpp"
#include "features/news/news_live_operation.hpp"
#include "features/news/news_panel.hpp"
#include "net/commands/live/schedule.hpp"

class ChickletNewsTab::ParentState : public StateOf<ChickletNewsTab> {};
class ChickletNewsTab::StateInactiveUnread : public ParentState {};
class ChickletNewsTab::StateInactiveRead : public ParentState {};
class ChickletNewsTab::StateActive : public ParentState {};

const ClassInfo ChickletNewsTab::info("ChickletNewsTab", &MonoChicklet::info, makes<ChickletNewsTab>(),
                                      {field("_icons", &ChickletNewsTab::_icons)},
                                      {method("tapTab", &ChickletNewsTab::tapTab)});

void ChickletNewsTab::init(NewsPanel& panel, ModalNews& newsModal) {
    _newsPanel = &panel;
    _newsPopup = &newsModal;
    object().setName("bookmark-" + std::to_string(panel.newsLiveOp()->series()));
    if (const Text& own = panel.newsLiveOp()->tabIcon(); !own.empty())
        for (const Ref<Image>& icon : _icons) Helpers::SetContent(icon.get(), own);
    panel.newsLiveOp()->hasSeen() ? setTabInactiveRead() : setTabInactiveUnread();
    newsModal.setTabs(*this);
}

void ChickletNewsTab::tapTab() {
    if (!_newsPanel || !_newsPopup || _newsPopup->closing()) return;
    setItemSeen();
    toState<StateActive>();
    _newsPopup->setCurrentTab(*this);
    _newsPopup->setNewsPanel(*_newsPanel);
    _newsPanel->toActive();
}

void ChickletNewsTab::setTabActive() {
    setItemSeen();
    toState<StateActive>();
}
void ChickletNewsTab::setTabInactiveRead() {
    toState<StateInactiveRead>();
}
void ChickletNewsTab::setTabInactiveUnread() {
    toState<StateInactiveUnread>();
}

void ChickletNewsTab::setItemSeen() {
    if (_newsPanel) ServerBase::SchedulerSetFlag(_newsPanel->newsLiveOp()->id(), "has_seen", 1);
}

void ChickletNewsTab::onDestroyed() {
    if (_newsPanel) _newsPanel->object().destroy();
    MonoChicklet::onDestroyed();
}
