#include "framework/canvas/screen_use.hpp"

#include <algorithm>
#include <limits>

#include "engine/draw/image.hpp"
#include "engine/draw/paint/draw_order.hpp"
#include "engine/draw/tap_area.hpp"
#include "engine/input/pointers.hpp"
#include "engine/platform/profile.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/canvas_manager.hpp"

namespace {
constexpr float aSliver = 1.f / 30;  // of a button or of words: nobody misses it

float areaOf(const Rect& rect) {
    return rect.width * rect.height;
}

Rect wholeScreen() {
    const PlatformProfile& screen = PlatformProfile::current();
    return {0, 0, screen.width, screen.height};
}

// From the neck up: the rest may be covered. Bursts and flashes have none, and rest unseen where they were played.
Rect faceOf(const Puppet& puppet) {
    int head = puppet.joint("head");
    if (head < 0) return {};
    Rect all = puppet.object().rect();
    float neck = puppet.jointPlace(-1).apply(puppet.kind()->joints[static_cast<size_t>(head)].pivot).y;
    return puppet.object().world().apply(Rect{all.x, neck, all.width, all.endY() - neck});
}

float shareCovered(const Rect& area, const Rect& by) {
    return areaOf(area.common(by)) / areaOf(area);
}
}  // namespace

std::vector<Graphic*> ScreenUse::shown() {
    constexpr float faint = 0.05f, tiny = 0.01f, veiling = 0.25f;
    std::vector<Graphic*> seen;
    Rect screen = wholeScreen();
    DrawOrder& order = DrawOrder::current();
    order.collect(Scene::current().root());
    for (const DrawOrder::Entry& entry : order.entries()) {
        if (entry.kind != DrawOrder::Entry::Shows) continue;
        Graphic& graphic = entry.graphic();
        const Inherited& above = order.inherited(entry);
        if (above.look.tint.a < faint || graphic.object().world().applyToVector({0, 1}).length() < tiny) continue;
        Rect covered = graphic.object().worldRect().common(above.clip).common(screen);
        bool veil = graphic.takesTaps() && !dynamic_cast<TapArea*>(&graphic) &&
                    graphic.alpha() * above.look.tint.a > veiling && areaOf(covered) > 0.99f * areaOf(screen);
        if (veil) seen.clear();
        seen.push_back(&graphic);
    }
    return seen;
}

ScreenUse::ScreenUse(const Object& popUp) {
    std::vector<std::pair<PointerHandler*, Rect>> buttons;
    std::vector<Rect> below;
    for (Graphic* graphic : shown()) {
        Object& object = graphic->object();
        if (object.isBelow(&popUp)) continue;
        if (dynamic_cast<Image*>(graphic)) below.push_back(object.worldRect());
        if (auto* label = dynamic_cast<Label*>(graphic); label && !label->text().empty())
            add(withPlate(object.world().apply(label->layout().bounds()), below), nullptr);
        else if (auto* puppet = dynamic_cast<Puppet*>(graphic))
            if (Rect face = faceOf(*puppet); !face.empty()) {
                add(face, nullptr);
                _panels.push_back(object.worldRect());
            }
        PointerHandler* button = graphic->takesTaps() ? Pointers::handlerOf(&object, PointerHandler::Press) : nullptr;
        if (!button) continue;
        auto known = std::ranges::find(buttons, button, &std::pair<PointerHandler*, Rect>::first);
        if (known == buttons.end()) known = buttons.insert(known, {button, {}});
        known->second = known->second.joined(object.worldRect());
    }

    // Only what a finger would meet.
    const DrawOrder& order = DrawOrder::current();
    for (auto& [button, area] : buttons)
        for (Graphic* top : order.at(area.centre())) {
            if (top->object().isBelow(&popUp)) continue;
            if (Pointers::handlerOf(&top->object(), PointerHandler::Press) == button) add(area, &button->object());
            break;
        }
}

// The ribbon or bubble that words stand on belongs to them. A card, like somebody's coat, is a panel: it may be covered
// between its words, but open ground is better.
Rect ScreenUse::withPlate(const Rect& words, const std::vector<Rect>& below) {
    constexpr float roomy = 6;
    Rect plate = words;
    if (words.empty()) return plate;
    for (const Rect& image : below) {
        if (areaOf(image) >= 0.5f * areaOf(wholeScreen()) || shareCovered(words, image) < 0.9f) continue;
        if (areaOf(image) > roomy * areaOf(words)) {
            if (std::ranges::count(_panels, image) == 0) _panels.push_back(image);
        } else if (areaOf(image) > areaOf(plate))
            plate = image;
    }
    return plate;
}

// What fills half of the screen is a ground to stand on.
void ScreenUse::add(const Rect& area, const Object* button) {
    Rect seen = area.common(wholeScreen());
    if (!seen.empty() && areaOf(seen) < 0.5f * areaOf(wholeScreen())) _uses.push_back({seen, button});
}

float ScreenUse::coverage(const Rect& area) const {
    float sum = 0;
    for (const Use& use : _uses) sum += shareCovered(use.area, area);
    return sum;
}

Rect ScreenUse::freePlace(const Rect& wish, float leastScale) const {
    constexpr float step = 0.85f;
    Rect best = placeFor(wish);
    for (float scale = step; scale >= leastScale && !isFree(best); scale *= step) {
        Rect smaller = placeFor(Rect::at(wish.position(), wish.size() * scale));
        if (isFree(smaller) || (coverage(best) >= aSliver && coverage(smaller) < coverage(best) / 2)) best = smaller;
    }
    return best;
}

bool ScreenUse::isFree(const Rect& area) const {
    return coverage(area) < aSliver && onPanel(area) < aSliver;
}

float ScreenUse::onPanel(const Rect& area) const {
    float sum = 0;
    for (const Rect& panel : _panels) sum += shareCovered(area, panel);
    return std::min(sum, 1.f);
}

Rect ScreenUse::placeFor(const Rect& wish) const {
    constexpr float margin = 16, step = 24, breath = 8;
    constexpr float dear = 1 / aSliver;  // it rather goes across the whole screen than cover more than that
    constexpr float cheap = 0.1f;        // but for open ground only a little aside
    const PlatformProfile& screen = PlatformProfile::current();
    float unit = std::min(screen.width / 1920, screen.height / 1080);
    Rect room = CanvasManager::SafeArea().grown(-margin * unit);
    Vec2 last{std::max(room.x, room.endX() - wish.width), std::max(room.y, room.endY() - wish.height)};

    Rect best = wish;
    float least = std::numeric_limits<float>::infinity();
    auto consider = [&](Vec2 position) {
        Rect area = Rect::at(position, wish.size());
        float cost = dear * coverage(area) + distance(position, wish.position()) / room.size().length();
        if (cost < least) cost += cheap * onPanel(area) + coverage(area.grown(breath * unit));
        if (cost < least) least = cost, best = area;
    };
    consider({std::clamp(wish.x, room.x, last.x), std::clamp(wish.y, room.y, last.y)});
    for (float y = room.y; y <= last.y; y += step * unit)
        for (float x = room.x; x <= last.x; x += step * unit) consider({x, y});
    return best;
}

std::vector<const Object*> ScreenUse::buttonsUnder(const Rect& area) const {
    constexpr float enough = 0.3f;
    std::vector<const Object*> covered;
    for (const Use& use : _uses)
        if (use.button && (area.contains(use.area.centre()) || shareCovered(use.area, area) > enough))
            covered.push_back(use.button);
    return covered;
}
