#include "common/rules/payouts.hpp"

#include "base/value/json.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/ml/leaves/compound.hpp"
#include "data/ml/ml_abstract_interface.hpp"
#include "data/types/type_select.hpp"
#include "net/pipeline/server_request.hpp"

namespace {
constexpr int32_t hiddenRowSets = 298;

TabulonMLPtr empty() {
    return TabulonML::Make(List());
}

// "display": 0 hides a token, 1 shows it whatever else is hidden.
std::optional<int32_t> displayOf(TabulonMLLeaf& token) {
    const Value* flag = token.data().find("display");
    return flag ? Convert::integer32(*flag) : std::nullopt;
}

template <class Keeps>
TabulonMLPtr only(const TabulonMLPtr& expression, Keeps keeps) {
    TabulonMLPtr kept = empty();
    if (!expression) return kept;
    for (const TabulonMLPtr& token : expression->tokens()) {
        auto* leaf = dynamic_cast<TabulonMLLeaf*>(token.get());
        if (leaf && keeps(*leaf)) kept->merge(token);
    }
    return kept;
}
}  // namespace

TabulonMLPtr Helpers::CreatePayoutZML(const Text& rowSet, int32_t rowKey, const Text& oper, int32_t target) {
    return TabulonML::Make(List{Map{{"type", "cell"},
                                    {"rowSet", rowSet},
                                    {"rowKey", std::to_string(rowKey)},
                                    {"column", "amount"},
                                    {"operator", oper},
                                    {"target", std::to_string(target)}}});
}

TabulonMLPtr Helpers::GetZML(const Value& o, int32_t funcLevel) {
    if (auto* made = o.as<TabulonMLPtr>()) return *made;
    auto level = static_cast<float>(funcLevel);
    if (o.ifMap()) return TabulonML::Make(List{o}, level);
    return o.ifList() || o.ifText() ? TabulonML::Make(o, level) : nullptr;
}

TabulonMLPtr Helpers::ServerRequestPayout(const ServerRequest& request, std::string_view key) {
    const Value& payout = request[key];
    return payout.none() ? empty() : TabulonML::Make(payout);
}

TabulonMLPtr Helpers::ZMlHuman(const TabulonMLPtr& ml) {
    return only(ml, [](TabulonMLLeaf& token) { return displayOf(token) != 0; });
}
TabulonMLPtr Helpers::StripNonDisplayTokens(const TabulonMLPtr& payout) {
    return only(payout,
                [](TabulonMLLeaf& token) { return dynamic_cast<TabulonMLLeafCell*>(&token) && displayOf(token) != 0; });
}
TabulonMLPtr Helpers::filterCustomization(const TabulonMLPtr& payoutInitial) {
    List hidden = settingList(hiddenRowSets).value_or(List());
    return only(payoutInitial, [&](TabulonMLLeaf& token) {
        if (displayOf(token) == 1) return true;
        Text rowSet = Convert::text(token.data()["rowSet"]);
        return std::none_of(hidden.begin(), hidden.end(),
                            [&](const Value& name) { return Convert::text(name) == rowSet; });
    });
}

TypeRowPtr Helpers::getDynamicCustomization(const TabulonMLPtr& payout) {
    std::vector<TabulonMLPtr> tokens = payout ? payout->tokens() : std::vector<TabulonMLPtr>();
    auto token = tokens.empty() ? nullptr : std::dynamic_pointer_cast<TabulonMLLeaf>(tokens.front());
    if (!token) return nullptr;
    if (token->data()["class"] == "MLDynamicCustomization")
        if (auto* dynamic = dynamic_cast<TabulonMLLeafAbstract*>(token.get())) token = dynamic->feature().display();
    if (!token) return nullptr;

    const Map& data = token->data();
    if (data["rowSet"] == "customizations") return TypeSelect::Select("customizations", data["rowKey"]);
    if (data["class"] == "MLTokenCustomization") return TypeSelect::Select("customizations", data["construct"][0]);
    return nullptr;
}

double Helpers::getPowerUpCount(const TabulonMLPtr& zml) {
    double count = 0;
    if (!zml) return 0;
    for (const TabulonMLPtr& token : zml->tokens()) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (!cell) continue;
        int64_t key = Convert::integer(cell->rowKey()).value_or(0);
        bool ofRarity = key >= Constants::Currencies::CommonPowerUpId && key <= Constants::Currencies::RandomPowerUpId;
        if (cell->rowSet() == "power_ups" || (cell->rowSet() == "currencies" && ofRarity)) count += cell->target();
    }
    return count;
}
