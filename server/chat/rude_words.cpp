#include "server/chat/rude_words.hpp"

#include "base/text/characters.hpp"
#include "base/text/utf8.hpp"
#include "base/value/json.hpp"
#include "engine/text/line_break.hpp"

namespace {
// So many accents on one letter that they cover what others have written above it. No language needs as many.
bool piledUp(std::string_view text) {
    constexpr int most = 5;
    int accents = 0;
    while (!text.empty() && accents <= most)
        if (char32_t code = Utf8::next(text); !LineBreak::invisible(code))
            accents = Characters::joins(code) ? accents + 1 : 0;
    return accents > most;
}
}  // namespace

WordFilter rudeWords(const Definitions& definitions) {
    const Value& setting = definitions.setting("profanity_list");
    Value words = setting.ifText() ? Json::read(setting.text()) : setting;
    return words.ifList() ? WordFilter(*words.ifList()) : WordFilter();
}

bool isRude(const Definitions& definitions, std::string_view text) {
    return piledUp(text) || rudeWords(definitions).finds(text);
}
