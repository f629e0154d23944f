// What the regulars and their clubs call themselves, as players would: in every language the same.
#include "server/regulars/regulars.hpp"

namespace {
constexpr std::string_view nicknames[Regular::count] = {
    "Inkblot Ida", "Old Barnaby", "Nonna Lucia", "Teacup Tom", "Quillfeather", "Marzipan Max", "LateFeeLarry",
    "Pudding Lane", "Miss Comma", "DustyPages", "Rosie R.", "Captain Crumb", "Lampshade", "Oma Gretel", "BingoBertha",
    "Half a Biscuit", "Tante Yvonne", "Wim with a W", "Socks & Clogs", "Midnight Snack", "Professor Plop",
    "Abuela Pilar", "The Real Gus", "Buttons", "Jam Jar Jo", "Hedwig 52", "Sleepy Otto K.", "Mothwing", "Pia Pancake",
    "Uncle Umbrella", "Wanda Wool", "Ernest-ish", "Thimble", "Zia Carmela", "Postcard Pete", "Cloudberry",
    "Grandpa Fritz", "Two Left Feet", "Minty", "Sir Reads-a-lot", "Olive Juice", "Mme Chouette", "Paperclip Pat",
    "Knäckebrot", "Lady Lozenge", "Toast Malone", "Dot Dot Dot", "Harold's Mum", "Velvet Mole", "Pepperpot",
    "Señor Siesta", "Loose Thread", "Vera Vellum", "Custard Jack", "Bookworm Bo", "Tilly Tuesday", "Nap Champion",
    "Frau Holunder", "Kettle's On", "Ravioli Ray", "Pocket Moon", "Agnes & Cat", "Slow Hand Sam", "Mossy",
    "Dora Dogear", "Bluestocking", "Count Crochet", "Papa Pierrot", "Ginger Nut Nell", "Fernweh", "Sunday Sue",
    "Waffle Iron", "Lola Lantern", "Ben Upstairs", "Granny Turbo", "Soup Spoon", "Felix Footnote", "Almost Famous",
    "Pom Pom", "Il Dottore", "Third Cup", "Mabel Maybe", "Rain Again", "Klaus Klecks", "Tiny Trombone", "Cousin Odd",
    "Ribbon & Rye", "Hattie Hush", "Poppyseed", "El Búho", "Left Sock", "Margo Margin", "Bramble Bill",
    "Nettie Nightcap", "One More Round", "Herr Schnurr", "Dandelion Dan", "Mrs. Pemberly", "Crumpet", "Tap Shoes",
    "Wee Hamish", "Soap Opera", "Lemon Drop Lou", "Café Crème", "Ulla U.", "Not a Lark", "Quiet Storm Stan",
    "Beppe B-7", "Marmalade Sky", "Twice Daubed", "Peg Leg Meg", "Snail Mail", "Ottoline", "Grumbleby", "Sugar Tongs",
    "Rita Rewind", "Hush Puppy Hal", "Nana Banana", "Blue Pencil", "Last Page First"};

constexpr std::string_view clubs[] = {
    "The Late Fees", "Dog-Ears", "Tea & Typos", "Quiet Please", "The Overdue Few", "Moonlit Margins", "Loose Leaves",
    "Night Shelf", "The Footnotes", "Crumbs in Bed", "Second Editions", "Spine Tinglers"};
static_assert(std::size(clubs) == Regulars::lastClub - Regulars::firstClub + 1);
}  // namespace

std::string Regular::name() const {
    return std::string(nicknames[_number]);
}
std::string Regulars::nameOf(int64_t club) {
    return std::string(clubs[club - firstClub]);
}
