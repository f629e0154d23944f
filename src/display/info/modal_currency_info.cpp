/*
 * Fills a dialog about one item from its row in a definition table. Make() runs initialize(),
 * which looks up the row, sets amount and picture and enters the first view; make() then writes
 * the name and the description from the row kept in tRow. A server reply can add an inventory line
 * through handleTournamentData().
 */
#include "display/info/modal_currency_info.hpp"

#include "base/text/format.hpp"
#include "common/content/content_slot.hpp"
#include "engine/text/label.hpp"
#include "net/pipeline/server_request.hpp"

const ClassInfo ModalCurrencyInfo::info("ModalCurrencyInfo", &MonoModalAnimated::info, makes<ModalCurrencyInfo>(),
                                        {field("title", &ModalCurrencyInfo::title),
                                         field("description", &ModalCurrencyInfo::description),
                                         field("earnAmount", &ModalCurrencyInfo::earnAmount),
                                         field("amountTxt", &ModalCurrencyInfo::amountTxt),
                                         field("inventoryHeader", &ModalCurrencyInfo::inventoryHeader),
                                         field("inventoryAmount", &ModalCurrencyInfo::inventoryAmount),
                                         field("currencyImage", &ModalCurrencyInfo::currencyImage)});

class ModalCurrencyInfo::StateMe : public StateOf<ModalCurrencyInfo> {
    void enter() override {
        if (_m->amountTxt) _m->amountTxt->object().setActive(false);
    }
};

void ModalCurrencyInfo::Make(const Item& item, Step<ModalCurrencyInfo> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalCurrencyInfo>(
        [=](ModalCurrencyInfo& modal) {
            // Runs before the caller's step, which therefore finds the row looked up and can
            // override what was set.
            modal.initialize(item);
            if (initialization) initialization(modal);
        },
        prefabKey);
}

void ModalCurrencyInfo::initialize(const Item& item) {
    // An amount of 0 or less hides the label; its text is set either way.
    earnAmount->object().setActive(item.amount > 0);
    earnAmount->setText("x" + Format::grouped(item.amount));
    tRow = TypeSelect::Select(item.rowSet, item.rowId);
    // The item's own picture wins. The row's sprite steps in only when that is empty and the table
    // has such a column; with neither, the image is left alone.
    Text picture = item.picture.empty() && tRow && tRow->hasColumn("sprite") ? tRow->getString("sprite") : item.picture;
    if (!picture.empty()) Helpers::SetContent(currencyImage.get(), picture);
    toState<StateMe>();
}

void ModalCurrencyInfo::make() {
    MonoModalAnimated::make();
    // Without a row the title and the description stay as they are.
    if (!tRow) return;
    title->setText(tRow->getString("name"));
    description->setText(describe(*tRow));
}

// Some say first what they are good for.
Text ModalCurrencyInfo::describe(const TypeRow& thing) {
    // Not every table has these columns, so a missing one counts as empty text.
    Text use = thing.hasColumn("use") ? thing.getString("use") : Text();
    Text words = thing.hasColumn("description") ? thing.getString("description") : Text();
    // A use of "Opens chests." and a description of "Found in shops." give "Opens chests. Found in
    // shops."
    return use.empty() ? words : use.string() + " " + words.string();
}

void ModalCurrencyInfo::handleTournamentData(const ServerRequest& reply) {
    // A failed reply, or one without a score, leaves both inventory labels untouched.
    if (!reply.wasSuccessful() || reply["score"].none()) return;
    // A score that cannot be read as a number is shown as 0.
    inventoryAmount->setText(Format::grouped(Convert::number(reply["score"]).value_or(0)));
    for (Label* label : {inventoryHeader.get(), inventoryAmount.get()}) label->object().setActive(true);
}
