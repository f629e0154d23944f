#include "features/passes/salon/modal_shop_designer_pass.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/leaves/compound.hpp"
#include "data/ml/ml_abstract_interface.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/passes/salon/salon_season.hpp"
#include "features/passes/salon/shared_designer_pass.hpp"
#include "features/store/offers/offer_view.hpp"
#include "framework/core/countdown.hpp"
#include "net/pipeline/server_time.hpp"

using SalonShop = ModalShopDesignerPass;

const ClassInfo SalonShop::info("ModalShopDesignerPass", &ModalShopItem1::info, makes<SalonShop>(),
                                {field("_timerText", &SalonShop::_timerText), field("_grid", &SalonShop::_grid),
                                 field("_chickletReward", &SalonShop::_chickletReward),
                                 field("_chickletRewardCustomization", &SalonShop::_chickletRewardCustomization),
                                 field("_chickletSpacer", &SalonShop::_chickletSpacer),
                                 field("_bundleView", &SalonShop::_bundleView),
                                 field("_bundleButton", &SalonShop::_bundleButton)},
                                {method("tapBuyBundleShopItem", &SalonShop::tapBuyBundleShopItem)});

namespace {
struct SeasonRewards {
    TabulonMLPtr looks = TabulonML::Make(List()), others = TabulonML::Make(List());

    void add(const RewardMilestones& track) {
        for (const Milestone* step : track.milestones())
            for (const TabulonMLPtr& token : step->payout()->tokens())
                add(std::dynamic_pointer_cast<TabulonMLLeaf>(token));
    }
    void add(std::shared_ptr<TabulonMLLeaf> token) {
        if (auto* dynamic = dynamic_cast<TabulonMLLeafAbstract*>(token.get())) token = dynamic->feature().display();
        if (token) (token->data()["rowSet"].text() == "customizations" ? looks : others)->merge(token);
    }
};
}  // namespace

void SalonShop::findAndDisplayShopItem() {
    findFeaturedEvent();
    toState<StateLoading>();
    SharedDesignerPassProgressManager::TryRolloverSeasonPass(whileAlive(this, [this] { showSeason(); }));
}

void SalonShop::findFeaturedEvent() {
    for (const Value& key : listIn(settings()["featured_vovudi_vevov"])) {
        const Map event = Helpers::GetPrefabData(key.text()).value_or(Map());
        if (LiveOps::FindItemByData(event) && event.has("acronym") && TabulonML::Make(event["active_ml"])->canAfford())
            setEventAcronym(Convert::text(event["acronym"]));
    }
}

void SalonShop::showSeason() {
    ModalShopItem1::findAndDisplayShopItem();
    if (_bundleView && settings().has("shop_item_bundle")) {
        _bundleItem = std::make_shared<ShopItem>(Helpers::ToInt32(settings()["shop_item_bundle"]));
        _bundleView->show(*_bundleItem);
    }
    showRewards();
    if (_logo && !EventAcronym->empty())
        Helpers::SetContent(_logo.get(), Helpers::getBundlePath(Constants::Settings::EventLogoPath, *EventAcronym));
    _passEnd = SalonSeason::passEnd();
    eachSecond(this, [this] { updateCountdown(); });
}

// The looks come first.
void SalonShop::showRewards() {
    RewardMilestones::ClearCache();
    SeasonRewards rewards;
    rewards.add(*SalonSeason::freeTrack());
    rewards.add(*SalonSeason::paidTrack());

    _grid->setChickletTemplateDefault(_chickletRewardCustomization);
    _grid->show(rewards.looks, MLDisplay::Shown::Keep);
    for (size_t filled = rewards.looks->tokens().size(); _chickletSpacer && 0 < filled && filled < RowLimit; ++filled)
        _chickletSpacer.get()->copy(&_grid->object());
    _grid->setChickletTemplateDefault(_chickletReward);
    _grid->show(rewards.others, MLDisplay::Shown::Keep);
}

void SalonShop::updateCountdown() {
    auto left = static_cast<double>(_passEnd - ServerTime::Now());
    if (left >= 1) _timerText->setText(StringLocalized("pass_season_ends", {Helpers::TimeToHuman(left)}).value());
}

void SalonShop::tapBuyBundleShopItem() {
    tryToBuy(_bundleItem, *_bundleButton);
}
