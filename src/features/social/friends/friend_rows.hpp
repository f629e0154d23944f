#pragma once

#include <vector>

#include "engine/scene/component.hpp"
#include "features/social/friends/chicklet_friends.hpp"

class MonoTray2;

// Shows people in a tray, a ChickletFriends for each, and follows them: who is gone folds up, who stands otherwise now
// changes where he is, and the list stays where the player has scrolled it. A long list is filled as he comes to it.
class FriendRows : public Component {
    REGISTERED_CLASS
public:
    void show(std::vector<KnownPlayer> people, ModalProfileV2& profile);  // from the top
    void update(std::vector<KnownPlayer> people, ModalProfileV2& profile);

private:
    static constexpr size_t aFrame = 2, onScreen = 5;  // rows: as many as can be made in one, and as are seen at once
    void fill(std::vector<KnownPlayer> people, size_t atOnce, ModalProfileV2& profile);

    Ref<MonoTray2> _tray;
    std::vector<KnownPlayer> _shown;
};
