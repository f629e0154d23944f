#pragma once

#include <memory>
#include <string_view>

#include "engine/scene/object.hpp"

// An object tree as a file under `templates/` describes it, read once into a prototype that copies replay.
//
//   {"name": "modalMessage", "size": [1040, 560], "Image": {"_sprite": "ui/dialog"}, "ModalMessage": {"_title":
//   "title"},
//    "children": [{"name": "title", "anchor": "top", "at": [0, -80], "Label": {"_text": "Hello"}},
//                 {"name": "ok", "extends": "shared/buttonPrimary", "Button": {"_tap": "close"},
//                  "override": {"label": {"Label": {"_text": "OK"}}}}]}
//
// Names with a capital are components by class name, their entries fields by member name. `extends` builds on another
// file, for a variation as for a nested template; `override` changes objects inside it. A reference is the name (or
// `id`, where names repeat) of an object in the same file, then in the files it builds on: "title", or "ok/label".
// What is wrong in a file is logged with file, object and field, and the rest loads.
class Template {
public:
    // None, and a log line, when there is no such file. Kept for the life of the world.
    static std::shared_ptr<const Template> find(std::string_view path);
    // From a text that did not come with the game, such as a downloaded pack; `path` names it in log lines.
    static std::shared_ptr<const Template> read(std::string_view path, std::string_view json);
    // Forgets what was read, so that changed files are seen.
    static void forgetAll();

    // Named like the template with "(Clone)" behind.
    Object& copy(Object* parent = nullptr) const;
    const Object& prototype() const { return *_prototype; }
    const Text& path() const { return _path; }

private:
    friend class TemplateBuilder;
    Text _path;
    std::unique_ptr<Object> _prototype;
};

// A template as the value of a field: a path in files, read when first asked for.
class TemplateRef {
public:
    TemplateRef() = default;
    TemplateRef(const Text& path) : _path(path) {}
    const Text& path() const { return _path; }
    explicit operator bool() const { return !_path.empty(); }
    std::shared_ptr<const Template> get() const { return _path.empty() ? nullptr : Template::find(_path); }

private:
    Text _path;
};

template <>
struct ConvertType<TemplateRef> {
    static constexpr const char* name = "template";
    static TemplateRef read(const Value& value, Resolver* resolver) { return ConvertType<Text>::read(value, resolver); }
    static Value write(const TemplateRef& value) { return value.path(); }
};
