/*
 * Drives the mods page by pressing controls by id, then checks the stored options, the active save
 * slots and the controls shown. The fixture installs two editions and three mods before it opens
 * the launcher, so each test starts on the page with the same switches. Tests that add a mod or a
 * report later open the launcher again before they look at the page. Nested tables count from 1,
 * so the first mod of a cart is entry 1.
 */
#include "base/save_serializer.hpp"
#include "launcher/launcher_fixture.hpp"
#include "save/mod_settings.hpp"

namespace launcher {
namespace {

struct ModsPage : testing::Test {
  void SetUp() override {
    home.ready("tobrin");
    home.ready("semmet");
    mod("surf", R"("version": "1.0.0", "targets": ["gen1", "gen2"])");
    mod("night", R"("version": "1.0.0", "experimental": true)");
    // The helper has already put "api": "3" in front of this text, so the manifest holds the key
    // twice. The page's refusal to enable this mod rests on the later value being the one that
    // counts.
    mod("old", R"("api": "2")");
    home.open();
    home.settle();
    home.press("page:mods");
  }
  void mod(const std::string& id, const std::string& rest) {
    home.files.files["mods/" + id + "/manifest.json"] = R"({"id": ")" + id + R"(", "api": "3", )" + rest + "}";
  }
  // Loads the options anew on each call, so the tests see what the page has stored and not just
  // what it shows.
  std::optional<bool> on(const std::string& id, std::string_view edition) {
    return save::modEnabled(*home.saves.loadOptions(), id, edition);
  }

