/*
 * Plays motions, calls and waits as steps on one time line. arrange gives them their times, begin
 * sorts them by start, and show turns a time into a round and a place within it, then runs the
 * steps between the last place and the new one. _local and _round remember where that was. Steps
 * can end or move the sequence themselves, so run reports this and show stops.
 */
#include "engine/motion/kinds/sequence_motion.hpp"

#include "base/log/log.hpp"

namespace {
// More rounds than this in one update are left out.
constexpr int64_t mostRounds = 100;
}  // namespace

void SequenceMotion::add(Place place, double at, std::shared_ptr<Motion> motion) {
    if (!motion) return;
    if (motion->ended() || motion->nested || motion.get() == this)
        return Log::warning("A tween that has ended or belongs to a sequence cannot be put into another one");
    // A motion that has already run goes back to its start, as the sequence counts its time from
    // 0.
    if (motion->begun()) motion->rewind();
    motion->play();
    motion->nested = true;
    add(Step{.place = place, .at = at, .motion = std::move(motion), .call = {}});
}
void SequenceMotion::add(Place place, double at, Action call) {
    if (call) add(Step{.place = place, .at = at, .motion = {}, .call = std::move(call)});
}
void SequenceMotion::add(Place place, double at, double wait) {
    add(Step{.place = place, .at = at, .motion = {}, .call = {}, .wait = std::max(0.0, wait)});
}

void SequenceMotion::add(Step step) {
    if (ended()) return Log::warning("A step was added to a sequence that has ended");
    // Breaks ties when sorting. Prepended steps count downwards, so the latest comes first: after
    // a step with 1, two prepended ones get -2 and -3.
    step.order = step.place == Place::Prepend ? -++_count : ++_count;
    if (!begun()) {
        _arranged = false;
        _steps.push_back(std::move(step));
        return;
    }
    // It is running: what would lie behind it comes next.
    if (step.place == Place::Prepend) step.place = Place::Insert;
    place(step);
    // run skips steps that end at or before the current place, so this one is moved just ahead of
    // it. At 2 seconds, a step inserted at 0.5 starts just after 2.
    double late = std::max(0.0, _local + 3 * tiny - step.start);
    step.start += late;
    step.end += late;
    _length = std::max(_length, step.end);
    // The steps are sorted by now and must stay so. A step's own call may add here while run walks
    // the list, which insertion does not disturb.
    auto next = std::find_if(_steps.begin(), _steps.end(), [&](Step& other) { return other.start > step.start; });
    _steps.insert(next, std::move(step));
}

void SequenceMotion::place(Step& step) {
    double wait = step.wait, lead = 0;
    if (step.motion) {
        if (step.motion->endless()) {
            Log::warning("A tween without end inside a sequence runs one round");
            // Otherwise the sequence's length would be infinite.
            step.motion->loops = 1;
        }
        lead = step.motion->delay;
        // A delay of 0.5 and a length of 2 at speed 2 start the step 0.5 later and let it last 1
        // second.
        wait = step.motion->whole() / (step.motion->speed > 0 ? step.motion->speed : 1);
    }
    // Join goes by the start of the step placed before it, delay included, not by its end.
    double at = step.place == Place::Append   ? _length
                : step.place == Place::Join   ? _last
                : step.place == Place::Insert ? std::max(0.0, step.at)
                                              : 0;
    step.start = _last = at + lead;
    step.end = step.start + wait;
}

void SequenceMotion::arrange() {
    _arranged = true;
    _length = _last = 0;
    for (auto step = _steps.begin(); step != _steps.end(); ++step) {
        place(*step);
        if (step->place == Place::Prepend) {
            // Everything placed so far moves back: a step at 0 to 2 with a wait of 1 before it
            // becomes 1 to 3.
            for (auto before = _steps.begin(); before != step; ++before) {
                before->start += step->end;
                before->end += step->end;
            }
            _length += step->end;
        }
        _length = std::max(_length, step->end);
    }
}

double SequenceMotion::cycle() {
    if (!_arranged) arrange();
    return _length;
}

