#include "boot/start_up.hpp"
#include "engine/template/template.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/root/game.hpp"

namespace {
// What the player sees from the first frame to the first screen, however long the server takes.
const StartUp::Step startUpView(StartUp::Layer::Wiring, [] {
    auto view = Template::find("shared/startUpView");
    if (!view) return;
    Object& shown = view->copy(CanvasManager::GetLayer(CanvasManager::Layer::BottomMost));
    Game::OnContextChange->add(&shown, [&shown](Object*, Object*) { shown.destroy(); });
});
}  // namespace
