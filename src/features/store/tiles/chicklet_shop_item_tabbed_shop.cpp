#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/format/durations.hpp"
#include "data/ml/leaf.hpp"
#include "display/rules/ml_display.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "features/store/tiles/chicklet_shop_item1.hpp"

// A tile whose picture stands for its payout, with one number beside it. It also says what the offer is worth.
class ChickletShopItemTabbedShop : public ChickletShopItem1 {
    REGISTERED_CLASS

    void setupChicklet() override {
        ChickletShopItem1::setupChicklet();
        showValue();
        showPayout();
        _item->onNewPrice.add(this, &ChickletShopItemTabbedShop::showPayout);
        Text remark = hasColumn("popup_text") ? _item->type()->getString("popup_text") : Text();
        show(_popupArea, !remark.empty());
        if (_popupText) _popupText->setText(remark);
        show(_featuredArea, _item->getInt("featured") == 1);
    }

    void showValue() {
        const Map& content = _item->displayContent();
        const TabulonMLPtr* worth = content["value"].as<TabulonMLPtr>();
        if (worth && _valueML) _valueML->show(*worth);
        if (!content.has("value")) show(_valueImage, false);
        if (_valuePrice) _valuePrice->setText(_item->value());
        if (!_valueArea) return;
        _valueArea->object().setActive(worth || _item->value() != _item->price());
        _valueArea->setState(_item->offeringType());
    }

    void showPayout() {
        double flatTotal = 0;
        bool anyFlat = false, anyOther = false;
        for (const TabulonMLPtr& token : _item->payout()->tokens()) {
            bool flat = isPictured(*token);
            (flat ? anyFlat : anyOther) = true;
            if (flat) flatTotal += token->target();
        }
        show(_flatArea, anyFlat);
        show(_mlArea, anyOther);
        if (!anyFlat || !_flatPayout) return;
        _flatPayout->setText(_item->displayContent().has("timeDisplay") ? Helpers::TimeToHuman(flatTotal, 1)
                                                                        : "x" + Format::grouped(flatTotal));
    }

    bool isPictured(TabulonML& token) const {
        if (!hasColumn("flat") || _item->picture().empty()) return false;
        auto* leaf = dynamic_cast<TabulonMLLeaf*>(&token);
        return !leaf || !leaf->data().has("flat") || Convert::integer32(leaf->data()["flat"]) == 1;
    }
    bool hasColumn(std::string_view column) const { return _item->type() && _item->type()->hasColumn(column); }
    static void show(const Ref<Object>& area, bool shown) {
        if (area) area->setActive(shown);
    }

    Ref<ShopItemButtonMachine> _valueArea;
    Ref<MLDisplay> _valueML;
    Ref<Label> _valuePrice, _flatPayout, _popupText;
    Ref<Object> _valueImage, _flatArea, _mlArea, _popupArea, _featuredArea;
};

using FlatTile = ChickletShopItemTabbedShop;
const ClassInfo FlatTile::info("ChickletShopItemTabbedShop", &ChickletShopItem1::info, makes<FlatTile>(),
                               {field("_valueArea", &FlatTile::_valueArea), field("_valueML", &FlatTile::_valueML),
                                field("_valuePrice", &FlatTile::_valuePrice),
                                field("_flatPayout", &FlatTile::_flatPayout),
                                field("_popupText", &FlatTile::_popupText),
                                field("_valueImage", &FlatTile::_valueImage), field("_flatArea", &FlatTile::_flatArea),
                                field("_mlArea", &FlatTile::_mlArea), field("_popupArea", &FlatTile::_popupArea),
                                field("_featuredArea", &FlatTile::_featuredArea)});
