#include "common/base/conversions.hpp"
#include "server/commands/command.hpp"

// What a device knows of its player, kept for his other devices. The newest copy is the one that counts.
namespace {
TabulonRowPtr copyOf(CommandCall& call) {
    return call.me()["_device_copy"]->getOrCreate(1);
}

void saveCopy(CommandCall& call) {
    constexpr size_t largest = 256 << 10;
    constexpr int64_t mostUnsent = 1'000'000;
    std::optional<std::string> data = Helpers::DecompressString(call.text("blob"));
    int64_t sequence = call.number("sequence");
    call.need(data && data->size() <= largest && Json::read(*data).ifMap());
    int64_t newest = copyOf(call)->getLong("sequence");
    call.need(newest <= sequence && sequence - newest <= mostUnsent);  // or no later copy would ever count
    copyOf(call)->set("sequence", sequence);
    copyOf(call)->set("blob", *data);
    call.me().defaultRow()->set("cs_seq", sequence);
}

void loadCopy(CommandCall& call) {
    Value data = copyOf(call)->nativeData()["blob"];
    call.need(data.ifText() != nullptr);
    call.reply.set("blob", data);
}

const Command copyCommands[] = {{"CloudSave", saveCopy}, {"CloudLoad", loadCopy}};
}  // namespace
