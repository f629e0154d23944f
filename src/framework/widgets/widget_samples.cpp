#include "framework/widgets/widget_samples.hpp"

#include "engine/platform/profile.hpp"
#include "framework/widgets/shared_background_fade.hpp"
#include "framework/widgets/shared_call_to_action.hpp"
#include "framework/widgets/shared_quick_popup.hpp"

const ClassInfo WidgetSamples::info("WidgetSamples", &Component::info, makes<WidgetSamples>(),
                                    {field("_tabs", &WidgetSamples::_tabs), field("_shown", &WidgetSamples::_shown)},
                                    {method("showTab", &WidgetSamples::showTab), method("tell", &WidgetSamples::tell),
                                     method("copied", &WidgetSamples::copied), method("reward", &WidgetSamples::reward),
                                     method("points", &WidgetSamples::points), method("stamp", &WidgetSamples::stamp),
                                     method("call", &WidgetSamples::call), method("dim", &WidgetSamples::dim)});

namespace {
// A text that floats up where it is made: for the step of a template that makes an object.
class QuickNote : public Tracked {
    REGISTERED_CLASS
public:
    explicit QuickNote(const Text& words) {
        const PlatformProfile& screen = PlatformProfile::current();
        SharedQuickPopUp::Make(Vec2{screen.width, screen.height} / 2, words);
    }
};
const ClassInfo QuickNote::info("QuickNote", nullptr, nullptr, {}, {}, {}, {constructor<QuickNote, Text>()});
}  // namespace

void WidgetSamples::fillTabs() {
    if (!_tabs) return;
    _tabs->fillWith({Map{{"id", 1}, {"name", "Visitors"}},
                     Map{{"id", 2}, {"name", "Letters"}, {"alert", Value::box(Ref<Tracked>(&_letters))}},
                     Map{{"id", 3}, {"name", "Freundschaftsanfragen"}}, Map{{"id", 4}, {"name", "Club"}}});
}

// Each look at the letters brings more of them.
void WidgetSamples::showTab(int32_t id) {
    if (id == 2) {
        _letters.number = _letters.number * 30 + 4;
        _letters.onUpdate();
    }
    tell(Text("Page " + std::to_string(id)));
}

void WidgetSamples::tell(const Text& text) {
    if (_shown) _shown->setText(text);
}

Vec2 WidgetSamples::place() const {
    return object().toWorld({0, object().rect().endY() * 0.4f});
}

void WidgetSamples::copied() {
    SharedQuickPopUp::Make(place(), "Copied!");
}

void WidgetSamples::reward() {
    SharedQuickPopUp::Make(
        place(), "+250", {.duration = 1.4f, .picture = "icons/ink", .textColor = SharedQuickPopUp::ColoredText::Green});
}

void WidgetSamples::points(int32_t boostLevel) {
    SharedQuickPopUp1::Make(place(), "+120", boostLevel);
}

void WidgetSamples::stamp(int32_t boostLevel) {
    SharedQuickPopUp1::MakeAlt(place(), {}, boostLevel < 0 ? "-50" : "+50", boostLevel);
}

void WidgetSamples::call() {
    SharedCallToAction::Make(StringLocalized("button_scratch"), {}, 1.2f);
}

void WidgetSamples::dim() {
    if (SharedBackgroundFade* fade = SharedBackgroundFade::Make()) fade->afterSeconds(2, [fade] { fade->fadeOut(); });
}
