/*
 * Decides which of three backgrounds is active and which playlist goes with it. manualSwap first
 * shows what can be shown at once, then either starts the special music or reads the lobby data
 * that keep has stored in the device's settings. Kept art arrives later through a callback, which
 * sets _keptHasCome and makes the choice again. A second, independent component swaps a single
 * sprite for one from the active skin's pack.
 */
#include "boot/art/background_swapper.hpp"

#include "base/life/callback.hpp"
#include "base/value/json.hpp"
#include "common/audio/music_play_list.hpp"
#include "common/content/content_slot.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/settings.hpp"
#include "engine/files/settings.hpp"
#include "engine/scene/object.hpp"
#include "framework/scheduler/scheduler.hpp"
#include "net/pipeline/server_time.hpp"

using Swapper = BackgroundSwapper;

const ClassInfo Swapper::info(
    "BackgroundSwapper", &Component::info, makes<Swapper>(),
    {field("_playList", &Swapper::_playList), field("_playListDefault", &Swapper::_playListDefault),
     field("_playlistSpecial", &Swapper::_playlistSpecial), field("_musicSwap", &Swapper::_musicSwap),
     field("_loading", &Swapper::_loading), field("_welcome", &Swapper::_welcome),
     field("_backgroundDefault", &Swapper::_backgroundDefault),
     field("_backgroundSpecial", &Swapper::_backgroundSpecial), field("_backgroundCached", &Swapper::_backgroundCached),
     field("_startTime", &Swapper::_startTime), field("_endTime", &Swapper::_endTime)},
    {method("manualSwap", &Swapper::manualSwap)});
const ClassInfo AssetBundleSpriteLoader::info("AssetBundleSpriteLoader", &Component::info,
                                              makes<AssetBundleSpriteLoader>(),
                                              {field("_image", &AssetBundleSpriteLoader::_image)});

namespace {
constexpr std::string_view keptData = "lobby_data";
}

// Only stores the data; the screen changes when a later manualSwap reads it back.
void Swapper::keep(const Map& lobbyData) {
    Settings::current().set(keptData, Json::write(lobbyData));
}

// The server's time is only certain once its calendar has come.
void Swapper::onCreated() {
    // Before the scheduler is initialized the choice is made twice: now, with the time at hand,
    // and again when the event fires.
    if (!Scheduler::Initialized()) Scheduler::OnInitialized->add(this, &Swapper::manualSwap);
    manualSwap();
}

void Swapper::manualSwap() {
    showBackground();
    special() ? switchMusic(_playlistSpecial) : fetchKept();
}

// Both ends are excluded: from 100 to 200, the special time runs from 101 to 199. With both left
// at 0 it never comes.
bool Swapper::special() const {
    int64_t now = ServerTime::Now();
    return now > _startTime && now < _endTime;
}

void Swapper::showBackground() {
    showOnly(special() ? _backgroundSpecial : _keptHasCome ? _backgroundCached : _backgroundDefault);
}

// A picture from the web or a pack may take its time, or never come: until then the usual background stays.
void Swapper::fetchKept() {
    Value data = Json::read(Settings::current().text(keptData, "{}"));
    // Both kinds of art must be present, although just one is used below. With nothing stored, the
    // default "{}" ends here.
    if (!data.ifMap() || data["loading_art"].none() || data["welcome_art"].none()) return;
    // _loading wins when both flags are set; with neither there is no art and nothing is fetched.
    Value art = _loading ? data["loading_art"] : _welcome ? data["welcome_art"] : Value();
    if (art.none() || art == Value("")) return;

    // The callback chooses anew instead of showing the kept picture directly, so a special time
    // that has begun meanwhile still wins.
    Helpers::SetContent(_backgroundCached.get(), art, Helpers::SlotSize::Keep, whileAlive(this, [this] {
                            _keptHasCome = true;
                            showBackground();
                        }));
    // The music does not wait for the picture. An empty name asks for the default list, while a
    // missing one leaves the music alone.
    if (const Text* name = data["playlist"].ifText(); name && _musicSwap && _welcome)
        switchMusic(name->empty() ? _playListDefault : MusicPlayListDefinition::find(*name));
}

void Swapper::showOnly(const Ref<Image>& background) {
    // A chosen background that is null leaves the others switched off too.
    for (const Ref<Image>& each : {_backgroundDefault, _backgroundSpecial, _backgroundCached})
        if (each) each->object().setActive(each == background);
}

void Swapper::switchMusic(const PlaylistPtr& playlist) {
    if (!_playList || !playlist) return;
    _playList->updatePlaylist(playlist);
    _playList->startIfNotPlaying();
}

void AssetBundleSpriteLoader::onCreated() {
    Text skin = Helpers::settingString("active_skin", {});
    Image* image = _image ? _image.get() : object().get<Image>();
    if (skin.empty() || !image || !image->sprite()) return;
    // The pack is asked by object and present sprite: an object "Logo" showing "gold" looks for
    // "Logo/gold". Without a match the image keeps its sprite.
    Text name = object().name().string() + "/" + image->sprite()->name;
    if (SpritePtr skinned = AssetBundleLoader::LoadFromBundle<Sprite>(skin, name)) image->setSprite(skinned);
}
