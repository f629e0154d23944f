#pragma once

#include <map>

#include "common/rules/word_filter.hpp"
#include "engine/scene/component.hpp"

// Says whether a text that the player has typed holds a word of the list that nobody should read. ModalSetName and
// ModalUserInput ask it, before the server has the last word. It stands in the scene from the start; until the tables
// have come, every text passes.
class ProfanityFilters : public Component {
    REGISTERED_CLASS
public:
    static Found<ProfanityFilters> Instance();

    bool hasProfanity(std::string_view text) const { return _words.finds(text); }
    static bool stringHasProfanity(std::string_view text, std::string_view pattern);

    // A pattern for a word that is also found with other signs in place of its letters, and with separators between
    // them: for those who write the list.
    std::string generateProfanityExpression(std::string_view word) const;
    static std::string GenerateEscapedExpression(const std::vector<Text>& characters,
                                                 const std::vector<Text>& escapedCharacters,
                                                 std::string_view quantifier = NonGreedyZeroOrMoreQuantifier);
    static constexpr std::string_view NonGreedyZeroOrMoreQuantifier = "*?", NonGreedyOneOrMoreQuantifier = "+?";

private:
    void onCreated() override;
    void onDestroyed() override;
    void Setup();
    void initializeProfanityFilterList();

    // Authored, as JSON: separators ready for a pattern and plain ones, the signs that may stand for a letter, and the
    // words for a server that names none.
    Text escapedSeparatorCharactersJson, separatorCharactersJson, characterSubstitutionsJson, profanitiesJson;

    WordFilter _words;
    std::string _separatorExpression;
    std::map<std::string, std::string, std::less<>> _characterExpressions;
};
