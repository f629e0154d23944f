#pragma once

#include "engine/files/desktop_folder.hpp"

// What came with the game, in a browser: the page has brought the most needed before the start (see index.html), and
// fetches everything else ahead or when it is first asked for.
class PageContent : public DesktopFolder {
public:
    PageContent();
    bool comes(std::string_view name) override;
};
