#include "features/store/sales/sale_packages.hpp"

#include "common/game/session.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/user/user.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/root/start_up.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/shop/purchases.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo SalePackages::info("SalePackages", &Component::info, makes<SalePackages>());

namespace {
struct HeldSales {
    Ref<User> player;
    std::map<int32_t, SalePackages::SalePtr> Sales;
    int32_t LastCheck = 0;
};
PerWorld<HeldSales> heldSales;

// Another player has other sales.
HeldSales& held() {
    if (heldSales->player.get() != Game::Me()) *heldSales = {.player = Game::Me().get(), .Sales = {}};
    return *heldSales;
}

// The makers may have changed the sales with them. Without a screen that offers any, the next one asks.
const StartUp::Wiring followTables([] {
    TypeDataLoader::OnTypeDataLoaded().add([] {
        if (!SalePackages::ready()) return;
        auto* shown = Context::Get<SalePackages>();
        shown ? shown->checkPackages() : void(held().LastCheck = 0);
    });
});

SalePackages::Packages byPriority(SalePackages::Packages sales) {
    std::stable_sort(sales.begin(), sales.end(), [](auto& a, auto& b) {
        return a->priority() != b->priority() ? a->priority() > b->priority() : a->endTime() < b->endTime();
    });
    return sales;
}

SalePackages::Packages candidatesToFeature(const SalePackages::Themes& themes) {
    SalePackages::Packages sales = SalePackages::activeSalePackages();
    if (themes)
        std::erase_if(sales,
                      [&](auto& sale) { return std::count(themes->begin(), themes->end(), sale->theme()) == 0; });
    std::stable_sort(sales.begin(), sales.end(), [](auto& a, auto& b) {
        return std::pair(a->priority(), a->discount()) > std::pair(b->priority(), b->discount());
    });
    return sales;
}
}  // namespace

// Fetching

void SalePackages::onCreated() {
    constexpr int32_t fresh = 300, day = 86'400;
    bool isOld = ServerTime::Now() - LastCheck() > fresh || ServerTime::getDay() != LastCheck() / day;
    if (Game::Me() && isOld) return checkPackages();
    doneWaiting();
}

int32_t SalePackages::LastCheck() {
    return held().LastCheck;
}

void SalePackages::checkPackages(Action done) {
    ServerBase::SalePackagesGet([self = Ref(this), done](const ServerRequest& reply) {
        for (const SalePtr& sale : gotPackages(reply))
            if (self) self->onSaleAdded(sale);
        if (self) self->onSalesReady();
        if (self) self->doneWaiting();
        if (done) done();
    });
}

SalePackages::Packages SalePackages::gotPackages(const ServerRequest& reply) {
    salePackages();  // one that has expired makes room for its return
    Packages added;
    const List* definitions = reply["sales"].ifList();
    for (const Value& definition : definitions ? *definitions : List()) {
        std::optional<int32_t> id = Convert::integer32(definition["id"]);
        if (!definition.ifMap() || !id) continue;
        if (SalePtr known = getSpecificSale(*id)) {
            known->change(definition.ifMap()->copy());
            continue;
        }
        added.push_back(std::make_shared<Sale>(definition.ifMap()->copy()));
        held().Sales[*id] = added.back();
    }
    if (reply.wasSuccessful()) held().LastCheck = ServerTime::Now();  // else the next lobby asks again
    activeSalePackages();  // what has come may let another rest, or end its rest
    return added;
}

void SalePackages::doneWaiting() {
    waitingForPackages = false;
    for (auto& callback : std::exchange(waitCallbacks, {}))
        guard("who waits for sales", [&] { callback(salePackages()); });
}

void SalePackages::getPackages(std::function<void(const Packages&)> callback) {
    if (!waitingForPackages) return callback(salePackages());
    waitCallbacks.push_back(std::move(callback));
}

void SalePackages::whenThere(Action open) {
    auto* sales = Context::Get<SalePackages>();
    if (!sales || ready()) return open();
    sales->getPackages(WaitingVeil::until([open = std::move(open)](const Packages&) { open(); }));
}

