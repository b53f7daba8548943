// The rows of a battle's queue: everything the player sees or hears, in order. The rules decide a turn at once and queue what it shows; the
// queue plays the rows one logic step at a time.
#pragma once

#include <list>
#include <memory>
#include <variant>

#include "gen1/battle/battler.hpp"
#include "render/text_box.hpp"

namespace gen1 {

struct HitEffect {   // of a hit, once the move's animation has ended
  Value sfx = {};    // {`sound`, `pitch`}, or a plain name
  int animType = 0;  // 1 … 6: how the screen or the battler shakes
  Ref<Gen1Battler> blink = {};
};

struct ActionRow {
  std::function<void()> run;
};
struct ScreenRow {
  std::function<Ref<core::ScreenState>()> build;
};
struct DrainRow {
  Ref<Gen1Battler> battler;  // null: both bars
  std::optional<int> stopAt;
};
struct WaitRow {
  int frames;
};
struct SoundRow {
  std::function<render::SoundHandle()> start;  // when the row runs
};
struct MimicRow {
  Ref<Gen1Battler> user, target;
  Ref<MoveSlot> moveInst;
};
struct AnimationRow {
  std::string anim;  // a move's id or an animation's; empty: only the hit
  bool attackerIsPlayer = false;
  std::optional<int> shakes = {};
  std::string ball = {};
  std::optional<HitEffect> hit = {};
  bool delayed = false, offDelayed = false;
};
struct MessageRow {
  std::string text;
  std::optional<int> autoDelay = {};  // ends by itself after so many steps; none: waits for a button
  std::function<void(bool)> choice = {};
  std::optional<render::BoxPlace> choicePlace = {};
  bool careful = false;                                   // the cursor begins on NO
  std::function<render::SoundHandle()> learningSfx = {};  // starts once the page is typed; its end is awaited
  bool soundStarted = false, choiceOpen = false;
};

using Row = std::variant<ActionRow, ScreenRow, DrainRow, WaitRow, SoundRow, MimicRow, AnimationRow, MessageRow>;
// Rows are compared by identity: a move's animation may be dropped or moved while it waits.
using RowPtr = std::shared_ptr<Row>;

}  // namespace gen1
