/*
 * Plays a support desk on the device itself. The player's lines are kept as JSON in the device's
 * settings under his id; the desk's answers are not stored but worked out from those lines and the
 * clock whenever lines() is called. logIn() picks whose lines are used, write() adds one, and the
 * window draws what lines() gives, looking again on a timer. Events about sessions, visibility and
 * unread answers go out through ScriptedOutside.
 */
#include "services/practice/practice_desk.hpp"

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/localization/string_localized.hpp"
#include "engine/files/settings.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/input_field.hpp"
#include "engine/ui/scroll_view.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "services/practice/practice_pages.hpp"

const ClassInfo ModalPracticeDesk::info("ModalPracticeDesk", &ModalPracticeSheet::info, makes<ModalPracticeDesk>(),
                                        {field("_lines", &ModalPracticeDesk::_lines),
                                         field("_window", &ModalPracticeDesk::_window),
                                         field("_input", &ModalPracticeDesk::_input)},
                                        {method("tapSend", &ModalPracticeDesk::tapSend)});
const ClassInfo ChickletPracticeLine::info("ChickletPracticeLine", &MonoChicklet::info, makes<ChickletPracticeLine>(),
                                           {field("_mine", &ChickletPracticeLine::_mine),
                                            field("_theirs", &ChickletPracticeLine::_theirs)});

namespace {
struct Visitor {
    Text id;  // none: he has not said who he is
};
PerWorld<Visitor> visitor;

// For the id 42, "lines" becomes "practice_desk_lines_42"; without a name the key ends in the bare
// underscore, so nameless visitors share one set.
std::string keyOf(const char* what) {
    return std::string("practice_desk_") + what + "_" + visitor->id.string();
}

int64_t deskTime() {
    return static_cast<int64_t>(Clock::current().utc());
}

void deskSays(const char* name, const Map& data = {}) {
    // Without a ScriptedOutside the event is simply dropped.
    if (auto* outside = ScriptedOutside::current())
        outside->say("support", "event", Map{{"name", name}, {"data", data}});
}

List written() {
    return listIn(Json::read(Settings::current().text(keyOf("lines"), "[]")));
}

// The time is stored before the count is told, so answers due by now no longer count as unread.
void haveRead() {
    Settings::current().set(keyOf("read"), deskTime());
    PracticeDesk::tellUnread();
}
}  // namespace

void PracticeDesk::logIn(const Map& player) {
    if (!player.has("userId")) return;
    // Clears what was written without a name before the new id is set. A login without a userId
    // never gets here and leaves the present visitor as he is.
    logOut();
    visitor->id = Text(player["userId"].text());
    deskSays("conversationStatus", {{"open", !written().empty()}});
    tellUnread();
}

// What somebody has asked without a name is not for the next one's eyes.
void PracticeDesk::logOut() {
    // The id goes first, so forget() removes the nameless keys only; the other way round it would
    // delete the lines of the player who is leaving.
    visitor->id = {};
    forget();
}

void PracticeDesk::forget() {
    for (const char* what : {"lines", "read"}) Settings::current().remove(keyOf(what));
}

// Each line of the player's is answered; the answers take turns.
std::vector<PracticeDesk::Line> PracticeDesk::lines() {
    constexpr int64_t secondsToAnswer = 6;
    constexpr const char* answers[] = {"practice_desk_answer_1", "practice_desk_answer_2", "practice_desk_answer_3"};
    std::vector<Line> all{{"practice_desk_hello", false, 0}};
    size_t nth = 0;
    // With lines at 100 and 103 and the clock at 107, the first already has its answer, at 106,
    // and the second waits for its own until 109.
    for (const Value& line : written()) {
        int64_t time = line["time"].integer();
        all.push_back({Text(line["text"].text()), true, time});
        const char* answer = answers[nth++ % std::size(answers)];
        if (deskTime() >= time + secondsToAnswer) all.push_back({answer, false, time + secondsToAnswer});
    }
    // The greeting's time of 0 puts it first. A stable sort keeps equal times in the order they
    // were added: an answer due at 106 stays ahead of a later line written at 106.
    std::ranges::stable_sort(all, {}, &Line::time);
    return all;
}

void PracticeDesk::write(const std::string& text) {
    constexpr size_t most = 50;
    // At the limit the oldest line makes room: with 50 kept, the 51st pushes out the first.
    List kept = written().copy();
    kept.add(Map{{"text", text}, {"time", deskTime()}});
    while (kept.size() > most) kept.removeAt(0);
    Settings::current().set(keyOf("lines"), Json::write(kept));
    deskSays("conversationStart");
}

void PracticeDesk::tellUnread() {
    auto read = Settings::current().integer(keyOf("read"));
    // Only the desk's own lines count, and only those later than the last closing of the window.
    auto unread = std::ranges::count_if(lines(), [&](const Line& line) { return !line.mine && line.time > read; });
    deskSays("receivedUnreadMessageCount", {{"count", static_cast<int64_t>(unread)}});
}

void PracticeDesk::open() {
    deskSays("sessionStarted");
    deskSays("widgetToggle", {{"visible", true}});
    MonoModal::Make<ModalPracticeDesk>(
        [](ModalPracticeDesk& desk) {
            // Lines count as read from the closing, not the opening, and the new unread count goes
            // out before the widget is reported hidden.
            desk.onClose.add([] {
                haveRead();
                deskSays("widgetToggle", {{"visible", false}});
                deskSays("sessionEnded");
            });
        },
        "modal_practice_desk");
}

void PracticeDesk::openQuestions() {
    ModalPracticePage::Make("faq");
}

// Its window

void ModalPracticeDesk::make() {
    ModalPracticeSheet::make();
    showLines();
    // An answer falls due without any event, so the window has to keep looking for it.
    TickingTimer(this, 1, [this] { showLines(); });
}

void ModalPracticeDesk::showLines() {
    std::vector<PracticeDesk::Line> lines = PracticeDesk::lines();
    if (lines.size() == _shown) return;
    // _shown is the number of rows made so far, so only the lines beyond it are added and earlier
    // rows are not drawn again.
    for (; _shown < lines.size(); ++_shown)
        _lines->addChicklet<ChickletPracticeLine>(
            lines[_shown], [](ChickletPracticeLine& row, const PracticeDesk::Line& line) { row.init(line); });
    // Reached only when the number of lines has changed, so ticks that bring nothing leave the
    // player's own scrolling alone.
    nextFrame([this] { _window->setNormalised({0, 0}); });
}

void ModalPracticeDesk::tapSend() {
    std::string text(Strings::trim(_input->text()));
    // Blanks alone send nothing and stay in the field.
    if (text.empty()) return;
    _input->setText({});
    PracticeDesk::write(text);
    // Shows the new line at once instead of at the next tick.
    showLines();
}

void ChickletPracticeLine::init(const PracticeDesk::Line& line) {
    _mine->setActive(line.mine);
    _theirs->setActive(!line.mine);
    auto* label = (line.mine ? _mine : _theirs)->getBelow<Label>();
    // The player's words are shown as typed; the desk's text is a localization key and has to be
    // looked up first.
    line.mine ? label->setTypedText(line.text) : label->setText(StringLocalized(line.text).value());
}
