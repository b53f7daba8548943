// Animations of moves and balls: the steps they compile to, and the frame of each event.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/logger.hpp"
#include "base/save_serializer.hpp"
#include "gen1/battle/anim_player.hpp"
#include "gen1/session/game.hpp"
#include "practice/imported.hpp"
#include "render/renderer_fixture.hpp"
#include "render/theme.hpp"

namespace gen1 {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Blocks and places of animation data: number i of each stands at (10 i, 20 i).
struct Animations {
  // Has to stay above player: members are initialised in the order of declaration, and player is
  // built from data.
  Value data;
  AnimPlayer player;

  explicit Animations(const std::string& rows) : data(read(rows)), player(data) {}
  // Single quotes become double ones so that rows need no escapes, which means that no row can
  // hold an apostrophe. Text that does not decode throws.
  static Value read(std::string rows) {
    std::replace(rows.begin(), rows.end(), '\'', '"');
    SaveSerializer::Limits limits;
    limits.allowArray = true;
    auto data = SaveSerializer::decode("return {" + rows + "}", limits);
    if (!data) throw std::runtime_error(data.error());
    for (const char* name : {"idEffects", "tilesheets", "moveAnims", "subanims", "frameBlocks", "baseCoords"}) (*data)->child(name);
    // A block that the test wrote is kept, but places 1 to 12 are overwritten. Number 13 lies
    // beyond the loop, so the turning test keeps its own place there.
    for (int i = 1; i <= 12; ++i) {
      if ((*data)->get("frameBlocks")[i].isNone()) (*data)->child("frameBlocks").set(i, list({table({{"x", 0}, {"y", 0}, {"tile", i}})}));
      (*data)->child("baseCoords").set(i, table({{"x", 10 * i}, {"y", 20 * i % 256}}));
    }
    return *data;
  }
  // "frames:tiles" of each step.
  std::string play(std::string_view id, bool attackerIsPlayer = true, const AnimPlayer::Options& options = {}) {
    // A refusal comes back as its error text. Otherwise "10:0 1:1" means ten frames without
    // sprites, then one frame with one sprite.
    if (auto started = player.start(id, attackerIsPlayer, options); !started) return started.error();
    std::string text;
    for (const auto& step : player.steps().steps)
      text += (text.empty() ? "" : " ") + std::to_string(step.dur) + ":" + std::to_string(step.count);
    return text;
  }
  std::string events() {  // "frame name" of every event until the end
    std::string text;
    // Polling comes before the check for the end, so events on the last frame are caught, and so
    // are those of an animation that takes no time. One update is one frame, and event.frame is
    // held to that count.
    for (int frame = 0;; ++frame) {
      for (const AnimEvent& event : player.pollEffects()) {
        EXPECT_EQ(event.frame, frame);
        text += (text.empty() ? "" : ", ") + std::to_string(frame) + " " + event.effect + event.sound;
      }
      if (player.isDone()) return text;
      player.update();
    }
  }
  std::vector<std::pair<int, int>> places(size_t step) const {  // x, y
    std::vector<std::pair<int, int>> found;
    for (const AnimSprite& sprite : player.steps().shown(step)) found.emplace_back(sprite.x, sprite.y);
    return found;
  }
};

std::string blocks(std::initializer_list<int> modes) {
  std::string text;
  // One number serves as block and place: blocks({2, 3}) puts tile 1 at (10, 20) with mode 2 and
  // tile 2 at (20, 40) with mode 3.
  for (int i = 0; int mode : modes) {
    std::string id = std::to_string(++i);
    text += "{block=" + id + ",coord=" + id + ",mode=" + std::to_string(mode) + "},";
  }
  return "blocks={" + text + "}";
}

}  // namespace

