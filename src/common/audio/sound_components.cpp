/*
 * Ties the life of objects, button taps and dialogs to calls of SoundPlayer. SoundComponent and
 * SoundEffectPlayer play what their templates list, and hear of taps through the shared
 * Button::onAnyTap signal. InterfaceSounds listens to the same signal and gives a standard tap to
 * buttons without a SoundComponent, besides the sounds for dialogs that open and close.
 */
#include "common/audio/sound_components.hpp"

#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "common/audio/sound_player.hpp"
#include "common/game/deferred.hpp"
#include "display/loading/modal_loading_fullscreen.hpp"
#include "engine/scene/object.hpp"
#include "engine/ui/button.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/mono_modal.hpp"

using Sounds = SoundComponent::SoundEventData;
using Effect = SoundEffectPlayer::SoundEventData;

template <>
struct ConvertType<Sounds> : ConvertStruct<Sounds> {};
template <>
const std::vector<Field> ConvertStruct<Sounds>::fields{
    field("clips", &Sounds::clips), field("volumes", &Sounds::volumes), field("volume", &Sounds::volume),
    field("playAll", &Sounds::playAll), field("required", &Sounds::required)};

template <>
struct ConvertType<Effect> : ConvertStruct<Effect> {};
template <>
const std::vector<Field> ConvertStruct<Effect>::fields{
    field("clips", &Effect::clips), field("volumes", &Effect::volumes), field("required", &Effect::required)};

const ClassInfo SoundComponent::info("SoundComponent", &Component::info, makes<SoundComponent>(),
                                     {field("_onStart", &SoundComponent::_onStart),
                                      field("_onClick", &SoundComponent::_onClick),
                                      field("_onSwitchOff", &SoundComponent::_onSwitchOff),
                                      field("_onDestroy", &SoundComponent::_onDestroy)});
const ClassInfo SoundEffectPlayer::info("SoundEffectPlayer", &Component::info, makes<SoundEffectPlayer>(),
                                        {field("_startEffects", &SoundEffectPlayer::_startEffects),
                                         field("_clickEffects", &SoundEffectPlayer::_clickEffects),
                                         field("_destroyEffects", &SoundEffectPlayer::_destroyEffects),
                                         field("_soundCache", &SoundEffectPlayer::_soundCache)},
                                        {method("OnClick", &SoundEffectPlayer::OnClick),
                                         method("playSoundFromCache", &SoundEffectPlayer::playSoundFromCache)});
const ClassInfo InterfaceSounds::info("InterfaceSounds", &Component::info, makes<InterfaceSounds>());

namespace {
// Before whatever the tap does, which may end the button.
void onTapOf(Component& component, Action call) {
    Button::onAnyTap().add(&component, [&component, call = std::move(call)](Button& button) {
        // The signal reports taps on other buttons too, so the objects are compared.
        if (&button.object() == &component.object()) call();
    });
}
}  // namespace

void Sounds::play() const {
    if (!active()) return;
    if (playAll) {
        for (auto& clip : clips) SoundPlayer::PlaySoundClip(clip);
        return;
    }
    // active() has ruled out an empty list, so there is something to draw from.
    auto chosen = static_cast<size_t>(Random::current().integer(0, static_cast<int64_t>(clips.size())));
    // With three clips and volumes {1, 0.8}, the third one plays at volume, which is 0.5 unless
    // set.
    SoundPlayer::PlaySoundClip(clips[chosen], {.volume = chosen < volumes.size() ? volumes[chosen] : volume});
}

void SoundComponent::onCreated() {
    if (!_onClick.active() && !_onSwitchOff.active()) return;
    onTapOf(*this, [this] { _onClick.play(); });
    // A toggle that goes on sounds like a click; going off has its own entry.
    if (auto* toggle = object().get<Toggle>())
        toggle->onChange.add(this, [this](bool on) { (on ? _onClick : _onSwitchOff).play(); });
}
void SoundComponent::onStarted() {
    // Captures a copy, so the sound can play even if the component is gone a frame later.
    if (_onStart.active()) Game::WaitOneFrame([sounds = _onStart] { sounds.play(); });
}
void SoundComponent::onDestroyed() {
    _onDestroy.play();
}

void SoundEffectPlayer::onCreated() {
    if (!_clickEffects.empty()) onTapOf(*this, [this] { OnClick(); });
}

void SoundEffectPlayer::play(const std::vector<SoundEventData>& effects) {
    // The delayed call gets its own copy of the effect, because the vector may be gone by then:
    // onDestroyed passes a member of the dying component, playSoundFromCache a temporary.
    for (auto& effect : effects)
        if (effect.required)
            Game::WaitOneFrame([effect] {
                // Two clips with volumes {0.4} play together at 0.4 and 1.
                for (size_t i = 0; i < effect.clips.size(); ++i)
                    SoundPlayer::PlaySoundClip(effect.clips[i],
                                               {.volume = i < effect.volumes.size() ? effect.volumes[i] : 1});
            });
}

void SoundEffectPlayer::playSoundFromCache(int index) {
    // An index outside the cache is ignored.
    if (index >= 0 && index < static_cast<int>(_soundCache.size())) play({_soundCache[static_cast<size_t>(index)]});
}

void InterfaceSounds::onCreated() {
    Button::onAnyTap().add(this, [](Button& button) {
        // Only a SoundComponent is looked for; a button with just a SoundEffectPlayer gives this
        // tap as well as its own sounds.
        if (button.object().get<SoundComponent>()) return;
        // The pitch varies by up to 3 percent either way, so that repeated taps do not sound
        // alike.
        SoundPlayer::PlaySound("tap", {.pitch = static_cast<float>(Random::current().number(0.97, 1.03))});
    });
    MonoModal::OnModalOpen->add(this, [this](MonoModal& dialog) {
        // Returning before whenLeaving keeps the closing of a loading dialog silent as well.
        if (dynamic_cast<ModalLoadingFullscreen*>(&dialog)) return;  // the dialog that it is for has its sound
        dialogMoved("dialog-open");
        // The dialog may outlast this component, hence whileAlive.
        whenLeaving(dialog, whileAlive(this, [this] { dialogMoved("dialog-close"); }));
    });
}

void InterfaceSounds::dialogMoved(const Text& sound) {
    int64_t now = Clock::current().frameNumber();
    // Opening and closing share the frame number: if one dialog closes and another opens in frame
    // 900, the first call sounds and the second finds 900 already stored.
    if (std::exchange(_lastMove, now) != now) SoundPlayer::PlaySound(sound);
}
