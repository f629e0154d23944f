// What comes by the social network: presents, of which a player may accept a few each day, and whom he has written to.
#include "base/text/strings.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/settling.hpp"
#include "services/practice/practice_gift.hpp"

namespace {
constexpr int64_t lasts = 7;  // days

void acceptGift(CommandCall& call) {
    constexpr int acceptedBefore = -2, enoughForToday = -3;
    Text id(call.text("requestId"));
    std::optional<PracticeGift> gift = PracticeGift::read(id);
    call.need(gift && gift->day <= call.today() && gift->day > call.today() - lasts);
    call.need(call.definitions.rows("practice_friends").has(gift->sender.view()));
    call.need(!call.me()["_network_gifts"]->get(id), acceptedBefore);
    TabulonMLPtr limit = Helpers::settingZML("fb_gifts_req");
    call.need(Helpers::settingBool("fb_gifts", true) && (!limit || limit->canAfford()), enoughForToday);

    TypeRowPtr reward = TypeSelect::Select("facebook_gifts")->weightedRandom("weight");
    call.me()["_network_gifts"]->getOrCreateKey(id)->set("day", gift->day);
    call.me().personal()->set("gifts_accepted", call.me().personal()->getInt("gifts_accepted") + 1);
    call.reward(reward->getRaw("payout"));
    call.reply.set("reward_id", reward->id());
}

void rememberSent(CommandCall& call) {
    constexpr size_t atATime = 50;
    std::vector<std::string_view> who = Strings::split(call.text("who"), ",");
    call.need(who.size() <= atATime);
    for (std::string_view id : who) {
        call.need(call.definitions.rows("practice_friends").has(id));
        call.me()["_network_sent"]->getOrCreateKey(Text(id))->set("day", call.today());
    }
}

void tellSent(CommandCall& call) {
    List who;
    for (TabulonRow& row : call.me()["_network_sent"])
        if (row.getLong("day") == call.today()) who.add(row.rowKey());
    call.reply.set("who", who);
}

const Command networkCommands[] = {
    {"FacebookGiftsAccept", acceptGift}, {"FacebookGiftsSent", rememberSent}, {"FacebookGiftsSync", tellSent}};

void forget(CommandCall& call, const char* rowSet, int64_t before) {
    std::vector<TabulonRowPtr> old;
    for (auto& [key, row] : call.me()[rowSet]->rows())
        if (row->getLong("day") < before) old.push_back(row);
    for (const TabulonRowPtr& row : old) call.me()[rowSet]->delete_(row.get());
}

const Settling newDay("network gifts", [](CommandCall& call, Elapsed time) {
    if (time.times(86400) == 0) return;
    if (call.me().personal()->getInt("gifts_accepted") > 0) call.me().personal()->set("gifts_accepted", 0);
    forget(call, "_network_gifts", call.today() - lasts);
    forget(call, "_network_sent", call.today());
});
}  // namespace
