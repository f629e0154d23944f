#include "services/practice/practice_receipt.hpp"

#include "base/value/json.hpp"
#include "net/wire/signature.hpp"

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
