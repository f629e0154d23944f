#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "net/commands/social/friends.hpp"

namespace {
// The developer menu's panel of the people whom the player knows.
class FriendSamples : public Component {
    REGISTERED_CLASS
    void onStarted() override { show(); }

    void show() {
        std::vector<FriendRecord> friends = FriendManager::GetFriends();
        for (size_t i = 0; i < _places.size(); ++i) {
            _places[i]->setActive(i < friends.size());
            if (i >= friends.size()) continue;
            _places[i]->getBelow<SharedAvatarRound>()->process(friends[i].userId);
            _places[i]->child("name")->get<Label>()->setText(friends[i].name.string() + "\n" +
                                                             friends[i].state.string());
        }
    }

    void answerAll(int32_t acceptValue) {
        for (auto& [id, record] : FriendManager::Friends())
            if (record.state == "Asked")
                ServerBase::FriendsListReply(id, acceptValue, whileAlive(this, [this](auto&) { show(); }));
    }

    std::vector<Ref<Object>> _places;
};
const ClassInfo FriendSamples::info("FriendSamples", &Component::info, makes<FriendSamples>(),
                                    {field("_places", &FriendSamples::_places)},
                                    {method("answerAll", &FriendSamples::answerAll)});
}  // namespace
