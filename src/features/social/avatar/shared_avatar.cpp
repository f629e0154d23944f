#include "features/social/avatar/shared_avatar.hpp"

#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "common/rules/player_room.hpp"
#include "common/settings/config.hpp"
#include "common/templates/templates.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/account/profile.hpp"
#include "services/ads/ad_player_on_app_open.hpp"

const ClassInfo AvatarPicture::info(
    "AvatarPicture", &Component::info, {},
    {field("_avatar", &AvatarPicture::_avatar), field("_buttonMe", &AvatarPicture::_buttonMe),
     field("_profileKey", &AvatarPicture::_profileKey), field("_profileUpload", &AvatarPicture::_profileUpload),
     field("_noAccessGallerySettings", &AvatarPicture::_noAccessGallerySettings),
     field("_gallerySettings", &AvatarPicture::_gallerySettings)},
    {method("tapMe", &AvatarPicture::tapMe), method("doAvatar", &AvatarPicture::doAvatar)});
const ClassInfo SharedAvatar::info("SharedAvatar", &AvatarPicture::info, makes<SharedAvatar>(), {},
                                   {method("process", &SharedAvatar::process)});
const ClassInfo SharedAvatarRound::info("SharedAvatarRound", &AvatarPicture::info, makes<SharedAvatarRound>(),
                                        {field("_isMe", &SharedAvatarRound::_isMe),
                                         field("_clickable", &SharedAvatarRound::_clickable),
                                         field("_frame", &SharedAvatarRound::_frame),
                                         field("_spinLoader", &SharedAvatarRound::_spinLoader),
                                         field("_level", &SharedAvatarRound::_level)},
                                        {method("process", &SharedAvatarRound::process)});

namespace {
User* playerOf(const Text& userId) {
    return TabulonAuthorityServer::Singleton().get<User>(userId);
}

template <class Avatar>
Avatar* makeAvatar(const Text& path, const Text& userId) {
    auto* avatar = Helpers::Create<Avatar>(path);
    if (avatar) avatar->process(userId);
    return avatar;
}
}  // namespace

bool AvatarPicture::showsMe() const {
    return _who && _who.get() == Game::Me();
}

// An avatar of a list has often shown somebody else before. Until a picture comes, if it ever does, it shows nobody.
void AvatarPicture::setWho(User* who) {
    if (!_nobody) _nobody = _avatar->sprite();
    if (_who != who) _avatar->setSprite(_nobody);
    _who = who;
    _followingOwnRow = Connection();
    updateImage();
}

void AvatarPicture::updateImage() {
    if (Helpers::isUserProfileBanned(_who.get())) return _avatar->setSprite(_nobody);
    Text address = Helpers::imageURL(_who.get());
    auto show = [this, address](const SpritePtr& picture) {
        if (address == Helpers::imageURL(_who.get())) _avatar->setSprite(picture);
    };
    RemoteImageLoader::LoadSprite(address, whileAlive(this, show), {.used = false});
}

void AvatarPicture::followOwnRow() {
    if (showsMe() && _who->defaultRow())
        _followingOwnRow = _who->defaultRow()->onUpdate.add(this, [this](TabulonRow*) { updateSelf(); });
}

void AvatarPicture::tapMe() {
    if (!_who) return;
    if (takesPhoto()) return ModalConfirm1::Make(_profileUpload, Action(whileAlive(this, [this] { doAvatar(); })));
    if (auto* profile = object().getAbove<ModalProfileV2>(); profile && !opensProfileWithin(*profile)) return;
    ModalProfileV2::Make({.mode = ModalProfileV2::Mode::ExploreOther, .isSelectable = false, .who = _who}, {},
                         _profileKey.empty() ? ModalProfileV2::usualKey : _profileKey);
}

// The player's own photo

bool AvatarPicture::takesPhoto() const {
    HardwarePlatform device = Config::HardwarePlatform();
    bool phone = device == HardwarePlatform::iOS || device == HardwarePlatform::Android;
    return phone && showsMe() && object().getAbove<ModalProfileV2>();
}

void AvatarPicture::doAvatar() {
    if (std::exchange(_choosingPhoto, true)) return;
    AdPlayerOnAppOpen::claimDisableInterAdThread();
    if (_buttonMe) _buttonMe->setInteractable(false);
    askPermission();
}

void AvatarPicture::askPermission() {
    PhotoImporter::RequestPermission(
        whileAlive(this, [this](PhotoImporter::Permission answer) { afterPermission(answer); }),
        PhotoImporter::PermissionType::Read);
}

