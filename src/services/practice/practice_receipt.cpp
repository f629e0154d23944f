#include "services/practice/practice_receipt.hpp"

#include "base/codec/digest.hpp"
#include "base/text/format.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/json.hpp"
#include "engine/platform/profile.hpp"
#include "net/wire/signature.hpp"

PracticeReceipt PracticeReceipt::issue(const Text& product) {
    std::string once = PlatformProfile::deviceId() + Format::number(Clock::current().utc()) +
                       std::to_string(Random::current().integer(0, INT32_MAX));
    return {product, Digest::md5(once)};
}

Text PracticeReceipt::write() const {
    Map fields{{"store", "practice"}, {"product", product}, {"transaction", transaction}};
    fields.set("sig", Signature::make(fields));
    return Json::write(fields);
}

std::optional<PracticeReceipt> PracticeReceipt::read(std::string_view text) {
    Value fields = Json::read(text);
    PracticeReceipt receipt{fields["product"].text(), fields["transaction"].text()};
    if (receipt.transaction.empty() || receipt.write().view() != text) return {};
    return receipt;
}
