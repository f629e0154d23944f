#include "common/content/pictures.hpp"

#include "base/value/convert.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "common/settings/logging.hpp"
#include "data/types/rules.hpp"
#include "data/types/type_select.hpp"

SpritePtr Helpers::CreatePicture(const TemplateSource& source) {
    if (!source.bundle.empty()) return AssetBundleLoader::LoadFromBundle<Sprite>(source.bundle, source.path);
    return Sprite::exists(source.path) ? Sprite::find(source.path) : nullptr;
}

void Helpers::CreatePicture(const TemplateSource& source, std::function<void(SpritePtr)> onCreated, DiskCache disk) {
    if (source.bundle.empty() && isWebAddress(source.path))
        return RemoteImageLoader::LoadSprite(source.path, std::move(onCreated), disk);
    auto create = [source, onCreated = std::move(onCreated)] {
        if (SpritePtr picture = CreatePicture(source))
            onCreated(picture);
        else
            Log::error("there is no picture " + source.path.string());
    };
    if (source.bundle.empty()) return create();
    AssetBundleLoader::whenLoaded(source.bundle, create);
}

Picture Helpers::ResizeTexture(const Picture& src, int width, int height) {
    return src.resized(width, height);
}

namespace {
TypeRowPtr rowOf(const Map& tokenData) {
    const Value* named = tokenData.find("typeRow");
    Text row = Convert::text(Rules::lookUp(named ? *named : tokenData["rowKey"]));
    Text table = Convert::text(tokenData["rowSet"]);
    // Rows of these are "item|event".
    if (table == "club_collection_items" || table == "collection_items")
        row = row.view().substr(0, row.view().find('|'));
    TypeTablePtr rows = TypeSelect::Select(table);
    return rows ? rows->row(row) : nullptr;
}

// A map stands for a text that is found elsewhere.
Text resolved(const Value& value) {
    if (!value.ifMap()) return Convert::text(value);
    Value found = Rules::lookUp(value);
    return found.ifText() ? *found.ifText() : Text();
}
}  // namespace

Text Helpers::GetSprite(const Map& tokenData) {
    if (const Value* own = tokenData.find("sprite")) return resolved(*own);
    TypeRowPtr row = rowOf(tokenData);
    return row ? row->getString("sprite") : Text();
}

Text Helpers::GetName(const Map& tokenData, Number number) {
    if (const Value* own = tokenData.find("name")) return resolved(*own);
    TypeRowPtr row = rowOf(tokenData);
    if (!row) return {};
    const char* own = number == Number::One ? "name_one" : "name_plural";
    return row->getString(row->hasColumn(own) ? own : "name");
}
