#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "common/templates/resources.hpp"
#include "common/templates/template_source.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/run/tutorial_step.hpp"

namespace Zolvane::Tutorial {
namespace {
// Only kinds of steps and their registered fields can be reached: a tutorial may come in a pack. A kind whose name
// another class has is registered as "Tutorial.Kind".
std::unique_ptr<TutorialStep> readStep(const Value& written) {
    std::string name(written["kind"].text());
    const ClassInfo* kind = ClassInfo::find("Tutorial." + name);
    if (!kind) kind = ClassInfo::find(name);
    if (!kind || !kind->is(TutorialStep::info) || !kind->canMake())
        throw GameError("there is no kind of step \"" + name + "\"");
    std::unique_ptr<TutorialStep> step(static_cast<TutorialStep*>(kind->make()));
    for (auto& [key, value] : *written.ifMap()) {
        if (key == "kind") continue;
        const Field* field = kind->field(key);
        if (!field) throw GameError(name + " has no field \"" + key.string() + "\"");
        field->read(step.get(), value);
    }
    return step;
}
}  // namespace

TutorialPtr Tutorial::load(const TemplateSource& source) {
    if (std::optional<std::string> json = Helpers::ResourceRead(source, "json")) {
        std::string_view path = source.path;
        return read(path.substr(path.rfind('/') + 1), *json, source.bundle.empty() ? Origin::Game : Origin::Pack);
    }
    Log::error("There is no tutorial \"" + source.path.string() + "\"");
    return nullptr;
}

TutorialPtr Tutorial::read(const Text& name, std::string_view json, Origin origin) {
    Json::Error error;
    Value file = Json::read(json, &error);
    const List* written = file["steps"].ifList();
    if (!written || written->empty()) {
        Log::error("The tutorial " + name.string() + " has no steps. " + error.message);
        return nullptr;
    }
    std::vector<std::unique_ptr<TutorialStep>> steps;
    for (const Value& step : *written) {
        std::string where = "the tutorial " + name.string() + ", step " + std::to_string(steps.size());
        if (!guard(where.c_str(), [&] { steps.push_back(readStep(step)); })) return nullptr;
    }
    auto tutorial = std::make_shared<Tutorial>(name, std::move(steps));
    tutorial->_origin = origin;
    if (const List* screens = file["goes_along_to"].ifList()) tutorial->_goesAlongTo = *screens;
    return tutorial;
}
}  // namespace Zolvane::Tutorial
