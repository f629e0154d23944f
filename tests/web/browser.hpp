#pragma once

#include <sys/types.h>

#include <functional>
#include <string>
#include <vector>

#include "base/value/value.hpp"

// Chromium without a window, with one page. It draws by the processor, so that every machine shows the same, and is
// told what to do through a pipe. It ends with this object, and leaves nothing behind.
class Browser {
public:
    // `meanwhile` is called again and again while the browser is at work: whoever serves the page does it there.
    // Throws when there is no browser.
    explicit Browser(std::function<void()> meanwhile);
    ~Browser();
    Browser(const Browser&) = delete;

    void open(const std::string& address);
    Value run(const std::string& script);  // what it gives, once it is there
    void tap(double x, double y);          // as 0 to 1 from the page's upper left corner
    std::string picture();                 // a PNG

    // Whatever the page has complained about since the last call: errors of its console, exceptions, failed requests.
    std::vector<std::string> takeErrors();

private:
    Value call(const char* method, const Map& parameters = {});
    void hear(const Value& message);
    void start();
    void wait();

    static constexpr int width = 1280, height = 720;

    std::function<void()> _meanwhile;
    std::string _folder;
    pid_t _process = 0;
    int _to = -1, _from = -1;
    std::string _heard, _session;
    int64_t _lastCall = 0;
    Value _reply;
    std::vector<std::string> _errors;
};
