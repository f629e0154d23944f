/*
 * Fills a dialog about one power-up from two sources: the player's own rows give the amount, the
 * definition table gives name, description and picture. Make() stores the id on the dialog before
 * the caller's step, and make() looks up both rows by it.
 */
#include "display/info/modal_power_up_info.hpp"

#include "base/text/format.hpp"
#include "common/content/content_slot.hpp"
#include "data/types/type_select.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "framework/root/game.hpp"

const ClassInfo ModalPowerUpInfo::info("ModalPowerUpInfo", &MonoModalAnimated::info, makes<ModalPowerUpInfo>(),
                                       {field("_title", &ModalPowerUpInfo::_title),
                                        field("_description", &ModalPowerUpInfo::_description),
                                        field("_amountTxt", &ModalPowerUpInfo::_amountTxt),
                                        field("_currencyImage", &ModalPowerUpInfo::_currencyImage)});

void ModalPowerUpInfo::Make(int32_t powerUpId, Step<ModalPowerUpInfo> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalPowerUpInfo>(
        [=](ModalPowerUpInfo& modal) {
            modal._powerUpId = powerUpId;
            if (initialization) initialization(modal);
        },
        prefabKey);
}

void ModalPowerUpInfo::make() {
    MonoModalAnimated::make();
    TabulonRowSet* owned = Game::MyRows("power_ups");
    // The player may have no such table or no row in it; both cases end as "x0".
    TabulonRowPtr mine = owned ? owned->get(_powerUpId) : nullptr;
    if (_amountTxt) _amountTxt->setText("x" + Format::grouped(mine ? mine->getInt("amount") : 0));
    TypeRowPtr row = TypeSelect::Select("power_ups", _powerUpId);
    // The amount is already written by now, so it appears even when the definition is missing. The
    // other fields then stay as they are.
    if (!row) return;
    if (_title) _title->setText(row->getString("name"));
    if (_description) _description->setText(row->getString("description"));
    // Unlike the labels above, the image is not optional in this dialog.
    Helpers::SetContent(_currencyImage.get(), row->getString("sprite"));
}
