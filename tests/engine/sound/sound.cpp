/*
 * Plays two recordings, "tone" and "stairs", through Sound and steps its clock by hand, one
 * sixtieth of a second at a time. With listen the mixed stereo samples gather in heard, where note
 * measures how strong a pitch was at a given moment. Tests of the clock run once with such a
 * listener and once without, since positions and ends must not depend on an output. Log lines are
 * gathered too, for the tests of faulty sounds.
 */
#include "engine/sound/sound.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <numbers>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/sound/clip.hpp"
#include "engine/sound/output.hpp"

namespace {
constexpr double frame = 1.0 / 60;
constexpr double toneLength = 0.5;  // 440 Hz
constexpr int stairsLength = 13;    // long enough to be streamed; on the left 300 Hz, 40 more every second

// The resources are set before Sound is asked for. As the initializer of a member declared after
// enter, this runs while the test's world is entered.
Sound& soundFrom(const char* resources) {
    Files::useResources(std::make_unique<DesktopFolder>(resources));
    return Sound::current();
}

class SoundTest : public testing::Test {
protected:
    SoundTest() {
        Log::setQuiet(true);
        lines = Log::onLine().add([this](LogKind, std::string_view line) { log.emplace_back(line); });
    }

    // The samples come interleaved, left then right, two for each frame. Frame n therefore has its
    // left sample at heard[2 * n].
    void listen() {
        ASSERT_TRUE(sound.listen(
            [this](const int16_t* stereo, size_t frames) { heard.insert(heard.end(), stereo, stereo + 2 * frames); }));
    }
    // Counts whole frames by rounding, so that a quotient like 5.9999 still makes 6 steps:
    // run(0.1) is 6 updates and run(frame) is one.
    void run(double seconds) {
        for (auto frames = std::lround(seconds / frame); frames > 0; --frames) sound.update(frame);
    }

    // How strong a note is on the left in a tenth of a second: 1 is the full scale.
    double note(double hertz, double from) const {
        // Correlates the left samples with a sine and a cosine, so the phase of the note does not
        // matter. In 4410 samples at 44100 Hz a pitch that is a multiple of 10 Hz makes whole
        // cycles, 440 Hz for example 44, and other such pitches cancel out. Scaling by 2 / count
        // gives the amplitude. at() throws if less was recorded than is asked for.
        double sine = 0, cosine = 0;
        constexpr int count = 4410;
        auto first = static_cast<size_t>(from * 44100);
        for (size_t i = 0; i < count; ++i) {
            double angle = 2 * std::numbers::pi * hertz * static_cast<double>(i) / 44100;
            sine += heard.at(2 * (first + i)) * std::sin(angle);
            cosine += heard.at(2 * (first + i)) * std::cos(angle);
        }
        return std::hypot(sine, cosine) * 2 / count / 32768;
    }

    World world;
    World::Enter enter{world};
    Sound& sound = soundFrom("tests/engine");
    std::vector<std::string> log;
    ScopedConnection lines;
    std::vector<int16_t> heard;
};

constexpr double loudness = 8000.0 / 32768;  // of the recordings
constexpr double silence = 0.00001;          // but for the output's dither
}  // namespace

// With and without an output alike.
class SoundClock : public SoundTest, public testing::WithParamInterface<bool> {
protected:
    void SetUp() override {
        if (GetParam()) listen();
    }
};
INSTANTIATE_TEST_SUITE_P(, SoundClock, testing::Bool(),
                         [](auto& audible) { return audible.param ? "Audible" : "Silent"; });

// At pitch 2 the tone lasts 0.25 s, or 15 frames. After 13 it still plays, after 16 it has ended,
// and the Ref to its source is empty.
TEST_P(SoundClock, EndsAreNoticedInTimeAndOnce) {
    int ends = 0;
    Ref<SoundSource> source = sound.play("tone", {.pitch = 2, .onEnd = [&] { ++ends; }});
    run(toneLength / 2 - 2 * frame);
    EXPECT_TRUE(source->isPlaying());
    EXPECT_EQ(ends, 0);
    run(3 * frame);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(source);
    run(1);
    EXPECT_EQ(ends, 1);
}

