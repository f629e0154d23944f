#include "services/notifications/cards/zolvane_content_card.hpp"

#include "base/value/convert.hpp"
#include "engine/services/people/messaging.hpp"

void ZolvaneContentCard::Deserialize(const Map& card) {
    _rawData = card.copy();
    auto text = [&](std::string_view key) { return Convert::text(card[key]); };
    auto flag = [&](std::string_view key) { return Convert::flag(card[key]).value_or(false); };
    auto time = [&](std::string_view key) { return Convert::integer(card[key]).value_or(0); };
    _id = text("id");
    _messagingType = text("tp");
    _imageURL = text("i");
    _title = text("tt");
    _message = text("ds");
    _cardURL = text("u");
    _linkText = text("dm");
    _createTime = time("ca");
    _expireTime = time("ea");
    _viewed = flag("v");
    _dismissed = flag("d");
    _removed = flag("r");
    _pinned = flag("p");
    _dismissable = flag("db");
    _useWebView = flag("uw");
    if (card.has("e")) _extraData = card["e"].ifMap() ? std::optional(card["e"].ifMap()->copy()) : std::nullopt;
    onContentCardUpdated(*this);
}

Text ZolvaneContentCard::ToString() const {
    return "[ZolvaneContentCard] ID: " + _id.string() + ", Created: " + std::to_string(_createTime) + ", Title " +
           _title.string() + ", Message " + _message.string();
}

void ZolvaneContentCard::LogImpression() {
    if (!_rawData) return;
    _viewed = true;
    _rawData->set("v", true);
    MessagingService::logCard(*_rawData, "seen");
    onContentCardUpdated(*this);
}

void ZolvaneContentCard::LogClick() {
    if (!_rawData) return;
    MessagingService::logCard(*_rawData, "clicked");
    onContentCardUpdated(*this);
}

void ZolvaneContentCard::LogDismiss() {
    if (!_dismissable || !_rawData) return;
    _dismissed = true;
    _rawData->set("d", true);
    MessagingService::logCard(*_rawData, "dismissed");
    onContentCardUpdated(*this);
}
