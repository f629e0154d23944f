#include "base/text/format.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/logging.hpp"
#include "data/ml/context.hpp"

// How expressions report changes.

namespace {
struct Active {
    int count = 0;
};
const PerWorld<Active> active;

constexpr int alertInterval = 50, alertThreshold = 500;

void warn(std::string_view text) {
    const Value values[] = {active->count, alertThreshold};
    Helpers::LogWarning(Format::compose(text, values));
}
bool atInterval() {
    return active->count > 0 && active->count % alertInterval == 0;
}
}  // namespace

int TabulonML::ActiveZMLs() {
    return active->count;
}

void TabulonML::activateEvents(float eventFrequency) {
    if (_events) return;
    _events = true;
    _context->eventFrequency = eventFrequency;
    addEventListeners();

    if (++active->count > alertThreshold)
        warn(
            "ActiveML Alert :: Maximum Recommended Active ML Threshold was exceeded :: {0}/{1}\n"
            "Please reduce the number of Active MLs in the application");
    if (atInterval())
        warn(
            "ActiveML Alert :: Total Active MLs were increased above an ML Interval  :: {0}/{1}\n"
            "Please be careful about the number of Active MLs in the application");
}

void TabulonML::stopEvents() {
    removeEventListeners();
    if (!std::exchange(_events, false)) return;
    --active->count;
    if (atInterval()) warn("ActiveML Alert :: Total Active MLs were reduced beneath an ML Interval :: {0}/{1}");
}

void TabulonML::dispose() {
    _disposed = true;
    stopEvents();
}

TabulonML::~TabulonML() {
    if (_events && World::currentIfAny()) --active->count;
}

void TabulonML::sendProgress() {
    TabulonMLPtr self = shared_from_this();  // a handler may let go of it
    onProgress(*this);
    if (TabulonMLPtr parent = _parent.lock()) parent->sendProgress();
    if (!throttled() || _eventsTemporarilyOff || _disposed) return;

    _offProgress = progress();
    _eventsTemporarilyOff = true;
    removeEventListeners();
    waitForQuiet();
}

void TabulonML::waitForQuiet() {
    Game::DelayedCallback(
        [self = weak_from_this()] {
            if (TabulonMLPtr here = self.lock()) here->afterTemporaryOff();
        },
        eventFrequency());
}

// Once it was silenced, a value that goes on changing is only looked at from time to time.
void TabulonML::afterTemporaryOff() {
    if (_disposed) return;
    double now = progress();
    if (now != _offProgress) {
        _offProgress = now;
        waitForQuiet();
        onProgress(*this);
        if (TabulonMLPtr parent = _parent.lock()) parent->sendProgress();
    } else if (std::exchange(_eventsTemporarilyOff, false)) {
        addEventListeners();
    }
}
