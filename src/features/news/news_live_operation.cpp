/*
 * Copies an article's fields out of its data once, in init, and reads from the player's scheduler
 * row whether he has seen it and been paid. The texts stay as written, so whoever shows them
 * localizes them.
 */
#include "features/news/news_live_operation.hpp"

#include "common/base/conversions.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"

const ClassInfo NewsLiveOperation::info("NewsLiveOperation", &LiveOperation::info, makes<NewsLiveOperation>());

void NewsLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperation::init(item, registry);
    auto text = [this](std::string_view key) { return Convert::text(data()[key]); };
    _title = text("title");
    _description = text("description");
    _buttonText = text("button_text");
    _promoArt = data()["promo_art"];
    _layoutType = text("layout_type");
    _tabIcon = text("tab_icon");
    _saleText = text("sale_text");
    _prefabKey = text("prefab_key");
    _payout = data()["payout"];
    _popupQueue = Helpers::ToInt32(data()["popup_queue"]) == 1;
}

bool NewsLiveOperation::hasSeen() const {
    return schedulerDataRow()->getString("has_seen") == "1";
}

bool NewsLiveOperation::hasPaid() const {
    return schedulerDataRow()->getInt("has_paid") != 0;
}

// With both a "prefab_key" and a "payout" this is false, and the button opens the dialog instead.
bool NewsLiveOperation::holdsPresent() const {
    return active() && _prefabKey.empty() && !_payout.none() && !hasPaid();
}

// For "show_once" the key's presence counts; its value is not read.
bool NewsLiveOperation::available() const {
    if (data().has("show_once") && hasSeen()) return false;
    return !data().has("min_level") || Game::Me()->getLevel() >= Helpers::ToInt32(data()["min_level"]);
}
