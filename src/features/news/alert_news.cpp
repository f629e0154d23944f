#include "features/liveops/core/live_ops.hpp"
#include "features/news/modal_news.hpp"
#include "features/news/news_live_operation.hpp"
#include "services/alerts/alert_manager.hpp"

namespace {
// Counts the news that the player has not seen yet: of the very articles that the dialog has for him. A badge that
// takes it sees whether others have come.
class AlertNews : public Alert {
public:
    AlertNews() {
        if (LiveOps::IsCreated())
            setUp();
        else
            LiveOps::OnCreated->add(this, &AlertNews::setUp);
    }
    void refreshAlert() override {
        if (LiveOps::IsCreated()) setUp();
    }

private:
    void setUp() {
        _changes.clear();
        _news = ModalNews::PopulateNewsDictionary();
        for (NewsLiveOperation* article : _news) {
            _changes.emplace_back(recountOn(article->schedulerDataRow()->onUpdate));
            _changes.emplace_back(recountOn(article->onEnded));
        }
        updateCount();
    }
    int32_t tabulateCount() override {
        return static_cast<int32_t>(std::ranges::count_if(_news, [](NewsLiveOperation* article) {
            return article->active() && article->available() && !article->hasSeen();
        }));
    }

    ModalNews::Articles _news;
    std::vector<ScopedConnection> _changes;
};

const AlertKind newsKind(Constants::Alerts::AlertNews,
                         [](const List&) -> AlertPtr { return std::make_shared<AlertNews>(); });
}  // namespace
