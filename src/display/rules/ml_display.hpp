#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "display/rules/token_item.hpp"
#include "engine/template/template.hpp"

class TabulonMLLeafAbstract;

// Whatever can be filled with the tokens of an expression.
class MLDisplayBase : public Component {
    REGISTERED_CLASS
public:
    virtual void fillDisplay(const TabulonMLPtr& ml) { (void)ml; }
};

// Shows a price, a reward or a payout as a row of items, one for each token, below its own object, whose layout places
// them. Filters pick other items for some tokens, hide them, or fold them into one.
//   display->show(TabulonML::Make(row->getString("payout")));
//   display->aToB({.callback = whileAlive(this, [this] { close(); })});
class MLDisplay : public MLDisplayBase {
    REGISTERED_CLASS
public:
    // The first one that fits a token decides which item it gets: none without a template.
    struct Filter {
        struct Pair {
            Text _key, _value;
            std::vector<Text> _values;  // others that fit as well

            bool fits(const Map& token) const;
        };
        bool fits(const Map& token) const;  // every pair does
        TabulonMLPtr groupOf(double sum) const;

        TemplateRef _templateOverride;
        std::vector<Pair> _pairs;
        bool _group = false;   // folds its tokens into one, of generic power-ups
        Text _spriteOverride;  // of that one
    };

    enum class Shown { Replace, Keep };
    void show(const TabulonMLPtr& payout, Shown before = Shown::Replace);
    void fillDisplay(const TabulonMLPtr& ml) override { show(ml); }
    void clear(bool immediate = false);
    void removeChicklet(Object* chicklet);  // leaves it where it is

    // Lets all items fly that have not done so. The callback comes with the last one's landing, or at once when there
    // is none left to fly.
    struct Flight {
        Action callback = {};
        float duration = 0.6f;
        bool disableOrigin = false;  // the items themselves vanish
        bool center = false;         // by way of the middle of the screen
    };
    void aToB(Flight flight);

    std::vector<Object*> chicklets() const;
    const TabulonMLPtr& totalML();  // all that was shown since it was last replaced, with what is hidden

    const TemplateRef& ChickletTemplateDefault() const { return _chickletTemplate; }
    void setChickletTemplateDefault(const TemplateRef& chicklet) { _chickletTemplate = chicklet; }
    bool disableSpriteOverrides() const { return _disableSpriteOverrides; }
    void setDisableSpriteOverrides(bool disable) { _disableSpriteOverrides = disable; }

private:
    using Leaf = std::shared_ptr<TabulonMLLeaf>;
    TabulonMLPtr group(TabulonMLPtr payout) const;
    void showLeaf(const Leaf& leaf);
    void showCell(const Leaf& leaf);
    void showAbstract(TabulonMLLeafAbstract& token);
    Object* createItem(const Map& token);
    void updateEmptyState();

    // Authored.
    TemplateRef _chickletTemplate;
    Ref<Object> _emptyStateObject;  // shown while there is nothing else
    bool _disableSpriteOverrides = false;
    std::vector<Filter> _filters;

    std::vector<Ref<Object>> _chicklets;
    TabulonMLPtr _totalML;
};

template <>
struct ConvertType<MLDisplay::Filter::Pair> : ConvertStruct<MLDisplay::Filter::Pair> {};
template <>
struct ConvertType<MLDisplay::Filter> : ConvertStruct<MLDisplay::Filter> {};
