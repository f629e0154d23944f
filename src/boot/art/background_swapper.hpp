#pragma once

#include "common/audio/playlist.hpp"
#include "engine/scene/component.hpp"

class Image;
class MusicPlayList;

// Shows one of three backgrounds on the loading or the welcome screen, with its music: a special one for a stretch of
// time, else the one that the device has kept of the lobby, else the usual one.
class BackgroundSwapper : public Component {
    REGISTERED_CLASS
public:
    // "loading_art", "welcome_art" and perhaps "playlist", from the next start on. Art is a picture, its address in the
    // web, or a template.
    static void keep(const Map& lobbyData);

    void manualSwap();

private:
    void onCreated() override;
    bool special() const;
    void showBackground();
    void fetchKept();
    void showOnly(const Ref<Image>& background);
    void switchMusic(const PlaylistPtr& playlist);

    // Authored.
    Ref<MusicPlayList> _playList;
    PlaylistPtr _playListDefault, _playlistSpecial;
    bool _musicSwap = false, _loading = false, _welcome = false;
    Ref<Image> _backgroundDefault, _backgroundSpecial, _backgroundCached;
    int64_t _startTime = 0, _endTime = 0;  // of the server

    bool _keptHasCome = false;
};

// Gives its image the picture of the same name from the pack that the setting "active_skin" names, if that has one.
class AssetBundleSpriteLoader : public Component {
    REGISTERED_CLASS
private:
    void onCreated() override;

    Ref<Image> _image;  // the one on this object when none is named
};