TEST(AnimPlayer, TurnsTilesRoundForTheOtherSide) {
  struct Case {
    const char* type;
    AnimSprite player, enemy;
  };
  // The tile's (8, 4) is added to the place (40, 60), which gives plain at (48, 64). Turned
  // across, x becomes 168 - 48 = 120, y becomes 64 + 40 = 104, and the tile's flip is undone.
  const AnimSprite plain{.x = 48, .y = 64, .tile = 7, .ts = 1, .xf = true}, across{.x = 120, .y = 104, .tile = 7, .ts = 1};
  // HVFLIP mirrors the finished position, 168 - 48 = 120 and 136 - 64 = 72, and toggles both
  // flips. COORDFLIP mirrors just the place, to 128 and 76, then adds (8, 4) and leaves the flip
  // alone. ENEMY is turned when the player attacks, not the enemy. REVERSE changes the order of
  // blocks, which a single block cannot show.
  const Case cases[] = {{"NORMAL", plain, plain},
                        {"REVERSE", plain, plain},
                        {"HFLIP", plain, across},
                        {"ENEMY", across, plain},
                        {"HVFLIP", plain, {.x = 120, .y = 72, .tile = 7, .ts = 1, .yf = true}},
                        {"COORDFLIP", plain, {.x = 136, .y = 80, .tile = 7, .ts = 1, .xf = true}}};
  for (const Case& c : cases) {
    Animations a("moveAnims = {A = {seq = {{subanim='S',tileset=1,delay=1}}}}, subanims = {S = {type='" + std::string(c.type) +
                 "', blocks = {{block=13,coord=13,mode=4}}}}, frameBlocks = {[13] = {{x=8,y=4,tile=7,xflip=true}}}, baseCoords = {[13] = "
                 "{x=40,y=60}}");
    for (bool attackerIsPlayer : {true, false}) {
      EXPECT_EQ(a.play("A", attackerIsPlayer), "10:0 1:1");
      EXPECT_EQ(a.player.steps().shown(1)[0], attackerIsPlayer ? c.player : c.enemy) << c.type << attackerIsPlayer;
    }
  }
}

TEST(AnimPlayer, BlocksAddToOrReplaceWhatIsThere) {
  // With a sheet of 80 tiles the empty lead-in lasts 11 frames, against 10 in the tests that give
  // no sheet.
  Animations a("tilesheets = {[0] = {tiles=80,width=128,height=40}}, subanims = {S = {type='NORMAL'," + blocks({2, 3, 4, 0}) +
               "}, N = {type='REVERSE'," + blocks({0, 0, 0}) +
               "}}, moveAnims = {A = {seq = {{subanim='S',tileset=0,delay=5,sound='A'},{effect='SE_DELAY_ANIMATION_10'}}}," +
               "GROWL = {seq = {{subanim='N',tileset=0,delay=5}}}, ODD = {seq = {{subanim='N',tileset=0,delay=5}}}}");
  // Mode 2 takes no step, so block 1 first appears together with block 2. Mode 3 keeps what is
  // there for the next block to add to. After mode 4 the next block replaces the last, so step 3
  // shows blocks 1, 2 and 4. Mode 0 lasts one frame longer than the delay: 5 + 1 = 6.
  EXPECT_EQ(a.play("A"), "11:0 5:2 5:3 6:3 10:0");
  EXPECT_THAT(a.places(3), ElementsAre(std::pair(10, 20), std::pair(20, 40), std::pair(40, 80)));
  // The sound comes with the first block, after the lead-in, and the effect after 11 + 5 + 5 + 6 =
  // 27 frames.
  EXPECT_EQ(a.events(), "11 A, 27 SE_DELAY_ANIMATION_10");
  EXPECT_EQ(a.play("ODD", false), "11:0 6:1 6:1 6:1");
  EXPECT_THAT(a.places(1), ElementsAre(std::pair(30, 60)));  // the last block first
  // GROWL uses the same subanimation as ODD, but a block stays for one more step and lasts 5
  // frames, not 6. For the player REVERSE runs forwards.
  EXPECT_EQ(a.play("GROWL"), "11:0 5:1 5:2 5:2");
  EXPECT_THAT(a.places(3), ElementsAre(std::pair(30, 60), std::pair(20, 40)));  // a note and the previous one
  // An unknown name is no error: the start succeeds with no steps, and the player is done at once.
  EXPECT_EQ(a.play("NOBODY"), "");
  EXPECT_TRUE(a.player.isDone());
}

