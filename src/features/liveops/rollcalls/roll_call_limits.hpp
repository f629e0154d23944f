#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"

// How often a roll call may show, by its row of "roll_calls" and by what the player has seen of it. The device asks
// before it shows one, the server before it counts one.
class RollCallLimits {
public:
    explicit RollCallLimits(TypeRowPtr row) : _row(std::move(row)) {}

    const TypeRowPtr& row() const { return _row; }
    TabulonMLPtr reqML() const { return _row->getZML("req_ml"); }
    int32_t maxCalls() const { return _row->getInt("max_roll_calls"); }
    int32_t maxSessionCalls() const { return _row->getInt("max_roll_calls_session"); }
    int32_t cooldownTime() const { return _row->getInt("cooldown_time"); }
    int32_t forceTime() const { return _row->getInt("force_time"); }
    int32_t cooldownAttempts() const { return _row->getInt("cooldown_attempts"); }
    int32_t forceAttempts() const { return _row->getInt("force_attempts"); }
    bool tracked() const;  // whether the server has to hear of it

    enum class Verdict { Show, Pass, OnlyCount };
    // `seen` is the player's row, or none. Tells the log why.
    Verdict judge(const TabulonRow* seen, int32_t showsThisSession) const;

protected:
    void log(std::string_view outcome) const;

private:
    bool waitsForAttempts(const TabulonRow& seen) const;

    TypeRowPtr _row;
};
