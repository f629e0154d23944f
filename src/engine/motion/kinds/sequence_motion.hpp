#pragma once

#include "engine/motion/kinds/motion.hpp"

// A time line that drives other motions and calls. Where its steps lie is worked out when it begins, so that whatever
// was put in may still grow until then; what is added later is placed at once.
class SequenceMotion final : public Motion {
public:
    enum class Place { Append, Join, Insert, Prepend };

    SequenceMotion() { easing = Ease::Linear; }

    void add(Place place, double at, std::shared_ptr<Motion> motion);
    void add(Place place, double at, Action call);
    void add(Place place, double at, double wait);

    double cycle() override;
    void release() override;

protected:
    void begin() override;
    void show(double time, Pass pass) override;
    void showStart() override;
    void shift() override;

private:
    struct Step {
        Place place;
        double at;  // as it was asked for
        std::shared_ptr<Motion> motion;
        Action call;
        double wait = 0;
        int order = 0;  // among steps that start together
        double start = 0, end = 0;
    };
    void add(Step step);
    void place(Step& step);
    void arrange();
    int64_t roundAt(double time);
    void enterRound(int64_t round);
    double localTime(int64_t round, double inRound);
    bool run(double to, bool silent);
    void runStep(Step& step, double from, double to, bool silent);

    std::list<Step> _steps;
    double _length = 0, _last = 0;
    double _local = -1;  // where in the round it is; below 0: nothing has run
    int64_t _round = 0;
    int _count = 0;
    bool _arranged = false;
};
