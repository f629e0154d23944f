#pragma once

#include "engine/puppet/puppet.hpp"

// Ties its object to a puppet's joint: a label on a banner, a light in a hand. The object keeps the place that it has
// beside the character as it was drawn, and moves, turns and scales with the joint. It belongs below the puppet.
class JointFollower : public Component {
    REGISTERED_CLASS
public:
    JointFollower() : Component(Steps::All) {}
    void follow(Puppet& puppet, const Text& joint);

protected:
    void onStarted() override;

private:
    void update();

    Ref<Puppet> _puppet;
    Text _joint;

    ScopedConnection _connection;
    int _index = -1;
    Vec2 _point, _scale;  // at rest
    float _rotation = 0;
};
