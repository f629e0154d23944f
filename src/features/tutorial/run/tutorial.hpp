#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/life/event.hpp"
#include "data/types/type_row.hpp"

class MonoModal;
class ServerRequest;
struct TemplateSource;

namespace Zolvane::Tutorial {
class Tutorial;
class TutorialStep;
using TutorialPtr = std::shared_ptr<Tutorial>;

// A list of steps that lead the player through something, and their run: it asks the server whether it may start, keeps
// advertisements and the back key away, and plays one step after the other. It belongs to no screen, and keeps itself
// while it runs. Most callers start one through tutorial_triggers.hpp.
//
// A tutorial is a file, "tutorials/firstRound.json", and is named like it. A step has the name of its class as "kind",
// perhaps an "id" by which others jump to it, and that class's fields:
//   {"steps": [{"kind": "Blocker"}, {"kind": "Sleep", "duration": 0.5}, {"id": "end", "kind": "FlagSeen"}]}
//
// It is killed when the player comes to another screen, unless that is one of its "goes_along_to".
class Tutorial : public Tracked, public std::enable_shared_from_this<Tutorial> {
public:
    using Done = std::function<void(bool success)>;
    enum class Start { Logged, AtOnce };  // whether its row and the server are asked first
    enum class FindBy { AssetName, KeyName };
    enum class Origin { Game, Pack };  // one from a pack may call less; see ScriptAccess

    // A new one each time. None, and an error line, when it is not there or anything in it is wrong: half a tutorial
    // could lock the screen. A pack must have been loaded.
    static TutorialPtr load(const TemplateSource& source);
    static TutorialPtr read(const Text& name, std::string_view json, Origin origin = Origin::Game);

    Tutorial(Text name, std::vector<std::unique_ptr<TutorialStep>> steps);
    ~Tutorial() override;

    // `onComplete` hears true at the end, false when it ends before that or never starts, nothing when it is killed.
    void play(Done onComplete = {}, Start logStart = Start::Logged, FindBy useKey = FindBy::AssetName);
    // Without success the holds stay, for the caller to release when the screen is ready for it.
    void finish(bool success);
    void forceKill();     // leaves nothing behind
    void giveUp();        // ends it unfinished, and gives the screen back to the player
    void releaseHolds();  // on advertisements and the back key; a second call does nothing
    void pause();
    void unpause();
    // Until a guide has led him on, the player may have opened or closed a dialog: something that he had tapped before
    // everything was held for the tutorial. Then it would lead him to what is not there any more. Later only a message
    // counts: it says why that has not opened to which he was led.
    bool wasLeft() const;
    void setLedOn() { _ledOn = true; }
    // Runs a part of a step. An error in it is logged and ends the tutorial, since the step would never complete.
    void attempt(const std::function<void()>& part);

    static std::vector<TutorialPtr> Running();  // the newest last
    const Text& name() const { return _name; }
    Origin origin() const { return _origin; }
    bool isPlaying() const { return _run != nullptr; }
    bool isPaused() const { return _isPaused; }

    const std::vector<std::unique_ptr<TutorialStep>>& steps() const { return _steps; }
    int playingStep() const { return _playingStep; }
    void setPlayingStep(int index) { _playingStep = index; }  // for jumps: the next step is the one after it

    TypeRowPtr tutorialTypeRow();  // in "tutorials", or none
    std::optional<Map> displayContent();

    // What a step has found, for those after it.
    void saveToCache(const Text& key, Value object) { _objectCache.set(key, std::move(object)); }
    Value retrieveFromCache(std::string_view key) const { return _objectCache[key]; }

    Event<> onTutorialStepFinished, onTutorialPaused, onTutorialResumed;
    Event<> onKilled;

private:
    void startRequest();
    bool mayStart(TypeRow& row) const;
    void startTutorial();
    void playStep();
    void onStepComplete();
    void onScreenChange();
    void scheduleServerLog();
    void serverLog();
    void endRun(bool completed);
    std::string logName() const;

    Text _name;
    Origin _origin = Origin::Game;
    std::vector<std::unique_ptr<TutorialStep>> _steps;
    List _goesAlongTo;
    TypeRowPtr _tRow;
    FindBy _useKey = FindBy::AssetName;
    Map _objectCache;

    std::unique_ptr<Tracked> _run;  // whatever waits for this run lapses with it
    Done _onComplete;
    int _playingStep = -1;
    bool _isPaused = false;
    bool _holds = false;
    Ref<MonoModal> _place;  // the dialog in which it was asked for, or none
    bool _ledOn = false;
    bool _serverLogScheduled = false;
};

// "intro_v2" is the variant 2 of "intro"; a name without such an end has the variant -1.
struct VariantName {
    explicit VariantName(std::string_view name);
    std::string base;
    int32_t variant = -1;
};
}  // namespace Zolvane::Tutorial
