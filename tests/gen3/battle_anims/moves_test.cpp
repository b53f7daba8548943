// Every move of a practice cartridge in a real battle's scene, from both sides, alone and with partners.
#include "core/frame_allocations.hpp"
#include "gen3/battle_anims/routines.hpp"
#include "gen3/battle_view/anim_launch.hpp"
#include "gen3/battle_view/scene_bench.hpp"
#include "host/graphics_fixture.hpp"

namespace gen3 {

// Which routines ran: each is called through a function of its own that notes it.
struct Called {
  // Sprite callbacks and tasks share one running index, so both kinds together must fit into MOST
  // slots. Slots beyond them hold an empty name and pass the final check.
  static constexpr size_t MOST = 640;
  static inline std::array<SpriteCallback, MOST> sprites;
  static inline std::array<TaskFunc, MOST> tasks;
  static inline std::array<std::string, MOST> waiting;  // names of the routines that did not run yet

  // Swaps the functions inside the given names for the noting ones. The names must be filled
  // before and wrapped once: a second pass over the same names would store a wrapper as its own
  // target, and it would call itself without end.
  explicit Called(AnimNames& names) { through(names, std::make_index_sequence<MOST>()); }

 private:
  // A plain function pointer cannot carry an index, so the expansion makes one captureless lambda
  // for each I, with its slot number fixed at compile time.
  template <size_t... I>
  static void through(AnimNames& names, std::index_sequence<I...>) {
    static constexpr SpriteCallback SPRITES[] = {[](AnimSprite& s, AnimVm& vm) {
      waiting[I].clear();
      sprites[I](s, vm);
    }...};
    static constexpr TaskFunc TASKS[] = {[](AnimTask& t, AnimVm& vm) {
      waiting[I].clear();
      tasks[I](t, vm);
    }...};
    size_t i = 0;
    for (auto& [name, callback] : names.callbacks) {
      sprites[i] = std::exchange(callback, SPRITES[i]);
      waiting[i++] = name;
    }
    for (auto& [name, func] : names.tasks) {
      tasks[i] = std::exchange(func, TASKS[i]);
      waiting[i++] = name;
    }
  }
};

struct Moves : host::Drawn {
  SceneBench s{"brakken", g};
  AnimLauncher launcher{*s.game, s.host, s.scene->battlers.pics};

  // Runs one move until its script is over. The limit of 2000 frames stops a script that hangs,
  // and drawing at frames 9, 25, 41 and so on takes the scene through half-finished animations as
  // well.
  void play(int move, int attacker, int target, int turn = 0) {
    AnimLaunch how = launcher.makeLaunch(*s.st, attacker, target);
    how.turn = turn;
    launcher.move(move, std::move(how));
    int frames = 0;
    for (; s.vm.active && frames < 2000; ++frames) {
      s.host.update(0);
      if (frames % 16 == 9) s.draw();
    }
    EXPECT_LT(frames, AnimVm::WAIT_CAP) << move;
  }
  void lookAt(int position, const std::string& what) {
    const BattlerPresent& who = s.vm.present[size_t(position)];
    EXPECT_FALSE(who.hidden()) << what;
    EXPECT_TRUE(who.ox == 0 && who.oy == 0 && who.sx == 1 && who.sy == 1 && who.rotation == 0 && who.alpha == 1) << what;
    EXPECT_TRUE(!who.hShift && !who.statMask && !who.mosaic && !who.monbg) << what;
    EXPECT_EQ(s.vm.tints.faded[size_t(AnimTints::BATTLERS + position)], PalAffine()) << what << " has other colours";
  }
};

TEST_F(Moves, BringEverybodyBack) {
  addAnimations(s.names);
  for (int position : {0, 1, 2, 3}) s.enter(position, 1 + 3 * position, 12);
  for (const auto& [attacker, target] : {std::pair(0, 1), {1, 0}, {0, 3}, {3, 2}}) {
    // Positions 0 and 1 add up to 1 and meet in a single battle; 0 with 3 and 3 with 2 add up to 3
    // and 5, which makes it a double one.
    s.st->isDouble = s.vm.places.isDouble = attacker + target > 1;
    // Moves are counted from 1 without gaps: the first number that is not found ends the loop.
    for (int move = 1; s.moves.find(move); ++move) {
      const std::string what = std::to_string(move) + " of " + std::to_string(attacker);
      play(move, attacker, target);
      if (s.vm.present[size_t(attacker)].hidden()) play(move, attacker, target, 1);  // the attacker was away, as by digging
      for (int position = 0; position < (s.st->isDouble ? 4 : 2); ++position) lookAt(position, what + ": " + std::to_string(position));
    }
  }
}

TEST_F(Moves, CallEveryRoutineThereIs) {
  for (const char* edition : {"brakken", "torvane"}) {
    SceneBench own(edition, g);
    addAnimations(own.names);
    const Called called(own.names);
    for (int position : {0, 1}) own.enter(position, 1 + 3 * position, 12);
    AnimLauncher launch{*own.game, own.host, own.scene->battlers.pics};
    launch.load();
    const Ref<Table> pack = own.game->cache.loadDataTable("data/generated/gba/kivvet/battle_anims/pack.tdat");
    for (const char* list : {"moves", "general", "special", "status"})
      for (const auto& [name, script] : *pack->get(list).table()) {
        size_t routines = 0;
        for (const auto& [n, row] : *script.table()) routines += row["label"].text().starts_with("SHOW_");
        for (int turn : {0, 1}) {
          // The comparison gives target 1 for the list "moves" and 0, the attacker itself, for the
          // other three lists.
          AnimLaunch how = launch.makeLaunch(*own.st, 0, list[0] == 'm');
          how.turn = turn;
          own.vm.launch(script.table(), std::move(how));
          int frames = 0;
          for (; own.vm.active && frames < 2000; ++frames) own.host.update(0);
          // A script with two or more SHOW_ labels has to be over within 180 frames, one with
          // fewer within 300.
          EXPECT_LT(frames, routines > 1 ? 3 * 60 : 5 * 60) << edition << ": " << list << " " << toText(name);
        }
      }
    for (const std::string& name : Called::waiting) EXPECT_EQ(name, "") << "is never seen in " << edition;
  }
}

// A new animation may allocate, and now and then a sound or a row of a script does. A frame that only goes on allocates nothing.
TEST_F(Moves, GoOnWithoutTheHeap) {
  addAnimations(s.names);
  for (int position : {0, 1}) s.enter(position, 1 + 3 * position, 12);
  launcher.load();
  // Sums generation and active over both pools. If the sum is the same before and after a frame,
  // the frame counts as one that made nothing new.
  auto made = [&] {
    uint32_t all = 0;
    for (size_t i = 0; i < s.vm.sprites.size(); ++i) all += s.vm.sprites[i].generation + s.vm.sprites[i].active;
    for (size_t i = 0; i < s.vm.tasks.size(); ++i) all += s.vm.tasks[i].generation + s.vm.tasks[i].active;
    return all;
  };
  int frames = 0, taking = 0;
  for (int move = 1; s.moves.find(move); ++move)
    for (launcher.move(move, launcher.makeLaunch(*s.st, 0, 1)); s.vm.active; ++frames) {
      // The launch stands in the head of the loop, outside of both readings, so what it allocates
      // is not counted against a frame.
      const uint32_t before = made();
      const size_t taken = tests::allocations;
      s.host.update(0);
      taking += tests::allocations != taken && made() == before;
    }
  EXPECT_LT(taking, frames / 50);
}

}  // namespace gen3
