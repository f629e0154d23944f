#include "boot/screens/loading_controllers.hpp"
#include "boot/screens/shared_loading_screen.hpp"
#include "engine/motion/fade.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

namespace {
// A loading screen that comes and goes by its canvas group.
class FadingLoadingScreen : public SharedLoadingScreen {
    REGISTERED_CLASS
    void openLoadingScreen(Action onComplete) override {
        closeImmediate();
        fade(1, std::move(onComplete));
    }
    void closeLoadingScreen(Action onComplete) override { fade(0, std::move(onComplete)); }
    void openImmediate() override { _group->setAlpha(1); }
    void closeImmediate() override { _group->setAlpha(0); }

    void fade(float alpha, Action onComplete) { tween::fadeTo(_group, alpha, 0.3).onComplete(std::move(onComplete)); }

    Ref<CanvasGroup> _group;
};
const ClassInfo FadingLoadingScreen::info("FadingLoadingScreen", &SharedLoadingScreen::info,
                                          makes<FadingLoadingScreen>(),
                                          {field("_group", &FadingLoadingScreen::_group)});

const DialogSample loadingScreenSample("a loading screen of two seconds", [] {
    using Screens = SharedLoadingScreenController;
    auto wait = [](SharedLoadingScreen& screen) {
        screen.initialize(AbstractLoadingController::make<TimedLoadingController>(2.0f));
    };
    Screens::ShowLoadingScreenTemplate("loading_screen", Screens::Opening::Softly, wait, {},
                                       [] { Screens::CloseLoadingScreen(); });
});
}  // namespace
