/*
 * Fills a shelf when it starts with five balls from each set of the customizations, each in a
 * place of its own.
 */
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "room/balls/bingo_ball.hpp"

// For the developer menu: a ball of each column in every set, with the widest numbers.
class BallSamples : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override {
        if (!_shelf) return;
        for (const auto& set : (*Customizations::CustomizationInfoBlocks)[ModalProfileV2::CollectionsSlotBingoBalls])
            for (int32_t column = 0; column < 5; ++column) add(set.tRow()->getJson("prefab")["prefab_bingo"], column);
    }
    void add(const Value& path, int32_t column) {
        Object* place = &Object::make("place", _shelf.get());
        Object* made = Helpers::CreateSceneObject(Text(path.text()), place);
        // The place is made first, so a ball that can't be created leaves a gap.
        if (!made) return;
        // Fits the ball to its place by width: 120 wide in a place of 60, it gets a scale of 0.5.
        made->setScale(place->width() / made->width());
        // The columns hold 15 numbers each, so this gives 8, 23, 38, 53 and 68.
        if (auto* ball = made->get<BingoBall>()) ball->setup(BingoBallCaller::Ball(column, 15 * column + 8));
    }

    Ref<Object> _shelf;  // authored
};

const ClassInfo BallSamples::info("BallSamples", &Component::info, makes<BallSamples>(),
                                  {field("_shelf", &BallSamples::_shelf)});
