/*
 * Turns the player's options and the answers of mods into what a battle shows and what it asks of
 * the frame around it. The layout is worked out from the options each time it is needed, and
 * framing, palettes and the resumed battle's opacity all start from it. Questions to mods go
 * through hooks, each with an answer that holds when no mod takes part. Nothing is cached here, so
 * a changed option takes effect on the next call.
 */
#include "gen1/battle/battle_look.hpp"

#include "gen1/battle/battle_rules.hpp"
#include "gen1/battle/wide_battle.hpp"
#include "render/renderer.hpp"

namespace gen1 {

using events::Hook;

BattleLayout::BattleLayout(const Table& options) : wide(options.get("battleLayout") == "wide"), fill(options.get("battleFit") == "fill") {
  const bool extended = wide && options.get("battleHud") == "extended";
  // bgMode is set to the literal and not to the option's text, because a string_view into the
  // option could outlive it. Other values leave it white, as does the extended HUD combined with
  // fill.
  for (std::string_view mode : {"black", "world"})
    if (options.get("battleBg") == mode && !(extended && fill)) bgMode = mode;
  // A missing battleFit counts as fixed. With any value other than fill or fixed the status boxes
  // stay inside the layout.
  extendedHUD = extended && (fill || options.get("battleFit").text("fixed") == "fixed");
}

// --- what the frame's owner asks

Framing BattleState::framing() const {
  const BattleLayout layout(*game.options);
  // A size of 0 is given for the classic layout, and the fixed wide size otherwise.
  return {.bgMode = layout.bgMode,
          .extendedWorldHUD = layout.extendedWorldHUD(),
          .extendedHUD = layout.extendedHUD,
          .wantsFillScale = layout.fill,
          .isWideBattleLayout = layout.wide,
          .uiWidth = layout.wide ? WideBattle::WIDTH : 0,
          .uiHeight = layout.wide ? WideBattle::HEIGHT : 0,
          .holdsUIAnchors = true};
}

// The classic layout has coloured itself already. The wide one declares one zone over its whole width: as drawn, or all grey.
std::optional<std::span<const render::Zone>> BattleState::sgbPalettes() {
  // These are static because the returned span points at one of the zones.
  static constexpr host::Rect WIDE{0, 0, WideBattle::WIDTH, WideBattle::HEIGHT};
  static constexpr render::Zone GREYS{render::PaletteFX::GRAYS, WIDE}, AS_DRAWN{std::nullopt, WIDE};
  // An empty span, not an empty optional: the battle does answer, with no zones.
  if (!BattleLayout(*game.options).wide) return std::span<const render::Zone>();
  return std::span(game.renderer && game.renderer->palettes.mono() ? &GREYS : &AS_DRAWN, 1);
}

void BattleState::resumeCheckpoint() {
  // With the world as background the battle must not be opaque, or the states below it would not
  // show.
  isOpaque = BattleLayout(*game.options).bgMode != "world";
  if (!isWild(*this))
    fx->trainerPic = trainerPicPath(data, trainer, oppClass.value_or(""), partyIndex.value_or(1));  // shown again when beaten
  // An existing view is kept, and without a renderer none is made.
  if (game.renderer && !view) view = std::make_unique<BattleView>(*this);
  provideItemActions(*this);
  playBattleTheme(*this);
}

// --- hooks

static Value ask(BattleState& b, Hook hook, bool otherwise) {
  // Gives the default without building a call when no mod listens. The same default is the hook's
  // base answer.
  if (!b.game.runtime.wantsHook(hook)) return otherwise;
  const Value arguments[] = {Ref<BattleState>(&b)};
  return b.game.runtime.call(
      hook, [=](Args) { return Results(otherwise); }, arguments)[0];
}

// Only a plain false hides the boxes; an answer of another type leaves them visible.
bool statusHUDVisible(BattleState& b) { return !ask(b, Hook::BattleStatusHudVisible, true).is(false); }

bool caughtMarkerVisible(BattleState& b) {
  if (!b.enemy || !b.game.runtime.wantsHook(Hook::BattleCaughtMarkerVisible)) return false;
  const std::string kind = battleKind(b);
  if ((kind != "wild" && kind != "safari") || !b.game.save->get("kivdex")["owned"][b.enemy->dez->species].truthy()) return false;
  // The reverse of statusHUDVisible: only a plain true shows the marker.
  return ask(b, Hook::BattleCaughtMarkerVisible, false).is(true);
}

std::optional<double> catchChance(BattleState& b, std::string_view ball, std::optional<int> rate) {
  if (b.game.runtime.wantsHook(Hook::CatchRate)) return {};  // a mod decides, so the chance is not known
  return Catching::chance(b, ball, rate);
}

bool bottomVisible(events::Runtime& runtime, const core::StateStack& stack, const core::ScreenState& state, bool queryState) {
  if (!runtime.wantsHook(Hook::BattleBottomUiVisible)) return true;
  const core::ScreenState* battle = nullptr;
  bool reached = false;
  // Walks from the top of the stack down and takes the first battle at or below `state`. If
  // `state` isn't on the stack, no battle is found.
  for (size_t i = stack.states.size(); i-- > 0 && !battle;) {
    reached |= stack.states[i] == &state;
    if (reached && stack.states[i]->isBattle) battle = stack.states[i].get();
  }
  auto shows = [&](const core::ScreenState* asked) {
    const Value arguments[] = {Ref<core::ScreenState>(const_cast<core::ScreenState*>(asked))};
    return !runtime
                .call(
                    Hook::BattleBottomUiVisible, [](Args) { return Results(true); }, arguments)[0]
                .is(false);
  };
  // The battle is asked first, and its refusal settles the matter without asking about `state`.
  if (battle && battle != &state && !shows(battle)) return false;
  // When `state` is the battle itself it is asked here, even with queryState false, and only once.
  // For a box above the battle, queryState false gives true at this point.
  return !(queryState || battle == &state) || shows(&state);
}

}  // namespace gen1
