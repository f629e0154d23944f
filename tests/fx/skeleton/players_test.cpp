#include "base/log/log.hpp"
#include "engine/files/files.hpp"
#include "engine/template/template.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/skeleton/animation_sequences.hpp"
#include "fx/skeleton/shared_animated_character.hpp"
#include "fx/skeleton/shared_skeleton_sequence.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/skeleton/skeleton_character_animation.hpp"
#include "tests/framework/ui_test.hpp"

namespace {
class Players : public UiTest {
protected:
    Players() {
        Files::resources().write("puppets/doll.rig.json",
                                 R"({"size": [9, 9], "joints": [{"name": "a", "pivot": [0, 0]}]})");
        Files::resources().write("puppets/doll.json", R"({"mix": 0, "clips": {
            "idle": {"length": 0.45}, "wave": {"length": 0.95, "events": [[0.4, "clap"]]}, "excite": "wave",
            "exciteBasic": "wave", "scene": "wave"}})");
    }
    // The player comes before the puppet that it plays.
    template <class Player>
    Player& doll(const std::string& player) {
        return *Template::read("doll", R"({"name": "doll", )" + player + R"(, "Puppet": {"_puppet": "doll"}})")
                    ->copy()
                    .get<Player>();
    }
    Action telling(const char* what) {
        return [this, what] { tell(what); };
    }
};
}  // namespace

TEST_F(Players, MakeAnEntranceAndIdle) {
    auto& player = doll<SkeletonAnimationController>(R"("SkeletonAnimationController": {"_introAnimation": "wave"})");
    EXPECT_EQ(player.skeleton()->clip(), "wave");
    seconds(1.1);
    EXPECT_EQ(player.skeleton()->clip(), "idle");
    player.playExciteOnStart();
    EXPECT_EQ(player.skeleton()->clip(), "exciteBasic");
    seconds(1.1);
    EXPECT_EQ(player.skeleton()->clip(), "idle");
}

// Whoever waits is told once, by whatever round ends next.
TEST_F(Players, KeepTheirPromises) {
    auto& player = doll<SkeletonCharacterAnimation>(R"("SkeletonCharacterAnimation": {})");
    player.playCustom("wave", true, telling("waved"));
    seconds(3);
    EXPECT_EQ(take(), "waved ");

    player.playCustom("wave", false, telling("replaced"));
    seconds(0.2);
    player.playIdle(true);
    seconds(3);
    EXPECT_EQ(take(), "replaced ");

    player.playCustom("fly", false, telling("unknown"));
    EXPECT_NE(logged.find("fly"), logged.npos);
    frames(2);
    EXPECT_EQ(take(), "unknown ");

    player.playExcited(false, telling("gone"));
    player.object().destroy();
    frames(3);
    EXPECT_EQ(take(), "gone ");
}

TEST_F(Players, ACharacterCheersAndIdles) {
    Object& guest = Template::read("guest", R"({"name": "guest",
        "sharedAnimatedCharacter": {"_stateObjects": ["StateDefault"], "_playCheerOnStart": true,
                                    "_stateAnimClips": [{"_stateName": "statedefault", "_anims": {"cheer": "wave"}}]},
        "children": [{"name": "StateDefault", "Puppet": {"_puppet": "doll"}}]})")
                        ->copy();
    frames(2);
    EXPECT_EQ(guest.getBelow<Puppet>()->clip(), "wave");
    seconds(1.1);
    EXPECT_EQ(guest.getBelow<Puppet>()->clip(), "idle");
    guest.get<sharedAnimatedCharacter>()->flipCharacter();
    EXPECT_EQ(guest.scale().x, -1);
}

TEST_F(Players, MakeClipsIntoSteps) {
    auto& player = doll<AnimationSequenceSkeleton>(R"("AnimationSequenceSkeleton": {"_events": [{"name": "clap"}]})");
    using Type = AnimationSequenceSkeleton::PlayType;
    Puppet& puppet = *player.object().get<Puppet>();
    player.addEvent("clap", telling("clap"));
    player.addEvent("sneeze", telling("never"));

    player.play("wave", Type::PlayOnceAndReturnToCurrentLoop).call(telling("end"));
    seconds(0.8);
    EXPECT_EQ(take(), "clap ");
    seconds(0.4);
    EXPECT_EQ(take(), "end ");
    EXPECT_EQ(puppet.clip(), "idle");
    EXPECT_TRUE(puppet.loops());

    player.playAtPoint("wave", 0.5).call(telling("sooner"));
    seconds(0.7);
    EXPECT_EQ(take(), "clap sooner ");
    player.play("wave", Type::PlayLoop).call(telling("at once"));
    frames(2);
    EXPECT_EQ(take(), "at once ");
}

TEST_F(Players, ShowPicturesOneAfterTheOther) {
    std::string complaint;
    ScopedConnection listening = Log::onLine().add([&](LogKind, std::string_view line) { complaint = line; });
    auto& player = *Template::read("frames", R"({"name": "frames", "Image": {}, "AnimationSequenceSprites": {
        "_targetImage": "frames", "_endDelay": 0.5,
        "_spriteAnimations": [{"_key": "spin", "_duration": 1, "_frames": ["a", "b", "c", "d"]},
                              {"_key": "spin", "_duration": 9, "_frames": []}]}})")
                        ->copy()
                        .get<AnimationSequenceSprites>();
    EXPECT_EQ(complaint, "Duplicate Animation Key spin found on frames(Clone)");
    player.play("spin", telling("spun"));
    seconds(1.4);
    EXPECT_EQ(take(), "");
    seconds(0.2);
    EXPECT_EQ(take(), "spun ");
    player.play("fly", telling("unknown"));
    frames(2);
    EXPECT_EQ(take(), "unknown ");
}

TEST_F(Players, PlayScenesUntilTheLastHasEnded) {
    prefab("shared/sharedSkeletonSequence", R"({"name": "overlay", "Image": {},
        "SharedSkeletonSequence": {"_fade": "overlay", "_fadeTime": 0.4, "_scenes": ["first", "empty", "last"]},
        "children": [
            {"name": "first", "children": [{"name": "a", "SkeletonCharacterAnimation": {}, "Puppet": {"_puppet": "doll"}},
                                           {"name": "b", "SkeletonCharacterAnimation": {}, "Puppet": {"_puppet": "doll"}}]},
            {"name": "empty"},
            {"name": "last", "children": [{"name": "c", "SkeletonCharacterAnimation": {}, "Puppet": {"_puppet": "doll"}}]}]})");
    Ref<SharedSkeletonSequence> overlay = SharedSkeletonSequence::Make();
    ASSERT_TRUE(overlay);
    Object& object = overlay->object();
    seconds(0.5);
    EXPECT_TRUE(object.child("first")->active());
    object.child("first/b")->destroy();
    seconds(1.1);
    EXPECT_FALSE(object.child("first")->active());
    seconds(0.6);
    EXPECT_TRUE(object.child("last")->active());
    seconds(1.6);
    EXPECT_FALSE(overlay);
}
