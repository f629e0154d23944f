#include "framework/dialogs/template_invokers.hpp"

#include "base/log/log.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "framework/dialogs/mono_modal.hpp"

template <>
const std::vector<Field> ConvertStruct<PrefabStringInvoker::PrefabPair>::fields{
    field("layoutName", &PrefabStringInvoker::PrefabPair::layoutName),
    field("prefabPath", &PrefabStringInvoker::PrefabPair::prefabPath)};

const ClassInfo OpenModal::info("OpenModal", &Component::info, makes<OpenModal>(),
                                {field("_modalKey", &OpenModal::_modalKey)},
                                {method("tapOpenModal", &OpenModal::tapOpenModal)});
const ClassInfo PrefabInvoker::info("PrefabInvoker", &Component::info, makes<PrefabInvoker>(),
                                    {field("_prefab", &PrefabInvoker::_prefab)});
const ClassInfo PrefabStringInvoker::info("PrefabStringInvoker", &PrefabInvoker::info, makes<PrefabStringInvoker>(),
                                          {field("settingSwitch", &PrefabStringInvoker::settingSwitch),
                                           field("prefabPaths", &PrefabStringInvoker::prefabPaths)});

void OpenModal::tapOpenModal() {
    if (Helpers::GetPrefabRow(_modalKey)) return MonoModal::Make(_modalKey);
    Log::error("Invalid Modal Key\nYou entered... " + _modalKey.string() + "\nOn a gameObject called " +
               object().name().string());
}

void PrefabInvoker::onCreated() {
    TemplateRef chosen = choose();
    if (chosen) _target = Helpers::CreateSceneObject(chosen.path());
}

void PrefabInvoker::onDestroyed() {
    if (_target) _target->destroy();
}

TemplateRef PrefabInvoker::choose() const {
    return object().name() == "contextWelcome" ? TemplateRef("shared/SharedWelcome") : _prefab;
}

TemplateRef PrefabStringInvoker::choose() const {
    Text layout = Helpers::settingString(settingSwitch, {});
    for (const PrefabPair& pair : prefabPaths)
        if (pair.layoutName == layout) return pair.prefabPath;
    Log::error("no layout for \"" + layout.string() + "\", the setting " + settingSwitch.string());
    return {};
}
