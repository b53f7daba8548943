// The commands of animation scripts. A row is a record: `op` names the command, the rest are its operands.
#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"
#include "gen3/battle_view/anim_create.hpp"

namespace gen3 {

// Each command gets the machine and its row, changes the machine at once or adds a task that goes
// on later, and answers how `AnimVm::step` proceeds. Done moves on to the next row within the same
// step, unless the command began a pause. Again keeps the row, which is asked again at the next
// step. Jumped means that `row_` already points at the row to run, so it must not be advanced.
// Ended stops the step because `finish` has run.
struct AnimOps {
  using Answer = AnimVm::Answer;
  using Kind = AnimTask::Kind;
  using Op = Answer (*)(AnimVm&, const Value& row);
  static constexpr Answer Done = Answer::Done, Again = Answer::Again, Jumped = Answer::Jumped, Ended = Answer::Ended;

  // The first field wins whenever it is present, so a row that has both spellings ignores the
  // second.
  static Value either(const Value& row, const char* one, const char* other) {
    Value value = row[one];
    return value.isNone() ? row[other] : value;
  }
  static Value sound(const Value& row) {
    for (const char* field : {"song", "se", "id", "sound"})
      if (Value named = row[field]; !named.isNone()) return named;
    return row[1];
  }
  static int pan(const Value& row) { return Audio::normalizePan(row["pan"]); }

  // Answers Done, so the row is left behind at once and only `waiting_` stops the rows after it.
  // With 1, `step` spends one call on counting down and one on clearing the flag, and the next row
  // runs on the third. Zero and negative numbers cost just the call that clears the flag.
  static Answer pause(AnimVm& vm, int frames) {
    vm.wait_ = frames;
    vm.waiting_ = true;
    return Done;
  }
  // Every wait is capped, so that a faulty script cannot stop the battle.
  static Answer until(AnimVm& vm, bool ready, std::string_view what) {
    // `polls_` is one counter for all waits, which works because the script stands on one row at a
    // time; both ways out set it back to 0. A condition that stays false is answered with Again
    // 900 times, and the 901st call logs the cap and lets the script go on.
    if (!ready && ++vm.polls_ <= AnimVm::WAIT_CAP) return Again;
    if (!ready) Logger::warn("[battle.anim] %s cap", what);
    vm.polls_ = 0;
    return Done;
  }
  // A label that cannot be found counts as no jump: the script goes on with the next row.
  static Answer jumpIf(AnimVm& vm, bool jumps, const Value& label) { return jumps && vm.jump(label) ? Jumped : Done; }

  // The list ends at its first empty place, and arguments beyond it keep what earlier rows or
  // tasks left there. An entry that is no number keeps its place but writes nothing. Numbers are
  // narrowed to 16 bits, so 65535 becomes −1.
  static void copyArgs(AnimVm& vm, const Value& list) {
    for (int i = 1; i <= 8 && !list[i].isNone(); ++i)
      if (list[i].isNumber()) vm.args[size_t(i - 1)] = int16_t(list[i].whole());
  }
  static Answer task(AnimVm& vm, const Value& row, Kind kind) {
    // The arguments must be in place before `spawn`, which runs the task's first step at once.
    copyArgs(vm, row["args"]);
    vm.spawn(either(row, "task", "name").text("stub"), row["args"].table(), kind);
    return Done;
  }

  static Answer createSprite(AnimVm& vm, const Value& row);

  // --- battlers that lie on a background layer

