/*
 * Runs a dauber's mark as a machine of two states that covers the wait for its art. make() stores
 * the parameters and enters StatePending, which shows the still sprite and requests the art. When
 * that arrives, gotDaub attaches it, moves on to StateActive and replays what was asked for in the
 * meantime. Triggers, levels and resets go to the current state, while the cell's number and plate
 * are kept in the mark itself and handed on by dress().
 */
#include "room/daub/shared_daub.hpp"

#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "room/daub/shared_daub_animated.hpp"

const ClassInfo SharedDaub::info("SharedDaub", &MonoStateMachine::info, makes<SharedDaub>(),
                                 {field("_loadingImage", &SharedDaub::_loadingImage)},
                                 {method("setBingoLevel", &SharedDaub::setBingoLevel),
                                  method("reset", &SharedDaub::reset)});

class SharedDaub::ParentState : public StateOf<SharedDaub> {
public:
    virtual void trigger(const Text& name, bool loop) = 0;
    virtual void setBingoLevel(int32_t level) = 0;
    virtual void reset() = 0;
};

class SharedDaub::StateActive : public ParentState {
    void trigger(const Text& name, bool loop) override {
        if (_m->_daubArt) _m->_daubArt->trigger(name, loop);
    }
    void setBingoLevel(int32_t level) override {
        if (_m->_daubArt) _m->_daubArt->setBingoLevel(level);
    }
    void reset() override {
        if (_m->_daubArt) _m->_daubArt->reset();
    }
};

class SharedDaub::StatePending : public ParentState {
    void enter() override {
        // Without a row no art is requested, so the mark stays pending and its onCreate is not
        // called.
        if (!_m->_daubType) return;
        Helpers::SetContent(_m->_loadingImage.get(), _m->_daubType->getRaw("sprite"));
        // The art may arrive after this state is gone. Nobody would own it then, so it is
        // destroyed instead of being left in the scene.
        auto arrived = [self = Ref(this)](SharedDaubAnimated& art) {
            if (self)
                self->gotDaub(art);
            else
                art.object().destroy();
        };
        SharedDaubAnimated::MakeAsync(_m->_daubType, arrived, _m->_bingoParent.get(), _m->_daubReseaon);
    }

    void gotDaub(SharedDaubAnimated& art) {
        art.object().setParent(&_m->object());
        art.setScale(_m->_scale, false);
        // This must come before dress(), which does nothing as long as there is no art.
        _m->_daubArt = &art;
        _m->dress();
        // The art turns and swells, and would show the still picture behind it.
        if (_m->_loadingImage) _m->_loadingImage->object().setActive(false);
        toState<StateActive>();
        // The level is replayed after the trigger, so when both were kept the level has the last
        // word.
        if (!_pendingTrigger.empty()) art.trigger(_pendingTrigger, false);
        if (_pendingBingoLevel != -1) art.setBingoLevel(_pendingBingoLevel);
        // The callback is taken out of the member before it runs, so it cannot be called a second
        // time.
        if (OnCreate onCreate = std::exchange(_m->_onCreate, {})) onCreate(*_m);
    }

    // Only the latest request of each kind is kept: levels 0, 1 and 2 set during the wait end in a
    // single setBingoLevel(2). Since 0 is a real level, -1 means that none was set.
    void trigger(const Text& name, bool) override { _pendingTrigger = name; }
    void setBingoLevel(int32_t level) override { _pendingBingoLevel = level; }
    void reset() override {
        _pendingTrigger = {};
        _pendingBingoLevel = -1;
    }

    Text _pendingTrigger;
    int32_t _pendingBingoLevel = -1;
};

SharedDaub* SharedDaub::Make(TypeRowPtr dauberRow, float scale, OnCreate onCreate, Object* bingoParent, Reason reason) {
    auto* daub = Helpers::Create<SharedDaub>("shared/sharedDaub");
    return daub ? &daub->make(std::move(dauberRow), scale, std::move(onCreate), bingoParent, reason) : nullptr;
}

SharedDaub& SharedDaub::make(TypeRowPtr dauberRow, float scale, OnCreate onCreate, Object* bingoParent, Reason reason) {
    _daubType = std::move(dauberRow);
    _scale = scale;
    _onCreate = std::move(onCreate);
    _bingoParent = bingoParent;
    _daubReseaon = reason;
    toState<StatePending>();
    return *this;
}

// Its art may be lifted out of it just now.
void SharedDaub::onDestroyed() {
    if (_daubArt) _daubArt->object().destroy();
    MonoStateMachine::onDestroyed();
}

SharedDaub& SharedDaub::trigger(const Text& name, bool loop) {
    // Without a current state the call is dropped.
    if (auto* now = state<ParentState>()) now->trigger(name, loop);
    return *this;
}

void SharedDaub::setBingoLevel(int32_t level) {
    if (auto* now = state<ParentState>()) now->setBingoLevel(level);
}

void SharedDaub::reset() {
    if (auto* now = state<ParentState>()) now->reset();
}

void SharedDaub::putOnCell(std::optional<int32_t> number) {
    _onCell = true;
    _cellNumber = number;
    dress();
}

void SharedDaub::setPlate(Vec2 size, Vec2 position) {
    // The plate is remembered even if the art is here already, because dress() applies the stored
    // one again on each putOnCell.
    _plate = Rect::at(position, size);
    if (_daubArt) _daubArt->setPlate(size, position);
}

void SharedDaub::dress() {
    // Being put on a cell and receiving the art may happen in either order. Both call this, and
    // whichever comes second does the work.
    if (!_daubArt || !_onCell) return;
    _daubArt->putOnCell(_cellNumber);
    _daubArt->setPlate(_plate.size(), _plate.position());
}
