#pragma once

#include "data/live/row.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;
class Label;

// The time that is left of the player's event booster. It stands in his row of "scheduler_data" for the entry that
// "naming_service" calls "shop_booster_event".
class BoosterClock : public Tracked {
public:
    // Calls at once, each second and whenever the row changes; below 0 when no booster runs. Never while the calendar
    // has no such entry.
    void start(std::function<void(int32_t secondsLeft)> show);
    void dispose();
    bool eventOver() const;

private:
    void restart();

    TabulonRowPtr _row;
    int32_t endTime = 0;
    TickingTimer _timer;
    ScopedConnection _updates;
    std::function<void(int32_t)> _show;
};

// The booster as a small panel: whether it runs and for how long, a way to buy more, and one to learn what it does.
class SharedEventBoosterDisplay : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateOn : public MonoState {};
    class StateOff : public MonoState {};

    static SharedEventBoosterDisplay* Make();
    SharedEventBoosterDisplay* make() { return this; }

    void tapMoreBoosts();
    void tapDescription();

private:
    void onStarted() override;
    void onDestroyed() override;
    void show(int32_t secondsLeft);

    Ref<Label> _timeText;
    Ref<Image> _image;
    Ref<MonoStateMachine> _imageState;
    BoosterClock _clock;
};

// A banner with the booster's picture and the time that is left of it.
class SharedEventBoosterPromotion : public Component {
    REGISTERED_CLASS
public:
    static SharedEventBoosterPromotion* Make();
    SharedEventBoosterPromotion* make() { return this; }

private:
    void onStarted() override;
    void onDestroyed() override { _clock.dispose(); }

    Ref<Label> _timeText;
    Ref<Image> _image;
    BoosterClock _clock;
};

// A seasonal banner that lies among the screen's own things, wherever it was made.
class SharedSweetTreatsPromotion : public Component {
    REGISTERED_CLASS
public:
    static SharedSweetTreatsPromotion* Make();
    SharedSweetTreatsPromotion* make() { return this; }

private:
    void onStarted() override;
};
