#include "server/commands/store/receipts.hpp"

#include "base/codec/bytes.hpp"
#include "base/codec/digest.hpp"
#include "base/value/json.hpp"
#include "server/commands/command.hpp"
#include "services/practice/practice_receipt.hpp"

namespace {
// Empty when the receipt is not to be believed.
std::string transactionOf(CommandCall& call, const TypeRow& product) {
    std::string payload(call.text("payload"));
    if (call.text("distro") == "FacebookCanvas")
        payload = Json::read(Bytes::fromBase64(payload).value_or(""))["signed_request"].text();

    if (auto receipt = PracticeReceipt::read(payload))
        return receipt->product == product.idText() ? receipt->transaction.string() : "";
    if (!call.me().isDev() || Json::read(payload)["Store"].text() != "fake") return "";
    return Digest::md5(std::to_string(call.player()) + payload);
}
}  // namespace

void Receipts::redeem(CommandCall& call, const TypeRow& product) {
    std::string transaction = transactionOf(call, product);
    call.need(!transaction.empty(), notTrue);
    call.need(call.store.objects.count("_receipts", transaction) == 0, paidAlready);
    // The shop keeps them: a player can delete his account, and come back as another.
    call.store.objects.save(
        {"shop", "0"}, {"_receipts", transaction, Json::write(Map{{"product", product.id()}, {"time", call.now}})});
}
