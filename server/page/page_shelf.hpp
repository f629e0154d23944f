#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/files/folder.hpp"
#include "server/http/listener.hpp"

// The game for browsers, as the web build has left it: the page, the program and its content. Only what lay there at
// the start is handed out, packed where the build has packed it ("marigale.wasm.gz") and the browser can unpack it.
class PageShelf {
public:
    PageShelf() = default;
    explicit PageShelf(Folder& folder);  // it must outlive the shelf

    std::optional<Answer> fetch(const Question& question) const;

private:
    struct File {
        std::string name, tag;
        bool packed = false;
    };
    Folder* _folder = nullptr;
    std::map<std::string, File, std::less<>> _files;  // by path
};
