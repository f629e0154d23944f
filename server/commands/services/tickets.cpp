// Letters to those who help. They are kept with the player, and never leave the server.
#include "base/text/strings.hpp"
#include "common/base/texts.hpp"
#include "common/rules/typed_words.hpp"
#include "server/commands/command.hpp"

namespace {
constexpr size_t longestSubject = 100, longestMessage = 1000, longestFact = 200;

Text needWords(CommandCall& call, std::string_view parameter, size_t longest) {
    std::string_view typed = call.text(parameter);
    call.need(!TypedWords::blank(typed) && TypedWords::fit(typed, longest));
    return Text(typed);
}

// The topic that only asks for one is none.
int32_t needTopic(CommandCall& call) {
    TypeRowPtr topic = call.needRow("support_categories", "supportCategoryTypeId");
    call.need(topic->getBool("visible") && topic->getInt("sort_order") != 1);
    return topic->id();
}

void countToday(CommandCall& call) {
    constexpr size_t aDay = 10;
    constexpr int enough = -7;
    size_t today = 0;
    for (TabulonRow& ticket : call.me()["_tickets"]) today += ticket.getLong("time") / 86400 == call.today();
    call.need(today < aDay, enough);
}

void createTicket(CommandCall& call) {
    Map ticket{{"topic", needTopic(call)},
               {"subject", needWords(call, "subject", longestSubject)},
               {"message", needWords(call, "message", longestMessage)},
               {"email", call.text("replyEmail")},
               {"time", call.now}};
    call.need(Helpers::isEmailValid(call.text("replyEmail")) && call.text("replyEmail").size() <= longestFact);
    countToday(call);
    if (call.number("reportedId") > 0) ticket.set("about", call.needPlayer("reportedId").id());
    for (const char* fact : {"platform", "device", "version", "operatingSystem"})
        ticket.set(fact, TypedWords::start(call.text(fact), longestFact));

    int64_t id = call.me().personal()->getLong("last_ticket") + 1;
    call.me().personal()->set("last_ticket", id);
    TabulonRowPtr row = call.me()["_tickets"]->getOrCreate(id);
    for (auto& [column, value] : ticket) row->set(column, value);
}
const Command ticketCommand("SupportDeskTicketCreate", createTicket);
}  // namespace
