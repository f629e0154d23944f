#include "server/chat/rude_words.hpp"

#include <gmock/gmock.h>

#include "engine/files/desktop_folder.hpp"

namespace {
struct RudeWordsTest : testing::Test {
    World world;
    World::Enter here{world};
    DesktopFolder home{"."};
    Definitions definitions{home};
    WordFilter words = rudeWords(definitions);
};

TEST_F(RudeWordsTest, FindsWhatNobodyShouldRead) {
    for (const char* text :
         {"fuck", "F.U.C.K you", "what the f u c k", "fu\u200bck", "You cocksucker!", "so ein Arschloch",
          "du H-u-r-e-n-s-o-h-n", "fick dich", "va te faire enculer, enculé", "fils de pute", "sale pute!",
          "hijo de puta", "¡Gilipollas!", "vaffanculo", "che stronzo", "CAZZO"})
        EXPECT_TRUE(words.finds(text)) << text;
    EXPECT_TRUE(isRude(definitions, "Z\u0301\u0301\u0301\u0301\u0301\u0301al")) << "it covers the lines above";
    for (const char* name :
         {"Nguye\u0302\u0303n", "\u1019\u103c\u102d\u102f\u1037", "\U0001f469\U0001f3fd\u200d\U0001f680"})
        EXPECT_FALSE(isRude(definitions, name)) << name;
}

// Words run together once their blanks are gone.
TEST_F(RudeWordsTest, LetsCommonWordsAndNamesPass) {
    for (const char* text : {"",
                             "push it, then wash it",
                             "a bit chilly this summer day",
                             "Scunthorpe, Penistone and Essex",
                             "my pen is blue",
                             "that peacock is a class act",
                             "Dick Hancock, Fanny, Gay, Randy",
                             "who're you? the therapist",
                             "wir haben wenig Gas und zu wenig Gerste",
                             "wenig geredet, König Gerhard",
                             "den Pass hole ich morgen",
                             "so eine Schlamperei",
                             "Frau Fick und Herr Wichmann",
                             "aucun temps, chacun ton tour",
                             "le premier dans la salopette est en retard",
                             "les lutins disputent la coupe",
                             "la disputa interna por no ir",
                             "Todo depende, Jorge",
                             "Todo depende\nJorge",
                             "¿De qué depende José?",
                             "con nardos, reputación y computadora",
                             "offro cioccolata, soffro cioè",
                             "la nazionale, una zia, il sale",
                             "Assunta Cazzola, Analía, Sukhdeep, Nguyễn, Phuc, Dikshit"})
        EXPECT_FALSE(words.finds(text)) << text;
}

TEST_F(RudeWordsTest, LetsAllPassThatTheGameSaysItself) {
    const Map& texts = definitions.rows("localizations_2");
    ASSERT_GT(texts.size(), 1000u);
    for (auto& [id, languages] : texts)
        for (auto& [language, text] : *languages.ifMap()) EXPECT_FALSE(words.finds(text.text())) << text.text();
}
}  // namespace
