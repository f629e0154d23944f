/*
 * Creates objects from template files and shows pictures or templates in image slots. The fixtures
 * write templates, a pack and the prefabs table, and Slots adds one image and a small atlas.
 * Content that has to be loaded arrives only while frames run, so a test starts a request, steps
 * the frames and then checks which callbacks came: tell collects them and take hands them over and
 * empties the collection.
 */
#include "common/templates/templates.hpp"

#include "common/content/content_slot.hpp"
#include "common/content/pictures.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "common/templates/preloading.hpp"
#include "display/binding/tie_in_dispatcher.hpp"
#include "engine/files/files.hpp"
#include "engine/text/label.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "tests/common/common_test.hpp"
#include "tests/support/scripted_http.hpp"

class CreatingObjects : public CommonTest {
protected:
    CreatingObjects() {
        // Position 30, 40 and scale 2 show later whether the template's own placement was kept or
        // replaced.
        Files::resources().write("templates/test/shop/Banner.json",
                                 R"({"name": "Banner", "at": [30, 40], "scale": 2, "Label": {"_text": "old"},
                                     "children": [{"name": "price", "Label": {"_text": "1"}}]})");
        Files::resources().write("packs/winter/snowman.json", R"({"name": "Snowman"})");
        table("asset_bundles", R"({"1": {"name": "winter", "active": 1}})");
        // Rows 7 and 8 share a key, and the first has to win. Row 9 names a pack and a path; the
        // object comes from snowman.json in the pack although the path says figures/snowman.
        table("prefabs", R"({"7": {"key": "banner", "path": "shop/Banner", "data": {"bundle_req": ["winter"]}},
                             "8": {"key": "banner", "path": "other"},
                             "9": {"key": "snowman", "path": "[\"winter\",\"figures/snowman\"]"}})");
    }
};

TEST_F(CreatingObjects, ByKeyInTwoWays) {
    Object& parent = Object::make("parent");
    Object* banner = Helpers::CreatePrefab("banner", &parent);
    ASSERT_TRUE(banner);
    EXPECT_EQ(banner->name(), "Banner");
    EXPECT_EQ(banner->parent(), &parent);
    EXPECT_EQ(banner->localPosition(), (Vec2{30, 40}));

    Label* label = nullptr;
    // With a position given, the template's own is replaced and its scale goes from 2 to 1. The
    // call above leaves it at 30, 40.
    Helpers::CreatePrefab<Label>("banner", [&](Label* made) { label = made; }, &parent, Vec2{5, 0});
    ASSERT_TRUE(label);
    EXPECT_EQ(label->object().localPosition(), (Vec2{5, 0}));
    EXPECT_EQ(label->object().scale(), (Vec2{1, 1}));

    EXPECT_EQ(Helpers::GetPrefabId("banner"), 7);
    EXPECT_EQ(Helpers::GetPrefabKey(9), "snowman");
    EXPECT_EQ(Helpers::PrefabGet("banner", "bundle_req")[0], "winter");
    // The duplicate is reported once for several lookups. Emptying the log here lets the last
    // check speak for the failed creations alone.
    EXPECT_EQ(std::exchange(logged, {}), "Duplicate key in prefabs table banner\n");
    EXPECT_FALSE(Helpers::CreatePrefab("missing"));
    EXPECT_FALSE(Helpers::CreateSceneObject("no/such"));
    EXPECT_NE(logged, "");
}

TEST_F(CreatingObjects, FromAPackAsSoonAsItIsThere) {
    auto create = [this](Object* parent) {
        Helpers::CreatePrefab("snowman", [this](Object& made) { tell(made.name()); }, parent);
    };
    Object& screen = Object::make("screen");
    create(nullptr);
    create(&screen);
    // This form returns its result at once and cannot wait for the pack, so it gives null here.
    // After the frames below the same call succeeds.
    EXPECT_FALSE(Helpers::CreatePrefab("snowman"));
    EXPECT_EQ(take(), "");
    // The parent goes before the pack arrives, and its request has to go with it. The request made
    // without a parent carries on, so one name is told and not two.
    screen.destroy();
    frames(2);
    EXPECT_EQ(take(), "Snowman ");
    EXPECT_TRUE(Scene::current().find("Snowman"));
    EXPECT_TRUE(Helpers::CreatePrefab("snowman"));
}

