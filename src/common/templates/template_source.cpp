#include "common/templates/template_source.hpp"

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "engine/scene/object.hpp"

TemplateSource::TemplateSource(const Value& value) {
    if (auto* object = value.as<Ref<Tracked>>()) {
        original = dynamic_cast<Object*>(object->get());
    } else if (const Map* map = value.ifMap()) {
        path = Convert::text((*map)["path"]);
        bundle = Convert::text((*map)["bundle"]);
    } else if (const List* list = value.ifList()) {
        bundle = Convert::text((*list)[0]);
        path = Convert::text((*list)[1]);
    } else if (const Text* text = value.ifText()) {
        Value read = text->view().starts_with('[') ? Json::read(*text) : Value();
        if (read.ifList())
            *this = TemplateSource(read);
        else
            path = *text;
    }
}

TemplateSource::TemplateSource(Object* object) : original(object) {}
