/*
 * Runs a headless Chromium and drives it with DevTools messages over two pipes. call() sends a
 * numbered command and turns in wait() until hear() has stored the reply with that number. Each
 * turn also runs the caller's function, so a page can be served by the very program that waits for
 * it. hear() sorts what arrives in between and keeps the errors until takeErrors(). The
 * constructor attaches to a page first, and from then on its session goes along with each command.
 */
#include "tests/web/browser.hpp"

#include <fcntl.h>
#include <openssl/evp.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "base/life/guard.hpp"
#include "base/value/json.hpp"

namespace {
// Its ends close on exec, so the browser keeps only the copies made for it. Nothing closes them
// here: start() closes two and hands the others to the Browser.
struct Pipe {
    int from = -1, to = -1;
    Pipe() {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0) throw GameError("there is no pipe to the browser");
        // Beyond the numbers that the browser's own ends get.
        from = fcntl(ends[0], F_DUPFD_CLOEXEC, 10);
        // With both ends at 10 or above, putting one at 3 cannot overwrite the one that is still
        // to go to 4.
        to = fcntl(ends[1], F_DUPFD_CLOEXEC, 10);
        close(ends[0]);
        close(ends[1]);
    }
};

std::string fromBase64(std::string_view text) {
    // Four characters give three bytes, padding included: 8 characters make 6 bytes, and up to two
    // zeros may follow the real data.
    std::string bytes(text.size() / 4 * 3, '\0');
    EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()), reinterpret_cast<const unsigned char*>(text.data()),
                    static_cast<int>(text.size()));
    return bytes;
}

// The page's own log goes to its console as warnings, see Log.
bool isError(std::string_view line) {
    return line.starts_with("error: ") || line.starts_with("assertion: ") || line.starts_with("exception: ");
}
}  // namespace

Browser::Browser(std::function<void()> meanwhile) : _meanwhile(std::move(meanwhile)) {
    // Otherwise a write to a browser that has ended would kill the tests; now write() fails and
    // call() throws.
    signal(SIGPIPE, SIG_IGN);
    std::string folder = std::filesystem::temp_directory_path() / "marigale-browser-XXXXXX";
    // Replaces the X's in the string itself, which is why the path needs a variable.
    if (!mkdtemp(folder.data())) throw GameError("there is no folder for the browser");
    _folder = folder;
    start();
    // Flat sessions share the one pipe and are told apart by the session id in each message.
    Map page{{"targetId", call("Target.createTarget", {{"url", "about:blank"}})["targetId"]}, {"flatten", true}};
    _session = call("Target.attachToTarget", page)["sessionId"].text();
    call("Emulation.setDeviceMetricsOverride",
         {{"width", width}, {"height", height}, {"deviceScaleFactor", 1}, {"mobile", false}});
    // Without these the browser reports no exceptions, console lines or failed requests, and
    // takeErrors() would stay empty.
    for (const char* domain : {"Page.enable", "Runtime.enable", "Log.enable"}) call(domain);
}

Browser::~Browser() {
    close(_to);  // it ends when nobody is left to tell it anything
    close(_from);
    // The folder can go only when the browser no longer writes to it.
    waitpid(_process, nullptr, 0);
    // Takes the error instead of an exception, which must not leave a destructor.
    std::error_code ignored;
    std::filesystem::remove_all(_folder, ignored);
}

