#include <algorithm>
#include <cstdio>

#include "base/time/clock.hpp"
#include "base/value/contents.hpp"
#include "common/format/dates.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "engine/files/settings.hpp"
#include "engine/services/people/social.hpp"
#include "services/accounts/authentications.hpp"

namespace {
// One kind of permissions, and where the device remembers when they were last asked for.
struct Permissions {
    List names;
    const char* lastAsked;
    bool toWrite;
};

DateTime localNow() {
    return Helpers::unixTimeStampToDateTime(static_cast<int64_t>(Clock::current().utc()));
}

bool granted(const Permissions& wanted) {
    Value login = SocialService::login();
    List has = listIn(login["permissions"]);
    return login.ifMap() && std::all_of(wanted.names.begin(), wanted.names.end(), [&](const Value& name) {
               return std::find(has.begin(), has.end(), name) != has.end();
           });
}

bool askedRecently(const Permissions& wanted) {
    constexpr int64_t week = 7 * 86400;
    DateTime then;
    if (std::sscanf(Settings::current().text(wanted.lastAsked).c_str(), "%4d-%2d-%2d %2d:%2d:%2d", &then.year,
                    &then.month, &then.day, &then.hour, &then.minute, &then.second) != 6)
        return false;
    return Helpers::convertDateToUnixTimestamp(localNow()) - Helpers::convertDateToUnixTimestamp(then) < week;
}

void logInWith(const List& permissions, bool toWrite, const Action& then) {
    SocialService::logIn(permissions, toWrite, [then](const Value& answer) {
        bool refused = !answer["error"].none();
        if (refused) Helpers::LogError("Facebook error " + std::string(answer["error"].text()));
        PublishingEngine::Authenication::known(AuthenticationPlatform::Facebook).refused = refused;
        then();
    });
}

void askFor(const Permissions& wanted, const Action& then) {
    if (granted(wanted) || askedRecently(wanted)) return then();
    logInWith(wanted.names, wanted.toWrite, [key = wanted.lastAsked, then] {
        Settings::current().set(key, Helpers::formatDate(localNow(), "yyyy-MM-dd HH:mm:ss"));
        then();
    });
}

template <class Names>
List listOf(const Names& names) {
    List list;
    for (std::string_view name : names) list.add(name);
    return list;
}
}  // namespace

List PublishingEngine::AuthenticationFacebook::readPerms() {
    return listOf(Config::FacebookScopeRead);
}
List PublishingEngine::AuthenticationFacebook::writePerms() {
    return listOf(Config::FacebookScopeWrite);
}

void PublishingEngine::AuthenticationFacebook::authenticate(Action callback) {
    bool loggedIn = takeConnection();
    if (!_prompt) return callback();
    if (loggedIn) return askForPermissions(callback);
    logInWith({"public_profile"}, false,
              [this, callback] { takeConnection() ? askForPermissions(callback) : callback(); });
}

bool PublishingEngine::AuthenticationFacebook::takeConnection() {
    Value login = SocialService::login();
    if (login["user"].text().empty()) return false;
    SocialService::setShareDialogMode("automatic");
    connect({login["user"].text(), login["token"].text()});
    return true;
}

void PublishingEngine::AuthenticationFacebook::askForPermissions(const Action& callback) {
    askFor({readPerms(), "fb_last_read", false}, [callback] {
        askFor({writePerms(), "fb_last_write", true}, [callback] {
            if (Connected()) (*OnNewConnection)();
            callback();
        });
    });
}
