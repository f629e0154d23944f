#include "features/social/records/chicklet_profile_records.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "engine/text/label.hpp"
#include "framework/states/mono_state_machine.hpp"

using Records = ChickletProfileRecords;

template <>
const std::vector<Field> ConvertStruct<ProfileRecord>::fields{field("_title", &ProfileRecord::_title),
                                                              field("_stat", &ProfileRecord::_stat)};

const ClassInfo Records::info("ChickletProfileRecords", &MonoChicklet::info, makes<Records>(),
                              {field("_layout", &Records::_layout), field("_textTitles", &Records::_textTitles),
                               field("_textValue", &Records::_textValue),
                               field("_textValueThem", &Records::_textValueThem)});

class Records::StateYou : public MonoState {};
class Records::StateOther : public MonoState {};

namespace {
Text statOf(User* who, const Text& key) {
    TabulonRowSet* stats = who ? who->getRowSet("stats") : nullptr;
    TabulonRowPtr stat = stats ? stats->get(key) : nullptr;
    return Format::grouped(stat ? stat->getLong("c") : 0);
}

Text written(const Text& value, Records::Numbers numbers) {
    if (numbers == Records::Numbers::Whole) return value;
    return Records::formatLargeNumberTostring(Convert::integer(value).value_or(0));
}
}  // namespace

Text ProfileRecord::valueMe() const {
    return statOf(Game::Me(), _stat);
}

Text ProfileRecord::valueThem() const {
    return statOf(_them.get(), _stat);
}

void Records::initialize(const ProfileRecord& record, User* user, Compare isUsVsThem, Numbers numbers) {
    ProfileRecord shown = record;
    if (isUsVsThem == Compare::Yes) shown._them = user;
    initialize(shown._title.value(), shown.valueMe(), shown.valueThem(), isUsVsThem, numbers);
}

void Records::initialize(const Text& title, const Text& myValue, const Text& theirValue, Compare isUsVsThem,
                         Numbers numbers) {
    isUsVsThem == Compare::Yes ? static_cast<void>(_layout->toState<StateOther>())
                               : static_cast<void>(_layout->toState<StateYou>());
    for (const auto& label : _textTitles) label->setText(title);
    if (!myValue.empty())
        for (const auto& label : _textValue) label->setText(written(myValue, numbers));
    if (!theirValue.empty()) _textValueThem->setText(written(theirValue, numbers));
}

Text Records::formatLargeNumberTostring(int64_t numValue) {
    auto n = static_cast<float>(numValue);
    auto shortened = [n](float unit, const char* letter) { return Format::grouped(n / unit, 1) + letter; };
    if (n > 1e9f) return shortened(1e9f, "B");
    if (numValue > 1'000'000) return shortened(1e6f, "M");
    if (numValue > 1'000) return shortened(1e3f, "K");
    return std::to_string(numValue);
}
