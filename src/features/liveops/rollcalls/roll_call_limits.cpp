#include "features/liveops/rollcalls/roll_call_limits.hpp"

#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "net/pipeline/server_time.hpp"

void RollCallLimits::log(std::string_view outcome) const {
    Helpers::Log(
        "Roll Call " + _row->idText().string() + ": " + _row->getString("name").string() + std::string(outcome),
        Constants::HelperLogCategories::RollCalls);
}

bool RollCallLimits::tracked() const {
    return cooldownTime() != 0 || forceTime() != -1 || cooldownAttempts() != 0 || forceAttempts() != -1 ||
           maxCalls() != -1 || maxSessionCalls() != -1;
}

RollCallLimits::Verdict RollCallLimits::judge(const TabulonRow* seen, int32_t showsThisSession) const {
    Verdict verdict = Verdict::Show;
    auto when = [&](bool condition, Verdict then, std::string_view why) {
        if (!condition) return;
        log(why);
        verdict = then;
    };
    when(maxSessionCalls() >= 1 && showsThisSession >= maxSessionCalls(), Verdict::Pass, " Failed: max per session.");
    when(!reqML()->canAfford(), Verdict::Pass, " Failed: req ml.");
    if (!seen) return verdict;

    when(maxCalls() != -1 && seen->getInt("seen_total") >= maxCalls(), Verdict::Pass, " Failed: max total.");
    if (int32_t last = seen->getInt("last_seen_time")) {
        int32_t elapsed = ServerTime::Now() - last;
        when(cooldownTime() != 0 && elapsed <= cooldownTime(), Verdict::Pass, " Failed: cooldown.");
        when(forceTime() != -1 && elapsed >= forceTime(), Verdict::Show, " Force Play: cooldown.");
    }
    when(waitsForAttempts(*seen), Verdict::OnlyCount, " Failed: cooldown attempts.");
    return verdict;
}

bool RollCallLimits::waitsForAttempts(const TabulonRow& seen) const {
    int32_t attempts = seen.getInt("attempts_current"), last = seen.getInt("last_seen_time");
    bool forcedByAttempts = forceAttempts() >= 1 && attempts >= forceAttempts();
    bool forcedByTime = forceTime() >= 1 && last >= 1 && ServerTime::Now() - last >= forceTime();
    return !forcedByAttempts && !forcedByTime && attempts < cooldownAttempts();
}