TEST_P(SoundClock, StoppedFadedAndLoopingSoundsHaveNoEnd) {
    int ends = 0;
    SoundOptions options{.onEnd = [&] { ++ends; }};
    sound.play("tone", options)->stop();
    Ref<SoundSource> fading = sound.play("tone", options);
    fading->fadeOut(0.2);
    options.loop = true;
    Ref<SoundSource> looping = sound.play("tone", options);
    run(0.1);
    EXPECT_NEAR(fading->volume(), 0.5, 0.01);
    run(0.15);
    EXPECT_FALSE(fading);
    run(0.5);
    EXPECT_NEAR(looping->position(), 0.25, 0.001);
    EXPECT_EQ(ends, 0);
}

// A sound that cannot be played ends even though it is to loop, or whoever waits for onEnd would
// wait for ever. The end comes with the next update, not from within play. The missing name is
// asked for twice but logged once, and a null clip logs nothing.
TEST_P(SoundClock, MissingAndBrokenSoundsEndWithTheFrame) {
    std::vector<std::string> ends;
    auto play = [&](std::shared_ptr<SoundClip> clip) {
        sound.play(clip, {.loop = true, .onEnd = [&ends, clip] { ends.push_back(clip ? clip->name() : "none"); }});
    };
    play(sound.clip("nothing"));
    play(sound.clip("nothing"));
    play(SoundClip::fromBytes("noise", std::string(5000, 'x')));
    play(nullptr);
    EXPECT_TRUE(ends.empty());
    run(frame);
    EXPECT_EQ(ends, (std::vector<std::string>{"nothing", "nothing", "noise", "none"}));
    EXPECT_EQ(log, (std::vector<std::string>{"There is no sound nothing",
                                             "Cannot play the sound noise: it is no Ogg Vorbis file"}));
}

// The handler belongs to the source that it restarts twice and then deletes, so the source must
// not be touched after its handlers have run without checking that it still exists.
TEST_P(SoundClock, AnEndMayStartTheNextSoundAndDestroyItsSource) {
    auto source = std::make_unique<SoundSource>();
    source->setClip(sound.clip("tone"));
    int rounds = 0;
    source->onEnd.add([&] { ++rounds < 3 ? source->play() : source.reset(); });
    source->play();
    run(3 * toneLength + 0.1);
    EXPECT_EQ(rounds, 3);
    EXPECT_FALSE(source);
}

// The recording has five parts: nothing until 0.1 s, 440 Hz until 0.4, 660 Hz at double volume
// until 0.7, the same 6 dB lower until 1.0, then nothing. Each note is taken well inside its part,
// away from the changes. The snapshot holds without a transitionTo, being the first of its set.
TEST_F(SoundTest, PitchVolumeAndGroupAreHeard) {
    listen();
    sound.mixer().setUp(Map{{"groups", List{"quiet"}}, {"snapshots", List{Map{{"Only", Map{{"quiet", -6}}}}}}});
    run(0.1);
    Ref<SoundSource> source = sound.play("tone", {.loop = true});
    run(0.3);
    source->setVolume(2);
    source->setPitch(1.5);
    run(0.3);
    source->setGroup("quiet");
    run(0.3);
    source->stop();
    run(0.2);

    EXPECT_LT(note(440, 0), silence);
    EXPECT_NEAR(note(440, 0.15), loudness, 0.01);
    EXPECT_NEAR(note(660, 0.45), loudness * 2, 0.02);
    EXPECT_NEAR(note(660, 0.75), loudness, 0.01);
    EXPECT_LT(note(660, 1.1), silence);
}

TEST_F(SoundTest, ALongFrameLeavesNoHoleInWhatWasHeardBefore) {
    auto output = SoundOutput::loopback();
    ASSERT_TRUE(output);
    output->use();
    auto clip = sound.find("tone");
    ClipReader(*clip, 0).read(std::vector<int16_t>(2 * 44100).data(), 44100, false);
    {
        SoundVoice voice(*clip, 0, false);
        // The voice is fed once, as before a frame that takes a whole second. That must be enough
        // for the note measured from 0.35 to 0.45 s.
        voice.feed();
        heard.resize(2 * 44100);
        output->render(heard.data(), 44100);
    }
    EXPECT_NEAR(note(440, 0.35), loudness, 0.01);
}

TEST_F(SoundTest, LoopsJoinToTheSample) {
    listen();
    for (const char* name : {"tone", "stairs"}) {
        heard.clear();
        Ref<SoundSource> source = sound.play(name, {.loop = true});
        // Counted in values, two for each frame, as heard is. A sample and the one a full length
        // later are the same place in the recording, one round on.
        size_t length = static_cast<size_t>(source->clip()->frames()) * 2;
        run(source->clip()->length() * 2 + 0.1);
        ASSERT_GT(heard.size(), 2 * length);
        size_t skip = 4410;  // the very first start is faded in
        int largest = 0;
        for (size_t i = skip; i < length; ++i) largest = std::max(largest, std::abs(heard[i] - heard[i + length]));
        EXPECT_LE(largest, 2) << name;  // dither
        // Stops the sound and lets it die away, so that its tail does not get into the next
        // recording.
        source->stop();
        run(0.1);
    }
}

