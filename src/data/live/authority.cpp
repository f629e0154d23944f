#include "data/live/authority.hpp"

#include "base/life/guard.hpp"
#include "base/life/world.hpp"
#include "base/value/json.hpp"
#include "data/device/tabulon_write.hpp"
#include "data/live/sign_in_link.hpp"

namespace {
struct Sending {
    bool on = true;
};
const PerWorld<Sending> sending;

std::vector<std::pair<std::string_view, ObjectClass::Maker>>& objectClasses() {
    static std::vector<std::pair<std::string_view, ObjectClass::Maker>> classes;
    return classes;
}
}  // namespace

ObjectClass::ObjectClass(const char* type, Maker maker) {
    objectClasses().emplace_back(type, maker);
}
ObjectClass::Maker ObjectClass::find(std::string_view type) {
    for (auto& [name, maker] : objectClasses())
        if (name == type) return maker;
    return &ObjectClass::make<TabulonObject>;
}

// What is known of one type of objects.
struct TabulonAuthority::Type {
    std::vector<Text> rowSets;
    Keyed<std::shared_ptr<const std::vector<Text>>> keys;
    Keyed<std::unique_ptr<TabulonObject>> objects;
};

TabulonAuthority::TabulonAuthority() : _write(std::make_unique<TabulonWrite>()) {}
TabulonAuthority::~TabulonAuthority() = default;

bool TabulonAuthority::sendEvents() {
    return sending->on;
}
void TabulonAuthority::setSendEvents(bool send) {
    sending->on = send;
}

void TabulonAuthority::OnApplicationPause() {
    _write->flush();
}
void TabulonAuthority::OnApplicationQuit() {
    _write->flush();
}

// Definitions

TabulonAuthority::Type* TabulonAuthority::findType(std::string_view type) const {
    std::unique_ptr<Type>* found = _types.find(type);
    return found ? found->get() : nullptr;
}

void TabulonAuthority::addDef(const Text& type, const Map& def) {
    Type* known = findType(type);
    if (!known) known = _types.set(type, std::make_unique<Type>()).get();
    known->rowSets.clear();
    known->keys.clear();
    for (auto& [rowSet, columns] : def) {
        std::vector<Text> keys;
        if (columns.ifList())
            for (const Value& column : *columns.ifList()) keys.push_back(Convert::text(column));
        known->rowSets.push_back(rowSet);
        known->keys.set(rowSet, std::make_shared<const std::vector<Text>>(std::move(keys)));
    }
}

std::vector<Text> TabulonAuthority::getDef(std::string_view type) const {
    if (Type* known = findType(type)) return known->rowSets;
    throw GameError("no definition of the object type " + std::string(type));
}

const std::vector<Text>* TabulonAuthority::getKeys(std::string_view type, std::string_view rowSet) const {
    Type* known = findType(type);
    auto* keys = known ? known->keys.find(rowSet) : nullptr;
    return keys ? keys->get() : nullptr;
}

void TabulonAuthority::addLocalRowSet(const Text& type, const Text& rowSet, const std::vector<Text>& keys) {
    Type* known = findType(type);
    if (!known) throw GameError("no definition of the object type " + type.string());
    known->keys.set(rowSet, std::make_shared<const std::vector<Text>>(keys));
}

Map TabulonAuthority::rowSetDefs() const {
    Map defs;
    for (auto& [type, known] : _types) {
        Map rowSets;
        for (auto& [rowSet, keys] : known->keys) {
            List columns;
            for (const Text& column : *keys) columns.add(column);
            rowSets.set(rowSet, columns);
        }
        defs.set(type, rowSets);
    }
    return defs;
}

// Objects

TabulonObject* TabulonAuthority::findObject(std::string_view id, std::string_view type) const {
    Type* known = findType(type);
    std::unique_ptr<TabulonObject>* object = known ? known->objects.find(id) : nullptr;
    return object ? object->get() : nullptr;
}

TabulonObject* TabulonAuthority::get(const Text& id, const Text& type) {
    TabulonObject* object = findObject(id, type);
    if (!object) {
        std::unique_ptr<TabulonObject> made = ObjectClass::find(type)(id, type, *this);
        object = findType(type)->objects.set(id, std::move(made)).get();
    }
    if (keepsFiles()) object->create();
    return object;
}

TabulonObject* TabulonAuthority::named(const Map& meta) {
    return get(Convert::text(meta["object_id"]), Convert::text(meta["object"]));
}
void TabulonAuthority::update(const Map& meta, const Map& data) {
    named(meta)->update(meta, data);
}
void TabulonAuthority::delete_(const Map& meta) {
    named(meta)->delete_(meta);
}

std::string TabulonAuthority::serialize(const TabulonObject& object) const {
    return Json::write(Map{{"type", object.type()}, {"id", object.id()}, {"data", object.nativeData()}});
}
TabulonObject* TabulonAuthority::deserialze(std::string_view text, bool reset) {
    Value parsed = Json::read(text);
    TabulonObject* object = get(Convert::text(parsed["id"]), Convert::text(parsed["type"]));
    if (reset) object->reset();
    if (const Map* data = parsed["data"].ifMap()) object->setNativeData(*data);
    return object;
}

void TabulonAuthority::authenticate(std::function<void(const PublishingSession&)> authDone,
                                    const std::vector<Text>& promptFor) {
    SignInLink::current().signIn(*this, std::move(authDone), promptFor);
}
