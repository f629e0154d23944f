#pragma once

#include "features/store/offers/shop_item.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Label;
class MonoTray2;

// Comes up when the player is short of something, with at most two offers that would cover what he cannot pay. Its row
// in "prefabs" names the candidates, "shop" for both places or "shop_top" and "shop_bottom", and its words, "title" and
// "text". With nothing to offer it closes within `make`.
class ModalShopStockup1 : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(const TabulonMLPtr& target, Step<ModalShopStockup1> initialization, const Text& prefabKey);
    void initialize(const TabulonMLPtr& target) { _target = target; }
    // Tickets that are to be swapped for tokens are not sold for tokens.
    void leaveOutWhatAsksFor(const TabulonMLPtr& wanted) { _wanted = wanted; }
    void make() override;
    void closeWhenCovered();
    Event<> onSuccessfulBuy;

    // Of those that can be had, the first that leaves him with more than the target asks, else the first. There may be
    // no target.
    static ShopItemPtr FindClosestItem(const std::vector<ShopItemPtr>& items, TabulonML* target);

protected:
    using Candidates = std::vector<ShopItemPtr>;
    enum class Slot { Top = 1, Bottom = 2 };
    virtual Candidates candidates(Slot slot) const;
    virtual ShopItemPtr findClosestItem(const Candidates& items) const;

private:
    void showWords(const Map& words);
    Candidates sensible(Slot slot) const;
    void createChicklets();
    void offer(MonoTray2& tray, const ShopItemPtr& item);
    void afterBuy();

    // Authored.
    Ref<MonoTray2> _shopTrayTop2, _shopTrayBottom2;
    Ref<Label> _title, _text;
    Ref<Object> _mascotAnchor;
    Text _mascotPath;
    bool _closeAfterBuy = false;

    TabulonMLPtr _target, _wanted;
    ShopItemPtr _top, _bottom;
};
