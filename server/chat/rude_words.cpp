#include "server/chat/rude_words.hpp"

#include "base/value/json.hpp"

WordFilter rudeWords(const Definitions& definitions) {
    const Value& setting = definitions.setting("profanity_list");
    Value words = setting.ifText() ? Json::read(setting.text()) : setting;
    return words.ifList() ? WordFilter(*words.ifList()) : WordFilter();
}

bool isRude(const Definitions& definitions, std::string_view text) {
    return rudeWords(definitions).finds(text);
}
