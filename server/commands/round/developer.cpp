// A developer's way to each kind of round, whatever the settings say.
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/round/grading.hpp"
#include "server/commands/round/happenings.hpp"
#include "server/commands/round/winnings.hpp"

namespace {
constexpr const char* wishedKind = "dev_next_round";

void wishNextRound(CommandCall& call) {
    call.need(call.me().isDev());
    std::string_view kind = call.text("kind");
    auto hold = [&](int32_t currency, bool one) {
        call.me()["currencies"]->getOrCreate(currency)->set("amount", one ? 1 : 0);
    };
    hold(Constants::Currencies::GuaranteedBingoId, kind == "Guaranteed" || kind == "Tutorial" || kind == "Reminder");
    hold(Constants::Currencies::TutorialRoundId, kind == "Tutorial");
    hold(Constants::Currencies::EasyRoundId, kind == "Easy");
    call.me().personal()->set("next_rigged_id", kind == "Rigged" ? 1 : 0);
    call.me().personal()->set(Helpers::PersonalDevGradeFlag, kind == "Graded" ? 1 : 0);
    call.me().personal()->set(wishedKind, kind);
}
const Command devNextRound("DevNextRound", wishNextRound);

// The same finds, by another way onto the cards.
void dropItems(Map& reply) {
    Map drops;
    Value generated = reply["itemsGenerated"];
    for (auto& [card, items] : *generated.ifMap()) {
        List dropped;
        for (const Value& item : *items.ifList()) {
            Map one = *item.ifMap();
            one.set("prefab", TypeSelect::Select("lo_item_generation", one["id"])->getString("prefab"));
            dropped.add(one);
        }
        drops.set(card, Map{{"lo_item_generation", dropped}});
    }
    reply.remove("itemsGenerated");
    reply.set("itemDrops", drops);
}

const Hearing<RoundBegan> grantWish([](CommandCall& call, const RoundBegan& round) {
    TabulonRowPtr personal = call.me().personal();
    Text kind = personal->getString(wishedKind);
    if (kind == "Planned")
        call.reply.set("rigged_game_type_id", 1);
    else if (kind == "Graded")
        gradeRound(call, round.place);
    else if (kind == "Drops")
        dropItems(call.reply);
    else
        return;
    personal->set(wishedKind, "");
});
}  // namespace
