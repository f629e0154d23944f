#pragma once

#include "display/counters/mono_shared.hpp"
#include "engine/scene/object.hpp"
#include "engine/template/binding.hpp"

class SharedTab;

// Keeps one of several tabs current that stand in a template already. It lives as long as one of its tabs, or somebody
// else who holds it.
class SharedTabController : public std::enable_shared_from_this<SharedTabController> {
public:
    // All are off but one, which calls what its template says.
    static std::shared_ptr<SharedTabController> Make(const std::vector<Ref<SharedTab>>& tabs, SharedTab& selected);

    Event<SharedTab&> OnTabSelected;

    void selectTab(SharedTab& tab);
    enum class Look { On, Off };
    void addTab(SharedTab& tab, Look look);  // which tab is current stays as it is
    SharedTab* currentTab() const { return _currentTab.get(); }

private:
    std::vector<Ref<SharedTab>> _tabs;
    Ref<SharedTab> _currentTab;
};

// A tab of such a controller. Subclasses may show some of the player's data on it.
class SharedTab : public MonoShared {
    REGISTERED_CLASS
public:
    void selectTab();  // for its button, and for whoever shows the tab's page anew
    virtual void setActive();
    virtual void setInactive();
    void setController(std::shared_ptr<SharedTabController> controller) { _controller = std::move(controller); }

private:
    Bindings _onSelected;
    Ref<Object> _stateOn, _stateOff;  // what shows it while it is current, and while it is not
    std::shared_ptr<SharedTabController> _controller;
};

// Makes a controller for the tabs that it names.
class SharedTabGroup : public MonoShared {
    REGISTERED_CLASS
public:
    void initialize() override;

private:
    void onStarted() override;

    std::vector<Ref<SharedTab>> _tabs;
    Ref<SharedTab> _defaultTab;
    bool _initializeOnStart = true;
};
