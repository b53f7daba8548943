// The department store's roof: machines that sell drinks, and a girl who wants them. And the man who judges names.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "creatures/bag.hpp"
#include "gen1/scripts/story.hpp"
#include "render/standing_menu.hpp"

namespace gen1 {

using ::creatures::Bag;

namespace {

// Sells drinks from machines on a roof, trades them with a girl for technical machines, and lets a
// man rename the player's creatures. One table of drinks serves both sides: the machine reads item
// and price, the girl reads the reward, its flag and her lines. Both scenes keep a text box on the
// stack, open a menu above it, and take the box away once the menu is gone. Bag and money changes
// go straight into the save. The renaming shares no state with the drinks.
struct Drink {
  std::string_view item;
  int price;
  // What the girl gives for it.
  std::string_view machine, flag, yay, received, explanation;
};
// The position in this table is also the menu row less one. vendingMachine expects exactly three
// entries, in its price loop and its row test, so a new drink needs changes there and in the
// menu's height.
constexpr Drink DRINKS[] = {
    {items::FRESH_WATER, 200, items::TM_ICE_BEAM, flags::EVENT_GOT_TM13, lines::Town7MartRoofLittleGirlYayFreshWater,
     lines::Town7MartRoofLittleGirlReceivedTm13, lines::Town7MartRoofLittleGirlTm13Explanation},
    {items::SODA_POP, 300, items::TM_ROCK_SLIDE, flags::EVENT_GOT_TM48, lines::Town7MartRoofLittleGirlYaySodaPop,
     lines::Town7MartRoofLittleGirlReceivedTm48, lines::Town7MartRoofLittleGirlTm48Explanation},
    {items::LEMONADE, 350, items::TM_TRI_ATTACK, flags::EVENT_GOT_TM49, lines::Town7MartRoofLittleGirlYayLemonade,
     lines::Town7MartRoofLittleGirlReceivedTm49, lines::Town7MartRoofLittleGirlTm49Explanation},
};
constexpr int CHEAPEST = 200;  // the machine checks only for this much, and takes no more than the player has

// The rumbling of a can on its way out: sixty sounds in 120 steps.
struct Rumble : core::ScreenState {
  explicit Rumble(Game& game, std::function<void()> done) : game(game), done(std::move(done)) { screenId = "DeliveryRumble"; }
  void update(double) override {
    // Only even steps go on, so the sounds come at steps 2, 4 and so on up to 120, and the last
    // sound and the end fall in the same step.
    if (++step % 2) return;
    render::Theme::of(game).play(sounds::Push_Boulder);
    if (step < 120) return;
    // Leaving the stack may drop the last reference to this object, yet done is a member and is
    // still needed. The local reference keeps it alive until the call returns.
    Ref<ScreenState> kept(this);
    core::leave(*game.stack, this);
    done();
  }
  Game& game;
  std::function<void()> done;
  int step = 0;
};

void sell(Scene& scene, const Drink& drink) {
  Game& game = scene.game;
  Table& save = *game.save;
  if (save.get("money").number() < CHEAPEST) return scene.say(lines::VendingMachine4);
  // The drink goes into the bag before any money is taken, so a full bag costs nothing.
  if (!Bag::add(save, drink.item, 1, game.data)) return scene.say(lines::VendingMachine6);
  // The scene waits here until Rumble calls done, so the text about the drink comes only after the
  // noise.
  scene.await([&](Scene::Done done) { game.stack->push(base::make<Rumble>(game, std::move(done))); });
  scene.say(lines::VendingMachine5, itemName(game, drink.item));
  // The price is cut off at zero: with 250 in hand, a drink for 350 leaves 0 and not -100.
  save.set("money", std::max(0., save.get("money").number() - drink.price));
}

void vendingMachine(Scene& scene) {
  Game& game = scene.game;
  std::vector<std::string> labels;
  for (const Drink& drink : DRINKS) labels.push_back(itemName(game, drink.item));
  labels.emplace_back(game.strings.lookup("CANCEL"));
  // These options apply to the next box, so they must be set before the greeting is shown.
  scene.nextBox.options = table({{"prompt", true}, {"moneyOnShown", true}, {"money", true}});
  Ref<core::ScreenState> greeting = scene.sayAndKeep(lines::VendingMachine1);
  {
    // The inner block ends the menu's life before the greeting below it is taken off the stack.
    render::StandingMenu menu(scene, labels, {.ty = 3, .tw = 14, .th = 10, .itemY = 2, .noWrap = true});
    // The callback holds its own reference to the theme, as it is called on later draws.
    menu.menu->drawMore = [theme = Ref<render::Theme>(&render::Theme::of(game))] {
      theme->graphics->setColor({0, 0, 0});
      // The prices are drawn at heights 48, 64 and 80, one for each drink; CANCEL, the fourth row,
      // has none.
      for (int i = 0; i < 3; ++i) theme->font.draw("¥" + std::to_string(DRINKS[i].price), 72, float(48 + 16 * i));
      theme->graphics->setColor({});
    };
    int row = menu.ask();
    // Rows 1 to 3 are drinks. Everything else, CANCEL included, gets the closing line.
    if (row >= 1 && row <= 3)
      sell(scene, DRINKS[row - 1]);
    else
      scene.say(lines::VendingMachine7);
  }
  core::leave(*game.stack, greeting.get());
}

void drinkUp(Scene& scene, const Drink& drink) {
  Game& game = scene.game;
  // This test comes before the bag is touched, so a girl who has already given this reward takes
  // no second drink for it.
  if (scene.has(drink.flag)) return scene.say(lines::Town7MartRoofLittleGirlNotThirsty);
  scene.say(drink.yay);
  // The drink leaves first, so that a last can makes room for the reward.
  Bag::remove(*game.save, drink.item, 1);
  if (!Bag::add(*game.save, drink.machine, 1, game.data)) return scene.say(lines::Town7MartRoofLittleGirlNoRoom);
  // The flag is set only after the reward is in the bag; set earlier, it would block a reward that
  // was never given.
  scene.set(drink.flag);
  const std::string name = itemName(game, drink.machine);
  scene.nextBox.pageSound = sounds::Get_Item1;
  scene.say(drink.received, name);
  // The explanation may be empty, and then no box is opened for it.
  if (std::string words = scene.words(drink.explanation, name); !words.empty()) scene.say(words);
}

void thirstyGirl(Scene& scene) {
  Game& game = scene.game;
  std::vector<const Drink*> held;
  std::vector<std::string> labels;
  // held and labels grow together, so a menu row still finds its drink when others are skipped.
  // With only water and lemonade in the bag, row 2 is held[1], the lemonade.
  for (const Drink& drink : DRINKS) {
    if (game.save->get("inventory")[drink.item].number() <= 0) continue;
    held.push_back(&drink);
    labels.push_back(itemName(game, drink.item));
  }
  if (held.empty()) return scene.say(lines::Town7MartRoofLittleGirlThirsty);
  if (!scene.ask(lines::Town7MartRoofLittleGirlGiveHerADrink)) return;
  scene.nextBox.options = table({{"instant", true}});
  Ref<core::ScreenState> question = scene.sayAndKeep(lines::Town7MartRoofLittleGirlWhichDrink);
  {
    // The height follows the number of drinks held: two lines for each and two more, so two drinks
    // give 6.
    render::StandingMenu menu(scene, labels, {.tw = 14, .th = 2 * int(held.size()) + 2, .itemY = 2, .noWrap = true});
    // Row 0 means that nothing was chosen; the girl then takes nothing.
    if (int row = menu.ask()) drinkUp(scene, *held[size_t(row) - 1]);
  }
  core::leave(*game.stack, question.get());
}

// --- names

bool isForeign(const Game& game, const Creature& creature) {
  // Any one sign is enough: the traded mark, another trainer's name or another id. A creature
  // whose trainer has the player's name but a different id is still foreign. Missing details count
  // as no sign, so a creature without trainer data passes as the player's own.
  Value player = game.save->get("player");
  if (creature.traded.value_or(false)) return true;
  if (creature.ot && *creature.ot != player["name"].text()) return true;
  return creature.otId && player["id"].isNumber() && *creature.otId != player["id"].whole();
}

void judgeName(Scene& scene) {
  Game& game = scene.game;
  auto judge = [&] {  // false: the player has cancelled
    if (!scene.ask(lines::NameRatersHouseNameRaterRateAName)) return false;
    scene.say(lines::NameRatersHouseNameRaterWhichDez);
    Ref<Creature> creature = pickFromParty(scene);
    if (!creature) return false;
    std::string name = Kivvet::displayName(game.data, *creature);
    // A foreign creature keeps its name, but the talk counts as complete. Returning true avoids
    // the farewell meant for a player who cancelled.
    if (isForeign(game, *creature)) {
      scene.say(lines::NameRatersHouseNameRaterImpeccableName, name);
      return true;
    }
    if (!scene.ask(lines::NameRatersHouseNameRaterNicerName, name)) return false;
    scene.say(lines::NameRatersHouseNameRaterWhatShouldWeNameIt);
    std::string given = askName(scene, *creature);
    // An empty entry counts as cancelling and leaves the old name in place.
    if (given.empty()) return false;
    // Typing the species name removes the nickname instead of storing a copy, so the creature
    // counts as having none.
    creature->nickname = given == speciesName(game, creature->species) ? std::nullopt : std::optional(given);
    scene.say(lines::NameRatersHouseNameRaterNewName, given);
    return true;
  };
  if (!judge()) scene.say(lines::NameRatersHouseNameRaterComeAnyTime);
}

constexpr TalkRow ROOF_TALK[] = {{texts::TEXT_TOWN7MARTROOF_VENDING_MACHINE1, vendingMachine},
                                 {texts::TEXT_TOWN7MARTROOF_VENDING_MACHINE2, vendingMachine},
                                 {texts::TEXT_TOWN7MARTROOF_VENDING_MACHINE3, vendingMachine},
                                 {texts::TEXT_TOWN7MARTROOF_LITTLE_GIRL, thirstyGirl}},
                  NAME_TALK[] = {{texts::TEXT_NAMERATERSHOUSE_NAME_RATER, judgeName}};
constexpr MapModule ROOF_MAPS[] = {{.map = maps::TOWN7_MART_ROOF, .talk = ROOF_TALK}, {.map = maps::NAME_RATERS_HOUSE, .talk = NAME_TALK}};

}  // namespace

std::span<const MapModule> roofMaps() { return ROOF_MAPS; }

}  // namespace gen1
