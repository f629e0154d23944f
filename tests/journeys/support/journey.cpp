#include "tests/journeys/support/journey.hpp"

#include <cstdio>
#include <cstdlib>

#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/localization/localizations.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/input/pointers.hpp"
#include "engine/input/reach.hpp"
#include "engine/run/app_events.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/queue/main_queue.hpp"
#include "net/commands/server_command.hpp"
#include "services/practice/practice_sheets.hpp"
#include "services/settings/modal_settings.hpp"
#include "tests/journeys/support/offscreen.hpp"
#include "tests/journeys/support/sight.hpp"

using Zolvane::Tutorial::Tutorial;

namespace {
// As a label would show it.
std::string wordsOf(const Text& textOrKey) {
    const Text* known = Localizations2::Find(textOrKey);
    return Sight::withoutMarkup(known ? *known : textOrKey);
}

std::vector<Object*> labelsWith(const std::vector<Label*>& labels, const Text& text) {
    std::vector<Object*> found;
    std::string words = wordsOf(text);
    for (Label* label : labels)
        if (Sight::textOf(*label) == words) found.push_back(&label->object());
    return found;
}

Vec2 middleOf(const Object& object) {
    return object.toWorld(object.rect().centre());
}

void scrollIntoView(Object& object) {
    for (Object* above = object.parent(); above; above = above->parent())
        if (auto* view = above->get<ScrollView>(); view && !view->viewport().worldRect().contains(middleOf(object)))
            view->scrollTo(object, 0);
}

constexpr const char* practiceLogin = "modalPracticeLogin/sheet/logIn";

bool offers(std::string_view button) {
    return std::ranges::any_of(Reach::objectsAt(button), [](Object* each) { return Reach::answers(*each); });
}

void setIn(Map rows, const char* rowSet, const char* key, const Map& columns) {
    for (const char* level : {rowSet, key}) {
        if (!rows[level].ifMap()) rows.set(level, Map());
        rows = *rows[level].ifMap();
    }
    for (auto& [column, value] : columns) rows.set(column, value);
}
}  // namespace

Journey::Journey() : server(firstMoment, [this](LogKind kind, std::string_view line) { hear("server", kind, line); }) {}

Journey::~Journey() {
    for (const std::string& line : _errors) ADD_FAILURE() << line;
    for (const Text& command : server.awaited()) ADD_FAILURE() << "a mishap still waits for " << command.view();
    _inside.reset();
    _devices.clear();
}

void Journey::hear(std::string_view who, LogKind kind, std::string_view line) {
    std::string said = std::string(who) + ": " + std::string(line);
    if (std::getenv("JOURNEY_LOG")) std::puts(said.c_str());
    bool disagree = line.find("a round's report says more") != line.npos;  // the server only warns: it may be a cheat
    if (!disagree && (kind == LogKind::Message || kind == LogKind::Warning)) return;
    if (!std::ranges::count(_errors, "error of the " + said)) _errors.push_back("error of the " + said);
}

void Journey::fail(const std::string& what, Where where) {
    ADD_FAILURE_AT(where.file_name(), static_cast<int>(where.line())) << what;
}

void Journey::expectError(std::string_view words, Where where) {
    if (!std::erase_if(_errors, [&](const std::string& line) { return line.find(words) != line.npos; }))
        fail("no error line says \"" + std::string(words) + "\"", where);
}

JourneyDevice& Journey::begin(const std::string& player, Where where) {
    return begin(JourneyStart{.player = player}, where);
}

JourneyDevice& Journey::begin(JourneyStart start, Where where) {
    Value rows = Json::read(start.rows);
    if (!rows.ifMap()) throw GameError("the rows to begin with are no JSON map");
    if (!start.unlocks) server.setSetting("post_game_unlocks", List());
    constexpr int32_t dailyGift = 17500;
    if (!start.dailyGift) server.setDefinition("roll_calls", dailyGift, {{"active", 0}});
    if (!start.popUps) setIn(*rows.ifMap(), "users", "", {{"skip_main_queue_pops", 1}});
    if (!start.firstPlay) setIn(*rows.ifMap(), "tutorials", "welcome", {{"key_name", "welcome"}, {"seen", 1}});
    server.beginNewPlayersAs(start.player, *rows.ifMap());
    _time = now();
    auto log = [this](LogKind kind, std::string_view line) { hear("game", kind, line); };
    _device = _devices.emplace_back(std::make_unique<JourneyDevice>(server, std::move(start), log)).get();
    launch();
    if (_device->start().waits) reachLobby(where);
    return *_device;
}

void Journey::launch() {
    _flashes.reset();
    _inside.reset();
    _device->kill();
    _device->launch(_time, ++_launches);
    _inside.emplace(_device->world());
    if (const char* folder = std::getenv("JOURNEY_FLASHES")) _flashes = std::make_unique<Flashes>(folder);
}

