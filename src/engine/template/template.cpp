/*
 * Keeps one prototype for each path and hands out copies of it. find() asks `known` first, then
 * reads the file and passes its text to read(), which parses it and has TemplateBuilder make the
 * tree. Only find() keeps results, and a failure is not kept, so the next request tries again.
 */
#include "engine/template/template.hpp"

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "engine/template/builder.hpp"
#include "engine/template/template_files.hpp"

namespace {
PerWorld<std::unordered_map<Text, std::shared_ptr<const Template>>> known;
}

std::shared_ptr<const Template> Template::find(std::string_view path) {
    if (auto found = known->find(Text(path)); found != known->end()) return found->second;
    auto text = TemplateFiles::read(path);
    if (!text) {
        Log::error("there is no template " + std::string(path));
        return nullptr;
    }
    auto made = read(path, *text);
    if (made) known->emplace(Text(path), made);
    return made;
}

std::shared_ptr<const Template> Template::read(std::string_view path, std::string_view json) {
    Json::Error error;
    Value content = Json::read(json, &error);
    if (!error.message.empty()) {
        Log::error("template " + std::string(path) + ": " + error.message + " at character " +
                   std::to_string(error.offset));
        return nullptr;
    }
    auto made = std::make_shared<Template>();
    made->_path = path;
    made->_prototype = TemplateBuilder::build(path, content);
    return made->_prototype ? made : nullptr;
}

void Template::forgetAll() {
    known->clear();
    // Both stores must go together, or a template read anew would still build on old bases.
    // Whoever holds a template keeps it.
    TemplateBuilder::forgetBases();
}

Object& Template::copy(Object* parent) const {
    // Without a name in the file the last part of the path serves: "modal/modalClub" becomes
    // "modalClub(Clone)". With no slash, rfind() gives npos, and adding 1 wraps to 0, which takes
    // the whole path.
    std::string name =
        _prototype->name().empty() ? _path.string().substr(_path.view().rfind('/') + 1) : _prototype->name().string();
    return _prototype->copy(parent, name + "(Clone)");
}
