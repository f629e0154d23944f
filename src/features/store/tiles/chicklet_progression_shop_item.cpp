#include "features/store/tiles/chicklet_progression_shop_item.hpp"

#include "base/value/convert.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/image.hpp"
#include "framework/core/countdown.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/rewards/login_reward_groups.hpp"

using ShopTile = ChickletProgressionShopItem;
using DailyTile = ChickletProgressionShopLoginItem;

const ClassInfo ShopTile::info("ChickletProgressionShopItem", &ChickletShopItem1::info, makes<ShopTile>(),
                               {field("_onePayout", &ShopTile::_onePayout), field("_twoPayout", &ShopTile::_twoPayout),
                                field("_threePayout", &ShopTile::_threePayout), field("_top", &ShopTile::_top),
                                field("_bottom", &ShopTile::_bottom),
                                field("_mostPopularBanner", &ShopTile::_mostPopularBanner),
                                field("_bestValueBanner", &ShopTile::_bestValueBanner),
                                field("_tile", &ShopTile::_tile)});
const ClassInfo DailyTile::info("ChickletProgressionShopLoginItem", &ShopTile::info, makes<DailyTile>(),
                                {field("_localizedLockedText", &DailyTile::_localizedLockedText)});

namespace {
bool isBingoTokens(TabulonML& token) {
    auto* cell = dynamic_cast<TabulonMLLeafCell*>(&token);
    return cell && cell->rowSet() == Constants::Currencies::TableName &&
           Convert::integer32(cell->rowKey()) == Constants::Currencies::BingoTokenId;
}
}  // namespace

void ShopTile::setupChicklet() {
    ChickletShopItem1::setupChicklet();
    if (_mostPopularBanner && _bestValueBanner) {
        _mostPopularBanner->setActive(_item->getInt("featured") == 1);
        _bestValueBanner->setActive(_item->getInt("featured") == 2);
    }
    showPayout(_item->payout());
    _item->onNewPrice.add(this, [this] { showPayout(_item->payout()); });
}

void ShopTile::showPayout(const TabulonMLPtr& payout) {
    for (const auto& line : {_onePayout, _twoPayout, _threePayout, _top, _bottom})
        if (line) line->clear();
    std::vector<TabulonMLPtr> things = payout->tokens();
    if (things.empty()) return;
    if (things.size() <= 3) {
        MLDisplay* lines[] = {_onePayout.get(), _twoPayout.get(), _threePayout.get()};
        if (MLDisplay* line = lines[things.size() - 1]) line->show(payout);
    } else if (_top && _bottom) {
        for (const TabulonMLPtr& thing : things)
            (isBingoTokens(*thing) ? _top : _bottom)
                ->show(TabulonML::Make(List{thing->asArray()}), MLDisplay::Shown::Keep);
    }
}

void ShopTile::setTint(const Colour& tint) {
    if (_tile) _tile->setColour(tint);
}

// So often a day

TabulonRowPtr refillOf(const ShopItem& item) {
    return (*Game::Me())["login_reward_groups_2"]->where("type_id", "=", item.getInt("login_reward_group"))->first();
}

void DailyTile::setupChicklet() {
    _hideOnUnavailable = false;
    ShopTile::setupChicklet();
}

void DailyTile::updateItemDisplay() {
    ShopTile::updateItemDisplay();
    _t.dispose();
    if (locked()) _t = eachSecond(this, [this] { tick(); });
}

void DailyTile::tick() {
    TabulonRowPtr refill = refillOf(*_item);
    int32_t left = refill ? refill->getInt("next_claim_time") - ServerTime::Now() : 0;
    _localizedLockedText.apply({Helpers::TimeToHuman(std::max(left, 1))});
    if (!refill || left > 0 || _claiming) return;

    // One that was refused is not asked for again while this tile stands.
    auto answered = whileAlive(this, [this](const ServerRequest& reply) {
        _claiming = !reply.wasSuccessful();
        _item->checkAvailable();
    });
    _claiming = LoginRewardGroups::LoginRewardGroupClaim(Convert::needInteger32(refill->rowKey()), answered,
                                                         {{"item_conversions_auto", "1"}}) == LoginRewardGroups::Sent;
}
