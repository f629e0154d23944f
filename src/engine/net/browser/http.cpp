/*
 * Hands requests to functions of the page and takes its reports back through exported C functions.
 * start() passes on the fields and headers one at a time under the task's id, then httpSend() sets
 * it off. The reports find the backend through `only` and their task through _tasks, and the
 * ending ones lead to end(), which saves the answer if asked and calls finish(). An id that is no
 * longer in _tasks is ignored, so a report that comes after stop() has no effect.
 */
#include "engine/net/http.hpp"

#include <cstdlib>

#include "engine/assets/browser/page_picture.hpp"
#include "engine/files/whole_file.hpp"
#include "engine/net/address.hpp"
#include "engine/net/browser/browser.hpp"
#include "engine/sound/browser/page_sound.hpp"

// See network.js.
extern "C" {
bool networkIsThere();
void httpField(int id, const char* name, const char* value, size_t size, const char* file, const char* type);
void httpHeader(int id, const char* name, const char* value);
void httpSend(int id, const char* address, bool post, double timeout, double silence, double limit);
void httpStop(int id);
}

namespace {
class BrowserHttp : public Http {
public:
    BrowserHttp() { only = this; }
    ~BrowserHttp() override {
        for (auto& [id, task] : _tasks) httpStop(id);
        // A new backend may have been made before the old one goes; then `only` already points to
        // the new one and must stay.
        if (only == this) only = nullptr;
    }

    bool reachable(std::string_view text) override {
        auto address = NetAddress::read(text);
        return address && (address->loopback() || networkIsThere());
    }

    void received(int id, int64_t bytes, int64_t total) {
        auto found = _tasks.find(id);
        if (found == _tasks.end()) return;
        found->second.progress->received = bytes;
        found->second.progress->total = total;
    }

    void end(int id, HttpReply reply) {
        // Taken out before anything else, so a second report for the same id finds nothing.
        auto found = _tasks.extract(id);
        if (!found) return;
        // Only a good answer goes to the file, and its bytes then leave the reply. A 404 keeps its
        // body in the reply and touches no file. If writing fails, the reply keeps its status but
        // is not done.
        if (const std::string& path = found.mapped().path; reply.ok() && !path.empty()) {
            WholeFile file(path);
            if (!file.write(std::exchange(reply.bytes, {})) || !file.finish())
                reply = {false, reply.status, {}, file.error()};
        }
        finish(id, std::move(reply));
    }

    static BrowserHttp* only;

protected:
    void start(Task task) override {
        const HttpRequest& request = task.request;
        for (const HttpField& field : request.fields)
            httpField(task.id, field.name.c_str(), field.value.data(), field.value.size(), field.fileName.c_str(),
                      field.type.c_str());
        for (auto& [name, value] : request.headers) httpHeader(task.id, name.c_str(), value.c_str());
        // Entered before httpSend(), so that a report that comes during that call already finds
        // its task.
        _tasks[task.id] = {request.saveTo, task.progress};
        httpSend(task.id, request.address.c_str(), request.method == HttpRequest::Method::Post, request.timeout,
                 request.silence, static_cast<double>(request.limit));
    }
    void stop(int id) override {
        // Nothing is erased if the task has already ended, and then the page is not asked to stop
        // it.
        if (_tasks.erase(id)) httpStop(id);
    }

private:
    struct Running {
        std::string path;
        std::shared_ptr<Progress> progress;
    };
    std::unordered_map<int, Running> _tasks;
};
BrowserHttp* BrowserHttp::only = nullptr;
}  // namespace

// The page calls these. What it brings lies in memory that is freed here.
extern "C" {
void httpReceived(int id, double bytes, double total) {
    if (BrowserHttp::only) BrowserHttp::only->received(id, static_cast<int64_t>(bytes), static_cast<int64_t>(total));
}

void httpDone(int id, int status, char* bytes, size_t size) {
    // The bytes are copied by their size, zeros included, before the page's memory is freed. That
    // memory is freed even when no backend is left to take the answer.
    HttpReply reply{true, status, {bytes, size}, {}};
    std::free(bytes);
    if (BrowserHttp::only) BrowserHttp::only->end(id, std::move(reply));
}

void httpSound(int id, int status, char* samples, size_t size) {
    // The mark in front shows the reader of these bytes that decoded samples follow.
    std::string sound(PageSound::mark);
    sound.append(samples, size);
    std::free(samples);
    if (BrowserHttp::only) BrowserHttp::only->end(id, {true, status, std::move(sound), {}});
}

void httpFailed(int id, char* reason) {
    HttpReply reply = HttpReply::failed(reason);
    std::free(reason);
    if (BrowserHttp::only) BrowserHttp::only->end(id, std::move(reply));
}

void httpPicture(int id, int status, uint8_t* pixels, int width, int height) {
    std::string picture = packPagePicture(pixels, width, height);
    std::free(pixels);
    if (BrowserHttp::only) BrowserHttp::only->end(id, {true, status, std::move(picture), {}});
}
}

std::unique_ptr<Http> makeBrowserHttp() {
    return std::make_unique<BrowserHttp>();
}
