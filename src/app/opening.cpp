#include "app/opening.hpp"

#include "app/options.hpp"
#include "app/preview.hpp"
#include "boot/sequence/boot_strap.hpp"
#include "common/settings/config.hpp"
#include "engine/files/files.hpp"
#include "engine/scene/scene.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/template/template.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/data_link.hpp"

namespace {
void buildScene(const Text& name) {
    if (auto scene = Template::find("scenes/" + name.string())) scene->copy();
}
}  // namespace

void readServices() {
    Value script = Files::readJson(Files::resources(), "services/desktop.json");
    if (auto* services = script.ifMap()) ScriptedOutside::current()->play(*services);
}

bool playsGame(const Options& options) {
    return options.previews.empty() && options.screen.empty() && !options.server.empty();
}

void openScene(const Options& options) {
    if (!options.previews.empty()) return showPreviews(options.previews);
    if (!playsGame(options)) {
        Scene::current().onBuild.add(buildScene);
        return Scene::current().load(options.screen.empty() ? "Gallery" : Text(options.screen));
    }
    Config::useServer(options.server);
    linkDataToServer();
    if (!options.link.empty()) RunParameters::DeepLinkActivated(options.link);
    Game::start("scenes/Game", BootStrap::start);
}
