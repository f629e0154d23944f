// The full card of a club: its claim, the keepsake that it wins, and the next card.
#include <algorithm>

#include "common/analytics/analytics_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/whim.hpp"
#include "features/clubs/areas/shared_club_collection_area.hpp"
#include "features/clubs/calling/shared_club_card_area.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/tween/overlays.hpp"
#include "net/commands/social/clubs.hpp"

void SharedClubCardArea::startBingo() {
    _claimingBingo = true;
    clubBingoBegin();
    Helpers::BigDataLog(Helpers::Log_type::QA, "club_collection_bingo", "1");
    block(true);
    auto answered = whileAlive(this, [this](const ServerRequest& reply) { calledBingo(reply); });
    Server::ClubCallBingo(WaitingVeil::until(answered, &_modalClubView->object()));
}

void SharedClubCardArea::calledBingo(const ServerRequest& reply) {
    if (reply.wasSuccessful()) {
        AnalyticsManager::LogEvent("completed_club_card");
        return rewardSequence(static_cast<int32_t>(reply["pick"].integer()));
    }
    ModalMessage::Make(StringLocalized("club_bingo_error"));
    endBingo();
}

void SharedClubCardArea::endBingo() {
    _claimingBingo = false;
    determineState();
    InteractButtons(true);
    unblock();
    clubBingoEnd();  // last, since a club that has waited for this closes now
}

// The daubs are drawn into the middle, and out of it comes what they have won. Whatever is missing for that is left
// out; the new card is dealt in any case.
void SharedClubCardArea::rewardSequence(int32_t item) {
    TypeRowPtr won = TypeSelect::Select("club_collection_items", item);
    size_t slot = 0;
    if (won)
        for (TypeRow& other : TypeSelect::Select("club_collection_items"))
            slot += other.getInt("collection") == won->getInt("collection") && other.id() < item;

    Sequence sequence(this);
    sweepDaubs(sequence);
    sequence.insertCall(_chargeInsertPoint, [this] {
        if (_chargeAnimation) _chargeAnimation->play(_chargeClip);
        SoundPlayer::PlaySoundClip(_bingoCompleteSfx);
    });
    if (won && _rewardImage && slot < _itemSlots.size() && _itemSlots[slot]) {
        Helpers::SetContent(_rewardImage.get(), won->getRaw("sprite"));
        flyReward(sequence, slot);
    }
    sequence.call([this] {
        if (_modalClubView && _modalClubView->ClubCollectionArea())
            _modalClubView->ClubCollectionArea()->itemsUpdated();
        resetAnimation();
    });
}

void SharedClubCardArea::sweepDaubs(Sequence& sequence) {
    double at = 0;
    for (const CardCellRadius& ring : _cellRadius) {
        for (const Ref<ActiveClubCardCell>& view : ring.cells) {
            Object* caller = view ? view->avatar() : nullptr;
            if (!caller) continue;
            double seconds = _suckBingoRadiusDuration + whim().number(0.05, 0.2);
            sequence.insert(at, tween::moveWorldTo(caller, _suckCenter->worldPosition(), seconds).ease(Ease::InCubic));
            sequence.insert(at + seconds, tween::scaleTo(caller, 0, 0.1));
        }
        at += _suckBingoRadiusInterval;
    }
}

void SharedClubCardArea::flyReward(Sequence& sequence, size_t slot) {
    _rewardTransform->setWorldPosition(_rewardStartTransform->worldPosition());
    _greatJobCanvasGroup->setAlpha(1);
    Sequence reward(this);
    reward
        .call([this] {
            _clubBingoCard->enableResetCard();
            TweenSequenceExtensions::DOFlashWhite(_rewardImage.get(), 1);
        })
        .append(tween::scaleTo(_rewardTransform, 1, _rewardScaleUpDuration).ease(Ease::OutBack))
        .join(tween::scaleTo(_greatJobTransform, 1, _textScaleUpDuration).ease(Ease::OutCubic))
        .append(tween::fadeTo(_greatJobCanvasGroup, 0, _textFadeOutDuration))
        .call([this] { _greatJobTransform->setScale(0); })
        .append(tween::moveWorldTo(_rewardTransform, _itemSlots[slot]->worldPosition(), _rewardTweenDuration))
        .join(tween::scaleTo(_rewardTransform, _rewardTweenScaleDown, _rewardTweenDuration))
        .call([] { SoundPlayer::PlaySound("collect"); })
        .append(tween::scaleTo(_rewardTransform, 0, 0.2).ease(Ease::InBack));
    sequence.insert(_chargeInsertPoint + _rewardSequenceInsertPoint, reward);
}

void SharedClubCardArea::resetAnimation() {
    setupCard();
    SoundPlayer::PlaySoundClip(_boardSwapSfx);
    _clubBingoCard->fadeEmptyCardOut().call([this] {
        Helpers::BigDataLog(Helpers::Log_type::QA, "club_collection_bingo", "2");
        endBingo();
        if (!_modalClubView) return;
        const std::optional<Map>& data = _modalClubView->data();
        if (const List* tutorials = data ? (*data)["bingo_tutorials"].ifList() : nullptr)
            Helpers::TriggerTutorials(*tutorials);
    });
}
