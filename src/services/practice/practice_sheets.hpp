#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Image;
class InputField;
class Label;
class MonoTextLocalized;
class Puppet;

// A leaf of an exercise book, stamped "not real", above all dialogs. It answers once, when it is gone, whatever has
// ended it.
class ModalPracticeSheet : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    using Answer = std::function<void(bool completed)>;
    void make() override;

protected:
    void complete();
    void answer();

    Answer _answer;
    bool _completed = false;

private:
    void onDestroyed() override;

    Ref<Object> _stamp;
};

// Asks whether the player wants to pretend to pay for a row of "iaps". That he does not, it says as it leaves: what
// lies below need not wait for that.
class ModalPracticePurchase : public ModalPracticeSheet {
    REGISTERED_CLASS
public:
    static void Make(const Text& product, Answer answer);
    static Text PriceOf(const TypeRow& product);
    void close() override;

private:
    void tapBuy() { complete(); }

    Ref<Image> _picture;
    Ref<Label> _name, _price;
};

// Asks who the player is on the social network. The number of his last card is filled in, which may be somebody else's:
// he can have a new one.
class ModalPracticeLogin : public ModalPracticeSheet {
    REGISTERED_CLASS
public:
    static void Make(Answer answer);
    void make() override;

private:
    void tapNewCard();
    void tapLogIn();

    Ref<InputField> _card;
    Ref<MonoTextLocalized> _words;
};

// What friends on the social network would be sent, if there were one.
class ModalPracticeRequest : public ModalPracticeSheet {
    REGISTERED_CLASS
public:
    static void Make(const Map& request, Answer answer);  // "message" and "to"

private:
    void tapSend() { complete(); }

    Ref<Label> _message;
    TextLocalized _recipients;
};

// What the device's game network would show: the player's scores on the rows of "leaderboards", by the network's ids.
class ModalPracticeScores : public ModalPracticeSheet {
    REGISTERED_CLASS
public:
    static void Make(const Map& scores);

private:
    Ref<Label> _boards, _scores;
};

// A message inside the game: "title", "text" and, for the button, "button". It answers whether that was tapped.
class ModalPracticeMessage : public ModalPracticeSheet {
    REGISTERED_CLASS
public:
    static void Make(const Map& message, Answer answer);

private:
    void tapButton() { complete(); }

    Ref<Label> _heading, _message, _buttonText;
};

// In place of an advertisement Tilde counts down, hopping from ball to ball. Closing it sooner forfeits the reward.
class ModalPracticeFilm : public ModalPracticeSheet {
    REGISTERED_CLASS
public:
    static void Make(bool rewarded, Answer answer);
    void make() override;

private:
    Sequence hopTo(size_t ball);
    Vec2 perchOn(size_t ball) const;

    std::vector<Ref<Object>> _balls;  // from the first that she stands on; as large as they are at rest
    Ref<Puppet> _bird;
    Ref<Object> _reward;  // the line that promises one
};
