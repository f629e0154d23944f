#pragma once

#include "common/localization/text_localized.hpp"
#include "features/liveops/panels/modal_live_ops_pop.hpp"
#include "features/liveops/rollcalls/roll_call_modal.hpp"

class Graphic;
class Image;
class MonoTextLocalized;

// Announces an event with its name, its emblem and its colour, counts down to its start or its end, and leads there.
class ModalEventAnnouncement : public ModalLiveOpsPop {
    REGISTERED_CLASS
public:
    void make() override;
    void tapShow();

private:
    void showTime();

    Ref<Label> _title, _line;
    Ref<Image> _emblem;
    Ref<Graphic> _glow;
    TextLocalized _textTime;
};

// A roll call that has something to say. Its data names the keys of "title" and "text", a "sprite", and the dialog that
// it "leads_to", if any.
class ModalNotice : public RollCallModal {
    REGISTERED_CLASS
public:
    void init(const Map& data, Action done, Object* anchor) override;
    void tapShow();

private:
    Text _leadsTo;
    TextLocalized _textTitle, _textMessage;
    Ref<Image> _emblem;
    Ref<MonoTextLocalized> _button;
};
