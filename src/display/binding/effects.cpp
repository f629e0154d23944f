#include "display/binding/effects.hpp"

#include "base/text/format.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/localization/text_label.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/logging.hpp"
#include "common/templates/templates.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_table.hpp"
#include "display/binding/named_table.hpp"
#include "display/binding/tie_in_receiver.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/layout/groups.hpp"
#include "engine/layout/layout_element.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/widgets/shared_item_swapper.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/typing/teletype.hpp"

namespace {
using Element = TieInElement;

Colour colour(const Value& value) {
    auto* colour = value.as<Colour>();
    return colour ? *colour : Helpers::stringToColor(Convert::text(value));
}
bool flag(const Value& value) {
    std::optional<bool> flag = Convert::flag(value);
    return flag ? *flag : throw GameError("neither true nor false");
}
TabulonMLPtr expression(const Value& value) {
    TabulonMLPtr made = Helpers::GetZML(value);
    return made ? made : TabulonML::Make(Value(Convert::text(value)));
}

// Texts that are no flag show the element as long as they say anything but another number than 1.
void enable(Element element, const Value& value) {
    Text text = Convert::text(value);
    std::optional<int64_t> number = Convert::parseInteger(text);
    bool shown = value.ifText() && number ? *number == 1 : Convert::flag(value).value_or(!text.empty());
    element.object.setActive(shown);
}

void setPicture(Element element, const Value& value) {
    auto& image = element.need<Image>();
    if (auto* sprite = value.as<SpritePtr>())
        image.setSprite(*sprite);
    else
        Helpers::SetContent(&image, value);
}

void setTap(Element element, const Value& value) {
    auto* call = value.as<Action>();
    if (!call) throw GameError("a tap needs something to call");
    element.tap = element.need<Button>().onTap.add(*call);
}

void setRichText(Element element, const Value& value) {
    auto& label = element.need<Label>();
    auto* rule = value.as<TabulonMLPtr>();
    if (!rule) return TextLabelExtensions::SetTextProperties(label, value);
    int32_t sum = 0;
    for (const TabulonMLPtr& token : (*rule)->tokens()) sum += Helpers::ToInt32(token->target());
    label.setText("x" + Format::grouped(sum));
}

// Lists

List itemsOf(const Value& value) {
    List items;
    if (auto* rows = value.as<TabulonRowSetPtr>())
        for (auto& entry : (*rows)->rows()) items.add(Value::box(entry.item));
    else if (auto* table = value.as<TypeTablePtr>())
        for (TypeRowPtr& row : (*table)->rows()) items.add(Value::box(row));
    else if (value.ifList())
        items = *value.ifList();
    return items;
}

void initItem(MonoChicklet& item, const Value& data) {
    if (auto* row = data.as<TabulonRowPtr>())
        item.initData(*row);
    else if (auto* type = data.as<TypeRowPtr>())
        item.initData(*type);
    else if (data.ifMap())
        item.initData(*data.ifMap());
}

void fillTray(Element element, const Value& value) {
    if (value.ifText() && value.text().empty()) return;
    auto& tray = element.need<MonoTray2>();
    tray.clear();
    tray.fillWith<MonoChicklet>(itemsOf(value), initItem);
}

void putTemplate(Element element, const Value& value) {
    element.object.destroyChildren();
    Helpers::CreatePrefab(Convert::text(value), &element.object);
}

// Places and sizes, from maps

int32_t number(const Map& map, std::string_view key) {
    const Value* value = map.find(key);
    return value ? Helpers::ToInt32(*value) : 0;
}

// The last of these keys that is there.
void read(float& number, const Map& map, std::initializer_list<std::string_view> keys) {
    for (std::string_view key : keys)
        if (const Value* value = map.find(key)) number = static_cast<float>(Helpers::ToInt32(*value));
}

void rotate(Element element, const Value& value) {
    const Map* map = value.ifMap();
    if (!map) return;
    element.object.setTilt({float(number(*map, "rotation_x")), float(number(*map, "rotation_y"))});
    element.object.setRotation(float(number(*map, "rotation_z")));
}

void place(Element element, const Value& value) {
    const Map* map = value.ifMap();
    if (map) element.object.setLocalPosition({float(number(*map, "position_x")), float(number(*map, "position_y"))});
}

void arrange(Element element, const Value& value) {
    const Map* map = value.ifMap();
    auto* group = element.object.get<LayoutGroup>();
    if (!map || !group)
        return Helpers::LogError(std::string("TieInReceiver LayoutGroup error: ") + (map ? "" : "value wrong format ") +
                                 (group ? "" : "Layout Group missing."));
    Padding padding = group->padding();
    for (float* side : {&padding.left, &padding.right, &padding.top, &padding.bottom}) read(*side, *map, {"_padding"});
    read(padding.left, *map, {"padding_left", "_padding_left"});
    read(padding.right, *map, {"padding_right", "_padding_right"});
    read(padding.top, *map, {"padding_top", "_padding_top"});
    read(padding.bottom, *map, {"padding_bottom", "_padding_bottom"});
    group->setPadding(padding);

    auto* line = element.object.get<LinearLayout>();
    if (!line) return;
    float spacing = line->spacing();
    read(spacing, *map, {"spacing", "_spacing"});
    line->setSpacing(spacing);
}

void measure(Element element, const Value& value) {
    const Map* map = value.ifMap();
    auto* wish = element.object.get<LayoutElement>();
    if (!map || !wish) return;
    Vec2 flexible = wish->flexible(), preferred = wish->preferred(), least = wish->least();
    read(flexible.x, *map, {"width_flexible"});
    read(flexible.y, *map, {"height_flexible"});
    read(preferred.x, *map, {"width_preferred"});
    read(preferred.y, *map, {"height_preferred"});
    read(least.x, *map, {"width_min"});
    read(least.y, *map, {"height_min"});
    wish->setFlexible(flexible);
    wish->setPreferred(preferred);
    wish->setLeast(least);
}

// Whatever has a way of its own to take a value.
void process(Element element, const Value& value) {
    for (Component* component : element.object.components())
        if (const Method* process = component->classInfo()->method("process")) {
            (*process)(component, {value});
            return;
        }
    Helpers::LogError("TieInReceiver error: ITieInReciever not found.");
}

const TieInEffect effects[] = {
    {"Text", [](Element on, const Value& value) { on.need<Label>().setTypedText(Convert::text(value)); }},
    {"TextColor", [](Element on, const Value& value) { on.need<Label>().setColour(colour(value)); }},
    {"ImageSource", setPicture},
    {"ImageFill",
     [](Element on, const Value& value) { on.need<Image>().setFillAmount(Helpers::ConvertToSingle(value)); }},
    {"ImageColor", [](Element on, const Value& value) { on.need<Image>().setColour(colour(value)); }},
    {"ImageURL", setPicture},
    {"Enabled", enable},
    {"ButtonCallback", setTap},
    {"ButtonInteractable", [](Element on, const Value& value) { on.need<Selectable>().setInteractable(flag(value)); }},
    {"GroupAlpha",
     [](Element on, const Value& value) { on.need<CanvasGroup>().setAlpha(Helpers::ConvertToSingle(value)); }},
    {"TrayFill", fillTray},
    {"Teletype", [](Element on, const Value& value) { on.need<Teletype>().play(Convert::text(value)); }},
    {"RichLabelText", setRichText},
    {"TemplateChild", putTemplate},
    {"Toggle", [](Element on, const Value& value) { on.need<Toggle>().setOn(flag(value)); }},
    {"PolishingTextTween",
     [](Element on, const Value& value) {
         on.need<PolishingTextTween>().setValue(Convert::needNumber(value), 0.25, {});
     }},
    {"MLDisplay", [](Element on, const Value& value) { on.need<MLDisplay>().show(expression(value)); }},
    {"Swapper",
     [](Element on, const Value& value) {
         if (auto* swapper = on.object.get<SharedItemSwapper>()) swapper->process(value);
     }},
    {"Material",
     [](Element on, const Value& value) {
         auto* material = value.as<MaterialPtr>();
         on.need<Image>().setMaterial(material ? *material : nullptr);
     }},
    {"LayoutGroup", arrange},
    {"CurrencyDisplayZml", [](Element, const Value&) {}},
    {"Scale",
     [](Element on, const Value& value) { on.object.setScale(Helpers::ConvertToSingle(Convert::text(value))); }},
    {"Rotation", rotate},
    {"ITieInReceiver", process},
    {"Position", place},
    {"LayoutElement", measure},
};
const NamesOfTable<TieInReceiver::ApplyTo> effectNames("TieInReceiver.ApplyTo", effects);
}  // namespace

const TieInEffect* findTieInEffect(size_t place) {
    return place < std::size(effects) ? &effects[place] : nullptr;
}
