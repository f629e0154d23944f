/*
 * Sends copies of an icon or object from one place to another and checks their landings, their
 * callbacks and what remains of them. The copies are children of the topmost layer, so its child
 * count tells how many are in the air. A flight is played through a Sequence, and the tests end it
 * in several ways: by letting it finish, killing it, destroying its owner or dropping the handle
 * of floating copies.
 */
#include "fx/flight/bursts.hpp"

#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "fx/flight/reward_flight.hpp"
#include "fx/flight/shared_a_to_b.hpp"
#include "tests/framework/ui_test.hpp"

class BurstsTest : public UiTest {
protected:
    BurstsTest() {
        from.setWorldPosition({300, 200});
        to.setWorldPosition({1500, 900});
    }
    static Object& layer() { return *CanvasManager::GetLayer(CanvasManager::Layer::TopMost); }
    // Notes where each copy lands.
    std::function<void(Object*)> land() {
        // The copy must still exist when it arrives, within half a unit of the goal. It is
        // destroyed here, and the tests then expect an empty layer.
        return [this](Object* copy) {
            ASSERT_TRUE(copy);
            EXPECT_LT(distance(copy->worldPosition(), {1500, 900}), 0.5f);
            tell("landed");
            copy->destroy();
        };
    }
    // The order of these two matters: to is made under the parent of from, so from must be
    // initialised first. Both exist before the constructor body places them.
    Object &from = Object::make("from", CanvasManager::GetLayer(CanvasManager::Layer::UI)),
           &to = Object::make("to", from.parent());
};

TEST_F(BurstsTest, EveryKindLandsOnItsPlace) {
    using namespace ABAnimation;
    // One description serves all the kinds; the lambdas below refer to it, so it has to outlive
    // them.
    Flight flight{
        .from = &from, .to = &to, .amount = 3, .duration = 1, .interval = 0.1, .onArrival = land(), .onFirst = [this] {
            tell("first");
        }};
    const std::pair<const char*, std::function<void(Sequence&)>> kinds[] = {
        {"suck", [&](Sequence& sequence) { Burst(sequence, Anim_BurstSuck, "icons/coin", flight); }},
        {"lift", [&](Sequence& sequence) { Burst(sequence, Anim_LiftMovePlace, &from, flight); }},
        {"pop", [&](Sequence& sequence) { Burst(sequence, Anim_PopFly3D, "icons/coin", flight); }},
        {"arc", [&](Sequence& sequence) { BurstArc(sequence, "icons/coin", flight); }},
        {"at once", [&](Sequence& sequence) { BurstArcImmediate(sequence, "icons/coin", flight, 1); }},
        {"centre", [&](Sequence& sequence) { CenterBurstArc(sequence, "icons/coin", flight); }},
    };
    for (auto& [name, start] : kinds) {
        SCOPED_TRACE(name);
        Sequence sequence;
        start(sequence);
        // Appended after the burst, so "end" may come only when the third copy has landed. "first"
        // comes once, ahead of the landings.
        sequence.call([this] { tell("end"); });
        seconds(4);
        EXPECT_EQ(take(), "first landed landed landed end ");
        EXPECT_EQ(layer().childCount(), 0);
    }
}

TEST_F(BurstsTest, FloatingCopiesWaitUntilTheyAreSentOn) {
    Sequence sequence;
    // Here arrival means reaching the floating place near the start, not the goal. The returned
    // handle is what later sends the copies on.
    auto floating = ABAnimation::BurstArcFloat(
        sequence, "icons/coin",
        {.from = &from, .to = &to, .amount = 2, .duration = 0.6, .onArrival = [this](Object*) { tell("floats"); }});
    seconds(3);
    EXPECT_EQ(take(), "floats floats ");
    ASSERT_EQ(layer().childCount(), 2);
    // The copies hover around the start, between 45 and 125 units away from it.
    EXPECT_NEAR(distance(layer().childAt(0)->worldPosition(), {300, 200}), 85, 40);
    floating.triggerFinalAnimation();
    // The last leg takes 0.6 s: at 0.4 s both copies are still flying, at 0.8 s they are gone.
    seconds(0.4);
    EXPECT_EQ(layer().childCount(), 2);
    seconds(0.4);
    EXPECT_EQ(layer().childCount(), 0);
}

TEST_F(BurstsTest, WhatIsInTheAirGoesWithTheFlight) {
    using namespace ABAnimation;
    Flight flight{.from = &from, .to = &to, .amount = 3, .duration = 1};
    FloatingAtoBSequence floating;
    const std::pair<const char*, std::function<void(Sequence&)>> kinds[] = {
        {"arc", [&](Sequence& sequence) { BurstArc(sequence, "icons/coin", flight); }},
        {"centre", [&](Sequence& sequence) { CenterBurstArc(sequence, "icons/coin", flight); }},
        {"one up", [&](Sequence& sequence) { oneUp(sequence, &from, nullptr, {}); }},
        {"reward",
         [&](Sequence& sequence) {
             sequence.append(RewardFlight{.art = "icons/coin", .from = &from, .receiver = "coins"}.start());
         }},
        {"floating", [&](Sequence& sequence) { floating = BurstArcFloat(sequence, "icons/coin", flight); }},
    };
    for (auto& [name, start] : kinds)
        for (bool killed : {false, true}) {
            SCOPED_TRACE(name);
            Object& owner = Object::make("dialog", from.parent());
            // The sequence belongs to the dialog, so destroying the dialog has to end it just as
            // kill() does.
            Sequence sequence(&owner);
            start(sequence);
            seconds(0.4);
            EXPECT_GT(layer().childCount(), 0);
            killed ? sequence.kill() : owner.destroy();
            // Empties the handle before the next round; for the kinds that do not float it is
            // empty already.
            floating = {};
            seconds(0.1);
            EXPECT_EQ(layer().childCount(), 0);
        }

    Sequence sequence;
    floating = BurstArcFloat(sequence, "icons/coin", flight);
    seconds(3);
    EXPECT_EQ(layer().childCount(), 3);
    // The sequence is neither killed nor owned by an object here, so dropping the handle alone
    // must remove the three waiting copies.
    floating = {};
    seconds(0.1);
    EXPECT_EQ(layer().childCount(), 0) << "nobody is left to send them on";
}

TEST_F(BurstsTest, ASharedFlightTellsItsEndEvenWhenItIsCutShort) {
    prefab("shared/sharedCurrencyAtoB",
           R"({"name": "popup", "CanvasGroup": {}, "SharedAtoB": {"_group": "popup", "_image": "icon"},
        "children": [{"name": "icon", "Image": {}}]})");
    auto show = [&](int amount) { return SharedAtoB::Make("icons/coin", amount, [this] { tell("done"); }, &to, 0.5); };
    ASSERT_TRUE(show(25));
    seconds(2.6);
    EXPECT_EQ(layer().childCount(), 11) << "ten copies at most, and itself";
    seconds(2);
    EXPECT_EQ(take(), "done ");
    EXPECT_EQ(layer().childCount(), 0);

    // Cut off before its first frame, the flight still reports its end, and the long wait shows
    // that it does so only once.
    show(3)->object().destroy();
    seconds(4);
    EXPECT_EQ(take(), "done ");
}
