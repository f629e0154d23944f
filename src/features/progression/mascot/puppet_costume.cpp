#include "engine/puppet/puppet.hpp"
#include "engine/scene/object.hpp"

// Dresses the puppet beside it: another picture in place of what is drawn at one joint.
class PuppetCostume : public Component {
    REGISTERED_CLASS
private:
    void onCreated() override {
        if (auto* puppet = object().get<Puppet>()) puppet->wear(_joint, _picture);
    }

    Text _joint;
    SpritePtr _picture;
};

const ClassInfo PuppetCostume::info("PuppetCostume", &Component::info, makes<PuppetCostume>(),
                                    {field("_joint", &PuppetCostume::_joint),
                                     field("_picture", &PuppetCostume::_picture)});
