/*
 * Fills gallery panels with running examples and lets them be started again through a registered
 * method called run. The first two parts build one item for each member of an enum, so a new
 * member shows up without a change here. The third builds no items: it looks up the counters, bars
 * and texts below its own object and sets them going.
 */
#include "data/types/type_select.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "framework/dev/gallery/gallery.hpp"
#include "fx/bars/polishing_image_fill.hpp"
#include "fx/bars/polishing_leveling_bar.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/loops/quick_animation.hpp"
#include "fx/text/polishing_text_loop.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/tween/named_eases.hpp"
#include "fx/tween/overlays.hpp"

// Start eases, loops, counters and bars for the panels of the developer menu, whose knobs set their numbers.

namespace {
// A bar for each of the game's eases, along which a dot runs.
class EaseSamples : public GalleryPart {
    // Keeps each dot with its ease, so that run can repeat the race without building the items
    // again.
    REGISTERED_CLASS
    void fill() override {
        for (auto& [name, value] : EnumInfo::of<AnimationEase>()->members())
            _dots.emplace_back(addItem(name).child("track/dot"), static_cast<AnimationEase>(value));
        afterSeconds(0.3, [this] { run(); });
    }
    void run() {
        for (auto& [dot, ease] : _dots) {
            if (!dot) continue;
            // A run may come while the last one is still moving; its tweens are ended first, or
            // two would pull at the same dot.
            Tweens::current().kill(dot.get());
            // The dot stops with its far side at the end of the track: a track of 300 and a dot of
            // 20 give 280.
            float end = dot->parent()->width() - dot->width();
            dot->setAnchoredPosition({0, dot->anchoredPosition().y});
            tween::moveXTo(dot, end, seconds).ease(AnimationCurveLibrary::GetCurve(ease));
        }
    }
    std::vector<std::pair<Ref<Object>, AnimationEase>> _dots;
    float seconds = 1;
};
const ClassInfo EaseSamples::info("EaseSamples", &GalleryPart::info, makes<EaseSamples>(),
                                  {field("seconds", &EaseSamples::seconds)}, {method("run", &EaseSamples::run)});

// An icon for each small motion without end.
class LoopSamples : public GalleryPart {
    REGISTERED_CLASS
    void fill() override {
        // This also serves as run, so the old items go first; otherwise each call would add a
        // second set. The new ones take the present seconds and rest.
        object().destroyChildren();
        for (auto& [name, value] : EnumInfo::of<QuickAnimation::AnimType>()->members())
            QuickAnimation::make(static_cast<QuickAnimation::AnimType>(value), *addItem(name).child("icon"), seconds,
                                 rest);
    }
    float seconds = 0.6f, rest = 0.5f;
};
const ClassInfo LoopSamples::info("LoopSamples", &GalleryPart::info, makes<LoopSamples>(),
                                  {field("seconds", &LoopSamples::seconds), field("rest", &LoopSamples::rest)},
                                  {method("run", &LoopSamples::fill)});

// Counters and bars, the greeting of a counter's icon, a flash, and texts that take turns.
class CounterSamples : public Component {
    // Its numbers are fields, read anew at each run, so a changed value counts from the next run
    // on.
    REGISTERED_CLASS
    void onCreated() override {
        // The table is registered once; a later sample finds it and leaves it alone.
        if (TypeSelect::Exists("sample_levels")) return;
        Map levels;
        // Each level needs 100 more points than the one before: the starts are 0, 100, 300, 600,
        // 1000 and 1500. The step uses the old level and then raises it, so level 2 starts at 0 +
        // 100 * 1.
        for (int64_t level = 1, start = 0; level <= 6; start += 100 * level++)
            levels.set(std::to_string(level), Map{{"points", start}});
        TypeSelect::Singleton().register_("sample_levels", TypeTable::make("sample_levels", levels));
    }
    void onStarted() override {
        afterSeconds(0.3, [this] { run(); });
    }
    void run() {
        // Counters go on from the value they have, so each run adds to them, while the bars and
        // rings below are sent to the same goal every time.
        for (auto* counter : object().getAllBelow<PolishingTextTween>())
            counter->setValue(counter->value() + more, seconds, {});
        for (auto* receiver : object().getAllBelow<AtoBReceiverAnimator>()) receiver->pulseIcon(pulses * 0.2, 0.2);
        for (auto* loop : object().getAllBelow<PolishingTextLoop>()) loop->loopText();
        for (auto* bar : object().getAllBelow<PolishingLevelingBar>()) bar->tweenTo(points);
        for (auto* ring : object().getAllBelow<PolishingImageFill>()) ring->setValue(share);
        if (_flash) TweenSequenceExtensions::DOFlashWhite(_flash.get(), seconds);
    }

    Ref<Image> _flash;
    int more = 12450, pulses = 5, points = 300;
    float seconds = 0.8f, share = 0.8f;
};
const ClassInfo CounterSamples::info("CounterSamples", &Component::info, makes<CounterSamples>(),
                                     {field("_flash", &CounterSamples::_flash), field("more", &CounterSamples::more),
                                      field("pulses", &CounterSamples::pulses),
                                      field("points", &CounterSamples::points),
                                      field("seconds", &CounterSamples::seconds),
                                      field("share", &CounterSamples::share)},
                                     {method("run", &CounterSamples::run)});
}  // namespace
