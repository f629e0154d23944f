#include "net/wire/paid_out.hpp"

#include "base/value/json.hpp"

List paidOut(const Value& reply) {
    List gains;
    auto add = [&gains](const Value& part) {
        const Value& said = part["payout"].none() ? part["paid"] : part["payout"];
        const Value payout = said.ifText() ? Json::read(said.text()) : said;
        if (const List* tokens = payout.ifList())
            for (const Value& token : *tokens)
                if (token["operator"].text() == "+=") gains.add(token);
    };
    add(reply);
    if (const List* parts = reply["batches"].ifList())
        for (const Value& part : *parts) add(part);
    return gains;
}