void AvatarPicture::afterPermission(PhotoImporter::Permission permission) {
    if (permission == PhotoImporter::Permission::ShouldAsk) return askPermission();
    if (permission == PhotoImporter::Permission::Granted)
        return PhotoImporter::GetImageFromGallery(whileAlive(this, [this](const Text& path) { gotImage(path); }),
                                                  StringLocalized("select_avatar").value());
    endPhoto();
    ModalConfirm1::Make(_noAccessGallerySettings, [label = StringLocalized(_gallerySettings)](ModalConfirm1& notice) {
        notice.initYesButtonText(StringLocalized("okay"))
            .initNoButtonText(label)
            .initNoButtonCallback(PhotoImporter::OpenSettings);
    });
}

void AvatarPicture::gotImage(const Text& path) {
    if (path.empty()) return endPhoto();
    std::optional<Picture> photo = PhotoImporter::LoadImageAtPath(path);
    if (photo) photo = PhotoImporter::scaledForAvatar(*photo);
    if (photo) return uploadImage(*photo);
    endPhoto();
    ModalMessage::Make(StringLocalized("photo_unreadable"));
}

void AvatarPicture::uploadImage(const Picture& photo) {
    ServerBase::AvatarUpload(photo.png(), [self = Ref(this)](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
        if (self) self->afterUpload();
    });
}

void AvatarPicture::afterUpload() {
    endPhoto();
    updateImage();
}

void AvatarPicture::endPhoto() {
    if (!std::exchange(_choosingPhoto, false)) return;
    AdPlayerOnAppOpen::releaseDisableInterAdThread();
    if (_buttonMe) _buttonMe->setInteractable(true);
}

void AvatarPicture::onDestroyed() {
    endPhoto();
}

// The picture alone

SharedAvatar* SharedAvatar::Make(const Text& userId) {
    return makeAvatar<SharedAvatar>("shared/sharedAvatar", userId);
}

void SharedAvatar::process(const Text& userId) {
    setWho(playerOf(userId));
    followOwnRow();
}

bool SharedAvatar::opensProfileWithin(ModalProfileV2& profile) const {
    return profile.who() != who();
}

// In its frame

SharedAvatarRound* SharedAvatarRound::Make(const Text& userId) {
    return makeAvatar<SharedAvatarRound>("shared/sharedAvatarRound", userId);
}

void SharedAvatarRound::onStarted() {
    if (!_isMe || !Game::Me()) return;
    init(Game::Me(), _listen ? Listen::Yes : Listen::No);
    if (_level) _level->setText(std::to_string(Game::Me()->getLevel()));
}

void SharedAvatarRound::process(const Text& userId) {
    init(playerOf(userId), _listen ? Listen::Yes : Listen::No);
}

void SharedAvatarRound::init(User* who, Listen listen) {
    _listen = listen == Listen::Yes;
    setWho(who);
    setFrame();
    setupListeners();
}

void SharedAvatarRound::init(User* who, int32_t customizationId, Taps taps, Listen listen) {
    _listen = listen == Listen::Yes;
    setWho(who);
    setupListeners();
    TypeRowPtr frame = TypeSelect::Select("customizations", customizationId);
    if (!frame || !frame->hasColumn("sprite")) return;
    setSpinLoader(true);
    _hasFrameApplied = true;
    Helpers::SetContent(_frame.get(), frame->getRaw("sprite"), Helpers::SlotSize::Keep,
                        whileAlive(this, [this] { setSpinLoader(false); }), {.used = false});
    if (_buttonMe) _buttonMe->setInteractable(taps == Taps::On);
    _avatar->setTakesTaps(taps == Taps::On);
}

void SharedAvatarRound::setClickable(bool clickable) {
    _clickable = clickable;
    if (_buttonMe) _buttonMe->setEnabled(clickable || takesPhoto());  // a face is not grey for that
}

void SharedAvatarRound::setSpinLoader(bool active) {
    if (_spinLoader) _spinLoader->setActive(active);
}

void SharedAvatarRound::setFrame() {
    if (TypeRowPtr frame = _who ? _who->getActiveFrame() : nullptr)
        Helpers::SetContent(_frame.get(), frame->getRaw("sprite"), Helpers::SlotSize::Keep, {}, {.used = false});
}

void SharedAvatarRound::setupListeners() {
    _followingSlots = Connection();
    if (!_listen || !showsMe()) return;
    followOwnRow();
    _followingSlots = (*_who)["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { updateSelf(); });
}

void SharedAvatarRound::updateSelf() {
    updateImage();
    if (!_hasFrameApplied && !Helpers::isUserProfileBanned(_who.get())) setFrame();
}
