#include "services/practice/practice_sheets.hpp"

#include "base/text/format.hpp"
#include "common/audio/sound_player.hpp"
#include "common/localization/mono_text_localized.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/input_field.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "services/practice/practice_network.hpp"

const ClassInfo ModalPracticeSheet::info("ModalPracticeSheet", &MonoModalAnimated::info, makes<ModalPracticeSheet>(),
                                         {field("_stamp", &ModalPracticeSheet::_stamp)});
const ClassInfo ModalPracticePurchase::info("ModalPracticePurchase", &ModalPracticeSheet::info,
                                            makes<ModalPracticePurchase>(),
                                            {field("_picture", &ModalPracticePurchase::_picture),
                                             field("_name", &ModalPracticePurchase::_name),
                                             field("_price", &ModalPracticePurchase::_price)},
                                            {method("tapBuy", &ModalPracticePurchase::tapBuy)});
const ClassInfo ModalPracticeLogin::info("ModalPracticeLogin", &ModalPracticeSheet::info, makes<ModalPracticeLogin>(),
                                         {field("_card", &ModalPracticeLogin::_card),
                                          field("_words", &ModalPracticeLogin::_words)},
                                         {method("tapNewCard", &ModalPracticeLogin::tapNewCard),
                                          method("tapLogIn", &ModalPracticeLogin::tapLogIn)});
const ClassInfo ModalPracticeRequest::info("ModalPracticeRequest", &ModalPracticeSheet::info,
                                           makes<ModalPracticeRequest>(),
                                           {field("_message", &ModalPracticeRequest::_message),
                                            field("_recipients", &ModalPracticeRequest::_recipients)},
                                           {method("tapSend", &ModalPracticeRequest::tapSend)});
const ClassInfo ModalPracticeScores::info("ModalPracticeScores", &ModalPracticeSheet::info,
                                          makes<ModalPracticeScores>(),
                                          {field("_boards", &ModalPracticeScores::_boards),
                                           field("_scores", &ModalPracticeScores::_scores)});
const ClassInfo ModalPracticeMessage::info("ModalPracticeMessage", &ModalPracticeSheet::info,
                                           makes<ModalPracticeMessage>(),
                                           {field("_heading", &ModalPracticeMessage::_heading),
                                            field("_message", &ModalPracticeMessage::_message),
                                            field("_buttonText", &ModalPracticeMessage::_buttonText)},
                                           {method("tapButton", &ModalPracticeMessage::tapButton)});
const ClassInfo ModalPracticeFilm::info("ModalPracticeFilm", &ModalPracticeSheet::info, makes<ModalPracticeFilm>(),
                                        {field("_balls", &ModalPracticeFilm::_balls),
                                         field("_bird", &ModalPracticeFilm::_bird),
                                         field("_reward", &ModalPracticeFilm::_reward)});

namespace {
constexpr float underHerFeet = 184.f / 120;
constexpr double hopping = 0.36;

const DialogSample purchaseSample("modal_practice_purchase", [] {
    ModalPracticePurchase::Make(TypeSelect::Select("iaps")->first()->idText(), {});
});
const DialogSample loginSample("modal_practice_login", [] { ModalPracticeLogin::Make({}); });
const DialogSample requestSample("modal_practice_request", [] {
    ModalPracticeRequest::Make({{"message", "Would you send me a little something?"}, {"to", List{"900005"}}}, {});
});
const DialogSample scoresSample("modal_practice_scores", [] {
    ModalPracticeScores::Make({{"readers_level", 12}, {"bingos_called", 3460}, {"stories_restored", 2}});
});
const DialogSample messageSample("modal_practice_message", [] {
    ModalPracticeMessage::Make({{"title", "The Wheel Is Free"}, {"text", "Otto is awake."}, {"button", "Look"}}, {});
});

// A sale goes by the name of its theme.
Text nameOf(const TypeRow& product) {
    for (const auto& sale : SalePackages::activeSalePackages())
        if (sale->hasTheme() && sale->costId() == product.id()) return sale->themeType()->getString("name");
    return product.getString("name");
}
}  // namespace

void ModalPracticeSheet::make() {
    MonoModalAnimated::make();
    constexpr double sheetHasArrived = 0.6, falling = 0.16;
    _stamp->setScale(0);
    Sequence(this)
        .wait(sheetHasArrived)
        .call([this] { _stamp->setScale(1.9f); })
        .append(tween::scaleTo(_stamp, 0.94f, falling).ease(Ease::InQuad))
        .call([] { SoundPlayer::PlaySound("daub-1"); })
        .append(tween::scaleTo(_stamp, 1, 0.1));
}

void ModalPracticeSheet::complete() {
    if (closing()) return;
    _completed = true;
    close();
}

void ModalPracticeSheet::onDestroyed() {
    MonoModalAnimated::onDestroyed();
    answer();
}

void ModalPracticeSheet::answer() {
    if (Answer call = std::exchange(_answer, {})) call(_completed);
}

// The purchase

