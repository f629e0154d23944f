#pragma once

#include "data/types/type_row.hpp"
#include "data/user/user.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class MonoTray2;

// What somebody has won in the daily contest, and how often: the seals of its tiers and the ribbons of its first
// places.
class ModalProfileTrophies : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(User& who, Step<ModalProfileTrophies> initialization = {},
                     const Text& prefabKey = "modal_profile_trophies");
    ModalProfileTrophies& initialize(User& who);
    void make() override;

private:
    void trophyCaseSetup();
    int64_t countOf(const TypeRow& trophy) const;
    Text legacyMedal() const;  // its picture; empty for those who don't wear it

    Ref<MonoTray2> _trayTrophies2;  // authored
    Ref<User> _who;
};

// One of them, grey until it is won. A tap tells of it.
class ChickletTrophy : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(int64_t count, const TypeRowPtr& type, const Text& userName);
    void setSprite(const Text& sprite, const Text& name);  // the medal of those who were here before the levels
    void tapTier();

private:
    // Authored.
    Ref<Label> _trophyName, _countText;
    Ref<Object> _counter;
    Ref<Image> _activeImage;

    TypeRowPtr _typeRow;
    int64_t _count = 0;
    Text _name;
};
