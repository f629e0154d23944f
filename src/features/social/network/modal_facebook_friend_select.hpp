#pragma once

#include "common/localization/text_localized.hpp"
#include "features/social/network/facebook_friends_list.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class Image;
class InputField;
class MonoTray2;
class ToggleStateButton;

// One friend in the list, and whether he is chosen.
class ChickletFacebookFriendSelect : public MonoChicklet {
    REGISTERED_CLASS
public:
    void initFriend(const FacebookFriendsList::Friend& facebookFriend);
    ToggleStateButton& Toggle() const { return *_toggle; }

private:
    Ref<ToggleStateButton> _toggle;
    Ref<Image> _picture;
    Ref<Label> _name;
};

// Lets the player choose among his friends on the social network; at first all are chosen. Whoever opens it gets their
// ids there, and can send them something:
//     ModalFacebookFriendSelect::Make([](auto& ids) { … ChunkAndSend(ids, message, data, {}, tellHowMany); },
//                                     FacebookFriendsList::ListType::All);
class ModalFacebookFriendSelect : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    using Callback = std::function<void(const std::vector<Text>& ids)>;
    using ListType = FacebookFriendsList::ListType;

    // The ids in `excludes` are not offered.
    static void Make(Callback callback, ListType listType, std::vector<Text> excludes = {},
                     Step<ModalFacebookFriendSelect> initialization = {},
                     const Text& prefabKey = "modal_facebook_friend_select");
    void initialize(Callback callback, ListType listType, std::vector<Text> excludes);

    // Through the network's own dialog, fifty at a time. The callback gets how many were sent.
    static void ChunkAndSend(std::vector<Text> fbUserIds, const Text& message, const Text& data, const Text& title,
                             std::function<void(int32_t sent)> callback, int32_t sent = 0);

    void make() override;
    void load();
    void onSearch();
    void tapAll();
    void tapNone();
    void tapInstalled();
    void tapSend();
    void tapGetFriendAccess();

private:
    class ParentState;
    class StateLoading;
    class StateNoAccess;
    class StateNoFriends;
    class StateLoaded;

    struct Friend {
        FacebookFriendsList::Friend facebookFriend;
        bool toggle = true, active = true;  // chosen, and let through by the search
        Ref<ChickletFacebookFriendSelect> chicklet = {};
    };

    void gotFriends(const FacebookFriendsList::Friends& list);
    void showFriends();
    void addChicklet(size_t index, ChickletFacebookFriendSelect& row);
    void choose(const std::function<bool(const Friend&)>& chosen);
    void updateCount();

    // Authored.
    TextLocalized _textSelectedCount;
    Ref<MonoTray2> _tray2;
    Ref<InputField> _input;
    Ref<Button> _buttonSend;

    Callback _callback;
    ListType _listType = ListType::All;
    std::vector<Text> _excludes;
    std::vector<Friend> _friends;
};
