// Walks through the whole game and prints what each screen and each dialog costs: see bench/whole-game.
#include <cstdio>
#include <ctime>

#include "bingo/flow/bingo_state.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/background.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "tests/journeys/support/round_journey.hpp"

namespace {
// What phones can do, as far as a desktop's core tells: an opening within one frame, the busiest frame of a round,
// pixels filled three times, and so many megabytes of textures.
constexpr double slowOpening = 1000.0 / 60, busyFrame = 2, manyFills = 3, manyMegabytes = 160;

double milliseconds() {
    return 1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

// Does at once what other threads would do beside the game, and tells how long they would have worked.
class OtherThreads : public Background {
public:
    explicit OtherThreads(double& worked) : _worked(worked) {}
    void run(std::function<void()> work) override {
        double start = milliseconds();
        work();
        _worked += milliseconds() - start;
    }

private:
    double& _worked;
};

// Follows the game frame by frame. The pixels themselves are nobody's work here, and the work of the practice server
// and of other threads is left out. Times are the processor's, so that other programs do not count.
class Watch {
public:
    Watch(JourneyServer& server, const double& threads)
        : _server(server), _threads(threads), _frames(FrameLoop::current().onDraw.add([this] { frame(); })) {}

    // The longest frame since the last call, in milliseconds.
    double takeLongest() { return std::exchange(_longest, 0); }
    void begin() {
        _last = now();
        _longest = 0;
        _drawCalls = 0;
        _fills.clear();
        _threadsBefore = _threads;
    }
    void print(const std::string& name, double opening) const {
        auto amount = [](double value, double most) { std::printf("%8.1f%c", value, value > most ? '!' : ' '); };
        std::printf("%-44.44s", name.c_str());
        amount(opening, slowOpening);
        amount(_longest, name.starts_with("round") ? busyFrame : slowOpening);
        std::printf("%9.1f %7d ", _threads - _threadsBefore, _drawCalls);
        std::printf("%8.1f", *std::ranges::max_element(_fills));
        amount(lastingFills(), manyFills);
        amount(static_cast<double>(Renderer::current()->statistics().textureBytes) / (1 << 20), manyMegabytes);
        std::puts("");
    }

private:
    // What is exceeded for no more than a third of a second at a time, such as by a dialog that fades in.
    float lastingFills() const {
        ptrdiff_t moment = std::min<ptrdiff_t>(std::ssize(_fills), 21);
        float most = 0;
        for (auto from = _fills.begin(); from + moment <= _fills.end(); ++from)
            most = std::max(most, *std::min_element(from, from + moment));
        return most;
    }
    double now() const { return milliseconds() - _server.worked() - _threads; }
    void frame() {
        const Renderer::Statistics& drawn = Renderer::current()->statistics();
        _drawCalls = std::max(_drawCalls, drawn.batches);
        _fills.push_back(drawn.fills);
        double time = now();
        _longest = std::max(_longest, time - _last);
        _last = time;
    }

    JourneyServer& _server;
    const double& _threads;
    ScopedConnection _frames;
    double _last = 0, _longest = 0, _threadsBefore = 0;
    int _drawCalls = 0;
    std::vector<float> _fills;  // of each frame
};

class WholeGame : public RoundJourney {
protected:
    void SetUp() override {
        begin({.player = "dev", .waits = false, .prepare = [this] {
                   Background::use(std::make_unique<OtherThreads>(_threads));
               }});
        const PlatformProfile& screen = PlatformProfile::current();
        _renderer = Renderer::open({.target = Renderer::Target::Nowhere,
                                    .width = static_cast<int>(screen.width),
                                    .height = static_cast<int>(screen.height),
                                    .title = {}});
        ASSERT_TRUE(_renderer);
        _watch.emplace(server, _threads);
        std::puts(
            "                                             opens ms  frame ms  threads ms  calls   fills  lasting  "
            "textures MB");
    }

    // How long the longest frame took until it was there, and what came afterwards.
    void visit(const std::string& name, const Action& open, const Action& stay) {
        _watch->begin();
        open();
        robot.run(JourneyDevice::secondsPerFrame);
        double opening = _watch->takeLongest();
        stay();
        _watch->print(name, opening);
    }
    void visit(const std::string& name, const Action& open) {
        visit(name, open, [this] { run(3); });
    }

    double _threads = 0;  // milliseconds
    std::unique_ptr<Renderer> _renderer;
    std::optional<Watch> _watch;
};
}  // namespace

TEST_F(WholeGame, Walk) {
    visit("start", [this] { reachLobby(); });
    visit("menu", [this] { tap("openMenu"); });
    back();
    run(1);
    visit("choice of light and cards", [this] { openStory(3); });
    tap("cards4");
    visit("opening of a round", [this] { tapLight(2); }, [this] { waitForPlay(); });
    visit("round on four cards", [] {}, [this] { playUntil([] { return Context::Get<BingoState>()->outOfBalls(); }); });
    visit("end of a round", [] {}, [this] { playToTheEnd(); });
    visit("lobby after a round", [this] { backToLobby(); });
    visit(
        "book after a round", [this] { arriveAfterRound({.cards = 4, .rows = 4, .prizes = true, .chests = 2}); },
        [this] { skipToNextRound(); });
    backToLobby();

    for (const DialogSample::Opener& each : DialogSample::openers()) {
        size_t before = Scene::current().objectCount();
        visit(each.name.string(), [&] {
            each.open();
            waitFor([&] { return Scene::current().objectCount() > before; });
        });
        Game::loadContext(Game::CurrentContext());
        run(1);
        if (!dialog()) continue;  // some stay for good
        restart();
        _watch.emplace(server, _threads);
    }
    takeErrors();  // as in the developer menu, some have nothing to say
}
