#pragma once

#include "features/social/records/chicklet_profile_records.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class MonoTray2;

// The player's own records, alone or with those of another on their right.
class ModalProfileRecords : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    using Compare = ChickletProfileRecords::Compare;
    static void Make(User* who, Compare isUsVsThem, Step<ModalProfileRecords> initialization = {},
                     const Text& prefabKey = "modal_profile_records");

private:
    void initialize(User* who, Compare isUsVsThem);

    // Authored.
    std::vector<ProfileRecord> _profileRecords;
    Ref<MonoTray2> _trayRecords2;
    Ref<Object> _heads;  // whose column is whose
    Ref<Label> _nameMe, _nameThem;
};
