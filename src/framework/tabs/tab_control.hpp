#pragma once

#include <variant>

#include "data/ml/tabulon_ml.hpp"
#include "engine/template/binding.hpp"
#include "framework/lists/mono_tray2.hpp"

// A row of tabs in a tray, of which one is chosen. They are made from definition rows, from maps, or stand in the
// template already, and each has an id, which everybody is told who listens. A tab with a requirement ("req_ml") is
// there only while the player meets it.
class TabControl : public Component {
    REGISTERED_CLASS
public:
    enum class FillControl { Manual, TypeTable, Prefilled };
    class Tab;

    Event<int32_t> onTabSelected;
    Event<int32_t> onTabDeselected;  // before the other one is selected
    Event<> onTabsPrefilled;

    // One tab for each. Afterwards the desired one is selected: the one with the id 1, unless another was asked for.
    void fillWith(const std::vector<TypeRowPtr>& rows);
    void fillWith(const std::vector<Map>& maps);
    void addTabs(int count);  // numbered from 0, which is selected
    void clear();

    void select(Tab* tab);        // or none
    void selectById(int32_t id);  // without such a tab: the one in this place
    void selectTab(int32_t index);
    void setDesiredTabId(int32_t id) { _desiredId = id; }  // for the next fill

    size_t tabs() const { return living().size(); }
    Tab* getTab(int32_t id) const;                // the first with this id, or none
    static Text getStateFromTab(const Tab& tab);  // what it shows, as the state of a screen; empty when it names none
    bool containsTabWithId(int32_t id) const { return getTab(id) != nullptr; }
    Tab* active() const { return _active.get(); }
    void interactable(bool on);

private:
    // What a tab is made from, so that it can come and go with its requirement.
    struct Entry {
        std::variant<std::monostate, TypeRowPtr, Map> source;
        Ref<Tab> tab;
        TabulonMLPtr requirement;
    };
    void onCreated() override;
    void onStarted() override;
    void fillFromTable();
    void takePrefilled();
    void add(Entry entry, const Value& requirement);
    void show(Entry& entry);
    void requirementChanged(TabulonML& requirement);
    void selectSome();
    void forgetCleared();
    std::vector<Tab*> living() const;
    MonoTray2* tray() const { return object().getBelow<MonoTray2>(); }

    FillControl _fillControl = FillControl::Manual;
    Text _fillTypeTable, _sortColumn;
    bool _sortDescending = false;
    bool _checkReq = false;              // leaves out rows whose requirement is not met now
    bool _enableReqMlListeners = false;  // watches the requirements
    int32_t _defaultTabId = 1;
    int32_t _prefillDefaultTab = 0;
    Bindings _onTabSelected, _onTabDeselected;  // with the id

    std::vector<Entry> _entries;
    Ref<Tab> _active;
    std::optional<int32_t> _desiredId;
};

// One tab of it. What shows it while it is chosen appears and vanishes.
class TabControl::Tab : public MonoChicklet {
    REGISTERED_CLASS
public:
    int32_t id() const;  // its own when it is prefilled, else its data's
    void setPrefilled(int32_t id);
    bool isPrefilled() const { return _isPrefilled; }
    const Text& prefillAutoState() const { return _prefillAutoState; }

    void request();  // asks the control above to select it: for its button
    virtual void setActive(bool active);

    using MonoChicklet::initData;
    void initData(const Map& data) override { _data = data; }

protected:
    void onCreated() override;

private:
    bool _isPrefilled = false;
    int32_t _prefillId = 1;
    Text _prefillAutoState;  // the state that a screen shows for it
    Ref<Object> _activeArt, _inActiveArt;
};
