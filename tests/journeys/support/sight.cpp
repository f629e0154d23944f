/*
 * Takes a snapshot of the graphics on show and turns what a player would stumble over into lines
 * of text that a test can report. The constructor fixes the screen, the safe area and the list of
 * shown graphics; the checks lean on these, so a Sight should be made afresh once the scene has
 * moved on, lest it hold pointers to graphics that are gone. Buttons, counters and cards are
 * looked up in the live scene, and the snapshot only tells whether they can be seen. The helpers
 * answer with an empty string when nothing is wrong, and the public checks gather the others.
 */
#include "tests/journeys/support/sight.hpp"

#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "common/localization/localizations.hpp"
#include "display/counters/shared_inventory_rows.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/mask.hpp"
#include "engine/platform/profile.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "engine/ui/scroll_view.hpp"
#include "engine/ui/selectable.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/social/chat/chicklet_chat_message.hpp"
#include "features/social/letters/chicklet_message.hpp"
#include "features/toasts/toast.hpp"
#include "framework/canvas/screen_use.hpp"
#include "framework/dev/menu/modal_developer_menu.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"
#include "room/card/bingo_card_placer.hpp"
#include "room/card/shared_bingo_card.hpp"

namespace {
// Halves round away from zero, as std::round does too, so a size of 17.5 is written as 18 and a
// message agrees with the comparison that led to it.
std::string whole(double number) {
    return std::to_string(std::llround(number));
}

float areaOf(const Rect& rect) {
    return rect.width * rect.height;
}

// How many units of the design one of the object's own is.
float scaleOf(const Object& object) {
    // The smaller ratio to 1920 x 1080 is the number of screen units in one unit of the design. On
    // a screen of 2400 x 1080 the ratios are 1.25 and 1, so the divisor is 1; on 960 x 540 it is
    // 0.5, and an object with a world scale of 0.5 comes out as 1.
    const PlatformProfile& screen = PlatformProfile::current();
    return object.world().applyToVector({0, 1}).length() / std::min(screen.width / 1920, screen.height / 1080);
}

bool hasPlaceholder(std::string_view text) {
    // Finds "{0}" and "{0:", but passes over "{name}". The bound on at + 2 keeps both looks ahead
    // within the text.
    for (size_t at = 0; (at = text.find('{', at)) != text.npos && at + 2 < text.size(); ++at)
        if (text[at + 1] >= '0' && text[at + 1] <= '9' && (text[at + 2] == '}' || text[at + 2] == ':')) return true;
    return false;
}

bool breaksAWord(const TextLayout& layout) {
    // Beyond the last character the code is 0, which is no letter. Below 128 letters and digits
    // count; the range from 0xc0 up to 0x530 holds accented Latin, Greek and Cyrillic. Scripts
    // above it, such as Chinese, may change lines between characters and so are left out.
    auto letter = [&](size_t at) {
        char32_t code = at < layout.characters().size() ? layout.characters()[at].code : 0;
        return code < 128 ? std::isalnum(static_cast<int>(code)) != 0 : code >= 0xc0 && code < 0x530;
    };
    // line.end is the index just after the line, so a word is broken when the characters at end -
    // 1 and end are both letters. The last line has nothing after it to be torn from.
    return std::ranges::any_of(layout.lines(), [&](const TextLine& line) {
        return &line != &layout.lines().back() && line.end > 0 && letter(line.end - 1) && letter(line.end);
    });
}

// From the top of the first line's capitals to the last baseline: accents and tails may stand out.
float heightOf(const TextLayout& layout) {
    // Baselines grow upwards, so the first minus the last is positive. Two lines of size 40 with
    // baselines at 100 and 52 are 48 + 28 = 76 high. There must be at least one line.
    constexpr float capitals = 0.7f;
    return layout.lines().front().baseline - layout.lines().back().baseline + capitals * layout.size();
}

// What lies beyond the edge altogether waits there, and lists go on beyond it.
bool runsOffTheScreen(Label& label, const Rect& screen) {
    constexpr float slack = 2;
    const Object& object = label.object();
    Rect words = object.world().apply(label.layout().bounds());
    // Only the left and right edges count. On a screen 1920 wide, words that end at 1921 pass and
    // words that end at 1923 are reported.
    return areaOf(words.common(screen)) > 0 && (words.x < -slack || words.endX() > screen.width + slack) &&
           !object.getAbove<ScrollView>() && !object.getAbove<Mask>();
}

// Gives only the first fault it finds, so the order of the tests decides which one is named. A
// bare key, for instance, is called that even if it is also too long for its box.
std::string faultOfLabel(Label& label, const std::string& text, Sight::Showing showing) {
    constexpr float slack = 2;
    const Object& object = label.object();
    const TextLayout& layout = label.layout();
    // Must come first, since heightOf reads the first and the last line.
    if (layout.lines().empty() || object.getAbove<InputField>()) return {};
    if (!object.getAbove<ModalDeveloperMenu>()) {  // which lists things by their keys
        if (Localizations2::LooksLikeKey(text)) return "is a bare key";
        if (showing == Sight::Showing::InPlay && hasPlaceholder(text)) return "has an unfilled place";
    }
    // A label that asks for an ellipsis is meant to be shortened.
    if (layout.cut() && label.options().overflow != TextOverflow::Ellipsis) return "is cut off";
    // Bounds and box are both in the label's own units, so its scale on the screen plays no part
    // here.
    if (layout.bounds().width > object.width() + slack || heightOf(layout) > object.height() + slack)
        return "overflows: " + whole(layout.bounds().width) + " x " + whole(heightOf(layout)) + " in a box of " +
               whole(object.width()) + " x " + whole(object.height());
    // What players write to each other may hold a word longer than a line.
    bool typed = object.getAbove<ChickletChatMessage>() || object.getAbove<ChickletMessage>();
    if (!typed && breaksAWord(layout)) return "overflows: a word is broken";
    // The size is rounded before it is compared: 17.5 passes as 18, while 17.4 is reported as "17,
    // not 18".
    if (float size = layout.size() * scaleOf(object); std::round(size) < Sight::readingSize)
        return "is too small to read: " + whole(size) + ", not " + whole(Sight::readingSize);
    return {};
}

// None for a counter of something else than the player's rows.
std::optional<double> storedAmount(SharedInventory& counter, const std::function<Map(std::string_view)>& stored) {
    // Counters of several classes come here, so their fields are read by name through the class
    // information instead of through one C++ type.
    const ClassInfo& kind = *counter.classInfo();
    if (!kind.field("_observedRowSetName")) return {};
    auto observed = [&](const char* name) { return Convert::text(kind.field(name)->write(&counter)); };
    double sum = 0;
    std::string rowSet = observed("_observedRowSetName").string();
    // Removes everything up to the first underscore, so "local_currencies" asks the server's side
    // for "currencies".
    if (rowSet.starts_with("local_")) rowSet.erase(0, rowSet.find('_') + 1);
    // A class without a row key counts the whole set, and one with a key only the row that
    // matches. Amounts that are no number add 0, so a row the server doesn't have yet counts as
    // nothing.
    for (auto& [key, row] : stored(rowSet))
        if (!kind.field("_observedRowKey") || key == observed("_observedRowKey"))
            sum += Convert::number(row[observed("_observedColumnName").view()]).value_or(0);
    return sum;
}
}  // namespace

