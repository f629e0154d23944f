#include "lobby/postgame/modal_round_results.hpp"

#include "base/value/convert.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/localization/string_localized.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/text/label.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"
#include "lobby/pregame/modal_card_choice.hpp"

const ClassInfo ModalRoundResults::info("ModalRoundResults", &MonoModalAnimated::info, makes<ModalRoundResults>(),
                                        {field("_bingos", &ModalRoundResults::_bingos),
                                         field("_daubs", &ModalRoundResults::_daubs),
                                         field("_rewards", &ModalRoundResults::_rewards)},
                                        {method("tapPlayAgain", &ModalRoundResults::tapPlayAgain)});

namespace {
const DialogSample resultsSample("modal_round_results", [] {
    ModalRoundResults::Make(Map{{"payout", TypeSelect::Select("levels", 1)->getRaw("payout")}});
});

Text counted(const std::string& key, int32_t count) {
    return StringLocalized(key + (count == 1 ? "_one" : "_many"), {count}).value();
}
}  // namespace

void ModalRoundResults::Make(const Value& bingoGameEnd) {
    MonoModal::Make<ModalRoundResults>([=](ModalRoundResults& results) { results.show(bingoGameEnd); },
                                       "modal_round_results");
}

void ModalRoundResults::show(const Value& bingoGameEnd) {
    auto* round = Context::Get<BingoInformation>();
    _bingos->setText(counted("bingo_result_bingos", round ? round->getBingoCount() : 0));
    _daubs->setText(counted("bingo_result_daubs", round ? round->getDaubCount() : 0));
    TabulonMLPtr won = TabulonML::Make(bingoGameEnd["payout"]);
    if (const List* embers = bingoGameEnd["payout_fire_cards"].ifList()) won->merge(TabulonML::Make(*embers));
    _rewards->show(won);
    // However much it was, it stands in one row.
    constexpr float spacing = 24;
    float needed = 0;
    for (Object* item : _rewards->chicklets()) needed += item->width() + spacing;
    if (needed > _rewards->object().width()) _rewards->object().setScale(_rewards->object().width() / needed);
}

void ModalRoundResults::tapPlayAgain() {
    ModalCardChoice::Make();
}

void ModalRoundResults::close() {
    if (!std::exchange(_leaving, true)) Helpers::leave();
}
