#include "features/collections/displays/shared_customization.hpp"

#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/collections/displays/show_look.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "room/balls/bingo_ball.hpp"

using WornLook = SharedActiveCustomizationDisplay;

const ClassInfo SharedCustomization::info("SharedCustomization", &MonoStateMachine::info, {});
const ClassInfo WornLook::info("SharedActiveCustomizationDisplay", &SharedCustomization::info, makes<WornLook>(),
                               {field("_image", &WornLook::_image), field("_slotNum", &WornLook::_slotNum)},
                               {method("tapCustomizationShop", &WornLook::tapCustomizationShop)});
const ClassInfo SharedBallDisplay::info("SharedBallDisplay", &SharedCustomization::info, makes<SharedBallDisplay>(),
                                        {field("_ball", &SharedBallDisplay::_ball),
                                         field("_spinner", &SharedBallDisplay::_spinner)});
const ClassInfo SharedProfileFrame::info("SharedProfileFrame", &SharedCustomization::info, makes<SharedProfileFrame>(),
                                         {field("_avatar", &SharedProfileFrame::_avatar)});

void SharedCustomization::setFill() {
    object().setAnchors({0, 0}, {1, 1});
    object().setPivot({0.5f, 0.5f});
    object().setScale(1);
    object().setSizeDelta({});
    object().setAnchoredPosition({});
}

User* SharedCustomization::who() const {
    return _who ? _who.get() : Game::Me().get();
}

// What is worn in a slot

WornLook* WornLook::Make(int32_t slotNum) {
    auto* display = Helpers::Create<WornLook>("shared/SharedActiveCustomizationDisplay");
    if (display) display->make(slotNum);
    return display;
}

void WornLook::onStarted() {
    SharedCustomization::onStarted();
    if (!who()) return;  // as in a preview
    _slotChanges = (*who())["customization_slots"]->onUpdate.add(this, [this](TabulonRow*) { show(); });
    show();
}

void WornLook::show() {
    if (TypeRowPtr look = Customizations::getCustomization(_slotNum, who())) Helpers::showLook(look, *_image, *who());
}

void WornLook::tapCustomizationShop() {
    ModalProfileV2::Make(Helpers::settingInt("customization_slot_id", ModalProfileV2::TabCollections), _slotNum);
}

// A ball

SharedBallDisplay* SharedBallDisplay::Make() {
    return Helpers::Create<SharedBallDisplay>("shared/SharedBallDisplay");
}

void SharedBallDisplay::init(User&, int32_t customizationId, Listen) {
    TypeRowPtr look = TypeSelect::Select("customizations", customizationId);
    if (!look) return;
    if (_spinner) _spinner->setActive(true);
    Helpers::CreateSceneObject(Text(look->getJson("prefab")["prefab_bingo"].text()),
                               whileAlive(this,
                                          [this](Object& ball) {
                                              constexpr size_t columnN = 2;
                                              if (auto* view = ball.get<BingoBall>()) view->setBallImage(columnN);
                                              ball.setScale(_ball->object().width() / ball.width());
                                              _ball->setEnabled(false);
                                              if (_spinner) _spinner->setActive(false);
                                          }),
                               &_ball->object());
}

// A frame

SharedProfileFrame* SharedProfileFrame::Make(User& who, int32_t customizationId) {
    auto* frame = Helpers::Create<SharedProfileFrame>("shared/sharedProfileFrame");
    if (frame) frame->init(who, customizationId, Listen::Yes);
    return frame;
}

void SharedProfileFrame::init(User& who, int32_t customizationId, Listen listen) {
    _avatar->init(&who, customizationId, SharedAvatarRound::Taps::On, listen);
}

void SharedProfileFrame::init(User& who, Listen listen) {
    _avatar->init(&who, listen);
}
