/*
 * Texts travel here from tables, packs and a file in the resources to the strings and labels that
 * show them. The fixture's start() fills the language and text tables and calls
 * Localizations2::Initialize, whose callback tells "ready", so take() shows whether the start is
 * over. A test that wants a certain language sets the player's lang column before start(), because
 * the language decides which column is read and which packs are waited for. The later tests take
 * the same texts through StringLocalized, MonoTextLocalized and TextLabelExtensions.
 */
#include "common/localization/localizations.hpp"
#include "common/localization/mono_text_localized.hpp"
#include "common/localization/text_label.hpp"
#include "common/templates/templates.hpp"
#include "engine/files/files.hpp"
#include "engine/platform/profile.hpp"
#include "engine/template/template.hpp"
#include "tests/common/common_test.hpp"
#include "tests/support/scripted_http.hpp"

class Localization : public CommonTest {
protected:
    // The rows differ on purpose: French is inactive, "broken" has two placeholders, and "english"
    // lacks a German text.
    void start() {
        table("languages", R"({"1": {"code": "en", "active": 1}, "2": {"code": "de", "active": 1},
                               "3": {"code": "fr", "active": 0}})");
        table("localizations_2", R"({
            "1": {"key": "points", "en": "{0} Points", "de": "{0} Punkte"},
            "2": {"key": "broken", "en": "{0} of {1}", "de": "{0} von {1}"},
            "3": {"key": "english", "en": "Only here"}})");
        Localizations2::Initialize([this] { tell("ready"); });
    }
    static Text text(const char* key, const List& parameters = {}) { return StringLocalized(key, parameters).value(); }
};

TEST_F(Localization, AKeyWithoutATextShowsWhatThereIs) {
    EXPECT_EQ(text("missing"), "missing");
    // With parameters but no text, the parameters stand in for the key, joined by a comma and a
    // space.
    EXPECT_EQ(text("missing", {42}), "42");
    EXPECT_EQ(text("missing", {"a", "b", 7}), "a, b, 7");
    EXPECT_EQ(text(""), "");
}

TEST_F(Localization, TextsComeInThePlayersLanguage) {
    player({{"lang", "de"}});
    start();
    EXPECT_EQ(take(), "ready ");
    EXPECT_EQ(text("points", {12}), "12 Punkte");
    // The row has no German column, so the English text takes its place.
    EXPECT_EQ(text("english"), "Only here");
    // One parameter cannot fill two placeholders, and the text stays as it was written instead of
    // being half filled.
    EXPECT_EQ(text("broken", {1}), "{0} von {1}");
    EXPECT_EQ(Localizations2::MyLanguage(), 2);

    // The debug columns take effect on the next text, without a new start.
    player({{"lang", "de"}, {"debug_localizations", 1}});
    EXPECT_EQ(text("points", {12}), "+12 Punkte+");
    player({{"lang", "de"}, {"debug_localization_keys", 1}});
    EXPECT_EQ(text("points", {12}), "points");

    // A second start calls back too, so a caller who initializes again is not left waiting.
    start();
    EXPECT_EQ(take(), "ready ");
}

TEST_F(Localization, OneIsSpokenOfOtherwiseThanSeveral) {
    table("languages", R"({"1": {"code": "en", "active": 1}, "2": {"code": "fr", "active": 1}})");
    // The English singular can leave out {1}, as it stands for exactly one. The French one keeps
    // {1}, because it serves 0 as well.
    table("localizations_2", R"({"1": {"key": "lamps", "en": "{0}: {1} lamps", "fr": "{0} : {1} lampes"},
                                 "2": {"key": "lamps_one", "en": "{0}: one lamp", "fr": "{0} : {1} lampe"}})");
    player({{"lang", "en"}});
    Localizations2::Initialize([] {});
    // The count is the second parameter here, after a name. Both 1 and "1" lead to the key with
    // _one added, while "11" and 0 keep the plural.
    EXPECT_EQ(text("lamps", {"Ann", 1}), "Ann: one lamp");
    EXPECT_EQ(text("lamps", {"Ann", "1"}), "Ann: one lamp");
    EXPECT_EQ(text("lamps", {"Ann", "11"}), "Ann: 11 lamps");
    EXPECT_EQ(text("lamps", {"Ann", 0}), "Ann: 0 lamps");
    player({{"lang", "fr"}});
    // The player's new language reaches the texts through this call; Initialize is not needed a
    // second time.
    Localizations2::UpdateLocalizationMap();
    EXPECT_EQ(text("lamps", {"Ann", 0}), "Ann : 0 lampe");
    EXPECT_EQ(text("lamps", {"Ann", 2}), "Ann : 2 lampes");
}

