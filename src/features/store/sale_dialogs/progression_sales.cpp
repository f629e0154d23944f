#include "features/store/sale_dialogs/progression_sales.hpp"

#include "common/format/durations.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo ModalProgressionStorySale::info("ModalProgressionStorySale", &ModalShopItem1::info,
                                                makes<ModalProgressionStorySale>());
const ClassInfo ModalTimedSale::info("ModalTimedSale", &ModalShopItem1::info, nullptr,
                                     {field("_timerText", &ModalTimedSale::_timerText)});

void ModalProgressionStorySale::Make(Step<ModalProgressionStorySale> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalProgressionStorySale>(std::move(initialization), prefabKey);
}

void ModalProgressionStorySale::make() {
    ModalShopItem1::make();
    if (!closing()) Helpers::TriggerTutorials(Helpers::TutorialsOf(*this));
}

void ModalTimedSale::countDown(TickingTimer::Start start) {
    auto tick = [this] {
        int32_t left = endTime() - ServerTime::Now();
        left < 1 ? timeIsUp() : _timerText->setText(Helpers::TimeToHuman(left));
    };
    if (!closing()) _timer = TickingTimer(this, 1, tick, 0, {}, start);
}

void ModalTimedSale::timeIsUp() {
    _timerText->setText("--:--");
    _timer.dispose();
}

// Counts down to the end of its sale, and stays open after it.
class ModalProgressionChapterSale : public ModalTimedSale {
    REGISTERED_CLASS
    void make() override {
        ModalShopItem1::make();
        countDown();
    }
    int32_t endTime() const override { return _item->endTime(); }
};
const ClassInfo ModalProgressionChapterSale::info("ModalProgressionChapterSale", &ModalTimedSale::info,
                                                  makes<ModalProgressionChapterSale>());

// Lasts as long as the player's streak, and a purchase that is under way then.
class ModalShopStreakBlast : public ModalTimedSale {
    REGISTERED_CLASS
    void make() override {
        ModalShopItem1::make();
        countDown(endTime() > ServerTime::Now() ? TickingTimer::Start::AtOnce : TickingTimer::Start::Delayed);
    }
    int32_t endTime() const override { return BingoStreaks::getStreakEndTime(); }
    void timeIsUp() override {
        if (!buying()) closeForGood();
    }
};
const ClassInfo ModalShopStreakBlast::info("ModalShopStreakBlast", &ModalTimedSale::info,
                                           makes<ModalShopStreakBlast>());