  static int oneOf(AnimVm& vm, const Value& row) {
    // The partner words lead to the same battler as the plain ones, since `withPartner` adds the
    // other battler of that side. Other words, and a missing one, mean the target.
    const Value who = row["battler"];
    return who == "attacker" || who == "atk_partner" ? vm.now.attacker : vm.now.target;
  }
  template <class F>
  static void withPartner(AnimVm& vm, int position, F&& each) {
    // Flipping bit 1 gives the partner's position: 0 and 2 belong together, as do 1 and 3. The
    // battler itself is passed on unchecked, its partner only if it is there.
    for (int p : {position, position ^ 2})
      if (p == position || vm.isThere(p)) each(size_t(p));
  }
  static Answer toBackground(AnimVm& vm, const Value& row) {
    withPartner(vm, oneOf(vm, row), [&](size_t p) {
      // A battler that is hidden now is left out and stays so when it becomes visible later,
      // unless another row moves it.
      if (!vm.present[p].visible) return;
      vm.layers.moved[p] = vm.present[p].monbg = true;
      // `LAYER` counts the layers from 1, the priorities are indexed from 0.
      vm.layers.priority[size_t(AnimPlaces::LAYER[p] - 1)] = 2;
    });
    return Done;
  }
  static Answer fromBackground(AnimVm& vm, const Value& row) {  // it takes effect two frames later
    struct Back {
      std::array<bool, 4> who{};
      int runs = 0;
    };
    // An Aux task is not among the Visual and Sound tasks that the wait commands count. The `end`
    // command therefore looks at `layers.moved` itself.
    AnimTask& task = vm.add("clearmonbg", Kind::Aux, [](AnimTask& t, AnimVm& vm) {
      Back& back = t.own<Back>();
      if (++back.runs < 2) return;
      for (size_t p = 0; p < 4; ++p)
        if (back.who[p]) vm.layers.moved[p] = vm.present[p].monbg = false;
      vm.tasks.release(t);
    });
    // Only battlers that lie on a layer now are marked, so one that is first moved after this row
    // is not brought back by this task.
    withPartner(vm, oneOf(vm, row), [&](size_t p) { task.own<Back>().who[p] = vm.layers.moved[p]; });
    return Done;
  }
  static Answer splitPriority(AnimVm& vm, const Value& row) {
    const bool foes = vm.now.attacker % 2 != vm.now.target % 2;
    const int who = row["battler"] == "attacker" ? vm.now.attacker : vm.now.target;
    // With the mode "foes", nothing changes when attacker and target stand on the same side.
    if (row["mode"] == "foes" && !foes) return Done;
    // Without the mode "all", the priorities are split only if the chosen battler belongs to layer
    // 2; for one on layer 1 they stay as they are.
    if (row["mode"] == "all" || AnimPlaces::LAYER[size_t(who)] == 2) vm.layers.priority = {1, 2};
    return Done;
  }

  // --- sounds

