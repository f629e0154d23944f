// Players who invite others: each new player tells once by whose link he came, and his host is rewarded for the goals
// that he reaches.
#include "server/commands/social/invitations.hpp"

#include <algorithm>

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/letters/letters.hpp"
#include "server/commands/others.hpp"
#include "server/regulars/regulars.hpp"

namespace {
constexpr const char* openedBy = "invited_by";

// Lists of reward ids, which rows keep as JSON.
List listIn(const TabulonRow& row, const Text& column) {
    return listIn(Json::read(row.getString(column)));
}
bool holds(const List& list, int32_t reward) {
    return std::ranges::count(list, Value(reward)) > 0;
}
void add(TabulonRow& row, const Text& column, int32_t reward) {
    List list = listIn(row, column);
    list.add(reward);
    row.set(column, Json::write(list));
}

User* personCalled(CommandCall& call, int64_t id) {
    StoredObjects::Name name{"user", std::to_string(id)};
    if (id == call.player() || Regular::find(id) || call.store.objects.row(name, "users", "").empty()) return nullptr;
    return &static_cast<User&>(call.world.object(name));
}

// Who has begun without a link may still come by one, as long as he is new here.
void settleHost(CommandCall& call, int64_t host) {
    TabulonRowPtr own = call.me().personal();
    User* inviter = personCalled(call, host);
    if (inviter) tellAbout(call, inviter->id().string());
    bool isNew = call.me().getLevel() < 2;
    if (own->getBool("attribution") || (isNew && !inviter)) return;
    own->set("attribution", 1);
    if (!isNew) return;
    own->set("referred_by", host);
    (*inviter)["referred_users"]->getOrCreate(call.me().id())->set("time", call.now);
}

void rewardReached(CommandCall& call) {
    TypeRowPtr reward = call.needRow("referral_rewards", "referralRewardType");
    TabulonRowPtr own = call.me().personal();
    User* host = personCalled(call, own->getLong("referred_by"));
    call.need(host && !holds(listIn(*own, "referral_goals"), reward->id()) && reward->getZML("req")->canAfford());
    add(*own, "referral_goals", reward->id());
    add(*(*host)["referred_users"]->getOrCreate(call.me().id()), "rewards", reward->id());
}

void claimReward(CommandCall& call) {
    TypeRowPtr reward = call.needRow("referral_rewards", "referralRewardType");
    TabulonRowPtr guest = call.me()["referred_users"]->get(Text(std::to_string(call.number("referredUserId"))));
    call.need(guest != nullptr);
    List waiting = listIn(*guest, "rewards");
    call.need(holds(waiting, reward->id()));
    List left;
    for (const Value& other : waiting)
        if (other != Value(reward->id())) left.add(other);
    guest->set("rewards", Json::write(left));
    add(*guest, "collected", reward->id());
    call.reward(reward->getRaw("payout"));
}

const Command invitationCommands[] = {
    {"ReferralsCreateLink",
     [](CommandCall& call) {
         call.me().personal()->set("referral_url",
                                   Helpers::settingString("referral_page", "").string() + call.me().id().string());
     }},
    {"ReferralsNames",
     [](CommandCall& call) {
         for (TabulonRow& guest : call.me()["referred_users"]) tellAbout(call, guest.getString("userid").string());
     }},
    {"ReferralsAttribution", [](CommandCall& call) { settleHost(call, call.number("userid")); }},
    {"AttributionReferralCheck",
     [](CommandCall& call) { settleHost(call, call.me()["_identifiers"]->getOrCreate(openedBy)->getLong("value")); }},
    {"ReferralsRewardReached", rewardReached},
    {"ReferralsRewardClaim", claimReward},
};
}  // namespace

void rememberInvitation(CommandCall& call, std::string_view openedWith) {
    if (std::optional<int64_t> host = Convert::integer(Json::read(openedWith)["ref"]))
        call.me()["_identifiers"]->getOrCreate(openedBy)->set("value", std::to_string(*host));
}

void leavePrizesToHost(CommandCall& call) {
    constexpr int32_t fromGuest = 19034;
    User* host = personCalled(call, call.me().personal()->getLong("referred_by"));
    TabulonRowPtr guest = host ? (*host)["referred_users"]->get(call.me().id()) : nullptr;
    TabulonMLPtr prizes = TabulonML::Make(List());
    if (guest)
        for (TypeRow& reward : TypeSelect::Select("referral_rewards"))
            if (holds(listIn(*guest, "rewards"), reward.id())) prizes->merge(reward.getZML("payout"));
    if (!prizes->tokens().empty()) sendLetter(call, *host, {.text = fromGuest, .gift = prizes->asArray()});
}
