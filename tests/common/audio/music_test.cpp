/*
 * Follows the music through list changes, muting, ads, downloads and dialogs by asking which clip
 * is in the source, how far it has come and how loud it is. Time moves only through seconds(),
 * frames() and heard(), so each check sits at a known moment after the last request. The screen
 * tests go through components that ask for music themselves, while the others call the player
 * directly.
 */
#include "common/scene_helpers/music.hpp"
#include "common/audio/music_play_list.hpp"
#include "engine/template/template.hpp"
#include "tests/common/audio/audio_test.hpp"
#include "tests/support/scripted_http.hpp"

class MusicTest : public AudioTest {
protected:
    static MusicPlayer& music() { return MusicPlayer::Singleton(); }
    // Needs a clip in the source. During a fade this is still the old one.
    static const std::string& playing() { return music().source().clip()->name(); }
    // find() gives null for a name it does not know, so the lists named here must exist.
    static void play(const char* playlist) { music().play(MusicPlayListDefinition::find(playlist)); }
};

TEST_F(MusicTest, FadesFromOneListToTheNext) {
    play("lobby");
    EXPECT_TRUE(heard(0.5));
    EXPECT_EQ(gain("music"), 1);
    play("lobby");
    frames();
    EXPECT_GT(music().source().position(), 0.5) << "the same music goes on";

    play("event");
    seconds(0.3);
    EXPECT_EQ(playing(), "music/lobby");
    EXPECT_LT(gain("music"), 0.6);
    // Asking again during the fade must not start it over. At 1.1 s after the first request, event
    // has already played for more than 0.5 s.
    for (int dialog = 0; dialog < 2; ++dialog) play("event");
    seconds(0.8);
    EXPECT_EQ(playing(), "music/event");
    EXPECT_GT(music().source().position(), 0.5) << "it began once, whoever else asked for it";
    EXPECT_EQ(gain("music"), 1);

    // Event is called back 0.2 s into its own fade-out. Had it been started afresh, its position
    // after these 2 s could not be above 2.
    play("lobby");
    seconds(0.2);
    play("event");
    seconds(2);
    EXPECT_EQ(playing(), "music/event");
    EXPECT_GT(music().source().position(), 2) << "it was called back on its way out";
    music().stopMusic();
    seconds(1);
    EXPECT_FALSE(heard());
    play("event");
    EXPECT_TRUE(heard(0.5));
}

TEST_F(MusicTest, TheLastBallsTakeOverInTheMiddleOfABar) {
    play("round");
    seconds(7);
    // No time passes before the next check, so this change happens at once, without the fade that
    // other lists get.
    play("round-end");
    EXPECT_EQ(playing(), "music/round-end");
    // Listening in slices of 0.1 s would show a gap. The eight slices make 0.8 s, and the new clip
    // stands near 7 + 0.8 = 7.8, so it went on from where the old one was.
    for (int frame = 0; frame < 8; ++frame) EXPECT_TRUE(heard(0.1));
    EXPECT_NEAR(music().source().position(), 7.8, 0.11);
    EXPECT_EQ(gain("music"), 1);
}

TEST_F(MusicTest, TheSwitchAndAdsSilenceIt) {
    play("lobby");
    seconds(1);
    MusicPlayer::setMute(true);
    EXPECT_EQ(Settings::current().integer("musicMute"), 1);
    frames();
    EXPECT_FALSE(heard());
    // Requests made while muted stay silent but are not lost: once the switch is back, event
    // plays, even though story was asked for after it.
    play("event");
    Helpers::MusicStartNew("story");
    EXPECT_FALSE(heard(1));
    MusicPlayer::setMute(false);
    EXPECT_TRUE(heard(1));
    EXPECT_EQ(playing(), "music/event");

    // Nobody calls setAdPause(false) here. The pause outlasts a new request and ends with the
    // scene reload.
    MusicPlayer::setAdPause(true);
    frames();
    play("lobby");
    EXPECT_FALSE(heard(2));
    (*Game::OnAfterSceneReload)();
    EXPECT_TRUE(heard());
}

