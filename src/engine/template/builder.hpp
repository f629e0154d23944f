#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/template/template.hpp"

// Builds one file's prototype. Fields are set when the whole tree stands, so that they may refer to what comes later.
class TemplateBuilder {
public:
    static std::unique_ptr<Object> build(std::string_view file, const Value& content);
    static void forgetBases();  // which are kept, since others build on them too

private:
    // The names of one file's objects, and the files that its objects build on.
    struct Scope {
        std::unordered_map<Text, Object*> objects;
        std::vector<std::pair<Object*, std::unique_ptr<Scope>>> nested;
        Object* find(std::string_view name, const Object* from = nullptr) const;  // the nearest, where several have it
    };
    struct Setting {
        Component* component;
        const Field* field;
        Value value;
    };
    struct Authored {
        Component* component;
        Map node;
    };
    class References;

    explicit TemplateBuilder(std::string_view file, int depth) : _file(file), _depth(depth) {}

    std::unique_ptr<Object> buildFile(const Value& content);
    std::unique_ptr<Object> node(const Map& json);
    const Value* readBase(const Text& path) const;
    void apply(Object& object, const Map& json);
    void setPlace(Object& object, const Map& json);
    void addComponent(Object& object, const Text& name, const Map& json);
    void addChildren(Object& object, const Value& children);
    void override(Object& object, const Map& changes);
    void setFields();
    template <class Call>
    void attempt(const Object& object, std::string_view field, const Call& call) const;
    void complain(const Object* object, std::string_view field, std::string_view problem) const;

    Text _file;
    int _depth;
    std::unique_ptr<Scope> _scope = std::make_unique<Scope>();
    std::vector<Setting> _settings;
    std::vector<Authored> _authored;
};
