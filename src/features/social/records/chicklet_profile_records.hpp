#pragma once

#include "common/localization/text_localized.hpp"
#include "data/user/user.hpp"
#include "framework/lists/mono_chicklet.hpp"

class MonoStateMachine;

// A figure that is kept of every player, by its key in his row set "stats".
struct ProfileRecord {
    TextLocalized _title;
    Text _stat;
    Ref<User> _them;  // whom the player is compared with

    Text valueMe() const;
    Text valueThem() const;  // "0" without anybody
};
template <>
struct ConvertType<ProfileRecord> : ConvertStruct<ProfileRecord> {};

// One line of a list of records: what it is about and one value, or one on either side.
class ChickletProfileRecords : public MonoChicklet {
    REGISTERED_CLASS
public:
    enum class Compare { No, Yes };
    enum class Numbers { Whole, Short };  // 1,234,567 or 1.2M

    void initialize(const ProfileRecord& record, User* user, Compare isUsVsThem, Numbers numbers = Numbers::Whole);
    // An empty value leaves its label as it is. Those to be shortened are whole numbers without separators.
    void initialize(const Text& title, const Text& myValue, const Text& theirValue, Compare isUsVsThem,
                    Numbers numbers = Numbers::Whole);

    static Text formatLargeNumberTostring(int64_t numValue);  // from 1,001 on: "1.0K", "1.5M", "2.0B"

    class StateYou;
    class StateOther;

private:
    // Authored.
    Ref<MonoStateMachine> _layout;
    std::vector<Ref<Label>> _textTitles;
    std::vector<Ref<Label>> _textValue;  // one in each layout
    Ref<Label> _textValueThem;
};
