#include "features/social/records/modal_profile_trophies.hpp"

#include "base/text/format.hpp"
#include "common/base/versions.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/leaf.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "engine/text/rich_text.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/lists/mono_tray2.hpp"

using TrophyCase = ModalProfileTrophies;

const ClassInfo TrophyCase::info("ModalProfileTrophies", &MonoModalAnimated::info, makes<TrophyCase>(),
                                 {field("_trayTrophies2", &TrophyCase::_trayTrophies2)});
const ClassInfo ChickletTrophy::info("ChickletTrophy", &MonoChicklet::info, makes<ChickletTrophy>(),
                                     {field("_trophyName", &ChickletTrophy::_trophyName),
                                      field("_countText", &ChickletTrophy::_countText),
                                      field("_counter", &ChickletTrophy::_counter),
                                      field("_activeImage", &ChickletTrophy::_activeImage)},
                                     {method("tapTier", &ChickletTrophy::tapTier)});

namespace {
const DialogSample trophySample("modal_profile_trophies", [] { TrophyCase::Make(*Game::Me()); });
}  // namespace

void TrophyCase::Make(User& who, Step<TrophyCase> initialization, const Text& prefabKey) {
    MonoModal::Make<TrophyCase>(
        [who = Ref(&who), initialization = std::move(initialization)](TrophyCase& dialog) {
            dialog.initialize(*who);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

TrophyCase& TrophyCase::initialize(User& who) {
    _who = &who;
    return *this;
}

void TrophyCase::make() {
    MonoModalAnimated::make();
    trophyCaseSetup();
}

void TrophyCase::trophyCaseSetup() {
    auto trophies = TypeSelect::Select("tiered_rewards")->where("display", "=", 1)->sort("sort_order");
    _trayTrophies2->fillWith<ChickletTrophy>(trophies, [this](ChickletTrophy& trophy, const TypeRowPtr& row) {
        trophy.init(countOf(*row), row, _who->name());
    });
    if (Text medal = legacyMedal(); !medal.empty())
        _trayTrophies2->addDefaultChicklet<ChickletTrophy>(
            [&](ChickletTrophy& trophy) { trophy.setSprite(medal, _who->name()); });
}

int64_t TrophyCase::countOf(const TypeRow& trophy) const {
    bool prize = trophy.getString("category") == "prize", ribbon = trophy.getString("category") == "ribbon";
    TabulonRowPtr won = prize    ? (*_who)["tiered_rewards"]->get(trophy.id())
                        : ribbon ? (*_who)["tournament_ribbons"]->get(trophy.getInt("rank"))
                                 : nullptr;
    return won ? won->getLong("count") : 0;
}

Text TrophyCase::legacyMedal() const {
    constexpr int32_t ruleOfTheFirstReaders = 317;
    Text since = Helpers::settingString("player_levels_version", "");
    if (since.empty() || !Helpers::IsAtLeastVersion(since)) return {};
    TabulonMLPtr rule = TabulonML::Make(Helpers::settingString(ruleOfTheFirstReaders), 1, _who.get());
    auto* wearers = rule->tokens().empty() ? nullptr : dynamic_cast<TabulonMLLeaf*>(rule->tokens().front().get());
    return wearers && rule->canAfford() ? Text(wearers->data()["sprite"].text()) : Text();
}

void ChickletTrophy::init(int64_t count, const TypeRowPtr& type, const Text& userName) {
    _typeRow = type;
    _count = count;
    _name = userName;
    _trophyName->setText(type->getString("name"));
    _countText->setText(Format::grouped(count));
    _counter->setActive(count > 0);
    _activeImage->setGrey(count > 0 ? 0 : 1);
    Helpers::SetContent(_activeImage.get(), type->getString("sprite"));
}

void ChickletTrophy::setSprite(const Text& sprite, const Text& name) {
    _name = name;
    _counter->setActive(false);
    _trophyName->setText({});
    Helpers::SetContent(_activeImage.get(), sprite);
}

void ChickletTrophy::tapTier() {
    constexpr int32_t oldTop = 27, itsSuccessor = 6;
    Text name = Markup::literal(_name);
    if (!_typeRow) return ModalMessage::Make(StringLocalized("level_migration_description", {name}));
    TypeRowPtr tier = _typeRow->id() == oldTop ? TypeSelect::Select("tiered_rewards", itsSuccessor) : _typeRow;
    const char* key = _count > 0 ? "tier_reached" : "tier_not_reached";
    if (tier) ModalMessage::Make(StringLocalized(key, {name, tier->getString("name"), _count}));
}
