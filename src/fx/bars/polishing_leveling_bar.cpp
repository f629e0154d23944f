#include "fx/bars/polishing_leveling_bar.hpp"

#include <cmath>

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/format/numbers.hpp"
#include "data/types/type_select.hpp"

namespace {
using Display = PolishingLevelingBar::InternalDisplay;
const EnumNames<Display> displayNames("PolishingLevelingBar.InternalDisplay", {{"Detailed", Display::Detailed},
                                                                               {"Percent", Display::Percent},
                                                                               {"Currency", Display::Currency}});

std::string money(int cents) {
    return "$" + Format::fixed(cents / 100.0, 2);
}
}  // namespace

const ClassInfo PolishingLevelingBar::info(
    "PolishingLevelingBar", &Component::info, makes<PolishingLevelingBar>(),
    {field("_typeTableName", &PolishingLevelingBar::_typeTableName),
     field("_typeTableXPColumn", &PolishingLevelingBar::_typeTableXPColumn),
     field("_typeTableLevelColumn", &PolishingLevelingBar::_typeTableLevelColumn),
     field("_internalTextPro", &PolishingLevelingBar::_internalTextPro),
     field("_internalDisplay", &PolishingLevelingBar::_internalDisplay),
     field("_levelTextPro", &PolishingLevelingBar::_levelTextPro),
     field("_foreground", &PolishingLevelingBar::_foreground),
     field("_tabulonMLProgress", &PolishingLevelingBar::_tabulonMLProgress),
     field("_tweenSpeed", &PolishingLevelingBar::_tweenSpeed),
     field("_tabulonMLCurrentLevel", &PolishingLevelingBar::_tabulonMLCurrentLevel)});

PolishingLevelingBar::PolishingLevelingBar() : _barTween(*this) {}

void PolishingLevelingBar::onCreated() {
    _barTween.onLevelChange.add(this, &PolishingLevelingBar::onTweenLevelChange);
    if (!_tabulonMLCurrentLevel.ml.empty()) {
        _zmlLevel = _tabulonMLCurrentLevel.render();
        _zmlLevel->activateEvents();
        _zmlLevel->onProgress.add(this, [this](TabulonML&) { showLevelOfRule(); });
    }
    if (!_tabulonMLProgress.ml.empty()) {
        _zml = _tabulonMLProgress.render();
        _zml->activateEvents();
        _zml->onProgress.add(this, [this](TabulonML& rule) { tweenTo(static_cast<int>(rule.progress())); });
        setXP(static_cast<int>(_zml->progress()));
    }
}

void PolishingLevelingBar::onDestroyed() {
    for (auto* rule : {&_zml, &_zmlLevel})
        if (auto ended = std::exchange(*rule, {})) ended->dispose();
    _barTween.dispose();
}

// The last of the rows that these points have reached.
TypeRow* PolishingLevelingBar::rowAt(int xp) const {
    TypeRow* reached = nullptr;
    for (TypeRow& row : TypeSelect::Select(_typeTableName))
        if (row.getInt(_typeTableXPColumn) <= xp && (!reached || row.id() > reached->id())) reached = &row;
    return reached;
}

int PolishingLevelingBar::xpToLevel(int xp) const {
    TypeRow* row = rowAt(xp);
    return row ? row->getInt(_typeTableLevelColumn) : 0;
}

float PolishingLevelingBar::xpToLevelProgress(int xp) const {
    TypeRow* row = rowAt(xp);
    std::optional<int> next = xpNeededForLevel(row ? row->id() + 1 : 1);
    return share(xp, row ? row->getInt(_typeTableXPColumn) : 0, next);
}

float PolishingLevelingBar::share(int xp, std::optional<int> from, std::optional<int> to) {
    if (!from || !to || *to <= *from) return 1;
    return std::clamp(static_cast<float>(xp - *from) / static_cast<float>(*to - *from), 0.f, 1.f);
}

std::optional<int> PolishingLevelingBar::xpNeededForLevel(int level) const {
    TypeTablePtr table = TypeSelect::Select(_typeTableName);
    TypeRow* row = table ? table->find(level) : nullptr;
    return row ? std::optional(row->getInt(_typeTableXPColumn)) : std::nullopt;
}

std::optional<int> PolishingLevelingBar::xpNeededForNextLevel(int xp) const {
    TypeTablePtr table = TypeSelect::Select(_typeTableName);
    TypeRow* row = table ? table->firstWhere(_typeTableLevelColumn, std::to_string(xpToLevel(xp))) : nullptr;
    return xpNeededForLevel(row ? row->id() + 1 : 1);
}

int PolishingLevelingBar::maxLevel() const {
    TypeTablePtr table = TypeSelect::Select(_typeTableName);
    return table ? static_cast<int>(std::lrint(table->max(_typeTableLevelColumn))) : 0;
}

void PolishingLevelingBar::setXP(int xp) {
    _xp = xp;
    if (_zmlLevel)
        showLevelOfRule();
    else
        setLevelText(Format::grouped(xpToLevel(xp)));

    int ruled = _zmlLevel ? static_cast<int>(_zmlLevel->progress()) : 0;
    std::optional<int> next = _zmlLevel ? xpNeededForLevel(ruled + 1) : xpNeededForNextLevel(xp);
    if (_foreground)
        _foreground->setFillAmount(_zmlLevel ? share(xp, xpNeededForLevel(ruled), next) : xpToLevelProgress(xp));
    if (next)
        setInternalText(xp, *next);
    else
        setInterNalTextValue(topLevelText(xp));
}

Text PolishingLevelingBar::topLevelText(int xp) const {
    switch (_internalDisplay) {
        case InternalDisplay::Percent:
            return Helpers::Percent("100");
        case InternalDisplay::Currency:
            return money(xp);
        case InternalDisplay::Detailed:
            break;
    }
    return std::to_string(xp);
}

void PolishingLevelingBar::setLevelText(const Text& text) {
    if (_levelTextPro) _levelTextPro->setText(text);
}
void PolishingLevelingBar::setInterNalTextValue(const Text& text) {
    if (_internalTextPro) _internalTextPro->setText(text);
}
void PolishingLevelingBar::setInternalText(int numerator, int denominator) {
    switch (_internalDisplay) {
        case InternalDisplay::Detailed:
            return setInterNalTextValue(std::to_string(numerator) + "/" + std::to_string(denominator));
        case InternalDisplay::Currency:
            return setInterNalTextValue(money(numerator) + "/" + money(denominator));
        case InternalDisplay::Percent:
            return setInterNalTextValue(Format::percent(xpToLevelProgress(_xp)));
    }
}

void PolishingLevelingBar::showLevelOfRule() {
    setLevelText(Format::general(_zmlLevel->progress()));
}
void PolishingLevelingBar::onTweenLevelChange(int level) {
    if (_zmlLevel)
        showLevelOfRule();
    else
        setLevelText(Format::grouped(level));
}
