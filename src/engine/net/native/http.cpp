/*
 * Runs requests through libcurl's multi interface on one worker thread. start() and stop() only
 * queue orders with tell(); work() carries them out, drives the transfers and lets collect() deal
 * with those that are done. A Transfer owns one easy handle, checks the answer while it arrives
 * and turns the outcome into a reply. The worker alone touches _transfers, _orders is shared under
 * the mutex, and results leave through the atomic progress and finish().
 */
#include <curl/curl.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <cstring>
#include <map>
#include <mutex>
#include <thread>

#include "base/codec/percent.hpp"
#include "engine/files/whole_file.hpp"
#include "engine/net/address.hpp"
#include "engine/net/native/native.hpp"

namespace {
// Everything libcurl needs for one request, on the worker's thread.
class Transfer {
public:
    // What holds for the whole request is set here, and what changes with a redirect is set in
    // open(). libcurl is not told to follow redirects, so redirected() can check each target
    // first. A timeout of 0 means no limit to libcurl as well.
    Transfer(HttpRequest request, std::function<void(int64_t received, int64_t total)> onProgress)
        : _request(std::move(request)), _onProgress(std::move(onProgress)), _easy(curl_easy_init()) {
        set(CURLOPT_PRIVATE, this);
        set(CURLOPT_ERRORBUFFER, _error);
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L);  // a slow name look-up must not hold up the end of the game
        set(CURLOPT_USERAGENT, "Marigale");
        set(CURLOPT_ACCEPT_ENCODING, "");
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_SSLVERSION, static_cast<long>(CURL_SSLVERSION_TLSv1_2));
        set(CURLOPT_SSL_VERIFYPEER, 1L);
        set(CURLOPT_SSL_VERIFYHOST, 2L);
        set(CURLOPT_CONNECTTIMEOUT_MS, milliseconds(_request.silence));
        set(CURLOPT_TIMEOUT_MS, milliseconds(_request.timeout));
        set(CURLOPT_HEADERFUNCTION, &Transfer::head);
        set(CURLOPT_HEADERDATA, this);
        set(CURLOPT_WRITEFUNCTION, &Transfer::receive);
        set(CURLOPT_WRITEDATA, this);
        set(CURLOPT_NOPROGRESS, 0L);
        set(CURLOPT_XFERINFOFUNCTION, &Transfer::progress);
        set(CURLOPT_XFERINFODATA, this);
        if (_request.method == HttpRequest::Method::Post) addForm();
        addHeaders();
        open();
    }
    ~Transfer() {
        // The easy handle goes first, because it uses the form and the headers until then. Both of
        // those may be null.
        curl_easy_cleanup(_easy);
        curl_mime_free(_form);
        curl_slist_free_all(_headers);
    }
    // libcurl holds the address of this object and of its error buffer, so it must stay where it
    // was made. This rules out moving too.
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    CURL* easy() const { return _easy; }

    // Downloads follow a server that sends them elsewhere; posts do not, since they carry secrets.
    bool redirected() {
        char* next = nullptr;
        // libcurl gives the target as a full address, even if the server sent a relative one. The
        // text belongs to the handle, so it is copied into the request before the handle is used
        // again.
        curl_easy_getinfo(_easy, CURLINFO_REDIRECT_URL, &next);
        // Without a target, or for a post, the answer at hand becomes the reply, whatever its
        // status.
        if (!next || _request.method == HttpRequest::Method::Post) return false;
        auto from = NetAddress::read(_request.address), to = NetAddress::read(next);
        std::string refused = refusal(to);
        // `to` can be read here, since refusal() has a reason for one that cannot. What this adds
        // is the step from https to plain http on this same device, which refusal() alone would
        // allow.
        if (refused.empty() && from->secure() && !to->secure()) refused = "a redirect to an unencrypted connection";
        // The fifth redirect is still followed, the sixth is refused.
        if (refused.empty() && ++_redirects > 5) refused = "too many redirects";
        if (!refused.empty()) {
            // The caller then goes on to reply(), which reports this reason.
            _refused = refused;
            return false;
        }
        _request.address = next;
        open();
        return true;
    }

    HttpReply reply(CURLcode result) {
        // Asked first, because a transfer that was stopped from a callback only leaves a general
        // error in libcurl.
        if (!_refused.empty()) return HttpReply::failed(_refused);
        // take() gives a reason for its own refusals, so what remains is a file that did not
        // accept the bytes.
        if (result == CURLE_WRITE_ERROR && _file) return unsaved();
        // The buffer has the more exact text, but libcurl does not fill it for every error.
        if (result != CURLE_OK) return HttpReply::failed(*_error ? _error : curl_easy_strerror(result));
        if (!_headed) return HttpReply::failed("the answer broke off");  // which libcurl takes for an empty one
        HttpReply reply{true, status(), std::move(_bytes), {}};
        // The file is finished only for a good status. For any other, the body is in the reply and
        // the file stays unfinished.
        return _file && reply.ok() && !_file->finish() ? unsaved() : reply;
    }

