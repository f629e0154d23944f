#include "engine/ui/input_field.hpp"

#include <gtest/gtest.h>

#include <set>

#include "base/life/world.hpp"
#include "engine/draw/image.hpp"
#include "engine/template/template.hpp"
#include "engine/text/label.hpp"
#include "tests/support/robot.hpp"

namespace {
// A field of ten characters by two lines, in a face whose characters are all 10 wide and 20 high.
class TextField : public testing::Test {
protected:
    TextField() {
        List glyphs;
        for (char code : std::string_view(" abcdefghijklmnopqrstuvwxyz"))
            for (int part : {static_cast<int>(code), 0, 0, 0, 0, 0, 0, 24, 0, 0}) glyphs.add(part);
        Map face{{"ascent", 36}, {"descent", -12}, {"glyphs", glyphs}};
        Font::addIndex(Map{{"page", Map{{"width", 1}, {"height", 1}}}, {"size", 48}, {"faces", Map{{"text", face}}}},
                       {});
    }
    void open(const std::string& kind, const std::string& text) {
        std::string wraps = kind == "Lines" ? "true" : "false";
        object = &Template::read("field", R"({"name": "field", "size": [104, 40], "TapArea": {},
            "InputField": {"_label": "text", "_cursor": "cursor", "_selection": "mark", "_kind": ")" +
                                              kind + R"("},
            "children": [{"name": "mark", "Image": {}}, {"name": "cursor"},
                {"name": "text", "anchor": "stretch", "Label": {"_size": 20, "_align": "TopLeft", "_wrap": )" +
                                              wraps + "}}]}")
                      ->copy();
        field = object->get<InputField>();
        robot.run(0);
        field->focus();
        field->setText(text);
    }
    void press(std::initializer_list<Key> keys) {
        for (Key key : keys) robot.press(key);
    }
    static void shift(bool down) { Input::current().report({InputAct::Kind::Key, {}, Key::Shift, down, {}}); }
    std::string selected() {
        robot.press(Key::Copy);
        return std::exchange(Clipboard::current().kept, "");
    }
    Vec2 cursor() const { return object->child("cursor")->worldPosition() - object->worldRect().position(); }

    World world;
    World::Enter entered{world};
    Robot robot;
    Object* object = nullptr;
    InputField* field = nullptr;
};

TEST_F(TextField, ShiftSelectsOnAndEachLineIsMarked) {
    open("Lines", "abcde\nfg");
    shift(true);
    press({Key::Left, Key::Left, Key::Left, Key::Left, Key::Left, Key::Left, Key::Right});
    shift(false);
    EXPECT_EQ(selected(), "de\nfg");
    std::set<std::pair<float, float>> marks;
    for (Image* mark : object->getAllBelow<Image>()) {
        Vec2 corner = mark->object().worldRect().position() - object->worldRect().position();
        marks.emplace(corner.x, corner.y);
    }
    EXPECT_EQ(marks, (std::set<std::pair<float, float>>{{30, 20}, {0, 0}}));
    press({Key::Left});
    EXPECT_EQ(field->caret(), 3u);
    EXPECT_TRUE(object->getAllBelow<Image>().empty());
}

TEST_F(TextField, UpAndDownKeepTheColumnAndTheCursorInView) {
    open("Lines", "abcde\nf\nghijk\nlmno");
    const std::tuple<Key, size_t, float> steps[] = {{Key::Up, 12, 30},  {Key::Up, 7, 30},   {Key::Up, 4, 30},
                                                    {Key::Up, 0, 30},   {Key::Down, 7, 10}, {Key::Down, 12, 10},
                                                    {Key::Home, 8, 10}, {Key::End, 13, 10}};
    EXPECT_EQ(cursor(), (Vec2{40, 10}));
    for (auto [key, caret, height] : steps) {
        robot.press(key);
        EXPECT_EQ(field->caret(), caret);
        EXPECT_EQ(cursor().y, height) << caret;
    }
}

TEST_F(TextField, ALongLineSlidesAwayAndComesBack) {
    open("Line", "abcdefghijklmnop");
    EXPECT_EQ(cursor().x, 102);
    for (int i = 0; i < 13; ++i) robot.press(Key::Backspace);
    EXPECT_EQ(cursor().x, 30);
}

TEST_F(TextField, TabLeadsThroughTheFieldsOfAForm) {
    open("Line", "abc");
    Object& form = Object::make("form");
    object->setParent(&form);
    auto* second = object->copy(&form).get<InputField>();
    robot.press(Key::Tab);
    EXPECT_EQ(InputField::current(), second);
    robot.press(Key::Tab);
    EXPECT_EQ(InputField::current(), field);
    shift(true);
    robot.press(Key::Tab);
    shift(false);
    EXPECT_EQ(InputField::current(), second);
}

TEST_F(TextField, ADoubleClickSelectsAWord) {
    open("Line", "ab cde fg");
    Vec2 inWord = object->worldRect().position() + Vec2{42, 30};
    robot.tapAt(inWord);
    robot.run(1);
    robot.tapAt(inWord);
    EXPECT_EQ(selected(), "");
    robot.tapAt(inWord);
    EXPECT_EQ(selected(), "cde");
}

TEST_F(TextField, TheKeyboardGoesWithItsField) {
    open("Line", "abc");
    bool wanted = true;
    InputField::onFocus().add([&](InputField* now) { wanted = now; });
    object->destroy();
    robot.run(0);
    EXPECT_FALSE(wanted);
}

// A keyboard that corrects words hands over whole texts.
TEST_F(TextField, ADevicesOwnEditorIsFollowedAsFarAsTheFieldAllows) {
    struct {
        const char *kind, *before;
        InputField::Edited made, result;
    } cases[] = {
        {"Line", "teh cat", {"the cat", 3, 3}, {"the cat", 3, 3}},
        {"Line", "abc", {"abc", 3, 1}, {"abc", 3, 1}},
        {"Line",
         "\u00e9",
         {"\u00e8\U0001f600", 3, 3},
         {"\u00e8\U0001f600", 3, 3}},  // parts of their bytes are the same
        {"Line", "abc", {"", 0, 0}, {"", 0, 0}},
        {"Line", "abcdefgh", {"abcdeXYZfgh", 8, 8}, {"abcdeXYfgh", 7, 7}},  // only ten fit
        {"Integer", "12", {"1a2", 2, 2}, {"12", 1, 1}},
    };
    for (auto& [kind, before, made, result] : cases) {
        open(kind, before);
        field->setLimit(10);
        field->takeOver(made);
        EXPECT_EQ(field->edited(), result) << field->text();
    }
}
}  // namespace
