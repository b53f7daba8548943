/*
 * Turns a move, a status or an event into a script and a launch for the animation machine. The
 * animation data is read once and then serves as both the list of names and the source of scripts.
 * `makeLaunch` gathers what a script may ask about the battlers, and the caller hands the result
 * to `move` or `launchNamed`, which add their own settings and start the machine. The sparkles of
 * rare colours have no stored script: their rows are built on the spot.
 */
#include "gen3/battle_view/anim_launch.hpp"

#include "base/json.hpp"
#include "gen3/battle/mod_battle.hpp"
#include "gen3/creatures/compat.hpp"

namespace gen3 {

static constexpr std::string_view FOLDER = "/kivvet/battle_anims/", FALLBACK = "brakken/";

AnimLauncher::AnimLauncher(Game& game, AnimHost& host, const BattlerPics& pics) : game_(game), host_(host), pics_(pics) {
  // The hook keeps `this`, so the launcher has to stay in place for as long as the host may start
  // battles.
  host.onBattleStart = [this] { load(); };
}

void AnimLauncher::load() {
  // Marked as loaded before the search, so a cartridge without animations is not searched again
  // for each move.
  if (std::exchange(loaded_, true)) return;
  const std::string own = game_.cache.paths.CACHE_ROOT + std::string(FOLDER), other = std::string(FALLBACK) + own;
  data_ = game_.cache.loadDataTable(own + "pack.tdat");
  if (!data_) data_ = game_.cache.loadDataTable(other + "pack.tdat");
  if (!data_) return;
  // Each file is looked up on its own, first in the own folder and then in the other one,
  // whichever of them the table came from.
  pack_.emplace(data_, [this, own, other](const std::string& file) {
    auto bytes = game_.cache.read(own + file);
    return bytes ? bytes : game_.cache.read(other + file);
  });
  // The machine gets a pointer into `pack_`, which therefore must not be filled anew or destroyed
  // while the machine uses it.
  host_.vm.pack = &*pack_;
}

// --- the battlers

AnimLaunch AnimLauncher::makeLaunch(const Gen3BattleState& st, int attacker, int target) const {
  // Besides filling the launch, this writes to the machine: who is absent and how large the
  // figures are. It has to be called again when battlers change.
  AnimVm& vm = host_.vm;
  AnimLaunch how{.attacker = attacker, .target = target};
  for (int position = 0; position < 4; ++position) {
    // A fainted battler counts as absent once its picture has sunk, even before another one takes its place.
    vm.absent[size_t(position)] = !st.isPresent(position) || (!vm.present[size_t(position)].visible && Adapter::isFainted(st.at(position)));
    how.ctx.behindSubstitute[size_t(position)] = vm.present[size_t(position)].substitute;
    const BattlerLook look = pics_.lookOf(st, position);
    how.species[size_t(position)] = look.species;
    // With nobody to look at, the figure from before stays.
    if (look.who) vm.places.figures[size_t(position)] = pics_.coords().of(look.species, position % 2 == 0);
  }
  AnimCtx& ctx = how.ctx;
  ctx.weather = st.weather;
  ctx.battleTerrain = st.terrain;
  ctx.playerGender = st.playerGender;
  ctx.lastUsedItem = st.lastUsedItem;
  ctx.safariReaction = st.safariReaction;
  ctx.oldManTutorial = st.oldManTutorial;
  ctx.catchTutorial = st.kinds->get("tutorial") == "catchTutorial";
  for (int position = 0; position < 4; ++position) {
    const Gen3Battler* who = st.at(position);
    if (!who || !who->dez) continue;
    // This is the creature's own species, while `species` above is the one its picture shows.
    how.ownSpecies[size_t(position)] = who->dez->species;
    if (position < 2) ctx.ballItem[size_t(position)] = who->dez->kivball.value_or(0);
  }
  const Gen3Battler* user = st.at(attacker);
  // Without an attacker, the values below keep their defaults.
  if (!user || !user->dez) return how;
  const BattlerPresent& shown = vm.present[size_t(attacker)];
  ctx.friendship = user->dez->friendship;
  ctx.kivball = user->dez->kivball.value_or(0);
  ctx.furyCutter = user->expFuryCutter.value_or(0);
  ctx.rolloutTimer = user->expRolloutTimer.value_or(0);
  // The script sees the HP that the bar shows; the state's value serves only while the bar has
  // none.
  ctx.attackerHp = shown.displayHp ? int(*shown.displayHp) : user->dez->hpLeft();
  ctx.attackerMaxHp = shown.displayMaxHp.value_or(std::max(user->dez->maxHp, 1));
  return how;
}

// --- moves

static Ref<Table> builtIn(std::string_view rows) { return Ref<Table>(Json::decode(rows)->table()); }

// The script is decoded at the first call and then shared by all moves that need it, so nobody may
// change its rows. The attacker lunges, the impact follows after 6 frames, and the target shakes.
static const Ref<Table>& plainHit() {
  static const Ref<Table> HIT = builtIn(R"([
    {"op": "loadspritegfx", "tag": "IMPACT"},
    {"op": "monbg", "battler": "target"},
    {"op": "createsprite", "template": "gHorizontalLungeSpriteTemplate", "animBattler": "attacker", "subpriority": 2, "args": [4, 4]},
    {"op": "delay", "frames": 6},
    {"op": "createsprite", "template": "gBasicHitSplatSpriteTemplate", "animBattler": "attacker", "subpriority": 2, "args": [0, 0, 1, 2]},
    {"op": "createvisualtask", "task": "AnimTask_ShakeDez", "args": [1, 3, 0, 6, 1]},
    {"op": "waitforvisualfinish"},
    {"op": "clearmonbg", "battler": "target"},
    {"op": "end"}])");
  return HIT;
}

