#include "server/practice_game.hpp"

#include "base/value/json.hpp"
#include "server/commands/command.hpp"

Answer PracticeGame::answer(const Question& question) {
    if (question.path != "/index.php") return {"there is nothing here", 404, "text/plain"};
    Map reply = Command::run(question.form.fields["c"].text(), question.form.fields, _players);
    return {Json::write(reply)};
}
