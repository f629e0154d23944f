#include <signal.h>
#include <sys/stat.h>

#include <charconv>
#include <cstdio>
#include <filesystem>
#include <iostream>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "engine/files/desktop_folder.hpp"
#include "server/practice_game.hpp"

// marigale-server --data FOLDER [--port N] [--home FOLDER] [--player NAME] [--parent PID]
// Keeps its players in DATA, and takes a free port unless told one. The tables and texts are those of the sources it was
// built from, or of another such folder. Names its address on the standard output and in
// DATA/address, and ends with its parent. Whoever is new to it begins as the prepared player NAME. Browsers that come
// to the address get the game, when the web build lies beside this one.
namespace {
struct Options {
    int port = 0;
    std::string data, home, packs, page, player = "new";
    int parent = 0;
};

bool read(const char* text, int highest, int& number) {
    const char* end = text + std::string_view(text).size();
    auto result = std::from_chars(text, end, number);
    return result.ec == std::errc() && result.ptr == end && number >= 0 && number <= highest;
}

// The nearest folder above the program that holds the server's tables.
std::string findHome(const char* program) {
    std::error_code error;
    std::filesystem::path at = std::filesystem::absolute(program, error);
    while (at.has_relative_path() && !std::filesystem::exists(at / "server/tables", error)) at = at.parent_path();
    return at;
}

bool read(int count, char** words, Options& options) {
    options.packs = std::filesystem::path(words[0]).replace_filename("packs");
    options.page = std::filesystem::path(words[0]).replace_filename("../web/page");
    options.home = findHome(words[0]);
    for (int i = 1; i < count; i += 2) {
        std::string_view name = words[i];
        if (i + 1 == count) return false;
        if (name == "--data")
            options.data = words[i + 1];
        else if (name == "--player")
            options.player = words[i + 1];
        else if (name == "--home")
            options.home = words[i + 1];
        else if (name == "--port" ? !read(words[i + 1], 65535, options.port)
                                  : name != "--parent" || !read(words[i + 1], 1 << 30, options.parent))
            return false;
    }
    return !options.data.empty();
}

void serve(const Options& options) {
    umask(077);
    DesktopFolder data(options.data);
    data.keepPrivate();  // it holds what opens the players' accounts, and what they have written to the help desk
    DesktopFolder home(options.home), packs(options.packs), page(options.page);
    PracticeGame game(home, options.data + "/players.db", PackShelf(packs));
    game.handOutPage(PageShelf(page));
    game.beginNewPlayersAs(options.player);
    Listener listener(static_cast<uint16_t>(options.port),
                      {[&](const Question& question) { return game.answer(question); },
                       [&](const std::shared_ptr<Peer>& peer) { game.welcome(peer); }});
    if (options.parent)
        listener.every(1, [&] {
            if (kill(options.parent, 0) != 0) listener.stop();
        });

    std::string place = "127.0.0.1:" + std::to_string(listener.port()), address = "http://" + place;
    game.setAddress(place);
    listener.every(1, [&] { game.refresh(); });
    data.write("address", address + "\n");
    std::cout << address << std::endl;
    listener.run();
    data.remove("address");
}
}  // namespace

int main(int count, char** words) {
    Options options;
    if (!read(count, words, options)) {
        std::cerr
            << "usage: marigale-server --data FOLDER [--port N] [--home FOLDER] [--player NAME] [--parent PID]\n";
        return 2;
    }
    World world;
    World::Enter here(world);
    return guard("the server", [&] { serve(options); }) ? 0 : 1;
}
