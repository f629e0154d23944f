#include "display/tokens/chicklet_ml_token2.hpp"

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/format/numbers.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/leaf.hpp"
#include "data/ml/value_lookup.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/info/modal_currency_info.hpp"
#include "display/info/modal_power_up_info.hpp"
#include "display/tokens/dauber_link.hpp"
#include "display/tokens/rarity_slot.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/root/game.hpp"

const ClassInfo ChickletMLToken2::info(
    "ChickletMLToken2", &MonoChicklet::info, makes<ChickletMLToken2>(),
    {field("_amountPrefix", &ChickletMLToken2::_amountPrefix), field("_iconDisplay", &ChickletMLToken2::_iconDisplay),
     field("_amountInFull", &ChickletMLToken2::_amountInFull),
     field("_amountDisplay", &ChickletMLToken2::_amountDisplay),
     field("_disableSpriteOverride", &ChickletMLToken2::_disableSpriteOverride),
     field("_button", &ChickletMLToken2::_button), field("_rewardSfx", &ChickletMLToken2::_rewardSfx),
     field("_showCustomizationAnimation", &ChickletMLToken2::_showCustomizationAnimation),
     field("_hideCustomizationAmountText", &ChickletMLToken2::_hideCustomizationAmountText)},
    {method("onTap", &ChickletMLToken2::onTap), method("refresh", &ChickletMLToken2::refresh)});

namespace {
// A key that is no number has no row there.
TypeRowPtr definition(std::string_view table, const Value& key) {
    std::optional<int32_t> id = Convert::integer32(key);
    return id ? TypeSelect::Select(table, *id) : nullptr;
}

Text columnOf(const TypeRowPtr& row, std::string_view column) {
    return row && row->hasColumn(column) ? row->getString(column) : Text();
}

// Four digits have room everywhere, and read better than "2.75K".
std::string writtenAmount(int32_t amount, bool inFull) {
    constexpr int32_t fiveDigits = 10'000;
    return inFull || amount < fiveDigits ? Format::grouped(amount) : Helpers::KiloFormat(amount, 2);
}
}  // namespace

// Showing a token

void ChickletMLToken2::setToken(const std::shared_ptr<TabulonMLLeaf>& token) {
    _token = token;
    tokenData = token->data();
    if (!_button) _button = object().get<Button>();
    findRow();
    if (_button) _button->setEnabled(_button->hasTap() && _rowset != "tiered_rewards" && _rowset != "customizations");
    findReceiver();
    applyEconomy();
    _amount = static_cast<int32_t>(std::clamp<double>(token->target(), INT32_MIN, INT32_MAX));
    if (!findPictures()) return object().destroy();

    if (const Value* name = tokenData.find("image_name"); name && _iconDisplay)
        _iconDisplay->object().setName(Convert::text(*name));
    Helpers::SetContent(_iconDisplay.get(), _icon);
    if (auto* slot = object().getBelow<RaritySlot>()) slot->show(_tRow);
    showAmount();
    removeDauber();
    // By then the item has its place and its size.
    if (_rowset == "customizations" && _showCustomizationAnimation) nextFrame([this] { setAnimatedDauber(); });
}

bool ChickletMLToken2::showsDauber() const {
    return _tRow && _tRow->getInt("group") == Helpers::settingInt("dauber_group", 0);
}

void ChickletMLToken2::setAnimatedDauber() {
    if (!showsDauber()) return;
    removeDauber();
    _dauber = DauberLink::current().showOff(_tRow, object(), _iconDisplay.get());
}

void ChickletMLToken2::removeDauber() {
    if (!_dauber) return;
    _dauber->destroy();
    if (_iconDisplay) _iconDisplay->setAlpha(1);
}

void ChickletMLToken2::refresh() {
    if (_token) setToken(_token);
}

void ChickletMLToken2::findRow() {
    const Value* typeRow = tokenData.find("typeRow");
    bool abstract = !typeRow && tokenData["type"].text() == "abstract";
    _key = typeRow ? *typeRow : abstract ? Value() : ValueLookup::Lookup(tokenData["rowKey"]);
    _tRow = abstract ? definition("customizations", tokenData["construct"][0]) : nullptr;
    _rowset = {};
    _rowKey = -1;
    if (const Value* rowSet = tokenData.find("rowSet")) {
        _rowset = Convert::text(*rowSet);
        if (_rowset == "club_collection_items" || _rowset == "collection_items") {
            Text key = Convert::text(_key);
            _key = key.view().substr(0, key.view().find('|'));
        }
        _tRow = definition(_rowset, _key);
    }
    if (const Value* rowKey = tokenData.find("rowKey")) {
        Text key = Convert::text(ValueLookup::Lookup(*rowKey));  // a keepsake's also names its week: "3|17"
        _rowKey = Convert::parseInteger(key.view().substr(0, key.view().find('|'))).value_or(-1);
    }
}

