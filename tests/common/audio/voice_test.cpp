/*
 * Checks the spoken calls: that the recordings exist, that a letter comes before its number, and
 * what is played when a recording is late or lacking. speak() sets the language first, and the
 * pack name is then put together from a base name and the language code, such as voices_de.
 * Lengths are read from the clips themselves, because they differ from language to language. The
 * variable logged shows whether a missing clip was reported.
 */
#include "common/localization/localizations.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "tests/common/audio/audio_test.hpp"
#include "tests/support/travelling_content.hpp"

// A room with a caller of its own, of whom there is no recording.
class OwnVoiceRoom : public MonoModal {
    REGISTERED_CLASS
    Text _ballCallSfxBundle{"oldMan"};
};
// Naming the field here lets it be set from data, and the parent's info keeps the inherited fields
// reachable.
const ClassInfo OwnVoiceRoom::info("OwnVoiceRoom", &MonoModal::info, makes<OwnVoiceRoom>(),
                                   {field("_ballCallSfxBundle", &OwnVoiceRoom::_ballCallSfxBundle)});

class VoiceTest : public AudioTest {
protected:
    // The language must be in the table before the player who uses it is signed in. A failed
    // ASSERT leaves only this helper, and the calling test goes on.
    void speak(const char* code) {
        table("languages", (R"({"2": {"active": 1, "code": ")" + std::string(code) + "\"}}").c_str());
        player({{"lang", code}});
        ASSERT_EQ(Localizations2::MyLanguageCode(), code);
    }
};

TEST_F(VoiceTest, EveryBallHasItsCallInEveryLanguage) {
    for (const char* language : {"en", "de", "fr", "es", "it"}) {
        std::vector<std::string> words{"B", "I", "N", "G", "O", "BINGO", "ready", "go"};
        for (int ball = 1; ball <= 75; ++ball) {
            std::string number = std::to_string(ball);
            // English has two takes of each number besides the plain one: 8 words and 3 * 75
            // numbers make 233 clips. The other languages have 8 + 75 = 83.
            if (language == std::string("en")) words.insert(words.end(), {number + "-1", number + "-2"});
            words.push_back(number);  // others fall back to it
        }
        for (auto& word : words) {
            SoundClipPtr clip = AssetBundleLoader::LoadObjectFromBundle("voices_" + std::string(language), word);
            // The order matters: a null clip ends the check before anything is asked of it.
            EXPECT_TRUE(clip && !clip->waits() && clip->length() > 0.15 && clip->length() < 3)
                << language << " " << word;
        }
    }
}

TEST_F(VoiceTest, CallsTheLetterThenTheNumber) {
    auto& caller = Object::make("hall").add<BingoHallVoice>();
    for (const char* language : {"en", "de", "fr", "es", "it"}) {
        speak(language);
        caller.playBallCalled("N", 34);
        // Listening for exactly the length of the letter makes the next check fall on the number.
        double letter = AssetBundleLoader::LoadObjectFromBundle("voices_" + std::string(language), "N")->length();
        EXPECT_TRUE(heard(letter)) << language;
        frames();
        EXPECT_TRUE(heard(0.4)) << language;
        seconds(2);
        EXPECT_FALSE(heard()) << language;
    }
    // No language may have reported a missing clip on the way.
    EXPECT_EQ(logged, "");
    VoicePlayer::setMute(true);
    caller.playBallCalled("N", 34);
    EXPECT_FALSE(heard(2));
}

// As in a browser, which fetches them when they are first asked for.
TEST_F(VoiceTest, ACallThatIsStillOnItsWayIsSpokenInOrder) {
    TravellingContent& content = TravellingContent::use("", "content");
    Object::make("hall").add<BingoHallVoice>().playBallCalled("N", 34);
    EXPECT_FALSE(heard(0.3));
    // From here on the clips arrive, and the call that was waiting can begin.
    content.travels = false;
    auto length = [](const char* word) {
        SoundClipPtr clip = AssetBundleLoader::LoadObjectFromBundle("voices_en", word);
        // A clip that is still on its way counts as 0.
        return clip->waits() ? 0 : clip->length();
    };
    // Which of the two takes was picked is not known, so the shorter one sets the time. With a
    // letter of 0.5 s and a number of 0.8 s, sound is still expected after 1.0 s. Spoken together,
    // both would have ended by 0.8 s.
    double call = length("N") + std::min(length("34-1"), length("34-2"));
    seconds(call - 0.3);
    EXPECT_TRUE(heard()) << "both at once";
    seconds(1);
    EXPECT_FALSE(heard());

    // An effect that arrives 5 s late is dropped, while the spoken call above was worth waiting
    // for.
    content.travels = true;
    SoundPlayer::PlaySound("dialog-open");
    seconds(5);
    content.travels = false;
    EXPECT_FALSE(heard()) << "long after the dialog has opened";
}

TEST_F(VoiceTest, EnglishStandsInForWhatAPackLacks) {
    speak("de");
    // Takes such as 12-1 are expected only of the English pack, so German has to borrow this one.
    VoicePlayer::PlayLocalizedVoiceFromAssetBundle("voices", "12-1");
    EXPECT_TRUE(heard(1));
    seconds(2);
    // The last argument, false, forbids the borrowing, and nothing is heard.
    VoicePlayer::PlayLocalizedVoiceFromAssetBundle("voices", "12-1", {}, false);
    EXPECT_FALSE(heard(1));
}

TEST_F(VoiceTest, AnEnglishRoomCanHaveItsOwnCaller) {
    Object& screen = Object::make("screen");
    auto& hall = screen.add<BingoHallInvoker>();
    auto& caller = screen.add<BingoHallVoice>();
    auto& room = Object::make("room").add<OwnVoiceRoom>();
    // The room's own caller counts in English only. There the missing clip is reported, which
    // proves that his pack was tried. In German the usual voices speak and nothing is logged.
    for (auto [language, complaint] : {std::pair{"en", "Could not load the sound effect: oldMan_en/N\n"}, {"de", ""}}) {
        // The complaint from the English round would otherwise still be there in the German one.
        logged.clear();
        speak(language);
        hall.onRoomCreated(room);
        caller.playBallCalled("N", 34);
        EXPECT_EQ(logged, complaint);
    }
}

TEST_F(VoiceTest, EverythingElseStepsBack) {
    VoicePlayer::DuckAudioForDuration(2, 0.1);
    // At 0.3 s the music is down to half and the effects are lowered too, but the voices keep
    // their full gain. At 2.3 s the music is back.
    seconds(0.3);
    EXPECT_NEAR(gain("music"), 0.5, 0.01);
    EXPECT_LT(gain("effects"), 1);
    EXPECT_EQ(gain("voices"), 1);
    seconds(2);
    EXPECT_EQ(gain("music"), 1);
}