  Home home;
};

}  // namespace

TEST_F(ModsPage, SwitchesForAllGamesOrOne) {
  EXPECT_EQ(on("night", "tobrin"), false);  // experimental mods are off by default
  EXPECT_EQ(on("surf", "tobrin"), true);
  EXPECT_FALSE(home.control("mod:old")->enabled);
  home.press("scope");
  ASSERT_EQ(home.control("scope")->value, "Tobrin");
  home.press("mod:surf");
  EXPECT_EQ(on("surf", "tobrin"), false);
  EXPECT_EQ(on("surf", "semmet"), true);
  // Pressing the scope went from all games to the first one; the left key goes back the same way.
  home.launcher->focus = "scope";
  home.key("left");
  ASSERT_EQ(home.control("scope")->value, "All games");
  home.press("mod:surf");  // partly on: the first press switches it on everywhere
  EXPECT_EQ(on("surf", "tobrin"), true);
  home.press("mod:surf");
  // Covers the editions that are not installed too, as "All games" means every edition the program
  // knows.
  for (const core::Edition& edition : core::GameVersion::editions()) EXPECT_EQ(on("surf", edition.id), false) << edition.id;
}

TEST_F(ModsPage, CapitalsDoNotMatterInAListByName) {
  // Compared by bytes, "Rain" would come before "old", as 'R' is 82 and 'o' is 111. Sorted by id,
  // "weather" would come after "surf". Only a comparison of names that ignores case puts it
  // between them.
  mod("weather", R"("name": "Rain")");
  home.open();
  home.settle();
  home.press("page:mods");
  home.press("sort");
  EXPECT_LT(home.control("mod:old")->y, home.control("mod:weather")->y);
  EXPECT_LT(home.control("mod:weather")->y, home.control("mod:surf")->y);
}

TEST_F(ModsPage, SetupsBringBackSwitchesSettingsAndSaves) {
  save::Scope scope = home.saves.edition("tobrin");
  home.save(scope, "Ana");
  home.save(scope, "Bo");
  // The setup has to remember three things: the switch of "surf" (on), the active slot (slot2) and
  // the mod's speed (2). All three are changed further down before the setup is used again.
  home.saves.setActiveSlot(scope, "slot2");
  home.saves.saveOptions(*table({{"modOptions", table({{"surf", table({{"speed", 2}})}})}}));
  home.launcher->resumeAfterOverlay();
  home.frames(2);
  auto menu = [&](const char* answer) {
    home.press("setup");
    home.press(answer);
  };
  menu("sheet:save");
  // The text is added to the name already in the field, "Everyday", which gives "Everyday fast".
  home.launcher->type(" fast");
  home.settle();
  home.press("sheet:ok");
  std::string name = home.control("setup")->value;
  EXPECT_EQ(name, "Everyday fast");

  home.press("mod:surf");
  // A state that no longer matches the chosen setup is shown as the player's own.
  EXPECT_EQ(home.control("setup")->value, "Your own");
  home.saves.setActiveSlot(scope, "slot1");
  home.saves.saveOptions(*table({{"modOptions", table({{"surf", table({{"speed", 5}})}})}}));
  menu("sheet:use:Everyday fast");
  EXPECT_EQ(on("surf", "semmet"), true);
  EXPECT_EQ(home.saves.activeSlot(scope), "slot2");
  EXPECT_EQ(home.saves.loadOptions()->get("modOptions")["surf"]["speed"], 2);

  // Switching a mod must not restore another save slot, nor must a setup restore a deleted save.
  home.saves.setActiveSlot(scope, "slot1");
  home.press("mod:surf");
  EXPECT_EQ(home.saves.activeSlot(scope), "slot1");
  EXPECT_TRUE(home.saves.deleteSlot(scope, "slot2"));
  menu("sheet:use:Everyday fast");
  EXPECT_EQ(home.saves.activeSlot(scope), "slot1");

  // The last setup can be deleted, and is not created again.
  menu("sheet:delete");
  // "Everyday" is still there after "Everyday fast" has gone, so it takes a second deletion to
  // leave none. Opening the launcher afterwards shows that a start does not bring one back.
  menu("sheet:use:Everyday");
  menu("sheet:delete");
  home.open();
  home.settle();
  home.press("page:mods");
  EXPECT_EQ(home.control("setup")->value, "Your own");
}

TEST_F(ModsPage, TellsWhatWentWrongInTheLastGame) {
  auto error = [](const char* mod, const char* message, bool foreign) {
    return table({{"mod", mod}, {"message", message}, {"foreign", foreign}});
  };
  auto report = table({{"errors", list({error("surf", "surf/main.lua:7: no such move", false), error("night", "not for it", true)})},
                       {"lines", list({"[info] [surf] hello", "[info] [night] ready"})}});
  // The report has to be in place before the launcher is opened again.
  home.bench.persistence.files[MOD_REPORT] = SaveSerializer::encode(report).value();
  home.open();
  home.settle();
  home.press("page:mods");
  home.launcher->focus = "mod:surf";
  home.key("tab");
  EXPECT_THAT(home.ids(), testing::Contains("sheet:words"));
  home.press("sheet:words");
  EXPECT_EQ(home.launcher->sheet, "question");
}

TEST_F(ModsPage, MakesACartOfTheModsAsTheyAre) {
  home.press("cart");
  // Nothing has been filled in yet, so this first attempt has to end in a question and not in a
  // cart.
  home.press("sheet:make");
  EXPECT_EQ(home.launcher->sheet, "question");  // the form is incomplete …
  home.press("sheet:ok");
  EXPECT_EQ(home.launcher->sheet, "form");  // … and keeps everything that was typed
  auto fill = [&](const char* row, const char* text) {
    home.press(row);
    home.launcher->type(text);
    home.settle();
    home.press("sheet:ok");
  };
  fill("sheet:title", "Moon Run!");
  fill("sheet:author", "Bo");
  home.press("sheet:base");
  home.press("sheet:speeds");
  home.press("sheet:make");
  EXPECT_EQ(home.launcher->sheet, "question");  // warns that others cannot download its mods
  home.press("sheet:ok");
  // The id is made from the title: "Moon Run!" loses its capitals and its mark, and the space
  // becomes a hyphen.
  EXPECT_EQ(home.launcher->cart, "moon-run");
  auto cart = home.carts.get("moon-run");
  ASSERT_TRUE(cart);
  EXPECT_EQ(cart->cart->get("version"), "1.0.0");
  EXPECT_EQ(cart->cart->get("speeds").table()->length(), 1u);
  EXPECT_TRUE(cart->cart->get("mods")[1]["enabled"].is(false)) << "the experimental one is off";

  home.press("more");
  home.press("sheet:mods");
  EXPECT_EQ(home.control("scope")->value, "Moon Run!");
  EXPECT_FALSE(home.control("mod:surf")->enabled);  // the cart's mods are sealed
}

}  // namespace launcher
