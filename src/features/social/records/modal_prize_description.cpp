#include "features/social/records/modal_prize_description.hpp"

#include "common/localization/string_localized.hpp"
#include "common/rules/payouts.hpp"
#include "common/templates/templates.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/text/label.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

using PrizeDescription = ModalPrizeDescription;

const ClassInfo PrizeDescription::info("ModalPrizeDescription", &MonoModalAnimated::info, makes<PrizeDescription>(),
                                       {field("_payout", &PrizeDescription::_payout),
                                        field("_body", &PrizeDescription::_body),
                                        field("_buttonText", &PrizeDescription::_buttonText)});

namespace {
const DialogSample prizeSample("a prize and what it is for", [] {
    PrizeDescription::Make(StringLocalized("look_by_parcel").value(),
                           Helpers::CreatePayoutZML("currencies", 27, "+=", 500));
});
}  // namespace

PrizeDescription* PrizeDescription::Make(const Text& body, const TabulonMLPtr& payout, const Text& buttonText) {
    auto* dialog = Helpers::Create<PrizeDescription>("modal/ModalPrizeDescription");
    if (!dialog) return nullptr;
    dialog->make();
    dialog->_payout->fillDisplay(payout);
    dialog->_body->setText(body);
    dialog->_buttonText->setText(buttonText.empty() ? StringLocalized("okay").value() : buttonText);
    return dialog;
}
