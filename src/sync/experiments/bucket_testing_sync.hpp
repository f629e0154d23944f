#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "engine/scene/component.hpp"

// While the player is in a bucket test, tells the server which of the test's metrics differ from what it has stored.
// The first screen that carries this starts the watch, which then runs for the life of the world.
class BucketTestingSync : public Component {
    REGISTERED_CLASS
public:
    enum class MetricType { Progress, Goal };
    struct Metric {
        int32_t id;
        MetricType type;
        TabulonMLPtr ml;

        double value() const;  // of a goal: 1 or 0
    };
    // Of the player's first test; none while he is in no known bucket. The server keeps each in a column of its place.
    static std::vector<Metric> metricsOfPlayer();
    static Text columnOf(size_t position);

    class Tracker;

private:
    void onStarted() override;
    static void onMeChanged();
};
