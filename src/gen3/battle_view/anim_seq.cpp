/*
 * Turns the events of a finished piece of battle into a list of steps and plays them one after
 * another, so that the picture catches up with rules that have already run. buildSteps makes the
 * list without touching the screen. start then stores a fiber that passes the steps to show and
 * ends with reconcile, and update resumes that fiber until it is done. A step waits by yielding
 * inside until, so the code after a wait runs in a later update. The battle state already holds
 * the outcome, therefore the former looks of battlers are set before the fiber first runs.
 */
#include "gen3/battle_view/anim_seq.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/battle/effect_ids.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/session/options.hpp"

namespace gen3 {

using Kind = BattleEvent::Kind;
// The first two are move ids, compared with moveId: these moves change how a battler looks, so
// they are still played when animations are off. The other two are pauses in frames.
static constexpr int TRANSFORM = 144, SUBSTITUTE = 164, SHORT = 32, LONG = 64;

// --- what there is to show

using Names = std::initializer_list<std::string_view>;
static bool among(std::string_view name, Names names) { return std::ranges::find(names, name) != names.end(); }

static bool saysMissed(std::string_view id) {
  return among(id, {"STRINGID_ATTACKMISSED", "sText_AttackMissed", "STRINGID_KVVTPROTECTEDITSELF", "STRINGID_KVVTPROTECTEDITSELF2",
                    "sText_KvvtProtectedItself", "STRINGID_ITDOESNTAFFECT", "sText_ItDoesntAffect", "STRINGID_KVVTAVOIDEDATTACK",
                    "sText_KvvtAvoidedAttack", "STRINGID_KVVTUNAFFECTED", "sText_KvvtUnaffected", "STRINGID_KVVTPROTECTEDBY",
                    "sText_KvvtProtectedBy"});
}
static bool saysConfused(std::string_view id) { return among(id, {"STRINGID_ITHURTCONFUSION", "sText_ItHurtConfusion"}); }
static bool saysDollHit(std::string_view id) { return among(id, {"STRINGID_SUBSTITUTEDAMAGED", "sText_SubstituteDamaged"}); }

// An explicit position wins over a side, and a side over the fallback. The mask keeps an explicit
// position within 0 to 3, so it can index the arrays of four: 6 becomes 2.
static int positionOf(std::optional<int> position, std::optional<Side> side, int otherwise) {
  return position ? *position & 3 : side ? int(*side) : otherwise;
}
static int attackerOf(const BattleEvent& event) { return positionOf(event.attackerId, event.attacker, 0); }
// Without a target in the event, the one opposite the attacker is taken, so this depends on what
// attackerOf found.
static int targetOf(const BattleEvent& event) { return positionOf(event.targetId, event.target, oppositeOf(attackerOf(event))); }
static int affectedPosition(const BattleEvent& event) { return positionOf(event.battler, event.side, 1); }

// The HP that it enters with: if a trap hurts it, the loss is still to be seen.
static std::optional<int> hpOnEntry(std::span<const BattleEvent> after, int position) {
  // The first loss or gain at this position tells in `from` what the battler had before it. The
  // search stops at the next switch there, because later values belong to another battler.
  for (const BattleEvent& event : after) {
    if (event.kind == Kind::Switch && affectedPosition(event) == position) break;
    if ((event.kind == Kind::Hit || event.kind == Kind::Hp) && affectedPosition(event) == position) return event.from;
  }
  return {};
}

// Works from the events alone and keeps their order, apart from status icons and a newcomer after
// a baton pass, which are held back. The steps own copies of their events.
std::vector<SeqStep> buildSteps(std::span<const BattleEvent> events, double effectiveness) {
  std::vector<SeqStep> steps, icons;
  std::optional<SeqStep> newcomer;  // after "baton pass" it enters only after the next message
  // `move` is the latest Move event and stays set for the rest of the list; `before` is the event
  // just ahead of the current one, null at the first.
  const BattleEvent *move = nullptr, *before = nullptr;
  auto add = [&](SeqStep step) { steps.push_back(std::move(step)); };
  // The exchange empties the list as it hands it over, so a second call adds nothing. The cases
  // below call this before a bar, a faint or a switch, so that a waiting icon changes before the
  // picture moves on.
  auto addStatusIcons = [&] { std::ranges::move(std::exchange(icons, {}), std::back_inserter(steps)); };
  auto showHit = [&](int position, double how) { add({SeqStep::HitEffect, {.kind = Kind::Hit, .battler = position}, how}); };
  auto follows = [&](Kind kind) { return before && before->kind == kind; };

  for (size_t i = 0; i < events.size(); before = &events[i++]) {
    const BattleEvent& event = events[i];
    switch (event.kind) {
      case Kind::Msg:
        // A Move step takes time of its own. When no move came before the miss, a short pause
        // keeps the two messages apart.
        if (saysMissed(event.id) && !move && follows(Kind::Msg)) add({.kind = SeqStep::Pause, .frames = SHORT});
        // The blink for a struck substitute is made from the message, on the target of the latest
        // move.
        if (saysDollHit(event.id) && move) showHit(targetOf(*move), effectiveness);
        add({SeqStep::Line, event});
        addStatusIcons();
        if (newcomer) add(*std::exchange(newcomer, {}));
        break;
      case Kind::Move:
        move = &event;
        add({SeqStep::Move, event});
        break;
      case Kind::Anim: {
        SeqStep step{SeqStep::Anim, event};
        // showSpecial needs the id of the move that the swap belongs to. Coming back to the
        // substitute follows its move, so the latest one is used; stepping aside precedes it, so
        // the search below looks ahead.
        if (event.name == "DEZ_TO_SUBSTITUTE" && move) step.event.moveId = move->moveId;
        if (event.name == "SUBSTITUTE_TO_DEZ")
          if (const auto next = std::ranges::find(events.subspan(i), Kind::Move, &BattleEvent::kind); next != events.end())
            step.event.moveId = next->moveId;
        add(std::move(step));
        break;
      }
      case Kind::Hit:
        addStatusIcons();
        // The effectiveness belongs to the blow of the move itself. In Move, Msg, Hit the hit gets
        // it; in Move, Hit, Hit the second hit directly follows another and counts as 1, as does a
        // hit before any move.
        showHit(affectedPosition(event), follows(Kind::Move) || (move && !follows(Kind::Hit) && !follows(Kind::Hp)) ? effectiveness : 1);
        add({SeqStep::Bar, event});
        break;
      case Kind::Hp:
        addStatusIcons();
        // Damage from confusion arrives as a plain HP change, so the message before it decides
        // that a blink is due, at normal effectiveness.
        if (follows(Kind::Msg) && saysConfused(before->id)) showHit(affectedPosition(event), 1);
        add({SeqStep::Bar, event});
        break;
      case Kind::Faint:
        addStatusIcons();
        add({SeqStep::Cry, event});
        add({.kind = SeqStep::Pause, .frames = LONG});
        add({SeqStep::Faint, event});
        break;
      case Kind::SwitchOut:
        addStatusIcons();
        add({SeqStep::Leave, event});
        break;
      case Kind::Switch: {
        // The old battler leaves before the new one enters. hpOnEntry looks only at the events
        // after this switch, to find the newcomer's HP before anything hurts it.
        addStatusIcons();
        add({SeqStep::Leave, event});
        SeqStep enters{.kind = SeqStep::Enter, .event = event, .hp = hpOnEntry(events.subspan(i + 1), affectedPosition(event))};
        // The entry is held back only if the very next event is a message, since the Msg case is
        // what releases it. Otherwise it follows the leave at once.
        if (event.reason == "baton_pass" && i + 1 < events.size() && events[i + 1].kind == Kind::Msg)
          newcomer = std::move(enters);
        else
          add(std::move(enters));
        break;
      }
      case Kind::StatusApply:
      case Kind::StatusClear:
        icons.push_back({SeqStep::Icon, event});  // the icon changes after the messages about it
        break;
      case Kind::ItemUse:
        add({SeqStep::Item, event});
        break;
      case Kind::End:
        addStatusIcons();
        break;
      default:
        break;
    }
  }
  // Icons whose events were last in the list have no later message to release them.
  addStatusIcons();
  if (newcomer) add(*newcomer);
  return steps;
}

// --- running the steps

void AnimSequencer::begin(const MoveResolution& resolution, Say say) {
  // A resolution without animation data, or without an effectiveness in it, counts as a normal
  // hit.
  start(resolution.events, resolution.anim ? resolution.anim->effectiveness.value_or(1) : 1, std::move(say));
}

// Replaces whatever was still running. With no steps no fiber is made, so busy() stays false and
// the next update() reports the end at once.
void AnimSequencer::start(const std::vector<BattleEvent>& events, double effectiveness, Say say) {
  reset();
  say_ = std::move(say);
  // Without a session there is no option to ask, and animations are shown.
  showsAnimations_ = !game_.session || Options::battleScene(*game_.session);
  std::vector<SeqStep> steps = buildSteps(events, effectiveness);
  if (steps.empty()) return;
  // This must come before the fiber exists, or a frame drawn before the first step would already
  // show the battlers that the state holds now.
  if (screen_.state()) keepFormerLooks(steps);
  // The steps move into the fiber's function and live as long as it does, so the references that
  // show passes on stay valid across yields.
  flow_ = std::make_unique<Fiber>([this, steps = std::move(steps)] {
    for (const SeqStep& step : steps) show(step);
    reconcile();
  });
  if (host_.vm.headless) update();  // headless: everything is reported at once
}

// The rules are ahead of the picture: battlers that leave or transform in these steps are still shown as they were.
void AnimSequencer::keepFormerLooks(const std::vector<SeqStep>& steps) {
  // Only the first leave found at a position counts: that battler is the one on the screen now. If
  // a position switches twice, the second leave sets its own former battler in leave().
  std::array<bool, 4> leaves{};
  for (const SeqStep& step : steps) {
    // The mark stays until showMove has played the transformation, or until reconcile.
    if (step.kind == SeqStep::Move && step.event.moveId == TRANSFORM) shown(attackerOf(step.event)).pendingTransform = true;
    if (step.kind != SeqStep::Leave || leaves[size_t(affectedPosition(step.event))]) continue;
    if (Ref<Gen3Battler> who = formerBattler(step.event)) {
      shown(affectedPosition(step.event)).shown = who;
      leaves[size_t(affectedPosition(step.event))] = true;
    }
  }
}

// Rebuilds the battler that was replaced from its party entry. Gives null for other kinds of
// event, such as SwitchOut, and when the party entry is not found; callers then leave the picture
// alone.
Ref<Gen3Battler> AnimSequencer::formerBattler(const BattleEvent& left) const {
  const int position = affectedPosition(left);
  const Ref<Creature> dez = left.kind == Kind::Switch && left.from ? partyDez(st(), sideOf(position), left.from) : nullptr;
  return dez ? makeBattler(st(), dez, position, left.from) : nullptr;
}

// Returns true when nothing is left to play. Dropping the fiber at its end is what makes busy()
// false.
bool AnimSequencer::update() {
  if (!flow_) return true;
  if (flow_->resume()) return false;
  flow_ = nullptr;
  return true;
}

// The fiber may be dropped between a substitute's stepping aside and its return, so the flags are
// cleared with it; a flag left set would keep reconcile from correcting the substitute.
void AnimSequencer::reset() {
  flow_ = nullptr;
  substituteAside_ = {};
}

// Runs as the fiber's last act: takes away the temporary looks, then makes visibility and
// substitutes agree with the state.
void AnimSequencer::reconcile() {
  if (!screen_.state() || host_.vm.headless) return;
  for (int position = 0; position < (st().isDouble ? 4 : 2); ++position) {
    BattlerPresent& who = shown(position);
    who.shown = nullptr;
    who.blinkHidden = who.pendingTransform = who.invisible = who.battlerInvisible = false;
    const Gen3Battler* battler = st().at(position);
    // Absent or fainted battlers, and all of them once the battle is over, lose their temporary
    // looks but keep their visibility.
    if (!st().isPresent(position) || Adapter::isFainted(battler) || st().over) continue;
    // A battler out of reach is hidden only if animations are shown, as showMove does. The others
    // come back into view, except one that has left and whose place has not been taken.
    if (isSemiInvulnerable(position)) {
      if (showsAnimations_) who.visible = false;
    } else if (!who.visible && !who.switchedOut) {
      who.visible = true;
      who.alpha = 1;
    }
    // A substitute that has stepped aside differs from the state on purpose, until the
    // DEZ_TO_SUBSTITUTE event brings it back.
    const bool doll = substitute(position) > 0;
    if (doll != who.substitute && !substituteAside_[size_t(position)]) host_.setSubstitute(position, doll);
  }
}

// --- a step

template <class F>
static void until(F met) {
  while (!met()) Fiber::pause();
}

// Headless there are no frames to wait for, so it returns without yielding.
void AnimSequencer::pause(int frames) {
  if (!host_.vm.headless) until([&] { return frames-- < 0; });
}

// A substitute that has stepped aside still counts.
AnimLaunch AnimSequencer::makeLaunch(int attacker, int target) const {
  AnimLaunch how = launcher_.makeLaunch(st(), attacker, target);
  for (size_t position = 0; position < 4; ++position) how.ctx.behindSubstitute[position] |= substituteAside_[position];
  return how;
}

// Starts something on the host and waits until it calls back, or until the host is idle, in case it never does.
void AnimSequencer::playAndWait(const std::function<void(Done done)>& begin) {
  // The flag is shared because the callback may outlive this call: if the host goes idle first,
  // the wait ends while the callback can still be held elsewhere.
  auto over = std::make_shared<bool>(false);
  begin([over] { *over = true; });
  until([&] { return *over || !host_.busy(); });
}

void AnimSequencer::show(const SeqStep& step) {
  const BattleEvent& event = step.event;
  // Used by the steps that concern one battler. Moves and animations ask attackerOf and targetOf
  // instead.
  const int who = affectedPosition(event);
  switch (step.kind) {
    case SeqStep::Line:
      if (say_) say_(event.text, {.wait = event.wait, .id = event.id});
      // The next step waits until the dialogue has nothing pending, which keeps a message ahead of
      // what it announces.
      return until([&] { return !screen_.dialogPending(); });
    case SeqStep::Pause:
      return pause(step.frames);
    case SeqStep::Move:
      return showMove(event);
    case SeqStep::Anim:
      if (event.anim == "general")
        showGeneral(event);
      else if (event.anim == "status")
        showStatus(event);
      else
        showSpecial(event, event.moveId);
      return;
    case SeqStep::HitEffect:
      return showHit(who, step.effectiveness);
    case SeqStep::Bar:
      return playAndWait([&](Done done) { host_.tweenHp(who, event.from, event.to, event.maxHp, std::move(done)); });
    case SeqStep::Cry: {
      constexpr int FAINTS = 5, ASIDE = 25;
      if (!host_.vm.headless && game_.audio)
        game_.audio->playCry(makeLaunch(who, who).species[size_t(who)], FAINTS, who % 2 ? ASIDE : -ASIDE);
      return;
    }
    case SeqStep::Faint:
      // The substitute and a blink's hidden phase are removed first, so that the battler itself is
      // what falls. The status icon goes after the fall.
      host_.setSubstitute(who, false);
      shown(who).blinkHidden = false;
      playAndWait([&](Done done) { host_.faintDez(who, std::move(done)); });
      shown(who).displayStatus = "";
      return;
    case SeqStep::Icon:
      shown(who).displayStatus = event.kind == Kind::StatusApply ? event.status : "";
      return;
    case SeqStep::Item:
      if (!host_.vm.headless && game_.audio) game_.audio->playSe("SE_USE_ITEM");
      return;
    case SeqStep::Leave:
      return leave(event);
    case SeqStep::Enter:
      return enter(step);
  }
}

// From 2 upwards the strong sound plays, below 1 the weak one, so 0.5 is weak and 1 is normal. At
// 0 there is no sound, but the blink still runs.
void AnimSequencer::showHit(int position, double effectiveness) {
  const char* sound = effectiveness >= 2 ? "SE_SUPER_EFFECTIVE" : effectiveness < 1 ? "SE_NOT_EFFECTIVE" : "SE_EFFECTIVE";
  if (effectiveness > 0 && !host_.vm.headless && game_.audio)
    game_.audio->playSe(sound, {.pan = position % 2 ? AnimVm::PAN_TARGET : AnimVm::PAN_ATTACKER});
  playAndWait([&](Done done) { host_.blinkDez(position, std::move(done)); });
}

void AnimSequencer::showMove(const BattleEvent& event) {
  // With animations off a short pause takes the place of the move.
  if (!showsAnimations_ && event.moveId != TRANSFORM && event.moveId != SUBSTITUTE) return pause(SHORT);
  const int user = attackerOf(event);
  const MoveRow* move = st().env->moves.find(event.moveId);
  playAndWait([&](Done done) {
    AnimLaunch how = makeLaunch(user, targetOf(event));
    how.turn = event.turn;
    how.ctx.moveDmg = event.damage;
    // The power in the event goes first; if it is 0, the move's table value is used, and 0 if the
    // move is unknown.
    how.ctx.movePower = event.power ? event.power : move ? move->power : 0;
    how.onEnd = std::move(done);
    launcher_.move(event.name.empty() ? Value(event.moveId) : Value(event.name), std::move(how));
  });
  BattlerPresent& who = shown(user);
  // The former look is given up only now, after the animation has ended.
  if (event.moveId == TRANSFORM) who.pendingTransform = false;
  if (!showsAnimations_) return;
  // The state already knows whether the move worked: without substitute HP it failed and no
  // substitute is put up. The offsets are cleared because the animation may have left the battler
  // displaced.
  if (event.moveId == SUBSTITUTE && substitute(user) > 0 && !who.substitute) {
    host_.setSubstitute(user, true);
    who.visible = true;
    who.ox = who.oy = 0;
  }
  // Such a move hides its user on turn 0 and shows it again on the later turn, when it strikes.
  if (move && move->effect == Effect::SEMI_INVULNERABLE) who.visible = event.turn != 0;
}

// Animations that belong to no move: rain that goes on, a stolen item, a raised stat.
void AnimSequencer::showGeneral(const BattleEvent& event) {
  static const Names ALWAYS{"STATS_CHANGE", "SNATCH_MOVE", "SUBSTITUTE_FADE", "SCOPE_REVEAL"},
      WEATHER{"RAIN_CONTINUES", "SUN_CONTINUES", "SANDSTORM_CONTINUES", "HAIL_CONTINUES"},
      ON_TARGET{"ITEM_STEAL", "ITEM_KNOCKOFF", "SNATCH_MOVE"};
  const std::string_view name = event.name;
  // The animation runs on the attacker, except for the three names in ON_TARGET, where it runs on
  // the target.
  const int position = among(name, ON_TARGET) ? targetOf(event) : attackerOf(event), arg = event.arg.value_or(0);
  BattlerPresent& who = shown(position);
  const bool changes = name == "WEATHERFORM_CHANGE";
  if (changes) {
    who.weatherFormDez = st().at(position) ? st().at(position)->dez : nullptr;
    // From 128 upwards the form changes without an animation: 130 sets form 2 at once. Below 128
    // the form is set after the animation, further down.
    if (arg >= 128) {
      who.weatherForm = arg % 128;
      return;
    }
  } else if (!among(name, ALWAYS)) {
    if (!showsAnimations_) return pause(SHORT);
    // A battler out of sight shows nothing of its own, while continuing weather is still seen.
    if (isSemiInvulnerable(position) && !among(name, WEATHER)) return;
  }
  const bool fades = name == "SUBSTITUTE_FADE";
  // Behind a substitute the battler's own animations are left out. A weather form, a fading
  // substitute, SNATCH_MOVE and continuing weather go on.
  if (who.substitute && !changes && !fades && name != "SNATCH_MOVE" && !among(name, WEATHER)) return;
  // If the owner is hidden, its substitute is taken away without an animation, and the owner stays
  // hidden.
  if (fades && who.substitute && !who.visible) return host_.setSubstitute(position, false);
  playAndWait([&](Done done) {
    AnimLaunch how = makeLaunch(position, position);
    // The drain needs both positions in one number, the target in the low byte: target 1 and
    // attacker 2 give 1 + 256 * 2 = 513.
    how.ctx.animArg = name == "LEECH_SEED_DRAIN" ? targetOf(event) + 256 * attackerOf(event) : arg;
    how.onEnd = std::move(done);
    launcher_.launchNamed("general", name, std::move(how));
  });
  if (changes) who.weatherForm = arg % 128;
  if (name == "SCOPE_REVEAL") who.ghostUnveiled = true;
  if (!fades) return;
  host_.setSubstitute(position, false);
  who.visible = true;
  who.alpha = 1;
}

void AnimSequencer::showStatus(const BattleEvent& event) {
  const int position = attackerOf(event);
  // A battler out of reach or behind a substitute shows no status animation; the icon is a step of
  // its own and still changes.
  if (!showsAnimations_ || isSemiInvulnerable(position) || substitute(position) > 0) return;
  playAndWait([&](Done done) {
    AnimLaunch how = makeLaunch(position, position);
    how.onEnd = std::move(done);
    launcher_.launchNamed("status", event.name, std::move(how));
  });
}

// The two swaps work as a pair through substituteAside_: lowering sets the flag, and raising does
// nothing unless it was set. Other names are simply launched.
void AnimSequencer::showSpecial(const BattleEvent& event, int move) {
  const int position = attackerOf(event);
  const bool lowers = event.name == "SUBSTITUTE_TO_DEZ", raises = event.name == "DEZ_TO_SUBSTITUTE";
  bool& lowered = substituteAside_[size_t(position)];
  if ((lowers || raises) && !showsAnimations_ && move != TRANSFORM && move != SUBSTITUTE) return;
  if (lowers) {
    if (!shown(position).substitute) return;
    lowered = true;
  }
  // The exchange clears the flag even when the substitute has broken meanwhile; the picture then
  // stays with the battler itself.
  if (raises && (!std::exchange(lowered, false) || substitute(position) <= 0)) return;
  playAndWait([&](Done done) {
    AnimLaunch how = makeLaunch(position, positionOf(event.targetId, event.target, position));
    how.onEnd = std::move(done);
    launcher_.launchNamed("special", event.name, std::move(how));
  });
  // The picture is swapped after the animation, which still needs the former one.
  if (lowers || raises) host_.setSubstitute(position, raises);
  shown(position).ox = 0;
}

// --- switches

void AnimSequencer::leave(const BattleEvent& event) {
  const int position = affectedPosition(event);
  BattlerPresent& who = shown(position);
  if (Ref<Gen3Battler> was = formerBattler(event)) who.shown = was;
  auto special = [&](std::string_view name) {
    playAndWait([&](Done done) {
      AnimLaunch how = makeLaunch(position, position);
      how.onEnd = std::move(done);
      launcher_.launchNamed("special", name, std::move(how));
    });
  };
  // A substitute is exchanged for its owner first, so that the owner is seen leaving.
  if (who.visible && who.substitute) {
    special("SUBSTITUTE_TO_DEZ");
    host_.setSubstitute(position, false);
    who.ox = 0;
  }
  if (who.visible) special(position % 2 ? "SWITCH_OUT_OPPONENT_DEZ" : "SWITCH_OUT_PLAYER_DEZ");
  who.visible = false;
  // Tells reconcile not to bring the empty place back into view.
  who.switchedOut = true;
  who.scale = who.sx = who.sy = 1;
  host_.vm.stage.healthbox[size_t(position)].visible = false;
}

void AnimSequencer::enter(const SeqStep& step) {
  const int position = affectedPosition(step.event);
  host_.resetForNewcomer(st(), position);
  // Set after the reset and before the entry starts, so that the bar opens with the HP from before
  // a trap's damage.
  if (step.hp) shown(position).displayHp = float(*step.hp);
  auto over = std::make_shared<bool>(false);
  // If the switch sequence declines to start, there is nothing to wait for.
  if (!switches_.beginEventSwitchIn(*screen_.adapter(), position,
                                    {.say = say_, .done = [over] { *over = true; }, .reason = step.event.reason}))
    return;
  until([&] {
    // The switch sequence advances only while the host is idle and the screen's pump allows it.
    // Its end may come from the callback or from update(), whichever is first.
    if (!*over && !host_.busy() && screen_.pump()) *over |= switches_.update();
    return *over;
  });
}

}  // namespace gen3
