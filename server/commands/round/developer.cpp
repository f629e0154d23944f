// A developer's way to each kind of round, whatever the settings say.
#include "common/rules/feature_unlocks.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "server/commands/hearing.hpp"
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
    hold(Winnings::SureBingos, kind == "Guaranteed" || kind == "Tutorial" || kind == "Reminder");
    hold(Winnings::TutorialRounds, kind == "Tutorial");
    call.me().personal()->set("next_rigged_id", kind == "Rigged" ? 1 : 0);
    call.me().personal()->set(Helpers::PersonalDevGradeFlag, kind == "Graded" ? 1 : 0);
    call.me().personal()->set(wishedKind, kind);
}
const Command devNextRound("DevNextRound", wishNextRound);

const Hearing<RoundBegan> grantWish([](CommandCall& call, const RoundBegan&) {
    TabulonRowPtr personal = call.me().personal();
    Text kind = personal->getString(wishedKind);
    if (kind == "Planned")
        call.reply.set("rigged_game_type_id", 1);
    else if (kind == "Graded")
        personal->set("game_grade_id", std::max(personal->getInt("game_grade_id"), 1));
    else
        return;
    personal->set(wishedKind, "");
});
}  // namespace