  struct Sound {
    // Shared by the three kinds of sound tasks. `count` runs up to `wait` between two actions,
    // `times` holds the plays that are left, and `to` and `by` are the goal and the signed step of
    // a moving pan.
    Value what;
    int pan = 0, wait = 0, times = 1, count = 0, to = 0, by = 0;
  };
  static AnimTask& soundTask(AnimVm& vm, const Value& row, TaskFunc func) {
    AnimTask& task = vm.add("sound", Kind::Sound, func);
    // The wait is kept to one byte, so 256 becomes 0.
    task.own<Sound>() = {.what = sound(row), .pan = vm.adjustPan(pan(row)), .wait = either(row, "wait", "frames").whole() & 255};
    return task;
  }
  static Answer playRepeatedly(AnimVm& vm, const Value& row) {
    auto run = [](AnimTask& t, AnimVm& vm) {
      Sound& s = t.own<Sound>();
      // The count goes from 0 to `wait` before the next play, so plays are `wait` + 1 rounds
      // apart. With a wait of 2 and 3 times, the sound is heard at once and then in the third and
      // sixth round of tasks.
      if (s.count++ < s.wait) return;
      s.count = 0;
      // Counting down happens before the test and wraps within a byte: 1 ends after this play,
      // while 0 becomes 255 and gives 256 plays.
      s.times = (s.times - 1) & 255;
      vm.play(s.what, s.pan);
      if (!s.times) vm.tasks.release(t);
    };
    AnimTask& task = soundTask(vm, row, run);
    const Value times = either(row, "times", "plays");
    task.own<Sound>().times = (times.isNone() ? row["count"] : times).whole(1) & 255;
    // A full count makes the call below play the first sound immediately instead of after one
    // wait. That call may already release the task, so `task` must not be used after it.
    task.own<Sound>().count = task.own<Sound>().wait;
    run(task, vm);
    return Done;
  }
  static Answer playLater(AnimVm& vm, const Value& row) {
    soundTask(vm, row, [](AnimTask& t, AnimVm& vm) {
      Sound& s = t.own<Sound>();
      // A wait of 0 plays in the next round of tasks, a wait of 2 in the third.
      if (s.wait-- > 0) return;
      vm.play(s.what, s.pan);
      vm.tasks.release(t);
    });
    return Done;
  }
  static Answer panSound(AnimVm& vm, const Value& row, std::string_view mode) {
    AnimTask& task = soundTask(vm, row, [](AnimTask& t, AnimVm& vm) {
      Sound& s = t.own<Sound>();
      if (s.count++ < s.wait) return;
      s.count = 0;
      s.pan += s.by;
      // A step may pass the goal, so the last pan set is `to` itself: from −64 to 63 in steps of
      // 2, the 64th step reaches 64 and 63 is set. Without a direction the task ends at its first
      // action.
      const bool over = s.by == 0 || (s.by > 0 ? s.pan >= s.to : s.pan <= s.to);
      if (vm.audio) vm.audio->setSePan(over ? s.to : s.pan);
      if (over) vm.tasks.release(t);
    });
    Sound& s = task.own<Sound>();
    // Both ends of the movement go through the same mapping. "adjustnone" keeps the script's
    // number, and "adjustall" mirrors it when the attacker stands on an odd position, except for
    // status animations, which use `adjustPan` like the other modes.
    auto heard = [&](int pan) {
      if (mode == "adjustnone") return pan;
      if (mode == "adjustall" && !vm.now.isStatus) return vm.isReversed() ? -pan : pan;
      return vm.adjustPan(pan);
    };
    // Replaces the pan that `soundTask` has set, because the mode decides here how the number is
    // adapted.
    s.pan = heard(row["pan"].whole());
    s.to = heard(row["targetPan"].whole());
    const int size = std::abs(row["step"].whole());  // it always leads there, or it would never end
    // The direction is taken from the adapted pans, so it also fits when mirroring has exchanged
    // left and right.
    s.by = s.to > s.pan ? size : s.to < s.pan ? -size : 0;
    vm.play(s.what, s.pan);
    return Done;
  }

