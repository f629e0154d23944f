#pragma once

#include "common/audio/clip_field.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "features/store/offers/shop_item.hpp"
#include "framework/dialogs/mono_modal.hpp"

class Button;

// Pages through offers, each a whole dialog of its own. Its row in "prefabs" lists them as "prefabs", each with its
// "prefab_key" and perhaps an "active_ml". A page is there while it has something to sell, its packs are loaded and its
// condition holds. When a page closes, so does the carousel; with no page it closes within `make`.
class ModalSalesCarousel : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalSalesCarousel> initialization, const Text& prefabKey);
    void make() override;
    void close() override;
    void processInput() override;

    void tapLeftArrow();
    void tapRightArrow();
    // The nearest page to each side, by its place in the data.
    std::optional<size_t> getPrevGoalEntry() const { return goalEntry(Side::Left); }
    std::optional<size_t> getNextGoalEntry() const { return goalEntry(Side::Right); }
    bool hasPrevGoalEntry() const { return getPrevGoalEntry().has_value(); }
    bool hasNextGoalEntry() const { return getNextGoalEntry().has_value(); }

private:
    enum class Side { Left = -1, Right = 1 };
    struct CarouselEntry {
        Text modalKey;
        ShopItemPtr item = {};  // that it offers
        TabulonMLPtr activeML = {};
        Ref<MonoModal> modal = {};  // once it was needed
        bool isActive = false;
    };

    void addEntry(const Map& listed);
    std::optional<size_t> goalEntry(Side side) const;
    void createDialog(CarouselEntry& entry);
    void turn(Side side);
    void arrive();
    void handleActiveProgress(size_t index);
    void updateArrows();
    void fadeAround();

    // Authored.
    Ref<Object> _prevParent, _currentParent, _nextParent;
    Ref<Button> _leftArrow, _rightArrow;
    SoundClipPtr _arrowSfx;

    std::vector<CarouselEntry> _carouselEntries;
    size_t _currentEntry = 0;
    bool _turning = false;
};
