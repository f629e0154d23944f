#pragma once

#include "engine/services/scripted_outside.hpp"

// The store, the networks of advertisements, of friends and of games, the help desk and the game's web site where there
// are none: a sheet that says it is not real asks who he is or for a pretend payment, shows a short film, the
// player's scores, or what friends would be sent. Like a real store it keeps a payment, also over the game's end, until
// that is confirmed. Like a real messenger it shows messages inside the game only when the game wants them, and keeps
// cards (its fact "cards") until the player dismisses them. All else plays by the script, and so does any of these
// operations that the script has a rule for.
class PracticeServices : public ScriptedOutside, public Tracked {
public:
    PracticeServices();
    Value fact(std::string_view service, std::string_view name) override;

protected:
    void begin(int id, std::string_view service, std::string_view operation, const Map& arguments) override;

private:
    bool askNetwork(int id, std::string_view operation, const Map& arguments);  // false: it has no such operation
    void logIn(int id, const List& permissions);
    void openStore(const List& products);
    void sell(const Map& asked);
    void sellOnCanvas(int id, std::string_view address);
    void offerUnconfirmed(double seconds);
    void showFilm(const Map& show);
    void askDesk(std::string_view operation, const Map& arguments);

    void messageArrived(const Value& message);
    void showNextMessage();
    void sayCards(bool fromService);
    void forgetCard(const Value& id);

    Map _products, _scores;
    Text _showMessages = "now";  // or "later", or "never"
    std::deque<Value> _keptMessages;
    bool _showsMessage = false;
};
