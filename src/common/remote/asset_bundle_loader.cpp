#include "common/remote/asset_bundle_loader.hpp"

#include <unordered_set>

#include "base/life/guard.hpp"
#include "base/text/characters.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/files/file_name.hpp"
#include "engine/files/files.hpp"
#include "engine/packs/pack_art.hpp"
#include "engine/packs/pack_load.hpp"
#include "engine/sound/sound.hpp"
#include "engine/template/template.hpp"
#include "framework/core/threader.hpp"

namespace AssetBundleLoader {
namespace {
using Rows = std::vector<TypeRowPtr>;

struct Download {
    std::weak_ptr<PackLoad> load;
    std::vector<Action> waiting;
};

struct Packs {
    std::unordered_map<Text, std::shared_ptr<const ContentPack>> bundles;
    std::unordered_map<Text, Download> loading;
    std::unordered_map<Text, TabulonMLPtr> listening;  // the conditions that are not met yet
    std::unordered_map<std::string, std::shared_ptr<const Template>> templates;
    std::unordered_map<std::string, std::shared_ptr<SoundClip>> clips;
};
PerWorld<Packs> packs;

Rows allRows() {
    return TypeSelect::Exists("asset_bundles") ? TypeSelect::Select("asset_bundles")->rows() : Rows();
}

TypeRowPtr rowOf(const Text& name) {
    for (const TypeRowPtr& row : allRows())
        if (row->getString("name") == name) return row;
    return nullptr;
}

Rows rowsOf(LoadingType type) {
    constexpr const char* names[] = {"All", "Background", "Bootstrap", "Language", "Lazy"};
    Rows rows = allRows();
    if (type != LoadingType::All)
        std::erase_if(rows, [&](auto& row) { return row->getString("loading") != names[static_cast<int>(type)]; });
    return rows;
}

// Those with a place in the order first, the others as they stand.
Rows sorted(Rows rows) {
    std::ranges::stable_sort(rows, {}, [](const TypeRowPtr& row) {
        return row->getInt("sort_order") > 0 ? row->getInt("sort_order") : INT32_MAX;
    });
    return rows;
}

TabulonMLPtr conditionOf(const TypeRow& row) {
    return row.getZML("req_ml", 1, Game::Me());
}

bool meetsCondition(const TypeRow& row) {
    return !row.hasColumn("req_ml") || conditionOf(row)->canAfford();
}

// On the device. The name comes from the server, so it must be that of one plain folder.
std::optional<std::string> folderOf(const Text& name) {
    if (!name.empty() && FileName::safe(name) && name.view().find('/') == std::string::npos)
        return "packs/" + name.string();
    Log::error("no pack can be called \"" + name.string() + '"');
    return std::nullopt;
}

std::string unwantedMark(const std::string& folder) {
    return folder + "/unwanted";
}

std::string addressOf(const Text& name, const std::string& version) {
    if (PackLoad::cameWithTheGame(name)) return name.string();
    HardwarePlatform hardware = Config::HardwarePlatform();
    std::string platform(nameOf(hardware == HardwarePlatform::Editor ? HardwarePlatform::Android : hardware));
    return Config::AssetBundleAddress() + name.string() + '/' + version + '/' + platform + '/' + name.string();
}

void tellProgress(const std::shared_ptr<PackLoad>& load) {
    if (load->ended()) return;
    (*OnBundleDownloadProgress)(static_cast<float>(load->progress()));
    Game::WaitOneFrame([load] { tellProgress(load); });
}

void download(const TypeRow& row, Action callback) {
    Text name = row.getString("name");
    std::optional<std::string> folder = folderOf(name);
    if (!folder) return callback();
    auto [entry, first] = packs->loading.try_emplace(name);
    entry->second.waiting.push_back(std::move(callback));
    if (!first) return;

    Files::cache().remove(unwantedMark(*folder));
    (*OnBundleDownloadStarted)(name);
    std::string version = std::to_string(row.getInt("version"));
    auto load = PackLoad::start(addressOf(name, version), version, name);
    packs->loading[name].load = load;
    tellProgress(load);
    load->whenEnded([name](PackLoad& ended) {
        if (ended.ready() && packs->bundles.emplace(name, ended.pack()).second) addPackArt(ended.pack());
        if (ended.ready()) (*OnBundleDownloadProgress)(1);
        std::vector<Action> callbacks = std::move(packs->loading.extract(name).mapped().waiting);
        (*OnBundleDownloadCompleted)(name);
        for (const Action& each : callbacks) guard("after a pack", each);
    });
}

// The row is looked up anew when the time has come: by then the server may only have a newer version.
void loadWhenAllowed(const TypeRow& row) {
    Text name = row.getString("name");
    TabulonMLPtr& condition = packs->listening[name] = conditionOf(row);
    condition->activateEvents(0);
    condition->onProgress.add([name](auto&&...) {
        Game::WaitOneFrame([name] {
            TypeRowPtr now = packs->listening.contains(name) ? rowOf(name) : nullptr;
            if (now && meetsCondition(*now)) LoadAssetBundle(now, {});
        });
    });
}

Rows dependenciesOf(const TypeRow& row) {
    Rows dependencies;
    List names = row.hasColumn("dependencies") ? row.getJsonList("dependencies").value_or(List()) : List();
    for (const Value& name : names)
        if (TypeRowPtr other = rowOf(Convert::text(name)))
            dependencies.push_back(other);
        else
            Log::error("the pack " + row.getString("name").string() + " depends on one that there is not");
    return sorted(std::move(dependencies));
}

// One that it depends on may still be on its way, or have got lost.
bool isWhole(const Text& name) {
    TypeRowPtr row = rowOf(name);
    return BundleExists(name) &&
           (!row || std::ranges::none_of(dependenciesOf(*row), [](auto& other) { return isAvailable(*other); }));
}

// All at once; each name counts once, so that packs which depend on each other end.
void loadGroup(const TypeRowPtr& row, const std::shared_ptr<Threader>& loads, std::unordered_set<Text>& visited) {
    if (!visited.insert(row->getString("name")).second) return;
    for (const TypeRowPtr& other : dependenciesOf(*row)) loadGroup(other, loads, visited);
    loads->claim();
    LoadAssetBundle(row, [loads] { loads->release(); });
}

void loadGroup(const TypeRowPtr& row, Action callback) {
    auto loads = std::make_shared<Threader>(1, std::move(callback));
    std::unordered_set<Text> visited;
    loadGroup(row, loads, visited);
    loads->release();
}

void loadInTurn(Rows rows, Action callback) {
    if (rows.empty()) return callback();
    TypeRowPtr next = rows.front();
    rows.erase(rows.begin());
    LoadAssetBundle(next, [rows, callback] { loadInTurn(rows, callback); });
}

std::string keyOf(const Text& bundleName, const Text& assetName) {
    return Characters::lower(bundleName) + "--" + assetName.string();
}

void logMissing(const Text& bundleName, const Text& assetName) {
    Helpers::Log(BundleExists(bundleName) ? "Couldn't find asset: " + bundleName.string() + " : " + assetName.string()
                                          : "Couldn't find bundle: " + bundleName.string());
}

Action orNothing(Action callback) {
    return callback ? std::move(callback) : [] {};
}
}  // namespace

// Loading

void LoadAssetBundle(const TypeRowPtr& row, Action callback) {
    callback = orNothing(std::move(callback));
    if (row->getInt("active") == 0) return callback();
    if (!meetsCondition(*row)) {
        loadWhenAllowed(*row);
        return callback();
    }
    packs->listening.erase(row->getString("name"));
    download(*row, std::move(callback));
}

void LoadAssetBundle(const Text& bundleName, Action callback, Action onBundleFailed) {
    if (TypeRowPtr row = rowOf(bundleName)) return loadGroup(row, std::move(callback));
    Log::error("bundle failed to load: " + bundleName.string());
    if (onBundleFailed) onBundleFailed();
}

void whenLoaded(const Text& bundleName, Action call) {
    if (isWhole(bundleName)) return call();
    Helpers::Log("load asset bundle " + bundleName.string());
    LoadAssetBundle(bundleName, [bundleName, call] {
        BundleExists(bundleName) ? call() : Log::warning("without its pack: " + bundleName.string());
    });
}

void LoadForBootstrap(Action callback) {
    Rows rows = rowsOf(LoadingType::Bootstrap);
    std::erase_if(rows, [](auto& row) { return row->getInt("active") != 1 || !meetsCondition(*row); });
    loadInTurn(sorted(rows), [callback = orNothing(std::move(callback))] {
        callback();
        int32_t delay = Helpers::settingInt("asset_bundle_delay", 0);
        delay < 1 ? LoadBackground() : Game::DelayedCallback(LoadBackground, delay);
    });
}

void LoadBackground() {
    for (const TypeRowPtr& row : rowsOf(LoadingType::Background)) {
        if (row->getInt("active") == 0) continue;
        std::string name = row->getString("name").string();
        Log::message("BACKGROUND LOADING " + name);
        loadGroup(row, [name] { Helpers::Log("BACKGROUND LOADING COMPLETE: " + name); });
    }
}

void LoadForLanguage(const Text& langCode, Action callback) {
    Rows rows = rowsOf(LoadingType::Language);
    std::erase_if(
        rows, [&](auto& row) { return row->getString("lang") != langCode || BundleExists(row->getString("name")); });
    loadInTurn(std::move(rows), orNothing(std::move(callback)));
}

// What there is

bool BundleExists(const Text& bundleName) {
    return packs->bundles.contains(Characters::lower(bundleName));
}

float progressOf(const Text& bundleName) {
    auto found = packs->loading.find(bundleName);
    auto load = found == packs->loading.end() ? nullptr : found->second.load.lock();
    return load ? static_cast<float>(load->progress()) : 0;
}

int32_t bundlesLoaded() {
    return static_cast<int32_t>(packs->bundles.size());
}

bool isAvailable(const TypeRow& row) {
    return !BundleExists(row.getString("name")) && row.getInt("active") == 1 && meetsCondition(row);
}

int32_t bundlesAvailable(LoadingType type) {
    return static_cast<int32_t>(std::ranges::count_if(rowsOf(type), [](auto& row) { return isAvailable(*row); }));
}

std::optional<std::string> ReadFromBundle(const Text& bundleName, const Text& assetName, std::string_view type) {
    auto found = packs->bundles.find(Characters::lower(bundleName));
    std::string_view object = assetName.view().substr(assetName.view().find_last_of("/\\") + 1);
    if (found != packs->bundles.end() && found->second->has(object, type)) return found->second->read(object, type);
    logMissing(bundleName, assetName);
    return std::nullopt;
}

template <>
SpritePtr LoadFromBundle<Sprite>(const Text& bundleName, const Text& assetName) {
    if (BundleExists(bundleName) && Sprite::exists(assetName)) return Sprite::find(assetName);
    logMissing(bundleName, assetName);
    return nullptr;
}

template <>
std::shared_ptr<const Template> LoadFromBundle<Template>(const Text& bundleName, const Text& assetName) {
    auto& known = packs->templates[keyOf(bundleName, assetName)];
    if (known) return known;
    if (auto text = ReadFromBundle(bundleName, assetName, "json")) return known = Template::read(assetName, *text);
    if (BundleExists(bundleName)) Log::error("there is no template " + keyOf(bundleName, assetName));
    return nullptr;
}

std::shared_ptr<SoundClip> LoadObjectFromBundle(const Text& bundleName, const Text& assetName) {
    std::string name = bundleName.string() + "/" + assetName.string();
    auto& known = packs->clips[keyOf(bundleName, assetName)];
    if (known) return known;
    if (auto bytes = ReadFromBundle(bundleName, assetName, "ogg"))
        return known = SoundClip::fromBytes(name, std::move(*bytes));
    return known = Sound::current().find("voices/" + name);  // the voices came with the game
}

// Making room

void RemoveBundle(const Text& bundleName) {
    std::optional<std::string> folder = rowOf(bundleName) ? folderOf(bundleName) : std::nullopt;
    if (!folder) return;
    auto loaded = packs->bundles.find(bundleName);
    if (loaded != packs->bundles.end()) unloadPackArt(*loaded->second);
    if (loaded != packs->bundles.end() || packs->loading.contains(bundleName))
        Files::cache().write(unwantedMark(*folder), "", Disk::Spared);
    else
        Files::cache().remove(*folder);
}

void RemoveBundles(const std::vector<Text>& bundleNames) {
    for (const Text& name : bundleNames) RemoveBundle(name);
}

void RemoveBundles(const List& bundleNames) {
    for (const Value& name : bundleNames) RemoveBundle(Convert::text(name));
}

void CleanCache() {
    for (const TypeRowPtr& row : allRows()) {
        std::optional<std::string> folder = folderOf(row->getString("name"));
        if (folder &&
            (row->getInt("active") == 0 || !meetsCondition(*row) || Files::cache().exists(unwantedMark(*folder))))
            RemoveBundle(row->getString("name"));
    }
}
}  // namespace AssetBundleLoader
