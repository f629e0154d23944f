#include "fx/flight/shared_a_to_b.hpp"

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/root/game.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/text/polishing_text_tween.hpp"

const ClassInfo SharedAtoB::info("SharedAtoB", &MonoStateMachine::info, makes<SharedAtoB>(),
                                 {field("_image", &SharedAtoB::_image), field("_amountText", &SharedAtoB::_amountText),
                                  field("_group", &SharedAtoB::_group)});

namespace {
constexpr double shownFor = 2;  // seconds, before the flight
constexpr int mostCopies = 10;
}  // namespace

SharedAtoB* SharedAtoB::Make(const Value& art, int amount, Action callback, const ScreenPosition& receiver,
                             double duration) {
    Promise done(std::move(callback));
    auto* made = Helpers::CreatePrefab<SharedAtoB>("shared/sharedCurrencyAtoB");
    if (made) made->setUp(art, amount, done, receiver, duration, {});
    return made;
}

SharedAtoB* SharedAtoB::MakeCurrency(int currencyId, const ScreenPosition& receiver, Action callback, double duration,
                                     std::shared_ptr<SoundClip> sound) {
    TypeRowPtr currency = TypeSelect::Select("currencies", currencyId);
    User* player = Game::Me();
    TabulonRowSet* owned = player ? player->getRowSet("currencies") : nullptr;
    int amount = owned ? owned->getOrCreate(currencyId)->getInt("amount") : 0;
    SharedAtoB* made = Make(currency ? Value(currency->getString("sprite")) : Value(), amount, std::move(callback),
                            receiver, duration);
    if (made) made->_audioClip = std::move(sound);
    return made;
}

void SharedAtoB::setUp(const Value& art, int amount, Promise callback, const ScreenPosition& receiver, double duration,
                       std::shared_ptr<SoundClip> sound) {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    _sprite = art;
    _amount = amount;
    _callback = std::move(callback);
    _reciver = receiver;
    _duration = duration;
    _audioClip = std::move(sound);

    if (_image) Helpers::SetContent(_image.get(), art);
    if (_amountText) {
        _amountText->setText("x", "");
        _amountText->setValue(amount);
    }
    if (!_group) return fly();
    _group->setAlpha(0);
    tween::scaleTo(_group->object(), 1, duration).ease(Ease::OutBack);
    tween::fadeTo(_group, 1, duration).onComplete([this] { afterSeconds(shownFor, [this] { fly(); }); });
}

void SharedAtoB::fly() {
    if (_audioClip) SoundPlayer::PlaySoundClip(_audioClip);
    ScreenPosition from = _image ? ScreenPosition(&_image->object()) : ScreenPosition(&object());
    Sequence flight;
    ABAnimation::Burst(flight, ABAnimation::Anim_BurstSuck, _sprite,
                       {.from = from,
                        .to = _reciver,
                        .amount = std::min(_amount, mostCopies),
                        .duration = _duration,
                        .interval = 0.1});
    flight.call(std::exchange(_callback, {})).call([self = Ref(this)] {
        if (self) self->object().destroy();
    });
}