// The result is never null, so `move` has something to play even if no data was found.
Ref<Table> AnimLauncher::moveScript(const Value& move) const {
  const Gen3Compat names(game_);
  if (Ref<Table> own = mod_battle::animScript(game_.data.get(), &names, move)) return own;
  const Ref<Table> found = pack_ ? pack_->script("moves", move.whole()) : nullptr;
  return found ? found : plainHit();
}

bool AnimLauncher::move(const Value& move, AnimLaunch how) {
  load();
  // One match in the list is enough to turn the music down, and a wish for quiet that the caller
  // already made is kept.
  if (const Table* quiet = data_ ? data_->get("quietBgmMoves").table() : nullptr)
    for (const auto& [n, one] : *quiet) how.quietBgm |= one == move;
  return host_.vm.launch(moveScript(move), std::move(how));
}

// --- other animations

std::optional<int> AnimLauncher::indexOf(std::string_view list, std::string_view name) const {
  // Maps the battle's words to the endings used in the list: "BURN" becomes "STATUS_BRN", and a
  // word not listed here just gets "STATUS_" in front.
  static constexpr std::pair<std::string_view, std::string_view> STATUS[] = {
      {"POISON", "STATUS_PSN"}, {"BURN", "STATUS_BRN"}, {"SLEEP", "STATUS_SLP"}, {"PARALYSIS", "STATUS_PRZ"}, {"FREEZE", "STATUS_FRZ"}};
  const Value names = data_ ? data_->get(std::string_view(std::string(list) + "Names")) : Value();
  std::string wanted(name);
  if (list == "status") {
    const auto known = std::ranges::find(STATUS, name, &std::pair<std::string_view, std::string_view>::first);
    wanted = known != std::end(STATUS) ? std::string(known->second) : "STATUS_" + wanted;
  }
  // Counts from 0, and the place in the list is the script's number. For "BURN", the entries
  // "STATUS_BRN", "BURN" and "B_ANIM_STATUS_BRN" all match.
  for (int i = 0; i < 64; ++i)
    if (const std::string_view one = names[i].text(); one == wanted || one == name || one == "B_ANIM_" + wanted) return i;
  return {};
}

bool AnimLauncher::launchNamed(std::string_view list, std::string_view name, AnimLaunch how) {
  load();
  const auto index = indexOf(list, name);
  // The script then steps at the end of a frame, after sprites and tasks, where a move's script by
  // default steps first.
  how.afterTasks = true;
  how.isStatus = list == "status";
  return host_.vm.launch(index ? pack_->script(list, *index) : nullptr, std::move(how));
}

// `positions` must hold one or two battlers: the first is launched as the attacker and the last as
// the target, and the rows can name only these two. With one battler both are the same.
void AnimLauncher::launchShiny(std::span<const int> positions, std::function<void()> done) {
  load();
  auto script = list();
  auto row = [&](std::initializer_list<std::pair<const char*, Value>> fields) {
    auto made = table();
    for (const auto& [name, value] : fields) made->set(std::string_view(name), value);
    script->append(made);
  };
  row({{"op", "loadspritegfx"}, {"tag", "GOLD_STARS"}});
  row({{"op", "delay"}, {"frames", 60}});
  // Five bursts, 2 frames apart, each with two sprites for a battler: 10 sprites for one battler,
  // 20 for two. The first burst has the larger star.
  for (int burst = 0; burst < 5; ++burst) {
    if (burst) row({{"op", "delay"}, {"frames", 2}});
    for (size_t i = 0; i < positions.size(); ++i)
      for (const char* way : {"ShinySparkleOrbit", "ShinySparkle"}) {
        auto args = list();
        // The third word is 0 in the first burst, 4 in the next three and 5 in the last.
        for (int word : {0, 0, burst == 4 ? 5 : burst ? 4 : 0}) args->append(word);
        row({{"op", "createsprite"},
             {"template", burst ? "gMiniTwinklingStarSpriteTemplate" : "gWishStarSpriteTemplate"},
             {"tag", "GOLD_STARS"},
             {"animBattler", i ? "target" : "attacker"},
             {"subpriority", 5},
             {"callback", way},
             {"w", burst ? 8 : 16},
             {"h", burst ? 8 : 16},
             {"args", args}});
      }
    // The sound comes with the first burst only, once for each battler and from its side.
    for (int position : burst ? std::span<const int>() : positions)
      row({{"op", "playsewithpan"}, {"se", "SE_SHINY"}, {"pan", position % 2 ? AnimVm::PAN_TARGET : AnimVm::PAN_ATTACKER}});
  }
  for (const char* last : {"waitforvisualfinish", "end"}) row({{"op", last}});
  host_.vm.launch(script, {.attacker = positions.front(), .target = positions.back(), .afterTasks = true, .onEnd = std::move(done)});
}

}  // namespace gen3
