#pragma once

#include "display/connection/modal_connection_error.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/scene/scene.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "tests/journeys/support/round_journey.hpp"

// A journey in which something is bought, at the prices of prices.tsv whatever the shop asks today.
class BuyingJourney : public RoundJourney {
protected:
    BuyingJourney();

    static constexpr int tokens = 27, pink = 14;
    static constexpr int64_t purse = 12'400;   // of a settled player
    static constexpr int64_t vipThanks = 500;  // of the first VIP level, for the first five dollars

    static bool hasTile(int item) { return Scene::current().find(tile(item)); }
    void tapBuy(int item, int taps = 1) { taps == 1 ? void(tap(tile(item) + "/buy")) : tapTwice(tile(item) + "/buy"); }
    void tapTwice(const std::string& path) {
        run(1);
        Object* button = Scene::current().find(path);
        ASSERT_TRUE(button) << path;
        Vec2 middle = button->worldPosition() + Vec2{0, 10};
        robot.tapAt(middle);
        robot.tapAt(middle);
    }

    void claim(Where where = Where::current()) {
        waitFor([&] { return dialog<ModalItemsReceived>(); }, 20, where);
        run(2);
        for (auto* below : Scene::current().findComponents<ShopItemButtonMachine>())
            if (Object* drop = below->object().child("waiting")) EXPECT_FALSE(drop->active()) << "for what he has";
        tapText("button_collect", where);
        waitFor([&] { return !dialog<ModalItemsReceived>(); }, 10, where);
        for (auto& below : MonoModal::OpenModals())
            if (below->closing()) EXPECT_EQ(below->rootCanvasGroup().alpha(), 0) << "it lights up once more";
        run(2);
    }
    // The connection is lost while the store's sheet is open, and comes back.
    void payAcrossACut(Where where = Where::current()) {
        cutConnection();
        tapText("practice_purchase_buy", where);
        waitFor([&] { return dialog<ModalConnectionError>(); }, 30, where);
        restoreConnection();
        tap("retry", where);
        claim(where);
    }

private:
    static std::string tile(int item) { return "ChickletShopItem-" + std::to_string(item); }
};
