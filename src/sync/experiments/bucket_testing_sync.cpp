#include "sync/experiments/bucket_testing_sync.hpp"

#include "framework/core/ticking_timer.hpp"
#include "net/commands/account/session.hpp"
#include "sync/detail/reading.hpp"
#include "sync/experiments/bucket_testing.hpp"

class BucketTestingSync::Tracker : public Tracked {
public:
    Tracker() {
        constexpr double secondsBetweenScans = 30;
        if (!_metrics.empty())
            TickingTimer(this, secondsBetweenScans, [this] { scan(); }, 0, {}, TickingTimer::Start::AtOnce);
    }
    const Text meId = mirrors::myId();

private:
    void scan() {
        if (_busy) return;
        std::vector<Text> changed;
        for (size_t i = 0; i < _metrics.size(); ++i) {
            double stored = Game::Me()->personal()->getDouble(columnOf(i));
            if (_metrics[i].type == MetricType::Goal) stored = stored == 1;
            if (_metrics[i].value() != stored)
                changed.push_back(std::to_string(i) + "." + std::to_string(_metrics[i].id));
        }
        if (changed.empty()) return;
        _busy = true;
        ServerBase::BucketTestingUpdate(changed, whileAlive(this, [this](const ServerRequest&) { _busy = false; }));
    }

    std::vector<Metric> _metrics = metricsOfPlayer();
    bool _busy = false;
};

namespace {
const PerWorld<std::unique_ptr<BucketTestingSync::Tracker>> bucketTracker;
}

const ClassInfo BucketTestingSync::info("BucketTestingSync", &Component::info, makes<BucketTestingSync>());

double BucketTestingSync::Metric::value() const {
    return type == MetricType::Goal ? ml->canAfford() : ml->progress();
}

std::vector<BucketTestingSync::Metric> BucketTestingSync::metricsOfPlayer() {
    std::vector<BucketTesting::BucketJoin> joins = BucketTesting::joinsOfPlayer();
    if (joins.empty() || joins[0].test < 1 || joins[0].bucket < 1) return {};
    if (!TypeSelect::Select("bucket_test_buckets", joins[0].bucket)) return {};
    std::vector<Metric> metrics;
    for (TypeRow& row : TypeSelect::Select("bucket_test_metrics"))
        if (row.getInt("bucket_test") == joins[0].test)
            metrics.push_back({row.id(), row.getString("type") == "Goal" ? MetricType::Goal : MetricType::Progress,
                               row.getZML("ml")});
    return metrics;
}

Text BucketTestingSync::columnOf(size_t position) {
    return "bt_m" + std::to_string(position);
}

void BucketTestingSync::onStarted() {
    if (*bucketTracker) return;
    *bucketTracker = std::make_unique<Tracker>();
    ServerBase::OnAfterGetMe->add(onMeChanged);
}

void BucketTestingSync::onMeChanged() {
    if ((*bucketTracker)->meId != mirrors::myId()) *bucketTracker = std::make_unique<Tracker>();
}