TEST_F(CreatingObjects, OverridesLastThroughSwitchesOfScreens) {
    auto texts = [] {
        Object* made = Helpers::CreatePrefab("banner");
        return made->get<Label>()->text().string() + " " + made->child("price")->get<Label>()->text().string();
    };
    auto use = [](const char* json) { Helpers::SetPrefabOverrides(*Json::read(json).ifMap()); };
    // Overrides lead from the template's path to a child, a component and a field. Names that
    // match nothing are passed over, so price becomes 2 and the root label stays old.
    use(R"({"_version": 1.0, "SHOP/banner": {}, "shop/Banner":
        {"price": {"Label": {"_text": "2", "_none": 1}, "None": {}}, "none": {"Label": {}}}})");
    EXPECT_EQ(texts(), "old 2");
    Scene::current().load("next");
    frames(2);
    EXPECT_EQ(texts(), "old 2");
    // Overrides of version 2 are not applied, and the former ones are gone as well: price shows
    // the template's 1, neither 2 nor 3.
    use(R"({"_version": 2, "shop/Banner": {"price": {"Label": {"_text": "3"}}}})");
    EXPECT_EQ(texts(), "old 1");
}

class Slots : public CreatingObjects {
protected:
    Slots() {
        Object& object = Object::make("slot");
        object.setSize({120, 200});
        image = &object.add<Image>();
        const char* index = R"({"pages": [{"file": "p", "width": 512, "height": 512}], "pictures": {
            "hat": {"page": 0, "w": 64, "h": 32}, "hat_sm": {"page": 0, "w": 100, "h": 10},
            "hat_lg": {"page": 0, "w": 200, "h": 20}}})";
        // The loader has no page data to give; the names and sizes in the index are enough here.
        Sprite::addAtlas(index, [](std::string_view) { return std::nullopt; });
    }
    void set(const Value& source, Helpers::SlotSize size = Helpers::SlotSize::Keep) {
        Helpers::SetContent(image, source, size, [this] { tell("set"); });
    }
    std::string picture() const { return image->sprite() ? image->sprite()->name : ""; }

    Image* image;
};

TEST_F(Slots, ShowPicturesOrTemplates) {
    // Switched off first, so that the next check proves that a picture switches the image on
    // again.
    image->setEnabled(false);
    set("hat", Helpers::SlotSize::Native);
    EXPECT_TRUE(image->enabled());
    EXPECT_EQ(take(), "set ");
    EXPECT_EQ(picture(), "hat");
    EXPECT_EQ(image->object().size(), (Vec2{64, 32}));

    set(R"(["prefab","shop/Banner"])");
    EXPECT_EQ(take(), "set ");
    EXPECT_FALSE(image->enabled());
    Object* banner = image->object().child("Banner");
    ASSERT_TRUE(banner);
    // In a slot the template's position gives way to zero, but its scale of 2 stays.
    EXPECT_EQ(banner->anchoredPosition(), Vec2());
    EXPECT_EQ(banner->scale(), (Vec2{2, 2}));

    set(nullptr);
    // A null source removes the template and brings the image back with its former picture. The
    // callback stays silent, as it does for the missing name below.
    EXPECT_EQ(take(), "");
    EXPECT_TRUE(image->enabled());
    EXPECT_FALSE(image->object().child("Banner"));
    EXPECT_EQ(picture(), "hat");
    set("missing");
    EXPECT_EQ(take(), "");

    table("currencies", R"({"1": {"sprite": "hat_sm"}})");
    EXPECT_EQ(TypeSelect::Select("currencies", 1)->getSprite<SpritePtr>("sprite")->name, "hat_sm");
}

