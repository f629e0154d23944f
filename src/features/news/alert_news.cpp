#include "features/liveops/core/live_ops.hpp"
#include "features/news/modal_news.hpp"
#include "features/news/news_live_operation.hpp"
#include "services/alerts/alert_manager.hpp"

namespace {
// Counts the news that the player has not seen yet: of the very articles that the dialog has for him.
class AlertNews : public Alert {
public:
    AlertNews() {
        if (LiveOps::IsCreated())
            setUp();
        else
            LiveOps::OnCreated->add(this, &AlertNews::setUp);
    }

private:
    void setUp() {
        _news = ModalNews::PopulateNewsDictionary();
        for (NewsLiveOperation* article : _news) {
            recountOn(article->schedulerDataRow()->onUpdate);
            recountOn(article->onEnded);
        }
        updateCount();
    }
    int32_t tabulateCount() override {
        return static_cast<int32_t>(std::ranges::count_if(_news, [](NewsLiveOperation* article) {
            return article->active() && article->available() && !article->hasSeen();
        }));
    }

    ModalNews::Articles _news;
};

const AlertKind newsKind(Constants::Alerts::AlertNews,
                         [](const List&) -> AlertPtr { return std::make_shared<AlertNews>(); });
}  // namespace
