#pragma once

#include "common/localization/text_localized.hpp"
#include "data/live/row.hpp"
#include "framework/lists/mono_chicklet.hpp"

class SharedAvatarRound;
class User;

// A member who has completed the week's collection. A tap tells when and how often, and leads to his profile.
class ChickletClubClaimed : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const TabulonRowPtr& member, int32_t rank);  // in which place he finished
    void tapMe();
    void viewProfile();

private:
    // Authored.
    Ref<SharedAvatarRound> _avatar;
    Ref<Label> _rank, _timesClaimed;
    Ref<Object> _leaderIcon;
    TextLocalized _playerCollectionCompleted, _claimYes, _claimCancel;

    TabulonRowPtr _p;
    Ref<User> _who;
    int32_t _place = 0;
};
