#include <cstdint>

#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/envelope.hpp"
#include "net/pipeline/secrets.hpp"
#include "net/realtime/frames.hpp"

// Whatever a server answers or says unasked, the game goes on.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string text(reinterpret_cast<const char*>(data), size);
    World world;
    World::Enter entered(world);
    Log::setQuiet(true);
    Envelope::apply(Json::read(R"({"ins":[
        {"0":"ObjDef","object":"user","rowSets":{"users":[],"personal":[],"currencies":["type"],"items":["a","b"]}},
        {"0":"TypeSet","table":"currencies","data":{"1":{"name":"coins"}}}]})"),
                    "start");
    Game::setMe(TabulonAuthorityServer::Singleton().get<User>("1"));

    Secrets::hide(text);
    if (auto reply = Envelope::open(text, "Fuzz")) {
        Envelope::apply(*reply, "Fuzz");
        if (reply->ifMap())
            guard("frame", [&] { SocketManager::receiveFrame(Convert::text((*reply)["c"]), *reply->ifMap()); });
    }
    return 0;
}
