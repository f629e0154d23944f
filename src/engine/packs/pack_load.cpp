#include "engine/packs/pack_load.hpp"

#include <map>

#include "base/codec/digest.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/files/files.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/run/background.hpp"
#include "engine/run/inbox.hpp"
#include "engine/run/later.hpp"

namespace {
constexpr size_t largestPack = 512ull << 20;

// By address and version.
PerWorld<std::map<std::pair<std::string, std::string>, std::shared_ptr<PackLoad>>> loads;
}  // namespace

std::shared_ptr<PackLoad> PackLoad::start(std::string_view address, std::string_view version, std::string_view folder) {
    auto& load = (*loads)[{std::string(address), std::string(version)}];
    if (load && (!load->_ended || load->ready())) return load;
    load = std::make_shared<PackLoad>();
    load->_address = address;
    if (address.find("://") == std::string_view::npos) {
        std::string name = "packs/" + std::string(address);
        Folder& game = Files::resources();
        load->_pack = ContentPack::open(game, game.exists(name + ".pack") ? name + ".pack" : name, load->_error);
        later([load = load] { load->end(); });
    } else {
        load->_place = "packs/" + (folder.empty() ? Digest::sha256(address).substr(0, 24) : std::string(folder)) + '/';
        load->_file = load->_place + Digest::sha256(version).substr(0, 16) + ".pack";
        Files::cache().exists(load->_file) ? load->check() : load->fetch();
    }
    return load;
}

bool PackLoad::cameWithTheGame(std::string_view name) {
    std::string place = "packs/" + std::string(name);
    return Files::resources().exists(place + ".pack") || !Files::resources().list(place).empty();
}

Folder& PackLoad::home() const {
    return _memory ? *_memory : Files::cache();
}

void PackLoad::fetch() {
    _fetched = true;
    auto request = HttpRequest::get(_address);
    request.saveTo = home().path(_file);
    request.limit = largestPack;
    bool inMemory = request.saveTo.empty();
    double sent = Clock::current().realTime();
    _call = Http::current().send(std::move(request), [me = shared_from_this(), inMemory, sent](const HttpReply& reply) {
        bool came = reply.ok(), unsaved = !reply.done && reply.status != 0;
        if (came && inMemory) unsaved = !me->home().write(me->_file, reply.bytes, Disk::Spared);
        if (unsaved && !me->_memory) {
            Log::warning("The disk has no room for " + me->_file);
            me->_memory = std::make_unique<MemoryFolder>();
            return me->fetch();
        }
        if (came) return me->check();
        me->_unreachable = !reply.done;
        // A phone that has just woken has its line a moment later. For a silent server he has waited long enough.
        constexpr double pause = 2;
        int tries = Clock::current().realTime() - sent < pause ? 7 : 3;
        if (me->_unreachable && ++me->_failures < tries) return later([me] { me->fetch(); }, pause);
        me->_error = reply.done ? "the server answered " + std::to_string(reply.status) : reply.reason;
        me->end();
    });
}

// Damage is looked for now, while the pack can still be fetched again.
void PackLoad::check() {
    std::shared_ptr<const ContentPack> pack = ContentPack::open(home(), _file, _error);
    Background* background = Background::current();
    if (!pack || !background) return later([me = shared_from_this(), pack] { me->take(pack, pack && pack->intact()); });
    background->run([me = weak_from_this(), pack, inbox = Inbox::current()] {
        inbox->post([me, pack, intact = pack->intact()] {
            if (auto load = me.lock()) load->take(pack, intact);
        });
    });
}

void PackLoad::take(std::shared_ptr<const ContentPack> pack, bool intact) {
    if (intact) {
        _pack = std::move(pack);
    } else {
        if (pack) _error = "it is damaged";
        home().remove(_file);
    }
    ready() || _fetched ? end() : fetch();
}

void PackLoad::end() {
    _ended = true;
    if (ready()) {
        _error.clear();
        if (!_place.empty()) dropOtherVersions();
    } else {
        Log::write(_unreachable ? LogKind::Warning : LogKind::Error,
                   "no pack from " + _address.substr(0, _address.find('?')) + ": " + _error);
    }
    _onEnd(*this);
    _onEnd.clear();
}

// With what earlier versions have set aside as damaged, but not those that this run of the game still reads from.
void PackLoad::dropOtherVersions() const {
    for (auto& name : Files::cache().list("packs")) {
        bool used = !name.starts_with(_place) || !(name.ends_with(".pack") || name.ends_with(".damaged"));
        for (auto& [key, load] : *loads) used |= load->_file == name;
        if (!used) Files::cache().remove(name);
    }
}

void PackLoad::whenEnded(std::function<void(PackLoad&)> call) {
    if (_ended)
        later([me = shared_from_this(), call = std::move(call)] { call(*me); });
    else
        _onEnd.add(std::move(call));
}
