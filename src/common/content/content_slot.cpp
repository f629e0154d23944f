#include "common/content/content_slot.hpp"

#include "base/value/json.hpp"
#include "common/content/pictures.hpp"
#include "common/content/resolution.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "framework/root/routine_runner.hpp"

const ClassInfo ContentSlot::info("ContentSlot", &Component::info, makes<ContentSlot>(),
                                  {field("content", &ContentSlot::content)});

namespace {
ContentSlot& slotOf(Image& image) {
    ContentSlot* slot = image.object().get<ContentSlot>();
    return slot ? *slot : image.object().add<ContentSlot>();
}

// What a slot waits for: it does nothing when the slot has gone or wants something else by now.
template <class Call>
auto forNewest(Image& image, Call call) {
    int request = ++slotOf(image).request;
    return [image = Ref<Image>(&image), request, call = std::move(call)](auto&& arrived) {
        if (image && slotOf(*image).request == request) call(*image, arrived);
    };
}

void showTemplate(Image& image, const Value& source, Action callback) {
    auto show = forNewest(image, [callback](Image& slot, Object& object) {
        Vec2 scale = object.scale();
        object.setParent(&slot.object());
        object.setScale(scale);
        object.toBack();
        object.setAnchoredPosition({});
        if (object.anchorMin() == Vec2{0, 0} && object.anchorMax() == Vec2{1, 1}) object.stretch();
        slot.setEnabled(false);
        slotOf(slot).content = &object;
        if (callback) callback();
    });
    Helpers::CreateSceneObject(source, show, &image.object());
}

// After the frame's layout, when the slot has its size.
void showBestVariant(Image& image, const Text& source, const std::string& tag) {
    auto show = forNewest(image, [source, tag](Image& slot, int) {
        slot.setSprite(Resolution::best(source, tag, slot.object().size()));
    });
    RoutineRunner::Make().endOfFrame([show] { show(0); });
}

void showPicture(Image& image, const Value& source, Helpers::SlotSize size, Action callback) {
    const Text* name = source.ifText();
    if (name && Helpers::settingBool("enable_auto_resolution", false))
        if (std::optional<std::string> tag = Resolution::tagOf(*name)) {
            showBestVariant(image, *name, *tag);
            if (callback) callback();
            return;
        }
    Helpers::CreatePicture(source, forNewest(image, [size, callback](Image& slot, const SpritePtr& picture) {
                               slot.setSprite(picture);
                               if (size == Helpers::SlotSize::Native) slot.setNativeSize();
                               if (callback) callback();
                           }));
}

// ["prefab", source], also as a text, or {"prefab": source}.
const Value& templateIn(const Value& source) {
    return source[0].text() == "prefab" ? source[1] : source["prefab"];
}
}  // namespace

void Helpers::SetContent(Image* slot, const Value& source, SlotSize size, Action callback) {
    if (!slot) return LogError("Calling SetContent on null image.");
    destroyContentPrefab(*slot);
    ++slotOf(*slot).request;

    if (auto* picture = source.as<SpritePtr>()) {
        slot->setSprite(*picture);
        if (size == SlotSize::Native) slot->setNativeSize();
        if (callback) callback();
        return;
    }
    Value read = source.text().starts_with("[\"prefab\",") ? Json::read(source.text()) : source;
    if (const Value& original = templateIn(read); !original.none())
        showTemplate(*slot, original, std::move(callback));
    else if (!TemplateSource(source).empty())
        showPicture(*slot, source, size, std::move(callback));
}

void Helpers::destroyContentPrefab(Image& slot) {
    ContentSlot* shown = slot.object().get<ContentSlot>();
    if (!shown || !shown->content.assigned()) return;
    if (shown->content) shown->content->destroy();
    shown->content = {};
    slot.setEnabled(true);
}
