#include "common/base/conversions.hpp"
#include "server/commands/command.hpp"

// What a device knows of its player, kept for his other devices. The newest copy is the one that counts.
namespace {
TabulonRowPtr copyOf(CommandCall& call) {
    return call.me()["_device_copy"]->getOrCreate(1);
}

void saveCopy(CommandCall& call) {
    constexpr size_t largest = 256 << 10;
    std::optional<std::string> data = Helpers::DecompressString(call.text("blob"));
    int64_t sequence = call.number("sequence");
    call.need(data && data->size() <= largest && Json::read(*data).ifMap());
    call.need(sequence >= copyOf(call)->getLong("sequence"));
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
