#pragma once

#include "engine/template/template.hpp"

// A page of the developers' menu on which one kind of motion can be tried: a stage, a button that plays it, and a
// slider for each of its numbers. Each page is a template under dev/ with a subclass of this.
class Tryout : public Component {
    REGISTERED_CLASS
public:
    void playAgain() { play(); }

protected:
    struct Parameter {
        Text name;
        float value, least, most;
        bool whole = false;
        std::vector<Text> choices = {};  // what the whole numbers mean
    };
    virtual std::vector<Parameter> parameters() const { return {}; }
    virtual void play() = 0;

    void onStarted() override;
    double number(std::string_view parameter) const;
    int choice(std::string_view parameter) const { return static_cast<int>(number(parameter)); }
    Object* stage(std::string_view path) const { return _stage ? _stage->child(path) : nullptr; }
    template <class T>
    T* on(std::string_view path) const {
        Object* found = stage(path);
        return found ? found->getBelow<T>() : nullptr;
    }

private:
    void addControl(const Parameter& parameter, size_t index);

    // Authored.
    Ref<Object> _stage, _controls;
    TemplateRef _control;
    Map _values;  // to begin with: {"Copies": 3}

    std::vector<Parameter> _parameters;
};
