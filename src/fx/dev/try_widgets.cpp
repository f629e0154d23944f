/*
 * Pages for eases, endless loops, counters and bars. TryEases and TryLoops copy _item once for
 * each member of an enum, so a new member gets its row with no change here. TryCounters and
 * TryBars drive widgets that already stand on the stage and pass over those they do not find. A
 * moved slider takes effect at the next play().
 */
#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/text/label.hpp"
#include "fx/bars/polishing_image_fill.hpp"
#include "fx/bars/polishing_leveling_bar.hpp"
#include "fx/dev/tryout.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/loops/animation_mediator.hpp"
#include "fx/loops/quick_animation.hpp"
#include "fx/text/polishing_text_loop.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/tween/named_eases.hpp"
#include "fx/tween/overlays.hpp"

namespace {
// A bar whose button runs along each of the game's eases.
class TryEases : public Tryout {
    REGISTERED_CLASS
    std::vector<Parameter> parameters() const override { return {{"Seconds", 1, 0.2f, 4}}; }
    void onStarted() override {
        // The base plans the first play() for 0.3 seconds later, by which time the rows below are
        // made and _dots is filled.
        Tryout::onStarted();
        auto item = _item.get();
        for (auto& [name, value] : EnumInfo::of<AnimationEase>()->members()) {
            Object& made = item->copy(stage("list"));
            made.child("title")->get<Label>()->setText(Text(name));
            // Each dot is kept with its ease, so that play() need not search the rows again. _item
            // must have a child at "track/dot" and a "title" with a Label.
            _dots.emplace_back(made.child("track/dot"), static_cast<AnimationEase>(value));
        }
    }
    void play() override {
        for (auto& [dot, ease] : _dots) {
            if (!dot) continue;
            // Stops a run still under way, so that playing again does not leave two tweens moving
            // the same dot.
            Tweens::current().kill(dot.get());
            // The dot's own width is taken off the way: on a track of 300 a dot of 20 goes to 280.
            float end = dot->parent()->width() - dot->width();
            // Only x goes back to 0; y stays as it was.
            dot->setAnchoredPosition({0, dot->anchoredPosition().y});
            tween::moveXTo(dot, end, number("Seconds")).ease(AnimationCurveLibrary::GetCurve(ease));
        }
    }
    TemplateRef _item;
    std::vector<std::pair<Ref<Object>, AnimationEase>> _dots;
};
const ClassInfo TryEases::info("TryEases", &Tryout::info, makes<TryEases>(), {field("_item", &TryEases::_item)});

// An icon for each small motion without end.
class TryLoops : public Tryout {
    REGISTERED_CLASS
    std::vector<Parameter> parameters() const override { return {{"Seconds", 0.6f, 0.1f, 3}, {"Rest", 0.5f, 0, 2}}; }
    void play() override {
        Object* list = stage("list");
        if (!list) return;
        // The motions have no end, so the old icons have to go before new ones are made with the
        // present numbers; otherwise each play would add another full set.
        list->destroyChildren();
        for (auto& [name, value] : EnumInfo::of<QuickAnimation::AnimType>()->members()) {
            Object& made = _item.get()->copy(list);
            made.child("title")->get<Label>()->setText(Text(name));
            QuickAnimation::make(static_cast<QuickAnimation::AnimType>(value), *made.child("icon"), number("Seconds"),
                                 number("Rest"));
        }
    }
    TemplateRef _item;
};
const ClassInfo TryLoops::info("TryLoops", &Tryout::info, makes<TryLoops>(), {field("_item", &TryLoops::_item)});

// Counters, the greeting of a counter's icon, flashes, and texts that take turns.
class TryCounters : public Tryout {
    REGISTERED_CLASS
    std::vector<Parameter> parameters() const override {
        return {{"Add", 12450, 1, 50000, true}, {"Seconds", 0.8f, 0.1f, 4}, {"Pulses", 5, 1, 10, true}};
    }
    void play() override {
        // Both counters get the same amount on top of what they have, so playing again goes on
        // upwards.
        for (const char* name : {"tokens", "powers"})
            if (auto* counter = on<PolishingTextTween>(name))
                counter->setValue(counter->value() + number("Add"), number("Seconds"), {});
        // The first number grows by 0.2 with each pulse, which is also the second number: 5 pulses
        // give 1.0.
        if (auto* receiver = on<AtoBReceiverAnimator>("tokens")) receiver->pulseIcon(number("Pulses") * 0.2, 0.2);
        if (auto* image = on<Image>("flash")) TweenSequenceExtensions::DOFlashWhite(image, number("Seconds"));
        if (auto* loop = on<PolishingTextLoop>("hints")) loop->loopText();
    }
};
const ClassInfo TryCounters::info("TryCounters", &Tryout::info, makes<TryCounters>());

class TryBars : public Tryout {
    REGISTERED_CLASS
    std::vector<Parameter> parameters() const override {
        return {{"Points", 300, 0, 1500, true}, {"Fill", 0.8f, 0, 1}};
    }
    void onStarted() override {
        // The table outlives the page, so it is made only if an earlier visit has not done so, and
        // before the base plans the first play().
        if (!TypeSelect::Exists("try_levels")) {
            Map levels;
            // The step grows by 100 from level to level, so the six rows hold 0, 100, 300, 600,
            // 1000 and 1500 points. The last is also the most that the Points slider allows; raise
            // both together.
            for (int64_t level = 1, points = 0; level <= 6; points += 100 * level++)
                levels.set(std::to_string(level), Map{{"points", points}});
            TypeSelect::Singleton().register_("try_levels", TypeTable::make("try_levels", levels));
        }
        Tryout::onStarted();
    }
    void play() override {
        if (auto* bar = on<PolishingLevelingBar>("level")) bar->tweenTo(choice("Points"));
        if (auto* fill = on<PolishingImageFill>("ring")) fill->setValue(static_cast<float>(number("Fill")));
    }
};
const ClassInfo TryBars::info("TryBars", &Tryout::info, makes<TryBars>());
}  // namespace
