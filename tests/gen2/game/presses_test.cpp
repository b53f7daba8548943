// Random presses on every map, in every menu, shop, computer and fight, with pictures drawn. If the player gets stuck, the failure names
// the seed. PRESSES (for each place) and SEEDS make more of it, FIRST_SEED begins elsewhere.
#include <set>

#include "base/save_serializer.hpp"
#include "creatures/bag.hpp"
#include "gen2/creatures/day_care.hpp"
#include "gen2/game/edition_fixture.hpp"
#include "gen2/scripts/script_machine.hpp"
#include "gen2/session/save.hpp"

namespace gen2 {
namespace {

// Plays at random from a seed and checks after each tap that the game is still whole. For each
// seed the test starts a new game, furnishes it, and goes through the screens, the maps and the
// fights; presses() makes the mess and calm() must find a way out of it. Everything goes through
// tap(), which counts the creatures, while keep() compares the written save with the running game.
// ASSERT leaves only the function it stands in, so the loops ask HasFatalFailure() to stop.
// asked() falls back only if the variable is unset; text that is no number counts as 0.
int asked(const char* name, int otherwise) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : otherwise;
}

// Turns a value into save text, so that two values can be compared by content. The table around it
// lets plain numbers and strings go through the same encoder.
std::string written(const Value& value) {
  auto text = base::SaveSerializer::encode(table({{"it", value}}));
  EXPECT_TRUE(text) << text.error();
  return text ? *text : "";
}

struct PressesTest : EditionTest {
  std::unique_ptr<SeededRandom> fingers;
  size_t known = 0;  // creatures that the player has
  // Weak, so that this list keeps no fight alive; calm() can then tell whether something else
  // does.
  std::vector<base::Weak<core::ScreenState>> fights;
  int taps = 0;

  int pick(int n) { return fingers->draw(0, n - 1); }
  // Looks at the lowest screen, so a fight still counts while its menus lie on top.
  bool fighting() const { return !game->stack->states.empty() && game->stack->states[0]->isBattle; }

  // Party, boxes, day care. The number never falls, since this game has no way to release a creature.
  void countEverybody() {
    std::vector<const Dez*> all;
    Table& save = *game->save;
    // A failed ASSERT in here ends only this call, and the counting goes on; the failure is
    // noticed later by whoever asks HasFatalFailure().
    auto count = [&](const Ref<Dez>& dez) {
      if (!dez) return;
      all.push_back(dez.get());
      ASSERT_TRUE(dez->hpLeft() >= 0 && dez->hpLeft() <= dez->maxHp) << dez->species << " " << dez->hpLeft() << "/" << dez->maxHp;
      ASSERT_TRUE(dez->moveCount() >= 1 && dez->moveCount() <= Dez::MOVES) << dez->species;
      ASSERT_TRUE(dez->level >= 1 && dez->level <= Dez::MAX_LEVEL) << dez->species;
      ASSERT_TRUE(fighting() || !dez->volatiles) << dez->species << " has kept something of a fight";
    };
    auto countAll = [&](Table& list) {
      for (int i = 1; i <= int(list.length()); ++i) count(Dez::at(list, i));
    };
    countAll(save.child("party"));
    for (int box = 1; box <= Save::BOXES; ++box)
      if (Table* held = save.get("boxes")[box].table()) countAll(*held);
    for (const char* who : {"man", "lady"}) count(DayCare::at(save, who));
    if (save.get("dayCare")["egg"].isObject()) count(Dez::from(save.get("dayCare")["egg"]));
    // Compares addresses, not species: two creatures of a kind are fine, but the same one in the
    // party and in a box makes the set smaller than the list.
    ASSERT_EQ(std::set(all.begin(), all.end()).size(), all.size()) << "somebody is there twice";
    ASSERT_GE(all.size(), known) << "somebody is lost";
    known = all.size();
    ASSERT_GE(save.child("party").length(), 1u);
  }
  void countGoods() {
    const Table& save = *game->save;
    // Each table of counts has a list that gives its order, and the two must name the same items.
    for (auto [counts, order] : {std::pair{"inventory", "bagOrder"}, {"pcItems", "pcOrder"}}) {
      std::multiset<std::string> listed;
      for (const auto& [i, id] : *save.get(order).table()) listed.emplace(id.text());
      size_t held = 0;
      for (const auto& [id, count] : *save.get(counts).table()) {
        // An entry with a count of zero is not held, so its item must not be in the order list
        // either.
        if (count.whole() == 0) continue;
        ++held;
        ASSERT_TRUE(count.whole() > 0 && count.whole() <= 99) << id.text() << " " << count.whole();
        ASSERT_EQ(listed.count(std::string(id.text())), 1u) << id.text();
      }
      // Every held item is listed once, as checked above; equal sizes then prove that nothing else
      // is listed.
      ASSERT_EQ(listed.size(), held) << counts;
    }
    const int money = save.get("player")["money"].whole(-1);
    ASSERT_TRUE(money >= 0 && money <= 999999) << money;
  }
  // The written save equals the running game, whatever is under way.
  void keep() {
    auto saved = game->writeSave();
    ASSERT_TRUE(saved) << saved.error();
    Ref<Table> record = saves->load().record;
    ASSERT_TRUE(record);
    ASSERT_EQ(record->child("party").length(), game->save->child("party").length());
    // During a fight the party in the save may differ from the running one, so then only its
    // length is compared, above.
    for (const char* part : {"boxes", "inventory", "bagOrder", "pcItems", "pcOrder", "player", "dayCare", "party"})
      if (part != std::string_view("party") || !fighting()) {
        ASSERT_EQ(written(record->get(part)), written(game->save->get(part))) << part;
      }
  }