private:
    template <class T>
    void set(CURLoption option, T value) {
        curl_easy_setopt(_easy, option, value);
    }
    static long milliseconds(double seconds) { return static_cast<long>(seconds * 1000); }

    HttpReply unsaved() const { return {false, status(), {}, "writing the file: " + _file->error()}; }

    int status() const {
        long status = 0;
        curl_easy_getinfo(_easy, CURLINFO_RESPONSE_CODE, &status);
        return static_cast<int>(status);
    }

    // Prepares the first address and every redirect. Both have been read successfully before, so
    // the result of read() is used without a test. "*" keeps connections to this same device away
    // from any proxy.
    void open() {
        set(CURLOPT_URL, _request.address.c_str());
        set(CURLOPT_NOPROXY, NetAddress::read(_request.address)->loopback() ? "*" : nullptr);
        // Nothing of a redirect's own answer may count towards the next one: size, head, body,
        // file and the clock for silence all start afresh.
        _received = 0;
        _headed = false;
        _bytes.clear();
        _file = _request.saveTo.empty() ? nullptr : std::make_unique<WholeFile>(_request.saveTo, Disk::Spared);
        _lastByte = std::chrono::steady_clock::now();
    }

    void addForm() {
        bool files = false;
        for (auto& field : _request.fields) files |= !field.fileName.empty();
        if (files)
            addParts();
        else
            addText();
    }
    void addHeaders() {
        // libcurl drops a header that has nothing after its colon. It copies each line given here,
        // but the list itself must last as long as the handle.
        _headers = curl_slist_append(nullptr, "Expect:");  // no waiting for leave to send a large form
        for (auto& [name, value] : _request.headers)
            _headers = curl_slist_append(_headers, (name + ": " + value).c_str());
        set(CURLOPT_HTTPHEADER, _headers);
    }
    void addParts() {
        _form = curl_mime_init(_easy);
        for (auto& field : _request.fields) {
            curl_mimepart* part = curl_mime_addpart(_form);
            curl_mime_name(part, field.name.c_str());
            // Copied by size, so the value may contain zeros.
            curl_mime_data(part, field.value.data(), field.value.size());
            if (!field.fileName.empty()) curl_mime_filename(part, field.fileName.c_str());
            if (!field.type.empty()) curl_mime_type(part, field.type.c_str());
        }
        set(CURLOPT_MIMEPOST, _form);
    }
    void addText() {
        // Fields a=1 and b=2 become "a=1&b=2". The size is set before the body, since libcurl goes
        // by it when it copies; after that the local string may go.
        std::string body;
        for (auto& field : _request.fields) {
            if (!body.empty()) body += '&';
            body += Percent::encodeForm(field.name) + '=' + Percent::encodeForm(field.value);
        }
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
        set(CURLOPT_COPYPOSTFIELDS, body.c_str());
    }

    static size_t head(char* line, size_t, size_t size, void* self) {
        // The empty line closes the head. The line has no terminating zero, so its length has to
        // be given.
        if (std::string_view(line, size) == "\r\n") static_cast<Transfer*>(self)->_headed = true;
        return size;
    }
    static size_t receive(char* data, size_t, size_t size, void* self) {
        // Any count other than the one received makes libcurl stop with a write error.
        return static_cast<Transfer*>(self)->take({data, size}) ? size : 0;
    }
    bool take(std::string_view bytes) {
        // Counted before anything is stored, so the piece that passes the limit is not kept. With
        // a limit of 100, 90 bytes and then 20 fail, while exactly 100 pass.
        _received += bytes.size();
        if (_received > _request.limit) _refused = "the answer is too large";
        if (!_refused.empty()) return false;
        // From status 300 on, the body goes to memory instead, so that an error page does not end
        // up in the file.
        if (_file && status() < 300) return _file->write(bytes);
        _bytes += bytes;
        return true;
    }

    static int progress(void* self, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t sent) {
        // A result other than 0 makes libcurl abort the transfer.
        return static_cast<Transfer*>(self)->watch(total, received, sent) ? 0 : 1;
    }
    bool watch(int64_t total, int64_t received, int64_t sent) {
        _onProgress(received, total);
        auto now = std::chrono::steady_clock::now();
        // Both directions count, so a long upload is not taken for silence. With a silence of 15,
        // a last change at second 40 leads to failure at second 55.
        if (std::exchange(_moved, received + sent) != received + sent) _lastByte = now;
        if (std::chrono::duration<double>(now - _lastByte).count() < _request.silence) return true;
        _refused = "the server went silent";
        return false;
    }

    HttpRequest _request;
    std::function<void(int64_t, int64_t)> _onProgress;
    CURL* _easy;
    curl_mime* _form = nullptr;
    curl_slist* _headers = nullptr;
    char _error[CURL_ERROR_SIZE] = {};
    std::string _bytes, _refused;
    std::unique_ptr<WholeFile> _file;
    size_t _received = 0;
    bool _headed = false;  // all of the answer's head is here
    int64_t _moved = 0;
    int _redirects = 0;
    std::chrono::steady_clock::time_point _lastByte;
};

