#include "display/connection/device_text.hpp"

#include "base/value/convert.hpp"
#include "common/localization/localizations.hpp"
#include "engine/scene/object.hpp"
#include "engine/text/label.hpp"

const ClassInfo DeviceText::info("DeviceText", &Component::info, makes<DeviceText>(),
                                 {field("_texts", &DeviceText::_texts)});

void DeviceText::onCreated() {
    const Value& mine = _texts[Localizations2::DeviceLanguageCode()];
    if (auto* label = object().get<Label>()) label->setText(Convert::text(mine.none() ? _texts["en"] : mine));
}
