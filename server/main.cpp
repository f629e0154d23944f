#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <charconv>
#include <cstring>
#include <filesystem>
#include <iostream>
#include <thread>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"
#include "engine/files/desktop_folder.hpp"
#include "server/practice_game.hpp"

// marigale-server --data FOLDER [--port N] [--home FOLDER] [--player NAME] [--while FILE]
// Keeps its players in DATA, and takes a free port unless told one. The tables and texts are those of the sources it
// was built from, or of another such folder. Names its address on the standard output, then closes that; when another
// server has DATA already, it names that one's address and ends. With FILE it also ends once nobody holds a lock on
// that. Whoever is new to it begins as the prepared player NAME. Browsers that come to the address get the game, when
// the web build lies beside this one.
namespace {
struct Options {
    int port = 0;
    std::string data, home, packs, page, player = "new", whileLocked;
};

// Taken for as long as this process lives, and no longer, however it ends.
class Lock {
public:
    explicit Lock(const std::string& file) : _file(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
        if (_file < 0) throw GameError(file + " cannot be opened: " + std::strerror(errno));
    }
    bool take() const { return flock(_file, LOCK_EX | LOCK_NB) == 0; }

private:
    int _file;
};

bool read(const char* text, int& port) {
    const char* end = text + std::string_view(text).size();
    auto result = std::from_chars(text, end, port);
    return result.ec == std::errc() && result.ptr == end && port >= 0 && port <= 65535;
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
        else if (name == "--while")
            options.whileLocked = words[i + 1];
        else if (name != "--port" || !read(words[i + 1], options.port))
            return false;
    }
    return !options.data.empty();
}

void tell(const std::string& address) {
    std::cout << address << std::endl;
    dup2(STDERR_FILENO, STDOUT_FILENO);  // whoever reads it has all there is
}

void serve(const Options& options) {
    constexpr auto pause = std::chrono::milliseconds(50);
    umask(077);
    DesktopFolder data(options.data);
    data.keepPrivate();  // it holds what opens the players' accounts, and what they have written to the help desk
    Lock only(options.data + "/serving");
    while (!only.take()) {  // the other one may still begin, or be about to end
        std::this_thread::sleep_for(pause);
        if (auto address = data.read("address")) return tell(*address);
    }
    data.remove("address");  // of one that was cut off; gone before anybody who waits looks for it
    DesktopFolder home(options.home), packs(options.packs), page(options.page);
    PracticeGame game(home, options.data + "/players.db", PackShelf(packs));
    game.handOutPage(PageShelf(page));
    game.beginNewPlayersAs(options.player);
    Listener listener(static_cast<uint16_t>(options.port),
                      {[&](const Question& question) { return game.answer(question); },
                       [&](const std::shared_ptr<Peer>& peer) { game.welcome(peer); }});
    std::optional<Lock> played;
    if (!options.whileLocked.empty()) {
        played.emplace(options.whileLocked);
        listener.every(1, [&] {
            if (played->take()) listener.stop();
        });
    }

    std::string place = "127.0.0.1:" + std::to_string(listener.port()), address = "http://" + place;
    game.setAddress(place);
    listener.every(1, [&] { game.refresh(); });
    data.write("address", address);
    tell(address);
    listener.run();
    data.remove("address");
}
}  // namespace

int main(int count, char** words) {
    Options options;
    if (!read(count, words, options)) {
        std::cerr << "usage: marigale-server --data FOLDER [--port N] [--home FOLDER] [--player NAME] [--while FILE]\n";
        return 2;
    }
    World world;
    World::Enter here(world);
    return guard("the server", [&] { serve(options); }) ? 0 : 1;
}
