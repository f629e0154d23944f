/*
 * Opens the message, question and help dialogs from the game's content folder, works them by taps
 * and the back key, and checks their texts, answers and closing. The fixture points the resources
 * at that folder and registers a small prefab table. A test makes a dialog, lets the robot run 0.8
 * seconds before it acts and again afterwards, and then reads through take() what the callbacks
 * told.
 */
#include "engine/files/desktop_folder.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/text/label.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_help_popup.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "tests/framework/ui_test.hpp"

// The dialogs as they are in the game's content, used as a player uses them.
class MessageTest : public UiTest {
protected:
    MessageTest() {
        Files::useResources(std::make_unique<DesktopFolder>("content/"));
        Map rows;
        for (auto [key, path] :
             {std::pair{"modal_message", "modal/modalMessage"}, {"modal_confirm", "modal/modalConfirm"}})
            rows.set(key, Map{{"id", static_cast<int64_t>(rows.size() + 1)}, {"key", key}, {"path", path}});
        TypeSelect::Singleton().register_("prefabs", TypeTable::make("prefabs", rows));
    }
    // Keeps the pointer and not a copy of the text, so pass string literals or something else that
    // outlives the dialog.
    Action tells(const char* what) {
        return [this, what] { tell(what); };
    }
    // Answers none both when the path finds nothing and when the object has no label, so a wrong
    // path fails the comparison and does not crash the test.
    static std::string text(const char* path) {
        Object* found = Scene::current().find(path);
        auto* label = found ? found->get<Label>() : nullptr;
        return label ? label->text().string() : "none";
    }
    static bool open() { return !MonoModal::OpenModals().empty(); }
    Robot robot;
};

TEST_F(MessageTest, AMessageIsDismissed) {
    ModalMessage::Make(StringLocalized("Hello"), [&](ModalMessage& modal) { modal.onClose.add(tells("on")); });
    EXPECT_EQ(text("panel/message"), "Hello");
    EXPECT_EQ(text("okay/label"), "OK");
    EXPECT_EQ(Scene::current().find("panel/head"), nullptr) << "no title, no ribbon";
    robot.run(0.8);
    EXPECT_TRUE(robot.tap("okay"));
    robot.run(0.8);
    EXPECT_EQ(take(), "on ");
    EXPECT_FALSE(open());

    // The button text given to Make wins over the one set in the callback: Go is shown, not Stay.
    ModalMessage::Make(StringLocalized("Bye"), StringLocalized("Go"), [](ModalMessage& modal) {
        modal.initTitle(StringLocalized("End"));
        modal.initButtonText(StringLocalized("Stay"));
    });
    EXPECT_EQ(text("okay/label"), "Go");
    EXPECT_EQ(text("ribbon/title"), "End");
    robot.press(Key::Back);
    robot.run(0.8);
    EXPECT_FALSE(open());

    ModalMessage::Make(StringLocalized("Late"), [](ModalMessage& modal) { modal.initSessionExpire(); });
    robot.run(0.8);
    EXPECT_TRUE(robot.tap("okay"));
    robot.run(0.8);
    // Confirming an expired session must ask the device to begin anew exactly once.
    EXPECT_EQ(ScriptedOutside::current()->calls("device", "beginAnew").size(), 1u);
}

TEST_F(MessageTest, AQuestionIsAnsweredOnce) {
    auto ask = [&](ModalConfirm1::OnYes onYes) {
        ModalConfirm1::Make(StringLocalized("Sure?"), [&](ModalConfirm1& modal) {
            modal.initYesButtonCallback(tells("yes"), onYes).initNoButtonCallback(tells("no"));
        });
        robot.run(0.8);
    };
    ask(ModalConfirm1::OnYes::Close);
    EXPECT_TRUE(robot.tap("yes"));
    robot.run(0.8);
    EXPECT_EQ(take(), "yes ");
    EXPECT_FALSE(open());

    ask(ModalConfirm1::OnYes::Close);
    EXPECT_TRUE(robot.tap("no"));
    robot.run(0.8);
    EXPECT_EQ(take(), "no ");

    ask(ModalConfirm1::OnYes::Close);
    robot.press(Key::Back);
    robot.run(0.8);
    EXPECT_EQ(take(), "") << "going back is no answer";
    EXPECT_FALSE(open());

    // With StayOpen the answer does not close the dialog, so further taps are possible; a second
    // yes and a no must still tell nothing. The result of the tap on no is left unchecked, as only
    // the silence counts, and the test has to close the dialog itself.
    ask(ModalConfirm1::OnYes::StayOpen);
    auto* modal = dynamic_cast<ModalConfirm1*>(MonoModal::OpenModals()[0].get());
    modal->tapYes();
    modal->tapYes();
    robot.tap("no");
    robot.run(0.8);
    EXPECT_EQ(take(), "yes ");
    EXPECT_TRUE(open());
    modal->close();
    robot.run(0.8);
    EXPECT_FALSE(open());
}

TEST_F(MessageTest, AHelpPopupNeedsNoTable) {
    // The fixture's table has no row for this dialog, and it must be made all the same. The tap
    // near the corner of the screen then closes it.
    ASSERT_NE(ModalHelpPopup::Make("Ink", {}, "It writes."), nullptr);
    EXPECT_EQ(text("panel/description"), "It writes.");
    robot.run(0.8);
    robot.tapAt({30, 30});
    robot.run(0.8);
    EXPECT_FALSE(open());
}
