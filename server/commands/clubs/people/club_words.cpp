/*
 * Checks what players type about a club before it is used. Texts are trimmed, measured against
 * limits from the settings and searched for rude words, and a name is also compared with those of
 * the other clubs. The caller supplies the reply codes for rude and taken words.
 */
#include "server/commands/clubs/people/club_words.hpp"

#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "common/rules/typed_words.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/chat/rude_words.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"
#include "server/commands/others.hpp"

Text ClubWords::needName(CommandCall& call, Refusals refusals) {
    Text name(Strings::trim(call.text("name")));
    auto limit = [](std::string_view setting) { return static_cast<size_t>(Helpers::settingInt(setting, 0)); };
    call.need(TypedWords::fit(name.view(), limit("alliance_name_max")) &&
              Elements::count(name.view()) >= limit("alliance_name_min") && !TypedWords::blank(name.view()) &&
              name.view().find('\n') == std::string_view::npos);
    call.need(!isRude(call.definitions, name.view()), refusals.rude);

    TabulonObject* own = call.world.club();
    for (int64_t id : Club::all(call)) {
        StoredObjects::Name other{"alliance", std::to_string(id)};
        Value columns = call.store.objects.columns(other, "alliances");
        // Both names go through searchable(), so they are compared in the form used for searching.
        // A closed club's name is free again.
        bool same = columns["closed"].none() && searchable(columns["name"].text()) == searchable(name.view());
        // A club's own name does not count as taken, so it can be kept when the other details
        // change.
        call.need(!same || (own && own->id() == other.id), refusals.taken);
    }
    return name;
}

Text ClubWords::needText(CommandCall& call, std::string_view parameter, std::string_view longest, int rude) {
    Text text(Strings::trim(call.text(parameter)));
    call.need(TypedWords::fit(text.view(), static_cast<size_t>(Helpers::settingInt(longest, 0))));
    call.need(!isRude(call.definitions, text.view()), rude);
    return text;
}

bool ClubWords::isRule(int64_t joinRules) {
    // Relies on Open being the lowest and Closed the highest of the rules.
    return joinRules >= Club::Open && joinRules <= Club::Closed;
}
bool ClubWords::isLevel(int64_t level) {
    // Level 0 is allowed even if the table is empty.
    int32_t highest = 0;
    for (TypeRow& row : TypeSelect::Select("levels")) highest = std::max(highest, row.id());
    return level >= 0 && level <= highest;
}
