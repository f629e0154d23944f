#pragma once

#include "framework/lists/mono_chicklet.hpp"
#include "services/practice/practice_sheets.hpp"

class InputField;
class MonoTray2;
class ScrollView;

// The help desk where there is none: a conversation with somebody who always answers after a while, also when its
// window has been closed meanwhile. The device keeps what was written, for each player by himself.
namespace PracticeDesk {
void logIn(const Map& player);
void logOut();
void forget();         // the conversation
void open();           // the conversation
void openQuestions();  // and the page of questions
void tellUnread();

struct Line {
    Text text;  // of the desk: the key of its words
    bool mine;
    int64_t time;
};
std::vector<Line> lines();
void write(const std::string& text);
}  // namespace PracticeDesk

class ModalPracticeDesk : public ModalPracticeSheet {
    REGISTERED_CLASS
public:
    void make() override;

private:
    void showLines();
    void tapSend();

    Ref<MonoTray2> _lines;
    Ref<ScrollView> _window;
    Ref<InputField> _input;
    size_t _shown = 0;
};

class ChickletPracticeLine : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const PracticeDesk::Line& line);

private:
    Ref<Object> _mine, _theirs;
};
