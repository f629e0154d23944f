#pragma once

#include "bingo/card/bingo_card_cell.hpp"
#include "data/types/type_row.hpp"
#include "framework/states/mono_state_machine.hpp"

class Image;
class SharedDaubAnimated;

// The mark of one dauber, on a cell or wherever a dauber is shown off. It is there at once, with the dauber's still
// picture, and keeps what it is told until the moving art has come from the dauber's own template.
class SharedDaub : public MonoStateMachine {
    REGISTERED_CLASS
public:
    using Reason = BingoCardCell::Reason;
    using OnCreate = std::function<void(SharedDaub&)>;
    static constexpr int32_t highestLevel = 4;

    // A scale of 0 leaves the art's own. During a bingo the art is lifted to `bingoParent`, if there is one.
    static SharedDaub* Make(TypeRowPtr dauberRow, float scale = 0, OnCreate onCreate = {},
                            Object* bingoParent = nullptr, Reason reason = Reason::Called);
    SharedDaub& make(TypeRowPtr dauberRow, float scale, OnCreate onCreate, Object* bingoParent, Reason reason);

    int32_t id() const { return _daubType ? _daubType->id() : -1; }
    SharedDaubAnimated* daubArt() const { return _daubArt.get(); }  // none until it has come

    SharedDaub& trigger(const Text& name, bool loop);
    void setBingoLevel(int32_t level);  // 0: freshly stamped; else by the bingos of its card
    void reset();

    // On a cell it bears the cell's number, or the flower of the free one, and after a bingo a golden plate.
    void putOnCell(std::optional<int32_t> number);
    void setPlate(Vec2 size, Vec2 position);

private:
    class ParentState;
    class StatePending;
    class StateActive;
    void onDestroyed() override;
    void dress();

    // Authored.
    Ref<Image> _loadingImage;

    TypeRowPtr _daubType;
    Ref<SharedDaubAnimated> _daubArt;
    float _scale = 0;
    OnCreate _onCreate;
    Ref<Object> _bingoParent;
    Reason _daubReseaon = Reason::Called;
    bool _onCell = false;
    std::optional<int32_t> _cellNumber;
    Rect _plate;
};
