#include "boot/start_up.hpp"
#include "common/remote/asset_bundle_loader.hpp"

namespace {
const StartUp::Step packSteps[] = {
    {StartUp::Layer::Packs, AssetBundleLoader::LoadForBootstrap},
    {StartUp::Layer::Background, AssetBundleLoader::CleanCache},
};
}  // namespace
