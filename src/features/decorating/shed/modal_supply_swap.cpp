#include "features/decorating/shed/modal_supply_swap.hpp"

#include "common/audio/sound_player.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/shed/chicklet_supply_item.hpp"
#include "features/decorating/shed/supply_cells.hpp"
#include "features/decorating/tree/open_room.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/store/model/shop_live_operation.hpp"
#include "features/store/offers/checkout.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "fx/flight/flying_art.hpp"

using SwapOffer = ChickletSupplySwap;

const ClassInfo SwapOffer::info("ChickletSupplySwap", &MonoChicklet::info, makes<SwapOffer>(),
                                {field("_given", &SwapOffer::_given), field("_taken", &SwapOffer::_taken),
                                 field("_givenAmount", &SwapOffer::_givenAmount),
                                 field("_takenAmount", &SwapOffer::_takenAmount), field("_button", &SwapOffer::_button),
                                 field("_buttonLook", &SwapOffer::_buttonLook)},
                                {method("tapSwap", &SwapOffer::tapSwap)});
const ClassInfo ModalSupplySwap::info("ModalSupplySwap", &MonoModalAnimated::info, makes<ModalSupplySwap>(),
                                      {field("_offers", &ModalSupplySwap::_offers)});

namespace {
bool swapsSupplies(const ShopItemPtr& offer) {
    return offer->available() && offer->cost() && SupplyCell::allOf(*offer->cost()).size() == 1 &&
           SupplyCell::allOf(*offer->payout()).size() == 1;
}

bool isPossible(const ShopItemPtr& offer) {
    return offer->available() && OpenRoom::leavesOver(*offer->cost()) > 0;
}
}  // namespace

void SwapOffer::init(const ShopItemPtr& offer) {
    _offer = offer;
    object().setName("swap" + std::to_string(offer->id()));
    auto show = [](TabulonML& side, ChickletSupplyItem& item, Label& amount) {
        SupplyCell cell = SupplyCell::allOf(side).front();
        item.init(cell.supply, ProgressCraftingLiveOperation::GetActiveLiveOp(), true);
        amount.setText(std::to_string(cell.amount()));
    };
    show(*offer->cost(), *_given, *_givenAmount);
    show(*offer->payout(), *_taken, *_takenAmount);
    restWhileAsked(*_button, "ShopBuy", {{"id", offer->id()}});
    Game::Me()->getRowSet("crafting_items")->onUpdate.add(this, [this](auto&&...) { update(); });
    update();
}

void SwapOffer::update() {
    bool possible = isPossible(_offer);
    _button->setInteractable(possible);
    _buttonLook->setGrey(possible ? 0 : 1);
}

void SwapOffer::tapSwap() {
    _offer->buy([self = Ref(this)](const TabulonMLPtr& taken, const ServerRequest& reply) {
        self ? self->showSwap() : Checkout::handOver(taken, reply);  // he has left meanwhile
    });
}

// What he gives hops over, one by one, and stars burst on the other side.
void SwapOffer::showSwap() {
    constexpr int32_t mostHops = 5;
    SupplyCell given = SupplyCell::allOf(*_offer->cost()).front();
    Vec2 from = _given->object().anchoredPosition(), to = _taken->object().anchoredPosition();
    Sequence swap(this);
    for (int32_t i = 0; i < std::min(given.amount(), mostHops); ++i) {
        Object& hopping = FlyingArt(given.supply->getString("sprite")).make(&object());
        hopping.setSize({72, 72});
        hopping.setAnchoredPosition(from);
        swap.insert(0.06 * i, tween::jumpTo(&hopping, to, 50, 1, 0.35))
            .insertCall(0.06 * i + 0.35, [landed = Ref(&hopping)] { landed->destroy(); });
    }
    swap.call([this] {
        SoundPlayer::PlaySound("effects/reward-pop-3");
        Particles::burst("star-burst", object(), _taken->object().worldPosition());
    });
    SoundPlayer::PlaySound("effects/collect");
}

// The dialog

ShopConversionLiveOperation* ModalSupplySwap::Running() {
    for (auto* shop : LiveOps::ActiveItems<ShopConversionLiveOperation>())
        if (std::ranges::any_of(shop->shopItems(), swapsSupplies)) return shop;
    return nullptr;
}

void ModalSupplySwap::Make() {
    MonoModal::Make("modal_supply_swap");
}

void ModalSupplySwap::make() {
    MonoModalAnimated::make();
    ShopConversionLiveOperation* shop = Running();
    if (!shop) return;
    std::vector<ShopItemPtr> offers = shop->shopItems();
    std::erase_if(offers, std::not_fn(swapsSupplies));
    std::ranges::stable_partition(offers, isPossible);
    _offers->fillWithLazy<SwapOffer>(offers, {.size = 6, .first = 8}, &SwapOffer::init);
}
