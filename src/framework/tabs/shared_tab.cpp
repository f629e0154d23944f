/*
 * Lets one of several tabs that stand in a template be current at a time. A group makes the
 * controller, which enters itself in each tab; a tap then goes from the tab to the controller,
 * which switches the looks and tells its listeners, and back to the tab, which calls its own
 * bindings.
 */
#include "framework/tabs/shared_tab.hpp"

#include "common/settings/logging.hpp"
#include "framework/tabs/tab_look.hpp"

const ClassInfo SharedTab::info("SharedTab", &MonoShared::info, makes<SharedTab>(),
                                {field("_onSelected", &SharedTab::_onSelected), field("_stateOn", &SharedTab::_stateOn),
                                 field("_stateOff", &SharedTab::_stateOff)},
                                {method("tapMe", &SharedTab::selectTab)});
const ClassInfo SharedTabGroup::info("SharedTabGroup", &MonoShared::info, makes<SharedTabGroup>(),
                                     {field("_tabs", &SharedTabGroup::_tabs),
                                      field("_defaultTab", &SharedTabGroup::_defaultTab),
                                      field("_initializeOnStart", &SharedTabGroup::_initializeOnStart)});

std::shared_ptr<SharedTabController> SharedTabController::Make(const std::vector<Ref<SharedTab>>& tabs,
                                                               SharedTab& selected) {
    auto controller = std::make_shared<SharedTabController>();
    controller->_currentTab = &selected;
    for (auto& tab : tabs)
        if (tab && tab.get() != &selected) controller->addTab(*tab, Look::Off);
    controller->addTab(selected, Look::On);
    // The controller already has this tab as current and returns at once, so OnTabSelected stays
    // silent and only the tab's bindings run.
    selected.selectTab();
    return controller;
}

void SharedTabController::addTab(SharedTab& tab, Look look) {
    if (std::ranges::find(_tabs, Ref(&tab)) != _tabs.end())
        return Helpers::LogError("Trying to add tab named " + tab.object().name().string() +
                                 " to shared Tab controller it is already in.");
    _tabs.push_back(&tab);
    // Needs a controller that a shared_ptr owns already, as in Make; a bare one would throw here.
    tab.setController(shared_from_this());
    look == Look::On ? tab.setActive() : tab.setInactive();
}

void SharedTabController::selectTab(SharedTab& tab) {
    if (_currentTab == &tab) return;
    tab.setActive();
    if (_currentTab) _currentTab->setInactive();
    // Set before the event, so that listeners who ask for the current tab get the new one.
    _currentTab = &tab;
    OnTabSelected(tab);
}

// Before there is a controller, what its page shows has not come yet.
void SharedTab::selectTab() {
    // Listeners may destroy this tab, so it is watched, and the local copy of the controller keeps
    // that alive until its call returns.
    Ref<SharedTab> self(this);
    auto controller = _controller;
    if (!controller) return;
    controller->selectTab(*this);
    // Also runs when the tab was current already, so another tap calls the bindings again.
    if (self) call(_onSelected);
}

void SharedTab::setActive() {
    showTab(_stateOn.get(), _stateOff.get(), true);
}

void SharedTab::setInactive() {
    showTab(_stateOn.get(), _stateOff.get(), false);
}

void SharedTabGroup::onStarted() {
    if (_initializeOnStart) initialize();
}

void SharedTabGroup::initialize() {
    MonoShared::initialize();
    // The result is not kept here, because the tabs themselves hold it. Without a default tab no
    // controller is made, and taps do nothing.
    if (_defaultTab) SharedTabController::Make(_tabs, *_defaultTab);
}