void ChickletMLToken2::findReceiver() {
    _atobReceiver = columnOf(_tRow, "atob_receiver");
    _isDaubHighlighter = !_tRow && tokenData["column"].text() == "daub_highlight_end";
    if (_isDaubHighlighter) _atobReceiver = Helpers::settingString("daub_highlight_atob", {});
}

// What depends on the player's economy is worked out once.
void ChickletMLToken2::applyEconomy() {
    const Value* column = tokenData.find("economy_column");
    if (!column || !Game::Me()) return;
    TabulonRowPtr personal = Game::Me()->personal();
    TypeRowPtr economy = personal ? definition("economy", personal->getInt("economy")) : nullptr;
    if (economy) _token->multiplyBy(economy->getFloat(Convert::text(*column)));
    tokenData.remove("economy_column");
}

// What is shown, and what flies. False when there is nothing to show.
bool ChickletMLToken2::findPictures() {
    Text own = columnOf(_tRow, "sprite");
    const Value* sprite = tokenData.find("sprite");
    if (sprite && !(_tRow && _disableSpriteOverride)) {
        Value found = sprite->ifMap() ? ValueLookup::Lookup(*sprite) : *sprite;
        _icon = found.ifMap() || found.ifList() ? Text() : Convert::text(found);
    } else if (!_tRow) {
        return false;
    } else {
        _icon = own;
    }
    _sprite = own.empty() ? _icon : own;
    return true;
}

Text ChickletMLToken2::amountText() {
    bool lasts = tokenData["operator"].text() == "time_extend";
    if (lasts) _amount = Helpers::ToInt32(_token->target()) / 900;  // flies as quarters of an hour
    if (const Value* text = tokenData.find("amount_override")) return Convert::text(*text);
    if (lasts) return "+" + Helpers::TimeToHuman(_token->target(), 2);
    return _amountPrefix.string() + writtenAmount(_amount, _amountInFull);
}

void ChickletMLToken2::showAmount() {
    Text text = amountText();
    if (!_amountDisplay) return;
    bool hidden = _amount == 0 || (_rowset == "customizations" && _hideCustomizationAmountText);
    _amountDisplay->object().setActive(!hidden);
    _amountDisplay->setTakesTaps(false);
    _amountDisplay->setText(text.empty() ? Text(writtenAmount(_amount, _amountInFull)) : text);
}

void ChickletMLToken2::overrideContent(const Text& image, const Text& text, int32_t amount) {
    _icon = _sprite = image;
    _amount = amount;
    Helpers::SetContent(_iconDisplay.get(), _icon);
    if (_amountDisplay) _amountDisplay->setText(text);
}

void ChickletMLToken2::updateAmountText(int32_t delta) {
    _amount += delta;
    if (_amountDisplay) _amountDisplay->setText(Format::grouped(_amount));
}

double ChickletMLToken2::target() const {
    return _token ? _token->target() : 0;
}

void ChickletMLToken2::fadeRootCanvas(float duration) {
    if (auto* group = object().get<CanvasGroup>()) tween::fadeTo(group, 0, duration);
}

// The token may be shown elsewhere as well, so it only lets go of it.
void ChickletMLToken2::cleanupToken() {
    _token.reset();
}
void ChickletMLToken2::onDestroyed() {
    cleanupToken();
    MonoChicklet::onDestroyed();
}
void ChickletMLToken2::didEnterPool() {
    MonoChicklet::didEnterPool();
    cleanupToken();
    _atobed = false;
}

// Telling what it is

void ChickletMLToken2::onTap() {
    using namespace Constants::Currencies;
    if (_isDaubHighlighter) return ModalCurrencyInfo::Make({.rowId = DaubHighlighterId});
    if (_rowKey == -1) return;
    if (_rowset == "event_seasons") return ModalCurrencyInfo::Make({.rowId = BonusGiftLimit});

    // One dialog at a time.
    auto rest = [this](MonoModal& dialog) {
        if (!_button) return;
        _button->setEnabled(false);
        dialog.onClose.add(_button.get(), [button = _button] { button->setEnabled(true); });
    };
    if (_rowset == "power_ups")
        ModalPowerUpInfo::Make(_rowKey, rest);
    else if (_rowset == TableName)
        ModalCurrencyInfo::Make({.rowId = _rowKey, .amount = _amount, .picture = _sprite}, rest);
    else if (_tRow &&
             (_rowset == "club_collection_items" || _rowset == "crafting_items" || _rowset == "customizations"))
        ModalCurrencyInfo::Make({.rowId = _tRow->id(), .rowSet = _rowset}, rest);
}