TEST_F(Localization, PacksOfTheLanguageComeFirstAndAreNotWaitedForInVain) {
    // Of the two German packs only this one has a file. "gone" has none, and "others" belongs to
    // English.
    Files::resources().write("packs/signs/shop.json", R"({"name": "Schild"})");
    table(
        "asset_bundles",
        R"({"1": {"name": "signs", "active": 1, "loading": "Language", "lang": "de"}, "2": {"name": "gone", "active": 1, "loading": "Language", "lang": "de"},
                               "3": {"name": "others", "active": 1, "loading": "Language", "lang": "en"}})");
    player({{"lang", "de"}});
    start();
    // The callback is held back while a pack of the player's language is still being sought.
    EXPECT_EQ(take(), "");
    frames(150);  // the lost one is asked for three times
    EXPECT_EQ(take(), "ready ");
    EXPECT_TRUE(Helpers::CreateSceneObject(Value(List{"signs", "shop"})));
    // The log names the pack that could not be had, but not the one of the other language, which
    // was not asked for.
    EXPECT_THAT(logged, testing::AllOf(testing::HasSubstr("gone"), testing::Not(testing::HasSubstr("others"))));
}

// French is not to be had, and the server refuses the change to the device's language, or takes it.
TEST_F(Localization, TheStartNeverHangsOnTheLanguage) {
    for (int code : {-1, 1}) {
        // A world of its own for both rounds keeps the language and tables of the refused change
        // out of the accepted one.
        World other;
        World::Enter there(other);
        ::Log::setQuiet(true);
        Clock::current().useFake(1'800'000'000, 0.1);
        PlatformProfile::current().language = "German";
        // The handler plays the server's part: with code 1 it changes the player's record before
        // replying, with -1 it leaves French there.
        ScriptedHttp::install().answer("index.php", [&](const HttpRequest&) {
            if (code == 1) player({{"lang", "de"}});
            return HttpReply{true, 200, R"({"code": )" + std::to_string(code) + "}"};
        });
        player({{"lang", "fr"}});
        start();
        // The callback waits for the server's answer to the change of language.
        EXPECT_EQ(take(), "");
        frames(5);
        EXPECT_EQ(take(), "ready ");
        EXPECT_TRUE(Localizations2::Initialized());
        // Once accepted, the device's German is used. After a refusal the player still has the
        // inactive French, and English is shown.
        EXPECT_EQ(text("points", {12}), code == 1 ? "12 Punkte" : "12 Points");
    }
}

TEST_F(Localization, TheGamesOwnTextsFillTheGaps) {
    Files::resources().write("texts/ui.tsv", "key\tkind\ten\tde\nhello\ttext\tHello\tHallo\npoints\ttext\tp\tp\n");
    PlatformProfile::current().language = "German";
    // Before any start or player, the file already serves texts, in the language of the device.
    EXPECT_EQ(text("hello"), "Hallo");
    player({{"lang", "en"}});
    start();
    EXPECT_EQ(text("hello"), "Hello");
    // The file also has "points", as "p", but the table's text wins once it is loaded.
    EXPECT_EQ(text("points", {1}), "1 Points");
}

TEST_F(Localization, AStringCanBeChanged) {
    player({{"lang", "en"}});
    start();
    StringLocalized string("points", {1});
    string.appendString("!");
    EXPECT_EQ(string.value(), "1 Points!");
    // New parameters build the text afresh from the key, which drops the appended "!".
    string.apply({2});
    EXPECT_EQ(string.value(), "2 Points");
    // The local text takes the place of {0}, giving "Many Points".
    string.setLocalText("Many");
    EXPECT_EQ(string.value(), "Many Points");
    string.setKey("missing");
    EXPECT_EQ(string.value(), "missing");
}

TEST_F(Localization, LabelsFollowTheTexts) {
    // The parent fills {0} with the player's name. The child has a label of its own, but its
    // textDisplays sends its text to the label of "greeting".
    Object& object = Template::read("greeting", R"({"name": "greeting", "Label": {}, "MonoTextLocalized":
        {"_textDisplay": "points", "_values": [{"type": "UserName"}]}, "children": [{"name": "other", "Label": {},
            "MonoTextLocalized": {"_textDisplay": {"key": "english", "textDisplays": ["greeting"]}}}]})")
                         ->copy();
    // While inactive, the child cannot write over the parent's text, so that can be checked first.
    object.child("other")->setActive(false);
    frames();
    EXPECT_EQ(object.get<Label>()->text(), "");  // of nobody
    player({{"lang", "en"}, {"name", "Ann"}});
    start();
    // The name goes in as literal markup, so the expected text has to be built the same way.
    EXPECT_EQ(object.get<Label>()->text(), Markup::literal("Ann") + " Points");
    object.child("other")->setActive(true);
    frames();
    EXPECT_EQ(object.get<Label>()->text(), "Only here");
}

