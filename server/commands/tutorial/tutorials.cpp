#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/letters/letters.hpp"

// How far players have come in their tutorials. A player's rows are kept by the tutorials' "key_name".
namespace {
TypeRow* tutorialCalled(std::string_view name) {
    TypeTablePtr tutorials = TypeSelect::Select("tutorials");
    TypeRow* row = tutorials->firstWhere("asset_name", name);
    return row ? row : tutorials->firstWhere("key_name", name);
}

TabulonRowPtr progressIn(CommandCall& call, TypeRow& tutorial) {
    return call.me()["tutorials"]->getOrCreate(tutorial.getString("key_name"));
}

void startTutorial(CommandCall& call) {
    TypeRow* tutorial = tutorialCalled(call.text("tutorial"));
    if (!tutorial || tutorial->getInt("active") == 0 || !tutorial->getZML("req_ml")->canAfford()) return call.refuse();
    TabulonRowPtr progress = progressIn(call, *tutorial);
    int32_t starts = progress->getInt("starts"), most = tutorial->getInt("max_starts");
    if (progress->getInt("seen") > 0 || (most > 0 && starts >= most)) return call.refuse();
    progress->set("starts", starts + 1);
    // Who has to begin again may skip it.
    Text skipFlag = tutorial->hasColumn("skip_flag") ? tutorial->getString("skip_flag") : Text();
    if (starts > 0 && !skipFlag.empty()) call.me().personal()->set(skipFlag, 1);
}

void logTutorialStep(CommandCall& call) {
    std::string name(call.text("tutorial"));
    TypeRow* tutorial = tutorialCalled(name + "_v" + std::string(call.text("variant")));
    if (!tutorial) tutorial = tutorialCalled(name);
    if (!tutorial) return call.refuse();
    progressIn(call, *tutorial)->set("step", std::clamp<int64_t>(call.number("step"), 0, 1000));
}

// What a tutorial pays it pays now, once, and also what others tell of ("payout_seen") or nobody mentions ("grants");
// its "letter" comes from the game. The name becomes a column of the personal row, so it must be a tutorial's or say
// that it is such a flag.
void markTutorialSeen(CommandCall& call) {
    constexpr size_t longest = 60, mostFlags = 300;
    std::string_view name = call.text("tutorial");
    TypeRow* tutorial = tutorialCalled(name);
    const Map& flags = call.me().personal()->nativeData();
    if (!tutorial)
        call.need(name.starts_with("seen_") && name.size() <= longest && (flags.has(name) || flags.size() < mostFlags));
    call.me().personal()->set(name, "1");
    if (!tutorial) return;
    TabulonRowPtr progress = progressIn(call, *tutorial);
    if (progress->getInt("seen") > 0) return;
    progress->set("seen", 1);
    bool offered = progress->getInt("starts") > 0 || tutorial->getZML("req_ml")->canAfford();
    // What it would open has been opened elsewhere meanwhile, and the gift came with that.
    bool isLate = tutorial->hasColumn("grants") && tutorial->getZML("grants")->canAfford();
    if (!offered || isLate) return;
    if (tutorial->hasColumn("payout")) call.reward(tutorial->getRaw("payout"));
    for (const char* more : {"payout_seen", "grants"})
        if (tutorial->hasColumn(more)) call.pay(tutorial->getRaw(more));
    if (tutorial->hasColumn("letter"))
        sendLetter(call, call.me(), {.text = tutorial->getInt("letter"), .gift = tutorial->getRaw("letter_gift")});
}

const Command tutorialCommands[] = {
    {"TutorialStart", startTutorial},
    {"TutorialStep", logTutorialStep},
    {"TutorialSeen2", markTutorialSeen},
};
}  // namespace
