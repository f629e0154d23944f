#include "common/game/session.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "data/user/user.hpp"
#include "features/social/letters/modal_messages.hpp"

namespace {
// A button to the letterbox. It is there once the player has come far enough to get letters.
class LettersButton : public Component {
    REGISTERED_CLASS
public:
    void tapOpen() { ModalMessages::Make(); }

private:
    void onStarted() override {
        if (TabulonRowPtr player = Game::Me() ? Game::Me()->defaultRow() : nullptr)
            player->onUpdate.add(this, [this](TabulonRow*) { showIfOpen(); });
        showIfOpen();
    }
    void showIfOpen() { object().setActive(Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MessagesId)); }
};
const ClassInfo LettersButton::info("LettersButton", &Component::info, makes<LettersButton>(), {},
                                    {method("tapOpen", &LettersButton::tapOpen)});
}  // namespace
