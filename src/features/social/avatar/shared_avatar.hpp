#pragma once

#include "common/localization/text_localized.hpp"
#include "engine/scene/component.hpp"
#include "features/social/avatar/photo_importer.hpp"

class Button;
class Image;
class Label;
class ModalProfileV2;
class User;

// What both kinds of avatar do: show a player's picture, open his profile on a tap, and within the player's own profile
// let him choose a photo of his device.
class AvatarPicture : public Component {
    REGISTERED_CLASS
public:
    User* who() const { return _who.get(); }
    void updateImage();  // one that is banned is not shown
    void changeTo() { updateImage(); }
    void tapMe();

    // Until the photo is uploaded or he has given up, the avatar takes no tap and no film greets his return.
    void doAvatar();

protected:
    void setWho(User* who);
    virtual bool opensProfileWithin(ModalProfileV2& profile) const = 0;
    virtual void updateSelf() = 0;
    void followOwnRow();
    bool showsMe() const;
    bool takesPhoto() const;  // a tap on it within his profile

    // Authored.
    Ref<Image> _avatar;
    Ref<Button> _buttonMe;
    Text _profileKey;
    TextLocalized _profileUpload, _noAccessGallerySettings, _gallerySettings;

    Ref<User> _who;

private:
    void askPermission();
    void afterPermission(PhotoImporter::Permission permission);
    void gotImage(const Text& path);
    void uploadImage(const Picture& photo);
    void afterUpload();
    void endPhoto();
    void onDestroyed() override;

    SpritePtr _nobody;  // as authored
    ScopedConnection _followingOwnRow;
    bool _choosingPhoto = false;
};

// The picture alone.
class SharedAvatar : public AvatarPicture {
    REGISTERED_CLASS
public:
    static SharedAvatar* Make(const Text& userId);
    void process(const Text& userId);

private:
    bool opensProfileWithin(ModalProfileV2& profile) const override;
    void updateSelf() override { updateImage(); }
};

// The picture in the frame that its player wears, for lists, toasts and profiles.
class SharedAvatarRound : public AvatarPicture {
    REGISTERED_CLASS
public:
    enum class Listen { No, Yes };  // to changes of the player who is signed in
    enum class Taps { Off, On };

    static SharedAvatarRound* Make(const Text& userId);
    void process(const Text& userId);
    void init(User* who, Listen listen = Listen::Yes);
    // In a frame that he only tries on; it stays whatever he wears.
    void init(User* who, int32_t customizationId, Taps taps, Listen listen);

    void setSpinLoader(bool active);
    void setClickable(bool clickable);  // else it leads nowhere, but a phone's player can change his own

private:
    void onStarted() override;
    bool opensProfileWithin(ModalProfileV2&) const override { return !showsMe() && _clickable; }
    void updateSelf() override;
    void setFrame();
    void setupListeners();

    // Authored.
    bool _isMe = false, _clickable = true;
    Ref<Image> _frame;
    Ref<Object> _spinLoader;
    Ref<Label> _level;

    ScopedConnection _followingSlots;
    bool _listen = true, _hasFrameApplied = false;
};
