/*
 * Gathers a way to open each dialog and lists them as buttons. Samples enter a shared table when
 * their static objects are constructed; `openers` then joins that table with the rows of "prefabs"
 * that no sample covers, and sorts the result by name. `fill` turns each opener into an item whose
 * tap runs it. The table is read when the panel starts, so a sample has to be registered before
 * that to get a button.
 */
#include "framework/dev/menu/dialog_samples.hpp"

#include <map>

#include "data/types/type_select.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "display/connection/modal_maintenance.hpp"
#include "display/connection/modal_refused.hpp"
#include "display/info/modal_currency_info.hpp"
#include "display/info/modal_power_up_info.hpp"
#include "engine/ui/button.hpp"
#include "framework/dev/tools/modal_dev_tools.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_help_popup.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/standard_dialogs/modal_set_field.hpp"
#include "framework/standard_dialogs/modal_user_input.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo GalleryDialogs::info("GalleryDialogs", &GalleryPart::info, makes<GalleryDialogs>());

namespace {
using EditType = ModalTextInput::EditType;

// Also serves as the callback of the samples below, so that a tester sees which button was taken
// or what text was entered.
void tell(const Text& text) {
    ModalMessage::Make(StringLocalized(text));
}

void message() {
    ModalMessage::Make(StringLocalized("story_restored_text", {"The Moon Tower"}),
                       [](ModalMessage& modal) { modal.initTitle(StringLocalized("story_state_restored")); });
}

// Here "yes" means to stay and "no" means to leave. The callback for yes goes to `Make` itself,
// the one for no is set on the modal.
void question() {
    ModalConfirm1::Make(
        StringLocalized("bingo_leave_text"), [] { tell("button_stay"); },
        [](ModalConfirm1& modal) {
            modal.initTitle(StringLocalized("bingo_leave_title"));
            modal.initYesButtonText(StringLocalized("button_stay"))
                .initNoButtonText(StringLocalized("button_leave"))
                .initNoButtonCallback([] { tell("button_leave"); });
        });
}

void parting() {
    ModalConfirm1::MakeParting(StringLocalized("exit_game_confirm"), [] { tell("button_leave"); });
}

void help() {
    ModalHelpPopup::Make(StringLocalized("story_state_faded").value(), "icons/ink",
                         StringLocalized("tutorial_ink").value());
}

void clubMessage() {
    ModalSetField::Make("Tea at nine.", StringLocalized("change_club_message").value(), tell, EditType::MultiLine, 120,
                        3);
}

// The larger bound comes first: 16 characters, then 3. The numeric bounds in the next sample
// follow the same order, 100 and then 1.
void name() {
    ModalUserInput::Make("Rosalind", StringLocalized("modal_setting_set_name"), tell,
                         [](ModalUserInput& modal) { modal.setCharacterCountBounds(16, 3); });
}

void number() {
    ModalUserInput::Make("5", StringLocalized("change_minimum_level"), tell, [](ModalUserInput& modal) {
        modal.initEditType(EditType::Integer).setNumericValueBounds(100, 1);
    });
}

// Built on first use, because samples in other source files register during static initialisation,
// and the order between files is not fixed. A plain global could still be unconstructed then. The
// keys are views, so a sample's name must outlive the table, as a string literal does.
std::map<std::string_view, void (*)()>& registeredSamples() {
    static std::map<std::string_view, void (*)()> all;
    return all;
}

// A starred name matches by its beginning: "room_*" is cut to "room_", which covers "room_shop".
// Other names must equal the key. That is why the table is walked instead of looked up.
bool hasSample(std::string_view key) {
    return std::ranges::any_of(registeredSamples(), [key](auto& sample) {
        std::string_view name = sample.first;
        return name.ends_with('*') ? key.starts_with(name.substr(0, name.size() - 1)) : key == name;
    });
}

// A null function still counts as a sample: `hasSample` finds it, so the row in "prefabs" is
// passed over, and `openers` leaves it out as well. So the developer menu gets no button that
// opens itself.
const DialogSample samples[] = {
    {"modal_message", message},
    {"modal_confirm", question},
    {"modal_confirm_parting", parting},
    {"modal_help_popup", help},
    {"modal_set_field", clubMessage},
    {"modal_user_input", name},
    {"a number", number},
    {"modal_developer_menu", nullptr},
    {"modal_currency_info", [] { ModalCurrencyInfo::Make({.rowId = 27, .rowSet = "currencies"}); }},
    {"modal_powerup_info", [] { ModalPowerUpInfo::Make(1); }},
    {"developer tools", [] { ModalDevTools::Make(); }},
    {"connection error", [] { ModalConnectionError::Make([] { tell("button_try_again"); }); }},
    {"an old version", [] { ModalOldVersion::Make(); }},
    {"a ban of ten seconds", [] { ModalUserBanned::Make("Too many exclamation marks", ServerTime::Now() + 10); }},
    {"maintenance", [] { ModalMaintenance::Make(); }},
};
}  // namespace

// `emplace` keeps what is there, so of two samples with the same name the one registered first
// stays.
DialogSample::DialogSample(const char* name, void (*open)()) {
    registeredSamples().emplace(name, open);
}

std::vector<DialogSample::Opener> DialogSample::openers() {
    std::vector<Opener> all;
    // Rows whose path lies outside "modal/" are not offered. The rest are opened by their key with
    // nothing more, so a dialog that needs arguments needs a sample.
    for (TypeRow& row : TypeSelect::Select("prefabs"))
        if (Text key = row.getString("key"); row.getString("path").view().starts_with("modal/") && !hasSample(key))
            all.push_back({key, [key] { MonoModal::Make(key); }});
    // A starred sample that has a function gives one button, titled with the star, for its whole
    // group of keys.
    for (auto [name, open] : registeredSamples())
        if (open) all.push_back({name, open});
    // Sorting comes after both sources are joined, so bare dialogs and samples stand mixed in one
    // order.
    std::ranges::sort(all, {}, [](const Opener& each) { return each.name.view(); });
    return all;
}

void GalleryDialogs::fill() {
    // Hides the parent and not just this object, so whatever stands beside the empty list there
    // goes too.
    if (!TypeSelect::Exists("prefabs")) return object().parent()->setActive(false);  // without a server there are none
    for (DialogSample::Opener& each : DialogSample::openers()) addItem(each.name).get<Button>()->onTap.add(each.open);
}
