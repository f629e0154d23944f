#include "features/liveops/panels/live_ops_panel1.hpp"

#include "base/value/convert.hpp"
#include "common/format/durations.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/value_lookup.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo LiveOpsPanel1::info("LiveOpsPanel1", &MonoChicklet::info, makes<LiveOpsPanel1>(),
                                    {field("_textEventEnded", &LiveOpsPanel1::_textEventEnded),
                                     field("_textEventEnd", &LiveOpsPanel1::_textEventEnd),
                                     field("_promoArea", &LiveOpsPanel1::_promoArea),
                                     field("_timeLeft", &LiveOpsPanel1::_timeLeft),
                                     field("_buttonPlayEvent", &LiveOpsPanel1::_buttonPlayEvent)},
                                    {method("tapPreGame", &LiveOpsPanel1::tapPreGame)});

void LiveOpsPanel1::init(const TypeRowPtr& row, MonoModal* owner) {
    _typeRow = row;
    _dataColumn = row->getJsonDictionary("data").value_or(Map());
    _modal = owner;
    _op = LiveOps::FindItemByData(_dataColumn);
    if (!_op) throw GameError("the panel \"" + panelKeyName().string() + "\" has no live operation");
    _startTime = _op->startTime();
    _endTime = _op->endTime();
    showTimeLeft();
}

void LiveOpsPanel1::showTimeLeft() {
    Text time = Helpers::TimeToHuman(_endTime - ServerTime::Now());
    if (_timeLeft) _timeLeft->setText(time);
    _textEventEnd.apply({time});  // it may stand on the same label
}

void LiveOpsPanel1::updateTimer() {
    if (ServerTime::Now() <= _endTime) return showTimeLeft();
    if (_endCallback) _endCallback();
    _t.dispose();
    if (_buttonPlayEvent) _buttonPlayEvent->setInteractable(false);
    _textEventEnded.apply({});
}

void LiveOpsPanel1::tapPreGame() {
    MonoModal::Make(Convert::text(ValueLookup::Lookup(Helpers::settingString("pregame_modal_ml", ""))));
}

Text LiveOpsPanel1::getBannerPath() const {
    if (!_dataColumn.has("chicklet_event_banner")) return {};
    TypeRowPtr banner = Helpers::GetPrefabRow(Convert::text(_dataColumn["chicklet_event_banner"]));
    return banner ? banner->getString("path") : Text();
}

Text LiveOpsPanel1::heading() const {
    return _op->title();
}

void LiveOpsPanel1::onDestroyed() {
    MonoChicklet::onDestroyed();
    _t.dispose();
}
