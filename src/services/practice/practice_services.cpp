#include "services/practice/practice_services.hpp"

#include "base/life/callback.hpp"
#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "engine/files/settings.hpp"
#include "engine/platform/profile.hpp"
#include "services/practice/practice_desk.hpp"
#include "services/practice/practice_network.hpp"
#include "services/practice/practice_pages.hpp"
#include "services/practice/practice_receipt.hpp"
#include "services/practice/practice_sheets.hpp"
#include "services/practice/practice_web_store.hpp"

namespace {
constexpr const char* unconfirmedKey = "practice_payments";

// Transaction → payment, as the game is told of it.
Map unconfirmed() {
    return mapIn(Json::read(Settings::current().text(unconfirmedKey, "{}")));
}
void keepUnconfirmed(const Map& payments) {
    Settings::current().set(unconfirmedKey, Json::write(payments));
    Settings::current().flush();
}

Map paymentOf(const PracticeReceipt& receipt) {
    return {{"id", receipt.product}, {"transaction", receipt.transaction}, {"receipt", receipt.write()}};
}

// Under which key a product has its id in this device's store.
const char* storeKey() {
    using Shop = PlatformProfile::Shop;
    Shop shop = PlatformProfile::current().shop;
    return shop == Shop::Apple ? "apple" : shop == Shop::Google ? "google" : shop == Shop::Amazon ? "amazon" : "id";
}

Map merged(const Map& arguments, const Map& more) {
    Map all = arguments.copy();
    for (auto& [key, value] : more) all.set(key, value);
    return all;
}
}  // namespace

PracticeServices::PracticeServices() {
    event("messaging", "message").add(this, [this](const Value& message) { messageArrived(message); });
}

Value PracticeServices::fact(std::string_view service, std::string_view name) {
    if (Value scripted = ScriptedOutside::fact(service, name); !scripted.none()) return scripted;
    constexpr std::string_view pictureOf = "picture of ";
    if (service == "social" && name == "login") return PracticeNetwork::login();
    if (service == "social" && name.starts_with(pictureOf))
        return PracticeNetwork::pictureOf(name.substr(pictureOf.size()));
    if (service == "support" && name == "available") return true;
    if (service != "store" && service != "ads") return {};
    return name == "practice" ? Value(true) : name == "products" ? Value(_products) : Value();
}

void PracticeServices::begin(int id, std::string_view service, std::string_view operation, const Map& arguments) {
    auto asked = [&](std::string_view which, std::string_view what) { return service == which && operation == what; };
    bool byScript = hasRule(service, operation);
    if (asked("social", "pay") && !byScript) return sellOnCanvas(id, arguments["product"].text());
    if (service == "social" && !byScript && askNetwork(id, operation, arguments))
        return writeDown(service, operation, arguments);

    if (asked("store", "restore")) offerUnconfirmed(0);  // before the answer
    ScriptedOutside::begin(id, service, operation, arguments);
    if (asked("store", "start")) openStore(*arguments["products"].ifList());
    if (byScript) return;

    if (asked("gaming", "reportScore")) _scores.set(arguments["board"].text(), arguments["score"]);
    if (asked("gaming", "showLeaderboards")) ModalPracticeScores::Make(_scores);
    if (asked("store", "buy")) sell(arguments);
    if (asked("ads", "show")) showFilm(arguments);
    if (asked("device", "openAddress") && PracticePages::has(arguments["address"].text()))
        PracticePages::open(arguments["address"].text());
    if (service == "support") askDesk(operation, arguments);
    if (asked("store", "confirm")) {
        Map payments = unconfirmed();
        if (payments.remove(arguments["transaction"].text())) keepUnconfirmed(payments);
    }

    if (asked("messaging", "showMessages")) _showMessages = arguments["when"].text();
    if (asked("messaging", "showNextMessage")) showNextMessage();
    if (asked("messaging", "refreshCards")) sayCards(arguments["fromService"].flag());
    if (asked("messaging", "logCard") && arguments["what"] == Value("dismissed")) forgetCard(arguments["card"]["id"]);
}

// The help desk

void PracticeServices::askDesk(std::string_view operation, const Map& arguments) {
    if (operation == "logIn") PracticeDesk::logIn(arguments);
    if (operation == "logOut") PracticeDesk::logOut();
    if (operation == "forget") PracticeDesk::forget();
    if (operation == "showConversation") PracticeDesk::open();
    if (operation == "showQuestions") PracticeDesk::openQuestions();
    if (operation == "countUnread") PracticeDesk::tellUnread();
}

// The network

bool PracticeServices::askNetwork(int id, std::string_view operation, const Map& arguments) {
    if (operation == "logIn") {
        logIn(id, *arguments["permissions"].ifList());
    } else if (operation == "logOut") {
        PracticeNetwork::logOut();
        finish(id, {});
    } else if (operation == "get") {
        finish(id, PracticeNetwork::get(arguments["path"].text()));
    } else if (operation == "remove") {
        PracticeNetwork::remove(arguments["path"].text());
        finish(id, Map{{"success", true}});
    } else if (operation == "invite") {
        ModalPracticeRequest::Make(arguments, whileAlive(this, [this, id, request = arguments.copy()](bool sent) {
                                       if (sent) PracticeNetwork::sent(request);
                                       finish(id, sent ? Map{{"to", request["to"]}} : Map{{"cancelled", true}});
                                   }));
    } else {
        return false;
    }
    return true;
}

