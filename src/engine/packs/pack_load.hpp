#pragma once

#include "base/life/event.hpp"
#include "engine/net/http.hpp"
#include "engine/packs/pack.hpp"

// One content pack on its way to the game, and then its place in it: whoever asks for the same pack again gets the same
// one. It is fetched once for each version and then kept in the cache folder, or in memory when the disk is full.
class PackLoad : public std::enable_shared_from_this<PackLoad> {
public:
    // An address, or the name of a pack that came with the game, in the folder `packs` of its resources. Versions at
    // different addresses replace each other when they name the same `folder` of the cache.
    static std::shared_ptr<PackLoad> start(std::string_view address, std::string_view version = {},
                                           std::string_view folder = {});
    static bool cameWithTheGame(std::string_view name);

    bool ready() const { return _pack != nullptr; }
    bool ended() const { return _ended; }
    const std::string& error() const { return _error; }  // why it has failed
    double progress() const { return _ended ? 1 : _call.progress(); }
    const std::shared_ptr<const ContentPack>& pack() const { return _pack; }  // none until it is ready

    // Calls on a later frame when it has ended, also when it had already.
    void whenEnded(std::function<void(PackLoad&)> call);

private:
    Folder& home() const;
    void fetch();
    void check();
    void take(std::shared_ptr<const ContentPack> pack, bool intact);
    void end();
    void dropOtherVersions() const;

    std::string _address, _place, _file;  // `_place` is what the files of all versions begin with
    HttpCall _call;
    // On a full disk, where nobody could play without packs. Each has its own: threads read one while the next comes.
    std::unique_ptr<Folder> _memory;
    std::shared_ptr<const ContentPack> _pack;
    std::string _error;
    int _failures = 0;
    bool _fetched = false, _unreachable = false, _ended = false;
    Event<PackLoad&> _onEnd;
};
