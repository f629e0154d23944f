#include "bingo/player/bingo_others.hpp"

#include <cmath>

#include "base/time/clock.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/flow/going_on.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/base/chance.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/functions.hpp"
#include "data/user/user.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/screens/context.hpp"

const ClassInfo BingoOthers::info("BingoOthers", &MonoStateMachine::info, makes<BingoOthers>());

namespace {
// Most play four.
int32_t drawCardCount() {
    bool three = Helpers::Random(0, 5) == 1, two = Helpers::Random(0, 50) == 1, one = Helpers::Random(0, 500) == 1;
    return one ? 1 : two ? 2 : three ? 3 : 4;
}

// The room's last bingo is left to the player for a while.
void claimBingo(const Ref<BingoCard>& card) {
    constexpr double courtesy = 4;
    auto* ender = card && !card->hasAiBingo() ? Context::Get<BingoEnder>() : nullptr;
    if (!ender) return;
    if (ender->bingosAllowed() - ender->bingosClaimed() != 1) return card->aiBingo();
    Action claim = whileAlive(card.get(), [card] { card->aiBingo(); });
    Game::DelayedCallback([claim] { bingo::whenRoundMayGoOn(claim); }, courtesy);
}
}  // namespace

class BingoOthers::Other : public BingoPlayer {
public:
    explicit Other(const Habits& habits) {
        for (int32_t id = 0, count = drawCardCount(); id < count; ++id) {
            BingoCard* card = &addCard(id);
            card->onBingoStatusChange.add([card, &habits](IBingoCard&, IBingoCard::BingoStatus status, auto, int32_t) {
                if (status != IBingoCard::BingoStatus::ReadyBingo) return;
                double delay = Game::Me()->fastMode() ? 0.2 : Random::current().number(habits.quickest, habits.slowest);
                Action claim = [card = Ref(card)] { claimBingo(card); };
                Game::DelayedCallback([claim] { bingo::whenRoundMayGoOn(claim); }, delay);
            });
        }
    }
};

class BingoOthers::StatePlaying : public MonoState {};

class BingoOthers::StateCreating : public StateOf<BingoOthers> {
    static constexpr int batches = 30;
    int32_t _joined = 0;  // of the batches

    void enter() override {
        _m->_habits.missPercent = Helpers::settingInt(bingo::setting::opponentsMissPercent);
        if (auto delay = bingo::settingParts(bingo::setting::opponentsClaimDelay, "/", 3)) {
            _m->_habits.quickest = (*delay)[1];
            _m->_habits.slowest = (*delay)[2];
        }

        int32_t all = crowdAtThisHour();
        double share = Game::Me()->fastMode() ? 0.95 : Random::current().number();
        int32_t early = Helpers::ToInt32(share * all);
        _m->createOthers(early);

        BingoState* round = get<BingoState>();
        round->onStateChanged.add(this, [=, this](MonoState*, MonoState*) {
            if (round->playing())
                toState<StatePlaying>();
            else if (round->state<BingoState::StatePreGame>())
                TickingTimer(this, (1 - share) / 3, [=, this] { letIn(all - early); }, batches);
        });
    }

    // The late ones are spread over the batches, of which some may bring nobody.
    void letIn(int32_t late) {
        int32_t before = late * _joined / batches;
        _m->createOthers(late * ++_joined / batches - before);
    }
};

class BingoOthers::StateWaiting : public StateOf<BingoOthers> {
    void enter() override {
        BingoInformation* information = get<BingoInformation>();
        information->onCardAmountAvailable.add(this, [this, information](int32_t) {
            if (information->ruleSet() == BingoInformation::RuleSet::BingosLeft)
                toState<StateCreating>();
            else
                _m->onOtherJoin();
        });
        BingoState* round = get<BingoState>();
        round->onStateChanged.add(this, [this, round](MonoState*, MonoState*) {
            if (round->playing()) toState<StatePlaying>();
        });
    }
};

BingoOthers::BingoOthers() = default;
BingoOthers::~BingoOthers() = default;

void BingoOthers::onCreated() {
    MonoStateMachine::onCreated();
    toState<StateWaiting>();
    object().get<BingoBallCaller>()->onBallCalled.add(this, &BingoOthers::onBallCalled);
}

int32_t BingoOthers::crowdAtThisHour() {
    constexpr int32_t hour = 3600, day = 24 * hour;
    const Clock& clock = Clock::current();
    double seconds = std::fmod(clock.utc() + clock.utcOffset(), day) + Helpers::Random(-hour, hour);
    int32_t crowd = 0;
    guard("the setting 24", [&] {
        Text curve = Helpers::settingString(bingo::setting::opponentsOverTheDay);
        crowd = Helpers::ToInt32(Functions::run(curve, std::clamp(seconds / day, 0.0, 1.0)));
    });
    return crowd;
}

void BingoOthers::createOthers(int32_t amount) {
    for (; amount > 0; --amount) {
        _cardCount += _others.emplace_back(std::make_unique<Other>(_habits))->cardCount();
        onOtherJoin();
    }
}

void BingoOthers::onBallCalled(const CalledBall& ball) {
    for (auto& other : _others)
        for (auto& card : other->cards()) {
            BingoCardCell* cell = card->hasBingo() ? nullptr : card->findCell(ball);
            if (cell && Helpers::Random(0, 100) >= _habits.missPercent)
                cell->requestDaub(BingoCardCell::Reason::Called);
        }
}