// A browser's page asks as it begins, and lets nobody in without an account. Whoever comes to it for the first time
// wants to play: his number waits for him in the settings. Where nothing is kept, or all was damaged, the number that
// he has written down is his only way back.
void PracticeServices::logIn(int id, const List& permissions) {
    bool inBrowser = PlatformProfile::current().system == PlatformProfile::System::Web;
    bool mayHaveOne =
        PracticeNetwork::hasCard() || fact("device", "forgets").flag() || Settings::current().has(Settings::lost);
    if (!PracticeNetwork::login().none() || (inBrowser && !mayHaveOne))
        return finish(id, PracticeNetwork::logIn(permissions));
    ModalPracticeLogin::Make(whileAlive(this, [this, id, permissions = permissions.copy(), inBrowser](bool hasSaidWho) {
        finish(id, hasSaidWho || inBrowser ? PracticeNetwork::logIn(permissions) : Value(Map{{"cancelled", true}}));
    }));
}

// The store

void PracticeServices::openStore(const List& products) {
    for (const Value& product : products) {
        TypeRowPtr row = TypeSelect::Select("iaps", product["id"]);
        if (!row || product[storeKey()].none()) continue;
        _products.set(row->idText(), Map{{"available", true},
                                         {"price", Convert::number(row->getRaw("price_usd")).value_or(0)},
                                         {"priceText", ModalPracticePurchase::PriceOf(*row)},
                                         {"currency", "USD"},
                                         {"storeId", product[storeKey()]}});
    }
    ModalPracticeWebStore::SendUnconfirmedOrders();
    constexpr double untilAScreenListens = 1.5;
    offerUnconfirmed(untilAScreenListens);
}

void PracticeServices::offerUnconfirmed(double seconds) {
    for (auto& [transaction, payment] : unconfirmed())  // of which earlier games kept only the product
        raise("store", "paid", payment.ifMap() ? payment : Value(paymentOf({payment.text(), transaction})), seconds);
}

void PracticeServices::sell(const Map& asked) {
    Text product = asked["id"].text();
    ModalPracticePurchase::Make(product, whileAlive(this, [this, product, asked](bool bought) {
                                    if (!bought)
                                        return say("store", "notPaid", Map{{"id", product}, {"cancelled", true}});
                                    Map payment = merged(asked, paymentOf(PracticeReceipt::issue(product)));
                                    keepUnconfirmed(merged(unconfirmed(), {{payment["transaction"].text(), payment}}));
                                    say("store", "paid", payment);
                                }));
}

void PracticeServices::sellOnCanvas(int id, std::string_view address) {
    Text product = address.substr(address.rfind('=') + 1);
    ModalPracticePurchase::Make(product, whileAlive(this, [this, id, product](bool bought) {
                                    if (!bought) return finish(id, Map{{"error_code", 4201}, {"cancelled", true}});
                                    PracticeReceipt receipt = PracticeReceipt::issue(product);
                                    finish(id, Map{{"status", "completed"},
                                                   {"payment_id", receipt.transaction},
                                                   {"signed_request", receipt.write()}});
                                }));
}

// Advertisements

void PracticeServices::showFilm(const Map& show) {
    bool rewarded = show["kind"].text() == "rewarded";
    say("ads", "shown", show);
    say("ads", "revenue", merged(show, {{"revenue", 0}, {"network", "practice"}, {"networkPlacement", "practice"}}));
    ModalPracticeFilm::Make(rewarded, whileAlive(this, [this, show, rewarded](bool toTheEnd) {
                                if (rewarded && toTheEnd)
                                    say("ads", "reward",
                                        merged(show, {{"label", "reward"}, {"amount", 1}, {"valid", true}}));
                                say("ads", "hidden", show);
                            }));
}

// Messages

void PracticeServices::messageArrived(const Value& message) {
    if (_showMessages == "never" || !message.ifMap()) return;
    _keptMessages.push_back(message);
    if (_showMessages == "now") showNextMessage();
}

// One at a time.
void PracticeServices::showNextMessage() {
    if (_keptMessages.empty() || std::exchange(_showsMessage, true)) return;
    Value message = _keptMessages.front();
    _keptMessages.pop_front();
    ModalPracticeMessage::Make(*message.ifMap(), whileAlive(this, [this, message](bool followed) {
        _showsMessage = false;
        if (followed) say("messaging", "messageButton", message);
        say("messaging", "messageDismissed", message);
        if (_showMessages == "now") showNextMessage();
    }));
}

void PracticeServices::sayCards(bool fromService) {
    Value cards = fact("messaging", "cards");
    say("messaging", "cards",
        Map{{"mContentCards", cards.ifList() ? cards : Value(List())}, {"mFromOfflineStorage", !fromService}});
}

void PracticeServices::forgetCard(const Value& id) {
    Value cards = fact("messaging", "cards");
    List left;
    if (cards.ifList())
        for (const Value& card : *cards.ifList())
            if (card["id"] != id) left.add(card);
    setFact("messaging", "cards", left);
}
