#include "features/passes/bingopass/offers/pass_dialogs.hpp"

#include <algorithm>

#include "common/base/conversions.hpp"
#include "common/format/durations.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/live/operations.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/rewards/mission_sync.hpp"

using Launch = ModalBingoPassLaunchV2;
using PassOffer = ModalBingoPassShopPremiumV2;

const ClassInfo Launch::info("ModalBingoPassLaunchV2", &MonoModal::info, makes<Launch>(),
                             {field("_panel", &Launch::_panel), field("_dauber", &Launch::_dauber),
                              field("_bingoBall", &Launch::_bingoBall), field("_seasonText", &Launch::_seasonText)},
                             {method("buttonTapped", &Launch::buttonTapped)});

void Launch::Make(Step<Launch> initialization, const Text& prefabKey) {
    MonoModal::Make<Launch>(std::move(initialization), prefabKey);
}

void Launch::make() {
    MonoModal::make();
    BingoPass pass(data());
    LiveOperation* season = pass.liveOp();
    if (!season) return close();
    _seasonText->setText(pass.season());
    pass.showPremiumHeadline(_bingoBall.get());
    pass.showFreeHeadline(_dauber.get());
    if (auto* missions = Context::Get<MissionSync>()) missions->autoMissionUpdate();
    _panel->setScale(0.001f);
    tween::scaleTo(_panel, 1, 0.5).ease(Ease::OutBack);

    // He goes on without the answer, which may wait behind all that his lobby asks for as he arrives.
    if (!season->hasSeen()) Server::LiveOpsEducationSeen(season->id(), Helpers::ToInt32((*data())["education_id"]));
}

void Launch::buttonTapped() {
    if (closing()) return;
    if (!findDialog<ModalBingoPassV2>())
        ModalBingoPassV2::Make([](ModalBingoPassV2& pass) { pass.nextFrame([&pass] { pass.tapInfo(); }); });
    Renderer::dissolve();
    close();
}

const ClassInfo ModalBingoPassAdvance::info("ModalBingoPassAdvance", &ModalShopItem1::info,
                                            makes<ModalBingoPassAdvance>(),
                                            {field("_step", &ModalBingoPassAdvance::_step)});

void ModalBingoPassAdvance::make() {
    ModalShopItem1::make();
    BingoPass pass(data());
    TabulonMLPtr rewards = TabulonML::Make(List());
    for (const RewardMilestonesPtr& row : {pass.basic, pass.premium})
        if (const Milestone* next = row->getNextMilestone(row->getItemCount()); next && row->isAvailable())
            rewards->merge(next->payout());
    _step->show(rewards);
    // By a tap before he left and came back. The next step is another offer.
    auto stepHasCome = [this, track = pass.basic.get(), points = pass.basic->getItemCount()] {
        if (!buying() && track->getItemCount() != points) close();
    };
    pass.basic->onProgressUpdated.add(this, stepHasCome);
    constexpr float fit = 3;  // rows, and the last step brings five
    _step->object().setScale(fit / std::max(fit, static_cast<float>(_step->chicklets().size())));
}

const ClassInfo PassOffer::info("ModalBingoPassShopPremiumV2", &ModalShopItem1::info, makes<PassOffer>(),
                                {field("_premiumCustomizationSlot", &PassOffer::_premiumCustomizationSlot),
                                 field("_freeCustomizationSlot", &PassOffer::_freeCustomizationSlot),
                                 field("_seasonText", &PassOffer::_seasonText),
                                 field("_timeLeft", &PassOffer::_timeLeft), field("_wholeRow", &PassOffer::_wholeRow)});

void PassOffer::make() {
    BingoPass pass(data());
    _seasonText->setText(pass.season());
    if (!settings().has("shop_item")) setShopItem(pass.row->getInt("shop_item_premium_id"));
    pass.showPremiumHeadline(_premiumCustomizationSlot.get());
    pass.showFreeHeadline(_freeCustomizationSlot.get());
    TabulonMLPtr all = TabulonML::Make(List());
    for (const Milestone* step : pass.premium->milestones()) all->merge(step->payout());
    _wholeRow->show(all);
    if (Ref<LiveOperation> season = pass.liveOp())
        eachSecond(this, [this, season] {
            if (season) _timeLeft->setText(Helpers::TimeToHuman(std::max(season->endTime() - ServerTime::Now(), 0)));
        });
    ModalShopItem1::make();
}
