#pragma once

#include "common/remote/device_copy.hpp"
#include "engine/draw/image.hpp"

// Fills an image from whatever a table names: a picture, one from a content pack or the web, or a template that stands
// in the picture's place: ["prefab", "fx/glow"] or {"prefab": "fx/glow"}; a third element, or "data", is a record for
// the template to show. The newest source counts, also when an older one arrives later. A large one fades in if late.
namespace Helpers {
enum class SlotSize { Keep, Native };  // Native: the image takes the picture's size

// Calls when the new content is there; never, when there is none. For a picture that comes in several sizes it calls
// at once, before that is shown.
void SetContent(Image* slot, const Value& source, SlotSize size = SlotSize::Keep, Action callback = {},
                DiskCache disk = {});
void destroyContentPrefab(Image& slot);
}  // namespace Helpers

// Beside an image that SetContent fills.
class ContentSlot : public Component {
    REGISTERED_CLASS
public:
    ContentSlot() : Component(Steps::None) {}

    Ref<Object> content;
    int request = 0;  // counts up, so that late arrivals are known
};
