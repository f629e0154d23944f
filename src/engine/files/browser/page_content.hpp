#pragma once

#include "engine/files/desktop_folder.hpp"

// What came with the game, in a browser: the page has brought the most needed before the start (see page.js), and
// fetches everything else ahead or when it is first asked for. All of it exists, though not all can be read yet.
class PageContent : public DesktopFolder {
public:
    PageContent();
    bool comes(std::string_view name) override;

protected:
    std::optional<std::string> load(const std::string& name, size_t offset, size_t size) override;
    std::optional<size_t> sizeOf(const std::string& name) override;
};
