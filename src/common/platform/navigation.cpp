#include "common/platform/navigation.hpp"

#include "base/codec/percent.hpp"
#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/remote/device_copy.hpp"
#include "common/rules/bingo_round.hpp"
#include "common/settings/config.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "data/user/user.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/files.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/services/device/device.hpp"
#include "engine/services/device/sharing.hpp"
#include "engine/services/people/social.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"

void Helpers::leave() {
    ModalScreenTransition::cover([] {
        if (auto* round = Context::Get<IBingoRound>()) round->returnCardsToPool();
        Game::loadContext(User::getLobbyContext(), ModalScreenTransition::uncover);
    });
}
// Before his eyes: no curtain falls.
void Helpers::reloadContext() {
    Renderer::dissolve();
    Game::loadContext(User::getLobbyContext());
}

void Helpers::OpenModal(const Text& prefabKey) {
    MonoModal::Make(prefabKey);
}

// Other schemes start programs and read files. An address also never holds what a command line could trip over.
bool Helpers::MayOpenUrl(std::string_view url) {
    constexpr std::string_view known[] = {"https://", "http://", "mailto:", "market://", "itms-apps://", "amzn://"};
    bool schemeKnown = std::any_of(std::begin(known), std::end(known),
                                   [&](auto scheme) { return url.size() > scheme.size() && url.starts_with(scheme); });
    return schemeKnown && std::all_of(url.begin(), url.end(), [](char c) {
               return c > ' ' && c < 127 && std::string_view("\"'`\\<>|^{}").find(c) == std::string_view::npos;
           });
}
void Helpers::OpenUrl(std::string_view url) {
    if (MayOpenUrl(url)) return DeviceService::openAddress(url);
    Log::warning("An address that the game doesn't open: " + Percent::encode(url.substr(0, 200)));
}

void Helpers::OpenAppStore() {
    std::string package(Config::AppPackage);
    switch (Config::DistributionPlatform()) {
        case DistributionPlatform::AppleAppStore:
            return OpenUrl("https://apps.apple.com/app/id" + std::string(Config::AppStoreId));
        case DistributionPlatform::AmazonApps:
            return OpenUrl("amzn://apps/android?p=" + package);
        case DistributionPlatform::FacebookCanvas:
            return DeviceService::beginAnew();
        case DistributionPlatform::GooglePlay:
        case DistributionPlatform::Dev:  // a computer has no store, and shows what phones see
            return OpenUrl("market://details?id=" + package);
    }
}
void Helpers::QuitGame() {
    FrameLoop::current().quit();
}

void Helpers::NativeShare(const Text& message) {
    SharingService::share({{"subject", "Share Via"}, {"text", message}});
}
void Helpers::TakeSSAndShare() {
    Game::WaitTillEndOfFrame([] {
        Renderer* screen = Renderer::current();
        if (!screen || !Files::cache().write("shared img.png", screen->read().png(), Disk::Spared)) return;
        SharingService::share({{"file", Files::cache().path("shared img.png")}, {"text", "Check out my screenshot"}});
    });
}

Text Helpers::FacebookProfilePic(const Text& facebookUserId) {
    if (Value known = SocialService::pictureOf(facebookUserId); !known.none()) return known.text();
    return "https://graph.facebook.com/" + Percent::encode(facebookUserId) + "/picture?type=large";
}

Text Helpers::imageURL(User* user) {
    int64_t id = user ? Convert::integer(user->id()).value_or(0) : 0;
    if (id < 1 || !user->defaultRow()) return Config::ServerAddress() + "/clients/art/gameAvatar.png";
    Text image = user->defaultRow()->getString("image");
    if (Strings::trim(image).empty() || image == "0") return Config::ServerAddress() + "/clients/art/avatar.png";
    return isWebAddress(image) ? image : Text(Config::ServerAddress() + "/" + image.string());
}
