#pragma once

#include "engine/scene/object.hpp"

class Image;
class MonoTextLocalized;

// A tool for authors who make a new template from an old one: gives its labels and pictures their new texts and sprites
// by replacing a part of their names. The game itself never runs it.
class ContentReplacer : public Component {
    REGISTERED_CLASS
public:
    ContentReplacer() : Component(Steps::None) {}

    struct LocalizationReplacer {
        Text localizationKey;  // what the new key is made from
        Ref<MonoTextLocalized> monoTextLocalized;
    };
    struct ImageReplacer {
        Text imageName;  // a part of the sprite's name
        Ref<Image> image;
    };

    void applyLocalizationSwap();
    void applyNewImages();
    void DoneUpdatingContent() { destroyNow(); }

private:
    Text _replaceThisValue, _putInThisValue;
    std::vector<LocalizationReplacer> _replacerList;
    Text _folderPath;
    std::vector<ImageReplacer> _replaceImages;
};

template <>
struct ConvertType<ContentReplacer::LocalizationReplacer> : ConvertStruct<ContentReplacer::LocalizationReplacer> {};
template <>
struct ConvertType<ContentReplacer::ImageReplacer> : ConvertStruct<ContentReplacer::ImageReplacer> {};