void Browser::start() {
    std::vector<std::string> words{"chromium",
                                   "--headless=new",
                                   "--remote-debugging-pipe",
                                   "--user-data-dir=" + _folder,
                                   "--use-angle=swiftshader",
                                   "--enable-unsafe-swiftshader",
                                   "--ignore-gpu-blocklist",
                                   "--disable-dev-shm-usage",  // containers have little of it
                                   "--mute-audio",
                                   "--no-first-run"};
    if (geteuid() == 0) words.emplace_back("--no-sandbox");  // it refuses to start otherwise
    std::vector<char*> arguments;
    // The pointers lead into `words`, so nothing may be added to it from here on.
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);

    Pipe there, back;
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // Chromium reads its commands from 3 and writes its replies to 4 when it is debugged through a
    // pipe.
    posix_spawn_file_actions_adddup2(&files, there.from, 3);
    posix_spawn_file_actions_adddup2(&files, back.to, 4);
    posix_spawn_file_actions_addopen(&files, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    int failed = posix_spawnp(&_process, words[0].c_str(), &files, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    // The browser's ends must be closed on this side, or read() would never report that the
    // browser has ended.
    close(there.from);
    close(back.to);
    _to = there.to;
    _from = back.from;
    if (failed) throw GameError("there is no chromium on the path");
}

// Messages are JSON, and each ends with a zero.
Value Browser::call(const char* method, const Map& parameters) {
    Map message{{"id", ++_lastCall}, {"method", method}, {"params", parameters}};
    // Empty for the first two calls, which go to the browser and not to a page.
    if (!_session.empty()) message.set("sessionId", _session);
    std::string text = Json::write(message) + '\0';
    // A pipe may take only a part of a long message, so the rest is sent in further turns.
    for (std::string_view rest = text; !rest.empty();) {
        ssize_t written = write(_to, rest.data(), rest.size());
        if (written < 0) throw GameError("the browser has ended");
        rest.remove_prefix(static_cast<size_t>(written));
    }
    while (_reply["id"] != Value(_lastCall)) wait();
    if (Value error = _reply["error"]; !error.none()) throw GameError(std::string(method) + ": " + Json::write(error));
    return _reply["result"];
}

// One turn of waiting: the caller's work first, then at most 2 milliseconds for news. It may
// return with nothing heard, so callers loop.
void Browser::wait() {
    constexpr int milliseconds = 2;
    _meanwhile();
    pollfd news{_from, POLLIN, 0};
    if (poll(&news, 1, milliseconds) <= 0) return;
    char bytes[1 << 16];
    ssize_t size = read(_from, bytes, sizeof bytes);
    if (size <= 0) throw GameError("the browser has ended");
    _heard.append(bytes, static_cast<size_t>(size));
    // A read may end within a message or bring several. Whole ones are handed on, and the
    // beginning of the next stays in _heard until its zero arrives.
    for (size_t end; (end = _heard.find('\0')) != _heard.npos; _heard.erase(0, end + 1))
        hear(Json::read(std::string_view(_heard).substr(0, end)));
}

void Browser::hear(const Value& message) {
    const Value& news = message["params"];
    std::string_view method = message["method"].text();
    // Only replies carry a number, and numbers start at 1, so 0 means that this is an event.
    if (message["id"].integer()) {
        _reply = message;
    } else if (method == "Runtime.exceptionThrown") {
        _errors.push_back("exception: " + Json::write(news["exceptionDetails"]));
    } else if (method == "Log.entryAdded" && news["entry"]["level"].text() == "error") {
        _errors.push_back(std::string(news["entry"]["text"].text()) + " " + std::string(news["entry"]["url"].text()));
    } else if (method == "Runtime.consoleAPICalled") {
        std::string line(news["args"][0]["value"].text());
        if (news["type"].text() == "error" || isError(line)) _errors.push_back(line);
    }
}

// Does not wait for the page to load; whoever needs something on it has to look for it.
void Browser::open(const std::string& address) {
    call("Page.navigate", {{"url", address}});
}

// Waits for a promise and gives its value as plain data. A script that throws still gets a regular
// reply, so its exception is looked for here and not in call().
Value Browser::run(const std::string& script) {
    Value answer = call("Runtime.evaluate", {{"expression", script}, {"returnByValue", true}, {"awaitPromise", true}});
    if (Value wrong = answer["exceptionDetails"]; !wrong.none()) throw GameError(Json::write(wrong));
    return answer["result"]["value"];
}

void Browser::tap(double x, double y) {
    // From fractions to pixels: 0.5 and 0.5 are 640 and 360. The pointer moves there before it
    // presses.
    Map mouse{{"type", "mouseMoved"}, {"x", x * width}, {"y", y * height}};
    call("Input.dispatchMouseEvent", mouse);
    mouse.set("button", "left");
    mouse.set("clickCount", 1);
    for (int pressed : {1, 0}) {
        mouse.set("type", pressed ? "mousePressed" : "mouseReleased");
        mouse.set("buttons", pressed);
        call("Input.dispatchMouseEvent", mouse);
        run("new Promise(frame => requestAnimationFrame(() => frame(0)))");  // a finger stays for that long
    }
}

std::string Browser::picture() {
    return fromBase64(call("Page.captureScreenshot")["data"].text());
}

std::vector<std::string> Browser::takeErrors() {
    return std::exchange(_errors, {});
}
