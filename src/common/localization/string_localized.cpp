#include "common/localization/string_localized.hpp"

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "common/localization/one_or_many.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"

namespace {
// A text whose placeholders do not fit the values is shown as it stands.
Text compose(const Text& key, const Text& text, const List& parameters) {
    try {
        return Format::compose(text, parameters.items());
    } catch (const GameError& error) {
        Log::error("the text " + key.string() + ": " + error.what());
        return text;
    }
}

// The number may have been formatted.
bool speakOfOne(const List& parameters) {
    for (const Value& value : parameters) {
        Text number = Convert::text(value);
        if (number.empty() || number.view()[0] < '0' || number.view()[0] > '9') continue;
        return number.size() == 1 && Localizations2::SpeaksOfOne(number.view()[0] - '0');
    }
    return false;
}

const Text* find(const Text& key, const List& parameters) {
    const Text* one = speakOfOne(parameters) ? Localizations2::Find(key.string() + "_one") : nullptr;
    return one ? one : Localizations2::Find(key);
}

Text withoutText(const Text& key, const List& parameters) {
    if (parameters.empty()) return key;
    std::vector<Text> texts;
    for (const Value& value : parameters) texts.push_back(Convert::text(value));
    return Strings::join(texts, ", ");
}

// Developers can see which texts come from the table, and their keys.
Text forDeveloper(const Text& key, const Text& text) {
    User* player = Game::Me();
    if (!player) return text;
    if (player->getInt("debug_localizations") == 1) return "+" + text.string() + "+";
    return player->getInt("debug_localization_keys") == 1 ? key : text;
}
}  // namespace

bool Localizations2::SpeaksOfOne(int64_t number) {
    return number == 1 || (number == 0 && ShownLanguageCode() == "fr");
}

void StringLocalized::apply(const List& parameters) {
    _parameters = parameters;
    _appended.clear();
    changed();
}

void StringLocalized::setKey(const Text& key, Change change) {
    _localizationsKey = key;
    _appended.clear();
    if (change == Change::Apply) apply({});
}

void StringLocalized::setLocalText(const Text& localText) {
    _localization = localText;
    apply({localText});
}

void StringLocalized::appendString(std::string_view extraValue) {
    _appended += extraValue;
    changed();
}

Text StringLocalized::value() const {
    Text value;
    if (!_localizationsKey.empty()) {
        const Text* text = find(_localizationsKey, _parameters);
        if (!text && Localizations2::Initialized() && Localizations2::LooksLikeKey(_localizationsKey))
            Log::missing("text", _localizationsKey);
        value = text ? compose(_localizationsKey, *text, _parameters) : withoutText(_localizationsKey, _parameters);
        value = forDeveloper(_localizationsKey, value);
    }
    return _appended.empty() ? value : Text(value.string() + _appended);
}

Text Helpers::Localize(std::string_view name, const List& parameters) {
    TypeTable* table = TypeSelect::Singleton().find("stringuistics");
    TypeRow* row = table ? table->firstWhere("name", name) : nullptr;
    if (!row) {
        if (table && Localizations2::LooksLikeKey(name)) Log::missing("row in stringuistics named", name);
        return name;
    }
    Text text = row->getString("text"), filled = compose(name, text, parameters);
    return filled == text ? text : Text(Strings::replace(filled, "\\n", "\n"));
}
