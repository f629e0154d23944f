#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/lists/mono_chicklet.hpp"
#include "fx/tween/named_eases.hpp"

class Graphic;
class Image;
class Label;
class LiveOperation;
class RedDot;

// One event in the lobby's strip of featured events: its emblem over its name, with its badge once it has started.
// Before that it tells when it begins, and it bears a tick when the player has all that there is to win.
class ChickletProgressionLobbyFeaturedEvent : public MonoChicklet {
    REGISTERED_CLASS
public:
    virtual void init(const TypeRowPtr& row);  // of "prefabs"
    virtual void toggleNewBadge(bool isOn);    // it only shows while the player has not seen the event
    virtual void onOpAlertUpdated() {}

    Sequence animateIn(bool inRight);
    Sequence animateOut(bool outLeft);
    void tapEvent();

private:
    class StatePreview;
    class StateRunning;
    float widthOfPlace() const;
    Sequence slideTo(float x);

    // Authored.
    Ref<Object> _logo, _text;  // these two slide
    Ref<Image> _logoImage, _newBadge;
    Ref<Label> _title, _beginsIn;
    Ref<Object> _done;
    Ref<Graphic> _sash;  // takes the event's colour
    AnimationEase _easeInOut = AnimationEase::EaseInOut1;
    Ref<RedDot> _alert;
    Text _logoPath;

    Ref<LiveOperation> _liveOp;
};

// A page dot under that strip.
class ChickletEventDisplayTab : public MonoChicklet {
    REGISTERED_CLASS
public:
    void setActive();
    void setDisabled();
    Tween animateIn();
    Tween animateOut();

private:
    Ref<Image> _activeIcon;
};
