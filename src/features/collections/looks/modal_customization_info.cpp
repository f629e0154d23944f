#include "features/collections/looks/modal_customization_info.hpp"

#include <algorithm>

#include "base/text/strings.hpp"
#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/collections/looks/look_items.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/progress/things.hpp"

using LookInfo = ModalCustomizationInfo;

const ClassInfo LookInfo::info("ModalCustomizationInfo", &MonoModalAnimated::info, makes<LookInfo>(),
                               {field("_tile", &LookInfo::_tile), field("_name", &LookInfo::_name),
                                field("_description", &LookInfo::_description),
                                field("_equipButton", &LookInfo::_equipButton)},
                               {method("tapNext", &LookInfo::tapNext), method("tapEquip", &LookInfo::tapEquip)});

namespace {
const DialogSample lookInfoSample("modal_customization_info",
                                  [] { LookInfo::Make(TypeSelect::Select("customizations", 5), *Game::Me()); });
}  // namespace

void LookInfo::Make(const TypeRowPtr& tRow, User& who, Step<LookInfo> initialization, const Text& prefabKey) {
    if (findDialog<LookInfo>()) return;
    MonoModal::Make<LookInfo>(
        [tRow, owner = Ref<Tracked>(&who), initialization](LookInfo& dialog) {
            dialog._shown = tRow;
            dialog._who = owner;
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

User* LookInfo::who() const {
    return static_cast<User*>(_who.get());
}

void LookInfo::make() {
    MonoModalAnimated::make();
    for (auto& look : (*Customizations::CustomizationInfoBlocks)[_shown->getInt("group")])
        _looks.push_back(look.tRow());
    std::ranges::stable_partition(
        _looks, [this](const TypeRowPtr& look) { return Customizations::customizationEquipped(look->id(), who()); });
    (*Game::Me())["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { setButton(); });
    fill();
}

void LookInfo::fill() {
    if (!who()) return close();
    _name->setText(_shown->getString("name"));
    bool mine = Customizations::customizationUnlocked(_shown->id());
    Text about = _shown->getString(mine ? "description" : "description_unlock");
    _description->setText(Strings::replace(about, "{0}", std::to_string(_shown->getInt("level"))));
    _tile->init(_shown, *who());
    restWhileAsked(*_equipButton, "CustomizationEquip", {{"customizationId", _shown->id()}});
    setButton();
}

void LookInfo::setButton() {
    _equipButton->object().setActive(who() == Game::Me() && Customizations::customizationUnlocked(_shown->id()) &&
                                     !Customizations::customizationEquipped(_shown->id()));
}

void LookInfo::tapNext(bool next) {
    if (_looks.empty()) return;
    auto index = static_cast<size_t>(std::ranges::find(_looks, _shown->id(), &TypeRow::id) - _looks.begin());
    _shown = _looks[(index + (next ? 1 : _looks.size() - 1)) % _looks.size()];
    fill();
}

void LookInfo::tapEquip() {
    ServerBase::CustomizationEquip(_shown->id(), _shown->getInt("group"), [](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
    });
}