  void tap(std::string_view button) {
    const Ref<core::ScreenState> top = game->stack->top();
    if (button == "a" && top && top->screenId == "Gen2StartMenu" && game->save->get("startMenuRow") == 8) button = "b";  // never QUIT
    bench.input->sourcePress(button, "test");
    frames(1 + pick(20));
    bench.input->sourceRelease(button, "test");
    if (++taps % 16 == 0) game->draw();
    // Notes each fight once, when it first appears at the bottom of the stack.
    if (fighting() && (fights.empty() || fights.back().get() != game->stack->states[0].get())) fights.emplace_back(game->stack->states[0]);
    if (game->phase == "boot") {  // the story is over: continues from its save
      game->continueGame(saves->load().record);
      // The save may be older and hold fewer creatures, so the count begins again.
      known = 0;
    }
    ASSERT_EQ(game->phase, "play") << game->status;
    countEverybody();
  }
  void presses(int count) {
    static constexpr std::string_view BUTTONS[] = {"a", "a", "a", "b", "b", "left", "right", "up", "down", "select", "start"};
    static constexpr std::string_view KEYS[] = {"f1", "2", "3", "4", "-", "="};
    for (int i = 0; i < count && !HasFatalFailure(); ++i) {
      const std::string_view button = BUTTONS[pick(int(std::size(BUTTONS)))];
      // "a" and "b" are tapped once, the others one to four times in a row, so that the player
      // gets somewhere on maps and in lists.
      for (int again = button == "a" || button == "b" ? 1 : 1 + pick(4); again > 0 && !HasFatalFailure(); --again) tap(button);
      if (pick(40) == 0) key(KEYS[pick(int(std::size(KEYS)))]);
      if (pick(100) == 0) keep();
    }
  }
  // Finishes whatever has begun.
  void calm() {
    static constexpr std::string_view BUTTONS[] = {"b", "b", "a", "a", "start", "up", "left"};
    // Mostly "b" and "a", with a few others for screens that those two do not close. After 6000
    // taps without a free map the player counts as stuck.
    for (int i = 0; i < 6000 && !free() && !HasFatalFailure(); ++i) tap(BUTTONS[pick(7)]);
    if (HasFatalFailure()) return;
    ASSERT_TRUE(free()) << top();
    frames(2);
    ASSERT_TRUE(game->dialogues.empty()) << "somebody still waits for an answer";
    // Drops the fights that are gone. Any that remain are still owned by something, although the
    // map is free again.
    std::erase_if(fights, [](const auto& fight) { return !fight; });
    ASSERT_TRUE(fights.empty()) << "a fight is over, but still there: " << written(int(fights.size()));
    countGoods();
  }
  void furnish() {
    for (const char* event :
         {"EVENT_GOT_KIVDEX", "EVENT_GOT_KIVGEAR", "EVENT_GOT_MAP_CARD", "EVENT_GOT_PHONE_CARD", "EVENT_GOT_RADIO_CARD"})
      world().set(event);
    Table& player = game->save->child("player");
    for (int i = 1; i <= 8; ++i) player.child("badges").set(Value("R2_BADGE_" + std::to_string(i)), true);
    player.set("money", 200000);
    // Gives levels 30, 40, 50 and 60.
    for (int i = 1; i <= 4; ++i) game->save->child("party").append(Dez::make(*game, "DEZ_00" + std::to_string(i), 20 + 10 * i));
    for (const char* item : {"POTION", "KIV_BALL", "BICYCLE", "REPEL", "HM_CUT", "HM_SURF", "HM_FLY", "RARE_CANDY", "OLD_ROD", "ETHER",
                             "ESCAPE_ROPE", "ANTIDOTE", "FIRE_STONE", "MASTER_BALL", "PLAIN_MAIL"})
      creatures::Bag::add(*game->save, item, 9, game->data);
    // A new seed starts with a smaller party than the last one ended with, so the old count must
    // not be held against it.
    known = 0;
  }

