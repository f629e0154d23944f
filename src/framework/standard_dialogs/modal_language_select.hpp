#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class Label;
class ModalLanguageSelect;
class MonoTray2;

// One language in the list: bears its own name in itself, and cannot be picked while it is the player's.
class ChickletLanguageSelect : public MonoChicklet {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateRecommended;  // it is the player's
    class StateOther;

    using MonoChicklet::initData;
    void initData(const TypeRowPtr& row) override;
    void setModal(ModalLanguageSelect* modal);
    void tapMe();

private:
    Ref<Button> _selectButton;
    Ref<Label> _name;
    Ref<ModalLanguageSelect> _modal;
};

// Lets the player choose his language; the device's own comes first. When the server has agreed, the lobby opens anew,
// and all texts with it.
class ModalLanguageSelect : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalLanguageSelect> initialization = {}, const Text& prefabKey = "modal_languages");
    ModalLanguageSelect& initCallback(std::function<void(int32_t)> callback);  // when it closes, with -1

    void make() override;
    void close() override;
    void processInput() override;
    void pick(int32_t id);  // a row of "languages"

private:
    void setLoading(bool loading);

    Ref<Object> _loading;
    Ref<MonoTray2> _tray;
    std::function<void(int32_t)> _callback;
    Action _release;  // of the input, which rests while the server is asked
};