Sight::Sight(Showing showing) : _showing(showing) {
    const PlatformProfile& profile = PlatformProfile::current();
    _screen = {0, 0, profile.width, profile.height};
    // The corners are the lower left and the upper right, so the bottom inset raises the first and
    // the top inset lowers the second. With 100 unsafe on the left and 50 below, a screen of 2400
    // x 1080 is safe from (100, 50) to (2400, 1080).
    _safe = Rect::around({profile.unsafe.left, profile.unsafe.bottom},
                         {profile.width - profile.unsafe.right, profile.height - profile.unsafe.top});

    _seen = ScreenUse::shown();
}

// An object that draws nothing itself is seen through the graphics beneath it, so one shown
// graphic in a whole dialog is enough.
bool Sight::sees(const Object& object) const {
    return std::ranges::any_of(_seen, [&](Graphic* graphic) { return graphic->object().isBelow(&object); });
}

std::vector<Label*> Sight::labels() const {
    std::vector<Label*> found;
    // Walks the list from its end, because it is kept from back to front. The test before the
    // decrement also copes with an empty list, where an unsigned index could not go below 0.
    for (size_t i = _seen.size(); i-- > 0;)
        if (auto* label = dynamic_cast<Label*>(_seen[i]); label && label->alpha() >= 0.05f && !label->text().empty())
            found.push_back(label);
    return found;
}