  void onScreens(int count) {
    static constexpr const char* SCREENS[] = {
        "Gen2StartMenu",   "Gen2KivdexMenu",   "Gen2PartyMenu", "Gen2PackMenu", "Gen2Kivgear",  "Gen2SaveMenu",    "Gen2Summary",
        "Gen2Mart",        "Gen2Computer",     "Gen2TownMap",   "Gen2DexEntry", "Gen2Diploma",  "Gen2OptionsMenu", "Gen2HatchAnim",
        "Gen2TrainerCard", "Gen2NamingScreen", "Gen2Quantity",  "Gen2Shelf",    "Gen2MailView", "Gen2MoveDeleter", "Gen2HourPicker"};
    for (const char* screen : SCREENS) {
      SCOPED_TRACE(screen);
      Ref<core::ScreenState> opened;
      // Serves as every way out of the screen. While push() is still running, opened is empty, and
      // a call that comes that early does nothing.
      auto leave = function([&](Args) {
        if (opened) core::leave(*game->stack, opened.get());
        return Results();
      });
      const bool shop = std::string_view(screen) == "Gen2Mart";
      // All screens get the same table, whichever entries they need; only the shop gets items.
      opened = game->screens.push(*game, screen,
                                  table({{"onDone", leave},
                                         {"onClose", leave},
                                         {"onCancel", leave},
                                         {"onChoose", leave},
                                         {"dez", game->save->get("party")[1]},
                                         {"species", "DEZ_001"},
                                         {"items", shop ? Value(list({"POTION", "KIV_BALL"})) : Value()},
                                         {"home", pick(2) == 1},
                                         {"submenu", true}}));
      presses(count);
      calm();
      if (HasFatalFailure()) return;
    }
  }
  void onMaps(int count) {
    for (const auto& [id, def] : *game->data->get("gen2Maps").table()) {
      SCOPED_TRACE(std::string(id.text()));
      // Goes to the map first, because isWalkable() and npcAtCell() answer for the map the world
      // is on.
      world().warpToMapId(id.text(), 0, 0);
      calm();
      for (int place = 0; place < 3 && !HasFatalFailure(); ++place) {
        int x = 0, y = 0;
        // Cells are half as wide as the units of the map's size: a width of 10 gives x from 0 to
        // 19. If calm() has ended on another map, the first draw is taken unchecked, since that
        // map cannot answer for this one.
        do {
          x = pick(def["width"].whole() * 2);
          y = pick(def["height"].whole() * 2);
        } while (world().map->id == id.text() && (!world().isWalkable(x, y) || world().npcAtCell(x, y)));
        world().warpToMapId(id.text(), x, y);
        presses(count);
        calm();
        if (HasFatalFailure()) return;
      }
    }
  }
  void inFights(int count) {
    const Table &trainers = *game->data->get("gen2Trainers").table(), &species = *game->data->get("kivvet").table();
    // Picks a random key by stepping from the beginning, at most size - 1 steps, so it never
    // reaches the end. The table must not be empty.
    auto oneOf = [&](const Table& all) {
      auto row = all.begin();
      for (int steps = pick(int(all.size())); steps > 0; --steps) ++row;
      return Value((*row).key);
    };
    static constexpr const char* TYPES[] = {"normal", "canlose", "fish", "roaming", "tree", "forceitem", "trap", "beast"};
    for (int i = 0; i < 12; ++i) {
      // Even turns are wild fights at levels 5 to 64; odd turns replace the row with a trainer.
      Value row = list({"start_battle", "wild", oneOf(species), 5 + pick(60), TYPES[pick(8)]});
      if (i % 2) row = list({"start_battle", "trainer", oneOf(trainers), 1, "canlose"});
      SCOPED_TRACE(written(row));
      // Healing follows the fight in the same script, so a lost fight does not leave the next one
      // with a beaten party.
      game->data->get("gen2Scripts").table()->set("test.fight", list({row, list({"heal_party"})}));
      ASSERT_TRUE(world().vm->start("test.fight"));
      presses(count);
      calm();
      if (HasFatalFailure()) return;
    }
  }
};

TEST_F(PressesTest, NobodyGetsLostAndNoSave) {
  const int count = asked("PRESSES", 40), first = asked("FIRST_SEED", 1);
  open();
  for (int seed = first; seed < first + asked("SEEDS", 3) && !HasFatalFailure(); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    fingers = std::make_unique<SeededRandom>(seed);
    // Without this, a seed would find the saves of the one before it.
    bench.persistence.files.clear();
    play();
    furnish();
    onScreens(count);
    if (!HasFatalFailure()) onMaps(count);
    if (!HasFatalFailure()) inFights(count);
    if (HasFatalFailure()) return;
    keep();
    // Taken as text before loading, because continueGame() puts another game in place of this one.
    const std::string party = written(game->save->get("party")), boxes = written(game->save->get("boxes"));
    const std::string bag = written(game->save->get("inventory")), map = world().map->id;
    game->continueGame(saves->load().record);
    rest();
    EXPECT_EQ(written(game->save->get("party")), party);
    EXPECT_EQ(written(game->save->get("boxes")), boxes);
    EXPECT_EQ(written(game->save->get("inventory")), bag);
    EXPECT_EQ(world().map->id, map);
  }
}

}  // namespace
}  // namespace gen2
