/*
 * Builds a row of tabs from table rows, maps, a count or what the template holds, and keeps one of
 * them selected. Each source ends up as entries in one list, whose order decides the places in the
 * tray; an entry can outlive its tab, so that the tab can return when its requirement is met
 * again. Taps, ids and places all lead to select, which tells listeners of the old tab, switches
 * the looks, and then tells them of the new one. Listeners may destroy tabs or the control itself,
 * so weak references are checked between these steps.
 */
#include "framework/tabs/tab_control.hpp"

#include "base/log/log.hpp"
#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/canvas_group.hpp"
#include "framework/tabs/tab_look.hpp"

const EnumNames<TabControl::FillControl> fillControlNames("TabControl.FillControl",
                                                          {{"Manual", TabControl::FillControl::Manual},
                                                           {"TypeTable", TabControl::FillControl::TypeTable},
                                                           {"Prefilled", TabControl::FillControl::Prefilled}});
const ClassInfo TabControl::info(
    "TabControl", &Component::info, makes<TabControl>(),
    {field("_fillControl", &TabControl::_fillControl), field("_fillTypeTable", &TabControl::_fillTypeTable),
     field("_sortColumn", &TabControl::_sortColumn), field("_sortDescending", &TabControl::_sortDescending),
     field("_checkReq", &TabControl::_checkReq), field("_enableReqMlListeners", &TabControl::_enableReqMlListeners),
     field("_defaultTabId", &TabControl::_defaultTabId), field("_prefillDefaultTab", &TabControl::_prefillDefaultTab),
     field("_onTabSelected", &TabControl::_onTabSelected), field("_onTabDeselected", &TabControl::_onTabDeselected)},
    {method("addTabs", &TabControl::addTabs), method("selectById", &TabControl::selectById),
     method("selectTab", &TabControl::selectTab)});
const ClassInfo TabControl::Tab::info("TabControl.Tab", &MonoChicklet::info, makes<TabControl::Tab>(),
                                      {field("_isPrefilled", &Tab::_isPrefilled), field("_prefillId", &Tab::_prefillId),
                                       field("_prefillAutoState", &Tab::_prefillAutoState),
                                       field("_activeArt", &Tab::_activeArt),
                                       field("_inActiveArt", &Tab::_inActiveArt)},
                                      {method("tapMe", &Tab::request)});

// Filling

void TabControl::onCreated() {
    _desiredId = _defaultTabId;
}

void TabControl::onStarted() {
    // Manual does neither, and waits for a call to fillWith or addTabs.
    if (_fillControl == FillControl::TypeTable) fillFromTable();
    if (_fillControl == FillControl::Prefilled) takePrefilled();
}

void TabControl::takePrefilled() {
    for (Tab* tab : object().getAllBelow<Tab>()) _entries.push_back({{}, tab, {}});
    // This also replaces the desired id, and the tab is selected before onTabsPrefilled is told.
    selectById(_prefillDefaultTab);
    onTabsPrefilled();
}

void TabControl::fillFromTable() {
    TypeTablePtr table = TypeSelect::Select(_fillTypeTable);
    if (!table) return Log::error(object().path() + ": no table \"" + _fillTypeTable.string() + "\" for its tabs");
    auto order = _sortDescending ? TypeTable::Order::Descending : TypeTable::Order::Ascending;
    std::vector<TypeRowPtr> rows = _sortColumn.empty() ? table->rows() : table->sort(_sortColumn, order);
    // Judged once, at filling; a row left out here gets no entry and can't appear later. Rows
    // without the column stay.
    if (_checkReq)
        std::erase_if(rows, [](const TypeRowPtr& row) {
            return row->hasColumn("req_ml") && !row->getZML("req_ml")->canAfford();
        });
    fillWith(rows);
}

void TabControl::fillWith(const std::vector<TypeRowPtr>& rows) {
    // A second fill adds to the tabs that are there; the list starts anew only if the tray was
    // emptied.
    forgetCleared();
    for (const TypeRowPtr& row : rows)
        if (row) add({row, {}, {}}, row->hasColumn("req_ml") ? row->getRaw("req_ml") : Value());
    if (_desiredId) selectById(*_desiredId);
}

void TabControl::fillWith(const std::vector<Map>& maps) {
    forgetCleared();
    for (const Map& map : maps) add({map, {}, {}}, map["req_ml"]);
    if (_desiredId) selectById(*_desiredId);
}

void TabControl::addTabs(int count) {
    MonoTray2* tray = this->tray();
    for (int i = 0; tray && i < count; ++i)
        if (Tab* tab = tray->addDefaultChicklet<Tab>()) {
            // These tabs have no data to take an id from: with a count of 3 they get 0, 1 and 2.
            tab->setPrefilled(i);
            _entries.push_back({{}, tab, {}});
        }
    selectById(0);
}

void TabControl::clear() {
    for (Tab* tab : living()) tab->object().destroy();
    _entries.clear();
}

// Somebody has emptied the tray itself.
void TabControl::forgetCleared() {
    // An entry whose tab was set but is gone shows that the tray was emptied. One that still waits
    // for its requirement was not set, and so does not count. A single lost tab drops the whole
    // list.
    for (const Entry& entry : _entries)
        if (entry.tab.assigned() && !entry.tab) return _entries.clear();
}

// Requirements