std::string Sight::textOf(Label& label) {
    return withoutMarkup(label.text());
}

std::string Sight::withoutMarkup(std::string_view text) {
    // Soft hyphens vanish and no-break spaces become plain ones, so that a text can be compared
    // with words typed in the ordinary way.
    constexpr char32_t softHyphen = 0xad, noBreakSpace = 0xa0;
    RichText rich;
    Markup::read(text, Markup::Reading::Tags, rich);
    std::string plain;
    for (char32_t code : rich.characters)
        if (code != softHyphen) Utf8::append(plain, code == noBreakSpace ? U' ' : code);
    return plain;
}

std::vector<std::string> Sight::faultsOfLabels() const {
    std::vector<std::string> faults;
    for (Label* label : labels()) {
        std::string text = textOf(*label), fault = faultOfLabel(*label, text, _showing);
        // Looked at only when the label has no other fault, so each label gives at most one line.
        // As authored, places don't count yet.
        if (fault.empty() && _showing == Showing::InPlay && runsOffTheScreen(*label, _screen))
            fault = "runs off the screen";
        if (!fault.empty()) faults.push_back("\"" + text + "\" " + fault + " (" + label->object().path() + ")");
    }
    return faults;
}

std::string Sight::faultOf(Selectable& button) const {
    constexpr float leastSide = 16;
    const Object& object = button.object();
    // Comes before the question of visibility, so it also finds buttons that are hidden now. A
    // method with one parameter that is bound with no argument is such a case.
    if (auto* tapped = dynamic_cast<Button*>(&button))
        for (const Binding& call : tapped->bindings())
            if (call.method && call.arguments.size() < call.method->parameterCount)
                return "calls " + std::string(call.method->name) + " without its value";
    // What can't be seen can't be measured, so a hidden button is only at fault when it has no
    // graphic that could ever take a tap.
    if (!sees(object)) return object.getAllBelow<Graphic>(true).empty() ? "has no area" : "";
    Rect area;
    for (Graphic* graphic : object.getAllBelow<Graphic>()) {
        auto* group = graphic->object().getAbove<CanvasGroup>();
        // A group below the button that takes no taps is decoration and must not enlarge the area.
        // A group on the button itself or above it doesn't make a glow, since it may be switched
        // off just for now.
        bool glow = group && !group->takesTaps() && &group->object() != &object && group->object().isBelow(&object);
        if (graphic->takesTaps() && !glow) area = area.joined(graphic->object().worldRect());
    }
    // Taken back into the button's own units, so that an animation of its scale doesn't matter: 20
    // units shown at half size still measure 20.
    Vec2 size = object.world().inverse().apply(area).size();
    if (std::min(size.x, size.y) < leastSide) return "has no area";
    if (_showing == Showing::AsAuthored) return {};
    if (object.getAbove<SharedInventoryToast1>()) return {};  // waits beyond the edge until a reward flies
    // A list or a mask may rightly hold buttons beyond its edge, and one that doesn't answer may
    // wait anywhere.
    if (!button.answers() || object.getAbove<ScrollView>() || object.getAbove<Mask>()) return {};
    auto* pages = object.getAbove<BingoCardPlacer>();
    auto* card = object.getAbove<SharedBingoCard>();
    if (pages && card && pages->isInvisible(*card)) return {};
    for (const Object* above = &object; above; above = above->parent())
        if (auto* group = above->get<CanvasGroup>(); group && !group->takesTaps()) return {};  // it is still moving
    // Three quarters must be on the screen: a button of 100 x 100 with 30 units beyond the edge
    // shows 7000 of 10000 and fails. Taking the smaller of both areas lets a button larger than
    // the screen pass when it fills it.
    bool mostlyOn = areaOf(area.common(_screen)) >= 0.75f * std::min(areaOf(area), areaOf(_screen));
    return mostlyOn && _safe.contains(area.centre()) ? "" : "lies off the screen";
}

