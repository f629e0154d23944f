#pragma once

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "net/pipeline/asked_link.hpp"
#include "net/pipeline/posting.hpp"

// One call to the game server: a command's name and parameters on the way there, and what came back. Requests of one
// frame travel together when they can; the others wait for each other, in order. Features do not make requests, they
// use the commands of ServerBase and Server; what they see of one is what their callback is given.
class ServerRequest : public Posting {
public:
    using Callback = std::function<void(const ServerRequest&)>;

    // The result: 1 is success. 0 also when there was no readable answer.
    int32_t code() const;
    bool wasSuccessful() const { return code() == 1; }
    // The reply, or this request's part of the reply to several: a map or none.
    const Value& parsed() const { return _parsed; }
    const Value& operator[](std::string_view key) const { return _parsed[key]; }
    const std::string& raw() const { return _raw; }  // empty for a request that travelled with others

    const Text& method() const { return _options.method; }
    const Map& data() const { return _options.data; }  // with what was added for the way

    enum class SendBehaviour {
        InQueue,    // waits until the one before it was answered
        Immediate,  // goes past the queue
        InPassing,  // in the queue, but the one after it does not wait for it
    };
    enum class Batchability {
        AutoDetect,
        DoNotBatch,  // alone, and without statistics
        Batchable,   // may travel with others
    };
    struct Options {
        Text method = {};
        Map data = {};                                       // texts, in the order in which they are sent
        Callback onBeforeProcess = {}, onAfterProcess = {};  // before and after the reply has changed the game's data
        SendBehaviour sendBehaviour = SendBehaviour::InQueue;
        Batchability batchability = Batchability::AutoDetect;
        bool sendTabulonEvents = true;  // while the reply changes the data
        bool process = true;            // whether it may change the data at all
        bool isEditor = false;          // carries a developer's credential
        std::string endpointOverride = {};
        std::vector<HttpField> fileUploads = {};
        bool outlivesGame = false;  // for what only the device knows: see `Unanswered`
        std::string key = {};       // with which an earlier start has sent it
    };
    // Sends it, or puts it into the queue; nobody has to keep it.
    static void Send(Options options);
    // For a callback that nothing was sent for: a request with code 0 and no answer.
    static std::shared_ptr<const ServerRequest> unsent(const Text& method);

    static bool QueueEmpty();   // nothing waits; something may be on its way
    static bool AllAnswered();  // nor is anything on its way
    // Whether somebody waits for an answer to this command, with these among its parameters. It changes before the
    // callback is called that the answer has.
    static bool IsAsked(std::string_view method, const Map& parameters = {});
    static inline const PerWorld<Event<>> OnAskedChange;

    // For whatever opens over the screen. While the callback of a reply runs for which the player has not waited, it is
    // put off until he is free, and this is true.
    static bool PutOff(const Action& open);

    // After either of the first two nothing that waits in the queue is sent any more, unless a ban ends.
    static inline const PerWorld<Event<>> OnOldVersion;
    static inline const PerWorld<Event<const Text&, int32_t>> OnUserBanned;  // why, and until when
    // Four attempts have failed: the player decides when `retry` is called.
    static inline const PerWorld<Event<Action>> OnSocketError;

    // Changes the game's data as a reply says: "ins" are the changes, "rowSets" names the sets of rows that come whole,
    // so that what it does not mention goes. Throws GameError at the first thing wrong; then no row goes.
    static void ProcessResponse(const Value& reply);

    explicit ServerRequest(Options options);  // without sending it

    void run() override;
    bool inPassing() const { return _options.sendBehaviour == SendBehaviour::InPassing; }
    bool batchable() const { return _options.batchability == Batchability::Batchable; }
    bool mayTravelWith(const ServerRequest& other) const;
    bool asks(std::string_view method, const Map& parameters) const;

private:
    friend class BatchServerRequest;

    void answered(const std::string& reply) override;
    void writeEnvelope();
    Text credential() const;
    void finish();
    void call(Callback& callback) const;  // and lets go of it: whoever it holds may keep this reply in turn

    Options _options;
    Text _player, _auth;  // who was signed in when it was made
    std::shared_ptr<AskedFor> _asked;
    std::string _raw;
    Value _parsed;
    List _events, _stats;  // what has travelled with earlier attempts goes again with the next
};
