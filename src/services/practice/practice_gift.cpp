#include "services/practice/practice_gift.hpp"

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "net/wire/signature.hpp"

Text PracticeGift::write() const {
    std::string signature = Signature::make(Map{{"gift", day}, {"sender", sender}});
    return std::to_string(day) + "_" + sender.string() + "_" + signature;
}

std::optional<PracticeGift> PracticeGift::read(std::string_view text) {
    std::vector<std::string_view> parts = Strings::split(text, "_");
    if (parts.size() != 3) return {};
    PracticeGift gift{Convert::parseInteger(parts[0]).value_or(0), parts[1]};
    if (gift.write().view() != text) return {};
    return gift;
}