TEST(AnimPlayer, BallsFlyFlickerAndRock) {
  Animations a(
      "subanims = {T = {type='NORMAL'," + blocks({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}) + "}, S = {type='NORMAL'," + blocks({4, 4}) +
      "}}, moveAnims = {TOSS_ANIM = {seq = {{subanim='T',tileset=0,delay=1}}}, SHAKE_ANIM = {seq = {{subanim='S',tileset=0,delay=4}}}}");
  a.play("TOSS_ANIM", true, {.ballFlicker = true});
  EXPECT_EQ(a.player.steps().shown(1)[0].obp, ObjectShades::F0);
  EXPECT_EQ(a.player.steps().shown(2)[0].obp, ObjectShades::F0X);
  EXPECT_EQ(a.events(), "14 SFX_BALL_TOSS");  // after the second of twelve steps
  // One shake is 4 frames of block 1, a pause of 40, and 4 frames of block 2. The sound falls
  // where the pause begins: at 10 + 4 = 14, then at 14 + 40 + 4 + 4 = 62.
  EXPECT_EQ(a.play("SHAKE_ANIM", true, {.shakes = 2, .ballFlicker = true}), "10:0 4:1 40:1 4:1 4:1 40:1 4:1");
  EXPECT_EQ(a.events(), "14 SFX_TINK, 62 SFX_TINK");
  const AnimSprite ball{.x = 20, .y = 40, .tile = 2, .obp = ObjectShades::E4};
  EXPECT_THAT(a.player.finalSprites(), ElementsAre(ball));
  EXPECT_EQ(a.play("SHAKE_ANIM", true, {.shakes = 0}), "10:0");
}

TEST(AnimPlayer, SomeMovesFlashAfterCertainBlocks) {
  const std::string flash = " SE_DARK_SCREEN_FLASH";
  // Nine blocks of 2 frames follow a lead-in of 10, and the effects put their own frames between
  // them. A flash takes 4: from 14, after block 2, the next is at 14 + 4 + 4 * 2 = 26, after block
  // 6. A rock slide shake takes 15: from 12, after block 1, to 12 + 15 + 2 = 29, after block 2,
  // and then 29 + 15 + 7 * 2 = 58, after block 9.
  const std::pair<const char*, std::string> cases[] = {
      {"FlashScreenEveryFourFrameBlocks", "14" + flash + ", 26" + flash},
      {"DoBlizzardSpecialEffects", "12" + flash + ", 24" + flash + ", 36" + flash},
      {"DoExplodeSpecialEffects", "14" + flash + ", 26" + flash + ", 36 SE_HIDE_ATTACKER_PIC"},
      {"DoRockSlideSpecialEffects", "12 SE_ROCK_SLIDE_SHAKE, 29 SE_ROCK_SLIDE_SHAKE, 58" + flash},
      {"SomethingElse", ""},
  };
  for (const auto& [name, expected] : cases) {
    Animations a("subanims = {S = {type='NORMAL'," + blocks({0, 0, 0, 0, 0, 0, 0, 0, 0}) + "}}, idEffects = {A='" + name +
                 "'}, moveAnims = {A = {seq = {{subanim='S',tileset=0,delay=1}}}}");
    a.play("A");
    EXPECT_EQ(a.events(), expected) << name;
  }
}

TEST(AnimPlayer, ColoursAloneTakeNoTime) {
  Animations a("moveAnims = {A = {seq = {{effect='SE_DARK_SCREEN_PALETTE',sound='A'},{effect='SE_RESET_SCREEN_PALETTE'}}}}");
  EXPECT_EQ(a.play("A"), "");
  EXPECT_EQ(a.events(), "0 A, 0 SE_DARK_SCREEN_PALETTE, 0 SE_RESET_SCREEN_PALETTE");
}

