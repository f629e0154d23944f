#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class InputField;
class MonoTray2;
class ServerRequest;

// Finds other players by a part of their names, or one by his number. It also tells the player his own, for friends who
// look for him.
class ModalUserSearch : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static constexpr int32_t ClampedUserResultAmount = 25;
    static void Make(Step<ModalUserSearch> initialization = {}, const Text& prefabKey = "modal_user_search");

    void make() override;
    void tapSearch() { doSearch(); }
    void doSearch();

private:
    class StateEmpty;
    class StateSearching;
    class StateNoResults;
    class StateShowResults;
    void handleInputFieldLength();
    void gotResults(const ServerRequest& request);

    // Authored.
    TextLocalized _textFindMe;
    Ref<InputField> _searchInput;
    Ref<MonoTray2> _grid;

    Text _asked;  // last: only that answer counts
};