std::vector<std::string> Sight::faultsOfButtons() const {
    std::vector<std::string> faults;
    for (Selectable* button : Scene::current().findComponents<Selectable>())
        if (std::string fault = button->running() ? faultOf(*button) : ""; !fault.empty())
            faults.push_back("a button " + fault + " (" + button->object().path() + ")");
    return faults;
}

std::vector<std::string> Sight::faultsOfPopUps() const {
    std::vector<std::pair<const Object*, Rect>> popUps;
    if (Toast* toast = Toast::Showing()) popUps.emplace_back(&toast->object(), toast->object().worldRect());
    // Measures the strip and not the whole object, since only the strip counts as covering
    // something.
    for (SharedInventoryToast1* purse : Scene::current().findComponents<SharedInventoryToast1>())
        popUps.emplace_back(&purse->object(), purse->strip().worldRect());

    std::vector<std::string> faults;
    // A pop-up still beyond the edge covers nothing. One that covers two buttons gives two lines.
    for (auto& [popUp, area] : popUps)
        if (sees(*popUp) && areaOf(area.common(_screen)) > 0)
            for (const Object* button : ScreenUse(*popUp).buttonsUnder(area))
                faults.push_back(popUp->name().string() + " covers a button (" + button->path() + ")");
    return faults;
}

std::vector<std::string> Sight::faultsOfRound() const {
    auto* caller = Context::Get<BingoBallCaller>();
    if (!caller || !caller->callsBalls()) return {};
    // One card in sight is enough for the round to count as visible.
    for (SharedBingoCard* card : Scene::current().findComponents<SharedBingoCard>())
        if (sees(card->object())) return {};
    return {"balls are called while something covers the cards"};
}

std::vector<std::string> Sight::faultsOfCounters(const std::function<Map(std::string_view)>& stored) const {
    std::vector<std::string> faults;
    for (SharedInventory* counter : Scene::current().findComponents<SharedInventory>()) {
        PolishingTextTween* number = counter->valueDisplay();
        // A counter that isn't initialized has no amount of its own to compare yet.
        if (!number || !counter->hasBeenInitialized() || !sees(counter->object())) continue;
        if (areaOf(counter->object().worldRect().common(_screen)) <= 0) continue;  // waits beyond the edge
        // A dialog may hold back a reward that is still to be collected, or to fly to its toast: then it shows less.
        bool held = MonoShared::AreUpdatesPaused() || !counter->listenForUpdates() ||
                    counter->object().getAbove<SharedInventoryToast1>();
        std::optional<double> amount = storedAmount(*counter, stored);
        // Only showing too little is forgiven, and only under an open dialog. If the server has
        // 500, a held counter may show 400, but 600 is still reported below.
        if (held && !MonoModal::OpenModals().empty() && amount && number->value() <= *amount) continue;
        // Less than 1 apart is taken as equal, since the counter may show a fraction rounded.
        if (amount && std::abs(*amount - number->value()) >= 1)
            faults.push_back("a counter shows " + whole(number->value()) + ", the server has " + whole(*amount) + " (" +
                             counter->object().path() + ")");
    }
    return faults;
}
