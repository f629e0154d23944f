#include "data/device/authority_device.hpp"

#include "base/time/clock.hpp"
#include "common/base/local_time.hpp"
#include "data/live/tabulon.hpp"
#include "data/user/user.hpp"

TabulonAuthorityDevice& TabulonAuthorityDevice::Singleton() {
    return static_cast<TabulonAuthorityDevice&>(Tabulon::GetAuthority(Tabulon::AuthorityType::Device));
}

void TabulonAuthorityDevice::authenticate(const Map& credentials, Authenticated callback) {
    const Text player = "A1";  // there is only one on a device
    Map platforms;
    for (auto& [platform, credential] : credentials) platforms.set(platform, Map());

    auth = player;
    _me = get<User>(player);
    LocalTime::set(static_cast<int64_t>(Clock::current().utc()));
    _ready = true;
    if (callback) callback({{"userId", player}, {"auth", player}, {"platforms", platforms}});
}
