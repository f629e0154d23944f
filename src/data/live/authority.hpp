#pragma once

#include <functional>
#include <memory>

#include "data/live/live_object.hpp"

class PublishingSession;
class TabulonWrite;
class User;

// Keeps the live objects of one source, the game server or this device, and knows which row sets an object of each type
// has and which columns make the key of their rows. Objects are made when first asked for and stay as long as their
// authority. The two kinds differ in how they sign in and in whether their rows are kept in files.
class TabulonAuthority : public Tracked {
public:
    using Authenticated = std::function<void(const Map& result)>;
    TabulonAuthority();
    ~TabulonAuthority() override;

    // The signed-in player.
    virtual User* me() = 0;
    // Signs in with the credentials of the platforms; gives the server's answer.
    virtual void authenticate(const Map& credentials, Authenticated callback) = 0;
    // Gathers the credentials first, also of the platforms that are named.
    void authenticate(std::function<void(const PublishingSession&)> authDone, const std::vector<Text>& promptFor = {});
    // Replaces the type's definition; objects that are there keep their row sets.
    virtual void addDef(const Text& type, const Map& def);
    virtual void OnApplicationPause();
    virtual void OnApplicationQuit();
    virtual bool keepsFiles() const { return false; }

    Text auth;  // the session's credential, sent with every request
    bool ready() const { return _ready; }
    TabulonWrite& write() const { return *_write; }

    // Finds or makes an object. Throws GameError for a type without a definition.
    TabulonObject* get(const Text& id, const Text& type);
    // As its own class: T::objectType names the type. None for classes without one.
    template <class T>
    T* get(const Text& id) {
        if constexpr (requires { T::objectType; })
            return dynamic_cast<T*>(get(id, Text(T::objectType)));
        else
            return nullptr;
    }
    TabulonObject* findObject(std::string_view id, std::string_view type) const;  // none when it was never made

    std::vector<Text> getDef(std::string_view type) const;
    // None when there is no definition.
    const std::vector<Text>* getKeys(std::string_view type, std::string_view rowSet) const;
    // Only the key columns: new objects of the type do not get the set.
    void addLocalRowSet(const Text& type, const Text& rowSet, const std::vector<Text>& keys);
    // Type → row set → list of key columns.
    Map rowSetDefs() const;

    // What the server's instructions ask for. `meta` names "object", "object_id", "row_set" and "key".
    void update(const Map& meta, const Map& data);
    void delete_(const Map& meta);

    std::string serialize(const TabulonObject& object) const;
    TabulonObject* deserialze(std::string_view text, bool reset);

    // Whether changes raise the immediate events of rows and row sets. A reply may switch them off while it is applied.
    static bool sendEvents();
    static void setSendEvents(bool send);

protected:
    bool _ready = false;

private:
    struct Type;
    Type* findType(std::string_view type) const;
    TabulonObject* named(const Map& meta);

    Keyed<std::unique_ptr<Type>> _types;
    std::unique_ptr<TabulonWrite> _write;
};

// Makes the objects of one type as a class of their own. Declare one beside the class:
//   const ObjectClass userClass("user", ObjectClass::make<User>);
class ObjectClass {
public:
    using Maker = std::unique_ptr<TabulonObject> (*)(Text id, Text type, TabulonAuthority& authority);
    ObjectClass(const char* type, Maker maker);
    static Maker find(std::string_view type);

    template <class T>
    static std::unique_ptr<TabulonObject> make(Text id, Text type, TabulonAuthority& authority) {
        return std::make_unique<T>(std::move(id), std::move(type), authority);
    }
};