TEST_F(Slots, HandARecordToTheirTemplate) {
    Files::resources().write("templates/badge.json", R"({"name": "Badge", "TieInDispatcher": {}})");
    // The template may be named by plain text or by a map with a path; the third element becomes
    // the data source of its dispatcher either way.
    for (const char* source :
         {R"(["prefab","badge",{"name":"Ada"}])", R"(["prefab",{"path":"badge"},{"name":"Ada"}])"}) {
        set(source);
        Object* badge = image->object().child("Badge");
        ASSERT_TRUE(badge) << source;
        EXPECT_EQ(badge->get<TieInDispatcher>()->lastDataSource()->getString("name"), "Ada");
    }
}

TEST_F(Slots, TheNewestSourceCounts) {
    set(Map{{"prefab", List{"winter", "snowman"}}});
    set("hat");
    // The pack would arrive during these frames. Since hat was asked for later, the snowman may
    // neither appear nor call back.
    frames(2);
    EXPECT_EQ(take(), "set ");
    EXPECT_EQ(image->object().childCount(), 0u);
    EXPECT_TRUE(image->enabled());
}

TEST_F(Slots, KeepWebPicturesForAWeek) {
    auto& http = ScriptedHttp::install();
    http.answer("hat.png", Picture(4, 2).png());
    for (double day : {0, 6, 8}) {
        Clock::current().useFake(1'800'000'000 + day * 86400);
        RemoteImageLoader::SpriteCache().Remove("https://example.org/hat.png");  // as after a new start
        set("https://example.org/hat.png");
        frames(2);
        EXPECT_EQ(take(), "set ");
        EXPECT_EQ(image->sprite()->size, (Vec2{4, 2}));
        // Day 0 makes the first request, day 6 still manages with that one, and day 8 is past the
        // week and makes the second.
        EXPECT_EQ(http.requests.size(), day < 7 ? 1u : 2u);
    }
    set("https://example.org/none.png");
    frames(2);
    EXPECT_EQ(take(), "");
}

TEST_F(Slots, TakeTheVariantThatSuitsThem) {
    table("settings", R"({"1": {"name": "enable_auto_resolution", "value": 1},
        "2": {"name": "global_resolution_list", "value": ["_sm", "_lg"]},
        "3": {"name": "sprite_resolutions", "value":
            [{"range": [300, -1], "resolutionTags": ["_lg"]}, {"range": [-2, 0], "resolutionTags": ["_xl", "_lg", "_sm"]}]}})");
    set("hat_lg");
    frames();
    // The slot is 120 wide, so the 100 wide hat_sm replaces the hat_lg that was asked for. At 180
    // wide, below, the 200 wide hat_lg is taken instead.
    EXPECT_EQ(picture(), "hat_sm");
    image->object().setSize({180, 200});
    set("hat_sm");
    frames();
    EXPECT_EQ(picture(), "hat_lg");
    set("hat_sm", Helpers::SlotSize::Native);
    frames();
    EXPECT_EQ(image->object().size(), image->sprite()->size);
    set("hat");
    // A name without a resolution tag is shown as it is, with no frame in between.
    EXPECT_EQ(picture(), "hat");
}

TEST_F(CreatingObjects, PoolsAreFilledAFewAtATime) {
    MonoPooler::Create("shop/Banner");
    auto fill = [this](const Map& wanted) { Helpers::CreatePooledObjects(wanted, [this] { tell("full"); }); };
    auto size = [] { return MonoPooler::PoolSize("shop/Banner"); };
    fill({{"shop/Banner", 1}});
    EXPECT_EQ(take(), "full ");

    table("settings", R"({"1": {"name": "pool_load_size", "value": 2}, "2": {"name": "pool_max_size", "value": 5}})");
    fill({{"shop/Banner", 4}, {"no/such", 1}});
    // The load size of 2 spreads the work: three objects are there before a frame has run, and the
    // fourth follows in the frames below. The unknown template does not keep the callback from
    // coming.
    EXPECT_EQ(size(), 3);
    frames(3);
    EXPECT_EQ(take(), "full ");
    EXPECT_EQ(size(), 4);

    fill({{"shop/Banner", 90}});
    frames(5);
    EXPECT_EQ(take(), "full ");
    // The limit cuts the 90 short, yet the caller is still told that the filling has ended.
    EXPECT_EQ(size(), 6);
    EXPECT_FALSE(Scene::current().find("Filling pools"));
}
