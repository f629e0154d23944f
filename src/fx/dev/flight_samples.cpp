/*
 * Shows flights of copies and trails of sparks by calling the game's own effects with numbers held
 * in registered fields. Each component plays one effect 0.3 seconds after its start, and its
 * registered methods replay that one or play the others. The numbers are read anew at each call,
 * so a changed one shows from the next flight on. Effects that need a template first see to it
 * that a "prefabs" table exists.
 */
#include "data/types/type_select.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/flight/reward_flight.hpp"
#include "fx/flight/shared_a_to_b.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/trails/particle_trail.hpp"

// Start the flights for the panels of the developer menu, whose knobs set their numbers.

namespace {
// Without a server there is no table of templates.
void needTemplate(const char* path) {
    // A table that is already there stays as it is; otherwise one is made with a single row, in
    // which key and path are the same text.
    if (TypeSelect::Exists("prefabs")) return;
    TypeSelect::Singleton().register_("prefabs",
                                      TypeTable::make("prefabs", Map{{"1", Map{{"key", path}, {"path", path}}}}));
}

// Coins and power-ups fly from a button to their counters.
class RewardSamples : public Component {
    REGISTERED_CLASS
    void onStarted() override {
        afterSeconds(0.3, [this] { collect(); });
    }
    void collect() {
        // With the numbers below, a full run brings 20 * 50 = 1000 tokens and 5 * 1 = 5 power-ups.
        pay("icons/token", "sample_tokens", _tokens.get(), tokens, 50);
        pay("icons/power-up", "sample_powers", _powers.get(), powers, 1);
    }
    void pay(const char* art, const char* receiver, PolishingTextTween* counter, int copies, int each) {
        // The new value is worked out from what the counter had before the flight, not added up
        // from landing to landing: from 200, with 50 for each, landed = 3 sets 350. The Ref is
        // tested at each landing, since the flight goes on after pay() has returned.
        auto roll = [counter = Ref(counter), each, before = counter ? counter->value() : 0](int landed) {
            if (counter) counter->setValue(before + landed * each);
        };
        RewardFlight{.art = art,
                     .from = _from.get(),
                     .receiver = receiver,
                     .copies = copies,
                     .duration = seconds,
                     .interval = apart,
                     .spread = spread,
                     .onLanding = roll}
            .start();
    }

    Ref<Object> _from;
    Ref<PolishingTextTween> _tokens, _powers;
    int tokens = 20, powers = 5;
    float seconds = 0.45f, apart = 0.06f, spread = 70;
};
// FieldKnob looks a number up by the names registered here, so a field left out of this list
// cannot be turned by a knob.
const ClassInfo RewardSamples::info("RewardSamples", &Component::info, makes<RewardSamples>(),
                                    {field("_from", &RewardSamples::_from), field("_tokens", &RewardSamples::_tokens),
                                     field("_powers", &RewardSamples::_powers), field("tokens", &RewardSamples::tokens),
                                     field("powers", &RewardSamples::powers), field("seconds", &RewardSamples::seconds),
                                     field("apart", &RewardSamples::apart), field("spread", &RewardSamples::spread)},
                                    {method("collect", &RewardSamples::collect)});

// All other ways in which copies get to their counter.
class BurstSamples : public Component {
    // flight() gathers the fields into one description for all the motions. They differ in how
    // they are called: fly() takes functions that match Fly, burst() takes motions that go through
    // ABAnimation::Burst, and the remaining methods make their own call.
    REGISTERED_CLASS
    using Fly = Sequence& (*)(Sequence&, const FlyingArt&, const ABAnimation::Flight&);

    void onStarted() override {
        afterSeconds(0.3, [this] { arc(); });
    }
    ABAnimation::Flight flight() const {
        // Holds its own copy of the Ref instead of this, so it does not need the component when
        // onFirst is called.
        auto greet = [to = _to] {
            if (to) to->pulseIcon();
        };
        return {.from = _from.get(),
                .to = _to ? _to->receiverTransform() : nullptr,
                .amount = copies,
                .duration = seconds,
                .interval = apart,
                .radius = radius,
                .onFirst = greet};
    }
    // Only functions with exactly the signature of Fly fit here. together() has one more argument
    // to pass and hover() has to keep the result, which is why both do without it.
    void fly(Fly how) {
        Sequence sequence;
        how(sequence, art, flight());
    }
    void burst(ABAnimation::CopyMotion motion) {
        Sequence sequence;
        ABAnimation::Burst(sequence, motion, art, flight());
    }

