#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "common/templates/resources.hpp"
#include "common/templates/template_source.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/run/tutorial_step.hpp"

namespace Zolvane::Tutorial {
namespace {
// Only kinds of steps and their registered fields can be reached: a tutorial may come in a pack.
std::unique_ptr<TutorialStep> readStep(const Value& written) {
    const ClassInfo* kind = ClassInfo::find(written["kind"].text());
    if (!kind || !kind->is(TutorialStep::info) || !kind->canMake())
        throw GameError("there is no kind of step \"" + std::string(written["kind"].text()) + "\"");
    std::unique_ptr<TutorialStep> step(static_cast<TutorialStep*>(kind->make()));
    for (auto& [name, value] : *written.ifMap()) {
        if (name == "kind") continue;
        const Field* field = kind->field(name);
        if (!field) throw GameError(std::string(kind->name()) + " has no field \"" + name.string() + "\"");
        field->read(step.get(), value);
    }
    return step;
}
}  // namespace

TutorialPtr Tutorial::load(const TemplateSource& source) {
    if (std::optional<std::string> json = Helpers::ResourceRead(source, "json")) {
        std::string_view path = source.path;
        return read(path.substr(path.rfind('/') + 1), *json);
    }
    Log::error("There is no tutorial \"" + source.path.string() + "\"");
    return nullptr;
}

TutorialPtr Tutorial::read(const Text& name, std::string_view json) {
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
    return std::make_shared<Tutorial>(name, std::move(steps));
}
}  // namespace Zolvane::Tutorial
