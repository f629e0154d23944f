#pragma once

#include "base/codec/percent.hpp"
#include "common/settings/config.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/commands/server_command.hpp"
#include "tests/framework/game_test.hpp"
#include "tests/support/print.hpp"
#include "tests/support/scripted_http.hpp"

// A signed-in player and a server that answers as the test wants; without a wish, every command succeeds.
class ServerTest : public GameTest {
protected:
    ServerTest() {
        AskedLink::use<AskedLink>();  // whoever asks waits for the reply
        http.answer("index.php", [this](const HttpRequest& request) {
            posts.push_back(fields(request));
            return HttpReply{true, 200, answer ? answer(posts.back()) : R"({"code":1})"};
        });
        TypeSelect::Singleton().register_("settings", TypeTable::make("settings"));
        TypeDataLoader::load({});
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user", *read(R"({"users":[],"personal":[],"currencies":["type"]})").ifMap());
        server.becomePlayer({"42", "credential"});
        frames(2);
    }

    static Value read(std::string_view json) { return Json::read(json); }
    static Map fields(const HttpRequest& request) {
        Map map;
        for (const HttpField& field : request.fields) map.set(field.name, field.value);
        return map;
    }
    // The commands posted since the last time, those of a batch in brackets.
    std::string commands() {
        std::string all;
        for (const Map& post : std::exchange(posts, {})) {
            all += (all.empty() ? "" : " ") + Convert::text(post["c"]).string();
            if (post["c"] != Value("Batch")) continue;
            std::string parts;
            Value batches = Json::read(post["batches"].text());
            for (const Value& part : *batches.ifList()) (parts += parts.empty() ? "" : " ") += part["c"].text();
            all += "[" + parts + "]";
        }
        return all;
    }
    void setting(const char* name, const char* value) {
        TypeSelect::Singleton().append("settings", {{name, Map{{"name", name}, {"value", value}}}});
    }
    // A callback that tells its command and its result.
    ServerBase::Callback tells() {
        return
            [this](const ServerRequest& reply) { tell(reply.method().string() + ":" + std::to_string(reply.code())); };
    }

    ScriptedHttp& http = ScriptedHttp::install();
    std::vector<Map> posts;
    std::function<std::string(const Map& post)> answer;
};
