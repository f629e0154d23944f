#pragma once

#include "engine/template/template.hpp"

// What a template carries to open or make other templates without code of its own.

// On a button: opens a dialog by its key.
class OpenModal : public Component {
    REGISTERED_CLASS
public:
    OpenModal() : Component(Steps::None) {}
    void tapOpenModal();

private:
    Text _modalKey;
};

// Makes one object, which lives as long as this component.
class PrefabInvoker : public Component {
    REGISTERED_CLASS
public:
    Object* target() const { return _target.get(); }

protected:
    void onCreated() override;
    void onDestroyed() override;
    virtual TemplateRef choose() const;

private:
    TemplateRef _prefab;
    Ref<Object> _target;
};

// The same, but a setting on the server chooses among several layouts; the first that bears the setting's value.
class PrefabStringInvoker : public PrefabInvoker {
    REGISTERED_CLASS
public:
    struct PrefabPair {
        Text layoutName;
        TemplateRef prefabPath;
    };

protected:
    TemplateRef choose() const override;

private:
    Text settingSwitch;
    std::vector<PrefabPair> prefabPaths;
};

template <>
struct ConvertType<PrefabStringInvoker::PrefabPair> : ConvertStruct<PrefabStringInvoker::PrefabPair> {};
