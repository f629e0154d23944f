/*
 * Turns the description of a guide's target into an object of the scene. find looks it up in one
 * of four ways and then puts every result through the same test: it must be active and ready to
 * take a tap, or it counts as not there. So a caller can ask again and again until the target is
 * usable. words gives the same description as text, and fieldsWith lists the fields for the types
 * built on this one.
 */
#include "features/tutorial/guides/target.hpp"

#include "base/registry/convert_geometry.hpp"
#include "common/scene_helpers/paths.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/input/pointer_handler.hpp"
#include "engine/ui/selectable.hpp"
#include "features/tutorial/run/tutorial.hpp"

namespace Zolvane::Tutorial {
namespace {
using ReferenceType = GuideTarget::ReferenceType;
using Behaviour = GuideTarget::Behaviour;

const EnumNames<ReferenceType> referenceTypes("Tutorial.ReferenceType", {{"Reference", ReferenceType::Reference},
                                                                         {"PathString", ReferenceType::PathString},
                                                                         {"HasComponent", ReferenceType::HasComponent},
                                                                         {"Function", ReferenceType::Function}});
const EnumNames<Behaviour> behaviours("Tutorial.Behaviour",
                                      {{"Forced", Behaviour::Forced}, {"Optional", Behaviour::Optional}});

// An index out of range gives null, not an error: with three such components 2 finds the last,
// while 3 and -1 find nothing. The class may simply have fewer of them for now.
Object* objectWithComponent(const Text& className, int32_t index) {
    std::vector<Component*> all = componentsOf(classNamed(className));
    return index >= 0 && index < std::ssize(all) ? &all[static_cast<size_t>(index)]->object() : nullptr;
}

// One group on the way up that takes no taps is enough to shut the object off. A group that stands
// alone is still asked itself, but ends the climb, so those above it have no say.
bool isMet(const Object& object) {
    for (const Object* at = &object; at; at = at->parent()) {
        auto* group = at->get<CanvasGroup>();
        if (group && !group->takesTaps()) return false;
        if (group && group->alone()) break;
    }
    return true;
}

// A button that is still switched off, or whose dialog is still on its way in, would swallow the tap.
bool answersTaps(const Object& object) {
    if (!isMet(object)) return false;
    // A running Selectable decides alone; other handlers on the object are then not asked.
    if (auto* button = object.get<Selectable>(); button && button->running()) return button->answers();
    bool mute = false;
    for (Component* component : object.components()) {
        auto* handler = dynamic_cast<PointerHandler*>(component);
        // Handlers that are not running or do not want presses say nothing about taps, so they are
        // passed over.
        if (!handler || !handler->running() || !(handler->wants() & PointerHandler::Press)) continue;
        if (handler->answers()) return true;
        mute = true;
    }
    // Mute means that there are handlers for presses and none of them answers. An object without
    // any, such as a plain picture, passes: a guide may point at it, too.
    return !mute;
}
}  // namespace

Object* GuideTarget::find(const Tutorial& tutorial) const {
    Object* found = nullptr;
    switch (referenceType) {
        case ReferenceType::Reference:
            found = objectIn(tutorial.retrieveFromCache(referenceKey));
            // A missing key is an error at once, unlike the other ways, where a target not found
            // gives null and may still come.
            if (!found) throw GameError("No such referenced object exists with the key " + referenceKey.string() + ".");
            break;
        case ReferenceType::PathString:
            found = Helpers::findByPath(path);
            break;
        case ReferenceType::HasComponent:
            found = objectWithComponent(path, componentIndex);
            break;
        case ReferenceType::Function:
            // The member is read anew on each call, so the answer may change while a guide waits.
            // Without such a component there is nothing to ask, and the target counts as missing.
            if (Component* asked = componentOf(classNamed(className), {}))
                found = objectIn(readerOf(tutorial, *asked, memberType, memberName, parameters)());
            break;
    }
    // Holds for all four ways, even for a stored reference: it may exist and still be hidden or
    // behind a group that takes no taps.
    return found && found->active() && answersTaps(*found) ? found : nullptr;
}

std::string GuideTarget::words() const {
    switch (referenceType) {
        case ReferenceType::Reference:
            return "what is stored as " + referenceKey.string();
        case ReferenceType::Function:
            return "what " + className.string() + "." + memberName.string() + " gives";
        // PathString and HasComponent both keep their name in `path`.
        default:
            return "\"" + path.string() + "\"";
    }
}

// `pathName` is a parameter because the types built on this one may call the path differently in
// their data. The fields in `more` are put after the shared ones.
std::vector<Field> GuideTarget::fieldsWith(const char* pathName, std::vector<Field> more) {
    std::vector<Field> all{field("referenceType", &GuideTarget::referenceType),
                           field("memberType", &GuideTarget::memberType),
                           field("className", &GuideTarget::className),
                           field("memberName", &GuideTarget::memberName),
                           field("parameters", &GuideTarget::parameters),
                           field("componentIndex", &GuideTarget::componentIndex),
                           field("referenceKey", &GuideTarget::referenceKey),
                           field(pathName, &GuideTarget::path),
                           field("offset", &GuideTarget::offset),
                           field("imageFlash", &GuideTarget::imageFlash),
                           field("behaviour", &GuideTarget::behaviour),
                           field("sendMessages", &GuideTarget::sendMessages),
                           field("dimBackground", &GuideTarget::dimBackground)};
    all.insert(all.end(), more.begin(), more.end());
    return all;
}
}  // namespace Zolvane::Tutorial