void ModalPracticePurchase::Make(const Text& product, Answer answer) {
    TypeRowPtr row = TypeSelect::Select("iaps", product);
    if (!row) return answer(false);
    MonoModal::Make<ModalPracticePurchase>(
        [row, answer](ModalPracticePurchase& sheet) {
            sheet._answer = answer;
            sheet._picture->setPicture(row->getString("sprite"));
            sheet._name->setText(nameOf(*row));
            sheet._price->setText(PriceOf(*row));
        },
        "modal_practice_purchase");
}

void ModalPracticePurchase::close() {
    ModalPracticeSheet::close();
    if (!_completed) answer();
}

Text ModalPracticePurchase::PriceOf(const TypeRow& product) {
    return "$" + Format::fixed(product.getFloat("price_usd"), 2);
}

// The login

void ModalPracticeLogin::Make(Answer answer) {
    MonoModal::Make<ModalPracticeLogin>([answer](ModalPracticeLogin& sheet) { sheet._answer = answer; },
                                        "modal_practice_login");
}

void ModalPracticeLogin::make() {
    ModalPracticeSheet::make();
    _card->setText(PracticeNetwork::card().string());
    _card->onSubmit.add(this, [this](const std::string&) { tapLogIn(); });
}

void ModalPracticeLogin::tapNewCard() {
    _card->setText(PracticeNetwork::newCard().string());
    _words->textDisplay().setKey("practice_login_text");
}

void ModalPracticeLogin::tapLogIn() {
    if (PracticeNetwork::takeCard(_card->text())) return complete();
    _words->textDisplay().setKey("practice_login_unknown");
    tween::punchPosition(_card->object(), {16, 0}, 0.4);
}

// The request

void ModalPracticeRequest::Make(const Map& request, Answer answer) {
    MonoModal::Make<ModalPracticeRequest>(
        [request = request.copy(), answer](ModalPracticeRequest& sheet) {
            sheet._answer = answer;
            sheet._message->setTypedText(request["message"].text());
            sheet._recipients.apply({static_cast<int64_t>(request["to"].ifList()->size())});
        },
        "modal_practice_request");
}

// The scores

void ModalPracticeScores::Make(const Map& scores) {
    MonoModal::Make<ModalPracticeScores>(
        [scores = scores.copy()](ModalPracticeScores& sheet) {
            std::string boards, reached;
            for (TypeRow& board : TypeSelect::Select("leaderboards"))
                for (const char* network : {"google_play", "game_center"}) {
                    const Value* score = scores.find(board.getString(network));
                    if (!score) continue;
                    boards += board.getString("name").string() + "\n";
                    reached += Format::grouped(score->number()) + "\n";
                }
            sheet._boards->setText(boards);
            sheet._scores->setText(reached);
        },
        "modal_practice_scores");
}

// The message

void ModalPracticeMessage::Make(const Map& message, Answer answer) {
    MonoModal::Make<ModalPracticeMessage>(
        [message = message.copy(), answer](ModalPracticeMessage& sheet) {
            sheet._answer = answer;
            sheet._heading->setTypedText(message["title"].text());
            sheet._message->setTypedText(message["text"].text());
            sheet._buttonText->setTypedText(message["button"].text());
        },
        "modal_practice_message");
}

// The film

void ModalPracticeFilm::Make(bool rewarded, Answer answer) {
    MonoModal::Make<ModalPracticeFilm>(
        [rewarded, answer](ModalPracticeFilm& sheet) {
            sheet._answer = answer;
            sheet._reward->setActive(rewarded);
            sheet.setLayer(ModalScreenTransition::topLayer());
        },
        "modal_practice_film");
}

void ModalPracticeFilm::make() {
    ModalPracticeSheet::make();
    _balls.front()->setScale(underHerFeet);
    _bird->object().setAnchoredPosition(perchOn(0));

    Sequence film(this);
    for (size_t ball = 1; ball < _balls.size(); ++ball) film.insert(static_cast<double>(ball), hopTo(ball));
    auto end = static_cast<double>(_balls.size());
    film.insertCall(end - 0.5, [this] { _bird->playOnce("cheer"); }).insertCall(end + 0.3, [this] { complete(); });
}

Vec2 ModalPracticeFilm::perchOn(size_t ball) const {
    constexpr float claws = 14;
    return _balls[ball]->anchoredPosition() + Vec2{8, _balls[ball]->size().y * underHerFeet - claws};
}

Sequence ModalPracticeFilm::hopTo(size_t ball) {
    Object& left = *_balls[ball - 1];
    Sequence hop(this);
    hop.append(tween::jumpTo(_bird->object(), perchOn(ball), 26, 1, hopping))
        .join(tween::scaleTo(_balls[ball], underHerFeet, hopping).ease(Ease::OutBack))
        .join(tween::scaleTo(left, 1, hopping))
        .join(tween::greyTo(left.get<Image>(), 0.9f, hopping))
        .join(tween::greyTo(left.child("face")->get<Image>(), 0.9f, hopping))
        .join(tween::fadeTo(left.child("number")->get<Label>(), 0.65f, hopping));
    return hop.call([] { SoundPlayer::PlaySound("countdown"); });
}
