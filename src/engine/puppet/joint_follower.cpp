#include "engine/puppet/joint_follower.hpp"

#include <numbers>

#include "base/log/log.hpp"
#include "engine/scene/object.hpp"

const ClassInfo JointFollower::info("JointFollower", &Component::info, makes<JointFollower>(),
                                    {field("_puppet", &JointFollower::_puppet),
                                     field("_joint", &JointFollower::_joint)});

void JointFollower::onStarted() {
    Puppet* puppet = _puppet ? _puppet.get() : object().getAbove<Puppet>();
    if (puppet) follow(*puppet, _joint);
}

void JointFollower::follow(Puppet& puppet, const Text& joint) {
    _puppet = &puppet;
    _joint = joint;
    _index = puppet.joint(joint);
    if (_index < 0) Log::error("\"" + puppet.puppet().string() + "\" has no joint \"" + joint.string() + "\"");
    _point = puppet.jointPlace(-1).inverse().apply(puppet.object().toLocal(object().worldPosition()));
    _scale = object().scale();
    _rotation = object().rotation();
    _connection = puppet.onPosed.add(this, [this] { update(); });
    update();
}

void JointFollower::update() {
    if (!_puppet) return;
    Affine rest = _puppet->jointPlace(-1), now = _puppet->jointPlace(_index);
    object().setWorldPosition(_puppet->object().toWorld(now.apply(_point)));
    object().setRotation(_rotation + std::atan2(now.yx, now.xx) * 180 / std::numbers::pi_v<float>);
    float growth = Vec2{now.xx, now.yx}.length() / std::max(1e-6f, rest.xx);
    object().setScale(_scale * growth);
}
