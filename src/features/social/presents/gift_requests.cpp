#include "features/social/presents/gift_requests.hpp"

#include <cstdio>
#include <optional>

#include "base/value/convert.hpp"
#include "common/format/dates.hpp"
#include "common/platform/navigation.hpp"
#include "engine/services/people/social.hpp"

namespace {
// "2027-01-14T10:00:00+0000"
std::optional<int64_t> momentOf(std::string_view text) {
    DateTime time;
    if (std::sscanf(std::string(text).c_str(), "%4d-%2d-%2dT%2d:%2d:%2d", &time.year, &time.month, &time.day,
                    &time.hour, &time.minute, &time.second) != 6)
        return {};
    return Helpers::convertDateToUnixTimestamp(time);
}
}  // namespace

void GiftRequests::Get(std::function<void(const std::vector<Gift>&)> ready) {
    SocialService::get("/me/apprequests?limit=100", [ready](const Value& answer) {
        constexpr double aWeek = 7 * 86400;
        std::vector<Gift> gifts;
        const List* requests = answer["data"].ifList();
        if (!requests) return ready(gifts);
        for (const Value& request : *requests) {
            const Value& from = request["from"];
            bool marked = request["data"].text() == GiftRequestType;
            std::optional<int64_t> sent = momentOf(request["created_time"].text());
            if (!sent || (from.none() && !marked)) continue;  // nobody knows what that is
            Text id = Convert::text(request["id"]), sender = Convert::text(from["id"]);
            if (from.none() || Helpers::UnixSystemTime() - static_cast<double>(*sent) >= aWeek)
                Remove(id);
            else
                gifts.push_back({Convert::text(from["name"]), sender, Helpers::FacebookProfilePic(sender), id, marked});
        }
        ready(gifts);
    });
}

void GiftRequests::Remove(const Text& requestId) {
    SocialService::remove(requestId, {});
}
