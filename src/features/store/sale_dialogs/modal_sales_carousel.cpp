#include "features/store/sale_dialogs/modal_sales_carousel.hpp"

#include "common/audio/sound_player.hpp"
#include "common/base/dictionary_extensions.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/store/offers/shop_data.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/modal_blocker.hpp"

using Carousel = ModalSalesCarousel;

const ClassInfo Carousel::info(
    "ModalSalesCarousel", &MonoModal::info, makes<Carousel>(),
    {field("_prevParent", &Carousel::_prevParent), field("_currentParent", &Carousel::_currentParent),
     field("_nextParent", &Carousel::_nextParent), field("_leftArrow", &Carousel::_leftArrow),
     field("_rightArrow", &Carousel::_rightArrow), field("_arrowSfx", &Carousel::_arrowSfx)},
    {method("tapLeftArrow", &Carousel::tapLeftArrow), method("tapRightArrow", &Carousel::tapRightArrow)});

namespace {
constexpr double turningSeconds = 0.75;

bool hasItsPacks(const Map& page) {
    return std::ranges::all_of(DictionaryExtensions::GetList(page, "bundle_reqs"),
                               [](const Value& pack) { return AssetBundleLoader::BundleExists(pack.text()); });
}
}  // namespace

void Carousel::Make(Step<Carousel> initialization, const Text& prefabKey) {
    MonoModal::Make<Carousel>(std::move(initialization), prefabKey);
}

void Carousel::make() {
    MonoModal::make();
    float screen = CanvasManager::SizeDelta().x;
    _prevParent->setAnchoredPosition({-screen, 0});
    _nextParent->setAnchoredPosition({screen, 0});

    for (const Value& listed : DictionaryExtensions::GetList(data().value_or(Map()), "prefabs"))
        if (listed.ifMap()) addEntry(*listed.ifMap());
    auto first = std::ranges::find_if(_carouselEntries, &CarouselEntry::isActive);
    if (first == _carouselEntries.end()) return close();
    _currentEntry = static_cast<size_t>(first - _carouselEntries.begin());
    updateArrows();
    createDialog(*first);
}

void Carousel::addEntry(const Map& listed) {
    size_t index = _carouselEntries.size();
    CarouselEntry& entry = _carouselEntries.emplace_back(CarouselEntry{.modalKey = listed["prefab_key"].text()});
    Map page = Helpers::GetPrefabData(entry.modalKey).value_or(Map());
    std::vector<ShopItemPtr> items = Helpers::ParseShopData1(page);
    auto first = std::ranges::find_if(items, &ShopItem::available);
    entry.isActive = first != items.end() && hasItsPacks(page);
    if (!entry.isActive) return;
    entry.item = *first;
    entry.item->activateListeners();
    entry.item->onUpdateAvailablilty.add(this, &Carousel::updateArrows);
    const Map& asking = listed.has("active_ml") ? listed : page;
    if (!asking.has("active_ml")) return;

    entry.activeML = DictionaryExtensions::GetZML(asking, "active_ml");
    entry.isActive = entry.activeML->canAfford();
    entry.activeML->onProgress.add(this, [this, index](TabulonML&) { handleActiveProgress(index); });
    entry.activeML->activateEvents();
}

// The pages share the carousel's veil, which stands still, and its place among the open dialogs.
void Carousel::createDialog(CarouselEntry& entry) {
    auto setUp = [this, self = Ref(this), &entry](MonoModal& page) {
        if (!self) return page.object().destroy();
        entry.modal = &page;
        page.setPartOfScreen();
        whenLeaving(page, whileAlive(this, [this] { fadeAround(); }));
        page.onClose.add(this, [this] { close(); });
        if (Object* veil = page.blocker() ? page.blocker()->blocker() : nullptr) veil->destroy();
    };
    auto adopt = whileAlive(this, [this, &entry](MonoModal& page) {
        if (page.closing()) return;
        page.object().setParent(_currentParent.get());
        page.object().setActive(&entry == &_carouselEntries[_currentEntry]);
    });
    MonoModal::Make<MonoModal>(setUp, entry.modalKey, adopt);
}

// A page has its own way out, and may have something to do on it.
void Carousel::processInput() {
    MonoModal* page = _carouselEntries.empty() ? nullptr : _carouselEntries[_currentEntry].modal.get();
    page ? page->close() : close();
}

// Arrows and veil go while the page sinks.
void Carousel::fadeAround() {
    constexpr double seconds = 0.3;
    for (Button* arrow : {_leftArrow.get(), _rightArrow.get()}) {
        auto& group = arrow->object().add<CanvasGroup>();
        group.setTakesTaps(false);
        tween::fadeTo(group, 0, seconds);
    }
    blocker()->fadeBlocker(seconds);
}

void Carousel::close() {
    for (CarouselEntry& entry : _carouselEntries)
        if (entry.modal) entry.modal->onClose.removeAll(this);
    MonoModal::close();
}

// Turning

// What he has bought before he left and came back may arrive while he looks at another page.
std::optional<size_t> Carousel::goalEntry(Side side) const {
    auto step = static_cast<size_t>(side);
    for (size_t i = _currentEntry + step; i < _carouselEntries.size(); i += step)
        if (_carouselEntries[i].isActive && !_carouselEntries[i].item->bought()) return i;
    return {};
}

void Carousel::tapLeftArrow() {
    turn(Side::Left);
}
void Carousel::tapRightArrow() {
    turn(Side::Right);
}

void Carousel::turn(Side side) {
    std::optional<size_t> goal = goalEntry(side);
    if (_turning || !goal) return;
    CarouselEntry &leaving = _carouselEntries[std::exchange(_currentEntry, *goal)], &coming = _carouselEntries[*goal];
    if (!coming.modal) createDialog(coming);
    if (closing()) return;

    _turning = true;
    Sequence motion(this);
    auto slide = [&](const Ref<MonoModal>& page, const Object& from, const Object& to) {
        if (!page) return;
        page->object().setActive(true);
        page->object().setAnchoredPosition(from.anchoredPosition());
        motion.insert(0, tween::moveTo(page->object(), to.anchoredPosition(), turningSeconds));
    };
    slide(leaving.modal, *_currentParent, side == Side::Left ? *_nextParent : *_prevParent);
    slide(coming.modal, side == Side::Left ? *_prevParent : *_nextParent, *_currentParent);
    motion.call([this, resume = interactabilityPause()] {
        resume();
        arrive();
    });
    if (_arrowSfx) SoundPlayer::PlaySoundClip(_arrowSfx);
}

void Carousel::arrive() {
    _turning = false;
    for (size_t i = 0; i < _carouselEntries.size(); ++i) {
        CarouselEntry& entry = _carouselEntries[i];
        if (!entry.modal || i == _currentEntry) continue;
        entry.isActive ? entry.modal->object().setActive(false) : entry.modal->object().destroy();
    }
    updateArrows();
    if (_carouselEntries[_currentEntry].isActive) return;
    if (!hasPrevGoalEntry() && !hasNextGoalEntry()) return close();
    turn(hasPrevGoalEntry() ? Side::Left : Side::Right);
}

void Carousel::handleActiveProgress(size_t index) {
    _carouselEntries[index].isActive = _carouselEntries[index].activeML->canAfford();
    if (!_turning) arrive();
}

void Carousel::updateArrows() {
    for (Button* arrow : {_leftArrow.get(), _rightArrow.get()})
        arrow->object().setActive(hasPrevGoalEntry() || hasNextGoalEntry());
    _leftArrow->setInteractable(hasPrevGoalEntry());
    _rightArrow->setInteractable(hasNextGoalEntry());
}
