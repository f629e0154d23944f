#pragma once

#include "framework/core/threader.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class ChickletNewsTab;
class MonoTray2;
class NewsLiveOperation;
class NewsPanel;

// The library's news, bound as a book: a bookmark for each article, the latest first, and the page of the one that was
// chosen. It also keeps the list of what there is to read, for the lobby and its badges.
class ModalNews : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static constexpr const char* usualKey = "modal_news";
    static void Make(Step<ModalNews> initialization = {}, const Text& prefabKey = usualKey);

    // The articles that run and are meant for this player. The list is filled when it is empty, and anew for each
    // visit: what begins later waits until then.
    using Articles = std::vector<NewsLiveOperation*>;
    static const Articles& PopulateNewsDictionary();
    static bool HasNews();
    static bool HasNewsInQueue();  // one that has not been seen wants to pop up
    static bool HasUnSeenNews();

    // An article's page on its way to the tab that shows it.
    struct NewsInfo {
        Ref<NewsPanel> panel;
        Ref<ModalNews> newsModal;
    };

    void make() override;
    void leave(Action next = [] {});  // with what lies in the articles that he has read
    void tapClose() { leave(); }
    void processInput() override { tapClose(); }
    void beginWithQueued() { _beginsWithQueued = true; }  // else with the latest article; call it before `make`

    // For the tabs.
    void setTabs(ChickletNewsTab& newsTab);
    void setCurrentTab(ChickletNewsTab& newTab);
    void setNewsPanel(NewsPanel& newsPanel);

private:
    class ParentState;
    class StateLoading;
    class StateNews;
    class StateNoNews;

    bool hasRead(const NewsPanel& page) const;
    void takePresents(const Action& next);
    std::vector<NewsInfo> makePanels();
    void build();
    void setUpDone();
    void park(NewsPanel& panel);

    // Authored.
    Ref<MonoTray2> _tabTray2;
    Ref<Object> _noneActivePanels, _content;
    Ref<Object> _turningPage;  // or none

    bool _beginsWithQueued = false;
    int32_t _maxArticles = 0;             // below 1 there is nothing to read
    std::shared_ptr<Threader> _threader;  // each tab releases its claim
    std::vector<Ref<ChickletNewsTab>> _tabs;
    Ref<ChickletNewsTab> _currentSelectedTab;
    Ref<NewsPanel> _currentDisplayedPanel;
};