// The loop is left at 1.2 s, when the third round of the tone is 0.2 s old. That round is played
// to its end at 1.5 s, where the single onEnd comes.
TEST_F(SoundTest, ALoopCanBeBegunAndLeftWhilePlaying) {
    listen();
    int ends = 0;
    Ref<SoundSource> source = sound.play("tone", {.onEnd = [&] { ++ends; }});
    run(0.4);
    source->setLoop(true);
    run(0.8);
    source->setLoop(false);
    run(0.6);
    EXPECT_EQ(ends, 1);
    EXPECT_NEAR(note(440, 0.6), loudness, 0.01);
    EXPECT_NEAR(note(440, 1.3), loudness, 0.01);
    EXPECT_LT(note(440, 1.6), silence);
}

// The first begins at 7.5 s, so the note at 0.2 s comes from place 7.7, the step of 580 Hz, and
// the one at 0.8 s from 8.3, the step of 620 Hz. The second joins after one second, at place 8.5.
// Were it not in step, the two waves would not add up to double the strength.
TEST_F(SoundTest, AMusicCrossesOverAtTheSamePlace) {
    listen();
    SoundSource first, second;
    for (SoundSource* source : {&first, &second}) {
        source->setClip(sound.clip("stairs"));
        source->setLoop(true);
    }
    first.play(7.5);
    run(1);
    second.playInStepWith(first);
    run(1);
    EXPECT_DOUBLE_EQ(first.position(), second.position());
    EXPECT_NEAR(first.position(), 9.5, 0.001);
    EXPECT_NEAR(note(300 + 40 * 7, 0.2), loudness, 0.02);
    EXPECT_NEAR(note(300 + 40 * 8, 0.8), loudness, 0.02);
    EXPECT_NEAR(note(300 + 40 * 8, 1.2), 2 * loudness, 0.04);  // in step, they add up
}

TEST_F(SoundTest, TheMoreImportantIsHeardWhenTooManyPlay) {
    listen();
    // These are silent but still count as playing, so whatever is heard afterwards can come from
    // the stairs alone.
    for (int i = 0; i < 40; ++i) sound.play("tone", {.volume = 0, .loop = true});
    run(frame);
    sound.play("stairs", {.priority = 1});
    run(0.3);
    EXPECT_NEAR(note(300, 0.1), loudness, 0.02);
}

// One clip is short and the other long enough to be streamed, and both must start afresh after
// unload. The second round shows that by finding the clip not loaded and hearing it again.
TEST_F(SoundTest, UnloadedClipsPlayAgain) {
    listen();
    for (const char* name : {"tone", "stairs"}) {
        auto clip = sound.clip(name);
        for (int time = 0; time < 2; ++time) {
            EXPECT_FALSE(clip->loaded());
            heard.clear();
            Ref<SoundSource> source = sound.play(clip);
            run(0.2);
            EXPECT_GT(note(name[0] == 't' ? 440 : 300, 0.05), loudness * 0.9);
            EXPECT_GT(clip->length(), 0);
            source->stop();
            run(0.1);
            clip->unload();
        }
    }
}

TEST_F(SoundTest, RecordsAFileThatOthersCanRead) {
    std::string path = testing::TempDir() + "sound-test.wav";
    ASSERT_TRUE(sound.record(path));
    sound.play("tone");
    run(0.5);
    // Closing comes before the file is read, as its header must by then hold the final size.
    sound.close();

    std::ifstream file(path, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>()};
    std::remove(path.c_str());
    // Half a second is 22050 frames of two 16-bit samples, 4 bytes each, behind a header of 44
    // bytes. The RIFF size leaves out the first 8 bytes: 88244 - 8 = 88236, or 0x000158ac, lowest
    // byte first. The expected text is given its length of 16 because it contains a zero byte.
    ASSERT_EQ(bytes.size(), 44u + 22050 * 4);
    EXPECT_EQ(bytes.substr(0, 16), std::string("RIFF\xac\x58\x01\0WAVEfmt ", 16));
    EXPECT_NE(bytes.find_first_not_of('\0', 1000), bytes.npos);
}