void Journey::enterAsGuest(Where where) {
    tap("choices/guest", where);
    waitFor([this] { return offers("answers/new") || (robot.tap("openingStory/advance", 0.1), false); }, 30, where);
}

void Journey::reachLobby(Where where) {
    auto arrived = [] {
        return Context::Get<MainQueue>() && ModalScreenTransition::isAway() &&
               (!MainQueue::Running() || !MonoModal::OpenModals().empty() || !Tutorial::Running().empty());
    };
    // Overlay and curtain take seconds in which nothing is decided.
    Clock::current().setSecondsPerFrame(0.1);
    // A browser's network asks who he is before anything else. A newcomer is greeted, hears the opening story, and is
    // asked whether he knows bingo.
    const char *guest = "choices/guest", *lookAround = "answers/lobby";
    auto greeted = [&] { return offers(guest) || offers(lookAround) || arrived(); };
    robot.waitFor([&] { return offers(practiceLogin) || greeted(); }, 30);
    if (offers(practiceLogin)) tap(practiceLogin, where);
    robot.waitFor(greeted, 30);
    if (offers(guest)) tap(guest, where);
    robot.waitFor([&] { return offers(lookAround) || arrived() || (robot.tap("openingStory/advance", 0.1), false); },
                  30);
    if (offers(lookAround)) tap(lookAround, where);
    if (!robot.waitFor(arrived, 30)) fail("the game does not reach the lobby", where);
    Clock::current().setSecondsPerFrame(JourneyDevice::secondsPerFrame);
}

void Journey::restart(double secondsAway, Where where) {
    restartAndStay(secondsAway);
    reachLobby(where);
}

void Journey::restartAndStay(double secondsAway) {
    _time = now() + secondsAway;
    launch();
}

void Journey::playOn(JourneyDevice& other) {
    other.catchUp(now());
    _device = &other;
    _inside.emplace(other.world());
}

double Journey::now() {
    return _device ? _device->time() : _time;
}

void Journey::pass(double seconds) {
    if (_device) run(0.2);  // an answer that is on its way tells the time
    _time = now() + seconds;
    server.setTime(_time);
    if (!_device) return;
    AppEvents::current().onPause(true);
    _device->catchUp(_time);
    AppEvents::current().onPause(false);
    run(0.2);
}

void Journey::run(double seconds) {
    constexpr double longestWay = 2, aWhile = 10;
    if (seconds > aWhile) {  // nobody looks on before its end
        Clock::current().setSecondsPerFrame(0.1);
        robot.run(seconds - 1);
        Clock::current().setSecondsPerFrame(JourneyDevice::secondsPerFrame);
        seconds = 1;
    }
    robot.run(seconds);
    robot.waitFor(
        [] {
            return std::ranges::all_of(MonoModal::OpenModals(), [](auto& dialog) {
                return dialog->rootCanvasGroup().interactable() || dialog->interactabilityPaused();
            });
        },
        longestWay);
}

bool Journey::waitFor(const std::function<bool()>& condition, double seconds, Where where) {
    if (robot.waitFor(condition, seconds)) return true;
    fail("waited in vain", where);
    return false;
}

bool Journey::tapOneOf(const std::function<std::vector<Object*>()>& find, const std::string& what, Where where) {
    Object* target = nullptr;
    bool there = false;
    robot.waitFor([&] {
        std::vector<Object*> found = find();
        there = !found.empty();
        if (auto free = std::ranges::find_if(found, [](Object* each) { return Reach::answers(*each); });
            free != found.end())
            target = *free;
        else if (there)
            scrollIntoView(*found[0]);
        return target != nullptr;
    });
    if (!target) {
        fail("cannot tap " + what + (there ? ": it is covered, or does not answer" : ": it is not there"), where);
        savePicture("cannot tap");
        return false;
    }
    tapLikeAPerson(*target);
    return true;
}

// Who taps twice at one place has seen what came up there in between, and thinks about a price.
void Journey::tapLikeAPerson(const Object& target) {
    constexpr float aHand = 100;
    Vec2 place = middleOf(target);
    std::vector<Object*> there = Pointers::objectsAt(place);
    PointerHandler* button = there.empty() ? nullptr : Pointers::handlerOf(there[0], PointerHandler::Press);
    double aLook = button && button->doubts() > 0 ? QuickTaps::pause : 0.3;
    if (distance(place, _lastTap) < aHand && now() < _lastTapTime + aLook) robot.run(_lastTapTime + aLook - now());
    robot.tapAt(place);
    _lastTap = place;
    _lastTapTime = now();
}

bool Journey::tap(std::string_view path, Where where) {
    return tapOneOf([path] { return Reach::objectsAt(path); }, std::string(path), where);
}

