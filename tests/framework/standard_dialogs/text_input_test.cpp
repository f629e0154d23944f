/*
 * Types into the two text dialogs and checks what they save, refuse and say about it. Both share
 * their limits on length and value, but ModalSetField mostly closes after a refusal, while
 * ModalUserInput stays open for another try. Most tests open a dialog with setField() or askUser()
 * and pass the typed text to save(), whose result joins the saved text, any message and whether
 * the dialog stayed.
 */
#include "engine/ui/input_field.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/standard_dialogs/modal_set_field.hpp"
#include "framework/standard_dialogs/modal_user_input.hpp"
#include "tests/framework/content_test.hpp"

namespace {
using EditType = ModalTextInput::EditType;

class TextInputTest : public ContentTest {
protected:
    TextInputTest()
        : ContentTest({{"modal_message", "modal/modalMessage"},
                       {"modal_set_field", "modal/modalSetField"},
                       {"modal_user_input", "modal/modalUserInput"}}) {}

    void setField(EditType type, int32_t max, int32_t min, const char* original = "") {
        ModalSetField::Make(original, "Name", [this](const Text& text) { tell(text); }, type, max, min);
        robot.run(0.8);
    }
    void askUser(std::function<void(ModalUserInput&)> setUp, const char* original = "") {
        ModalUserInput::Make(
            original, StringLocalized("modal_setting_set_name"), [this](const Text& text) { tell(text); },
            std::move(setUp));
        robot.run(0.8);
    }
    // What was saved, what the player was told, and whether he can go on writing.
    std::string save(const std::string& typed) {
        // The original text is selected and erased first, so the result depends on the typed text
        // alone.
        robot.press(Key::SelectAll);
        robot.press(Key::Backspace);
        robot.type(typed);
        EXPECT_TRUE(robot.tap("save"));
        robot.run(0.1);
        std::string result = take();
        // The message lies over the dialog, so it is read and closed before looking at whether the
        // dialog stays.
        if (auto* message = open<ModalMessage>()) {
            result += "\"" + text("panel/message") + "\" ";
            message->closeNoAnimation();
        }
        robot.run(0.8);
        // Has to be asked before CloseAll, which clears the screen for the next case.
        bool stays = open<ModalTextInput>();
        MonoModal::CloseAll();
        robot.run(0.8);
        return result + (stays ? "stays" : "closes");
    }
};

// The flag is made of two code points and the owl of one outside the basic plane, so counting
// bytes, UTF-16 units or code points would give more than one for at least one of them.
const std::string flag = "🇩🇪", owl = "🦉";
}  // namespace

TEST_F(TextInputTest, AFieldIsSavedWhenItsLengthFits) {
    setField(EditType::SingleLine, 5, 3, "old");
    EXPECT_EQ(text("ribbon/title"), "Name");
    // Three of the five characters are taken by "old"; "er" uses up the other two.
    EXPECT_EQ(text("counter/left"), "2");
    robot.type("er");  // the cursor is there already
    EXPECT_EQ(text("counter/left"), "0");
    robot.press(Key::Enter);
    robot.run(0.8);
    EXPECT_EQ(take(), "older ");
    EXPECT_EQ(open<ModalSetField>(), nullptr);

    setField(EditType::SingleLine, 5, 3);
    EXPECT_EQ(save("ab"), "\"Please use 3 to 5 characters.\" closes");
    setField(EditType::SingleLine, 5, 3);
    // A text that is too short closes this dialog, but one that is too long keeps it open.
    EXPECT_EQ(save("abcdefghi"), "\"Please use 3 to 5 characters.\" stays") << "pasted in one go";
    // A maximum of 0 with a minimum of -1 sets no limits, so there is no counter and even an empty
    // text is saved.
    setField(EditType::MultiLine, 0, -1);
    EXPECT_EQ(Scene::current().find("counter"), nullptr);
    EXPECT_EQ(save(""), " closes");
}

TEST_F(TextInputTest, EmojisCountAsOne) {
    setField(EditType::SingleLine, 3, 1);
    // The limit of 3 is reached with the "a", so the "b" is not taken. Backspace then frees one
    // place for the "c".
    for (const std::string& typed : {flag, owl, std::string("a"), std::string("b")}) robot.type(typed);
    EXPECT_EQ(open<ModalTextInput>()->text(), Text(flag + owl + "a"));
    EXPECT_EQ(text("counter/left"), "0");
    robot.press(Key::Backspace);
    robot.type("c");
    EXPECT_EQ(open<ModalTextInput>()->text(), Text(flag + owl + "c"));
}

TEST_F(TextInputTest, NumbersKeepTheirBounds) {
    struct Case {
        const char* typed;
        int32_t max, min;
        const char *field, *user;
    };
    // A bound of -1 is no bound, and the message names just the other one. Leading zeros go, so
    // 007 is saved as 7. The number of ten digits exceeds 2147483647, the largest int32_t, and is
    // still answered like 41; with eleven digits, or none, the field dialog stays open too.
    const Case cases[] = {
        {"7", 40, 0, "7 closes", "7 closes"},
        {"007", 40, 0, "7 closes", "7 closes"},
        {"41", 40, 0, "\"Please choose a number from 0 to 40.\" closes",
         "\"Please choose a number from 0 to 40.\" stays"},
        {"-1", 40, 0, "\"Please choose a number from 0 to 40.\" closes",
         "\"Please choose a number from 0 to 40.\" stays"},
        {"1", -1, 2, "\"Please choose 2 or more.\" closes", "\"Please choose 2 or more.\" stays"},
        {"9", 8, -1, "\"Please choose 8 or less.\" closes", "\"Please choose 8 or less.\" stays"},
        {"9999999999", 40, 0, "\"Please choose a number from 0 to 40.\" closes",
         "\"Please choose a number from 0 to 40.\" stays"},
        {"12345678901", 40, 0, "\"Please choose a number from 0 to 40.\" stays",
         "\"Please choose a number from 0 to 40.\" stays"},
        {"", 40, 0, "\"Please choose a number from 0 to 40.\" stays", "\"Please choose a number from 0 to 40.\" stays"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.typed);
        // The original 3 lies within the bounds in most cases, yet a refusal must not save it in
        // place of the typed text.
        setField(EditType::Integer, test.max, test.min, "3");
        EXPECT_EQ(save(test.typed), test.field);
        askUser([&](ModalUserInput& modal) {
            modal.initEditType(EditType::Integer).setNumericValueBounds(test.max, test.min);
        });
        EXPECT_EQ(save(test.typed), test.user);
    }
}

TEST_F(TextInputTest, ThePlayerIsAskedUntilItWillDo) {
    *ModalUserInput::HasProfanity = [](const Text& text) { return text == "blast"; };
    auto name = [](ModalUserInput& modal) { modal.setCharacterCountBounds(6, 3); };
    askUser(name);
    EXPECT_EQ(text("ribbon/title"), "Your Name");
    EXPECT_EQ(save("ab"), "\"Please use 3 to 6 characters.\" stays");
    askUser(name);
    EXPECT_EQ(save("abcdefgh"), "\"Please use 3 to 6 characters.\" stays");
    askUser(name);
    // Five letters fit the limits of 3 to 6, so it is the profanity check that refuses this.
    EXPECT_THAT(save("blast"), testing::HasSubstr("Tilde has blushed"));
    askUser(name);
    EXPECT_EQ(save("Tilde"), "Tilde closes");
}
