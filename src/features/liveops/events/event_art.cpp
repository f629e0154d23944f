#include "features/liveops/events/event_art.hpp"

#include "base/text/characters.hpp"
#include "base/text/format.hpp"
#include "common/templates/templates.hpp"

Text EventArt::address(std::string_view format, const Map& data) {
    const Value& acronym = data["acronym"];
    if (acronym.none() || (format != GenericLogoPathVV && !data.has("bundle"))) return {};
    const Value parts[] = {format == GenericLogoPathVV ? Value(Characters::lower(acronym.text())) : data["bundle"],
                           acronym};
    return Format::compose(format, parts);
}

void EventArt::showMascot(const Text& address, Object* anchor) {
    if (address.empty() || !anchor) return;
    auto takeThePlace = [anchor](Object& mascot) {
        for (Object* other : anchor->children()) other->setActive(other == &mascot);
        mascot.setScale(0.75f);
    };
    Helpers::CreateSceneObject(address, takeThePlace, anchor);
}
