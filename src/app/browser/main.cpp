#include <emscripten.h>

#include <cstdlib>

#include "app/browser/page_input.hpp"
#include "app/browser/page_services.hpp"
#include "app/opening.hpp"
#include "app/options.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/files/browser/page_content.hpp"
#include "engine/files/browser/page_folder.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/net/browser/browser.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/frame_loop.hpp"

// See page_start.js. Texts are to be freed.
extern "C" {
char* pageAddress();
char* pageLanguage();
void pageIsReady();
void pageBeginsAgain();
}

namespace {
std::string taken(char* text) {
    return std::unique_ptr<char, void (*)(void*)>(text, std::free).get();
}

void openFolders() {
    Files::useResources(std::make_unique<PageContent>());
    Files::usePersistent(std::make_unique<PageFolder>());
    Files::useCache(std::make_unique<DesktopFolder>("/cache"));  // the browser keeps the files themselves
}

void readPage() {
    PlatformProfile& profile = PlatformProfile::current();
    profile.pageAddress = taken(pageAddress());
    std::string language = taken(pageLanguage());
    if (!profile.setLanguageCode(language.substr(0, 2))) return;
    if (language.size() == 5) profile.region = language.substr(3);
}

void step() {
    if (waitsForCanvas()) return;
    fitToPage();
    FrameLoop::current().step();
    Renderer::current()->show();
    showTyping();
    pageIsReady();
    if (FrameLoop::current().quitting()) pageBeginsAgain();
}

// However many frames the screen could show, the game runs no more than it asks for. Hidden pages get none.
void frame() {
    constexpr double early = 4;  // milliseconds by which a screen may be
    static double due = 0;
    double now = emscripten_get_now();
    if (now + early < due) return;
    due = std::max(due + 1000.0 / std::max(FrameLoop::current().framesPerSecond, 1), now);
    step();
}

// All that is made here outlives this function, and lasts as long as the page.
int start(const Options& options) {
    new World::Enter(*new World);
    openFolders();
    PlatformProfile::use(options.profile.empty() ? "web" : options.profile);
    readPage();
    Renderer::Options wanted;
    wanted.narrowest = 4 / 3.f;  // backgrounds reach so far
    wanted.widest = 20 / 9.f;
    if (!Renderer::open(wanted).release()) return 1;
    Http::use(makeBrowserHttp());
    WebSocket::use(makeBrowserWebSockets());
    Outside::use(std::make_unique<PageServices>());
    readServices();
    listenToPage(step);
    openScene(options);
    emscripten_set_main_loop(frame, 0, false);
    return 0;
}
}  // namespace

int run(int count, char** arguments) asm("main");  // the name that this linker looks for
int run(int count, char** arguments) {
    Options options;
    if (std::string problem = options.read(count, arguments); !problem.empty()) Log::error(problem);
    return start(options);
}
