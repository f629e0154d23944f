#include "bingo/caller/ball_orders.hpp"

#include "base/log/log.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/base/chance.hpp"
#include "data/types/type_select.hpp"

using BallOrders::Balls;

namespace {
// The cards are dealt with fifteen numbers to a column, whatever the table says.
Balls allBalls() {
    Balls usual, listed;
    for (int32_t number = 1; number <= bingo::totalBalls; ++number) usual.push_back(CalledBall::of(number));
    for (TypeRow& column : TypeSelect::Select("bingo_columns")) {
        Text letter = column.getString("letter");
        int32_t high = std::min(column.getInt("high"), bingo::totalBalls);
        for (int32_t number = std::max(column.getInt("low"), 1); number <= high && !letter.empty(); ++number)
            listed.emplace_back(letter.view()[0], number);
    }
    if (!std::ranges::is_permutation(listed, usual)) Log::error("\"bingo_columns\" does not hold the usual 75 balls.");
    return usual;
}

void insertAt(Balls& balls, size_t place, const CalledBall& ball) {
    balls.insert(balls.begin() + static_cast<ptrdiff_t>(std::min(place, balls.size())), ball);
}
}  // namespace

Balls BallOrders::random() {
    Balls balls = allBalls();
    Helpers::Shuffle(balls);
    return balls;
}

Balls BallOrders::guaranteed(const Balls& rigged) {
    constexpr int32_t first = 3, early = 20;
    Balls balls = random();
    for (const CalledBall& ball : rigged) std::erase(balls, ball);
    for (int32_t at = 0; const CalledBall& ball : rigged) {
        insertAt(balls, static_cast<size_t>(at < first ? at : Helpers::Random(first, early)), ball);
        ++at;
    }
    return balls;
}

Balls BallOrders::rigged(const Value& ballsCalled) {
    Balls balls = random();
    auto take = [&](int32_t number) {
        if (std::erase_if(balls, [&](const CalledBall& ball) { return ball.number == number; })) return true;
        Log::error("The rigged ball " + std::to_string(number) + " is none of the 75, or comes twice.");
        return false;
    };

    std::vector<std::pair<size_t, CalledBall>> placed;
    Balls last;
    for (auto& [key, value] : mapIn(ballsCalled)) {
        if (key == "-1") {
            for (int32_t number : bingo::numbersOf(value))
                if (take(number)) last.push_back(CalledBall::of(number));
        } else if (int32_t number = Convert::integer32(value).value_or(0); take(number)) {
            placed.emplace_back(Convert::parseInteger(key).value_or(-1), CalledBall::of(number));
        }
    }
    for (auto& [place, ball] : placed) {
        if (place > balls.size()) Log::error("The rigged ball " + ball.toString() + " has a place beyond the list.");
        insertAt(balls, place, ball);
    }
    balls.insert(balls.end(), last.begin(), last.end());
    return balls;
}
