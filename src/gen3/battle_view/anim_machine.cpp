/*
 * Plays one battle animation at a time. `launch` clears away what was there and takes over the
 * script, `update` advances script, hooks, sprites, background fade, tasks and tints by one frame,
 * and `finish` cleans up and calls `onEnd`, which may launch again at once. Because of that,
 * `reset` raises a serial number by which `update` notices that the animation under it has
 * changed. A routine that fails loses its sprite or task and, where possible, its place to a
 * fallback of the same name.
 */
#include "gen3/battle_view/anim_machine.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "gen3/audio/audio.hpp"

namespace gen3 {

// --- names

TaskFunc AnimNames::task(std::string_view name) const {
  constexpr std::string_view PREFIX = "AnimTask_";
  // Tries the name as given, without "AnimTask_", and both again without a leading g. `add` stores
  // names without the prefix, so "AnimTask_ShakeDez" is found as "ShakeDez". The fallback comes
  // last; null means that nobody knows the name.
  for (std::string_view tried : {name, name.starts_with('g') ? name.substr(1) : name}) {
    if (auto known = tasks.find(tried); known != tasks.end()) return known->second;
    if (tried.starts_with(PREFIX)) tried.remove_prefix(PREFIX.size());
    if (auto known = tasks.find(tried); known != tasks.end()) return known->second;
  }
  return fallback ? fallback->task(name) : nullptr;
}

// A plain impact: it stays for 10 frames and fades out in 6 more.
static void hitSplat(AnimSprite& s, AnimVm& vm) {
  const int n = ++s.data[0];
  // In frame 13 alpha is 1 - 3 / 6 = 0.5; in frame 16 it reaches 0 and the sprite goes.
  if (n > 10) s.alpha = std::max(0.f, 1 - float(n - 10) / 6);
  if (n >= 16) vm.sprites.release(s);
}
// Stands in for callbacks that nobody knows: the sprite is still seen, and it ends by itself after
// 20 frames, so nothing waits for it forever.
void fadeOut(AnimSprite& s, AnimVm& vm) {
  s.alpha = 1 - float(++s.data[0]) / 20;
  if (s.data[0] >= 20) vm.sprites.release(s);
}

SpriteCallback AnimNames::callback(std::string_view name) const {
  if (name.empty()) {
    const auto impact = callbacks.find("HitSplatBasic");
    return impact == callbacks.end() ? hitSplat : impact->second;
  }
  // Names may be stored with or without "Anim", so both forms are tried. The search ends in
  // `fadeOut` at the latest and never gives null.
  const std::string bare(name.substr(name.starts_with("Anim") ? 4 : 0));
  for (const std::string& tried : {std::string(name), bare, "Anim" + bare})
    if (auto known = callbacks.find(tried); known != callbacks.end()) return known->second;
  return fallback ? fallback->callback(name) : fadeOut;
}

// Forgets a task that has failed, under each of its names, but only where the fallback has a
// replacement; otherwise the entry stays.
void AnimNames::useFallbackFor(TaskFunc task) {
  std::erase_if(tasks, [&](const auto& one) { return one.second == task && fallback && fallback->task(one.first); });
}
void AnimNames::useFallbackFor(SpriteCallback callback) {
  // Looks into the fallback's own map, because `callback` always returns something and would make
  // every name look known.
  std::erase_if(callbacks, [&](const auto& one) { return one.second == callback && fallback && fallback->callbacks.contains(one.first); });
}

void AnimNames::add(std::string_view name, TaskFunc task) {
  constexpr std::string_view PREFIX = "AnimTask_";
  tasks.insert_or_assign(std::string(name.starts_with(PREFIX) ? name.substr(PREFIX.size()) : name), task);
}

// --- attacker, target and the others

int AnimVm::at(BattlerKey key) const {
  if (key >= 0 && key < 4) return key;
  if (key != ON_PLAYERS_SIDE && key != ON_FOES_SIDE) return NOBODY;
  const int side = key == ON_FOES_SIDE;
  // A side means the attacker if it stands there, else the target, else the side's first position.
  // With attacker 2 and target 1, the player's side is 2 and the foes' side is 1.
  return now.attacker % 2 == side ? now.attacker : now.target % 2 == side ? now.target : side;
}

BattlerKey AnimVm::named(const Value& word) const {
  auto sideOf = [](int position) { return position % 2 ? ON_FOES_SIDE : ON_PLAYERS_SIDE; };
  // Partners differ in bit 1: 0 and 2, 1 and 3. A partner who is not there gives NOBODY.
  auto partnerOf = [&](int position) { return isThere(position ^ 2) ? position ^ 2 : NOBODY; };
  // Numbers are compared as text, and a missing word means the target. "ANIM_ATK_PARTNER" and 2
  // both lead to the attacker's partner.
  std::string text(word.text(word.isNumber() ? toText(word) : "target"));
  std::ranges::transform(text, text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
  if (text.starts_with("anim_")) text.erase(0, 5);
  if (text == "0" || text == "attacker") return sideOf(now.attacker);
  if (text == "2" || text == "atk_partner") return partnerOf(now.attacker);
  if (text == "3" || text == "def_partner") return partnerOf(now.target);
  if (text == "player") return ON_PLAYERS_SIDE;
  if (text == "enemy") return ON_FOES_SIDE;
  // An unknown word falls back to the target, an unknown number to NOBODY.
  return word.isNumber() && text != "1" ? NOBODY : sideOf(now.target);
}

// Null for NOBODY, and for positions 2 and 3 in a single battle, so callers have to check.
BattlerPresent* AnimVm::shown(BattlerKey key) {
  const int position = at(key);
  return position < 0 || (position > 1 && !places.isDouble) ? nullptr : &present[size_t(position)];
}

// Follows a battler that is being moved, since its offsets are added. NOBODY is treated as
// position 0.
AnimPlaces::Point AnimVm::center(BattlerKey key) const {
  const int position = std::max(at(key), 0);
  const BattlerPresent& who = present[size_t(position)];
  const auto [x, y] = places.center(position);
  return {x + int(who.ox), y + int(who.oy)};
}

// --- a launch

// Puts a battler's picture back into its place and shape. Whether it is visible is not changed here.
static void restorePose(BattlerPresent& who) {
  who.ox = who.oy = who.rotation = 0;
  who.sx = who.sy = who.alpha = 1;
  who.flash = who.mosaic = 0;
  who.invisible = who.battlerInvisible = who.monbg = false;
  who.hShift.reset();
  who.statMask.reset();
}

bool AnimVm::launch(const Ref<Table>& script, AnimLaunch launch) {
  const bool plays = !headless && script && script->length() > 0;
  if (!plays) {
    // Nothing to play counts as ended at once. The result is then true only in a headless battle,
    // so false tells the caller that a visible battle had no script.
    if (launch.onEnd) launch.onEnd();
    return headless;
  }
  // Has to be read before `reset`, which clears `active`. An animation that is cut short does not
  // reach `finish`: its `onEnd` is dropped, and the battlers it left displaced are put back here.
  const bool cuts = active;
  reset();
  if (cuts) std::ranges::for_each(present, restorePose);
  now = std::move(launch);
  now.ctx.battlerAttacker = now.attacker;
  now.ctx.battlerTarget = now.target;
  if (!now.ctx.effectBattler) now.ctx.effectBattler = now.target;
  places.moved = now.moved;
  script_ = script;
  active = true;
  if (now.quietBgm && audio) audio->setBgmVolume(128);
  return true;
}

// Null when the pool is full. The warning comes once and is armed again by `clear`.
AnimSprite* AnimVm::newSprite() {
  AnimSprite* sprite = sprites.get(sprites.acquire());
  if (!sprite && !std::exchange(full_, true)) Logger::warn("[battle.anim] sprite pool exhausted (%d)", sprites.size());
  return sprite;
}

void AnimVm::clear() {
  full_ = false;
  for (size_t i = 0; i < sprites.size(); ++i) sprites.release(sprites[i]);
  for (size_t i = 0; i < tasks.size(); ++i) tasks.release(tasks[i]);
}

void AnimVm::reset() {
  // Must come first, while `now` still knows that the music was turned down.
  if (now.quietBgm && audio) audio->setBgmVolume(256);
  active = false;
  ++serial_;
  script_ = returnScript_ = nullptr;
  row_ = 1;
  returnRow_ = 0;
  wait_ = 0;
  polls_ = 0;
  frames_ = 0;
  waiting_ = false;
  now = {};
  places.moved = {};
  layers = {};
  args = {};
  customPan = 0;
  tints = {};
  share.reset();
  fade_.reset();
  background.reset();
  backgroundBlend.reset();
  bg3X = bg3Y = 0;
  hooks.clear();
  clear();
  if (pack) pack->resetTags();
}

// The regular end. Battlers keep the pose and visibility that the script gave them, and the
// background stays unless a fade was under way.
void AnimVm::finish() {
  active = false;
  clear();
  layers.moved = {};
  for (BattlerPresent& who : present) who.monbg = false;
  places.moved = {};
  tints.forget(AnimTints::EVERYBODY);  // a script may have forgotten to restore them
  // A fade under way is finished: nothing stays dark.
  if (fade_) {
    if (fade_->to == -1)
      background.reset();
    else
      showBackground(fade_->to);
    fade_.reset();
  }
  if (std::exchange(now.quietBgm, false) && audio) audio->setBgmVolume(256);
  // `now` is emptied before the call, so a launch from within `onEnd` is not overwritten. For the
  // same reason nothing may follow it here.
  if (const auto ended = std::exchange(now, {}).onEnd) ended();  // it may launch the next animation
}

// --- a frame

void AnimVm::update() {
  if (!active) return;
  if (headless) return finish();
  // A script that never ends would hold up the battle, so after MAX_FRAMES it is stopped, the
  // poses are restored and `onEnd` is still called.
  if (++frames_ > MAX_FRAMES) {
    Logger::warn("[battle.anim] this one never ends: left out");
    clear();
    std::ranges::for_each(present, restorePose);
    return finish();
  }
  // If the step ends this animation and `onEnd` launches another, the rest of this frame must not
  // advance the new one.
  const uint32_t serial = serial_;
  if (!now.afterTasks) step();
  if (!active || serial != serial_) return;
  // Goes backwards so that erasing a hook does not skip the next. A hook is removed when it
  // returns false or fails.
  for (size_t i = hooks.size(); i-- > 0;)
    if (auto more = guard([&] { return hooks[i](*this); }); !more || !*more) hooks.erase(hooks.begin() + ptrdiff_t(i));
  runSprites();
  stepFade();
  runTasks();
  tints.step();
  if (now.afterTasks && serial == serial_) step();
}

void AnimVm::runSprites() {
  for (size_t i = 0; i < sprites.size(); ++i) {
    AnimSprite& s = sprites[i];
    if (s.active && s.callback) run(s);
  }
}

void AnimVm::run(AnimSprite& s) {
  // Kept in a copy, because the callback may put another one in its place before it fails, and the
  // failing one has to be withdrawn.
  const SpriteCallback callback = s.callback;
  if (auto ran = guard([&] { callback(s, *this); }); !ran) {
    Logger::warn("[battle.anim] sprite cb: %s", ran.error());
    sprites.release(s);
    names.useFallbackFor(callback);
  }
}

void AnimVm::runTasks() {
  // The size is read once: a task added beyond it waits for the next frame. One that came through
  // `spawn` has had its first run already.
  for (size_t i = 0, count = tasks.size(); i < count; ++i) {
    AnimTask& t = tasks[i];
    if (t.active && t.func) run(t);
  }
}

void AnimVm::run(AnimTask& t) {
  const TaskFunc func = t.func;
  if (auto ran = guard([&] { func(t, *this); }); !ran) {
    Logger::warn("[battle.anim] task %s: %s", t.name, ran.error());
    tasks.release(t);
    names.useFallbackFor(func);
  }
}

AnimTask& AnimVm::add(std::string_view name, AnimTask::Kind kind, TaskFunc func) {
  AnimTask& task = *tasks.get(tasks.acquire());
  task.name = name;
  task.kind = kind;
  task.func = func;
  return task;
}

SlotRef AnimVm::spawn(std::string_view name, const Ref<Table>& words, AnimTask::Kind kind) {
  const TaskFunc func = names.task(name);
  // An unknown task counts as ended.
  if (!func) {
    warnUnknown("task", name);
    return SlotRef();
  }
  AnimTask& task = add(name, kind, func);
  task.args = words;
  // Script words count from 1 and data from 0: the words 1, 3, 0 land in `data[0]` to `data[2]`.
  // Copying stops at the first gap or after 16 words.
  for (int i = 1; words && i <= 16 && words->has(i); ++i) task.data[size_t(i - 1)] = words->get(i).whole();
  // Taken before the first run, in which the task may already release itself.
  const SlotRef made = tasks.refOf(task);
  run(task);
  return made;
}

void AnimVm::warnUnknown(std::string_view what, const Value& name) {
  const std::string line = std::string(what) + " " + toText(name);
  // Each unknown name is reported once; `reset` does not clear this memory.
  if (unknown_.insert(line).second) Logger::warn("[battle.anim] nobody knows the %s", line);
}

int AnimVm::pendingCount(AnimTask::Kind kind) {
  int count = 0;
  for (size_t i = 0; i < tasks.size(); ++i) count += tasks[i].active && !tasks[i].uncounted && tasks[i].kind == kind;
  // Sprites count as visual work, unless they are marked as not counted.
  if (kind == AnimTask::Kind::Visual)
    for (size_t i = 0; i < sprites.size(); ++i) count += sprites[i].active && sprites[i].counted;
  return count;
}

// --- sound

void AnimVm::play(const Value& sound, int pan) {
  if (!audio || sound.isNone()) return;
  const auto heard = guard([&] { return audio->playSe(sound, {.pan = pan}); });
  // Only sounds given by name are reported; a number that fails is passed over silently.
  if (sound.isText() && !(heard && *heard)) warnUnknown("sound", sound);
}

// Turns a pan written for a player's attack on a foe to fit the real sides. If a foe attacks the
// player, 10 becomes -10; if both are on one side, the sound is moved to that side. A status
// sounds from the attacker's side whatever the script says.
int AnimVm::adjustPan(int pan) const {
  const bool foe = now.attacker % 2, atFoe = now.target % 2;
  if (now.isStatus) return foe ? PAN_TARGET : PAN_ATTACKER;
  if (!foe && !atFoe)
    pan = pan == PAN_TARGET ? PAN_ATTACKER : pan == PAN_ATTACKER ? pan : -pan;
  else if (foe && atFoe)
    pan = pan == PAN_ATTACKER ? PAN_TARGET : pan;
  else if (foe)
    pan = -pan;
  return std::clamp(pan, PAN_ATTACKER, PAN_TARGET);
}

// --- the background of an animation goes black, changes and comes back

void AnimVm::showBackground(const Value& key) {
  const AnimBackground* shown = pack ? pack->background(key) : nullptr;
  background = key;
  backgroundPalette = {.base = shown ? shown->colors : std::nullopt};
}

// Only notes the wish; `stepFade` carries it out, and a newer wish replaces one under way.
void AnimVm::fadeToBackground(const Value& to) { fade_ = BackgroundFade{.to = to, .level = backgroundDarkness()}; }

// Takes 36 calls: 1 to begin, 17 to reach black, 1 to change the picture and 17 to come back. The
// change falls on level 16, where it cannot be seen; -1 means no background at all.
void AnimVm::stepFade() {
  if (!fade_) return;
  BackgroundFade& fade = *fade_;
  switch (fade.state) {
    case 0:
      fade.level = 0;
      fade.state = 1;
      break;
    case 1:
      if (fade.level < 16)
        ++fade.level;
      else
        fade.state = 2;
      break;
    case 2:
      if (fade.to == -1) {
        background.reset();
        bg3X = bg3Y = 0;
      } else {
        showBackground(fade.to);
      }
      fade.level = 16;
      fade.state = 3;
      break;
    case 3:
      if (fade.level > 0)
        --fade.level;
      else
        fade_.reset();
  }
}

}  // namespace gen3
