#include "features/social/names/modal_set_name.hpp"

#include <algorithm>

#include "base/text/strings.hpp"
#include "common/base/texts.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "features/social/names/default_name.hpp"
#include "features/social/names/own_name.hpp"
#include "features/social/words/profanity_filters.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/standard_dialogs/modal_text_input.hpp"
#include "net/commands/account/profile.hpp"
#include "net/pipeline/server_request.hpp"

class ModalSetName::StateValid : public MonoState {};
class ModalSetName::StateInvalid : public MonoState {};
class ModalSetName::StateInvalidLengthFew : public MonoState {};
class ModalSetName::StateInvalidLengthMany : public MonoState {};

const ClassInfo ModalSetName::info("ModalSetName", &MonoModalAnimated::info, makes<ModalSetName>(),
                                   {field("_inputField", &ModalSetName::_inputField),
                                    field("_buttonSubmit", &ModalSetName::_buttonSubmit),
                                    field("_characterLimitText", &ModalSetName::_characterLimitText),
                                    field("_mascotEntrence", &ModalSetName::_mascotEntrence)},
                                   {method("tapSubmit", &ModalSetName::tapSubmit),
                                    method("tapClose", &ModalSetName::tapClose),
                                    function("MakeTutorial", &ModalSetName::MakeTutorial)});

void ModalSetName::Make(Step<ModalSetName> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalSetName>(std::move(initialization), prefabKey);
}

void ModalSetName::MakeTutorial(int32_t prefabId) {
    TypeRowPtr row = prefabId < 1 ? nullptr : TypeSelect::Select("prefabs", prefabId);
    row ? Make({}, row->getString("key")) : Make();
}

void ModalSetName::make() {
    MonoModalAnimated::make();
    _characterCountMax = Helpers::settingInt("username_max", 0);
    _inputField->onChange.add(this, [this](const std::string&) { handleTextChanged(); });
    _inputField->onSubmit.add(this, [this](const std::string&) { tapSubmit(); });
    restWhileAsked(*_buttonSubmit, "SetName", {{"method", OwnName::typed}});
    setDefaultName();
    handleTextChanged();
    Game::Me()->defaultRow()->onUpdate.add(this, [this](TabulonRow*) { followName(); });
}

void ModalSetName::afterIntro() {
    MonoModalAnimated::afterIntro();
    _inputField->focus();
}

// The one that he has got without asking, if any.
void ModalSetName::setDefaultName() {
    _defaultName = Game::Me()->name();
    if (_defaultName.empty()) _defaultName = generateDefaultPlayerName();
    _inputField->setText(_defaultName.string());
}

// One that he has saved before, or on his other device, may only come now: it is the one that he keeps.
void ModalSetName::followName() {
    bool untouched = _inputField->text() == _defaultName.view();
    if (Game::Me()->name().empty() || Game::Me()->name() == _defaultName) return;
    _defaultName = Game::Me()->name();
    if (untouched) _inputField->setText(_defaultName.string());
}

void ModalSetName::handleTextChanged() {
    int32_t left = std::max(_characterCountMax - Helpers::getTextLength(_inputField->text()), 0);
    _characterLimitText->setText(std::to_string(left));
    _characterLimitText->setColour(left < 1 ? Colour::hex(0xB3283F) : Colour::hex(0x54386A));
    Helpers::updateInputLimit(*_inputField, _characterCountMax);
    checkInputName();
}

void ModalSetName::checkInputName() {
    std::string name = _inputField->trimmed();
    int32_t length = Helpers::getTextLength(name);
    if (length < Helpers::settingInt("username_min", 2))
        toState<StateInvalidLengthFew>();
    else if (length > _characterCountMax)
        toState<StateInvalidLengthMany>();
    else if (ProfanityFilters::Instance()->hasProfanity(name))
        toState<StateInvalid>();
    else
        toState<StateValid>();
    _buttonSubmit->setInteractable(state<StateValid>() != nullptr);
}

void ModalSetName::tapSubmit() {
    if (!_buttonSubmit->interactable() || closing()) return;
    Text name = _inputField->trimmed();
    ServerBase::SetName(name, OwnName::typed, [self = Ref(this), name](const ServerRequest& reply) {
        bool hasLeft = !self || self->_leaving;
        if (hasLeft && !reply.wasSuccessful()) OwnName::explain(reply);
        // What he has corrected since waits to be saved, too.
        if (!hasLeft && self->_inputField->trimmed() == name.view()) self->setNameResponse(reply);
    });
}

void ModalSetName::setNameResponse(const ServerRequest& reply) {
    constexpr int tooShort = -2, tooLong = -3, filtered = -6;
    if (reply.wasSuccessful()) return close();
    if (reply.code() == tooShort)
        toState<StateInvalidLengthFew>();
    else if (reply.code() == tooLong)
        toState<StateInvalidLengthMany>();
    else if (reply.code() == filtered)
        toState<StateInvalid>();
    else
        OwnName::explain(reply);
}

void ModalSetName::tapClose() {
    if (closing() || _leaving) return;
    // What he has just saved stays.
    if (!ServerRequest::IsAsked("SetName", {{"method", OwnName::typed}}))
        ServerBase::SetName(_defaultName, OwnName::typed);
    close();
}

// The mascot leaves first.
void ModalSetName::close() {
    if (!_mascotEntrence) return MonoModalAnimated::close();
    if (closing() || std::exchange(_leaving, true)) return;
    _mascotEntrence->exitComplete.add(this, [this] { MonoModalAnimated::close(); });
    _mascotEntrence->animateExit();
}