void SequenceMotion::begin() {
    // Done again because delay, speed or loops of the motions may have changed since. It must come
    // before the sort, as Append and Join depend on the order of adding.
    arrange();
    _steps.sort(
        [](const Step& a, const Step& b) { return a.start != b.start ? a.start < b.start : a.order < b.order; });
}

int64_t SequenceMotion::roundAt(double time) {
    if (_length <= 0) return 0;
    auto round = static_cast<int64_t>((time + tiny) / _length);
    // The exact end belongs to the last round: 3 loops of 1 second at time 3 give round 2, not 3.
    return loops < 0 ? round : std::min<int64_t>(round, std::max(1, loops) - 1);
}

double SequenceMotion::localTime(int64_t round, double inRound) {
    if (_length <= 0) return 0;
    double share = std::clamp(inRound / _length, 0.0, 1.0);
    if (loop == Loop::Yoyo && round % 2 != 0) share = 1 - share;
    // The ends skip the easing, so a round reaches them exactly. In a Yoyo of length 4, one second
    // into round 1 is a share of 0.75, or 3 seconds with a linear easing.
    return share == 0 || share == 1 ? share * _length : std::clamp(easing(share), 0.0, 1.0) * _length;
}

void SequenceMotion::show(double time, Pass pass) {
    int64_t round = roundAt(time);
    if (round - _round > mostRounds) _round = round - 1;
    while (_round < round) {
        if (!run(localTime(_round, _length), pass.silent)) return;
        enterRound(_round + 1);
    }
    while (_round > round) {
        if (!run(localTime(_round, 0), pass.silent)) return;
        --_round;
        // The round before is entered at its end, so it jumps there silently. In a Yoyo the place
        // is already right.
        if (loop != Loop::Yoyo) run(_length, true);
    }
    run(localTime(round, time - static_cast<double>(round) * _length), pass.silent);
}

void SequenceMotion::enterRound(int64_t round) {
    _round = round;
    if (loop == Loop::Yoyo) return;  // it only turns round
    if (loop == Loop::Restart)
        showStart();
    else
        shift();
    // showStart and shift set it to 0.
    _round = round;
}

// Runs what lies between here and there. False when one of the steps ended or moved this sequence.
bool SequenceMotion::run(double to, bool silent) {
    // Stored before any step runs, so a changed _local afterwards shows that a step moved the
    // sequence.
    double from = std::exchange(_local, to);
    if (to >= from) {
        for (Step& step : _steps) {
            if (step.start > to + tiny) break;
            if (step.end <= from + tiny) continue;
            runStep(step, from, to, silent);
            if (ended() || _local != to) return false;
        }
    } else {
        for (auto step = _steps.rbegin(); step != _steps.rend(); ++step) {
            if (step->start >= from - tiny || step->end < to - tiny) continue;
            runStep(*step, from, to, silent);
            if (ended() || _local != to) return false;
        }
    }
    return true;
}

void SequenceMotion::runStep(Step& step, double from, double to, bool silent) {
    if (step.motion) {
        double pace = step.motion->speed > 0 ? step.motion->speed : 1;
        // Past its end a motion gets its full length, so a long leap still completes it.
        double inside = to >= step.end - tiny ? step.motion->whole() : (to - step.start) * pace;
        step.motion->moveTo(inside, {.back = to < from, .silent = silent});
    } else if (step.call && !silent) {
        // A call also runs when time passes it backwards.
        guard("sequence step", step.call);
    }
}

void SequenceMotion::showStart() {
    // In reverse, so where two steps move the same property, the start of the earlier one remains.
    for (auto step = _steps.rbegin(); step != _steps.rend(); ++step)
        if (step->motion && !step->motion->ended() && !step->motion->targetGone()) step->motion->toStart();
    // Lies before the whole line, so calls at 0, which have no length, are not taken for done.
    _local = -1;
    _round = 0;
}

void SequenceMotion::shift() {
    for (Step& step : _steps)
        if (step.motion) step.motion->goOn();
    _local = -1;
    _round = 0;
}

void SequenceMotion::release() {
    // Marks the sequence as ended first, so no step can be added while the others are let go.
    Motion::release();
    for (Step& step : _steps)
        if (step.motion) step.motion->release();
    _steps.clear();
}
