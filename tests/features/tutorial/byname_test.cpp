/*
 * Plays tutorial steps that name a class, method, function or variable by text, and reads what was
 * called from a component made for the purpose. Probe puts its members on the script registry; a
 * played step looks one up and turns its words into arguments, and the member adds a word to the
 * shared string said. The tests compare that string with what the tutorial told at its end and
 * with the log. They empty these between cases, since one Probe serves a whole table of steps.
 */
#include "base/registry/script_access.hpp"
#include "framework/screens/context.hpp"
#include "tests/features/tutorial/tutorial_fixture.hpp"

namespace {
// What tutorials reach into here. Its members tell what happened to them.
class Probe : public Component {
    // The tables behind this are filled in at Probe::info below.
    REGISTERED_CLASS
public:
    // Static, so that spend can write to it without an instance and a test can still read it after
    // its Probe is destroyed. The handle is const, but what it points to is not.
    static inline const PerWorld<std::string> said;
    static inline const PerWorld<int32_t> _Level;

    bool isReady() { return _ready; }
    // The comma notes the call first and then returns true. A search for isReady that stopped at
    // this longer name would leave "wrong " in said.
    bool isReadyForTutorial() { return *said += "wrong ", true; }
    void showTray(bool open) { *said += open ? "open " : "shut "; }
    // The speed is written only when open is false: false with 7 gives "7 ", so one word proves
    // that both arguments arrived and in their order.
    void showTray2(bool open, int32_t speed) { *said += open ? "fast " : std::to_string(speed) + " "; }
    static int32_t choose(int32_t step) { return step; }
    static void spend(int32_t amount) { *said += "spent" + std::to_string(amount) + " "; }
    Object* place() { return &object(); }

    bool _ready = false;
};
// The names in quotes are what steps look up: showTrayAt leads to showTray2. The longer names
// isReadyForTutorial and showTrayAt stand ahead of isReady and showTray, so taking the first name
// that begins alike would call the wrong one.
const ClassInfo Probe::info("Probe", &Component::info, makes<Probe>(), {field("_ready", &Probe::_ready)},
                            {method("isReadyForTutorial", &Probe::isReadyForTutorial),
                             method("isReady", &Probe::isReady), method("showTrayAt", &Probe::showTray2),
                             method("showTray", &Probe::showTray), method("place", &Probe::place)},
                            {function("choose", &Probe::choose), function("spend", &Probe::spend)});
// Names what a tutorial from a pack may call here: choose and showTray. spend and
// isReadyForTutorial are left out, and the pack test counts on that. A new member that packs
// should reach must be added to this list.
const ScriptAccess probeAccess(Probe::info, {"choose", "showTray"}, {variable<Probe::_Level>("_Level")});

// The comma before fields is already written, so fields must hold at least one JSON pair.
std::string says(const std::string& kind, const std::string& fields) {
    return R"({"kind": ")" + kind + R"(", "className": "Probe", )" + fields + "}";
}
}  // namespace