// Two tracks of a second each. Nothing may shorten the second one or keep it from coming.
TEST_F(MusicTest, TracksFollowEachOther) {
    auto list = std::make_shared<MusicPlayListDefinition>();
    SoundClipPtr first = clip("effects/level-up"), second = clip("effects/wheel-win");
    list->tracks = {{.clip = first}, {.clip = second}};
    music().play(list);
    // Neither the flips of the switch, which end unmuted, nor the second request for the same list
    // may disturb the order of the tracks.
    for (bool mute : {true, false, true, false}) MusicPlayer::setMute(mute);
    music().play(list);
    // The checks fall 0.2 s before the end of the first track, 0.3 s into the second, 0.3 s before
    // the second ends, and 0.2 s after that, when the list has begun again.
    seconds(first->length() - 0.2);
    EXPECT_EQ(playing(), first->name());
    seconds(0.5);
    EXPECT_EQ(playing(), second->name());
    seconds(second->length() - 0.6);
    EXPECT_EQ(playing(), second->name());
    seconds(0.5);
    EXPECT_EQ(playing(), first->name());
}

TEST_F(MusicTest, ATrackFromTheWebStaysOnTheDevice) {
    ScriptedHttp& web = ScriptedHttp::install();
    web.answer("/tune", *Files::resources().read("sound/effects/level-up.ogg"));
    web.answer("/noise", "no music");
    for (const char* name : {"noise", "tune"}) {
        auto list = std::make_shared<MusicPlayListDefinition>();
        list->tracks = {{.loadClipFrom = std::string("https://music.example/") + name}};
        music().play(list);
        // Wrapping one side in std::string compares the letters, not the pointers.
        EXPECT_EQ(heard(1), name == std::string("tune"));
    }
    // Both answers were fetched, but only the one that could be played is kept.
    EXPECT_EQ(Files::cache().list("audioCache").size(), 1);
}

TEST_F(MusicTest, AScreensMusicCanBeReplacedForAWhile) {
    auto& screen = Object::make("screen").add<ContextMusic>();
    screen.updatePlaylist(MusicPlayListDefinition::find("round"));
    seconds(1);
    // An override takes over at once, while the way back is given a second.
    screen.pushContextOverride(MusicPlayListDefinition::find("round-end"));
    EXPECT_EQ(playing(), "music/round-end");
    screen.popContextOverride(true);
    seconds(1);
    EXPECT_EQ(playing(), "music/round");
    EXPECT_EQ(MusicPlayListDefinition::find("nowhere"), nullptr);
}

TEST_F(MusicTest, ScenesCanBeHeardAboveIt) {
    play("lobby");
    music().adjustMusicVolumeForDuration(0.3f, 2, 1, 1);
    // The first check, at 1.5 s, falls in the lowered stretch. The second, at 3.5 s, comes when
    // the volume is whole again.
    seconds(1.5);
    EXPECT_NEAR(music().musicVolume(), 0.3, 0.01);
    seconds(2);
    EXPECT_NEAR(music().musicVolume(), 1, 0.01);
}

// In the game's own first screen.
TEST_F(MusicTest, TheScreensMusicReturnsAfterADialogs) {
    Game::start("scenes/Game");
    seconds(1);
    EXPECT_EQ(playing(), "music/lobby");
    // The dialog is made from data, as a template and its copy. Destroying it is all that brings
    // the lobby music back.
    Object& dialog = Template::read("dialog", R"({"MusicPlayerComponent":
        {"_playlist": "event", "_playlistBehaviour": "PlayDuringLifetime"}})")
                         ->copy();
    seconds(1);
    EXPECT_EQ(playing(), "music/event");
    dialog.destroy();
    seconds(1);
    EXPECT_EQ(playing(), "music/lobby");
}
