#include <SDL.h>

#include <algorithm>
#include <cstdio>

#include "app/native/desktop.hpp"
#include "app/native/desktop_services.hpp"
#include "app/native/window_input.hpp"
#include "app/opening.hpp"
#include "app/options.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/files/settings.hpp"
#include "engine/files/whole_file.hpp"
#include "engine/input/journal.hpp"
#include "engine/input/pointer_handler.hpp"
#include "engine/input/reach.hpp"
#include "engine/net/native/native.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/app_events.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/run/native/threads.hpp"
#include "engine/scene/scene.hpp"
#include "engine/sound/sound.hpp"
#include "framework/root/game.hpp"

namespace {
// Empty when the system names none.
std::string folderOf(char* path) {
    std::string folder = path ? path : "";
    SDL_free(path);
    return folder;
}

// The command line may name any file.
struct NamedFile {
    DesktopFolder folder;
    std::string name;
    explicit NamedFile(const std::string& path)
        : folder(path.find('/') == path.npos ? "." : path.substr(0, path.rfind('/') + 1)),
          name(path.substr(path.rfind('/') + 1)) {}
    std::optional<std::string> read() { return folder.read(name); }
    bool write(std::string_view bytes) { return folder.write(name, bytes); }
};

void openFolders(const std::string& content, const std::string& chosen) {
    std::string own = !chosen.empty() ? chosen + "/" : folderOf(SDL_GetPrefPath("Marigale", "Marigale"));
    Files::useResources(std::make_unique<DesktopFolder>(content));
    if (own.empty()) return Log::error("The game has no folder of its own: it keeps nothing beyond this run");
    auto data = std::make_unique<DesktopFolder>(own + "data");
    data->keepPrivate();  // it holds what opens the player's account
    Files::usePersistent(std::move(data));
    Files::useCache(std::make_unique<DesktopFolder>(own + "cache"));
}

std::unique_ptr<Renderer> openScreen(const Options& options) {
    PlatformProfile& screen = PlatformProfile::current();
    if (options.width > 0) {
        screen.width = static_cast<float>(options.width);
        screen.height = static_cast<float>(options.height);
    }
    Renderer::Options wanted;
    wanted.target = options.shot.empty() ? Renderer::Target::Window : Renderer::Target::Offscreen;
    wanted.width = static_cast<int>(screen.width);
    wanted.height = static_cast<int>(screen.height);
    wanted.narrowest = 4 / 3.f;  // backgrounds reach so far
    wanted.widest = 20 / 9.f;
    wanted.title = "Marigale";
    auto renderer = Renderer::open(wanted);
    if (renderer) {
        screen.width = renderer->size().x;
        screen.height = renderer->size().y;
        if (options.shot.empty()) {
            Scene nothing;
            renderer->draw(nothing);  // else the desktop shows through until all is read
            renderer->show();
            setWindowIcon(*renderer->window());
        }
    }
    return renderer;
}

void openSound(const Options& options) {
    Sound& sound = Sound::current();
    if (!options.recordSound.empty())
        sound.record(options.recordSound);
    else if (options.shot.empty())
        sound.openCard();
}

// In real time, since the server has its own.
void stepUntil(const std::function<bool()>& there, const std::function<void()>& step) {
    constexpr double longest = 20;
    double end = Clock::current().realTime() + longest;
    while (!there() && !FrameLoop::current().quitting() && Clock::current().realTime() < end) {
        step();
        SDL_Delay(2);
    }
}

bool anythingAnswers() {
    return std::ranges::any_of(Scene::current().findComponents<PointerHandler>(), [](PointerHandler* handler) {
        return (handler->wants() & PointerHandler::Press) && handler->running() && handler->answers() &&
               Reach::answers(handler->object());
    });
}

// Nothing answers while a screen fades in, a dialog rises or the curtain is down; between two of them something may,
// but not for long.
void waitUntilTheScreenStands(const std::function<void()>& step) {
    constexpr double longEnough = 2;
    double since = Clock::current().gameTime();
    auto stands = [&since] {
        double now = Clock::current().gameTime();
        if (!anythingAnswers()) since = now;
        return now - since > longEnough;
    };
    stepUntil(stands, step);
}

void openNetwork() {
    Http::use(makeNativeHttp());
    WebSocket::use(makeNativeWebSockets());
    Outside::use(std::make_unique<DesktopServices>());
    readServices();
}

bool writePicture(Renderer& renderer, const std::string& file) {
    return NamedFile(file).write(renderer.read().png());
}

// "coins.png" becomes "coins-30.png".
std::string numbered(const std::string& file, int number) {
    size_t dot = std::min(file.rfind('.'), file.size());
    return file.substr(0, dot) + "-" + std::to_string(number) + file.substr(dot);
}

int run(const Options& options) {
    std::string content = folderOf(SDL_GetBasePath()) + "content/";
    openFolders(content, options.folder);
    if (options.profile.empty()) readSystemLanguage();
    if (!options.profile.empty() && !PlatformProfile::use(options.profile)) return 2;
    auto renderer = openScreen(options);
    if (!renderer) return 1;
    if (options.shot.empty()) Background::use(std::make_unique<Threads>());
    openSound(options);
    openNetwork();
    openScene(options);

    InputJournal journal;
    if (!options.playInput.empty()) {
        auto text = NamedFile(options.playInput).read();
        if (!text || !journal.play(*text)) {
            Log::error(options.playInput + " is no journal of input");
            return 2;
        }
    }
    WindowInput input;
    FramePace pace;
    FrameLoop& loop = FrameLoop::current();
    auto step = [&] {
        input.poll();
        loop.step();
        renderer->show();
        if (options.shot.empty()) pace.wait(loop.framesPerSecond);
    };
    if (playsGame(options)) stepUntil([] { return Game::Context() != nullptr; }, step);
    int frames = options.frames;
    if (!options.shot.empty() && frames == 0) {
        bool waits = playsGame(options) && options.every == 0;
        if (waits) waitUntilTheScreenStands(step);
        frames = waits ? 1 : 90;
    }
    // A picture or a journal must not depend on how fast this machine is.
    if (!options.shot.empty() || !options.playInput.empty() || !options.recordInput.empty())
        Clock::current().useFake(Clock::current().utc());
    if (!options.recordInput.empty()) journal.record();
    for (int frame = 0; !loop.quitting() && (frames == 0 || frame < frames); ++frame) {
        journal.beginFrame();
        step();
        if (!options.shot.empty() && options.every > 0 && (frame + 1) % options.every == 0)
            writePicture(*renderer, numbered(options.shot, frame + 1));
    }
    AppEvents::current().quit();
    Settings::current().flush();
    if (!options.recordInput.empty()) NamedFile(options.recordInput).write(journal.text());
    if (!options.shot.empty() && !writePicture(*renderer, options.shot)) return 1;
    return 0;
}
}  // namespace

int main(int count, char** arguments) {
    if (count == 2 && std::string_view(arguments[1]) == "--help") return std::fputs(Options::help(), stdout) < 0;
    Options options;
    if (std::string problem = options.read(count, arguments); !problem.empty()) {
        std::fprintf(stderr, "%s\n\n%s", problem.c_str(), Options::help());
        return 2;
    }
    if (!options.shot.empty()) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    for (;;) {
        World world;
        World::Enter here(world);
        int result = run(options);
        if (!DesktopServices::beginsAnew()) return result;
    }
}
