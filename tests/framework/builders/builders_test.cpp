/*
 * Makes the objects that build a screen's parts from templates, and checks what they made, when
 * they tell of it and what goes away with them. The prefabs and settings are written first, since
 * the builders look them up when they run. Some parts appear only after a few frames, so the
 * frames between a call and its check matter.
 */
#include "common/localization/mono_text_localized.hpp"
#include "engine/template/template.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/builders/content_replacer.hpp"
#include "framework/builders/lobby_invoker.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/input/event_mediator.hpp"
#include "framework/input/input_manager.hpp"
#include "tests/framework/ui_test.hpp"

TEST_F(UiTest, ALobbyOpensItsPartsAndTakesThemAlong) {
    prefab("seasonal_welcome_background", R"({"name": "season", "MonoModal": {"_isFullscreenModal": true}})");
    Object& screen = Object::make("contextWelcome");
    auto& lobby = screen.add<LobbyInvoker>();
    lobby.onPrefabCreated.add([this] { tell("created"); });
    frames();
    EXPECT_NE(lobby.target(), nullptr);
    // The background is a MonoModal, yet it is not counted among the open dialogs.
    EXPECT_TRUE(MonoModal::OpenModals().empty());
    EXPECT_EQ(take(), "created ");
    // Needed for the escape key to be handled at all. The press must not close the lobby's
    // background as it would a dialog.
    Object::make("keys").add<EventMediator>();
    (*InputManager::InputEscapeEvent)();
    EXPECT_NE(lobby.target(), nullptr);
    screen.destroy();
    frames();
    EXPECT_EQ(Scene::current().find("season"), nullptr);
    EXPECT_EQ(logged, "");
}

TEST_F(UiTest, ATutorialIsPlayedInItsOwnRoom) {
    for (const char* room : {"plain", "tutorial"})
        prefab(room, std::string(R"({"name": ")") + room + R"(", "MonoModal": {}})");
    auto& hall = Object::make("contextBingo").add<BingoHallInvoker>();
    hall.onRoomCreated.add([this](MonoModal& room) { tell(room.object().name()); });
    for (int without : {0, 1}) {
        // The row 482 decides: with 0 the tutorial round gets the room named by tutorial_room_key,
        // with 1 it keeps the room that was asked for, "plain".
        table("settings", (R"({"482": {"value": )" + std::to_string(without) +
                           R"(}, "a": {"name": "tutorial_room_key", "value": "tutorial"}})")
                              .c_str());
        hall.createBingoRoom("plain", BingoHallInvoker::Round::Tutorial);
        // The room is there at once, but onRoomCreated is told only some frames later.
        EXPECT_NE(hall.roomModal(), nullptr);
        frames();
        EXPECT_EQ(take(), "") << "it is being laid out";
        frames(2);
        EXPECT_EQ(take(), without ? "plain " : "tutorial ");
    }
}

TEST_F(UiTest, AuthorsRenameManyTextsAtOnce) {
    Files::resources().write("templates/old.json", R"({"name": "old",
        "ContentReplacer": {"_replaceThisValue": "old", "_putInThisValue": "new",
                            "_replacerList": [{"_localizationKey": "old_title_old", "_monoTextLocalized": "title"}]},
        "children": [{"name": "title", "Label": {}, "MonoTextLocalized": {"_textDisplay": "old_title_old"}}]})");
    // The key old_title_old holds the word twice, and both places are replaced.
    Object& made = Template::find("old")->copy();
    made.get<ContentReplacer>()->applyLocalizationSwap();
    EXPECT_EQ(made.child("title")->get<MonoTextLocalized>()->textDisplay().localizationsKey(), "new_title_new");
    // The template gives no folder for images, so this ends in a line in the log.
    made.get<ContentReplacer>()->applyNewImages();
    EXPECT_THAT(logged, testing::HasSubstr("'Folder Path' needs"));
    // Takes the component off its object at once, so it must not be used after this.
    made.get<ContentReplacer>()->DoneUpdatingContent();
    EXPECT_EQ(made.get<ContentReplacer>(), nullptr);
}
