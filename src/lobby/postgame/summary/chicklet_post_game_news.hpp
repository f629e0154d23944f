#pragma once

#include "framework/lists/mono_chicklet.hpp"

class Image;
class Label;
struct PostGameNews;

// One thing that the round has brought, on the summary. A tap shows more of it.
class ChickletPostGameNews : public MonoChicklet {
    REGISTERED_CLASS
public:
    Event<> onTap;

    void show(const PostGameNews& news, bool more);
    void tap() { onTap(); }

private:
    // Authored.
    Ref<Image> _picture;
    Ref<Label> _reasons, _amount, _words, _sash;
    Ref<Object> _film, _more;
};
