#include "features/wheel/dialog/modal_drop_rates.hpp"

#include <algorithm>
#include <cmath>

#include "base/text/format.hpp"
#include "common/content/pictures.hpp"
#include "common/format/numbers.hpp"
#include "common/localization/one_or_many.hpp"
#include "common/localization/string_localized.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/text/label.hpp"
#include "features/wheel/disc/chicklet_wheel_slice.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"

const ClassInfo ChickletDropRate::info("ChickletDropRate", &MonoChicklet::info, makes<ChickletDropRate>(),
                                       {field("_mLDisplay", &ChickletDropRate::_mLDisplay),
                                        field("_jackpot", &ChickletDropRate::_jackpot),
                                        field("_rewardName", &ChickletDropRate::_rewardName),
                                        field("_dropRate", &ChickletDropRate::_dropRate)});
const ClassInfo ModalDropRates::info("ModalDropRates", &MonoModalAnimated::info, makes<ModalDropRates>(),
                                     {field("_tray2", &ModalDropRates::_tray2)});

namespace {
const DialogSample ratesSample("drop rates", [] {
    List ids;
    for (const TypeRowPtr& prize : TypeSelect::Select("daily_spins")->where("wheel", "=", 2)->rows())
        ids.add(prize->id());
    ModalDropRates::Make(ids);
});

Text nameOfPrize(const TabulonMLPtr& payout) {
    std::vector<TabulonMLPtr> tokens = payout->tokens();
    auto* first = tokens.empty() ? nullptr : dynamic_cast<TabulonMLLeafCell*>(tokens[0].get());
    if (!first) return {};
    bool one = Localizations2::SpeaksOfOne(static_cast<int64_t>(first->target()));
    return Helpers::GetName(first->data(), one ? Helpers::Number::One : Helpers::Number::Many);
}
}  // namespace

void ChickletDropRate::init(const TypeRowPtr& row, float dropRate) {
    TabulonMLPtr payout = row->getZML("payout");
    bool jackpot = WheelReward(row).jackpot;
    _mLDisplay->fillDisplay(payout);
    _rewardName->setText(jackpot ? StringLocalized("JACKPOT").value() : nameOfPrize(payout));
    if (jackpot) _rewardName->setColour(_jackpot);
    _dropRate->setText(Helpers::Percent(Format::number(dropRate)));
}

ModalDropRates* ModalDropRates::Make(const List& ids) {
    auto* dialog = Helpers::Create<ModalDropRates>("modal/ModalDropRates");
    if (!dialog) return nullptr;
    dialog->make();
    dialog->fill(ids);
    return dialog;
}

float ModalDropRates::Rate(float weight, float totalWeight) {
    if (totalWeight <= 0) return 0;
    float percent = weight / totalWeight * 100;
    return static_cast<float>(std::nearbyint(static_cast<double>(percent) * 10) / 10);  // halves to even
}

// A prize that stands there twice is listed twice.
void ModalDropRates::fill(const List& ids) {
    std::vector<TypeRowPtr> rows;
    float totalWeight = 0;
    for (const Value& id : ids)
        if (TypeRowPtr row = TypeSelect::Select("daily_spins", id)) {
            rows.push_back(row);
            totalWeight += row->getFloat("weight");
        }
    std::ranges::reverse(rows);
    _tray2->fillWith<ChickletDropRate>(rows, [totalWeight](ChickletDropRate& item, const TypeRowPtr& row) {
        item.init(row, Rate(row->getFloat("weight"), totalWeight));
    });
}
