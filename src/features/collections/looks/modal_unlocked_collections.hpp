#pragma once

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal.hpp"

class ChickletCustomizationItem;
class CustomizationSync;
class MonoTray2;
class RainbowStage;
class ScrollView;

// Celebrates the new looks of one slot under a rainbow, and lets the player put one on. As it opens, the server is told
// that he has seen them.
class ModalUnlockedCollections : public MonoModal {
    REGISTERED_CLASS
public:
    using Ids = std::vector<int32_t>;

    // The looks' own template if all that name one agree, else the slot's, else the usual one.
    static Text GetPrefab(const Ids& collectionIds, int32_t slotId);
    // From that template, after `init`. The callback runs as it closes; at once when there is no such dialog.
    static ModalUnlockedCollections* Make(const Ids& collectionIds, int32_t slotId, Action callback = {});
    // The daubers that a tutorial gives, without a button: the tutorial closes it.
    static void initTutorialDaubs(int32_t tutorialId);

    void init(const Ids& collectionIds, int32_t slotId, Action callback);
    // The same, but its button waits for `setButtonDescription`.
    void initStarter(const Ids& collectionIds, int32_t slotId, Action callback);
    void setButtonDescription();
    void tapCollections();  // to the slot's looks; both dialogs close together
    void close() override;

private:
    void onStarted() override;
    void showTitle(int32_t slotId);
    void showItems();

    // Authored.
    Ref<RainbowStage> _stage;
    TextLocalized _title;
    Ref<MonoTray2> _collectionsTray;
    Ref<ScrollView> _scrollView;
    Ref<CanvasGroup> _collectionsGroup, _continueButton;
    SoundClipPtr _sound;

    Ids _collectionIds;
    int32_t _slotId = 0;
    std::vector<Ref<ChickletCustomizationItem>> _items;
    bool starter = false;
};

namespace Helpers {
// One slot must be waiting. It is cleared when its dialog has closed.
void showFirstUnlockedSlot(CustomizationSync& sync, Action afterwards);
// One dialog for each slot, one after the other; the sync tells of the end. The action only runs when there is nothing
// to show.
void unlockCustomizationsPostgame(Action onComplete, CustomizationSync& sync);
}  // namespace Helpers
