#include "framework/dialogs/detail/neighbours.hpp"

#include "engine/platform/profile.hpp"

namespace neighbours {
void startMusic(const Text&) {}
void restartScreenMusic() {}

bool isBigScreen() {
    const PlatformProfile& screen = PlatformProfile::current();
    float ratio = screen.width / screen.height;
    return screen.system == PlatformProfile::System::Web || (ratio >= 1 && ratio <= 1.7f);
}
}  // namespace neighbours