    void arc() { fly(ABAnimation::BurstArc); }
    void middle() { fly(ABAnimation::CenterBurstArc); }
    void together() {
        Sequence sequence;
        ABAnimation::BurstArcImmediate(sequence, art, flight(), 1);
    }
    void hover() {
        Sequence sequence;
        auto floating = ABAnimation::BurstArcFloat(sequence, art, flight());
        // floating is copied into the lambda, as the local one is gone when hover() returns, and
        // mutable lets the call change that copy. The three seconds do not follow the seconds
        // field.
        afterSeconds(3, [floating]() mutable { floating.triggerFinalAnimation(); });
    }
    void suck() { burst(ABAnimation::Anim_BurstSuck); }
    void fade() { burst(ABAnimation::Anim_BurstFade); }
    void lift() { burst(ABAnimation::Anim_LiftMovePlace); }
    void spin() { burst(ABAnimation::Anim_PopFly3D); }
    void shared() {
        // The table has to be there before Make is called. Of the flight only amount, onFirst, to
        // and duration are passed on, so _from, apart and radius change nothing here.
        needTemplate("shared/sharedCurrencyAtoB");
        ABAnimation::Flight how = flight();
        SharedAtoB::Make(art, how.amount, how.onFirst, how.to, how.duration);
    }

    static constexpr const char* art = "icons/token";
    Ref<Object> _from;
    Ref<AtoBReceiverAnimator> _to;
    int copies = 8;
    float seconds = 0.8f, apart = 0.06f, radius = 85;
};
const ClassInfo BurstSamples::info("BurstSamples", &Component::info, makes<BurstSamples>(),
                                   {field("_from", &BurstSamples::_from), field("_to", &BurstSamples::_to),
                                    field("copies", &BurstSamples::copies), field("seconds", &BurstSamples::seconds),
                                    field("apart", &BurstSamples::apart), field("radius", &BurstSamples::radius)},
                                   {method("arc", &BurstSamples::arc), method("middle", &BurstSamples::middle),
                                    method("together", &BurstSamples::together), method("hover", &BurstSamples::hover),
                                    method("suck", &BurstSamples::suck), method("fade", &BurstSamples::fade),
                                    method("lift", &BurstSamples::lift), method("spin", &BurstSamples::spin),
                                    method("shared", &BurstSamples::shared)});

// Sparks from three places to one.
class TrailSamples : public Component {
    REGISTERED_CLASS
    using Start = AbstractParticleTrail::Start;

    void onStarted() override {
        afterSeconds(0.3, [this] { room(); });
    }
    // The common part of the three ways: make only turns a start and a colour into a trail, while
    // send() works out the starts and sets each trail going.
    template <class Make>
    void send(Make make) {
        const Colour colours[] = {Colour::hex(0xffd055), Colour::hex(0x2fd4c4), Colour::hex(0xff6b8a)};
        needTemplate("shared/SharedParticleTrail");
        // Without _end the loop does not run at all. The colours repeat after three, so a fourth
        // start has the first colour again, and a start for which make gives null is passed over.
        for (size_t i = 0; _end && i < _starts.size(); ++i)
            if (AbstractParticleTrail* trail =
                    make(Start(ScreenPosition(_starts[i].get()).position(), _end->parent()), colours[i % 3]))
                trail->animateTrail(seconds);
    }
    void room() {
        send([this](const Start& from, const Colour& colour) {
            return SharedParticleTrailBingoRoom::Make(from, _end.get(), colour, true);
        });
    }
    // The only way that hands _original on; room() and wave() leave it unused.
    void bow() {
        send([this](const Start& from, const Colour& colour) {
            return SharedParticleTrailBezier::Make(from, _end.get(), colour, {0, 1}, {0.5f, 1}, {}, _original.get());
        });
    }
    void wave() {
        send([this](const Start& from, const Colour& colour) {
            // aside stands at right angles to the way and has a fifth of its length. For a way of
            // (300, 0) it is (0, 60), which puts the two middle points at (99, 60) and (198, -60)
            // from the start: one on each side, so the path swings both ways.
            Vec2 way = ScreenPosition(_end.get()).position() - from.point, aside = Vec2{-way.y, way.x} * 0.2f;
            return SharedParticleTrailCustom::Make(
                from, _end.get(), colour, {from.point + way * 0.33f + aside, from.point + way * 0.66f - aside}, true);
        });
    }

    std::vector<Ref<Object>> _starts;
    Ref<Object> _end, _original;  // is copied for each trail; the usual spark when there is none
    float seconds = 0.7f;
};
const ClassInfo TrailSamples::info("TrailSamples", &Component::info, makes<TrailSamples>(),
                                   {field("_starts", &TrailSamples::_starts), field("_end", &TrailSamples::_end),
                                    field("_original", &TrailSamples::_original),
                                    field("seconds", &TrailSamples::seconds)},
                                   {method("room", &TrailSamples::room), method("bow", &TrailSamples::bow),
                                    method("wave", &TrailSamples::wave)});
}  // namespace