TEST(AnimPlayer, DamagedTablesNeverStopABattle) {
  Animations a(
      "subanims = {S = {type='NORMAL', blocks = {{block=99,coord=1,mode=0},{block=1,coord=1,mode=0}}}}, moveAnims = {A = {seq = "
      "{{subanim='S',tileset=0,delay=1}}}," +
      std::string("B = {seq = {{subanim='GONE',tileset=0,delay=1}}}, C = {seq = {{subanim='S',tileset=0}}}, D = {seq = "
                  "{{effect='SE_LEAVES_FALLING'}}}, E = {}}"));
  // Block 99 does not exist and is passed over, while block 1 still plays for its 1 + 1 frames.
  EXPECT_EQ(a.play("A"), "10:0 2:1");
  EXPECT_EQ(a.play("B"), "10:0");
  EXPECT_EQ(a.play("C"), "a step without its delay");
  EXPECT_EQ(a.play("D"), "battle_anims.fallingDeltaXs missing from the ROM cache");
  // The refused start of D leaves nothing behind from the animations before it, neither steps nor
  // events.
  EXPECT_TRUE(a.player.isDone() && a.player.pollEffects().empty());
  EXPECT_EQ(a.play("E"), "no steps");
  EXPECT_THAT(AnimPlayer(Value()).start("A", true, {}).error(), HasSubstr("no animations"));
}

TEST(AnimShapes, LastAndShowWhatTheHandheldDid) {
  Animations a("");
  // Index 9 stays unset, so the falling shapes run over a table with a hole.
  auto drift = table();
  for (int i = 0; i < 62; ++i)
    if (i != 9) drift->set(i, i % 3);
  a.data.table()->set("fallingDeltaXs", drift);
  const std::pair<const char*, int> cases[] = {{"SE_SPIRAL_BALLS_INWARD", 95},     {"SE_SHOOT_BALLS_UPWARD", 10},
                                               {"SE_SHOOT_MANY_BALLS_UPWARD", 48}, {"SE_WATER_DROPLETS_EVERYWHERE", 128},
                                               {"SE_LEAVES_FALLING", 156},         {"SE_PETALS_FALLING", 156}};
  // Runs a shape straight into fresh steps without a player, so the totals hold no lead-in.
  auto make = [&](const char* effect, bool attackerIsPlayer = true) {
    AnimSteps steps;
    animShape(effect)->steps(steps, attackerIsPlayer, a.data);
    return steps;
  };
  for (auto [effect, frames] : cases) EXPECT_EQ(make(effect).frames, frames) << effect;

  AnimSteps spiral = make("SE_SPIRAL_BALLS_INWARD", false);
  EXPECT_EQ(std::pair(spiral.sprites[0].y, spiral.sprites[0].x), std::pair(uint8_t(16), uint8_t(120)));
  EXPECT_EQ(std::pair(spiral.sprites[2].y, spiral.sprites[2].x), std::pair(uint8_t(40), uint8_t(96)));
  std::vector<size_t> counts;
  for (const auto& step : make("SE_SHOOT_BALLS_UPWARD").steps) counts.push_back(step.count);
  EXPECT_THAT(counts, ElementsAre(5, 4, 4, 3, 3, 2, 2, 1, 1, 0));
  AnimSteps drops = make("SE_WATER_DROPLETS_EVERYWHERE");
  std::vector<int> xs;
  for (size_t i = 0; i < 7; ++i) xs.push_back(drops.sprites[i].x);
  // Drops stand 27 apart and wrap at 168: after 146 comes 173 - 168 = 5.
  EXPECT_THAT(xs, ElementsAre(11, 38, 65, 92, 119, 146, 5));
  EXPECT_EQ(drops.sprites[6].y, 32);
  for (size_t i = 0; i < drops.steps.size(); i += 2) EXPECT_THAT(drops.steps[i].count, testing::AnyOf(37u, 38u));
  AnimSteps leaves = make("SE_LEAVES_FALLING");
  // from is where a step's run of sprites begins in the shared list, so these are the first and
  // third leaf of the last step. Sprite y counts from 16 above the screen, so 160 is row 144, the
  // first one below it.
  EXPECT_EQ(leaves.sprites[leaves.steps.back().from].y, 104);
  EXPECT_EQ(leaves.sprites[leaves.steps.back().from + 2].y, 160);  // started lower, and is parked below the screen
}

