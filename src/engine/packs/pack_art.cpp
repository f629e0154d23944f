#include "engine/packs/pack_art.hpp"

#include "base/value/json.hpp"
#include "engine/draw/sprite.hpp"
#include "engine/files/file_name.hpp"
#include "engine/puppet/puppet_kind.hpp"

void addPackArt(const std::shared_ptr<const ContentPack>& pack) {
    if (!pack->has("atlas", "json")) return;
    Sprite::addAtlas(pack->read("atlas", "json").value_or(""),
                     [pack](std::string_view file) { return pack->read(FileName::stem(file), FileName::type(file)); });

    auto json = [&](std::string_view object) {
        return pack->has(object, "json") ? Json::read(pack->read(object, "json").value_or("")) : Value();
    };
    for (const PackArchive::File& file : pack->files()) {
        if (!file.path.ends_with(".rig.json")) continue;
        std::string_view rig = FileName::stem(file.path), name = FileName::stem(rig);
        PuppetKind::add(name, json(rig), json(name));
    }
}

void unloadPackArt(const ContentPack& pack) {
    Value atlas = pack.has("atlas", "json") ? Json::read(pack.read("atlas", "json").value_or("")) : Value();
    if (const Map* pictures = atlas["pictures"].ifMap())
        for (auto& [name, place] : *pictures)
            if (Sprite::exists(name)) Sprite::find(name)->texture->unload();
}
