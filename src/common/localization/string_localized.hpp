#pragma once

#include "base/value/value.hpp"

// A text by its key, with values for its "{0}", "{1}", in the player's language at the moment it is read:
//   StringLocalized("tournament_number", {12}).value()
// A key without a text shows its values, or else itself, so that a gap is seen and does no harm.
class StringLocalized {
public:
    explicit StringLocalized(Text key = {}, List parameters = {})
        : _localizationsKey(std::move(key)), _parameters(std::move(parameters)) {}
    virtual ~StringLocalized() = default;

    Text value() const;  // looked up anew
    const Text& localizationsKey() const { return _localizationsKey; }
    const Text& localization() const { return _localization; }

    void apply(const List& parameters);
    enum class Change { Apply, Keep };
    void setKey(const Text& key, Change change = Change::Apply);  // applying forgets the values
    // A text that came from elsewhere: the key's only value, and what is shown when the key has no text.
    void setLocalText(const Text& localText);

    // Stays behind the text until values or a key are set.
    void appendString(std::string_view extraValue);
    void appendStringLocalized(const StringLocalized& other) { appendString(other.value()); }

protected:
    virtual void changed() {}  // by any of these

    Text _localizationsKey;

private:
    Text _localization;
    std::string _appended;
    List _parameters;
};

namespace Helpers {
// The same from the older table "stringuistics", by name; "\\n" in two characters is a line break there.
Text Localize(std::string_view name, const List& parameters = {});
}  // namespace Helpers
