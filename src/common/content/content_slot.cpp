#include "common/content/content_slot.hpp"

#include "base/time/clock.hpp"
#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/content/pictures.hpp"
#include "common/content/resolution.hpp"
#include "common/game/routine_runner.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "display/binding/tie_in_dispatcher.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/platform/profile.hpp"
#include "framework/screens/modal_screen_transition.hpp"

const ClassInfo ContentSlot::info("ContentSlot", &Component::info, makes<ContentSlot>(),
                                  {field("content", &ContentSlot::content)});

namespace {
ContentSlot& slotOf(Image& image) {
    ContentSlot* slot = image.object().get<ContentSlot>();
    return slot ? *slot : image.object().add<ContentSlot>();
}

// Larger than an icon or a face.
bool isScene(const Object& object) {
    const PlatformProfile& screen = PlatformProfile::current();
    Rect seen = object.worldRect().common({0, 0, screen.width, screen.height});
    return object.active() && seen.width * seen.height > 0.04f * screen.width * screen.height;
}

void show(Image& slot, const SpritePtr& picture, Helpers::SlotSize size, const Action& callback) {
    slot.setEnabled(true);
    slot.setSprite(picture);
    if (size == Helpers::SlotSize::Native) slot.setNativeSize();
    if (callback) callback();
}

// A slot that waits for something. It may have gone, or want something else, when that arrives.
struct Waiting {
    explicit Waiting(Image& slot) : image(&slot), request(slotOf(slot).request) {}
    bool still() const { return image && slotOf(*image).request == request; }
    // On a slow line he has looked at what stood there until now, and it would change at a blow.
    void soften() const {
        bool late = Clock::current().frameNumber() != since;
        if (late && ModalScreenTransition::isAway() && isScene(image->object())) Renderer::dissolve();
    }

    Ref<Image> image;
    int request;
    int64_t since = Clock::current().frameNumber();
};

// ["prefab", source, data], also as a text, or {"prefab": source, "data": data}.
struct TemplateContent {
    explicit TemplateContent(const Value& from) {
        bool list = from[0].text() == "prefab";
        source = list ? from[1] : from["prefab"];
        data = list ? from[2] : from["data"];
    }
    Value source, data;
};

void showTemplate(Image& image, const TemplateContent& content, Action callback) {
    Helpers::CreateSceneObject(content.source,
                               [waiting = Waiting(image), data = content.data, callback](Object& object) {
                                   if (!waiting.still()) return object.destroy();
                                   waiting.soften();
                                   object.setParent(&waiting.image->object());
                                   object.toBack();
                                   object.setAnchoredPosition({});
                                   if (object.anchorMin() == Vec2{0, 0} && object.anchorMax() == Vec2{1, 1})
                                       object.stretch();
                                   waiting.image->setEnabled(false);
                                   slotOf(*waiting.image).content = &object;
                                   if (auto* dispatcher = object.get<TieInDispatcher>())
                                       dispatcher->dispatch(TieInDataSource::make(mapIn(data)));
                                   if (callback) callback();
                               });
}

// After the frame's layout, when the slot has its size.
void showBestVariant(Image& image, const Text& source, const std::string& tag, Helpers::SlotSize size) {
    RoutineRunner::Make().endOfFrame([waiting = Waiting(image), source, tag, size] {
        if (waiting.still())
            show(*waiting.image, Resolution::best(source, tag, waiting.image->object().size()), size, {});
    });
}

void showPicture(Image& image, const Value& source, Helpers::SlotSize size, Action callback, DiskCache disk) {
    const Text* name = source.ifText();
    if (name && Helpers::settingBool("enable_auto_resolution", false))
        if (std::optional<std::string> tag = Resolution::tagOf(*name)) {
            showBestVariant(image, *name, *tag, size);
            if (callback) callback();
            return;
        }
    Helpers::CreatePicture(
        source,
        [waiting = Waiting(image), size, callback](const SpritePtr& picture) {
            if (!waiting.still()) return;
            waiting.soften();
            show(*waiting.image, picture, size, callback);
        },
        disk);
}
}  // namespace

void Helpers::SetContent(Image* slot, const Value& source, SlotSize size, Action callback, DiskCache disk) {
    if (!slot) return LogError("Calling SetContent on null image.");
    destroyContentPrefab(*slot);
    ++slotOf(*slot).request;

    if (auto* picture = source.as<SpritePtr>()) return show(*slot, *picture, size, callback);
    Value read = source.text().starts_with("[\"prefab\",") ? Json::read(source.text()) : source;
    if (TemplateContent content(read); !content.source.none())
        showTemplate(*slot, content, std::move(callback));
    else if (!TemplateSource(source).empty())
        showPicture(*slot, source, size, std::move(callback), disk);
}

void Helpers::destroyContentPrefab(Image& slot) {
    ContentSlot* shown = slot.object().get<ContentSlot>();
    if (!shown || !shown->content.assigned()) return;
    if (shown->content) shown->content->destroy();
    shown->content = {};
    slot.setEnabled(true);
}