// Every animation of a whole edition, for both sides: it starts, ends after the announced time, and shows something.
TEST(AnimPlayer, PlaysAnEditionsOwn) {
  practice::Imported edition;
  Value data = edition.data.tables()->get("battle_anims");
  ASSERT_TRUE(data["moveAnims"].isTable());
  AnimPlayer player(data);
  size_t log = Logger::history().size();
  for (const auto& [id, animation] : *data["moveAnims"].table()) {
    for (bool attackerIsPlayer : {true, false}) {
      ASSERT_TRUE(player.start(id.text(), attackerIsPlayer, {}));
      int frames = 0, seen = 0;
      // Events of frame 0 are due before the first update, so they are counted ahead of the loop.
      size_t events = player.pollEffects().size();
      for (; !player.isDone(); ++frames) {
        for (const AnimSprite& s : player.sprites()) {
          if (s.x > 0 && s.x < 168 && s.y > 0 && s.y < 160) ++seen;
          EXPECT_LT(s.tile, data["tilesheets"][s.ts]["tiles"].whole()) << id.text();
        }
        player.update();
        events += player.pollEffects().size();
      }
      EXPECT_EQ(frames, player.steps().frames) << id.text();
      // An animation of colours alone draws no sprite, so its events count as something shown.
      EXPECT_TRUE(seen > 0 || events > 0) << id.text();
    }
  }
  EXPECT_EQ(Logger::history().size(), log);
}

// A tile takes the colours of each cell that it lies over, and is mirrored about its own middle.
TEST(AnimPlayer, DrawsTilesInTheColoursBelowThem) {
  render::Stage stage(160, 144);
  // Tile 0 is solid black; tile 1 has two clear columns on its left, which make a flip visible.
  host::ImageData sheet(16, 8, {0, 0, 0, 255});
  for (int i = 0; i < 64; ++i) sheet.set(8 + i % 8, i / 8, i % 8 < 2 ? host::Pixel{0, 0, 0, 0} : host::Pixel{85, 85, 85, 255});
  stage.bench.cache.files["tiles.png"] = sheet.encodePng();
  auto game = make<Game>(stage.bench.services());
  game->renderer = &*stage.renderer;
  Animations a("tilesheets = {[0] = {path='tiles.png',tiles=2,width=16,height=8}}");
  Ref<host::Canvas> canvas = stage.g().newCanvas({.width = 160, .height = 144});
  stage.g().setTarget(canvas);
  // Writes the position of the cell into the colour, so a pixel read back tells which cell it was
  // coloured for. The grey 85 of the sheet picks the middle entry.
  auto colorsAt = [](const AnimSprite&, int x, int y) { return SpriteColors({{{}, {uint8_t(x), uint8_t(y), 9}, {}}}); };
  // The first sprite lands at (12, 20) and lies over four cells. The second starts at 168 - 8 =
  // 160, right of the screen, and the third asks for tile 2 of a sheet of two, so neither may
  // leave a pixel.
  const AnimSprite sprites[] = {
      {.x = 12 + 8, .y = 20 + 16, .tile = 1, .xf = true}, {.x = 168, .y = 40, .tile = 0}, {.x = 50, .y = 40, .tile = 2}};
  a.player.drawSprites(render::Theme::of(*game), sprites, colorsAt);
  stage.g().setTarget(nullptr);
  host::ImageData seen = canvas->read();
  for (int y = 0; y < 144; ++y) {
    for (int x = 0; x < 160; ++x) {
      bool covered = x >= 12 && x < 18 && y >= 20 && y < 28;  // mirrored: its clear columns are on the right now
      // x & ~7 is the left edge of the cell: 13 gives 8 and 17 gives 16, so one tile carries
      // several colours.
      EXPECT_EQ(seen.at(x, y), (covered ? host::Pixel{uint8_t(x & ~7), uint8_t(y & ~7), 9, 255} : host::Pixel{0, 0, 0, 0}))
          << x << ", " << y;
    }
  }
}

}  // namespace gen1
