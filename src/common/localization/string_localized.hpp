#pragma once

#include "base/life/tracked.hpp"
#include "base/value/value.hpp"

// A text by its key, with values for its "{0}", "{1}", in the player's language at the moment it is read:
//   StringLocalized("tournament_number", {12}).value()
// A key without a text shows its values, or else itself, so that a gap is seen and does no harm.
class StringLocalized : public Tracked {
public:
    explicit StringLocalized(Text key = {}, List parameters = {})
        : _localizationsKey(std::move(key)), _parameters(std::move(parameters)) {}

    // Looks the text up anew.
    const Text& value();

    const Text& localizationsKey() const { return _localizationsKey; }
    const Text& localization() const { return _localization; }

    virtual void apply(const List& parameters);
    enum class Change { Apply, Keep };
    void setKey(const Text& key, Change change = Change::Apply);  // applying forgets the values
    // A text that came from elsewhere: the key's only value, and what is shown when the key has no text.
    void setLocalText(const Text& localText);

    // Stays behind the text until new values or a new key are set.
    void appendString(std::string_view extraValue);
    void appendStringLocalized(StringLocalized& other) { appendString(other.value()); }

protected:
    void updateValue();
    const Text& current() const { return _value; }

private:
    Text _value, _localizationsKey, _localization;
    std::string _appended;
    List _parameters;
};
