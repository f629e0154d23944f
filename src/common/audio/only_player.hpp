#pragma once

#include "base/life/world.hpp"
#include "engine/files/settings.hpp"
#include "engine/scene/object.hpp"

// What the players of music, sounds and voices have in common: there is one of each, which outlives all screens, and
// the player of the game can switch it off. The device remembers that by the setting `Kind::muteSetting`. Without a
// player it is mute, too.
template <class Kind>
class OnlyPlayer : public Component {
public:
    static bool SingletonExists() { return Singleton() != nullptr; }
    static Kind* Singleton() { return only->get(); }  // or none

    static bool Mute() { return !SingletonExists() || Settings::current().integer(Kind::muteSetting) == 1; }
    static void setMute(bool mute) {
        if (SingletonExists() && mute != Mute()) Settings::current().set(Kind::muteSetting, mute);
    }

protected:
    void onCreated() override {
        if (SingletonExists()) return object().destroy();  // each screen's scene brings another one
        *only = static_cast<Kind*>(this);
        object().survive();
    }

private:
    static inline const PerWorld<Ref<Kind>> only;
};
