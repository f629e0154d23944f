#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "services/accounts/publishing_session.hpp"

class Label;
class SharedAvatarRound;
class User;

// A player on a library card.
class ReaderCard : public Component {
    REGISTERED_CLASS
public:
    void show(User& reader);

private:
    // Authored.
    Ref<SharedAvatarRound> _avatar;
    Ref<Label> _name;
    TextLocalized _level, _number;
};

// Asks who wants to play when an account turns out to have a player already: the one of this screen, or that other one.
// It answers once, when it is gone; whoever leaves it without a choice stays who he is.
class ModalTwoReaders : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    using Answer = std::function<void(bool goesOnAsTheOther)>;
    static void Make(AuthenticationPlatform platform, User& other, Answer answer);

    void tapStay() { close(); }
    void tapGoOn();

private:
    void onDestroyed() override;

    Answer _answer;
    bool _goesOnAsTheOther = false;

    // Authored.
    Ref<ReaderCard> _me, _other;
    TextLocalized _where;  // with the account's name
};
