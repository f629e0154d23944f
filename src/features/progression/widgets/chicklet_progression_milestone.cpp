#include "features/progression/widgets/chicklet_progression_milestone.hpp"

#include "common/audio/sound_player.hpp"
#include "data/ml/leaf.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/motion/move.hpp"
#include "features/passes/track/milestone.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "fx/skeleton/animation_sequences.hpp"

using Marker = ChickletProgressionMilestone;

const ClassInfo Marker::info("ChickletProgressionMilestone", &MonoChicklet::info, makes<Marker>(),
                             {field("_token", &Marker::_token), field("_gathering", &Marker::_gathering),
                              field("_collectionSound", &Marker::_collectionSound),
                              field("_circlePop", &Marker::_circlePop),
                              field("_bookMarkComplete", &Marker::_bookMarkComplete),
                              field("_bookMarkNotComplete", &Marker::_bookMarkNotComplete),
                              field("_bookMarkScaleDuration", &Marker::_bookMarkScaleDuration)});

void Marker::initChicklet(const Milestone& milestone, float distance) {
    _distance = distance;
    initChicklet(milestone);
}

void Marker::initChicklet(const Milestone& milestone) {
    _milestone = &milestone;
    const TabulonMLPtr& reward = milestone.payout();
    if (!reward || reward->tokens().empty()) return;
    if (auto first = std::dynamic_pointer_cast<TabulonMLLeaf>(reward->tokens().front())) _token->setToken(first);
}

TabulonMLPtr Marker::payout() const {
    return TabulonML::Make(_token->token() ? List{_token->tokenData.copy()} : List());
}

void Marker::setBookMark(bool reached) {
    _bookMarkComplete->setScale(reached ? 1 : 0);
    _bookMarkNotComplete->setScale(reached ? 0 : 1);
}

Sequence Marker::scaleInBookMark() {
    return Sequence(this)
        .append(tween::scaleTo(_bookMarkNotComplete, 0, _bookMarkScaleDuration))
        .append(tween::scaleTo(_bookMarkComplete, 1, _bookMarkScaleDuration));
}

ABAnimation::FloatingAtoBSequence Marker::doPayout(Object* tokenCenterReceiver) {
    constexpr int32_t mostCopies = 3;
    playCirclePop();
    SoundPlayer::PlaySoundClip(_collectionSound);
    Sequence sequence(this);
    sequence.append(scaleInBookMark());
    return ABAnimation::BurstArcFloat(sequence, _token->sprite(),
                                      {.from = _gathering.get(),
                                       .to = tokenCenterReceiver,
                                       .amount = std::min(_token->amount(), mostCopies),
                                       .duration = 0.6,
                                       .interval = 0.1,
                                       .endScale = 0.5f,
                                       .radius = 25,
                                       .offset = 5});
}

// Above everything while it plays; it goes with the marker if that has gone meanwhile.
void Marker::playCirclePop() {
    if (!_circlePop) return;
    Object& pop = _circlePop->object();
    if (!pop.isBelow(&object())) return;  // it still plays, and must find its way back
    Ref<Object> home = pop.parent();
    pop.setActive(true);
    TransformExtensions::SetCanvasLayer(pop, CanvasManager::Layer::TopMost, Placement::KeepWorld);
    _circlePop->nextFrame([sprites = _circlePop, home] {
        sprites->play("pop", [sprites, home] {
            if (!home) return sprites->object().destroy();
            sprites->object().setParent(home.get(), Placement::KeepWorld);
            sprites->object().setActive(false);
        });
    });
}
