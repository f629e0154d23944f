#include "features/news/modal_news.hpp"

#include <algorithm>

#include "common/audio/sound_player.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/news/chicklet_news_tab.hpp"
#include "features/news/news_live_operation.hpp"
#include "features/news/news_panel.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/start_up.hpp"
#include "framework/screens/visit.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "services/accounts/publishing_engine.hpp"

class ModalNews::ParentState : public StateOf<ModalNews> {};
class ModalNews::StateLoading : public ParentState {};
class ModalNews::StateNews : public ParentState {};
class ModalNews::StateNoNews : public ParentState {};

const ClassInfo ModalNews::info("ModalNews", &MonoModalAnimated::info, makes<ModalNews>(),
                                {field("_tabTray2", &ModalNews::_tabTray2),
                                 field("_noneActivePanels", &ModalNews::_noneActivePanels),
                                 field("_content", &ModalNews::_content),
                                 field("_turningPage", &ModalNews::_turningPage)},
                                {method("tapClose", &ModalNews::tapClose)});

// What there is to read

namespace {
const PerVisit<ModalNews::Articles> newsList;

// Which of them are for him shows when his rows have come.
const StartUp::Wiring otherReaderWiring([] { PublishingEngine::OnOtherPlayer->add([] { newsList->clear(); }); });

template <class Test>
bool anyNews(Test passes) {
    return std::ranges::any_of(ModalNews::PopulateNewsDictionary(), passes);
}
}  // namespace

const ModalNews::Articles& ModalNews::PopulateNewsDictionary() {
    Articles& articles = *newsList;
    std::erase_if(articles, [](NewsLiveOperation* article) { return !article->active(); });
    if (articles.empty())
        for (LiveOperation* running : LiveOps::FindItemsByCategory("news", LiveOps::Which::Running))
            if (auto* article = dynamic_cast<NewsLiveOperation*>(running)) articles.push_back(article);
    std::erase_if(articles, [](NewsLiveOperation* article) { return !article->available(); });
    return articles;
}

bool ModalNews::HasNews() {
    return !PopulateNewsDictionary().empty();
}
bool ModalNews::HasNewsInQueue() {
    return anyNews([](NewsLiveOperation* article) { return article->popupQueue() && !article->hasSeen(); });
}
bool ModalNews::HasUnSeenNews() {
    return anyNews([](NewsLiveOperation* article) { return !article->hasSeen(); });
}

// The dialog

void ModalNews::Make(Step<ModalNews> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalNews>(std::move(initialization), prefabKey);
}

void ModalNews::make() {
    constexpr int32_t articlesAtOnce = 192;
    MonoModalAnimated::make();
    _maxArticles = Helpers::settingInt(articlesAtOnce);
    setLayer(CanvasManager::Layer::Modal);
    HasNews() ? build() : (void)toState<StateNoNews>();
}

void ModalNews::build() {
    toState<StateLoading>();
    std::vector<NewsInfo> pages = makePanels();
    if (pages.empty()) return (void)toState<StateNoNews>();
    _threader = std::make_shared<Threader>(static_cast<unsigned>(pages.size()), [this] { setUpDone(); });
    _tabTray2->fillWithLazy<ChickletNewsTab>(
        pages, {}, [](ChickletNewsTab& tab, const NewsInfo& page) { tab.init(*page.panel, *page.newsModal); });
}

std::vector<ModalNews::NewsInfo> ModalNews::makePanels() {
    std::vector<NewsInfo> pages;
    if (_maxArticles < 1) return pages;
    Articles articles = PopulateNewsDictionary();
    std::ranges::stable_sort(articles, std::ranges::greater(), [](const NewsLiveOperation* article) {
        return std::pair(article->startTime(), article->priority());
    });
    for (NewsLiveOperation* article : articles) {
        auto* panel = Helpers::CreatePrefab<NewsPanel>(article->layoutType(), _noneActivePanels.get());
        if (!panel) continue;
        panel->setUp(*article);
        panel->setTransparent(true);
        pages.push_back({panel, this});
    }
    return pages;
}

void ModalNews::setUpDone() {
    for (const Ref<ChickletNewsTab>& tab : _tabs) park(*tab->newsPanel());
    auto first = std::ranges::find_if(_tabs, [this](const Ref<ChickletNewsTab>& tab) {
        const NewsLiveOperation* article = tab->newsPanel()->newsLiveOp();
        return !_beginsWithQueued || (article->popupQueue() && !article->hasSeen());
    });
    (first == _tabs.end() ? _tabs.front() : *first)->tapTab();
    toState<StateNews>();
}

void ModalNews::setTabs(ChickletNewsTab& newsTab) {
    _tabs.emplace_back(&newsTab);
    _threader->release();
}

void ModalNews::setCurrentTab(ChickletNewsTab& newTab) {
    if (_currentSelectedTab && _currentSelectedTab != &newTab) _currentSelectedTab->setTabInactiveRead();
    newTab.setTabActive();
    _currentSelectedTab = &newTab;
}

void ModalNews::setNewsPanel(NewsPanel& newsPanel) {
    if (_currentDisplayedPanel == &newsPanel) return;
    if (_currentDisplayedPanel) {
        park(*_currentDisplayedPanel);
        SoundPlayer::PlaySound("effects/page-turn");
        if (_turningPage) {
            _turningPage->setActive(true);
            tween::scaleTo(_turningPage, {0, 1}, 0.2).from(Vec2{1, 1}).onComplete([page = _turningPage] {
                if (page) page->setActive(false);
            });
        }
    }
    newsPanel.object().setParent(_content.get());
    newsPanel.object().toBack();
    newsPanel.setTransparent(false);
    _currentDisplayedPanel = &newsPanel;
}

void ModalNews::park(NewsPanel& panel) {
    panel.setTransparent(true);
    panel.object().setParent(_noneActivePanels.get());
}

// Leaving

bool ModalNews::hasRead(const NewsPanel& page) const {
    return &page == _currentDisplayedPanel.get() || page.newsLiveOp()->hasSeen();
}

void ModalNews::leave(Action next) {
    constexpr double longestWait = 60;
    if (closing() || interactabilityPaused()) return;
    interactabilityPause(longestWait);
    takePresents(next);
}

// What lies in the articles that he has read is his, and goes along. Nothing would lead him back to it.
void ModalNews::takePresents(const Action& next) {
    std::vector<NewsPanel*> pages;
    for (const Ref<ChickletNewsTab>& tab : _tabs) {
        NewsPanel* page = tab->newsPanel();
        if (hasRead(*page) && page->newsLiveOp()->holdsPresent() && !page->hasAskedForPresent()) pages.push_back(page);
    }
    if (!pages.empty())
        return pages.front()->takePresent(whileAlive(this, [=, this] { takePresents(next); }),
                                          WaitingVeil::cover(&object()), pages.size() == 1 ? this : nullptr);
    next();
    close();
}
