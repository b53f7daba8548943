// Blocks baked from berries: the tin they lie in, and the oven. Wild creatures in the reserve like or dislike them, and a creature that
// eats many becomes better looking in its way.
#include "gen3/battle/safari_rules.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/items/bag.hpp"
#include "gen3/screens/add_screens.hpp"
#include "gen3/screens/list_view.hpp"
#include "gen3/screens/talk_page.hpp"
#include "gen3/scripts/space.hpp"

namespace gen3 {
namespace {

constexpr std::string_view TIN = "kivblocks";  // in the session: a list of {`name`, `flavors`}
constexpr int ROOM = 40, MOST = 255, FLAVOURS = 5;

struct Flavour {
  std::string_view name, taste, looks;  // `looks`: what it improves in a creature that eats it
  host::Color color;
};
constexpr Flavour TASTES[FLAVOURS] = {
    {core::Strings::source("RED BISCUIT"), core::Strings::source("SPICY"), "cool", {.93f, .42f, .35f, 1}},
    {core::Strings::source("BLUE BISCUIT"), core::Strings::source("DRY"), "beauty", {.4f, .55f, .92f, 1}},
    {core::Strings::source("PINK BISCUIT"), core::Strings::source("SWEET"), "cute", {.95f, .6f, .76f, 1}},
    {core::Strings::source("GREEN BISCUIT"), core::Strings::source("BITTER"), "smart", {.45f, .75f, .42f, 1}},
    {core::Strings::source("YELLOW BISCUIT"), core::Strings::source("SOUR"), "tough", {.95f, .82f, .35f, 1}}};

// The tin is made on first use, so callers needn't test for it. The result refers to the table in
// the session, and changes to it are changes to the tin.
Table& tinOf(Gen3Session& session) {
  if (!session.get(TIN).isTable()) session.set(TIN, list());
  return *session.get(TIN).table();
}
// `which` counts from 0, as TASTES does, while the stored list counts from 1.
int flavour(const Value& block, int which) { return block["flavors"][which + 1].whole(); }
int strongest(const Value& block) {
  // On a tie the earlier flavour stays, since the test is strict: 10, 10, 0, 0, 0 gives 0. A block
  // with no flavour gives 0 as well.
  int most = 0;
  for (int i = 1; i < FLAVOURS; ++i)
    if (flavour(block, i) > flavour(block, most)) most = i;
  return most;
}
void take(Table& tin, int row) {
  // `row` counts from 0, the tin from 1. Removing row 1 of 4 copies entry 3 to 2 and 4 to 3, then
  // clears 4, so no hole is left in the list. `row` must be that of a block, not the extra row at
  // the end, or the last block would be lost.
  const int last = int(tin.length());
  for (int i = row + 1; i < last; ++i) tin.set(i, tin.get(i + 1));
  tin.set(last, {});
}

// --- the tin

struct BlockCase final : TalkPage {
  // One page for three ids; what sets its uses apart is the option onPick. With it, A takes the
  // block out and hands it over; without it, A opens the menu of FEED and TOSS.
  BlockCase(Game& game, std::string_view id, const Value& options) : TalkPage(game, id, options, Kind::Page) { list_.shown = 7; }

  Table& tin() const { return tinOf(*game.session); }

  void idle() override {
    list_.resize(int(tin().length()) + 1);
    list_.moveCursor(ui, direction.step(*game.input));
    if (!pressed("a") && !pressed("b")) return;
    ui.play("SE_SELECT");
    const bool picks = options["onPick"].isFunction();
    // Whoever waits for onPick is told of a refusal too, by a call without a block.
    if (pressed("b") || list_.onLast()) return finish(picks ? "onPick" : "onClose");
    if (!picks) return begin([this](Talk& talk) { open(talk); });
    // The block is read before take() moves the later ones up into its place.
    const Value block = tin().get(list_.row + 1);
    take(tin(), list_.row);
    finish("onPick", block);
  }

  void open(Talk& talk) {
    const Value block = tin().get(list_.row + 1);
    const int chosen = talk.menu(game.strings("%s is selected.", block["name"].text()),
                                 {game.strings("FEED"), game.strings("TOSS"), game.strings("CANCEL")});
    if (chosen == 1 && talk.ask(game.strings("Throw away %s?", block["name"].text()))) return take(tin(), list_.row);
    // A toss that the player declined ends here too, as 1 isn't 0.
    if (chosen != 0) return;
    const Value who = talk.open("party_menu", table({{"mode", "choose"}, {"count", 1}}), "onSelect");
    // No table means that nobody was chosen, and slot 0 leaves the block in the tin.
    const int slot = who.isTable() ? who[1].whole() : 0;
    const Ref<Creature> dez = slot ? Party::at(*game.session, slot, game.kivvet) : nullptr;
    if (dez) feed(talk, *dez, block);
  }

