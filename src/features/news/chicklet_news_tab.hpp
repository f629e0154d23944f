#pragma once

#include "engine/draw/image.hpp"
#include "features/news/modal_news.hpp"
#include "framework/lists/mono_chicklet.hpp"

// The bookmark of an article in the news. Choosing it tells the server that the article was seen.
class ChickletNewsTab : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(NewsPanel& panel, ModalNews& newsModal);

    void tapTab();
    void setTabActive();
    void setTabInactiveRead();
    void setTabInactiveUnread();
    NewsPanel* newsPanel() const { return _newsPanel.get(); }

private:
    class ParentState;
    class StateInactiveUnread;
    class StateInactiveRead;
    class StateActive;

    void setItemSeen();
    void onDestroyed() override;

    std::vector<Ref<Image>> _icons;  // authored: one for each state, all with the article's own picture

    Ref<NewsPanel> _newsPanel;  // ends with the tab
    Ref<ModalNews> _newsPopup;
};
