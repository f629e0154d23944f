#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/lists/mono_chicklet.hpp"
#include "services/practice/practice_sheets.hpp"

class MonoTray2;
class StarLine;

// The pages to which the game sends its players, where there is no web site and no store: they open inside the game.
namespace PracticePages {
bool has(std::string_view address);
void open(std::string_view address);
}  // namespace PracticePages

// A page of the game's web site: common questions, terms, privacy. Its texts are "page_<name>" and, for each paragraph,
// "page_<name>_1_title" and "page_<name>_1".
class ModalPracticePage : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(const Text& name);
    void make() override;

private:
    Text _name;
    TextLocalized _title;
    Ref<MonoTray2> _paragraphs;
};

class ChickletPracticeParagraph : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const Text& key);

private:
    Ref<Label> _heading, _text;
};

// This game's page in a store, with stars to leave there; or that of another game, which is not written yet.
class ModalPracticeStore : public ModalPracticeSheet {
    REGISTERED_CLASS
public:
    static void Make(std::string_view address);

private:
    void show(const TypeRow& otherGame);
    void tapStar(int32_t stars);

    Ref<Image> _picture;
    Ref<Label> _name, _description;
    Ref<StarLine> _stars;
    TextLocalized _words;
};
