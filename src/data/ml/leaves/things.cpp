#include "data/ml/leaves/things.hpp"

#include "base/life/guard.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "data/live/live_object.hpp"
#include "data/ml/detail/nesting.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/types/type_select.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"

// Purchases

int32_t TabulonMLLeafIAP::typeId() const {
    return Convert::needInteger32(need("typeId"));
}
int32_t TabulonMLLeafIAP::column(std::string_view name) {
    TabulonRowSet* bought = who() ? (*who())["iaps"] : nullptr;
    return bought ? bought->getOrCreate(typeId())->getInt(name) : 0;
}

// Random payouts

int32_t TabulonMLLeafPayoutsRandom::payoutRandomId() const {
    return Convert::needInteger32(_data["id"]);
}
bool TabulonMLLeafPayoutsRandom::isSimilarTo(TabulonML& token) {
    auto* other = dynamic_cast<TabulonMLLeafPayoutsRandom*>(&token);
    return other && other->payoutRandomId() == payoutRandomId();
}
void TabulonMLLeafPayoutsRandom::merge(const TabulonMLPtr& with) {
    setTarget(target() + with->target());
}

// Chance drops

TabulonMLPtr TabulonMLLeafChanceDrop::cost() const {
    TypeRowPtr group = TypeSelect::Select("chance_drop_groups", need("group"));
    if (!group) throw GameError("there is no chance drop group " + Convert::text(need("group")).string());
    return Make(group->getString("cost"));
}
bool TabulonMLLeafChanceDrop::canAfford() {
    Nesting nesting;
    return cost()->canAfford();
}
double TabulonMLLeafChanceDrop::progress() {
    Nesting nesting;
    return cost()->progress();
}

// Advertisements

double TabulonMLLeafAdAvailable::progress() {
    return AdLink::current().adAvailable(Convert::needInteger32(need("typeId"))) ? 1 : 0;
}
bool TabulonMLLeafAdAvailable::canAfford() {
    TabulonRowSet* stock = Game::MyRows("ad_placements");
    if (stock && stock->getOrCreate(need("typeId"))->getInt("amount") >= 1) return true;
    return progress() == 1;
}

double TabulonMLLeafMethod::progress() {
    throw GameError("there is no function \"" + std::string(method()) + "\" for rules");
}
