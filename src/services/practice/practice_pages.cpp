#include "services/practice/practice_pages.hpp"

#include <span>

#include "common/content/content_slot.hpp"
#include "common/localization/localizations.hpp"
#include "data/types/type_select.hpp"
#include "display/connection/above_all.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/core/pop_up.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "services/practice/practice_web_store.hpp"
#include "services/ratings/star_line.hpp"

const ClassInfo ModalPracticePage::info("ModalPracticePage", &MonoModalAnimated::info, makes<ModalPracticePage>(),
                                        {field("_title", &ModalPracticePage::_title),
                                         field("_paragraphs", &ModalPracticePage::_paragraphs)});
const ClassInfo ChickletPracticeParagraph::info("ChickletPracticeParagraph", &MonoChicklet::info,
                                                makes<ChickletPracticeParagraph>(),
                                                {field("_heading", &ChickletPracticeParagraph::_heading),
                                                 field("_text", &ChickletPracticeParagraph::_text)});
const ClassInfo ModalPracticeStore::info("ModalPracticeStore", &ModalPracticeSheet::info, makes<ModalPracticeStore>(),
                                         {field("_picture", &ModalPracticeStore::_picture),
                                          field("_name", &ModalPracticeStore::_name),
                                          field("_description", &ModalPracticeStore::_description),
                                          field("_stars", &ModalPracticeStore::_stars),
                                          field("_words", &ModalPracticeStore::_words)},
                                         {method("tapStar", &ModalPracticeStore::tapStar)});

namespace {
constexpr std::string_view webSite = "https://marigale.example/";
constexpr std::pair<std::string_view, const char*> pages[] = {
    {"terms", "terms"}, {"privacy", "privacy"}, {"faq", "faq"}, {"support", "faq"}, {"page", "fans"}};
constexpr std::string_view webStores[] = {"https://store.marigale.example/", "https://dev.store.marigale.example/"};
constexpr std::string_view stores[] = {"market://", "amzn://", "itms-apps://", "https://apps.apple.com/"};

// Empty when the web site has no such page.
Text pageAt(std::string_view address) {
    if (!address.starts_with(webSite)) return {};
    for (auto [path, name] : pages)
        if (address.substr(webSite.size()) == path) return name;
    return {};
}

bool isOneOf(std::span<const std::string_view> sites, std::string_view address) {
    return std::ranges::any_of(sites, [&](std::string_view site) { return address.starts_with(site); });
}

// None for this one.
TypeRowPtr gameAt(std::string_view address) {
    if (!TypeSelect::Exists("more_games")) return {};
    for (TypeRow& game : TypeSelect::Select("more_games"))
        for (auto& [column, value] : game.columns())
            if (column.view().ends_with("_url") && value.text() == address) return game.shared();
    return {};
}

const DialogSample pageSample("modal_practice_page", [] { ModalPracticePage::Make("faq"); });
const DialogSample storeSample("modal_practice_store", [] { ModalPracticeStore::Make("market://details"); });
}  // namespace

bool PracticePages::has(std::string_view address) {
    return !pageAt(address).empty() || isOneOf(webStores, address) || isOneOf(stores, address) || gameAt(address);
}

void PracticePages::open(std::string_view address) {
    if (isOneOf(webStores, address)) return ModalPracticeWebStore::Make();
    Text page = pageAt(address);
    page.empty() ? ModalPracticeStore::Make(address) : ModalPracticePage::Make(page);
}

// The web site

void ModalPracticePage::Make(const Text& name) {
    MonoModal::Make<ModalPracticePage>(
        [name](ModalPracticePage& page) {
            page._name = name;
            page.setLayer(ModalScreenTransition::topLayer());
        },
        "modal_practice_page");
}

void ModalPracticePage::make() {
    MonoModalAnimated::make();
    std::string key = "page_" + _name.string();
    _title.setKey(key);
    std::vector<Text> paragraphs;
    for (int i = 1; Localizations2::Find(key + "_" + std::to_string(i)); ++i)
        paragraphs.push_back(key + "_" + std::to_string(i));
    _paragraphs->fillWith<ChickletPracticeParagraph>(
        paragraphs, [](ChickletPracticeParagraph& row, const Text& paragraph) { row.init(paragraph); });
}

void ChickletPracticeParagraph::init(const Text& key) {
    _heading->setText(Localizations2::Get(key.string() + "_title"));
    _text->setText(Localizations2::Get(key));
}

// The store

// By its template's place: a game that is too old is sent here before there are tables.
void ModalPracticeStore::Make(std::string_view address) {
    TypeRowPtr otherGame = gameAt(address);
    PopUp::open<ModalPracticeStore>(
        "modal/modalPracticeStore",
        [otherGame](ModalPracticeStore& page) {
            page._words.apply({});
            page._description->setText(StringLocalized("practice_store_text").value());
            if (otherGame) page.show(*otherGame);
            page.setLayer(ModalScreenTransition::topLayer());
            showAboveAll(page);  // a game that is too old says so above all else
        },
        [] {});
}

void ModalPracticeStore::show(const TypeRow& otherGame) {
    _stars->object().setActive(false);
    _words.setKey("practice_store_unwritten");
    Helpers::SetContent(_picture.get(), otherGame.getRaw("icon"));
    _name->setText(otherGame.getString("name"));
    _description->setText(otherGame.getString("description"));
}

void ModalPracticeStore::tapStar(int32_t stars) {
    if (_stars->lit() > 0) return;
    _stars->light(stars);
    _words.setKey("practice_store_thanks");
}
