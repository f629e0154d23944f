#include "net/pipeline/data_link.hpp"

#include "common/settings/config.hpp"
#include "data/live/server_link.hpp"
#include "engine/net/http.hpp"
#include "net/commands/account/session.hpp"
#include "net/commands/connection.hpp"

namespace {
class DataLink : public ServerLink {
    bool reachable() override { return Http::current().reachable(Config::ApiEndpoint()); }

    void typesGetCachable(const Map& hashes, Reply reply) override {
        ServerBase::TypesGetCachable(hashes, [reply](const ServerRequest& request) { reply(request.parsed()); });
    }

    void signIn(const std::string& payload, Reply reply) override {
        ServerRequest::Send({.data = {{"payload", payload}},
                             .onAfterProcess = [reply](const ServerRequest& request) { reply(request.parsed()); },
                             .process = false,
                             .endpointOverride = Config::AuthEndpoint()});
    }

    void cloudSave() override { ServerBase::CloudSave(); }
};
}  // namespace

void linkDataToServer() {
    ServerLink::use(std::make_unique<DataLink>());
}
