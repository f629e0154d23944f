#pragma once

#include <memory>
#include <vector>

#include "base/value/value.hpp"
#include "framework/tabs/counted.hpp"

class Alert;
using AlertPtr = std::shared_ptr<Alert>;

// Counts something that waits for the player: letters not read, prizes to fetch. Badges and tabs show the number and
// never work it out. A kind says what to count in `tabulateCount`, and has `updateCount` called whenever that may have
// changed; this base counts nothing. Alerts are held by shared pointers, most of them by the AlertManager.
class Alert : public ICounted, public std::enable_shared_from_this<Alert> {
public:
    int32_t count() const override { return _count; }
    // Up to here a count is not worth a number, and is left out of sums.
    int32_t notificationThreshold() const { return _notificationThreshold; }

    virtual void init(int32_t notificationThreshold);
    void updateCount();  // raises `onUpdate` when the count is another one now

    virtual void refreshAlert() {}  // a badge has taken it: who counts with a part of the screen looks for it anew
    virtual void cleanUp() {}       // stops listening, as it also does when it ends

    // For a tab's data and for the parameters of a kind. The value does not keep the alert.
    Value boxed() { return Value::box(Ref<Tracked>(this)); }
    static AlertPtr unboxed(const Value& value);  // none when it is no alert

protected:
    virtual int32_t tabulateCount() { return 0; }

    // Recounts whenever the event is raised, whatever it brings.
    template <class... Args>
    Connection recountOn(Event<Args...>& event) {
        return event.add(this, [this](Args...) { updateCount(); });
    }

private:
    int32_t _count = 0;
    int32_t _notificationThreshold = 0;
};

// The sum of other alerts, which it keeps. Places without one count nothing.
class AlertList : public Alert {
public:
    explicit AlertList(std::vector<AlertPtr> alerts);
    void refreshAlert() override;

private:
    int32_t tabulateCount() override;

    std::vector<AlertPtr> _alerts;
};
