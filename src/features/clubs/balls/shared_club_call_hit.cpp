#include "features/clubs/balls/shared_club_call_hit.hpp"

#include "common/platform/navigation.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "common/rules/player_room.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "fx/decor/pops.hpp"

const ClassInfo SharedClubCallHit::info("SharedClubCallHit", &MonoPoolable::info, makes<SharedClubCallHit>(),
                                        {field("_image", &SharedClubCallHit::_image),
                                         field("_popcorn", &SharedClubCallHit::_popcorn)});
const ClassInfo SharedClubPointsPop::info("SharedClubPointsPop", &MonoPoolable::info, makes<SharedClubPointsPop>(),
                                          {field("_popcorn", &SharedClubPointsPop::_popcorn)});

namespace {
void popOnce(MonoPoolable& what, PopcornAnimation& popcorn) {
    popcorn.callback = whileAlive(&what, [&what] { what.returnToPool(); });
    popcorn.run();
}
}  // namespace

SharedClubCallHit* SharedClubCallHit::Make(const Text& who) {
    Object* made = MonoPooler::Get("shared/sharedClubCallHit");
    auto* hit = made ? made->get<SharedClubCallHit>() : nullptr;
    if (hit) hit->make(who);
    return hit;
}

void SharedClubCallHit::make(const Text& who) {
    User* member = TabulonAuthorityServer::Singleton().get<User>(who);
    auto show = [this](const SpritePtr& picture) { _image->setSprite(picture); };
    _image->setPicture("frames/avatar-none");
    if (!Helpers::isUserProfileBanned(member))
        RemoteImageLoader::LoadSprite(Helpers::imageURL(member), whileAlive(this, show), {.used = false});
    popOnce(*this, *_popcorn);
}

SharedClubPointsPop* SharedClubPointsPop::Make() {
    Object* made = MonoPooler::Get("shared/sharedClubPointsPop");
    auto* pop = made ? made->get<SharedClubPointsPop>() : nullptr;
    if (pop) pop->make();
    return pop;
}
void SharedClubPointsPop::make() {
    popOnce(*this, *_popcorn);
}
