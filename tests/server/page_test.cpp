/*
 * Talks to a real listener over a socket in raw HTTP and compares the answers as text, headers
 * included. The fixture writes a small folder in memory and then makes the shelf from it, which
 * answers through the listener's callback. ask() adds the right Host header, while askAs() leaves
 * the headers to the test. Server and caller share one thread, so the listener is polled while the
 * answer is awaited.
 */
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/files/memory_folder.hpp"
#include "server/page/page_shelf.hpp"
#include "tests/engine/net/network_world.hpp"
#include "tests/server/wire.hpp"

using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

namespace {
// A browser's requests as they travel, and the whole answers.
struct PageTest : testing::Test, NetworkWorld {
    MemoryFolder folder;
    std::optional<PageShelf> shelf;
    // Port 0 lets the system choose a free one, which host then reads, so host must be declared
    // after it. The callback looks at the shelf only when a question comes; the constructor has
    // made it by then.
    Listener listener{0,
                      {[this](const Question& question) {
                           return shelf->fetch(question).value_or(Answer{"nothing", 404, "text/plain"});
                       },
                       {}}};
    std::string host = "127.0.0.1:" + std::to_string(listener.port());

    PageTest() {
        folder.write("index.html", "<html>");
        folder.write("game.wasm", "plain");
        folder.write("game.wasm.br", "packed");
        folder.write("art/moon.pix", "moon");
        shelf.emplace(folder);
    }

    static auto status(int code) { return testing::StartsWith("HTTP/1.1 " + std::to_string(code)); }

    std::string ask(const std::string& what, const std::string& headers = "") {
        return askAs("Host: " + host + "\r\n" + headers, what);
    }
    std::string askAs(const std::string& headers, const std::string& what = "GET /") {
        int caller = Wire::connectTo(listener.port());
        std::string request = what + " HTTP/1.1\r\nConnection: close\r\n" + headers + "\r\n", answer;
        ::send(caller, request.data(), request.size(), MSG_NOSIGNAL);
        // "Connection: close" has the server hang up after its answer, so a size of 0 marks the
        // end. Reading must not wait, or the listener would never get its turn; -1 only means that
        // nothing is there yet.
        until([&] {
            listener.poll();
            char bytes[4096];
            ssize_t size = recv(caller, bytes, sizeof bytes, MSG_DONTWAIT);
            if (size > 0) answer.append(bytes, static_cast<size_t>(size));
            return size == 0;
        });
        close(caller);
        return answer;
    }
};

TEST_F(PageTest, GivesThePageWithWhatKeepsOthersOut) {
    EXPECT_THAT(ask("GET /?profile=web"),
                AllOf(status(200), HasSubstr("Content-Type: text/html"), HasSubstr("X-Content-Type-Options: nosniff"),
                      HasSubstr("frame-ancestors 'none'"), EndsWith("\r\n\r\n<html>")));
    // The length is that of "<html>", though no body follows the empty line.
    EXPECT_THAT(ask("HEAD /"), AllOf(status(200), HasSubstr("Content-Length: 6"), EndsWith("\r\n\r\n")));
    EXPECT_THAT(ask("DELETE /"), status(405));
}

TEST_F(PageTest, PacksOnlyForThoseWhoUnpack) {
    // The type is still that of the file asked for, not of its packed neighbour.
    EXPECT_THAT(ask("GET /game.wasm", "Accept-Encoding: br, gzip\r\n"),
                AllOf(status(200), HasSubstr("Content-Type: application/wasm"), HasSubstr("Content-Encoding: br"),
                      EndsWith("packed")));
    EXPECT_THAT(ask("GET /game.wasm"), AllOf(status(200), Not(HasSubstr("Content-Encoding")), EndsWith("plain")));
}

TEST_F(PageTest, AFileTravelsAgainOnceItHasChanged) {
    std::string first = ask("GET /art/moon.pix");
    size_t tag = first.find("ETag: ");
    ASSERT_NE(tag, first.npos);
    // "ETag: " has 6 characters: with the header at 100 and its line's end at 120, the 14 from 106
    // on are the tag. It goes back as it came, quotation marks included.
    std::string known = "If-None-Match: " + first.substr(tag + 6, first.find("\r\n", tag) - tag - 6) + "\r\n";
    EXPECT_THAT(ask("GET /art/moon.pix", known), AllOf(status(304), EndsWith("\r\n\r\n")));
    folder.write("art/moon.pix", "full moon");
    EXPECT_THAT(ask("GET /art/moon.pix", known), AllOf(status(200), EndsWith("full moon")));

    folder.write("art/sun.pix", "sun");
    EXPECT_THAT(ask("GET /art/sun.pix"), status(404)) << "not handed out before somebody opens the page";
    ask("GET /");
    EXPECT_THAT(ask("GET /art/sun.pix"), status(200));
}

TEST_F(PageTest, GivesNothingElse) {
    // Ways upwards, plain and encoded, a doubled slash, a folder, a missing first slash and an
    // encoded zero all get the same 404 as a file that does not exist.
    for (const char* path : {"/../players.db", "/art/../index.html", "/%2e%2e/players.db", "//index.html", "/art",
                             "/art/", "index.html", "/game.wasm%00"})
        EXPECT_THAT(ask("GET " + std::string(path)), status(404)) << path;
}

TEST_F(PageTest, AnswersOnlyPagesFromHere) {
    const std::string here = "Host: " + host + "\r\n";
    EXPECT_THAT(askAs(here + "Origin: http://" + host + "\r\n"), status(200));
    // The origin must agree with the host as a whole: another port fails, and so does a longer
    // name that merely begins with the right address.
    for (const char* origin : {"https://example.com", "http://127.0.0.1:1", "http://127.0.0.1.example.com", "null"})
        EXPECT_THAT(askAs(here + "Origin: " + origin + "\r\n"), status(403)) << origin;
    EXPECT_THAT(askAs("Host: example.com\r\n"), status(403)) << "a name that somebody has led here";
    EXPECT_THAT(askAs(""), status(403));
}
}  // namespace
