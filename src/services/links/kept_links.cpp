#include "services/links/kept_links.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "engine/files/settings.hpp"

namespace {
constexpr const char* keptLinks = "kept_links";

List allBut(const Value& link) {
    List others;
    for (const Value& kept : KeptLinks::all())
        if (kept != link) others.add(kept);
    return others;
}
}  // namespace

List KeptLinks::all() {
    return listIn(Json::read(Settings::current().text(keptLinks)));
}

void KeptLinks::keep(const Text& name, const Value& value) {
    List link{name, Convert::text(value)}, links = allBut(link);
    links.add(link);
    Settings::current().set(keptLinks, Json::write(links));
}

void KeptLinks::settled(const Text& name, const Value& value) {
    Settings::current().set(keptLinks, Json::write(allBut(List{name, Convert::text(value)})));
}
