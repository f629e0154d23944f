/*
 * Loads the content's mixer.json into a Mixer and reads back the gain and pitch of its groups.
 * Snapshots fade as time is passed to update, numbers act at once, and a group's gain is the
 * product of what bears on it. The last test replaces the set-up with a faulty one.
 */
#include "engine/sound/mixer.hpp"

#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"

namespace {
constexpr float half = 0.501187f;  // 6 dB less

// The game's own mixer: its players reach for these names.
class MixerTest : public testing::Test {
protected:
    MixerTest() { mixer.setUp(Files::readJson(resources, "mixer.json")); }

    World world;
    World::Enter enter{world};
    DesktopFolder resources{"content/sound"};
    Mixer mixer;
};
}  // namespace

// VoicesCalled is complete after both updates and holds the music 6 dB down, while
// TransitionMusicOff is half way: 0.501 * 0.5. Turning back takes 0.5 s from there, so 0.25 s
// later the factor is 0.75.
TEST_F(MixerTest, SetsOfSnapshotsBlendIndependently) {
    EXPECT_TRUE(mixer.transitionTo("VoicesCalled", 1));
    mixer.update(0.5);
    EXPECT_TRUE(mixer.transitionTo("TransitionMusicOff", 1));
    mixer.update(0.5);
    EXPECT_NEAR(mixer.gain("music"), half * 0.5, 0.001);
    EXPECT_EQ(mixer.gain("voices"), 1);

    EXPECT_TRUE(mixer.transitionTo("TransitionMusicOn", 0.5));  // from half way, not from silence
    mixer.update(0.25);
    EXPECT_NEAR(mixer.gain("music"), half * 0.75, 0.001);
    mixer.update(10);
    EXPECT_NEAR(mixer.gain("music"), half, 0.001);
    mixer.transitionTo("BaseGame", 0);
    EXPECT_EQ(mixer.gain("music"), 1);
}

TEST_F(MixerTest, NumbersTurnLevelsAndPitch) {
    EXPECT_TRUE(mixer.setNumber("SFXVolume", -6));
    EXPECT_TRUE(mixer.setNumber("MusicPitch", 1.25));
    EXPECT_NEAR(mixer.gain("effects"), half, 0.001);
    EXPECT_NEAR(mixer.gain("priority"), half, 0.001);
    EXPECT_EQ(mixer.gain("music"), 1);
    EXPECT_EQ(mixer.pitch("music"), 1.25f);
    EXPECT_EQ(mixer.pitch("voices"), 1);
}

TEST_F(MixerTest, UnknownNamesAndBrokenSetUpsChangeNothing) {
    Log::setQuiet(true);
    EXPECT_FALSE(mixer.transitionTo("Nowhere", 1));
    EXPECT_FALSE(mixer.setNumber("Nothing", 1));
    // The entries of a wrong kind are passed over, but "Off" and "Dial" are still known, so both
    // calls below succeed and the music stays at 1.
    mixer.setUp(Map{{"groups", List{"music", 5}},
                    {"snapshots", List{1, Map{}, Map{{"On", "loud"}, {"Off", Map{{"drums", -80}}}}}},
                    {"numbers", Map{{"Dial", List{}}}}});
    EXPECT_TRUE(mixer.transitionTo("Off", 0));
    EXPECT_TRUE(mixer.setNumber("Dial", -80));
    EXPECT_EQ(mixer.gain("music"), 1);
}
