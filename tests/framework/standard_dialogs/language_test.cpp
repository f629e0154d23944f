/*
 * Opens the language dialog on a small table of languages and follows a pick through to the
 * server's answer. The player's language is English and the device's is German, so the tests can
 * tell which of them marks an entry and which one sets the order. A refusal has to leave the
 * dialog working, while an accepted pick updates the player's row, turns the texts and takes the
 * dialog away.
 */
#include "common/localization/localizations.hpp"
#include "engine/ui/button.hpp"
#include "framework/standard_dialogs/modal_language_select.hpp"
#include "tests/framework/content_test.hpp"

namespace {
class LanguageTest : public ContentTest {
protected:
    LanguageTest() : ContentTest({{"modal_languages", "modal/modalLanguages"}}) {
        TypeSelect::Singleton().register_("languages", TypeTable::make("languages", *read(R"({
                "1": {"id": 1, "code": "en", "name": "English", "active": 1},
                "2": {"id": 2, "code": "de", "name": "Deutsch", "active": 1},
                "3": {"id": 3, "code": "fr", "name": "Français", "active": 0},
                "4": {"id": 4, "code": "es", "name": "Español", "active": 1}})")
                                                                                         .ifMap()));
        TypeSelect::Singleton().register_("localizations_2", TypeTable::make("localizations_2"));
        Game::Me()->defaultRow()->set("lang", "en");
        Localizations2::Initialize([] {});
        PlatformProfile::current().language = "German";
        ModalLanguageSelect::Make();
        robot.run(0.8);
    }
    // In their order, the one that is in use in brackets.
    static std::string languages() {
        std::string all;
        // StateOther is shown on the languages that are not in use, so the brackets go to the one
        // where it is hidden.
        for (auto* item : Scene::current().findComponents<ChickletLanguageSelect>()) {
            std::string name = item->type()->getString("name").string();
            all += item->object().child("StateOther")->active() ? name + " " : "[" + name + "] ";
        }
        return all;
    }
};
}  // namespace

TEST_F(LanguageTest, TheDevicesOwnComesFirst) {
    // German moves ahead of English, the others keep the order of the table, and the inactive
    // French is left out.
    EXPECT_EQ(languages(), "Deutsch [English] Español ");
    EXPECT_EQ(text("ribbon/title"), "Language");
}

TEST_F(LanguageTest, ARefusalLeavesTheDialogUsable) {
    answer = [](const Map&) { return R"({"code":-1})"; };
    // Forgets the posts made while setting up, so that commands() lists just what the tap sends.
    posts.clear();
    EXPECT_TRUE(robot.tap("StateOther/pick"));
    robot.run(0.8);
    EXPECT_EQ(commands(), "LangSet");
    EXPECT_EQ(Localizations2::MyLanguageCode(), "en");
    EXPECT_EQ(Scene::current().find("panel/loading"), nullptr);
    EXPECT_TRUE(robot.tap("panel/close"));
    robot.run(0.8);
    EXPECT_EQ(open<ModalLanguageSelect>(), nullptr);
}

TEST_F(LanguageTest, APickTurnsAllTexts) {
    answer = [](const Map& post) -> std::string {
        // The new language is written for the post that carries it; other posts get a bare
        // success.
        if (post["lang"] != Value("de")) return R"({"code":1})";
        return R"({"code":1,"ins":[{"0":"update","meta":{"object":"user","object_id":"42","row_set":"users","key":""},
                   "data":{"lang":"de"}}]})";
    };
    EXPECT_TRUE(robot.tap("StateOther/pick"));
    robot.run(0.8);
    EXPECT_EQ(Localizations2::Get("settings_language"), "Sprache");
    EXPECT_EQ(open<ModalLanguageSelect>(), nullptr) << "it has gone with the old screen";
}
