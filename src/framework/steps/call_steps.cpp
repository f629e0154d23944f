#include "framework/steps/call_steps.hpp"

#include "base/life/callback.hpp"
#include "base/log/log.hpp"
#include "common/settings/logging.hpp"
#include "net/commands/server_command.hpp"

const ClassInfo CallComponentMethod::info("CallComponentMethod", &ActionItem::info, makes<CallComponentMethod>(),
                                          {field("_component", &CallComponentMethod::_component)});
const ClassInfo CallStaticMethod::info("CallStaticMethod", &ActionItem::info, makes<CallStaticMethod>(),
                                       {field("_className", &CallStaticMethod::_className)});
const ClassInfo InstantiateClass::info("InstantiateClass", &ActionItem::info, makes<InstantiateClass>(),
                                       {field("_className", &InstantiateClass::_className)});
const ClassInfo InstantiateServerCommand::info("InstantiateServerCommand", &ActionItem::info,
                                               makes<InstantiateServerCommand>(),
                                               {field("_className", &InstantiateServerCommand::_className),
                                                field("_callbackComponent",
                                                      &InstantiateServerCommand::_callbackComponent),
                                                field("_callbackMethod", &InstantiateServerCommand::_callbackMethod)});

namespace {
void missing(const Object& object, std::string_view what, const Text& name) {
    Log::error("the step \"" + object.path() + "\" finds no " + std::string(what) + " \"" + name.string() + "\"");
}
}  // namespace

void CallComponentMethod::run(const Action& doNext) {
    Component* target = withMethod(_component, choice());
    if (target)
        guard("a step of a template", [&] { (*target->classInfo()->method(choice()))(target, args); });
    else
        missing(object(), "method", choice());
    Helpers::Log("CallComponentMethod doNext");
    doNext();
}

void CallStaticMethod::run(const Action& doNext) {
    const ClassInfo* kind = ClassInfo::find(_className);
    const Method* method = kind ? kind->function(choice()) : nullptr;
    if (method)
        guard("a step of a template", [&] { (*method)(nullptr, args); });
    else
        missing(object(), "function", _className.string() + "." + choice().string());
    doNext();
}

void InstantiateClass::run(const Action& doNext) {
    const ClassInfo* kind = ClassInfo::find(_className);
    if (kind && !kind->is(Component::info))
        guard("a step of a template", [&] { std::unique_ptr<Tracked>(kind->make(args)); });
    else
        missing(object(), "class to make", _className);
    doNext();
}

void InstantiateServerCommand::run(const Action&) {
    const auto* command = ServerBase::ServerCommand::find(_className);
    if (!command) return missing(object(), "command", _className);
    ServerRequest::Callback answered;
    if (!_callbackMethod.empty())
        answered = whileAlive(this, [this](const ServerRequest& request) { onCallback(request); });
    command->sendAlone(answered);
}

void InstantiateServerCommand::afterCallback(const ServerRequest&) {
    if (Component* target = withMethod(_callbackComponent, _callbackMethod))
        (*target->classInfo()->method(_callbackMethod))(target);
    else if (_callbackComponent)
        missing(object(), "method", _callbackMethod);
}
