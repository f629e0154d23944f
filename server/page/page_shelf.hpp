#pragma once

#include <optional>
#include <set>
#include <string>

#include "engine/files/folder.hpp"
#include "server/http/listener.hpp"

// The game for browsers, as the web build has left it: the page, the program and its content. Only what lay there when
// somebody last opened the page is handed out, packed where the build has packed it ("marigale.wasm.br") and the
// browser can unpack it. An address is looked up among these names and never becomes the name of a file.
class PageShelf {
public:
    PageShelf() = default;
    explicit PageShelf(Folder& folder) : _folder(&folder) { look(); }  // it must outlive the shelf

    std::optional<Answer> fetch(const Question& question);

private:
    void look();
    Folder* _folder = nullptr;
    std::set<std::string, std::less<>> _names;
};
