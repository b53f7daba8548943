/*
 * Draws one battler's box in layers: the frame, then the HP as a bar or as numbers, then name,
 * level and status, and last what only single battles show. Values come from `BattlerPresent`
 * where it has them, otherwise from the creature, so a box can lag behind the battle while an
 * animation runs. `draw` builds a `Pen` with the corner, side and colours, and the helpers place
 * their text relative to it. The answer about the caught marker is kept for each position until
 * `reset`.
 */
#include "gen3/battle_view/healthbox.hpp"

#include <charconv>

#include "gen3/battle/mod_battle.hpp"
#include "gen3/battle/positions.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/experience.hpp"
#include "gen3/creatures/kivvet.hpp"
#include "render/level_display.hpp"

namespace gen3 {

using Colors = Window::Colors;
static constexpr host::Color TEXT{66 / 255.f, 66 / 255.f, 66 / 255.f, 1}, SHADOW{222 / 255.f, 214 / 255.f, 181 / 255.f, 1};
static constexpr Colors MALE{{0, 98 / 255.f, 148 / 255.f, 1}, {65 / 255.f, 205 / 255.f, 1, 1}},
    FEMALE{{156 / 255.f, 65 / 255.f, 57 / 255.f, 1}, {1, 156 / 255.f, 148 / 255.f, 1}};

// --- what a box says

auto Healthboxes::cornerOf(int position) const -> Corner {
  // Indexed by position in doubles, where even ones are the player's. In singles only the side
  // counts, so position 3 would give the same corner as 1.
  static constexpr Corner SINGLE[] = {{126, 72}, {12, 14}}, DOUBLE[] = {{127, 59}, {12, 3}, {139, 84}, {0, 28}};
  return vm_.places.isDouble ? DOUBLE[position] : SINGLE[position % 2];
}

// A status set for display hides the battler's own, so the icon changes when the animation says
// so. PSN and TOX share icon 1, and a status that is not listed gives 0.
int Healthboxes::shownAilment(const BattlerPresent& present, const Gen3Battler& who) {
  static constexpr std::pair<std::string_view, int> ICONS[] = {{"PSN", 1}, {"TOX", 1}, {"PAR", 2}, {"SLP", 3}, {"FRZ", 4}, {"BRN", 5}};
  const std::string_view status = present.displayStatus ? std::string_view(*present.displayStatus) : who.status;
  for (const auto& [name, icon] : ICONS)
    if (status == name) return icon;
  return 0;
}

// Two species have the sign in their names: it is added only when they have a nickname.
std::string_view Healthboxes::genderSign(const Gen3BattleState& st, const Gen3Battler& who) {
  constexpr int SIGNED[] = {29, 32};
  if (!who.dez || who.dez->gender == "U") return {};
  const Creature& dez = *who.dez;
  // A nickname that is missing, empty or equal to the species' name counts as none.
  const bool own = !dez.nickname || dez.nickname->empty() || *dez.nickname == dez.name;
  if (own && std::ranges::find(SIGNED, dez.species) != std::end(SIGNED)) return {};
  std::string_view gender = dez.gender ? std::string_view(*dez.gender) : std::string_view();
  // When the creature has no usable gender stored, it is worked out from its species and
  // personality.
  if (gender != "M" && gender != "F") gender = st.env->creatures.gender(dez.species, dez.personality);
  return gender == "M" ? "♂" : gender == "F" ? "♀" : "";
}

// Only the foe's side, at odd positions, can be a ghost, and only until it is unveiled.
static bool isGhost(const Gen3BattleState& st, const BattlerPresent& present, int position) {
  return position % 2 && st.ghostBattle && !present.ghostUnveiled;
}

bool Healthboxes::showsCaughtMarker(const Gen3BattleState& st, int position, const Gen3Battler& who, int ailment) {
  if (position % 2 == 0 || !st.wild || st.firstBattle || st.oldManTutorial || st.kivdude || !who.species) return false;
  if (isGhost(st, vm_.present[size_t(position)], position)) return false;
  // One answer is kept per position and holds while battler, creature, species, ailment and name
  // are all the same. This runs at each draw of a healthy foe's box, so the dex and the hook are
  // not asked each time. A change in the dex alone is not noticed until one of these differs.
  CaughtAnswer& known = caughtAnswers_[size_t(position)];
  const std::string name = displayName(st, &who);
  if (known.who == &who && known.dez == who.dez && known.species == who.species && known.ailment == ailment && known.name == name)
    return known.caught;
  const Gen3Session* session = st.session ? st.session.get() : ui_.game.session.get();
  bool caught = session && ui_.game.dex && ui_.game.dex->isCaught(session->dex.get(), who.species);
  // The hook is asked only for a species already caught, so it can hide the marker but not add
  // one. The default handler leaves it visible.
  if (caught && ui_.game.runtime.wantsHook(events::Hook::BattleCaughtMarkerVisible)) {
    const Value arguments[] = {Ref<Gen3BattleState>(const_cast<Gen3BattleState*>(&st))};
    auto shown = [](Args) { return Results(true); };
    caught = ui_.game.runtime.call(events::Hook::BattleCaughtMarkerVisible, shown, arguments)[0].is(true);
  }
  known = {const_cast<Gen3Battler*>(&who), who.dez, who.species, ailment, name, caught};
  return caught;
}

// --- words and numbers

namespace {

struct Digits {  // of a number from 0 to 999, and what follows it
  std::array<char, 8> letters{};
  size_t size;
  Digits(double value, std::string_view behind = {}) {
    // Rounds down and clamps: 12.7 gives 12, 1500 gives 999, and a value that is not finite gives
    // 0. Up to three digits leave room for five bytes of `behind` in `letters`, which is not
    // checked.
    const int whole = std::isfinite(value) ? int(std::clamp(std::floor(value), 0., 999.)) : 0;
    size = size_t(std::to_chars(letters.data(), letters.data() + 3, whole).ptr - letters.data());
    for (char c : behind) letters[size++] = c;
  }
  operator std::string_view() const { return {letters.data(), size}; }
};

}  // namespace

// The cartridge's own colours, where it has them.
const Colors& Healthboxes::colors() {
  auto own = [&](int place, host::Color otherwise) {
    const std::optional<uint16_t> paletteColor = chrome_.paletteColor("healthboxPal", place);
    const Rgb rgb = fractions(paletteColor.value_or(0));
    return paletteColor ? host::Color{rgb.r, rgb.g, rgb.b, 1} : otherwise;
  };
  // Stored in a member because `Pen` keeps a pointer to the result while the box is drawn.
  return colors_ = {own(1, TEXT), own(3, SHADOW)};
}

void Healthboxes::drawText(const Pen& pen, std::string_view text, float x, float y) {
  // Only text above 12 px moves: a name at 3 is drawn at 5, while the HP at 13 stay.
  ui_.font.draw(text, pen.x + x, pen.y + y + (pen.lower && y < 12 ? 2 : 0), {.small = true, .colors = pen.colors});
}
void Healthboxes::end(const Pen& pen, std::string_view text, float x, float y) {
  drawText(pen, text, x - float(ui_.font.measure(text, true)), y);
}

// A name that is too long begins up to 5 px further left.
void Healthboxes::names(const Pen& pen, const Gen3BattleState& st, int position, const Gen3Battler& who) {
  constexpr float ROOM = 56;
  const bool ghost = isGhost(st, vm_.present[size_t(position)], position);
  const std::string name = ghost && ui_.game.texts.has("gText_Ghost") ? ui_.game.texts.plain("gText_Ghost") : displayName(st, &who);
  const std::string_view sign = ghost ? "" : genderSign(st, who);
  const float width = float(ui_.font.measure(name, true));
  // In a player's box a name 59 px wide begins at 13 instead of 16, and one of 70 px at 11, the
  // furthest it goes. From 56 px on, the sign is left out.
  const float x = (pen.player ? 16 : 8) - std::clamp(width - ROOM, 0.f, 5.f), y = 3;
  drawText(pen, name, x, y);
  if (sign.empty() || width >= ROOM) return;
  Pen colored = pen;
  colored.colors = sign == "♂" ? &MALE : &FEMALE;
  drawText(colored, sign, x + width, y);
}

void Healthboxes::level(const Pen& pen, const Gen3Battler& who, int level) {
  if (!render::LevelDisplay::visible(Value(who.dez), pen.player ? "battle.player" : "battle.enemy", ui_.game)) return;
  const Digits digits(level);
  // Each missing digit moves the text 5 px to the right: in a player's box level 100 begins at 72
  // and level 5 at 82. `Digits` has one to three letters here, so the unsigned subtraction cannot
  // wrap.
  const float x = (pen.player ? 72 : 64) + 5 * float(3 - digits.size);
  drawText(pen, "Lv", x, 3);
  drawText(pen, digits, x + float(ui_.font.measure("Lv", true)), 3);
}

void Healthboxes::drawHp(const Pen& pen, double hp, int maximum, float x, float y) {
  // The HP with their slash end at `x`, and the maximum ends 16 px further, so both stay aligned
  // as digits come and go.
  end(pen, Digits(hp, "/"), x, y);
  end(pen, Digits(maximum), x + 16, y);
}

// In place of a bar, each digit on a tile of it.
void Healthboxes::drawHpOnBar(const Pen& pen, double hp, int maximum, float x) {
  constexpr float TILE = 8, Y = 13;
  auto lay = [&](std::string_view digits, float end) {
    // Laid from the last letter back, one tile each. For 45/120 the slash is at `x` + 32, the 5 at
    // 24 and the 4 at 16, while the maximum fills 40 to 63.
    for (size_t i = digits.size(); i-- > 0;) drawText(pen, digits.substr(i, 1), end -= TILE, Y);
  };
  lay(Digits(hp, "/"), x + 5 * TILE);
  lay(Digits(maximum), x + 8 * TILE);
}

bool Healthboxes::drawStatus(const Pen& pen, const Gen3BattleState& st, const Gen3Battler& who, int ailment, bool tall) {
  const float x = pen.player ? 10 : 2, y = tall ? 24 : 16, pace = tall ? 8 : 6;  // in the low boxes the HP bar begins right behind it
  if (ailment) {
    // Ailments count from 1, the pictures from 0.
    ui_.pictures.draw("common", "status", pen.x + x, pen.y + y, ailment - 1);
    return true;
  }
  // A status from a mod shows only when there is no ordinary one. It is written as text, at most
  // four letters, cut by letter and not by byte.
  if (!who.modStatus) return false;
  const std::string label = mod_battle::label(st, who);
  std::string_view left = label;
  for (int i = 0; i < 4 && !left.empty(); ++i) {
    const size_t size = ui_.font.letterSize(left);
    drawText(pen, left.substr(0, size), x + pace * float(i), y - 3);
    left.remove_prefix(size);
  }
  return true;
}

void Healthboxes::safari(const Pen& pen, const Gen3BattleState& st) {
  const bool older = chrome_.layout() == BattleChrome::Layout::Dunlow;  // the older pair has other texts
  auto phrase = [&](const char* key) { return ui_.game.texts.has(key) ? ui_.game.texts.plain(key) : std::string(); };
  drawText(pen, phrase(older ? "BattleText_SafariBalls" : "gText_SafariBalls"), 16, 3);
  // Without a safari state the count shows as 0.
  const Digits balls(st.safariState ? st.safariState->get("balls").number() : 0);
  end(pen, phrase(older ? "BattleText_SafariBallsLeft" : "gText_HighlightRed_Left").append(balls), 96, 21);
}

// --- a box

void Healthboxes::draw(const Gen3BattleState& st, int position, const BattlerHighlight& chosen) {
  const BattleStage::Healthbox& stage = vm_.stage.healthbox[size_t(position)];
  const BattlerPresent& present = vm_.present[size_t(position)];
  // The battler set for display comes before the one that stands at this position in the battle.
  const Gen3Battler* who = present.shown ? present.shown.get() : st.at(position);
  if (!ui_.graphics || !who || !stage.visible) return;
  using Box = BattleChrome::Box;
  const bool player = position % 2 == 0, alone = !vm_.places.isDouble, safariBox = player && alone && st.safari;
  const Corner corner = cornerOf(position);
  const Pen pen{corner.x + stage.ox, corner.y + float(chosen.box), player, chrome_.layout() == BattleChrome::Layout::Dunlow, &colors()};

  // At a new level the paper or the frame of the box glows: the colours to replace.
  static constexpr std::array<Rgb, 2> PAPER{{{1, 1, 222 / 255.f}, {222 / 255.f, 213 / 255.f, 180 / 255.f}}},
      FRAME{{{82 / 255.f, 106 / 255.f, 98 / 255.f}, {32 / 255.f, 57 / 255.f, 0}}};
  // The colours are replaced only while the box itself is drawn; `clear` comes right after, before
  // any text or bar.
  const bool glows = player && stage.levelUpBlend && effects_.glow(*stage.levelUpBlend, stage.paperGlows ? PAPER : FRAME);
  chrome_.box(safariBox ? Box::Safari
              : alone   ? (player ? Box::Player : Box::Enemy)
                        : (player ? Box::DoublesPlayer : Box::DoublesEnemy),
              pen.x, pen.y);
  if (glows) effects_.clear();
  if (safariBox) return safari(pen, st);

  const Creature* dez = who->dez.get();
  // With neither a displayed value nor a creature, the box shows 0 of 1.
  const double hp = present.displayHp.value_or(float(dez ? dez->hpLeft() : 0));
  const int maximum = present.displayMaxHp.value_or(dez ? dez->maxHp : 1), ailment = shownAilment(present, *who);
  const float barX = player ? 32 : 24;
  // Numbers in place of the bar are for the player's boxes in doubles. In singles the player's box
  // has both at once.
  if (chosen.numbers && player && !alone) {
    if (pen.lower)
      drawHp(pen, hp, maximum, barX + 48, 13);
    else
      drawHpOnBar(pen, hp, maximum, barX);
  } else {
    chrome_.hpBar(pen.x + barX, pen.y + 16, hp, maximum);
  }
  names(pen, st, position, *who);
  level(pen, *who, present.displayLevel.value_or(dez ? dez->level : 1));
  const bool ill = drawStatus(pen, st, *who, ailment, player && alone);
  if (!alone) return;
  if (player) {
    if (dez) drawHp(pen, hp, maximum, 80, 21);
    const double progress = present.displayExp ? double(*present.displayExp) : dez ? Experience::progress(st.env->creatures, *dez) : 0;
    // The ball is drawn where the status would be, so an ailing foe has no marker.
    chrome_.expBar(pen.x + 32, pen.y + 32, progress);
  } else if (!ill && showsCaughtMarker(st, position, *who, ailment)) {
    chrome_.ball(SmallBall::Caught, pen.x + 8, pen.y + 16);
  }
}

}  // namespace gen3
