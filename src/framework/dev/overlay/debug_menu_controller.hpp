#pragma once

#include "engine/ui/button.hpp"

// One item of the debug menu. Each kind is a template with a subclass of this, named by a key in "prefabs", whose
// "data" it gets.
class ChickletDebug : public Component {
    REGISTERED_CLASS
public:
    virtual void initialize(const Map& data) = 0;
    virtual void onOpen() {}
    virtual void onClose() {}
};

// The small menu that developers can open above every screen: a switch for the statistics, and items that the server's
// tables list.
class DebugMenuController : public Component {
    REGISTERED_CLASS
public:
    Event<bool> OnToggleStats;

    void initialize(const std::vector<Text>& keys);  // stops at the first that is not in the table
    void open();
    void close();
    void toggleStats(bool toggleState);  // tells, also when nothing changes
    bool toggleState() const { return _statToggle && _statToggle->on(); }

private:
    void onCreated() override;

    Ref<Toggle> _statToggle;
    Ref<Object> _debugChickletParent;
    std::vector<Ref<ChickletDebug>> _instantiatedChicklets;
};

// Opens a dialog: {"key": "modal_languages", "title": "Language"}
class ChickletDebugDialog : public ChickletDebug {
    REGISTERED_CLASS
public:
    void initialize(const Map& data) override;
    void openDialog();

private:
    Text _key;
};
