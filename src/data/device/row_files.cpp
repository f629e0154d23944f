#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "common/settings/config.hpp"
#include "common/settings/secret_words.hpp"
#include "data/live/live_object.hpp"
#include "engine/files/file_name.hpp"
#include "engine/files/files.hpp"
#include "engine/files/sealed.hpp"
#include "engine/services/people/social.hpp"

// A row set's file is its rows as JSON, sealed. What was changed by another hand, or is damaged, is set aside.

namespace {
// One browser has many players; any other device has one.
std::string platformFolder() {
    DistributionPlatform store = Config::DistributionPlatform();
    std::string name(EnumInfo::of<DistributionPlatform>()->nameOf(static_cast<int64_t>(store)));
    if (store != DistributionPlatform::FacebookCanvas) return name;
    return name + "/" + Convert::text(SocialService::login()["user"]).string();
}
}  // namespace

std::string TabulonRowSet::DeviceAuthorityInternalFileName(std::string_view objectType, std::string_view objectId,
                                                           std::string_view name) {
    std::string object = std::string(objectType) + "_" + std::string(objectId);
    for (std::string_view part : {std::string_view(object), name})
        if (part.empty() || part.find('/') != std::string_view::npos || !FileName::safe(part)) return {};
    std::string file = "deviceAuthority/" + platformFolder() + "/" + object + "/" + std::string(name) + ".json";
    return FileName::safe(file) ? file : std::string();
}
std::string TabulonRowSet::deviceAuthorityInternalFileName() const {
    return DeviceAuthorityInternalFileName(_object.type(), _object.id(), _name);
}

void TabulonRowSet::deviceAuthorityRead() {
    std::string name = deviceAuthorityInternalFileName();
    if (name.empty()) return Log::error("No file can be named after the row set " + _name.string());
    std::optional<std::string> file = Files::persistent().read(name);
    if (!file) return;

    std::optional<std::string_view> json = Sealed::open(*file, Config::DeviceFileWord);
    Value rows = json ? Json::read(*json) : Value();
    if (rows.ifMap())
        setNativeData(*rows.ifMap());
    else
        Files::persistent().setAside(name);
}

bool TabulonRowSet::deviceAuthorityWrite() {
    if (!_dirty) return true;
    std::string name = deviceAuthorityInternalFileName();
    if (!name.empty()) {
        std::string json = Json::write(nativeData());
        if (!Files::persistent().write(name, Sealed::seal(json, Config::DeviceFileWord))) return false;
    }
    _dirty = false;
    return true;
}
