// The game hall: a poster with a switch behind it, its guard, coins, and the prizes next door.
#include "core/ids/gen1_flags.hpp"
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "core/ids/gen1_sounds.hpp"
#include "core/ids/gen1_species.hpp"
#include "creatures/bag.hpp"
#include "gen1/scripts/coin_window.hpp"
#include "gen1/scripts/story.hpp"

namespace gen1 {
namespace {

// Runs the events of two maps: a poster that opens stairs, the guard beside it, clerks who sell
// coins and three counters that swap coins for prizes. The talk tables at the end tie texts to
// handlers, while enterGameCorner rebuilds the stairs and the guard's absence from the save and
// draws a new lucky slot. Coins live in the save, where sellCoins adds them and buy takes them
// once the prize is handed over. Screens laid over the map during a talk have to come off the
// stack again before it ends.
constexpr int GUARD = 11, MOST_COINS = 9999;

// --- the poster

Value cornerPoster(const Game& game) { return game.dataset["field"]["gameCornerPoster"]; }

// Swaps one map block to match the flag. It does nothing when the dataset has no poster table, so
// callers need not check for one.
void setStairs(Overworld& ow, bool open) {
  Value at = cornerPoster(ow.game);
  if (at.isTable()) ow.replaceBlock(at["x"].whole(), at["y"].whole(), open ? at["openBlock"].whole(0x43) : at["closedBlock"].whole(0x2A));
}

void enterGameCorner(Overworld& ow, const Arrival&) {
  // The block change is not relied on to outlast a visit: the saved flag decides on each arrival
  // whether the stairs are open.
  setStairs(ow, hasFlag(ow, cornerPoster(ow.game)["event"].text()));
  Value seats = ow.game.dataset["field"]["slotMachines"][maps::GAME_CORNER];
  int count = seats.isTable() ? int(seats.table()->length()) : 0;
  // Draws a seat from 1 to count, both possible, and leaves luckySlot empty when the map lists no
  // machines, so that no draw is made over an empty range.
  ow.luckySlot = count ? std::optional(ow.game.services.chance.draw(1, count)) : std::nullopt;
  // The defeat record decides here, not the end of the guard's walk, so he stays away even if the
  // player left before posterGuardLeaves hid him.
  if (ow.game.save->get("defeatedTrainers")[defeatedKey(maps::GAME_CORNER, GUARD)].truthy())
    hideObject(ow, maps::GAME_CORNER, objects::GAMECORNER_GANG);
}

void readPoster(Scene& scene) {
  std::string_view found = cornerPoster(scene.game)["event"].text();
  // Once the switch is found the poster only repeats its text; sounds, flag and stairs belong to
  // the first reading.
  if (scene.has(found)) return scene.say(lines::GameCornerPosterSwitchBehindPoster);
  playCommand(scene, "play_sound", {sounds::Switch});
  scene.say(lines::GameCornerPosterSwitchBehindPoster);
  // The flag is what enterGameCorner reads later; setStairs below changes only the map now on
  // show.
  scene.set(found);
  playCommand(scene, "play_sound", {sounds::Go_Inside});
  setStairs(scene.ow, true);
}

// The guard leaves for good, around the player.
void posterGuardLeaves(Scene& scene) {
  const Actor& player = *scene.ow.player;
  scene.say(lines::GameCornerGangAfterBattle);
  // In row 6 or column 8 the player is out of the way and the guard walks straight. Otherwise he
  // steps down, passes and comes back up, ending six cells to the right in both variants (3 + 3 or
  // 2 + 4) instead of five.
  bool clear = player.cellY == 6 || player.cellX == 8;
  walk(scene, scene.npc, clear ? "right 5" : isVessik(scene.game) ? "down 1 right 3 up 1 right 3" : "down 1 right 2 up 1 right 4");
  hideObject(scene.ow, maps::GAME_CORNER, objects::GAMECORNER_GANG);
}

void posterGuard(Scene& scene) {
  Overworld& ow = scene.ow;
  if (!scene.npc) return;
  // A guard already beaten is removed without a second battle; posterGuardLeaves runs only as the
  // follow-up of a fight started below.
  if (ow.trainerDefeated(*scene.npc)) return hideObject(ow, maps::GAME_CORNER, objects::GAMECORNER_GANG);
  engage(scene, scene.npc, {.endText = scene.words(lines::GameCornerGangDefeated)}, posterGuardLeaves);
}

// --- coins

// The third edition has the same lines without the clerk's number.
std::string_view lineForEdition(const Scene& scene, std::string_view first, std::string_view second) {
  // The choice rests on whether the dataset holds a text under the first name, not on the version,
  // so it follows the loaded data.
  return scene.game.dataset["text"][first].isText() ? first : second;
}

// Removes a screen that a talk has put over the map, however the talk ends.
struct ScopedScreen {
  core::StateStack& stack;
  Ref<core::ScreenState> screen;
  ~ScopedScreen() { core::leave(stack, screen.get()); }
};
// Publishes the rows and the chosen row, counted from 1, for as long as the object lives. The
// destructor clears them, so none of the early returns in buy can leave an old selection behind.
struct PrizesInView {
  Overworld& ow;
  PrizesInView(Overworld& ow, const Value& prizes, int index) : ow(ow) { ow.prizeWindow = table({{"prizes", prizes}, {"index", index}}); }
  ~PrizesInView() { ow.prizeWindow = {}; }
};

void sellCoins(Scene& scene) {
  Table& save = *scene.game.save;
  // Lives until the function returns, so the coin window still stands while the final line is
  // shown.
  const ScopedScreen window{*scene.game.stack, base::make<CoinWindow>(scene.game)};
  scene.game.stack->push(window.screen);
  // Each outcome returns its line instead of saying it, which leaves one place that speaks and
  // makes the sale itself the last step before thanks.
  auto answer = [&]() -> std::string_view {
    if (!scene.ask(lineForEdition(scene, lines::GameCornerClerk1Offer, lines::GameCornerClerkOffer)))
      return lineForEdition(scene, lines::GameCornerClerk1PleaseComePlay, lines::GameCornerClerkPleaseComePlay);
    // Read only after the question is answered, so the sums below start from the balance at that
    // moment.
    int coins = save.get("coins").whole();
    double money = save.get("money").number();
    if (save.get("inventory")[items::COIN_CASE].isNone())
      return lineForEdition(scene, lines::GameCornerClerk1NoCoinCase, lines::GameCornerClerkNoCoinCase);
    // The refusal starts at 9990, below the real limit: with 9989 coins the sale still goes
    // through, and the cap turns 10039 into 9999 at the full price of 1000.
    if (coins >= 9990) return lineForEdition(scene, lines::GameCornerClerk1CoinCaseFull, lines::GameCornerClerkCoinCaseFull);
    if (money < 1000) return lineForEdition(scene, lines::GameCornerClerk1CannotAfford, lines::GameCornerClerkCannotAfford);
    save.set("money", money - 1000);
    save.set("coins", std::min(MOST_COINS, coins + 50));
    return lineForEdition(scene, lines::GameCornerClerk1Thanks, lines::GameCornerClerkThanks);
  };
  scene.say(answer());
}

// --- prizes

struct CounterPrize {
  std::string_view id;
  // The cost is in coins. A level above 0 makes the id a species, and buy, recordOf and vendor all
  // branch on that.
  int cost, level = 0;  // 0: an item
};
using Window = std::array<CounterPrize, 3>;
// Shared by all three editions as their last counter. The entries give no level and therefore
// count as items.
constexpr Window PRIZE_MACHINES{{{items::TM_DRAGON_RAGE, 3300}, {items::TM_HYPER_BEAM, 5500}, {items::TM_SUBSTITUTE, 7700}}};
// Indexed by counter, then by place in the window. The same species may differ in cost and level
// between editions: DEZ_063 costs 180 at level 9 here, but 120 at level 6 in SEMMET.
constexpr std::array<Window, 3> TOBRIN{{{{{species::DEZ_063, 180, 9}, {species::DEZ_035, 500, 8}, {species::DEZ_030, 1200, 17}}},
                                        {{{species::DEZ_147, 2800, 18}, {species::DEZ_123, 5500, 25}, {species::DEZ_137, 9999, 26}}},
                                        PRIZE_MACHINES}},
    SEMMET{{{{{species::DEZ_063, 120, 6}, {species::DEZ_035, 750, 12}, {species::DEZ_033, 1200, 17}}},
            {{{species::DEZ_127, 2500, 20}, {species::DEZ_147, 4600, 24}, {species::DEZ_137, 6500, 18}}},
            PRIZE_MACHINES}},
    VESSIK{{{{{species::DEZ_063, 230, 15}, {species::DEZ_037, 1000, 18}, {species::DEZ_040, 2680, 22}}},
            {{{species::DEZ_123, 6500, 30}, {species::DEZ_127, 6500, 30}, {species::DEZ_137, 9999, 26}}},
            PRIZE_MACHINES}};

const Window& windowOf(const Game& game, size_t counter) {
  // Any version that is neither of the two tested gets TOBRIN. The counter is not checked against
  // the range 0 to 2; the talk table uses just those three.
  return (isVessik(game) ? VESSIK : game.services.versions.get() == "semmet" ? SEMMET : TOBRIN)[counter];
}

Value recordOf(const CounterPrize& prize) {
  if (!prize.level) return table({{"kind", "item"}, {"item", prize.id}, {"cost", prize.cost}});
  return table({{"kind", "dez"}, {"species", prize.id}, {"level", prize.level}, {"cost", prize.cost}});
}

Value instant() { return table({{"instant", true}}); }

int pickPrize(Scene& scene, const Value& rows) {  // from 1; 0: none
  return scene.awaitAnswer<int>([&](const auto& done) {
    // The callbacks are built before the screen exists, so they share a holder that is filled by
    // the push below.
    auto screen = std::make_shared<Ref<core::ScreenState>>();
    auto closing = [&game = scene.game, screen, done](int row) {
      // Emptying the holder first means a second call finds nothing left to remove from the stack.
      if (auto window = std::exchange(*screen, nullptr)) core::leave(*game.stack, window.get());
      done(row);
    };
    Value pick = function([closing](Args a) { closing(argument(a, 1).whole()); });
    Value cancel = function([closing](Args) { closing(0); });
    *screen = scene.game.screens.push(scene.game, "PrizeCounter", rows, pick, cancel);
    // Without a screen nobody could choose, so the wait is ended here with 0, the same answer as
    // cancelling.
    if (!*screen) done(0);
  });
}

void buy(Scene& scene, const CounterPrize& prize, const std::string& name) {
  Table& save = *scene.game.save;
  if (!scene.ask(lines::GameCornerPrizeRoomVendorConfirm, name, instant())) return scene.say(lines::GameCornerPrizeRoomVendorOhFineThen);
  // The coins are counted before anything is given, and taken only after the gift succeeded; a
  // full box or bag therefore costs nothing.
  if (save.get("coins").whole() < prize.cost) return scene.say(lines::GameCornerPrizeRoomVendorNeedMoreCoins);
  if (prize.level) {
    playCommand(scene, "give_kivvet", {prize.id, prize.level, false, true});
    if (!scene.result) return scene.say(lines::BoxIsFull);
  } else if (!creatures::Bag::add(save, prize.id, 1, scene.game.data)) {
    return scene.say(lines::GameCornerPrizeRoomVendorNoRoom);
  }
  playCommand(scene, "take_coins", {prize.cost});
}

template <size_t COUNTER>
void vendor(Scene& scene) {
  Game& game = scene.game;
  if (game.save->get("inventory")[items::COIN_CASE].isNone()) return scene.say(lines::GameCornerPrizeRoomVendorNeedsCoinCase);
  scene.say(lines::GameCornerPrizeRoomVendorExchangeCoins, {}, instant());
  auto rows = list();
  std::vector<CounterPrize> prizes;  // an edition may lack some of these species
  for (const CounterPrize& prize : windowOf(game, COUNTER)) {
    // A skipped species is left out of both lists, which keeps row n of the screen equal to
    // prizes[n - 1]. Looking the row up in windowOf instead would pick the wrong prize after a
    // gap.
    if (prize.level && !game.dataset["kivvet"][prize.id].isTable()) continue;
    prizes.push_back(prize);
    std::string name = prize.level ? speciesName(game, prize.id) : itemName(game, prize.id);
    rows->append(table({{"name", name}, {"cost", prize.cost}, {"prize", recordOf(prize)}}));
  }
  scene.nextBox.options = instant();
  // The question stays on the stack beneath the prize list and must be removed by hand once a row
  // is picked or the choice cancelled.
  Ref<core::ScreenState> question = scene.sayAndKeep(lines::GameCornerPrizeRoomVendorWhichPrize);
  int row = pickPrize(scene, rows);
  core::leave(*game.stack, question.get());
  // Turns away 0, the cancelled choice, and any row beyond the prizes really offered.
  if (row < 1 || row > int(prizes.size())) return;
  const PrizesInView shown(scene.ow, rows, row);
  buy(scene, prizes[size_t(row) - 1], std::string(rows->get(row)["name"].text()));
}

constexpr TalkRow CORNER_TALK[] = {{texts::TEXT_GAMECORNER_POSTER, readPoster},
                                   {texts::TEXT_GAMECORNER_GANG, posterGuard},
                                   {texts::TEXT_GAMECORNER_CLERK1, sellCoins},
                                   {texts::TEXT_GAMECORNER_CLERK, sellCoins}},
                  PRIZE_TALK[] = {{texts::TEXT_GAMECORNERPRIZEROOM_PRIZE_VENDOR_1, vendor<0>},
                                  {texts::TEXT_GAMECORNERPRIZEROOM_PRIZE_VENDOR_2, vendor<1>},
                                  {texts::TEXT_GAMECORNERPRIZEROOM_PRIZE_VENDOR_3, vendor<2>}};
constexpr MapModule GAME_CORNER_MAPS[] = {{.map = maps::GAME_CORNER, .talk = CORNER_TALK, .onEnter = enterGameCorner},
                                          {.map = maps::GAME_CORNER_PRIZE_ROOM, .talk = PRIZE_TALK}};

}  // namespace

std::span<const MapModule> gameCornerMaps() { return GAME_CORNER_MAPS; }

}  // namespace gen1
