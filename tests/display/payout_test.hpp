#pragma once

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "display/rules/ml_display.hpp"
#include "tests/framework/content_test.hpp"

// A player with 10 tokens and a table of what he can win.
class PayoutTest : public ContentTest {
protected:
    PayoutTest() : ContentTest({{"modal_currency_info", "modal/modalCurrencyInfo"}}) {
        auto table = [](const char* name, const char* rows) {
            TypeSelect::Singleton().register_(name, TypeTable::make(name, *read(rows).ifMap()));
        };
        table("currencies", R"({"10": {"sprite": "icons/chest-closed", "atob_receiver": "currency_10"},
            "14": {"name": "Pink Tickets", "sprite": "icons/ticket-pink", "atob_receiver": "currency_14"},
            "27": {"name": "Tokens", "sprite": "icons/token", "atob_receiver": "currency_27"}})");
        table("power_ups", R"({"3": {"sprite": "icons/power-up"}, "4": {"sprite": "icons/power-up"}})");
        settings(R"({"556": {"value": 1}})");
        tokens()->set("amount", 10);
        frames(3);
    }

    static TabulonRowPtr tokens() { return (*Game::Me())["currencies"]->getOrCreate(27); }
    static Object& layer() { return *CanvasManager::GetLayer(CanvasManager::Layer::UI); }

    // "27:4" gives 4 of that currency, "power_ups/3:2" 2 of that power-up.
    static TabulonMLPtr payout(std::string_view text, const Map& more = {}) {
        List tokens;
        for (std::string_view part : Strings::split(text, " ")) {
            size_t slash = part.find('/'), colon = part.find(':');
            bool currency = slash == part.npos;
            Map token{{"type", "cell"},
                      {"rowSet", currency ? "currencies" : part.substr(0, slash)},
                      {"rowKey", part.substr(currency ? 0 : slash + 1, colon - (currency ? 0 : slash + 1))},
                      {"column", "amount"},
                      {"operator", "+="},
                      {"target", *Convert::integer(part.substr(colon + 1))}};
            for (auto& [key, value] : more) token.set(key, value);
            tokens.add(token);
        }
        return TabulonML::Make(tokens);
    }
    static MLDisplay& display() {
        Object& made = Template::read("test", R"({"name": "display", "size": [900, 210],
            "Row": {}, "MLDisplay": {"_chickletTemplate": "chicklet/chickletMLToken"}})")
                           ->copy(&layer());
        return *made.get<MLDisplay>();
    }
    // The amounts of what is shown, in order.
    static std::string shown(const MLDisplay& display) {
        std::string all;
        for (Object* item : display.chicklets()) {
            auto* label = item->child("amount")->get<Label>();
            all += (all.empty() ? "" : " ") + (label->object().activeSelf() ? label->text().string() : "-");
        }
        return all;
    }
};
