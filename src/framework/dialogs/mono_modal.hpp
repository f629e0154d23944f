#pragma once

#include <optional>

#include "base/life/world.hpp"
#include "data/types/type_row.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/input/back_receiver.hpp"
#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class ModalBlocker;

// Base of every dialog, from a message to a panel that fills the screen. One is opened by its key in the table
// "prefabs" and is handed to callbacks, possibly frames later, when its content has been loaded:
//
//   MonoModal::Make<ModalShop>([](ModalShop& shop) { shop.showOffer(12); }, "modal_shop");
//
// The first callback sets the dialog up before `make` shows it, the second comes after that. What a late reply opens
// waits until the player is free for it: so neither holds an object that may have gone. Dialogs answer through
// their buttons' actions and `onClose`. A class of dialogs mostly has a Make of its own that wraps this one.
class MonoModal : public MonoStateMachine, public IBackReceiver {
    REGISTERED_CLASS
public:
    template <class T>
    using Step = std::type_identity_t<std::function<void(T&)>>;

    template <class T = MonoModal>
    static void Make(Step<T> initialization = {}, const Text& prefabKey = "modal", Step<T> afterMake = {});
    static void Make(const Text& prefabKey, Step<MonoModal> afterMake = {});

    enum class ScaleMode : uint8_t { Default, Scale75, ScaleNone };

    // Open dialogs, the newest last.
    static std::vector<Ref<MonoModal>> OpenModals();
    static std::vector<Ref<MonoModal>> OpenFullscreenModals();
    bool isOnTop() const;                                          // it is the newest of them: the player looks at it
    static inline const PerWorld<Event<MonoModal&>> OnModalOpen;   // also when it is restored
    static inline const PerWorld<Event<MonoModal&>> OnModalClose;  // gone, or retained

    // A full-screen dialog hides what lies below only while nobody can see through it: who fades in or out shows both.
    static bool ScreenIsHidden();
    static inline const PerWorld<Event<>> OnScreenHidden;  // or seen again

    static void CloseAll();  // the oldest first
    template <class T>
    static void CloseModalsOfType();  // the newest first

    // Once, when the dialog closes, and each time it is retained.
    Event<> onClose;
    // It sets off on its way out. One that has none only says that it has closed.
    Event<> onLeaving;

    // For the callback before `make`.
    MonoModal& setLayer(CanvasManager::Layer layer);  // moves an open dialog at once
    MonoModal& setAddToOpenModals(bool add);          // else it is in no list, covers nothing, and nobody hears of it
    // It belongs to the screen: it is not among the open dialogs, and the back key passes it by.
    void setPartOfScreen();
    void setTypeRow(const TypeRowPtr& row);

    const TypeRowPtr& type() const { return _type; }          // its row in "prefabs"
    const std::optional<Map>& data() const { return _data; }  // what that row keeps for it
    CanvasManager::Layer layer() const { return _layer; }
    bool isFullscreen() const { return _isFullscreenModal; }
    const Text& music() const { return _music; }  // a playlist that plays while the dialog is open
    void setMusic(const Text& playlist) { _music = playlist; }
    ModalBlocker* blocker() const;
    CanvasGroup& rootCanvasGroup();

    // Shows the dialog. Who overrides it calls the base first, and then fills his views.
    virtual void make();
    virtual void close();
    bool closing() const { return _closing || ending(); }
    // Also while it closes: who taps twice means the next dialog at most, and never to leave the screen.
    bool takesBackKey() const override { return !_partOfScreen && !ending(); }
    void processBackInput() override;         // who types something leaves the field first, and keeps his words
    static void PassBackKeyOn();              // to the newest dialog that stays, if there is one
    virtual void processInput() { close(); }  // the back key

    // Hides the dialog without ending it, and brings it back. What it covered stays hidden meanwhile.
    virtual void closeAndRetain();
    virtual void restore();

    // By the full-screen dialogs that cover it.
    virtual void enableModal() { object().setActive(true); }
    virtual void disableModal() { object().setActive(false); }

    // Switches all buttons off until the returned action is called, or until so many seconds have passed; 0: for ever.
    // Pauses add up.
    Action interactabilityPause(double autoRelease = 10);
    void interactabilityResume();
    bool interactabilityPaused() const { return _interactabilityPause > 0; }

protected:
    void onDestroyed() override;
    virtual void fullscreenModalOpened();
    virtual void fullscreenModalClosed();

    // The dialog moves, and answers nobody.
    void setMoving(bool moving);
    // From now on it closes, and nothing changes that.
    void setClosing() { _closing = true; }

private:
    using Find = MonoModal* (*)(const Object&);
    static void open(const Text& prefabKey, Find find, Step<MonoModal> initialization, Step<MonoModal> afterMake);
    void start(const TypeRowPtr& row, const Step<MonoModal>& initialization, const Step<MonoModal>& afterMake);
    bool covers(const MonoModal& other) const;
    void updateInput();
    void updateHiding();

    std::optional<Map> _data;
    TypeRowPtr _type;
    bool _initialized = false;
    int _interactabilityPause = 0;
    ScaleMode scaleMode = ScaleMode::Default;
    bool _isFullscreenModal = false, _hidesOthers = false;
    CanvasManager::Layer _layer = CanvasManager::Layer::Modal;
    Text _music;
    bool _partOfScreen = false;
    bool _addToOpenModals = true;
    bool _closing = false, _closed = false, _retained = false;
    bool _moving = false;
};

template <class T>
void MonoModal::Make(Step<T> initialization, const Text& prefabKey, Step<T> afterMake) {
    auto forAny = [](Step<T> step) -> Step<MonoModal> {
        if (!step) return {};
        return [step = std::move(step)](MonoModal& made) { step(static_cast<T&>(made)); };
    };
    open(
        prefabKey, [](const Object& made) -> MonoModal* { return made.get<T>(); }, forAny(std::move(initialization)),
        forAny(std::move(afterMake)));
}

template <class T>
void MonoModal::CloseModalsOfType() {
    std::vector<Ref<MonoModal>> open = OpenModals();
    for (size_t i = open.size(); i-- > 0;)
        if (dynamic_cast<T*>(open[i].get())) open[i]->close();
}
