#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
class TweenTest : public testing::Test {
protected:
    void step(double seconds, int times = 1) {
        while (times-- > 0) Tweens::current().update(seconds);
    }
    Action note(const char* text) {
        return [this, text] { notes.push_back(text); };
    }
    std::vector<std::string> take() { return std::exchange(notes, {}); }
    float x() const { return object.anchoredPosition().x; }

    World world;
    World::Enter entered{world};
    Object& object = Object::make("badge");
    std::vector<std::string> notes;
};

Tween slide(Object& object, float to, double seconds) {
    return tween::moveXTo(object, to, seconds).ease(Ease::Linear);
}
}  // namespace

TEST_F(TweenTest, ShowsTheRightValueAtEveryTime) {
    struct Case {
        const char* what;
        std::function<Tween(Object&)> make;
        std::vector<float> x;  // at 0.5 s, 1 s, …; it starts at 10
    };
    const Case cases[] = {
        {"plain", [](Object& o) { return slide(o, 20, 1); }, {15, 20, 20}},
        {"delayed", [](Object& o) { return slide(o, 20, 1).delay(0.5); }, {10, 15, 20}},
        {"relative", [](Object& o) { return slide(o, 20, 1).relative(); }, {20, 30, 30}},
        {"from", [](Object& o) { return slide(o, 20, 1).from(); }, {15, 10, 10}},
        {"from, relative", [](Object& o) { return slide(o, 20, 1).relative().from(); }, {20, 10, 10}},
        {"from a value", [](Object& o) { return slide(o, 20, 1).from(0.f); }, {10, 20}},
        {"restart", [](Object& o) { return slide(o, 20, 1).loops(2); }, {15, 10, 15, 20, 20}},
        {"yoyo", [](Object& o) { return slide(o, 20, 1).loops(3, Loop::Yoyo); }, {15, 20, 15, 10, 15, 20}},
        {"incremental", [](Object& o) { return slide(o, 20, 1).loops(2, Loop::Incremental); }, {15, 20, 25, 30, 30}},
        {"endless", [](Object& o) { return slide(o, 20, 1).loops(-1, Loop::Yoyo); }, {15, 20, 15, 10, 15, 20, 15}},
        {"no length", [](Object& o) { return slide(o, 20, 0); }, {20, 20}},
        {"negative", [](Object& o) { return slide(o, 20, -1); }, {20, 20}},
        {"twice as fast", [](Object& o) { return slide(o, 20, 2).speed(2); }, {15, 20, 20}},
        {"units a second", [](Object& o) { return slide(o, 30, 10).speedBased(); }, {15, 20, 25, 30, 30}},
        {"snapped", [](Object& o) { return slide(o, 13, 1).snap(); }, {12, 13}},
        {"default ease", [](Object& o) { return tween::moveXTo(o, 20, 1); }, {17.5, 20}},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        object.setAnchoredPosition({10, 3});
        Tween made = one.make(object);
        for (float expected : one.x) {
            step(0.25, 2);
            EXPECT_NEAR(x(), expected, 1e-4);
        }
        EXPECT_EQ(object.anchoredPosition().y, 3);
        made.kill();
    }
}

TEST_F(TweenTest, ReadsItsStartWhenItStartsAndInOrderOfCreation) {
    slide(object, 100, 0);
    Tween back = slide(object, 0, 1);
    step(0.5);
    EXPECT_EQ(x(), 50);
    object.setAnchoredPosition({});
    back.kill();

    slide(object, 10, 1);
    slide(object, 0, 1).delay(1);  // from where the first one ends
    step(1);
    step(0.5);
    EXPECT_EQ(x(), 5);
}

