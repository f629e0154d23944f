#include "common/templates/resources.hpp"

#include "common/remote/asset_bundle_loader.hpp"
#include "common/templates/template_source.hpp"
#include "engine/files/file_name.hpp"
#include "engine/files/files.hpp"

std::optional<std::string> Helpers::ResourceRead(const TemplateSource& source, std::string_view type) {
    std::string file = source.path.string() + "." + std::string(type);
    if (!FileName::safe(file)) return {};
    return source.bundle.empty() ? Files::resources().read(file)
                                 : AssetBundleLoader::ReadFromBundle(source.bundle, source.path, type);
}
