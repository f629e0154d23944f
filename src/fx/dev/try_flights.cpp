/*
 * Pages for trying out rewards that fly to counters, bursts of copies, and trails. Each page lists
 * its sliders in parameters() and reads them by name in play(), so both must use the same words:
 * number() and choice() give 0 for a name that is not listed. Counters and end points are looked
 * up on the stage by path, and where one is missing its flight is not started.
 */
#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/tweens.hpp"
#include "fx/dev/tryout.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/flight/reward_flight.hpp"
#include "fx/flight/shared_a_to_b.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/trails/particle_trail.hpp"

namespace {
// Without a server there is no table of templates.
void needTemplates(std::initializer_list<const char*> paths) {
    // Checked first, so that a table already in place is not replaced.
    if (TypeSelect::Exists("prefabs")) return;
    Map rows;
    // The rows are numbered from "1" in the order of the paths, since the size is taken before the
    // new row is in.
    for (const char* path : paths) rows.set(std::to_string(rows.size() + 1), Map{{"key", path}, {"path", path}});
    TypeSelect::Singleton().register_("prefabs", TypeTable::make("prefabs", rows));
}

// Coins and power-ups fly from a button to their counters.
class TryRewards : public Tryout {
    REGISTERED_CLASS
    std::vector<Parameter> parameters() const override {
        // In order: name, starting value, least, most, and whether the number is rounded to a
        // whole one.
        return {{"Tokens", 20, 1, 40, true},
                {"Power-ups", 5, 0, 20, true},
                {"Seconds", 0.45f, 0.1f, 2},
                {"Apart", 0.06f, 0, 0.3f},
                {"Spread", 70, 0, 200}};
    }
    void play() override {
        pay("icons/token", "tokens", choice("Tokens"), 50);
        pay("icons/power-up", "powers", choice("Power-ups"), 1);
    }
    void pay(const char* art, const char* counter, int copies, int each) {
        // counter serves twice: as the path of the label on the stage and, after "try_", as the
        // name of the receiver. "tokens" thus goes with "try_tokens", and the two have to be
        // renamed together.
        auto* label = on<PolishingTextTween>(counter);
        if (!label) return;
        RewardFlight{.art = art,
                     .from = stage("collect"),
                     .receiver = std::string("try_") + counter,
                     .copies = copies,
                     .duration = number("Seconds"),
                     .interval = number("Apart"),
                     .spread = static_cast<float>(number("Spread")),
                     .onLanding =
                         [label = Ref(label), each, before = label->value()](int landed) {
                             // Counts from the value at the start of the flight: with 1000 before
                             // and 50 for each, landed = 4 sets 1200.
                             if (label) label->setValue(before + landed * each);
                         }}
            .start();
    }
};
const ClassInfo TryRewards::info("TryRewards", &Tryout::info, makes<TryRewards>());

// All other ways in which copies get to their counter.
class TryBursts : public Tryout {
    REGISTERED_CLASS
    std::vector<Parameter> parameters() const override {
        // The names stand in the order of the cases in play(); the last one, Shared, is 8 and
        // falls to default. A new kind needs a name, a case and a higher most, because Tryout uses
        // the number as an index into the names.
        return {{"Kind",
                 0,
                 0,
                 8,
                 true,
                 {"BurstArc", "At once", "From the middle", "Floating", "Burst, suck", "Burst, fade", "Burst, lift",
                  "Burst, spin", "Shared"}},
                {"Copies", 8, 1, 30, true},
                {"Seconds", 0.8f, 0.2f, 3},
                {"Apart", 0.06f, 0, 0.3f},
                {"Radius", 85, 0, 300}};
    }
    void play() override {
        using namespace ABAnimation;
        needTemplates({"shared/sharedCurrencyAtoB"});
        auto* counter = on<AtoBReceiverAnimator>("tokens");
        if (!counter) return;
        Flight flight{.from = stage("collect"),
                      .to = counter->receiverTransform(),
                      .amount = choice("Copies"),
                      .duration = number("Seconds"),
                      .interval = number("Apart"),
                      .radius = static_cast<float>(number("Radius")),
                      .onFirst = whileAlive(counter, [counter] { counter->pulseIcon(); })};
        const FlyingArt art = "icons/token";
        Sequence sequence;
        switch (choice("Kind")) {
            case 0:
                BurstArc(sequence, art, flight);
                break;
            case 1:
                BurstArcImmediate(sequence, art, flight, 1);
                break;
            case 2:
                CenterBurstArc(sequence, art, flight);
                break;
            case 3: {
                auto floating = BurstArcFloat(sequence, art, flight);
                // The last part is set off three seconds after play(), whatever Seconds says.
                // floating is copied into the lambda because the local one ends with this case.
                afterSeconds(3, [floating]() mutable { floating.triggerFinalAnimation(); });
                break;
            }
            case 4:
                Burst(sequence, Anim_BurstSuck, art, flight);
                break;
            case 5:
                Burst(sequence, Anim_BurstFade, art, flight);
                break;
            case 6:
                Burst(sequence, Anim_LiftMovePlace, art, flight);
                break;
            case 7:
                Burst(sequence, Anim_PopFly3D, art, flight);
                break;
            default:
                // Takes neither the starting object nor interval and radius, so the sliders Apart
                // and Radius change nothing for this kind.
                SharedAtoB::Make("icons/token", flight.amount, flight.onFirst, flight.to, flight.duration);
        }
    }
};
const ClassInfo TryBursts::info("TryBursts", &Tryout::info, makes<TryBursts>());

class TryTrails : public Tryout {
    REGISTERED_CLASS
    std::vector<Parameter> parameters() const override {
        // Way picks the branch in make(). Bend is a switch, 0 or 1, and counts only for Room.
        return {{"Way", 0, 0, 2, true, {"Room", "Bow", "Wave"}}, {"Seconds", 0.7f, 0.2f, 3}, {"Bend", 1, 0, 1, true}};
    }
    void play() override {
        const Colour colours[] = {Colour::hex(0xffd055), Colour::hex(0x2fd4c4), Colour::hex(0xff6b8a)};
        Object* end = stage("end");
        needTemplates({"shared/SharedParticleTrail"});
        // One start for each colour; the children on the stage are named from "start1" to
        // "start3".
        for (int i = 0; i < 3; ++i) {
            Object* start = stage("start" + std::to_string(i + 1));
            // Looked at once per trail, so without "start2" the first trail still flies, but the
            // third is not tried.
            if (!start || !end) return;
            AbstractParticleTrail::Start from{ScreenPosition(start).position(), end->parent()};
            // make() may give null, and then this start has no trail.
            if (AbstractParticleTrail* trail = make(from, end, colours[i])) trail->animateTrail(number("Seconds"));
        }
    }
    AbstractParticleTrail* make(const AbstractParticleTrail::Start& from, Object* end, const Colour& colour) const {
        if (choice("Way") == 1) return SharedParticleTrailBezier::Make(from, end, colour, {0, 1}, {0.5f, 1});
        if (choice("Way") == 0) return SharedParticleTrailBingoRoom::Make(from, end, colour, choice("Bend") == 1);
        // Only Wave gets this far. aside is at right angles to the way and a fifth as long: a way
        // of (0, 200) gives (-40, 0), so the middle points lie at (-40, 66) and (40, 132) from the
        // start, on opposite sides of the straight line.
        Vec2 to = ScreenPosition(end).position(), way = to - from.point, aside = Vec2{-way.y, way.x} * 0.2f;
        return SharedParticleTrailCustom::Make(
            from, end, colour, {from.point + way * 0.33f + aside, from.point + way * 0.66f - aside}, true);
    }
};
const ClassInfo TryTrails::info("TryTrails", &Tryout::info, makes<TryTrails>());
}  // namespace
