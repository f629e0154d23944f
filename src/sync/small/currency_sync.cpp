#include "sync/small/currency_sync.hpp"

#include "engine/run/app_events.hpp"
#include "net/commands/shop/purchases.hpp"
#include "sync/detail/reading.hpp"

namespace {
std::optional<int32_t> waitForRefill(const TabulonRow& currency) {
    int32_t frequency = currency.getInt("sync_frequency");
    if (frequency <= 0 || currency.getDouble("amount") >= currency.getDouble("sync_max")) return {};
    return std::max(0, currency.getInt("sync_last") + frequency - ServerTime::Now());
}
}  // namespace

const ClassInfo CurrencySync::info("CurrencySync", &Component::info, makes<CurrencySync>());

int32_t CurrencySync::timeToNext() {
    int32_t soonest = -1;
    for (TabulonRow& currency : &mirrors::myRows("currencies"))
        if (auto wait = waitForRefill(currency); wait && (soonest < 0 || *wait < soonest)) soonest = *wait;
    return soonest;
}

int32_t CurrencySync::timeToNext(int32_t currencyId) {
    TabulonRowPtr currency = mirrors::myRows("currencies").get(currencyId);
    return currency ? waitForRefill(*currency).value_or(0) : 0;
}

// The time away may have brought something, which he should not be offered for money meanwhile.
void CurrencySync::onStarted() {
    AppEvents::current().onPause.add(this, [this](bool paused) {
        if (paused || !_wait.waiting()) return;
        _wait.stop();
        tick();
    });
    tick();
}

// Each step leads to exactly one other, so there is never more than one wait or one request.
void CurrencySync::tick() {
    constexpr int32_t longestSleep = 60, leastPause = 10;
    int32_t wait = timeToNext();
    if (wait != 0)
        _wait = afterSeconds(wait < 0 ? longestSleep : std::min(wait, longestSleep), [this] { tick(); });
    else if (ServerTime::Now() - leastPause < _lastSync)
        _wait = afterSeconds(leastPause, [this] { send(); });
    else
        send();
}

void CurrencySync::send() {
    _lastSync = ServerTime::Now();
    ServerBase::CurrencySync(whileAlive(this, [this](const ServerRequest&) { tick(); }));
}
