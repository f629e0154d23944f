#include "features/collections/displays/show_look.hpp"

#include "common/content/content_slot.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "features/collections/displays/shared_customization.hpp"
#include "room/daub/shared_daub.hpp"

namespace {
Object* makeDisplay(const TypeRowPtr& look, User& who) {
    if (look->getInt("group") == Helpers::settingInt("dauber_group", 1)) {
        SharedDaub* daub = SharedDaub::Make(look);
        return daub ? &daub->trigger("bingo4_shop", true).object() : nullptr;
    }
    Text path = look->hasColumn("prefab") ? Text(look->getJson("prefab")["prefab"].text()) : Text();
    Object* display = path.empty() ? nullptr : Helpers::CreateSceneObject(path);
    if (auto* shared = display ? display->get<SharedCustomization>() : nullptr)
        shared->init(who, look->id(), SharedCustomization::Listen::Yes);
    return display;
}
}  // namespace

Object* Helpers::showLook(const TypeRowPtr& look, Image& slot, User& who) {
    slot.object().destroyChildren();
    Object* display = makeDisplay(look, who);
    slot.setEnabled(!display);
    if (!display) {
        SetContent(&slot, look->getString("sprite"));
        return nullptr;
    }
    display->setParent(&slot.object());
    display->setScale(slot.object().width() / display->width());
    return display;
}
