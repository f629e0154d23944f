/*
 * Drops confetti over a dialog and checks that it cleans up after itself. Both tests register
 * small prefabs first, because the confetti is made from them by name. They then count the
 * dialog's children while time passes, and finally search the scene for a leftover component.
 */
#include "fx/confetti/shared_confetti.hpp"

#include "tests/framework/ui_test.hpp"

TEST_F(UiTest, ConfettiFallsInRowsAndLeavesNothingBehind) {
    prefab("shared/sharedConfettiv2", R"({"SharedConfettiv2": {}})");
    prefab(
        "shared/sharedConfettiImage",
        R"({"name": "piece", "anchor": "top-left", "Image": {}, "SharedConfettiImage": {"_confettiImage": "piece"}})");
    struct Case {
        int columns, rows;
        size_t pieces;
    };
    // A grid holds fewer pieces than columns times rows: 6 by 6 gives 33, and a single column
    // gives none.
    for (auto [columns, rows, pieces] : {Case{6, 6, 33}, {12, 12, 138}, {3, 6, 11}, {1, 6, 0}}) {
        Object& dialog = Object::make("dialog", CanvasManager::GetLayer(CanvasManager::Layer::UI));
        SharedConfettiv2::Make(&dialog, {"a", "b"}, {Colour::hex(0xff0000)}, 0.1f, 0.5f, columns, rows, 1, -1);
        ASSERT_EQ(dialog.childCount(), pieces) << columns;
        std::vector<Object*> fallen = dialog.children();
        // With no pieces the body is skipped, so fallen[0] is not read from an empty list.
        for (Object* piece : fallen) {
            EXPECT_GT(piece->anchoredPosition().y, 90);
            EXPECT_EQ(piece->scale(), fallen[0]->scale());
            EXPECT_EQ(piece->get<Image>()->colour(), Colour::hex(0xff0000));
        }
        seconds(4);
        EXPECT_EQ(dialog.childCount(), 0u);
        dialog.destroy();

        Object& left = Object::make("left early", CanvasManager::GetLayer(CanvasManager::Layer::UI));
        SharedConfettiv2::Make(&left, {"a"}, {}, 0.1f, 0.5f, columns, rows, -1, 1);
        seconds(2);
        // The parent goes while the effect may still be running, and the component must not
        // outlive it.
        left.destroy();
        seconds(2);
        EXPECT_EQ(Scene::current().findComponent<SharedConfetti>(), nullptr);
    }
}

TEST_F(UiTest, SlowlySprinkledConfettiGoesOnToItsLastRow) {
    prefab("shared/sharedConfettiv2", R"({"SharedConfettiv2": {}})");
    prefab("shared/sharedConfettiImage", R"({"SharedConfettiImage": {}})");
    Object& dialog = Object::make("dialog", CanvasManager::GetLayer(CanvasManager::Layer::UI));
    // One row of two pairs of pieces; each has long fallen when the next comes.
    SharedConfettiv2::Make(&dialog, {"a"}, 0.1f, 0.5f, 4, 2, 1, 1, 4, 500)->startConfetti();
    // At 3 s the first pair is gone and the second has not come; at 4.2 s the second pair is
    // there.
    seconds(3);
    EXPECT_EQ(dialog.childCount(), 0u);
    seconds(1.2);
    EXPECT_EQ(dialog.childCount(), 2u);
    seconds(10);
    EXPECT_EQ(Scene::current().findComponent<SharedConfetti>(), nullptr);
}
