/*
 * Checks the sound effects: how many may play at once, how equal ones are merged, where clips are
 * found, and how sounds end. PlaySound and its relatives hand back a Source that turns false when
 * its sound is over or was refused, and most checks rest on that or on the measured peak. Buttons
 * and dialogs are tried as well, since they make their sounds without being told to. Where one
 * sound could be mistaken for another, the test waits for silence or clears the player in between.
 */
#include "engine/ui/button.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "tests/common/audio/audio_test.hpp"

class SoundsTest : public AudioTest {};

TEST_F(SoundsTest, OnlySoManyAtOnce) {
    // The this-> is needed, because the new variable already hides the function of the same name.
    SoundClipPtr clip = this->clip("effects/xp-fill");
    // Loops do not run out by themselves, so these ten keep their places until they are stopped.
    // The eleventh sound is refused unless it is forced.
    for (int i = 0; i < 10; ++i) EXPECT_TRUE(SoundPlayer::PlayLoopingSoundClip(clip));
    EXPECT_FALSE(SoundPlayer::PlaySoundClip(clip));
    SoundPlayer::Source forced = SoundPlayer::PlaySoundClip(clip, {.force = true});
    EXPECT_TRUE(forced);
    // This stops every sound of the clip, the forced one too, and so makes room again.
    SoundPlayer::StopSound(clip);
    seconds(0.4);
    EXPECT_FALSE(forced) << "a handle never leads to the next sound";
    EXPECT_FALSE(heard());
    EXPECT_TRUE(SoundPlayer::PlaySoundClip(clip));
}

TEST_F(SoundsTest, PrizesThatLandTogetherAreNoLouderThanOne) {
    SoundPlayer::PlaySound("coin-land-1", {.volume = 0.5f});
    int one = peak(1);
    for (int prize = 0; prize < 6; ++prize) SoundPlayer::PlaySound("coin-land-1", {.volume = 0.5f});
    // Six equal sounds started together would add up to a far higher peak if they were mixed one
    // by one. The tolerance is a tenth of the single peak, in whole numbers.
    EXPECT_NEAR(peak(1), one, one / 10);

    // Longer frames make the short span in which equal sounds are merged easy to step over: after
    // one frames() the running source comes back, after the second a new one.
    Clock::current().setSecondsPerFrame(0.05);
    SoundPlayer::Source dialog = SoundPlayer::PlaySound("dialog-open");
    frames();
    EXPECT_EQ(SoundPlayer::PlaySound("dialog-open"), dialog) << "what is in it comes with the same sound";
    frames();
    EXPECT_NE(SoundPlayer::PlaySound("dialog-open"), dialog);
}

TEST_F(SoundsTest, AreFoundByPathKeyAndPack) {
    // A path is either a plain name or JSON text. In hello the second entry is itself JSON text
    // naming a pack and a clip, hence the double escaping. In broken a number stands in that
    // place.
    table("sound_effects", R"({"1": {"name": "win", "path": "effects/bingo-1"},
        "2": {"name": "hello", "path": "[\"bundle\",\"[\\\"voices_de\\\",\\\"ready\\\"]\"]"},
        "3": {"name": "broken", "path": "[\"bundle\",7]"}})");
    const struct {
        std::function<void()> play;
        bool found;
    } cases[] = {{[] { SoundPlayer::PlaySound("tap"); }, true},
                 {[] { SoundPlayer::PlaySound("effects/tap"); }, true},
                 {[] { SoundPlayer::PlaySound("nothing"); }, false},
                 {[] { SoundPlayer::PlaySoundFromKey("win"); }, true},
                 {[] { SoundPlayer::PlaySoundFromKey("hello"); }, true},
                 {[] { SoundPlayer::PlaySoundFromKey("broken"); }, false},
                 {[] { SoundPlayer::PlaySoundFromKey("lose"); }, false}};
    for (auto& one : cases) {
        one.play();
        EXPECT_EQ(heard(), one.found) << &one - cases;
        // Each case must begin in silence, or the sound of the one before would count as heard.
        SoundPlayer::ClearAllPlayingSounds(0);
        frames(2);
    }
    // Only the name that leads to no file is reported, with the folder put before it. The broken
    // row and the unknown key stay quiet.
    EXPECT_EQ(logged, "Could not load the sound effect: effects/nothing\n");
}

