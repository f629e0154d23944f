#include "features/social/referrals/referral_attribution.hpp"

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/config.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/social/referrals/referred_user.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/root/game.hpp"
#include "framework/root/start_up.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/social/friends.hpp"

const ClassInfo ReferralAttribution::info("ReferralAttribution", &Component::info, makes<ReferralAttribution>());
const ClassInfo ReferralCounter::info("ReferralCounter", &Component::info, makes<ReferralCounter>(),
                                      {field("counter", &ReferralCounter::counter),
                                       field("text", &ReferralCounter::text)});

std::set<int32_t> ReferredUser::listIn(const TabulonRow& row, std::string_view column) {
    std::set<int32_t> ids;
    Value list = row[column];
    if (list.ifText()) list = Json::read(list.text());
    if (const List* all = list.ifList())
        for (const Value& id : *all) ids.insert(Convert::integer32(id).value_or(0));
    return ids;
}

int32_t ReferredUser::waitingPrizes() {
    size_t prizes = 0;
    TabulonRowSet* invited = Game::Me() ? Game::Me()->getRowSet("referred_users") : nullptr;
    for (const TabulonRow& row : invited) prizes += ReferredUser(row).reached.size();
    return static_cast<int32_t>(prizes);
}

void ReferralAttribution::onStarted() {
    if (!Game::Me() || !std::ranges::count(TabulonAuthorityServer::Singleton().getDef("user"), "referred_users"))
        return;
    scanGoals();
    updatePendingPrizes();
    (*Game::Me())["referred_users"]->onUpdate.add(this, [this](TabulonRow*) { updatePendingPrizes(); });
}

void ReferralAttribution::scanGoals() {
    TabulonRowPtr own = Game::Me()->personal();
    if (std::exchange(_payoutListeners, true) || own->getInt("referred_by") == 0) return;
    std::set<int32_t> reported = ReferredUser::listIn(*own, "referral_goals");
    for (TypeRow& reward : TypeSelect::Select("referral_rewards"))
        if (!reported.contains(reward.id()) && reward.getZML("req")->canAfford())
            ServerBase::ReferralsRewardReached(reward.id());
}

void ReferralAttribution::updatePendingPrizes() {
    if (std::exchange(_pendingPrizes, ReferredUser::waitingPrizes()) != _pendingPrizes)
        onPendingPrizeCountChange(_pendingPrizes);
}

namespace {
// The page's own parameter, unless it is no number.
std::optional<Text> hostInLink() {
    std::optional<int64_t> host = Convert::integer(RunParameters::LaunchParam("ref"));
    return host ? std::optional<Text>(std::to_string(*host)) : std::nullopt;
}

const StartUp::Step referralStep(StartUp::Operation::ReferralCheck, ReferralCheck::Run);
}  // namespace

void ReferralCheck::Run(Action callback) {
    bool known = !Game::Me() || Game::Me()->personal()->getInt("attribution") != 0;
    if (known || !TypeSelect::Exists("referral_rewards")) return callback();
    if (Config::HardwarePlatform() != HardwarePlatform::WebGL)
        return ServerBase::AttributionReferralCheck([callback](const ServerRequest&) { callback(); });
    ServerBase::ReferralsAttribution(hostInLink());
    callback();
}

void ReferralCounter::onStarted() {
    auto* referrals = Context::Get<ReferralAttribution>();
    if (!referrals) return;
    setTo(referrals->pendingPrizeCount());
    referrals->onPendingPrizeCountChange.add(this, [this](int prizes) { setTo(prizes); });
}

void ReferralCounter::setTo(int prizes) {
    counter->setActive(prizes != 0);
    if (prizes != 0) text->setText(std::to_string(prizes));
}
