#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/settings.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/store/sale_dialogs/modal_sales_carousel.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "framework/widgets/shared_timer_display.hpp"

// The lobby's way to the sales. It counts down to the end of the first of two sales that runs and whose condition the
// player meets. The naming service names both: by an operation's id, or by {"thread": 4} for one that comes again.
class LobbyDailySale : public MonoStateMachine {
    REGISTERED_CLASS
    class StateNoSales;
    class StateSaleActive;

    struct TieredSale {
        std::vector<LiveOperation*> operations;
        TabulonMLPtr condition;
    };

    void onCreated() override;
    void findSales();
    TieredSale follow(std::string_view idName, std::string_view conditionName);
    void determineState();
    void tapDailySale();

    Ref<SharedTimerDisplay> _timer;  // authored

    std::vector<TieredSale> _sales;
    LiveOperation* _op = nullptr;
};

const ClassInfo LobbyDailySale::info("LobbyDailySale", &MonoStateMachine::info, makes<LobbyDailySale>(),
                                     {field("_timer", &LobbyDailySale::_timer)},
                                     {method("tapDailySale", &LobbyDailySale::tapDailySale)});

class LobbyDailySale::StateNoSales : public StateOf<LobbyDailySale> {
    void enter() override { _m->_timer->object().setActive(false); }
};

class LobbyDailySale::StateSaleActive : public StateOf<LobbyDailySale> {
    void enter() override {
        _m->_timer->object().setActive(true);
        _m->_timer->setCountDown(_m->_op->endTime());
    }
};

void LobbyDailySale::onCreated() {
    MonoStateMachine::onCreated();
    toState<StateNoSales>();
    LiveOps::OnGathered->add(this, &LobbyDailySale::findSales);
    if (LiveOps::IsCreated()) findSales();
}

void LobbyDailySale::findSales() {
    _sales = {follow("tiered_pop_id", "tiered_pop_ml"), follow("tiered_pop_id_2", "tiered_pop_ml_2")};
    determineState();
}

LobbyDailySale::TieredSale LobbyDailySale::follow(std::string_view idName, std::string_view conditionName) {
    TieredSale sale{{}, TabulonML::Make(Helpers::NamingService(conditionName))};
    Value named = Helpers::NamingService(idName);
    if (named.ifText()) named = Json::read(named.text());
    if (named.ifMap())
        sale.operations = LiveOps::FindItemsByThread(Convert::needInteger32(named["thread"]), LiveOps::Which::All);
    else if (LiveOperation* one = LiveOps::FindItemByContentId(Convert::integer32(named).value_or(0)))
        sale.operations = {one};

    for (LiveOperation* operation : sale.operations) {
        operation->onStarted.add(this, &LobbyDailySale::determineState);
        operation->onEnded.add(this, &LobbyDailySale::determineState);
    }
    sale.condition->onProgress.add(this, [this](TabulonML&) { determineState(); });
    sale.condition->activateEvents();
    return sale;
}

void LobbyDailySale::determineState() {
    for (const TieredSale& sale : _sales) {
        auto running = std::ranges::find_if(sale.operations, &LiveOperation::active);
        if (running == sale.operations.end() || !sale.condition->canAfford()) continue;
        _op = *running;
        return void(toState<StateSaleActive>());
    }
    toState<StateNoSales>();
}

void LobbyDailySale::tapDailySale() {
    SalePackages::whenThere([] { ModalSalesCarousel::Make({}, "modal_sales_carousel"); });
}
