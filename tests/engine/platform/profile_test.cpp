#include "engine/platform/profile.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"

namespace {
TEST(PlatformProfile, EveryProfileReadsAndAnUnknownOneChangesNothing) {
    World world;
    World::Enter here(world);
    Log::setQuiet(true);
    Files::useResources(std::make_unique<DesktopFolder>("content"));
    for (auto& name : PlatformProfile::names()) EXPECT_TRUE(PlatformProfile::use(name)) << name;

    EXPECT_TRUE(PlatformProfile::use("iphone-notch"));
    EXPECT_FALSE(PlatformProfile::use("toaster"));
    auto& profile = PlatformProfile::current();
    EXPECT_EQ(profile.name, "iphone-notch");
    EXPECT_EQ(profile.system, PlatformProfile::System::Ios);
    EXPECT_TRUE(profile.touch);
    EXPECT_FALSE(profile.backKey);
    EXPECT_EQ(profile.unsafe.left, 141);
    EXPECT_EQ(PlatformProfile::deviceId(), PlatformProfile::deviceId());
}
}  // namespace
