#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// One field of a form. With a file name it travels as a file, and the form as multipart.
struct HttpField {
    std::string name, value;
    std::string fileName = {}, type = {};
};

struct HttpRequest {
    enum class Method { Get, Post };

    static HttpRequest get(std::string address) { return {std::move(address), Method::Get, {}}; }
    static HttpRequest post(std::string address, std::vector<HttpField> fields) {
        return {std::move(address), Method::Post, std::move(fields)};
    }

    std::string address;
    Method method = Method::Get;
    std::vector<HttpField> fields = {};
    std::vector<std::pair<std::string, std::string>> headers = {};  // names and values, each on one line
    // A path from Folder::path: the bytes go there, whole or not at all. The disk takes them when it suits it, so they
    // are to be checked before they are used.
    std::string saveTo = {};
    double timeout = 0;          // seconds for all of it; 0 is no limit
    double silence = 15;         // seconds without a byte after which it has failed
    size_t limit = 64ull << 20;  // bytes of the answer, unpacked
};

// An answer of any status, or the reason why there is none. One that cannot be written is not done, but has a status.
struct HttpReply {
    bool done = false;
    int status = 0;
    std::string bytes = {};
    std::string reason = {};

    bool ok() const { return done && status >= 200 && status < 300; }
    static HttpReply failed(std::string reason) { return {false, 0, {}, std::move(reason)}; }
};

// One request on its way. Nobody has to keep it.
class HttpCall {
public:
    bool running() const;
    double progress() const;  // 0 to 1; 0 while the size is not known
    void abandon();           // its continuation will not be called

private:
    friend class Http;
    struct State;
    std::weak_ptr<State> _state;
};

// The game's way to web servers. Answers arrive at the beginning of a later frame. Certificates are always checked, and
// unencrypted connections only go to this same device. Platforms bring a backend; until then every request fails.
class Http {
public:
    using Done = std::function<void(const HttpReply&)>;

    static Http& current();
    static void use(std::unique_ptr<Http> http);

    Http();
    virtual ~Http();

    HttpCall send(HttpRequest request, Done done);

    // How much has come of all that is on its way, 0 to 1; 0 while nobody has said how much it is.
    double progress() const;

    // Whether the device has a network that leads there, as far as it knows without asking anybody.
    virtual bool reachable(std::string_view address) = 0;

protected:
    struct Progress {
        std::atomic<int64_t> received = 0, total = 0;
    };
    struct Task {
        int id = 0;
        HttpRequest request;
        std::shared_ptr<Progress> progress;
    };
    virtual void start(Task task) = 0;
    virtual void stop(int id) = 0;  // it may have ended already

    // From any thread; only the first one for a task counts.
    void finish(int id, HttpReply reply);

private:
    friend class HttpCall;
    struct Calls;
    std::shared_ptr<Calls> _calls;
    std::shared_ptr<class Inbox> _inbox;
};