void TabControl::add(Entry entry, const Value& requirement) {
    // With the listeners off, the requirement is not kept, and the tab shows whether it is met or
    // not.
    if (_enableReqMlListeners && !requirement.none()) {
        entry.requirement = TabulonML::Make(requirement);
        // A report that came during activation would find no entry yet and do nothing; canAfford
        // is asked below, once the entry is in the list.
        entry.requirement->onProgress.add(this, &TabControl::requirementChanged);
        entry.requirement->activateEvents();
    }
    _entries.push_back(std::move(entry));
    Entry& added = _entries.back();
    if (!added.requirement || added.requirement->canAfford()) show(added);
}

// Behind the tab that comes before it in the list.
void TabControl::show(Entry& entry) {
    MonoTray2* tray = this->tray();
    Tab* tab = tray ? tray->addDefaultChicklet<Tab>() : nullptr;
    if (!tab) return;
    size_t place = 0;
    // The entry must be an element of _entries, for the walk ends at its address. Hidden entries
    // are skipped: with A at place 0, B hidden and C at 1, B comes in at 1 and C moves to 2.
    for (Entry* before = _entries.data(); before != &entry; ++before)
        if (before->tab) place = before->tab->object().siblingIndex() + 1;
    tab->object().setSiblingIndex(place);
    entry.tab = tab;
    if (auto* row = std::get_if<TypeRowPtr>(&entry.source)) tab->initData(*row);
    if (auto* map = std::get_if<Map>(&entry.source)) tab->initData(*map);
}

void TabControl::requirementChanged(TabulonML& requirement) {
    for (Entry& entry : _entries) {
        if (entry.requirement.get() != &requirement) continue;
        bool met = requirement.canAfford();
        // Progress is also reported when the answer stays the same, and then the tab is left
        // alone.
        if (met == static_cast<bool>(entry.tab)) return;
        if (met) {
            show(entry);
        } else {
            Object& gone = entry.tab->object();
            // Deselected while it still exists, so that listeners get its id.
            if (_active == entry.tab) select(nullptr);
            // Emptied rather than left to a destroyed object, which forgetCleared would take for
            // an emptied tray.
            entry.tab = {};
            gone.destroy();
        }
        return selectSome();
    }
}

// Fills a gap only: a tab that is selected stays so, even when the desired one appears. Otherwise
// the desired one is tried, then the first.
void TabControl::selectSome() {
    if (!_active && _desiredId) selectById(*_desiredId);
    if (!_active) selectTab(0);
}

// Selecting

void TabControl::select(Tab* target) {
    if (_active == target) return;
    Ref<TabControl> self(this);
    // If a listener destroys the target during the deselection, this turns null, and then all tabs
    // are off and none is active.
    Ref<Tab> next(target);
    if (_active) {
        // Copied first, as the event may destroy the tab before the bindings get the id.
        int32_t id = _active->id();
        onTabDeselected(id);
        if (self) call(_onTabDeselected, id);
        if (!self) return;
    }
    for (Tab* tab : living()) tab->setActive(next == tab);
    // Until here active() still gives the old tab, also to those who are told of its deselection.
    _active = next;
    if (!_active) return;
    int32_t id = _active->id();
    onTabSelected(id);
    if (self) call(_onTabSelected, id);
}

void TabControl::selectById(int32_t id) {
    _desiredId = id;
    // Ids win over places: with the ids 5, 7 and 9, asking for 1 selects the second tab, the one
    // with 7.
    if (Tab* tab = getTab(id))
        select(tab);
    else
        selectTab(id);
}

void TabControl::selectTab(int32_t index) {
    // Counts only tabs that exist now, not entries that wait. An index out of range leaves the
    // selection as it is.
    std::vector<Tab*> tabs = living();
    if (index >= 0 && static_cast<size_t>(index) < tabs.size()) select(tabs[static_cast<size_t>(index)]);
}

TabControl::Tab* TabControl::getTab(int32_t id) const {
    for (Tab* tab : living())
        if (tab->id() == id) return tab;
    return nullptr;
}

Text TabControl::getStateFromTab(const Tab& tab) {
    // The template's own state wins over "tab_state" in the map; a tab without a map can only have
    // the former.
    if (!tab.prefillAutoState().empty() || !tab.data()) return tab.prefillAutoState();
    return (*tab.data())["tab_state"].text();
}

std::vector<TabControl::Tab*> TabControl::living() const {
    std::vector<Tab*> tabs;
    for (const Entry& entry : _entries)
        if (entry.tab) tabs.push_back(entry.tab.get());
    return tabs;
}

void TabControl::interactable(bool on) {
    if (auto* group = object().get<CanvasGroup>()) group->setInteractable(on);
}

// One tab

void TabControl::Tab::onCreated() {
    MonoChicklet::onCreated();
    setActive(false);
}

int32_t TabControl::Tab::id() const {
    // A prefilled id wins over a map, and a map over a row; with none of them the id is 0.
    if (_isPrefilled) return _prefillId;
    if (_data) return Helpers::ToInt32((*_data)["id"]);
    return _type ? _type->id() : 0;
}

void TabControl::Tab::setPrefilled(int32_t id) {
    _isPrefilled = true;
    _prefillId = id;
}

void TabControl::Tab::request() {
    auto* control = object().getAbove<TabControl>();
    // select would ignore the current tab too, but the sound has to stay silent as well.
    if (!control || control->active() == this) return;
    SoundPlayer::PlaySound("effects/tab");
    control->select(this);
}

void TabControl::Tab::setActive(bool active) {
    showTab(_activeArt.get(), _inActiveArt.get(), active);
}
