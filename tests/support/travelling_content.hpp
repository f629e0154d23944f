#pragma once

#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "tests/support/folders.hpp"

// The game's content as a browser has it at first: a page of pictures has yet to come. Use it before the game starts.
class TravellingContent : public DesktopFolder {
public:
    static TravellingContent& use(const std::string& page) {
        auto made = std::make_unique<TravellingContent>(page);
        TravellingContent& content = *made;
        Files::useResources(std::move(made));
        return content;
    }
    explicit TravellingContent(std::string page) : DesktopFolder(builtContentFolder), _page(std::move(page)) {}

    void arrive() { _page.clear(); }
    bool comes(std::string_view name) override { return name == _page; }

protected:
    std::optional<std::string> load(const std::string& name, size_t offset, size_t size) override {
        return comes(name) ? std::nullopt : DesktopFolder::load(name, offset, size);
    }

private:
    std::string _page;
};
