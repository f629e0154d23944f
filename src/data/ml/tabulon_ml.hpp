#pragma once

#include <memory>
#include <vector>

#include "base/life/event.hpp"
#include "base/value/value.hpp"

class TabulonML;
class TabulonObject;
struct MLContext;

// Expressions are shared: whoever shows a reward keeps its leaves when the rest is gone.
using TabulonMLPtr = std::shared_ptr<TabulonML>;

// A rule of the game, written as text in a table, a setting or a reply: a cost, a payout, a condition or a goal. Can
// the player afford it, how far is it, take it, give it. Taking and giving change only the rows that are held here; the
// server does the same on its side. The root of every expression is a TabulonMLNode, all of whose tokens must hold.
//   TabulonML::Make(row.getString("cost"))->canAfford()
class TabulonML : public Tracked, public std::enable_shared_from_this<TabulonML> {
public:
    // From anything a column may hold. "1" always holds, "0" never does, nothing at all counts as "0". The level is
    // where curves are evaluated; without an object it is about the preferred player; variables are read by "var".
    static TabulonMLPtr Make(const Value& value, float level = 1, TabulonObject* who = nullptr, const List& vars = {});
    // From tokens that are there already. (Inside a Value, they would be taken at level 1 for the preferred player.)
    static TabulonMLPtr Make(const List& tokens, float level = 1, TabulonObject* who = nullptr, const List& vars = {});
    // Whether a column says anything.
    static bool HasTabulonMLContent(std::string_view text);

    ~TabulonML() override;

    virtual bool canAfford() = 0;
    virtual double progress() = 0;
    virtual double target() = 0;
    virtual double relativeOffset() = 0;  // where a goal began to count
    virtual void charge() = 0;
    virtual void pay() = 0;

    // For players: without what was there when the goal began.
    double progressHuman() { return progress() - relativeOffset(); }
    double targetHuman() { return target() - relativeOffset(); }
    float progressPercent();  // 0 to 1
    float progressPercentHuman();

    // The tokens that take part: those whose own requirement is met.
    virtual std::vector<TabulonMLPtr> tokens() { return {}; }
    virtual bool hasDisplay() { return true; }
    virtual Value asArray() = 0;  // as it would be written
    TabulonMLPtr getClone();

    // Adds a cost or a payout to this one.
    virtual void merge(const TabulonMLPtr& with) = 0;
    virtual bool isSimilarTo(TabulonML& token) = 0;
    virtual void multiplyBy(float factor) = 0;  // on a whole expression the last factor counts
    enum class Rounding { None, Near, Floor, Ceil };
    virtual void setRounding(Rounding rounding) = 0;
    void setDisplayFlags(int32_t value);  // of the tokens that are hidden
    // Whether paying the other would make this affordable. True when that cannot be told.
    bool wouldBeResolvedBy(TabulonML& other);

    // Reports changes to `onProgress`, at most one in so many seconds from each token. Ends with dispose(), or with the
    // expression.
    void activateEvents(float eventFrequency = 0);
    virtual void dispose();
    Event<TabulonML&> onProgress;

    virtual TabulonObject* who();  // none before anybody is signed in
    float funcLevel() const;
    const List& vars() const;
    float eventFrequency() const;
    Text ml;  // the text it was made from, if any

    // What a value inside a token stands for: a number, a curve, a variable, a moment, a row's text …
    Value getSpecial(const Value& value);

    static int ActiveZMLs();  // expressions that report changes now

    // For owners of tokens. What was stopped can be activated again.
    void stopEvents();
    virtual void addEventListeners() {}
    virtual void removeEventListeners() {}
    void sendProgress();

protected:
    explicit TabulonML(std::shared_ptr<MLContext> context);

    std::shared_ptr<MLContext> _context;
    std::weak_ptr<TabulonML> _parent;

    bool reporting() const { return _events && !_eventsTemporarilyOff; }
    virtual bool throttled() const { return eventFrequency() > 0; }

private:
    void waitForQuiet();
    void afterTemporaryOff();

    bool _events = false;
    bool _eventsTemporarilyOff = false;
    bool _disposed = false;
    double _offProgress = 0;
};