  // `find` compares names exactly, so they must be written in lower case as here. The lambdas
  // capture nothing, as they have to become plain function pointers; what a command keeps beyond
  // its row belongs in the machine or in a task.
  static constexpr std::pair<std::string_view, Op> ALL[] = {
      {"loadspritegfx",
       [](AnimVm& vm, const Value& row) {
         AnimTag* tag = vm.pack ? vm.pack->tag(row["tag"].text()) : nullptr;
         // Colours are forgotten only when the tag was not loaded yet. Loading it again while it
         // is in use keeps its current tints.
         if (tag && !std::exchange(tag->loaded, true)) tag->colors.forget();
         return pause(vm, 1);
       }},
      {"unloadspritegfx",
       [](AnimVm& vm, const Value& row) {
         if (AnimTag* tag = vm.pack ? vm.pack->tag(row["tag"].text()) : nullptr) { tag->loaded = false; tag->colors.forget(); }
         return Done;
       }},
      {"createsprite", [](AnimVm& vm, const Value& row) { return createSprite(vm, row); }},
      {"createvisualtask", [](AnimVm& vm, const Value& row) { return task(vm, row, Kind::Visual); }},
      {"createsoundtask", [](AnimVm& vm, const Value& row) { return task(vm, row, Kind::Sound); }},
      {"delay", [](AnimVm& vm, const Value& row) { return pause(vm, row["frames"].whole() ? row["frames"].whole() : -1); }},
      {"waitforvisualfinish",
       [](AnimVm& vm, const Value&) { return until(vm, vm.pendingCount(Kind::Visual) == 0, "waitforvisualfinish"); }},
      {"waitsound", [](AnimVm& vm, const Value&) { return until(vm, vm.pendingCount(Kind::Sound) == 0, "waitsound"); }},
      {"waitanimation",
       [](AnimVm& vm, const Value&) {
         size_t count = 0;
         // Counts each active sprite, also those that are not marked as `counted`.
         for (size_t i = 0; i < vm.sprites.size(); ++i) count += vm.sprites[i].active;
         return until(vm, count == 0, "waitanimation");
       }},
      {"jumpifcontest", [](AnimVm& vm, const Value& row) { return jumpIf(vm, vm.now.ctx.isContest, row["label"]); }},
      {"stopsound",
       [](AnimVm& vm, const Value&) {
         if (vm.audio) vm.audio->stopSe();
         return Done;
       }},
      {"end",
       [](AnimVm& vm, const Value&) {
         // A battler still on a layer holds the end back too, which gives the delayed task of
         // `clearmonbg` time to finish.
         const bool away = std::ranges::any_of(vm.layers.moved, std::identity());
         // Done means either that all is over or that the cap was reached; in both cases the
         // animation finishes.
         if (until(vm, !away && !vm.pendingCount(Kind::Visual) && !vm.pendingCount(Kind::Sound), "end wait") == Again) return Again;
         vm.finish();
         return Ended;
       }},
      {"playse", [](AnimVm& vm, const Value& row) {  vm.play(sound(row), 0); return  Done; }},
      {"playsewithpan", [](AnimVm& vm, const Value& row) {  vm.play(sound(row), vm.adjustPan(pan(row))); return  Done; }},
      {"setpan",
       [](AnimVm& vm, const Value& row) {
         if (vm.audio) vm.audio->setSePan(vm.adjustPan(pan(row)));
         return Done;
       }},
      {"loopsewithpan", playRepeatedly},
      {"waitplaysewithpan", playLater},
      {"panse", [](AnimVm& vm, const Value& row) { return panSound(vm, row, row["mode"].text()); }},
      {"panse_adjustnone", [](AnimVm& vm, const Value& row) { return panSound(vm, row, "adjustnone"); }},
      {"panse_adjustall", [](AnimVm& vm, const Value& row) { return panSound(vm, row, "adjustall"); }},
      {"monbg", toBackground},
      {"clearmonbg", fromBackground},
      {"monbg_static",
       [](AnimVm& vm, const Value& row) {
         // Changes the priority alone: no battler is marked as moved, so neither `clearmonbg` nor
         // `end` has anything to wait for.
         vm.layers.priority[size_t(AnimPlaces::LAYER[size_t(oneOf(vm, row))] - 1)] = 2;
         return Done;
       }},
      {"splitbgprio", splitPriority},
      {"splitbgprio_all", [](AnimVm& vm, const Value&) {  vm.layers.priority = {1, 2}; return  Done; }},
      {"splitbgprio_foes",
       [](AnimVm& vm, const Value& row) {
         // The new row leaves out `mode`, so `splitPriority` decides by the battler's layer.
         return vm.now.attacker % 2 == vm.now.target % 2 ? Done : splitPriority(vm, table({{"battler", row["battler"]}}));
       }},
      {"setalpha", [](AnimVm& vm, const Value& row) {  vm.share = BlendWeights{row["eva"].whole(16), row["evb"].whole()}; return  Done; }},
      {"blendoff", [](AnimVm& vm, const Value&) {  vm.share.reset(); return  Done; }},
      {"call",
       [](AnimVm& vm, const Value& row) {
         // Script and row are read before `jump` overwrites them, and stored only once the label
         // was found. There is one place to return to: a further call replaces it.
         const Ref<Table> from = vm.script_;
         const int next = vm.row_ + 1;
         if (!vm.jump(either(row, "label", "target"))) return Done;
         vm.returnScript_ = from; vm.returnRow_ = next;
         return Jumped;
       }},
      {"return",
       [](AnimVm& vm, const Value&) {
         // Without an earlier call the row does nothing, and the script goes on below it.
         if (!vm.returnScript_) return Done;
         vm.script_ = vm.returnScript_; vm.row_ = vm.returnRow_;
         return Jumped;
       }},
      {"goto", [](AnimVm& vm, const Value& row) { return jumpIf(vm, true, either(row, "label", "target")); }},
      {"setarg",
       [](AnimVm& vm, const Value& row) {
         // Scripts can set only the first eight arguments, though `jumpargeq` below reads all
         // sixteen.
         if (const int i = row["argId"].whole(); i >= 0 && i < 8) vm.args[size_t(i)] = int16_t(row["value"].whole());
         return Done;
       }},
      {"choosetwoturnanim", [](AnimVm& vm, const Value& row) { return jumpIf(vm, true, row[vm.now.turn % 2 ? "label2" : "label1"]); }},
      {"jumpifmoveturn", [](AnimVm& vm, const Value& row) { return jumpIf(vm, row["turn"].whole() == vm.now.turn, row["label"]); }},
      {"jumpargeq",
       [](AnimVm& vm, const Value& row) {
         const int i = row["argId"].whole();
         const int word = i >= 0 && i < 16 ? vm.args[size_t(i)] : 0;
         // The value is narrowed like the arguments, so a script's 65535 matches a stored −1. An
         // index out of range compares as 0.
         return jumpIf(vm, word == int16_t(row["value"].whole()), row["label"]);
       }},
      {"fadetobg",
       [](AnimVm& vm, const Value& row) {
         const Value to = either(row, "bg", "bg1");
          vm.fadeToBackground(to.isNone() ? Value(0) : to); return  Done;
       }},
      {"fadetobgfromset",
       [](AnimVm& vm, const Value& row) {
         // A target on an odd position takes the first background, one on an even position the
         // second.
         const Value to = row[vm.now.target % 2 ? "bg1" : "bg2"];
          vm.fadeToBackground(to.isNone() ? Value(0) : to); return  Done;
       }},
      {"restorebg", [](AnimVm& vm, const Value&) {  vm.args[AnimVm::RESULT] = -1; vm.fadeToBackground(-1); return  Done; }},
      {"waitbgfadeout", [](AnimVm& vm, const Value&) { return until(vm, vm.fade_ && vm.fade_->state >= 2, "waitbgfadeout"); }},
      {"waitbgfadein", [](AnimVm& vm, const Value&) { return until(vm, !vm.fade_, "waitbgfadein"); }},
      {"changebg",
       [](AnimVm& vm, const Value& row) {  vm.showBackground(row["bg"].isNone() ? Value(0) : row["bg"]); return  Done; }},
      {"invisible",
       [](AnimVm& vm, const Value& row) {
         if (BattlerPresent* who = vm.shown(vm.named(row["battler"].isNone() ? Value("attacker") : row["battler"]))) who->visible = false;
         return Done;
       }},
      {"visible",
       [](AnimVm& vm, const Value& row) {
         if (BattlerPresent* who = vm.shown(vm.named(row["battler"].isNone() ? Value("attacker") : row["battler"]))) who->visible = true;
         return Done;
       }},
  };

