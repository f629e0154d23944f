#include "net/commands/account/profile.hpp"

#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "common/settings/config.hpp"
#include "data/user/user.hpp"
#include "engine/platform/profile.hpp"

namespace {
Text playerName() {
    return Game::Me() ? Game::Me()->name() : Text();
}
}  // namespace

void ServerBase::AvatarUpload(std::string data, Callback callback) {
    upload("AvatarUpload", std::move(data), std::move(callback));
}

void ServerBase::SetContactInfo(const Text& email, const Text& first_name, const Text& last_name, int32_t method,
                                Callback callback) {
    syncRequest("SetContactInfo",
                parameters({{"email", email},
                            {"first_name", first_name},
                            {"last_name", last_name},
                            {"language", Localizations2::MyLanguageCode()},
                            {"method", method}}),
                std::move(callback));
}

void ServerBase::SupportSendEmail(const Text& title, const Text& type, const Text& message, const Text& replyEmail,
                                  Callback callback) {
    syncRequest("SupportSendEmail",
                parameters({{"title", title},
                            {"type", type},
                            {"message", message},
                            {"replyEmail", replyEmail},
                            {"name", playerName()},
                            {"platform", nameOf(Config::HardwarePlatform())},
                            {"device", PlatformProfile::current().model},
                            {"version", Config::FullVersion()}}),
                std::move(callback));
}

void ServerBase::SupportDeskTicketCreate(const Text& issueId, const Text& subject, const Text& message,
                                         const Text& replyEmail, int32_t reportedId, Callback callback) {
    syncRequest("SupportDeskTicketCreate",
                parameters({{"supportCategoryTypeId", issueId},
                            {"subject", subject},
                            {"message", message},
                            {"replyEmail", replyEmail},
                            {"name", playerName()},
                            {"platform", Config::DistributionPlatform()},
                            {"device", PlatformProfile::current().model},
                            {"version", Config::FullVersion()},
                            {"operatingSystem", PlatformProfile::current().systemText},
                            {"reportedId", reportedId}}),
                std::move(callback));
}
