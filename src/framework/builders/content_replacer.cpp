/*
 * Gives labels new localization keys and pictures new sprites by plain substring matching, from
 * lists filled in on the component. The two passes do not depend on each other, and each logs an
 * error and changes nothing when a text it needs is empty. DoneUpdatingContent then removes the
 * component from its object.
 */
#include "framework/builders/content_replacer.hpp"

#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "common/localization/mono_text_localized.hpp"
#include "engine/draw/image.hpp"
#include "engine/files/files.hpp"

template <>
const std::vector<Field> ConvertStruct<ContentReplacer::LocalizationReplacer>::fields{
    field("_localizationKey", &ContentReplacer::LocalizationReplacer::localizationKey),
    field("_monoTextLocalized", &ContentReplacer::LocalizationReplacer::monoTextLocalized)};
template <>
const std::vector<Field> ConvertStruct<ContentReplacer::ImageReplacer>::fields{
    field("_imageName", &ContentReplacer::ImageReplacer::imageName),
    field("_image", &ContentReplacer::ImageReplacer::image)};

const ClassInfo ContentReplacer::info("ContentReplacer", &Component::info, makes<ContentReplacer>(),
                                      {field("_replaceThisValue", &ContentReplacer::_replaceThisValue),
                                       field("_putInThisValue", &ContentReplacer::_putInThisValue),
                                       field("_replacerList", &ContentReplacer::_replacerList),
                                       field("_folderPath", &ContentReplacer::_folderPath),
                                       field("_replaceImages", &ContentReplacer::_replaceImages)},
                                      {method("applyLocalizationSwap", &ContentReplacer::applyLocalizationSwap),
                                       method("applyNewImages", &ContentReplacer::applyNewImages),
                                       method("DoneUpdatingContent", &ContentReplacer::DoneUpdatingContent)});

void ContentReplacer::applyLocalizationSwap() {
    if (_replaceThisValue.empty() || _putInThisValue.empty())
        return Log::error("'Put In This Value' and 'Replace This Value' need to both be filled out to run this tool");
    // The new key is made from the entry's own localizationKey and not from what the label shows
    // now, so a second run gives the same result. With "old" to be replaced by "new", "old_title"
    // becomes "new_title".
    for (const LocalizationReplacer& entry : _replacerList)
        if (entry.monoTextLocalized)
            entry.monoTextLocalized->textDisplay().setKey(
                Strings::replace(entry.localizationKey, _replaceThisValue, _putInThisValue));
}

void ContentReplacer::applyNewImages() {
    if (_folderPath.empty()) return Log::error("'Folder Path' needs to be filled out to run this tool");
    std::vector<std::string> files = Files::resources().list(_folderPath);
    // A side file carries its picture's name too, so it would match below and be decoded in the
    // picture's place.
    std::erase_if(files, [](const std::string& file) { return file.find(".meta") != file.npos; });
    // The first file in the order of the listing wins: "star" takes "star_big.png" if that comes
    // before "star.png". A picture without a match keeps its sprite.
    for (const ImageReplacer& entry : _replaceImages)
        for (const std::string& file : files)
            if (entry.image && file.find(entry.imageName.view()) != file.npos) {
                auto bytes = Files::resources().read(file);
                // A file that cannot be read leaves the old sprite, and the search ends there all
                // the same.
                if (bytes) entry.image->setSprite(Sprite::decode(*bytes, file));
                break;
            }
}