bool Journey::tapText(const Text& text, Where where) {
    return tapOneOf([&text] { return labelsWith(Sight().labels(), text); }, "\"" + text.string() + "\"", where);
}

bool Journey::tapAnyText(std::initializer_list<const char*> texts) {
    std::vector<Label*> labels = Sight().labels();
    for (const char* text : texts)
        for (Object* label : labelsWith(labels, text))
            if (Reach::answers(*label)) {
                tapLikeAPerson(*label);
                return true;
            }
    return false;
}

bool Journey::shows(const Text& text) {
    std::string words = wordsOf(text);
    return std::ranges::any_of(Sight().labels(),
                               [&](Label* label) { return Sight::textOf(*label).find(words) != words.npos; });
}

std::string Journey::textAt(std::string_view path) {
    for (Object* object : Reach::objectsAt(path))
        if (auto* label = object->getBelow<Label>()) return Sight::textOf(*label);
    return "(no label at " + std::string(path) + ")";
}

void Journey::connectAccount(Where where) {
    tapText("account_facebook", where);
    tap(practiceLogin, where);
    waitFor([&] { return !dialog<ModalPracticeLogin>(); }, 10, where);
}

void Journey::openSettings() {
    tap("openMenu");
    run(0.6);
    tapText("feature_settings");
    waitFor([&] { return dialog<ModalSettings>(); });
    run(0.6);
}

void Journey::rename(const std::string& name) {
    tap("rename");
    run(0.5);
    robot.press(Key::SelectAll);
    robot.type(name);
    tapText("button_save");
    run(1);
}

void Journey::dismiss(const Text& message, Where where) {
    waitFor([&] { return shows(message); }, 20, where);
    tapText("okay", where);
    run(0.5);
}

std::vector<std::string> Journey::faults() {
    Sight sight;
    std::vector<std::string> all = sight.faultsOfLabels();
    std::ranges::move(sight.faultsOfButtons(), std::back_inserter(all));
    std::ranges::move(sight.faultsOfPopUps(), std::back_inserter(all));
    std::ranges::move(sight.faultsOfRound(), std::back_inserter(all));
    if (Game::Me())
        std::ranges::move(sight.faultsOfCounters([this](std::string_view set) { return server.rows(me(), set); }),
                          std::back_inserter(all));
    return all;
}

void Journey::look(const std::string& name, double rest, Where where) {
    constexpr double longestMotion = 4;
    run(rest);
    if (!robot.waitFor([this] { return faults().empty(); }, longestMotion))
        for (const std::string& fault : faults()) fail(name + ": " + fault, where);
    savePicture(name);
    for (const std::string& line : takeErrors()) fail(name + ": " + line, where);
}

// The frames in between are drawn too, since the screen changes softly.
void Journey::film(const std::string& name, double seconds, int pictures) {
    auto screen = picturesFolder() && !Renderer::current() ? openOffscreen() : nullptr;
    for (int i = 0; i < pictures; ++i) {
        robot.run(seconds / pictures);
        savePicture(name);
    }
}

const char* Journey::picturesFolder() {
    return std::getenv("JOURNEY_PICTURES");
}

std::string Journey::savePicture(const std::string& name, const char* folder) {
    if (!folder) return {};
    auto opened = Renderer::current() ? nullptr : openOffscreen();  // for this moment only: drawing is dear
    Renderer* renderer = Renderer::current();
    if (!renderer) return {};
    if (opened) renderer->draw(Scene::current());

    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    ++_looks;
    std::string number = (_looks < 10 ? "0" : "") + std::to_string(_looks);
    std::string file = std::string(test.test_suite_name()) + "." + test.name() + "-" + number + "-" + name + ".png";
    std::ranges::replace_if(
        file, [](char c) { return std::string_view(" /\\:*?\"<>|").find(c) != std::string_view::npos; }, '-');
    DesktopFolder(folder).write(file, renderer->read().png());
    return std::string(folder) + "/" + file;
}

Value Journey::send(const Text& command, const Map& parameters, Where where) {
    Map texts;
    for (auto& [name, value] : parameters)
        texts.set(name, value.ifMap() || value.ifList() ? Text(Json::write(value)) : Convert::text(value));
    auto reply = std::make_shared<std::optional<Value>>();
    ServerBase::syncRequest(command, texts, [reply](const ServerRequest& request) { *reply = request.parsed(); });
    if (!robot.waitFor([&] { return reply->has_value(); })) fail("no reply to " + command.string(), where);
    return reply->value_or(Value());
}

StoredObjects::Name Journey::me() {
    return {"user", Game::Me() ? Game::Me()->id().string() : std::string()};
}

int64_t Journey::storedAmount(int currency) {
    return Convert::integer(stored("currencies", std::to_string(currency))["amount"]).value_or(0);
}