  void feed(Talk& talk, Creature& dez, const Value& block) {
    constexpr int FILLING = 10;
    if (!dez.contest) dez.contest = table();
    const std::string name = game.kivvet->displayDezName(dez);
    // This comes before any block is spent, so a refusal costs nothing. sheen grows by 10 a block
    // and stops at 255: from 0, the 26th block brings it from 250 to 255, and the 27th is refused.
    if (dez.contest->get("sheen").whole() >= MOST) return talk.refuse(game.strings("%s can't eat another crumb.", name));
    for (int i = 0; i < FLAVOURS; ++i)
      if (const int more = flavour(block, i); more > 0)
        dez.contest->set(TASTES[i].looks, std::min(MOST, dez.contest->get(TASTES[i].looks).whole() + more));
    dez.contest->set("sheen", std::min(MOST, dez.contest->get("sheen").whole() + FILLING));
    // Relies on the cursor still being on the block that open() read.
    take(tin(), list_.row);
    talk.say(game.strings("%s ate it, and looks all the better.", name));
  }

  void paint() override {
    const DezDraw draw{game, ui};
    const Table& blocks = tin();
    // Counted again here, because take() may have shortened the tin since idle() last did so.
    list_.resize(int(blocks.length()) + 1);
    backdrop(2);
    header(game.strings.lookup("BISCUIT TIN"), std::to_string(blocks.length()) + "/" + std::to_string(ROOM));
    box({0, 3, 16, 14});
    list_.paint(draw, {5, 30, 116, 14}, [&](int row, float y) {
      if (row == int(blocks.length())) return draw.small(game.strings.lookup("CANCEL"), 26, y);
      const Value block = blocks.get(row + 1);
      draw.disc(TASTES[strongest(block)].color, 20, y + 5, 4, 4);
      draw.smallFitted(block["name"].text(), 28, y, 92);
    });
    box({16, 3, 14, 14});
    const Value chosen = list_.onLast() ? Value() : blocks.get(list_.row + 1);
    for (int i = 0; i < FLAVOURS; ++i) {
      const float y = 33 + 19 * float(i);
      draw.small(game.strings.lookup(TASTES[i].taste), 136, y);
      // The most the oven gives is 10 + 4 × 5 = 30, which comes to 0.6 here.
      draw.bar(136, y + 11, 94, flavour(chosen, i) / 50., TASTES[i].color);
    }
    box({0, 17, 30, 3});
    draw.small(game.strings.lookup(chosen.isNone() ? "Put the lid on." : "For creatures. People may try one."), 10, 142);
  }

 private:
  ListView list_;
};

// --- the oven: a berry, and A at the right moment

struct Oven final : TalkPage {
  Oven(Game& game, const Value& options) : TalkPage(game, "berry_blender", options, Kind::Page) {}

  void enter(Args arguments) override {
    TalkPage::enter(arguments);
    begin([this](Talk& talk) { bake(talk); });
  }
  // The page closes on its first idle step after bake() returns, so each early return there ends
  // with baked_ still false.
  void idle() override { finish("onDone", baked_); }

  void bake(Talk& talk) {
    constexpr int TURNS = 4, ROUND = 64, JUST_RIGHT = 8, PLAIN = 10, BETTER = 5;
    Table& tin = tinOf(*game.session);
    if (int(tin.length()) >= ROOM) return talk.refuse(game.strings("The tin is full to the lid."));
    const Value berry = talk.open("bag_menu", table({{"mode", "berry"}}), "onPick");
    const auto number = game.itemsData->berryNumber(berry);
    if (!number) return;
    talk.say(game.strings("Press A whenever the needle stands upright!"));
    int hits = 0;
    for (int turn = 0; turn < TURNS; ++turn) {
      bool done = false;
      // A turn is 64 steps with the needle upright at 32, so a press from 24 to 40 is a hit.
      // pause() lets a step go by, so that paint() can show needle_ and a press can come in. Only
      // the first press of a turn counts, and the turn still runs to its end.
      for (needle_ = 0; needle_ < ROUND; ++needle_) {
        talk.pause(1);
        if (done || !pressed("a")) continue;
        done = true;
        const bool hit = std::abs(needle_ - ROUND / 2) <= JUST_RIGHT;
        hits += hit;
        ui.play(hit ? "SE_SELECT" : "SE_WALL_HIT");
      }
    }
    if (!Bag::remove(*game.itemsData, *game.session->bag, berry))
      return;  // used up only now: until here the player could still leave with it
    // Berry 7 gives (7 - 1) % 5 = 1, the blue one; with 3 hits its flavour is 10 + 5 × 3 = 25, and
    // the other four are 0.
    const int taste = (*number - 1) % FLAVOURS;
    auto flavors = list();
    for (int i = 0; i < FLAVOURS; ++i) flavors->append(i == taste ? PLAIN + BETTER * hits : 0);
    tin.append(table({{"name", game.strings.lookup(TASTES[taste].name)}, {"flavors", flavors}}));
    baked_ = true;
    talk.say(game.strings("%d times just right! It is a %s.", hits, game.strings.lookup(TASTES[taste].name)));
  }

