#pragma once

#include "engine/scene/component.hpp"

// Fetches what the currencies that refill by themselves have gained, whenever one is due, and sleeps in between.
class CurrencySync : public Component {
    REGISTERED_CLASS
public:
    static int32_t timeToNext();                    // seconds; -1 while nothing refills
    static int32_t timeToNext(int32_t currencyId);  // 0 while it does not refill

private:
    void onStarted() override;
    void tick();
    void send();

    Routine _wait;
    int32_t _lastSync = 0;
};