TEST_F(Localization, TextsMayBringTheirStyle) {
    player({{"lang", "de"}});
    start();
    Label& label = Object::make("label").add<Label>();
    auto show = [&](const Value& raw) {
        TextLabelExtensions::SetTextProperties(label, raw);
        return label.text();
    };
    // The raw string holds a backslash and an n, which a plain text turns into a line break. In
    // the map below the same two characters stay as they are.
    EXPECT_EQ(show(R"(two\nlines)"), "two\nlines");
    // An opening brace alone does not make a map: what cannot be read as one is shown unchanged.
    EXPECT_EQ(show("{no map"), "{no map");
    EXPECT_EQ(show(7), "7");
    EXPECT_EQ(show(R"({"en": "Sale", "de": "An\\ngebot"})"), R"(An\ngebot)");
    EXPECT_EQ(show(Map{{"en", "Sale"}, {"m_de", "Angebot"}}), "Angebot");
    EXPECT_EQ(label.options().overflow, TextOverflow::Show);
    // Style values may come as strings: "60" becomes 60 and "TRUE" becomes true, while "yes" does
    // not switch wrapping on. There is no German text here, so the English one is shown.
    EXPECT_EQ(show(Json::read(R"({"en": "Sale", "style": {"font_size": "60", "auto_size": "TRUE", "alignment": "Left",
                                  "wrapping": "yes", "margins": "1,2,3"}})")),
              "Sale");
    const TextOptions& options = label.options();
    EXPECT_EQ(options.size, 60);
    EXPECT_TRUE(options.autoSize);
    EXPECT_FALSE(options.wrap);
    EXPECT_EQ(options.align, TextAlign::Left);
    EXPECT_EQ(options.overflow, TextOverflow::Ellipsis);
    // The third number of "1,2,3" is the right margin, and it counts although there is no fourth.
    EXPECT_EQ(options.marginRight, 3);
    show(R"({"en": "An\\noffer", "style": {"parse_esc_character": "true", "vert_mapping": "Text"}})");
    // These settings are read through the label's field descriptions, whose write() returns the
    // current value.
    EXPECT_EQ(Label::info.field("_escapes")->write(&label), Value(true));
    EXPECT_EQ(Label::info.field("_fillDown")->write(&label), Value(2));
}
