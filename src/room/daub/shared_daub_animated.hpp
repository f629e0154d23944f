#pragma once

#include "bingo/card/bingo_card_cell.hpp"
#include "data/types/type_row.hpp"
#include "framework/states/mono_anim_state_machine.hpp"
#include "fx/skeleton/character_event.hpp"

class Label;
class Puppet;

// The moving art of a dauber, from the template that the dauber's row names. Its puppets wear the row's picture, so
// that many daubers can share one way to move. SharedDaub holds it; nobody else needs to.
class SharedDaubAnimated : public MonoStateMachine {
    REGISTERED_CLASS
public:
    using Reason = BingoCardCell::Reason;

    static void MakeAsync(TypeRowPtr dauberRow, std::function<void(SharedDaubAnimated&)> callback, Object* bingoParent,
                          Reason reason);
    SharedDaubAnimated& make(TypeRowPtr dauberRow, Object* bingoParent, Reason reason);

    const TypeRowPtr& dauberRow() const { return _dauberType; }
    int32_t id() const { return _dauberType ? _dauberType->id() : -1; }

    virtual void playStreakDaubAnimation() {}
    virtual void reset() {}
    virtual void setBingoLevel(int32_t level);
    virtual void trigger(const Text& /*name*/, bool /*loop*/) {}
    virtual void setScale(float scale, bool lock);  // 0: the template's own; once locked, it stays

    void putOnCell(std::optional<int32_t> number);
    void setPlate(Vec2 size, Vec2 position);

protected:
    Ref<Object> _bingoParent;
    Reason _daubReseaon = Reason::Called;

private:
    void wear(const SpritePtr& picture);

    // Authored.
    Ref<Object> _picture, _plate;  // the former holds the puppets
    Ref<Label> _number;
    SpritePtr _freePicture;
    Vec2 _scaleOverride{1, 1}, _positionOverride;
    float _mostTilt = 6;  // degrees; no two stamps are alike

    TypeRowPtr _dauberType;
    bool scaleOverriden = false, _onCell = false, _free = false;
};

// One puppet with a clip for each level. For the length of a bingo's clip it rises above the card's dusk.
class SharedDaubSkeleton : public SharedDaubAnimated {
    REGISTERED_CLASS
public:
    bool ready() const { return _ready; }  // it has started; what it is told before waits until then
    void playStreakDaubAnimation() override;
    void reset() override { setBingoLevel(0); }
    void setBingoLevel(int32_t level) override;
    void trigger(const Text& name, bool loop) override;

private:
    void onStarted() override;
    void play(const Text& clip, bool loop);
    void lift(double seconds);

    // Authored.
    Ref<Puppet> _skeleton;
    std::vector<CharacterEvent> _events;

    std::vector<Action> animationReady;
    bool _ready = false;
    Ref<Object> _home;  // while it is lifted
    int _lifts = 0;
};

// A state for each level, each with a puppet of its own and the clips "intro", "idle" and "exit".
class AnimatedDaubAnimController : public MonoAnimStateMachine {
    REGISTERED_CLASS
public:
    void reset();
    void setBingoLevel(int32_t level);  // -1: nothing shows
    void trigger(const Text& name);

private:
    class ParentState;
    class StateEmpty;
    class StateDefault;
    class StateBingo1;
    class StateBingo2;
    class StateBingo3;
    class StateBingo4;
};

// The art that such a controller moves.
class SharedDaubAnimator : public SharedDaubAnimated {
    REGISTERED_CLASS
public:
    void reset() override;
    void setBingoLevel(int32_t level) override;
    void trigger(const Text& name, bool loop) override;

private:
    Ref<AnimatedDaubAnimController> _controller;  // authored
};
