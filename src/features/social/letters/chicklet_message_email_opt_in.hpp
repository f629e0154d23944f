#pragma once

#include "common/localization/text_localized.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/lists/mono_chicklet.hpp"

// Above the letters: asks whether the game may write e-mails, and says what it would give for it. It goes once that has
// been settled.
class ChickletMessageEmailOptIn : public MonoChicklet {
    REGISTERED_CLASS
public:
    static constexpr const char* dialogKey = "modal_message_email_optin";

    void init(const TabulonMLPtr& condition);
    void tapOpenOptIn();

private:
    void checkAffordibility();
    void onDestroyed() override;

    TextLocalized _textFrom, _textBody;  // authored
    TabulonMLPtr _condition;
};
