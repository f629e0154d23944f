#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class SharedAvatarRound;

// Shows a member what somebody has written to the whole club since he was last here.
class ModalClubNewsUpdated : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalClubNewsUpdated> initialization = {}, const Text& prefabKey = "modal_club_news_updated");
    void make() override;
    void tapAccept() { close(); }

private:
    // Authored.
    Ref<Label> _newsText;
    TextLocalized _textUserUpdated, _textTimeUpdated;  // who, and how long ago
    Ref<SharedAvatarRound> _avatar;
};