  static Op find(std::string_view name) {
    if (name == "waitsprites" || name == "waitforsprites") name = "waitanimation";
    for (const auto& [known, op] : ALL)
      if (known == name) return op;
    return nullptr;  // unknown: the row is skipped
  }
};

// One row form serves both sprites and tasks: `routineOf` decides which it is. The arguments are
// copied first in either case, and they stay set even if no sprite slot is free.
AnimOps::Answer AnimOps::createSprite(AnimVm& vm, const Value& row) {
  const Value args = row["args"];
  copyArgs(vm, args);
  const RowRoutine routine = routineOf(vm, row);
  if (routine.isTask) {
    vm.spawn(routine.name, args.table(), Kind::Visual);
    return Done;
  }
  AnimSprite* sprite = vm.newSprite();
  if (!sprite) return Done;
  const bool atTarget = row["animBattler"] == "target";
  const int anchor = atTarget ? vm.now.target : vm.now.attacker, raw = row["subpriority"].whole() & 127;
  const auto [x, y] = vm.center(anchor);
  sprite->row = row.table();
  sprite->tag = vm.pack ? vm.pack->tag(row["tag"].text("IMPACT")) : nullptr;
  if (sprite->tag && sprite->tag->indexFile.empty() && sprite->tag->file.empty()) vm.warnUnknown("sheet", sprite->tag->name);
  // Arguments 1 and 2 are the offset from the anchor's centre. Only x is mirrored for an attacker
  // on an odd position: with a centre of 100 and an offset of 16, the sprite starts at 84.
  sprite->x = float(x + (vm.isReversed() ? -1 : 1) * int16_t(args[1].whole()));
  sprite->y = float(y + int16_t(args[2].whole()));
  // The row's size comes first, then the tag's frame, then 32.
  auto size = [&](const char* side, int own) { return std::clamp(row[side].whole(own ? own : 32), 8, 256); };  // a mod may ask for any size
  sprite->w = size("w", sprite->tag ? sprite->tag->frameW : 0);
  sprite->h = size("h", sprite->tag ? sprite->tag->frameH : 0);
  sprite->host = anchor;
  sprite->counted = true;
  sprite->followsPriority = true;
  // Seven bits hold a signed shift: 66 adds 2 to the anchor's subpriority and 2 subtracts 2. The
  // result never goes below 3.
  sprite->subpriority = std::max(AnimPlaces::SUBPRIORITY[size_t(anchor)] + (raw >= 64 ? raw - 64 : -raw), 3);
  if (const Value depth = either(row, "z", "depth"); depth.isNumber()) {
    sprite->followsPriority = false;
    sprite->z = float(depth.whole());
  }
  if (vm.pack) sprite->palTag = vm.pack->tag(row["palTag"].text());
  sprite->callback = vm.names.callback(routine.name);
  // A row that names no routine gets `fadeOut` without a warning; a name that leads there is
  // logged.
  if (!routine.name.empty() && sprite->callback == fadeOut) vm.warnUnknown("particle", routine.name);
  // The first run must happen here, while the arguments are still those of this row; the next row
  // may overwrite them.
  vm.run(*sprite);
  return Done;
}

// On failure script and row stay untouched, so the caller can simply go on. Rows count from 1.
bool AnimVm::jump(const Value& label) {
  const Ref<Table> to = pack ? pack->script("labels", label) : nullptr;
  if (!to) {
    warnUnknown("label", label);
    return false;
  }
  script_ = to;
  row_ = 1;
  return true;
}

void AnimVm::step() {
  if (waiting_) {
    if (wait_ <= 0)
      waiting_ = false;
    else
      --wait_;
    return;
  }
  // The limit keeps a circle of jumps without any wait from holding up the frame; the rest runs at
  // the next step.
  for (int rows = 0; rows < MAX_ROWS && active && !waiting_; ++rows) {
    const Value row = script_->get(row_);
    // Running off the last row finishes at once, without the waits of the `end` command.
    if (row.isNone()) return finish();
    const AnimOps::Op op = row.isTable() ? AnimOps::find(row["op"].text(row[1].text())) : nullptr;
    const uint32_t serial = serial_;
    const Answer answer = op ? op(*this, row) : Answer::Done;
    // A changed serial means that the command led to a new launch. `row_` then belongs to the new
    // script, and advancing it would skip a row there.
    if (answer == Answer::Again || answer == Answer::Ended || serial != serial_) return;
    if (answer == Answer::Done) ++row_;
  }
}

}  // namespace gen3
