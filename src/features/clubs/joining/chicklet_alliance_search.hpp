#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/lists/mono_chicklet.hpp"

class ServerRequest;

// A club that a search has found, and the button to join it. One that does not take the player disappears.
class ChickletAllianceSearch : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initData(const Map& result) override;  // "id", "members", "description", and "passcode" if he knows it
    void tapJoin();

private:
    void showDescription(Text description);
    static void afterJoin(const ServerRequest& reply);
    static void explain(const ServerRequest& refusal);
    static void greet();
    static void openClubView(const std::shared_ptr<const ServerRequest>& reply);

    // Authored.
    TextLocalized _textMemberCount;
    Ref<Label> _name, _description;

    Map _dict;
};
