#pragma once

#include <unordered_map>

#include "engine/scene/component.hpp"
#include "engine/template/template.hpp"

class Context;

// The root of the one scene, "Game": opens the screens, by the names of their templates. Each switch loads the scene
// anew and so makes a new root; what has to outlive that is kept by Game.
class GameRoot : public Component {
    REGISTERED_CLASS
public:
    // The root made last, while it lives.
    static GameRoot* current();

    // Opens the first screen, or the one that a switch leads to.
    void ready();
    // Opens a screen in place of the open one; the lobby when no template has that name.
    Context* toContext(const Text& name);
    bool has(const Text& name) const { return _byName.count(name) > 0; }
    void clearContext();
    Context* context() const { return _context.get(); }

private:
    void onCreated() override;
    void onStarted() override;

    std::vector<TemplateRef> _contexts;
    Text _contextFolder;  // all of its templates are screens too
    Text _initialContext = "contextWelcome";

    std::unordered_map<Text, std::shared_ptr<const Template>> _byName;
    Ref<Context> _context;
};