// Choosing

SalePackages::Packages SalePackages::salePackages() {
    std::erase_if(held().Sales, [](auto& entry) { return entry.second->expired(); });
    Packages sales;
    for (auto& [id, sale] : held().Sales) sales.push_back(sale);
    return sales;
}

SalePackages::Packages SalePackages::activeSalePackages() {
    Packages sales = salePackages();
    std::erase_if(sales, [](auto& sale) { return !sale->isAvailable(); });
    return sales;
}

SalePackages::Packages SalePackages::salePackagesSorted() {
    return byPriority(salePackages());
}
SalePackages::Packages SalePackages::activeSalePackagesSorted() {
    return byPriority(activeSalePackages());
}

SalePackages::SalePtr SalePackages::getSpecificSale(int32_t id) {
    auto found = held().Sales.find(id);
    return found == held().Sales.end() ? nullptr : found->second;
}

SalePackages::SalePtr SalePackages::nextEndingSale() {
    Packages sales = activeSalePackages();
    auto end = [](const SalePtr& sale) { return std::pair(sale->endTime() == -1, sale->endTime()); };
    auto first = std::min_element(sales.begin(), sales.end(), [&](auto& a, auto& b) { return end(a) < end(b); });
    return first == sales.end() ? nullptr : *first;
}

bool SalePackages::hasFuller(const Sale& lasting) {
    if (lasting.endTime() != -1 || !lasting.soldForMoney()) return false;
    return std::ranges::any_of(held().Sales, [&](auto& entry) {
        const Sale& other = *entry.second;
        return other.endTime() != -1 && other.soldForMoney() && other.costId() == lasting.costId() &&
               other.alreadyStarted() && !other.ended() && !other.soldOut();
    });
}

SalePackages::SalePtr SalePackages::SortForFeatureSale(const Themes& themes) {
    Packages sales = candidatesToFeature(themes);
    return sales.empty() ? SortForFeaturedOld() : sales.front();
}

SalePackages::SalePtr SalePackages::SortForAnchorSale(const Themes& themes) {
    Packages sales = candidatesToFeature(themes);
    return sales.size() < 2 ? nullptr : sales[1];
}

SalePackages::SalePtr SalePackages::SortForFeaturedOld() {
    constexpr float leastPrice = 10;
    SalePtr best;
    for (auto& [id, sale] : held().Sales)
        if (sale->price() > leastPrice && sale->alreadyStarted() && (!best || sale->discount() > best->discount()))
            best = sale;
    return best;
}

bool SalePackages::hasRecoverablePackage() {
    for (TabulonRow& bought : (*Game::Me())["iaps"])
        if (bought.getInt("uses") < bought.getInt("buys") && bought.getInt("sale_package") == 1) return true;
    return false;
}

// Instalments

SalePackages::SalePackageClaim::SalePackageClaim(Payout payout, Action done)
    : payoutAndContinue(std::move(payout)), callback(std::move(done)) {
    for (TabulonRow& row : (*Game::Me())["sale_packages"])
        if (isDue(row)) salesSync.push_back(row.getInt("type"));
    claimNext();
}

bool SalePackages::SalePackageClaim::isDue(const TabulonRow& row) {
    int32_t total = row.getInt("total_claims"), frequency = row.getInt("claim_frequency");
    int64_t since = ServerTime::Now() - row.getLong("buy_time");
    if (total <= 1 || frequency <= 0 || since < 0) return false;
    int64_t due = since / frequency + 1;
    return row.getInt("claims") < due && due <= total;
}

void SalePackages::SalePackageClaim::claimNext() {
    if (syncIndex == salesSync.size()) return callback ? callback() : void();
    int32_t id = salesSync[syncIndex++];
    auto replied = [rest = *this](const ServerRequest& reply) {
        Action next = once([run = rest]() mutable { run.claimNext(); });
        if (!reply.wasSuccessful() || reply["paid"].none()) return next();
        rest.payoutAndContinue(reply, next);
    };
    ServerBase::SalePackagesClaim(id, whenFreeToSee(replied));
}
