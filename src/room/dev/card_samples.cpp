/*
 * Two components put daubers and card banners on show, and their registered methods replay them on
 * demand. DauberSamples fills its shelf once at the start and later sends a level or a clip to
 * whatever daubers lie there. CardBannerSamples sets up its two prizes at the start, then empties
 * its stage before each piece, so that one piece at a time is seen.
 */
#include "bingo/card/card_item.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "room/celebration/animate_raw_card_points.hpp"
#include "room/celebration/shared_animated_blackout_bingo.hpp"
#include "room/celebration/shared_bingo_animation.hpp"
#include "room/celebration/streak_banners.hpp"
#include "room/daub/shared_daub.hpp"
#include "room/daub/shared_magic_arrow.hpp"
#include "room/prizes/chicklet_card_item_display.hpp"

// For the developer menu: every dauber at every level.
class DauberSamples : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override {
        TypeTablePtr looks = TypeSelect::Select("customizations");
        if (!looks || !_shelf) return;
        // Only one group of the table is shown, the one that the setting names, or group 0 without
        // it.
        for (TypeRow& look : looks)
            if (look.getInt("group") == Helpers::settingInt("dauber_group", 0)) add(look.shared());
        // The kind with a state for each level, which no dauber has at present.
        _stepped = std::make_shared<TypeRow>(
            "0", nullptr, Map{{"id", 0}, {"sprite", "daubers/marigold"}, {"prefab", R"({"prefab": "daubs/stepped"})"}});
        // This row belongs to no table, so the component keeps hold of it.
        add(_stepped);
    }
    void add(const TypeRowPtr& dauber) {
        SharedDaub* daub = SharedDaub::Make(dauber);
        if (!daub) return;
        daub->object().setParent(_shelf.get());
        // The dauber is already on the shelf and counts itself, so on an empty shelf the first
        // gets 5, the second 10 and so on. Numbering before setParent() would begin at 0.
        daub->putOnCell(static_cast<int32_t>(_shelf->childCount()) * 5);
        daub->setPlate({132, 132}, {});
        daub->setBingoLevel(0);
    }
    void level(int32_t level) {
        // The daubers are looked up anew at each call, so no list has to be kept in step with the
        // shelf.
        for (SharedDaub* daub : _shelf->getAllBelow<SharedDaub>()) daub->setBingoLevel(level);
    }
    void showOff() {
        for (SharedDaub* daub : _shelf->getAllBelow<SharedDaub>()) daub->trigger("bingo4_shop", true);
    }

    Ref<Object> _shelf;  // authored
    TypeRowPtr _stepped;
};

const ClassInfo DauberSamples::info("DauberSamples", &Component::info, makes<DauberSamples>(),
                                    {field("_shelf", &DauberSamples::_shelf)},
                                    {method("level", &DauberSamples::level),
                                     method("showOff", &DauberSamples::showOff)});

// For the developer menu: the banners that a card can bear, and the small things that belong to cards.
class CardBannerSamples : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override {
        // Both prizes show the same item; the second takes a share in it, together with a 3.
        auto tokens = std::make_shared<CardItem>("currencies", 27, Value(), 250);
        if (_prize) _prize->init(*tokens);
        if (_plainPrize) _plainPrize->init({tokens, 3});
    }
    Object* clearStage() {
        // Returns the stage, so that the callers can empty it and name it as the parent in one
        // expression.
        _stage->destroyChildren();
        return _stage.get();
    }
    void burst() {
        SharedBingoAnimation::Make(clearStage(), false, StringLocalized("card_bonus").value(), "prizes/instant-win");
    }
    void fullCard(int32_t count) {
        // The third value grows with the count: 3 cards give 3000.
        SharedAnimatedBlackoutBingo::Make(count, clearStage(), 1000 * count, "shared/sharedAnimatedBlackoutBingo");
    }
    void fullStoryCard() {
        // The same maker with another template, and with 0 where the other passes its thousands.
        SharedAnimatedBlackoutBingo::Make(1, clearStage(), 0, "shared/sharedAnimatedBlackoutBingoProgression");
    }
    void bonus(int32_t count) { SharedBonusBingos::Make(count, clearStage()); }
    void score(int32_t bingos) {
        Object* made = Helpers::CreateSceneObject("shared/animateRawCardPoints", clearStage());
        auto* reveal = made ? made->get<AnimateRawCardPoints>() : nullptr;
        if (!reveal) return;
        reveal->resetAnim();
        // Each bingo adds 150 to the starting 240. Two bingos run from 240 to 540, and the last
        // value is the 300 between them. The second value is a float, hence the cast.
        reveal->setupAnim(240, 240 + 150.f * static_cast<float>(bingos), bingos, 150 * bingos);
        reveal->animatePoints();
    }
    void arrow() {
        // The prize serves only as the target and stays off the stage. The arrow is fired at once,
        // so its turn of 0.15 seconds happens during the first part of the flight.
        if (auto* arrow = SharedMagicArrow::Make(&_prize->object(), clearStage())) arrow->fireArrow(0.5);
    }

    // Authored.
    Ref<Object> _stage;
    Ref<ChickletCardItemDisplay> _prize;
    Ref<ChickletCardItemDisplay1> _plainPrize;
};

const ClassInfo CardBannerSamples::info(
    "CardBannerSamples", &Component::info, makes<CardBannerSamples>(),
    {field("_stage", &CardBannerSamples::_stage), field("_prize", &CardBannerSamples::_prize),
     field("_plainPrize", &CardBannerSamples::_plainPrize)},
    {method("burst", &CardBannerSamples::burst), method("fullCard", &CardBannerSamples::fullCard),
     method("fullStoryCard", &CardBannerSamples::fullStoryCard), method("bonus", &CardBannerSamples::bonus),
     method("score", &CardBannerSamples::score), method("arrow", &CardBannerSamples::arrow)});