TEST_F(SoundsTest, TellWhenTheyAreOverUnlessSwitchedOff) {
    SoundClipPtr clip = this->clip("effects/level-up");
    SoundPlayer::PlaySoundClip(clip, {.pitch = 2, .callback = [this] { tell("over"); }});
    // At pitch 2 the clip takes half its length. The checks stand 0.2 s before and 0.2 s after
    // that moment.
    seconds(clip->length() / 2 - 0.2);
    EXPECT_EQ(take(), "");
    seconds(0.4);
    EXPECT_EQ(take(), "over ");

    SoundPlayer::setMute(true);
    EXPECT_EQ(Settings::current().integer("soundMute"), 1);
    // Force overrules the limit on numbers but not the switch. A refused sound does not call back
    // either, not even after 4 s.
    EXPECT_FALSE(SoundPlayer::PlaySoundClip(clip, {.force = true, .callback = [this] { tell("over"); }}));
    EXPECT_FALSE(heard(4));
    EXPECT_EQ(take(), "");
}

TEST_F(SoundsTest, TheMusicStepsBackForWhatMustBeHeard) {
    // An ordinary sound leaves the music at full gain. Only the priority sound lowers it, and the
    // gain is whole again soon after that clip has run out.
    SoundPlayer::PlaySound("bingo-1");
    seconds(0.3);
    EXPECT_EQ(gain("music"), 1);
    SoundPlayer::Source lead = SoundPlayer::PlayPrioritySound("blackout");
    seconds(0.3);
    EXPECT_LT(gain("music"), 0.7);
    seconds(lead->clip()->length() + 0.5);
    EXPECT_EQ(gain("music"), 1);
}

// A tap often ends the button that was tapped.
TEST_F(SoundsTest, TapsAreHeard) {
    const struct {
        const char* own;
        bool heard;
    } cases[] = {{nullptr, true}, {"effects/tap-primary", true}, {"", false}};
    // Without a SoundComponent the button makes its usual sound. An empty name stands for a
    // component that has no clips and says none are required, which keeps the tap silent.
    for (auto& one : cases) {
        Object& object = Object::make("button");
        // The object stays inactive until the component has its settings.
        object.setActive(false);
        auto& button = object.add<Button>();
        if (one.own) {
            auto& sounds = object.add<SoundComponent>();
            SoundComponent::info.field("_onClick")
                ->read(&sounds, *one.own ? Map{{"clips", List{one.own}}} : Map{{"required", false}});
        }
        object.setActive(true);
        // The button is gone before its sound is listened for, so the sound must not hang on the
        // button's object. Neither reference may be used after the tap.
        button.onTap.add([&object] { object.destroyNow(); });
        frames();
        button.tap();
        EXPECT_EQ(heard(), one.heard) << &one - cases;
        seconds(1);
    }
}

TEST_F(SoundsTest, DialogsAreHeardComingAndGoing) {
    auto& dialog = Object::make("dialog").add<MonoModal>();
    dialog.make();
    EXPECT_TRUE(heard());
    // The opening sound has to fade out first, or it would pass for the closing one.
    seconds(1);
    EXPECT_FALSE(heard());
    dialog.close();
    EXPECT_TRUE(heard());
}

TEST_F(SoundsTest, ThereIsOnlyOnePlayerOfEach) {
    SoundPlayer* player = SoundPlayer::Singleton();
    Object& second = Object::make("Audio");
    second.add<SoundPlayer>();
    frames();
    // Neither a second player nor a change of scene may replace the first.
    Scene::current().load("other");
    frames(2);
    EXPECT_EQ(SoundPlayer::Singleton(), player);
    // With no player left, the static calls still answer: Mute() says true and PlaySound() gives
    // an empty source.
    player->object().destroyNow();
    EXPECT_FALSE(SoundPlayer::SingletonExists());
    EXPECT_TRUE(SoundPlayer::Mute());
    EXPECT_FALSE(SoundPlayer::PlaySound("tap"));
}
