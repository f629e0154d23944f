/*
 * Fills a tab with its name and keeps its badge in step with a count. The map form of initData
 * passes its alert to setAlert, the row form does so only for a positive "ad_placement_dot";
 * setAlert then refreshes the badge at once and again whenever the alert reports a change. The
 * leaderboard variant changes only the sprites at the ends of the row.
 */
#include "framework/tabs/chicklet_tab.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "common/localization/text_label.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/types/type_select.hpp"

namespace {
template <class T>
T* boxedInTab(const Value& value) {
    // A value that holds no such box and an object of another type both give null, so callers
    // treat them alike as not given.
    auto* boxed = value.as<Ref<Tracked>>();
    return boxed ? dynamic_cast<T*>(boxed->get()) : nullptr;
}
}  // namespace

const ClassInfo ChickletTab::info("ChickletTab", &TabControl::Tab::info, makes<ChickletTab>(),
                                  {field("_counter", &ChickletTab::_counter), field("_text", &ChickletTab::_text),
                                   field("_nameDisplays", &ChickletTab::_nameDisplays),
                                   field("_reciever", &ChickletTab::_reciever),
                                   field("_tabImage", &ChickletTab::_tabImage),
                                   field("_currencyId", &ChickletTab::_currencyId)});
const ClassInfo ChickletTabLeaderboard::info("ChickletTabLeaderboard", &ChickletTab::info,
                                             makes<ChickletTabLeaderboard>(),
                                             {field("_inActive", &ChickletTabLeaderboard::_inActive),
                                              field("_active", &ChickletTabLeaderboard::_active),
                                              field("_edgeTabs", &ChickletTabLeaderboard::_edgeTabs)});

void ChickletTab::onCreated() {
    Tab::onCreated();
    if (_counter) _counter->setActive(false);
}

void ChickletTab::onStarted() {
    Tab::onStarted();
    // The default id 0 means that the tab shows no currency.
    if (_currencyId < 1 || !_tabImage) return;
    if (TypeRowPtr currency = TypeSelect::Select("currencies", _currencyId))
        Helpers::SetContent(_tabImage.get(), currency->getRaw("sprite"));
}

void ChickletTab::initData(const TypeRowPtr& type) {
    Tab::initData(type);
    if (type->hasColumn("name")) showName(type->getString("name"));
    int32_t film = type->hasColumn("ad_placement_dot") ? type->getInt("ad_placement_dot") : 0;
    // A 3 in that column looks up the key "3_placement".
    if (film > 0) setAlert(AlertLink::current().alert(std::to_string(film) + "_placement"));
}

void ChickletTab::initData(const Map& data) {
    Tab::initData(data);
    // Has to be set before setAlert below, which refreshes the badge and asks the operation
    // whether it is active.
    _op = boxedInTab<ScheduledOperation>(data["liveOp"]);
    auto* alert = boxedInTab<ICounted>(data[data.has("alerts") ? "alerts" : "alert"]);
    // The tab called "Friends" takes its alert from the game in place of the one in the map, but
    // only if it has a badge and the receiver was not just named.
    if (_reciever && data.has("reciever_name"))
        _reciever->setName(Convert::text(data["reciever_name"]));
    else if (_counter && data["name"].text() == "Friends")
        alert = AlertLink::current().alert("Friends");
    setAlert(alert);
    showName(data["name"]);
}

void ChickletTab::showName(const Value& name) {
    for (auto& label : _nameDisplays)
        if (label) TextLabelExtensions::SetTextProperties(*label, name);
}

void ChickletTab::setAlert(ICounted* alert) {
    _alert = alert;
    // Replacing the scoped connection ends the listening to an earlier alert, so a tab that is
    // filled again follows only its new one.
    _counts = alert ? alert->onUpdate.add(this, &ChickletTab::setNotif) : Connection();
    setNotif();
}

void ChickletTab::setNotif() {
    if (!_counter) return;
    int32_t count = _alert && (!_op || _op->active()) ? _alert->count() : 0;
    _counter->setActive(count > 0);
    // A single item shows as "!", 2 and more as the number; at 0 the old text stays, since the
    // badge is hidden.
    if (_text && count > 0) _text->setText(count == 1 ? "!" : Format::grouped(count));
}

void ChickletTabLeaderboard::onStarted() {
    ChickletTab::onStarted();
    bool first = id() == 0, last = data() && (*data())["name"].text() == "Friends";
    if ((!first && !last) || _edgeTabs.size() < 4) return;
    // Sprites 0 and 1 are for the first tab, 2 and 3 for the last, which is why fewer than four
    // are not used. A tab that is both counts as the first.
    size_t edge = first ? 0 : 2;
    if (_inActive) _inActive->setSprite(_edgeTabs[edge]);
    if (_active) _active->setSprite(_edgeTabs[edge + 1]);
}
