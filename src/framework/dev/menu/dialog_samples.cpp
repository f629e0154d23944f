#include "framework/dev/menu/dialog_samples.hpp"

#include "data/types/type_select.hpp"
#include "engine/ui/button.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_help_popup.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/links/bonus_codes.hpp"
#include "framework/standard_dialogs/modal_reward_display_message.hpp"
#include "framework/standard_dialogs/modal_set_field.hpp"
#include "framework/standard_dialogs/modal_user_input.hpp"

const ClassInfo GalleryDialogs::info("GalleryDialogs", &GalleryPart::info, makes<GalleryDialogs>());

namespace {
using Sample = void (*)();
const std::pair<std::string_view, Sample> samples[] = {
    {"modal_message",
     [] {
         ModalMessage::Make(StringLocalized("story_restored_text", {"The Moon Tower"}),
                            [](ModalMessage& message) { message.initTitle(StringLocalized("story_state_restored")); });
     }},
    {"modal_confirm",
     [] {
         ModalConfirm1::Make(
             StringLocalized("bingo_leave_text"), [] { ModalMessage::Make(StringLocalized("okay")); },
             [](ModalConfirm1& question) {
                 question.initTitle(StringLocalized("bingo_leave_title"))
                     .initYesButtonText(StringLocalized("button_leave"))
                     .initNoButtonText(StringLocalized("button_stay"));
             });
     }},
    {"modal_help_popup",
     [] {
         ModalHelpPopup::Make(StringLocalized("story_state_faded").value(), "icons/ink",
                              StringLocalized("tutorial_ink").value());
     }},
    {"modal_set_field",
     [] {
         ModalSetField::Make(StringLocalized("tutorial_center").value(),
                             StringLocalized("change_club_description").value(), {}, ModalSetField::EditType::MultiLine,
                             160, 3);
     }},
    {"modal_user_input",
     [] {
         ModalUserInput::Make(
             "MARIGOLD", StringLocalized("Bonus Code"), [](const Text& code) { Helpers::ApplyBonusCode(code); },
             [](ModalUserInput& input) { input.setCharacterCountBounds(24, 1); });
     }},
    {"modal_reward_message",
     [] {
         ModalRewardDisplayMessage::Make([](ModalRewardDisplayMessage& reward) { reward.init({}); },
                                         "modal_reward_message");
     }},
};
}  // namespace

void GalleryDialogs::fill() {
    TypeTablePtr templates = TypeSelect::Select("prefabs");
    if (!templates) return;
    for (const TypeRowPtr& row : templates->rows()) {
        Text key = row->getString("key");
        if (!row->getString("path").view().starts_with("modal/")) continue;
        addItem(key).get<Button>()->onTap.add([key] { open(key); });
    }
}

void GalleryDialogs::open(const Text& key) {
    for (auto& [sampled, make] : samples)
        if (key == sampled) return make();
    MonoModal::Make(key);
}
