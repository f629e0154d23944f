#include "features/social/records/modal_profile_records.hpp"

#include "common/game/session.hpp"
#include "engine/text/label.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"

using RecordsDialog = ModalProfileRecords;

const ClassInfo RecordsDialog::info("ModalProfileRecords", &MonoModalAnimated::info, makes<RecordsDialog>(),
                                    {field("_profileRecords", &RecordsDialog::_profileRecords),
                                     field("_trayRecords2", &RecordsDialog::_trayRecords2),
                                     field("_heads", &RecordsDialog::_heads), field("_nameMe", &RecordsDialog::_nameMe),
                                     field("_nameThem", &RecordsDialog::_nameThem)});

namespace {
const DialogSample recordsSample("modal_profile_records",
                                 [] { RecordsDialog::Make(Game::Me(), RecordsDialog::Compare::No); });
}  // namespace

void RecordsDialog::Make(User* who, Compare isUsVsThem, Step<RecordsDialog> initialization, const Text& prefabKey) {
    MonoModal::Make<RecordsDialog>(
        [who = Ref(who), isUsVsThem, initialization = std::move(initialization)](RecordsDialog& dialog) {
            dialog.initialize(who ? who.get() : Game::Me().get(), isUsVsThem);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

void RecordsDialog::initialize(User* who, Compare isUsVsThem) {
    _heads->setActive(isUsVsThem == Compare::Yes);
    _nameMe->setTypedText(Game::Me()->name());
    _nameThem->setTypedText(who->name());
    _trayRecords2->clear();
    _trayRecords2->fillWith<ChickletProfileRecords>(
        _profileRecords,
        [&](ChickletProfileRecords& row, const ProfileRecord& record) { row.initialize(record, who, isUsVsThem); });
}