TEST_F(TweenTest, MovesAnythingThatCanBeWritten) {
    int coins = 0;
    double level = 2;
    Colour colour;
    tween::between(0, 1'000'000'007, 1, [&](int now) { coins = now; });
    tween::to(&object, [&] { return level; }, [&](double now) { level = now; }, 4, 1);
    tween::between(&object, Colour::white, {1, 0, 0, 0}, 1, [&](const Colour& now) {
        colour = now;
    }).ease(Ease::Linear);
    step(0.5);
    EXPECT_EQ(coins, 750'000'005);
    EXPECT_EQ(level, 3.5);
    EXPECT_EQ(colour, (Colour{1, 0.5f, 0.5f, 0.5f}));
    object.destroy();
    step(0.5);
    EXPECT_EQ(coins, 1'000'000'007);
    EXPECT_EQ(level, 3.5);
}

TEST_F(TweenTest, LengthsThatFramesDoNotMeetExactlyStillEndInTime) {
    slide(object, 1, 1).onComplete(note("done"));
    step(1.0 / 60, 59);
    EXPECT_THAT(take(), IsEmpty());
    step(1.0 / 60);
    EXPECT_THAT(take(), ElementsAre("done"));
}

TEST_F(TweenTest, SequencePlacesItsSteps) {
    Sequence sequence;
    sequence.append(slide(object, 10, 1).onComplete(note("slid")))
        .call(note("call"))
        .joinCall(note("with the call"))
        .wait(1)
        .join(slide(object, 20, 0.5).onStart(note("joined the wait")))
        .call(note("behind the wait"))
        .insertCall(0.5, note("half"))
        .prependCall(note("first"))
        .prependWait(1)
        .onComplete(note("complete"));
    EXPECT_EQ(sequence.duration(), 3);
    EXPECT_EQ(x(), 0);

    std::vector<std::vector<std::string>> heard;
    for (int i = 0; i < 7; ++i) {
        step(0.5);
        heard.push_back(take());
    }
    EXPECT_THAT(heard, ElementsAre(IsEmpty(), ElementsAre("first"), ElementsAre("half"),
                                   ElementsAre("slid", "call", "with the call", "joined the wait"), IsEmpty(),
                                   ElementsAre("behind the wait", "complete"), IsEmpty()));
    EXPECT_EQ(x(), 20);
    EXPECT_FALSE(sequence.active());
}

TEST_F(TweenTest, OneLongStepRunsEverythingInOrder) {
    Sequence inner;
    inner.call(note("a")).wait(1).call(note("b"));
    Sequence outer;
    outer.append(inner).append(slide(object, 5, 1)).call(note("c")).append(slide(object, 7, 1).onComplete(note("d")));
    inner.call(note("late"));  // whoever receives a sequence can still extend it
    step(100);
    EXPECT_THAT(take(), ElementsAre("a", "b", "late", "c", "d"));
    EXPECT_EQ(x(), 7);
}

TEST_F(TweenTest, SequenceLoops) {
    auto run = [&](Loop loop, int loops) {
        object.setAnchoredPosition({});
        Sequence sequence;
        sequence.append(slide(object, 10, 1)).call(note("middle")).append(slide(object, 30, 1)).loops(loops, loop);
        std::vector<float> seen;
        for (int i = 0; i < 8; ++i) {
            step(0.5);
            seen.push_back(x());
        }
        sequence.kill();
        return seen;
    };
    EXPECT_THAT(run(Loop::Restart, 2), ElementsAre(5, 10, 20, 0, 5, 10, 20, 30));
    EXPECT_THAT(take(), ElementsAre("middle", "middle"));
    EXPECT_THAT(run(Loop::Yoyo, -1), ElementsAre(5, 10, 20, 30, 20, 10, 5, 0));
    EXPECT_THAT(take(), ElementsAre("middle", "middle"));

    object.setAnchoredPosition({});
    Sequence().append(slide(object, 10, 1)).loops(3, Loop::Incremental);
    step(0.5, 5);
    EXPECT_EQ(x(), 25);
}

TEST_F(TweenTest, CompletionComesOnceAndOnlyToTheLiving) {
    Ref<Object> ref = &object;
    struct Case {
        const char* what;
        std::function<void(Tween)> end;
        std::vector<std::string> heard;
        float x;
    };
    const Case cases[] = {
        {"by itself", [&](Tween) { step(1); }, {"complete", "kill"}, 10},
        {"completed", [&](Tween t) { t.complete(); }, {"complete", "kill"}, 10},
        {"completed in silence", [&](Tween t) { t.complete(false); }, {"kill"}, 10},
        {"killed", [&](Tween t) { t.kill(); }, {"kill"}, 0},
        {"killed by target", [&](Tween) { Tweens::current().kill(&object); }, {"kill"}, 0},
        {"completed by target", [&](Tween) { Tweens::current().complete(&object); }, {"complete", "kill"}, 10},
        {"target gone", [&](Tween) { object.destroy(); }, {}, 0},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.what);
        object.setAnchoredPosition({});
        Tween tween = slide(object, 10, 1).onComplete(note("complete")).onKill(note("kill"));
        one.end(tween);
        step(1, 3);
        tween.restart().complete();  // a dead one stays dead
        step(1);
        EXPECT_EQ(take(), one.heard);
        EXPECT_EQ(x(), one.x);
        EXPECT_FALSE(tween.active());
    }
    EXPECT_EQ(Tweens::current().count(), 0u);
}

TEST_F(TweenTest, EmptySequencesCompleteAndOwnersTakeTheirsAlong) {
    Sequence().onComplete(note("empty"));
    Sequence(&object).wait(1).call(note("never"));
    Sequence free;
    free.append(slide(object, 5, 1).onComplete(note("nor this"))).call(note("goes on"));
    step(0.5);
    object.destroy();
    Scene::current().runDestruction();
    step(1);
    EXPECT_THAT(take(), ElementsAre("empty", "goes on"));
}

TEST_F(TweenTest, CallbacksMayDoAnything) {
    Log::setQuiet(true);
    Tween self = slide(object, 10, 1);
    self.onUpdate([&] { self.kill(); });

    Sequence growing;
    growing.call([&] { growing.wait(0.5).call(note("grown")); });
    Sequence ending;
    ending.call([&] { ending.kill(); }).call(note("never"));
    Sequence hurried;
    hurried.call([&] { hurried.complete(); }).wait(5).call(note("hurried"));
    int rounds = 0;
    Sequence again;
    again.wait(0.01).call([&] {
        if (++rounds < 3) again.restart();
    });
    again.call(note("third time"));
    Sequence throwing;
    throwing.call([] { throw GameError("oops"); }).call(note("goes on"));
    Sequence chain;
    chain.onComplete([&] { slide(object, 77, 0).onComplete(note("born late")); });

    step(0.1);
    EXPECT_THAT(take(), ElementsAre("hurried", "goes on", "born late"));
    EXPECT_EQ(x(), 77);  // what is born in an update is seen in the same frame
    step(0.3, 2);
    EXPECT_THAT(take(), ElementsAre("grown", "third time"));

    Object& other = Object::make("other");
    slide(other, 1, 0.1).onComplete([&] { other.destroyNow(); });
    slide(other, 2, 1).onComplete(note("never"));
    step(1, 2);
    EXPECT_THAT(take(), IsEmpty());
    EXPECT_EQ(Tweens::current().count(), 0u);
    Log::setQuiet(false);
}

TEST_F(TweenTest, PausesRewindsAndPlaysAgain) {
    Tween tween = slide(object, 10, 1).delay(0.5).keepAlive().onComplete(note("done"));
    tween.pause();
    step(1);
    EXPECT_EQ(x(), 0);
    tween.play();
    step(1);
    EXPECT_EQ(x(), 5);
    tween.rewind();
    step(1);
    EXPECT_EQ(x(), 0);
    tween.play();
    step(1.5);
    EXPECT_EQ(x(), 10);
    tween.restart();
    step(1);
    EXPECT_EQ(x(), 5);
    step(1);
    EXPECT_THAT(take(), ElementsAre("done", "done"));

    slide(object, 10, 1).pause();  // nobody can wake it
    step(1);
    EXPECT_EQ(Tweens::current().count(), 1u);
}

TEST_F(TweenTest, GlobalSpeedHasOneOwner) {
    Object& frame = Object::make("frame");
    Tweens::current().setSpeed(2, &frame);
    slide(object, 10, 1);
    tween::moveYTo(object, 10, 1).ease(Ease::Linear).realTime();
    step(0.25);
    EXPECT_EQ(object.anchoredPosition(), (Vec2{5, 2.5f}));
    frame.destroy();
    step(0.25);
    EXPECT_EQ(object.anchoredPosition(), (Vec2{7.5f, 5}));
}

TEST_F(TweenTest, TurnsTheWayItIsAsked) {
    auto end = [&](Tween tween) {
        object.setRotation(350);
        tween.complete();
        return object.rotation();
    };
    EXPECT_EQ(end(tween::turnTo(object, 10, 1)), 370);
    EXPECT_EQ(end(tween::turnTo(object, -3600, 1, tween::Turn::Full)), -3600);
    EXPECT_EQ(end(tween::turnBy(object, 720, 1)), 1070);
}

TEST_F(TweenTest, ShakesPunchesHopsAndPathsEndOnTheirMark) {
    object.setAnchoredPosition({3, 4});
    float farthest = 0, highest = 0;
    auto watch = [&](Tween tween) {
        farthest = highest = 0;
        tween.onUpdate([&] {
            farthest = std::max(farthest, distance(object.anchoredPosition(), {3, 4}));
            highest = std::max(highest, object.anchoredPosition().y);
        });
        step(0.02, 60);
    };
    watch(tween::shakePosition(object, 1, {.strength = {5, 5}, .vibrato = 30}));
    EXPECT_EQ(object.anchoredPosition(), (Vec2{3, 4}));
    EXPECT_GT(farthest, 2);
    EXPECT_LE(farthest, 5.1f);

    watch(tween::punchPosition(object, {0, 10}, 1));
    EXPECT_EQ(object.anchoredPosition(), (Vec2{3, 4}));
    EXPECT_GT(farthest, 8);

    watch(tween::jumpTo(object, {3, 4}, 15, 1, 1));
    EXPECT_EQ(object.anchoredPosition(), (Vec2{3, 4}));
    EXPECT_NEAR(highest, 19, 0.1);

    watch(tween::moveAlong(object, Path::bezier({0, 50}, {100, 50}, {100, 0}), 1, tween::Space::Anchored));
    EXPECT_EQ(object.anchoredPosition(), (Vec2{100, 0}));
    EXPECT_NEAR(highest, 38, 1);
}
