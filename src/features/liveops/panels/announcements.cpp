#include "features/liveops/panels/announcements.hpp"

#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/localization/mono_text_localized.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "framework/core/countdown.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo ModalEventAnnouncement::info(
    "ModalEventAnnouncement", &ModalLiveOpsPop::info, makes<ModalEventAnnouncement>(),
    {field("_title", &ModalEventAnnouncement::_title), field("_line", &ModalEventAnnouncement::_line),
     field("_emblem", &ModalEventAnnouncement::_emblem), field("_glow", &ModalEventAnnouncement::_glow),
     field("_textTime", &ModalEventAnnouncement::_textTime)},
    {method("tapShow", &ModalEventAnnouncement::tapShow)});

void ModalEventAnnouncement::make() {
    ModalLiveOpsPop::make();
    if (!_op) return;
    _title->setText(_op->title());
    _line->setText(StringLocalized("event_announced", {_op->description()}).value());
    Helpers::SetContent(_emblem.get(), _op->promoImage());
    if (const Text* colour = _op->displayContent()["color"].ifText()) _glow->setColour(Helpers::stringToColor(*colour));
    eachSecond(this, [this] { showTime(); });
}

void ModalEventAnnouncement::showTime() {
    int32_t now = ServerTime::Now();
    if (now >= _op->endTime()) return close();
    bool coming = now < _op->startTime();
    _textTime.setKey(coming ? "timer_starts_in" : "timer_ends_in", StringLocalized::Change::Keep);
    _textTime.apply({Helpers::TimeToHuman((coming ? _op->startTime() : _op->endTime()) - now)});
}

// What it leads to opens first, so that the lobby's queue waits for that as well.
void ModalEventAnnouncement::tapShow() {
    if (closing()) return;
    _op->openLiveOp();
    close();
}

const ClassInfo ModalNotice::info("ModalNotice", &RollCallModal::info, makes<ModalNotice>(),
                                  {field("_textTitle", &ModalNotice::_textTitle),
                                   field("_textMessage", &ModalNotice::_textMessage),
                                   field("_emblem", &ModalNotice::_emblem), field("_button", &ModalNotice::_button)},
                                  {method("tapShow", &ModalNotice::tapShow)});

void ModalNotice::init(const Map& data, Action done, Object* anchor) {
    RollCallModal::init(data, std::move(done), anchor);
    _textTitle.setKey(Convert::text(data["title"]));
    _textMessage.setKey(Convert::text(data["text"]));
    Helpers::SetContent(_emblem.get(), data["sprite"]);
    _leadsTo = Convert::text(data["leads_to"]);
    if (_leadsTo.empty()) _button->textDisplay().setKey("okay");
}

void ModalNotice::tapShow() {
    if (closing()) return;
    if (!_leadsTo.empty()) MonoModal::Make(_leadsTo);
    close();
}