class NativeHttp : public Http {
public:
    NativeHttp() {
        // Being static, this runs once for the whole process, however many backends are made.
        static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);
        (void)once;
        _multi = curl_multi_init();
        // Started last, since the worker uses _multi at once.
        _thread = std::thread([this] { work(); });
    }
    ~NativeHttp() override {
        // Sent as an order, so the flag needs no lock. The join must come before the clean-up,
        // because the worker still takes its remaining handles out of _multi on its way out.
        tell([this] { _ending = true; });
        _thread.join();
        curl_multi_cleanup(_multi);
    }

    bool reachable(std::string_view text) override {
        auto address = NetAddress::read(text);
        if (!address) return false;
        if (address->loopback()) return true;
        ifaddrs* first = nullptr;
        if (getifaddrs(&first) != 0) return true;  // cannot tell: let the request find out
        // Any running interface with an IPv4 or IPv6 address will do, except the loopback one. An
        // interface may have no address at all, hence the test for null.
        bool found = false;
        for (ifaddrs* each = first; each; each = each->ifa_next)
            found |= each->ifa_addr && (each->ifa_flags & IFF_RUNNING) && !(each->ifa_flags & IFF_LOOPBACK) &&
                     (each->ifa_addr->sa_family == AF_INET || each->ifa_addr->sa_family == AF_INET6);
        freeifaddrs(first);
        return found;
    }

protected:
    void start(Task task) override {
        tell([this, task = std::move(task)] { begin(task); });
    }
    void stop(int id) override {
        tell([this, id] { end(id); });
    }

private:
    // Orders are carried out on the worker's thread, in the order given.
    void tell(std::function<void()> order) {
        {
            std::lock_guard lock(_mutex);
            _orders.push_back(std::move(order));
        }
        // Cuts the worker's wait short. If it is not waiting yet, its next wait returns at once,
        // so no order lies there unnoticed.
        curl_multi_wakeup(_multi);
    }

    void work() {
        while (!_ending) {
            std::vector<std::function<void()>> orders;
            {
                std::lock_guard lock(_mutex);
                // Swapped out under the lock and run without it, so the game's thread does not
                // wait for the orders. When the loop ends, the transfers still open are dropped
                // without a reply.
                orders.swap(_orders);
            }
            for (auto& order : orders) order();
            int running = 0;
            curl_multi_perform(_multi, &running);
            collect();
            // An order ends either wait early. While something is under way the wait is short, so
            // that progress and silence are looked at regularly.
            if (!_ending) curl_multi_poll(_multi, nullptr, 0, _transfers.empty() ? 10000 : 100, nullptr);
        }
        while (!_transfers.empty()) end(_transfers.begin()->first);
    }

    void begin(const Task& task) {
        // Shared with the callback, so it outlasts the task, which goes away with its order.
        auto progress = task.progress;
        auto transfer = std::make_unique<Transfer>(task.request, [progress](int64_t received, int64_t total) {
            progress->received = received;
            progress->total = total;
        });
        curl_multi_add_handle(_multi, transfer->easy());
        _transfers[task.id] = std::move(transfer);
    }

    void end(int id) {
        auto found = _transfers.find(id);
        // It may have ended by itself before the order to stop it came.
        if (found == _transfers.end()) return;
        // The handle has to leave _multi before the Transfer's destructor cleans it up.
        curl_multi_remove_handle(_multi, found->second->easy());
        _transfers.erase(found);
    }

    void collect() {
        int left = 0;
        while (CURLMsg* message = curl_multi_info_read(_multi, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            // The message is no longer valid once its handle is removed, so both values are copied
            // first.
            CURLcode result = message->data.result;
            CURL* easy = message->easy_handle;
            // This finds one in any case, since begin() and end() change _multi and _transfers
            // together.
            auto found = std::find_if(_transfers.begin(), _transfers.end(),
                                      [&](auto& each) { return each.second->easy() == easy; });
            int id = found->first;
            if (result == CURLE_OK && found->second->redirected()) {
                // A finished handle only runs again after it has been taken out and added anew.
                // The transfer keeps its id, and no reply is sent yet.
                curl_multi_remove_handle(_multi, easy);
                curl_multi_add_handle(_multi, easy);
                continue;
            }
            // Made before end() destroys the transfer that holds the bytes and the error text.
            HttpReply reply = found->second->reply(result);
            end(id);
            finish(id, std::move(reply));
        }
    }

    CURLM* _multi;
    std::mutex _mutex;
    std::vector<std::function<void()>> _orders;
    std::map<int, std::unique_ptr<Transfer>> _transfers;
    bool _ending = false;  // only the worker reads and writes it
    std::thread _thread;
};
}  // namespace

std::unique_ptr<Http> makeNativeHttp() {
    return std::make_unique<NativeHttp>();
}
