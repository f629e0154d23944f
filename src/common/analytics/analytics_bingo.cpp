#include "common/analytics/analytics_bingo.hpp"

#include "common/base/conversions.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/user/user.hpp"

namespace {
struct Deltas {
    int32_t bingoTokens = 0, powerUps = 0, pinkTickets = 0, clubBalls = 0;

    void count(TabulonMLLeafCell& cell) {
        using namespace Constants::Currencies;
        Text rowSet = cell.rowSet();
        int32_t amount = Helpers::ToInt32(cell.target());
        if (rowSet == "power_ups") powerUps += amount;
        if (rowSet != "currencies") return;
        int32_t currency = Convert::integer32(cell.rowKey()).value_or(0);
        if (currency >= CommonPowerUpId && currency <= RandomPowerUpId) powerUps += amount;
        if (currency == ClubBallId) clubBalls = amount;
        if (currency == PinkTicketId) pinkTickets = amount;
        if (currency == BingoTokenId) bingoTokens = amount;
    }
};
}  // namespace

void AnalyticsBingo::AddZMLDeltas(Map& parameters, TabulonML& expression, bool negativeDeltas) {
    Deltas deltas;
    for (const TabulonMLPtr& token : expression.tokens()) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (cell && cell->data().has("rowSet")) deltas.count(*cell);
    }
    int32_t sign = negativeDeltas ? -1 : 1;
    parameters.set("bingoTokenBank", User::bingoTokenBank());
    parameters.set("powerUpBank", User::powerUpBank());
    parameters.set("pinkTicketBank", User::pinkTicketBank());
    parameters.set("clubBallBank", User::clubballBank());
    parameters.set("bingoTokenDelta", sign * deltas.bingoTokens);
    parameters.set("powerUpDelta", sign * deltas.powerUps);
    parameters.set("pinkTicketDelta", sign * deltas.pinkTickets);
    parameters.set("clubBallDelta", sign * deltas.clubBalls);
}
