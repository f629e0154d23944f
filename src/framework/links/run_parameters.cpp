/*
 * Turns links, page queries and notifications into names and values and keeps them in one store
 * per world. Link text goes through parseDeepLink; Keep then merges the result into the store and
 * raises OnRealTimeParams with everything kept. Listen has to run before later links can arrive,
 * and Initialize reports what the store holds at that moment. NotifOpened also records its data as
 * JSON, by which CheckForDeepLink tells a notification already taken from a new one.
 */
#include "framework/links/run_parameters.hpp"

#include <set>

#include "base/text/characters.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/app_events.hpp"
#include "engine/services/device/device.hpp"
#include "framework/links/notification_link.hpp"
#include "net/commands/account/session.hpp"

namespace {
struct Store {
    Map parameters;
    std::set<std::string> opened;  // the notifications that have been taken, as JSON
};
PerWorld<Store> store;

// An address may end with a place in its page, as "#top".
std::string_view withoutPlace(std::string_view address) {
    return address.substr(0, address.find('#'));
}

// "name=value" between the "&" of the page's query, each with exactly one "=".
Map readPage(std::string_view address) {
    Map found;
    address = withoutPlace(address);
    if (address.find('?') == address.npos) return found;
    for (std::string_view item : Strings::split(address.substr(address.find('?') + 1), "&"))
        if (auto parts = Strings::split(item, "="); parts.size() == 2) found.set(parts[0], parts[1]);
    return found;
}

bool isWord(char c) {
    return Characters::isDigit(static_cast<unsigned char>(c)) || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') ||
           c == '_';
}

// "?name=value" and "&name=value", wherever they stand. Says where the first one begins.
size_t readQuery(std::string_view link, Map& found) {
    size_t first = link.npos;
    for (size_t at = link.find_first_of("?&"); at != link.npos; at = link.find_first_of("?&", at)) {
        // `begin` stays on the mark while `at` moves past it, so each pass advances and the loop
        // ends.
        size_t begin = at++, key = at;
        while (at < link.size() && (isWord(link[at]) || (link[at] == '.' && at > key))) ++at;
        // The search goes on at the character that ended the name: in "?a&b=1" the "&" that stops
        // "a" still opens the pair b=1.
        if (at == key || at == link.size() || link[at] != '=') continue;
        size_t value = at + 1;
        at = std::min(link.find_first_of("?&", value), link.size());
        if (at == value) continue;
        found.set(link.substr(key, value - 1 - key), link.substr(value, at - value));
        first = std::min(first, begin);
    }
    return first;
}

// "name/value/name/value"
Map readPath(std::string_view path) {
    Map found;
    while (true) {
        size_t name = path.find('/');
        if (name == path.npos) return found;
        // In "viewProfile/3" the value runs to the end of the text. A last name with no "/" after
        // it is dropped, so "a/1/b" gives just a=1.
        size_t end = std::min(path.find('/', name + 1), path.size());
        found.set(path.substr(0, name), path.substr(name + 1, end - name - 1));
        if (end == path.size()) return found;
        path.remove_prefix(end + 1);
    }
}
}  // namespace

namespace RunParameters {
void Listen() {
    // Announces what is already kept. It passes a copy because Keep writes to the store while it
    // walks through its argument.
    Keep(store->parameters.copy());
    if (Config::HardwarePlatform() == HardwarePlatform::WebGL)
        return Keep(readPage(PlatformProfile::current().pageAddress));
    AppEvents::current().onLink.add([](const std::string& link) { DeepLinkActivated(link); });
    // The launch link is recorded as opened, so CheckForDeepLink does not announce the same data
    // again.
    if (Text link = DeviceService::launchAddress().text(); !link.empty()) NotifOpened(parseDeepLink(link));
}

void Initialize(Action callback) {
    if (!store->parameters.empty()) {
        std::string all = Json::write(store->parameters);
        Helpers::Log("Launch Params: " + all);
        ServerBase::LogRunParameters(all);
    }
    if (callback) callback();
}

const Map& LaunchParams() {
    return store->parameters;
}
Text LaunchParam(std::string_view key) {
    return Convert::text(store->parameters[key]);
}
void RemoveParam(std::string_view key) {
    store->parameters.remove(key);
    DeviceService::forgetParameter(key);
}

void Keep(const Map& parameters) {
    if (parameters.empty()) return;
    for (auto& [key, value] : parameters) store->parameters.set(key, value);
    (*OnRealTimeParams)(store->parameters.copy());
}

Map parseDeepLink(std::string_view link) {
    Helpers::Log("[Deep Links]: Parsing - " + std::string(link));
    link = withoutPlace(link);
    Map found;
    size_t query = readQuery(link, found);
    // A query takes the place of the path, unless the link begins with the app package: then the
    // pairs found are dropped and the path before the query is read.
    if (query != link.npos && !link.starts_with(Config::AppPackage)) return found;

    std::string_view path = link.substr(0, query);
    size_t scheme = path.find("://");
    if (scheme == path.npos) return {};
    path.remove_prefix(scheme + 3);
    std::string host = std::string(Config::UniversalLinkPath) + "/";
    // Both forms of a link end up alike: without the scheme, and without the host if there is one,
    // "viewProfile/3" is left for readPath.
    if (path.starts_with(host)) path.remove_prefix(host.size());
    return readPath(path);
}

void DeepLinkActivated(std::string_view link) {
    Keep(parseDeepLink(link));
}

void NotifOpened(const Map& data) {
    // Recorded before Keep raises its event, so a handler that calls CheckForDeepLink does not
    // take the same data twice.
    store->opened.insert(Json::write(data));
    Keep(data);
}

void NotifRecieved(const Map& data) {
    if (!data.empty()) (*OnRecievedParams)(data);
}

void CheckForDeepLink() {
    Map data = NotificationLink::current().launchData();
    Helpers::Log(data.empty() ? "No launch notif found" : "Launch notification found!");
    // Empty data may pass here once too; Keep then returns early and raises no event.
    if (!store->opened.contains(Json::write(data))) NotifOpened(data);
}
}  // namespace RunParameters
