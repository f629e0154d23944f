// What the regulars and their clubs call themselves, as players would: in every language the same.
#include "server/regulars/regulars.hpp"

namespace {
// Each with the number of a picture that goes with it. No two of a shelf share one, nor two of the Toads, the last of
// each.
struct Card {
    std::string_view nickname;
    int face;
};
constexpr Card cards[Regular::count] = {
    {"Inkblot Ida", 3},     {"Old Barnaby", 4},     {"Nonna Lucia", 1},      {"Teacup Tom", 2},
    {"Quillfeather", 13},   {"Marzipan Max", 6},    {"LateFeeLarry", 8},     {"Pudding Lane", 5},
    {"Miss Comma", 7},      {"DustyPages", 15},     {"Rosie R.", 3},         {"Captain Crumb", 10},
    {"Lampshade", 14},      {"Oma Gretel", 1},      {"BingoBertha", 9},      {"Half a Biscuit", 15},
    {"Tante Yvonne", 5},    {"Wim with a W", 12},   {"Socks & Clogs", 16},   {"Midnight Snack", 13},
    {"Professor Plop", 6},  {"Abuela Pilar", 1},    {"The Real Gus", 8},     {"Buttons", 11},
    {"Jam Jar Jo", 10},     {"Hedwig 52", 5},       {"Sleepy Otto K.", 4},   {"Mothwing", 13},
    {"Pia Pancake", 7},     {"Uncle Umbrella", 12}, {"Wanda Wool", 3},       {"Ernest-ish", 2},
    {"Thimble", 14},        {"Zia Carmela", 5},     {"Postcard Pete", 6},    {"Cloudberry", 15},
    {"Grandpa Fritz", 4},   {"Two Left Feet", 16},  {"Minty", 11},           {"Sir Reads-a-lot", 8},
    {"Olive Juice", 7},     {"Mme Chouette", 14},   {"Paperclip Pat", 10},   {"Knäckebrot", 13},
    {"Lady Lozenge", 9},    {"Toast Malone", 12},   {"Dot Dot Dot", 11},     {"Harold's Mum", 1},
    {"Velvet Mole", 15},    {"Pepperpot", 5},       {"Señor Siesta", 2},     {"Loose Thread", 11},
    {"Vera Vellum", 5},     {"Custard Jack", 4},    {"Bookworm Bo", 6},      {"Tilly Tuesday", 7},
    {"Nap Champion", 13},   {"Frau Holunder", 1},   {"Kettle's On", 14},     {"Ravioli Ray", 10},
    {"Pocket Moon", 15},    {"Agnes & Cat", 1},     {"Slow Hand Sam", 10},   {"Mossy", 16},
    {"Dora Dogear", 3},     {"Bluestocking", 9},    {"Count Crochet", 2},    {"Papa Pierrot", 12},
    {"Ginger Nut Nell", 5}, {"Fernweh", 11},        {"Sunday Sue", 7},       {"Waffle Iron", 13},
    {"Lola Lantern", 5},    {"Ben Upstairs", 6},    {"Granny Turbo", 1},     {"Soup Spoon", 14},
    {"Felix Footnote", 10}, {"Almost Famous", 15},  {"Pom Pom", 16},         {"Il Dottore", 4},
    {"Third Cup", 8},       {"Mabel Maybe", 3},     {"Rain Again", 11},      {"Klaus Klecks", 10},
    {"Tiny Trombone", 13},  {"Cousin Odd", 2},      {"Ribbon & Rye", 15},    {"Hattie Hush", 5},
    {"Poppyseed", 7},       {"El Búho", 14},        {"Left Sock", 16},       {"Margo Margin", 9},
    {"Bramble Bill", 6},    {"Nettie Nightcap", 3}, {"One More Round", 12},  {"Herr Schnurr", 13},
    {"Dandelion Dan", 10},  {"Mrs. Pemberly", 1},   {"Crumpet", 5},          {"Tap Shoes", 2},
    {"Wee Hamish", 10},     {"Soap Opera", 11},     {"Lemon Drop Lou", 4},   {"Café Crème", 13},
    {"Ulla U.", 7},         {"Not a Lark", 14},     {"Quiet Storm Stan", 6}, {"Beppe B-7", 12},
    {"Marmalade Sky", 15},  {"Twice Daubed", 16},   {"Peg Leg Meg", 9},      {"Snail Mail", 8},
    {"Ottoline", 3},        {"Grumbleby", 4},       {"Sugar Tongs", 11},     {"Rita Rewind", 5},
    {"Hush Puppy Hal", 2},  {"Nana Banana", 1},     {"Blue Pencil", 13},     {"Last Page First", 7}};

constexpr std::string_view clubs[] = {"The Late Fees",   "Dog-Ears",        "Tea & Typos",     "Quiet Please",
                                      "The Overdue Few", "Moonlit Margins", "Loose Leaves",    "Night Shelf",
                                      "The Footnotes",   "Crumbs in Bed",   "Second Editions", "Spine Tinglers"};
static_assert(std::size(clubs) == Regulars::lastClub - Regulars::firstClub + 1);
}  // namespace

std::string Regular::name() const {
    return std::string(cards[_number].nickname);
}
std::string Regular::picture() const {
    std::string number = std::to_string(100 + cards[_number].face).substr(1);
    return "clients/art/avatar-" + number + ".png";
}
std::string Regulars::nameOf(int64_t club) {
    return std::string(clubs[club - firstClub]);
}