  void paint() override {
    constexpr host::Color IRON{.25f, .25f, .3f, 1}, PLATE{.93f, .9f, .82f, 1}, RIGHT{.5f, .8f, .5f, 1};
    const DezDraw draw{game, ui};
    backdrop(2);
    header(game.strings.lookup("OVEN"));
    draw.disc(IRON, 120, 70, 42, 42);
    draw.disc(PLATE, 120, 70, 38, 38);
    draw.fill(RIGHT, {112, 33, 16, 10}, 3);
    // Step 32 gives angle 0, straight up; step 0 points down, and step 48 to the right.
    const float angle = (float(needle_) / 32 - 1) * 3.14159f;
    for (int i = 4; i < 34; ++i) draw.disc({.85f, .3f, .25f, 1}, 120 + std::sin(angle) * float(i), 70 - std::cos(angle) * float(i), 2, 2);
    draw.disc(IRON, 120, 70, 5, 5);
  }

 private:
  int needle_ = 0;
  bool baked_ = false;
};

// --- in the reserve

// The block in the feeder attracts creatures that like it, for a hundred steps and while the player stays near.
Value feederBlock(const Game& game) {
  constexpr int NEAR = 5, LASTS = 100;
  const Gen3Session& session = *game.session;
  const Value feeder = session.safari ? session.safari->get("feeder") : Value();
  if (!feeder.isTable() || !(feeder["map"] == session.map)) return {};
  const bool near =
      std::abs(feeder["x"].whole() - game.player->cellX) <= NEAR && std::abs(feeder["y"].whole() - game.player->cellY) <= NEAR;
  // The steps noted at filling minus those of now tell how many have gone by on a counter that
  // runs down: filled at 500, the block still works at 401 and no longer at 400.
  return near && feeder["steps"].whole() - session.safari->get("steps").whole() < LASTS ? feeder["block"] : Value();
}

int gain(Game& game, int nature, const Value& block) {
  const auto& reserve = game.profile().battle.safari;
  if (!reserve) return 0;
  std::array<int, FLAVOURS> flavours;
  for (int i = 0; i < FLAVOURS; ++i) flavours[size_t(i)] = flavour(block, i);
  return SafariRules::kivblockGain(Value(game.cache.loadDataTable(std::string(reserve->tables))), nature, flavours);
}

void fillFeeder(Game& game, const Value& block) {
  // A tin closed without a pick arrives as no table and leaves the feeder as it was; a real block
  // replaces the one before.
  if (!game.session->safari || !block.isTable()) return;
  game.session->safari->set("feeder", table({{"block", block},
                                             {"map", game.session->map},
                                             {"x", game.player->cellX},
                                             {"y", game.player->cellY},
                                             {"steps", game.session->safari->get("steps")}}));
}

}  // namespace

void addKivblocks(Game& game) {
  for (const char* id : {"kivblock_case", "use_kivblock", "kivblock_feed"}) add<BlockCase>(game, id);
  add<Oven>(game, "berry_blender");
  Dunmere& features = game.small.dunmere;
  features.add("kivblock", "openCase", [&game](Args a) -> Value {
    return game.screens.push(game, "kivblock_case", argument(a, 1).isTable() ? Ref<Table>(argument(a, 1).table()) : table());
  });
  features.add("kivblock", "chooseForBattle", [&game](Args a) -> Value {
    // If the page can't open, the callback is called at once with no block, so that the battle
    // gets its answer either way.
    if (!game.screens.push(game, "kivblock_case", table({{"onPick", argument(a, 1)}}))) argument(a, 1).function()->call({});
    return true;
  });
  features.add("kivblock", "activeFeederBlock", [&game](Args) { return game.session ? feederBlock(game) : Value(); });
  features.add("kivblock", "gain", [&game](Args a) -> Value { return gain(game, argument(a, 0).whole(), argument(a, 1)); });
  if (!game.space) return;
  game.space->specials["FillSafariFeeder"] = [&game](ScriptContext& run) {
    // Shared, because both lambdas outlive this call: one sets it when the page answers, the other
    // reads it during the wait.
    auto answered = std::make_shared<bool>(false);
    const Value done = function([&game, answered](Args a) {
      *answered = true;
      fillFeeder(game, argument(a, 0));
    });
    if (!game.session || !game.session->safari || !game.screens.push(game, "kivblock_case", table({{"onPick", done}})))
      return Space::SpecialAnswer{.result = 0};
    // The second test ends the wait when the screens are cleared without an answer, as
    // GameHud::closeMenus() does.
    run.stateWait = [&game, answered] { return *answered || game.stack->states.empty(); };
    return Space::SpecialAnswer{.wait = true, .result = 1};
  };
}

}  // namespace gen3