TEST_F(TutorialTest, ItCallsWhatIsClosestToItsWordsWithItsWordsAsArguments) {
    Object::make("probe").add<Probe>();
    struct Case {
        std::string step;
        const char *said, *error;
    };
    // "True" is read as true, and "more" is dropped because showTray takes one argument. An
    // opening bracket ends the name, so "showTray(" does not reach showTrayAt. A scene object that
    // is not there calls nothing, yet the step ends well. The delimiter j is needed because
    // showTray(flag) puts a bracket right before a quote, which would close a plain raw string.
    const Case cases[] = {
        {says("CallComponentMethod", R"j("methodName": "showTray(flag)", "parameters": ["True", "more"])j"), "open ",
         ""},
        {says("CallComponentMethod", R"("methodName": "showTrayAt(", "parameters": ["false", "7"])"), "7 ", ""},
        {says("CallComponentMethod", R"("methodName": "showTray(", "sceneObjectName": "gone", "parameters": ["true"])"),
         "", ""},
        {says("CallStaticMethod", R"("methodName": "spend", "parameters": ["5"])"), "spent5 ", ""},
        {says("CallStaticMethod", R"("methodName": "spend", "parameters": ["five"])"), "", "\"five\" is no int"},
        {says("CallStaticMethod", R"("methodName": "spend")"), "", "takes more parameters"},
        {says("CallStaticMethod", R"("methodName": "steal")"), "", "Couldn't find method steal on Probe"},
        {R"({"kind": "CallStaticMethod", "className": "Nobody"})", "", "there is no class \"Nobody\""},
    };
    for (const Case& each : cases) {
        tutorial("t", each.step)->play(tellsEnd(), Tutorial::Start::AtOnce);
        // An empty error begins with the null character, which counts as false, so those cases
        // expect "done ".
        EXPECT_EQ(take(), *each.error ? "refused " : "done ") << each.step;
        EXPECT_EQ(std::exchange(*Probe::said, {}), each.said) << each.step;
        EXPECT_THAT(std::exchange(logged, {}), testing::HasSubstr(each.error)) << each.step;
        EXPECT_FALSE(AdPlayer::Paused()) << each.step;
    }
    // The value is the text "5" and the variable an int32_t, so the step has to convert it.
    tutorial("t", says("SetStaticVariable", R"("variableName": "_Level", "value": "5")"))
        ->play({}, Tutorial::Start::AtOnce);
    EXPECT_EQ(*Probe::_Level, 5);
}

TEST_F(TutorialTest, OneFromAPackCallsOnlyWhatIsHarmless) {
    Object::make("probe").add<Probe>();
    // The tutorial is read straight from text, because the origin has to be given as Pack. The
    // steps run as three tutorials, so that one refusal cannot keep the next step from being
    // tried.
    for (const std::string& step : {says("CallStaticMethod", R"("methodName": "spend", "parameters": ["5"])"),
                                    says("CallComponentMethod", R"("methodName": "isReadyForTutorial")"),
                                    says("CallComponentMethod", R"("methodName": "showTray", "parameters": ["true"])")})
        Tutorial::read("t", R"({"steps": [)" + step + "]}", Tutorial::Origin::Pack)->play({}, Tutorial::Start::AtOnce);
    EXPECT_EQ(*Probe::said, "open ");
    EXPECT_THAT(std::exchange(logged, {}),
                testing::AllOf(testing::HasSubstr("method spend"), testing::HasSubstr("method isReadyForTutorial")));
}

TEST_F(TutorialTest, AFunctionChoosesTheStepThatComesNext) {
    // The choice goes to choose as its parameter and comes back as an index into
    // targetTutorialSteps.
    auto jump = [&](const char* choice) {
        return says("Goto", R"("methodName": "choose", "targetTutorialSteps": ["elsewhere", "end"], "parameters": [")" +
                                std::string(choice) + "\"]");
    };
    const std::string steps = "," + forever + R"(, {"id": "end", "kind": "EventConditional"})";
    // The steps are 0 the jump, 1 forever and 2 "end". Choice 1 picks "end" and lands on 2. Choice
    // 0 picks "elsewhere", an id that no step has, and 2 and -1 lie outside the list of two; these
    // go on to step 1.
    for (auto [choice, step] : {std::pair{"1", 2}, {"0", 1}, {"2", 1}, {"-1", 1}}) {
        TutorialPtr played = tutorial("t", jump(choice) + steps);
        played->play({}, Tutorial::Start::AtOnce);
        EXPECT_EQ(played->playingStep(), step) << choice;
        played->forceKill();
    }
    // Back to itself, for ever, without stopping the game.
    TutorialPtr round = tutorial("t", R"({"id": "end", "kind": "TrackingStep"},)" + jump("1"));
    round->play({}, Tutorial::Start::AtOnce);
    frames(5);
    EXPECT_TRUE(round->isPlaying());
    round->forceKill();
}

TEST_F(TutorialTest, ItWaitsForAMemberToBeTrueAndForItsComponentTenSecondsAtMost) {
    const std::string wait = says("WaitForBoolComponent", R"("memberName": "isReady", "memberType": "Method")");
    tutorial("t", wait)->play(tellsEnd(), Tutorial::Start::AtOnce);
    seconds(9);
    Probe& probe = Object::make("probe").add<Probe>();
    // Far more than ten seconds, to show that the limit is on the component's coming and not on
    // its member's turning true.
    seconds(20);
    EXPECT_EQ(take(), "");
    probe._ready = true;
    frames(2);
    // said must add nothing here: "wrong " would mean that isReadyForTutorial had been asked
    // instead of isReady.
    EXPECT_EQ(take() + *Probe::said, "done ");

    probe.object().destroy();
    frames(2);
    tutorial("t", wait)->play(tellsEnd(), Tutorial::Start::AtOnce);
    seconds(11);
    EXPECT_EQ(take(), "refused ");
    EXPECT_THAT(std::exchange(logged, {}), testing::HasSubstr("the component Probe is not there"));
    EXPECT_FALSE(AdPlayer::Paused());
}
