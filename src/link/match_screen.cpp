/*
 * Plays a battle back to a player or a watcher. Each update moves new events from battle_ into the
 * queue events_, and showEvents works through them in order, moving shown_ along and saying the
 * messages. The match may be several events ahead of the picture, so painting takes HP, status and
 * the creature's index from shown_. Only with an empty queue does update show the result, offer
 * the choices or let B leave. finish empties done_, after which update shows and asks nothing
 * more.
 */
#include "link/match_screen.hpp"

#include "gen2/screens/page.hpp"
#include "render/renderer.hpp"

namespace links {

// Below the pictures and HP bars, which stay visible.
static const render::MenuOptions BELOW{.ty = 12, .tw = 20, .th = 6, .rowStep = 1};

MatchScreen::MatchScreen(core::Game& game, std::shared_ptr<Link> link, const XGen::Home& home, Done done)
    : Screen(game, "MatchScreen"), battle_(std::move(link), home), texts_(game, home.generation), done_(std::move(done)) {}

void MatchScreen::update(double) {
  for (MatchEvent& event : battle_.update(game.services.clock.now())) events_.push_back(std::move(event));
  constexpr size_t TURN = 24;  // events of a long turn
  // Called just for a watcher, with true once more than a long turn is waiting: 24 events give
  // false, 25 give true.
  if (battle_.watches()) keepPace(game, events_.size() > TURN);
  // showEvents comes last because it uses up the queue, which must wait while the screen is
  // covered or after finish.
  if (covered() || !done_ || showEvents()) return;
  if (!battle_.result().empty()) return finish();
  if (!battle_.choices().empty()) return choose();
  if (!pressed("b")) return;
  if (battle_.watches()) {
    left_ = true;
    return battle_.leave();
  }
  ask(game.strings("Leave, and lose?"), [this](bool yes) {
    if (yes) {
      // Set before the battle ends, so that finish leaves out the reason for somebody who left by
      // choice.
      left_ = true;
      battle_.leave();
    }
  });
}

// --- showing events

bool MatchScreen::showEvents() {
  while (!events_.empty()) {
    MatchEvent& event = events_.front();
    Shown& side = shown_[size_t(event.seat)];
    // Each call moves the bar one step and keeps the event in the queue until the bar has arrived.
    // With max 300 the step is 10, so 95 to 60 goes 85, 75, 65, 60; min and max stop it exactly
    // there. With max 20 the division gives 0, and the step becomes 1.
    if (event.kind == MatchEvent::Hp && side.hp != event.to) {  // a bar empties in half a second
      const int step = std::max(1, event.max / 30);
      side.hp = side.hp < event.to ? std::min(event.to, side.hp + step) : std::max(event.to, side.hp - step);
      return true;
    }
    // Moved out first, since pop_front destroys what the reference points to.
    const MatchEvent now = std::move(event);
    events_.pop_front();
    if (now.kind == MatchEvent::Status) side.status = now.name == "NONE" ? "" : now.name;
    if (now.kind == MatchEvent::Faint) side.hp = 0;
    if (now.kind == MatchEvent::Sendout) {
      const gen3::Creature& dez = battle_.match()->dez(now.seat, now.index);
      // hpLeft() is the match's present value. If a creature entered with 100 HP and has been hit
      // down to 60, this gives 60, and the next Hp event of its seat puts the bar back to 100. A
      // later Sendout of that seat ends the search, as HP events behind it belong to that entry.
      side = {now.index, dez.hpLeft(), dez.status};
      // A creature that has just entered may have been hurt since: its bar starts with the HP before its next event.
      for (const MatchEvent& next : events_) {
        if (next.seat != now.seat || (next.kind != MatchEvent::Hp && next.kind != MatchEvent::Sendout)) continue;
        if (next.kind == MatchEvent::Hp) side.hp = next.from;
        break;
      }
    }
    const std::string line = texts_.line(now, *battle_.match(), battle_.seat());
    if (line.empty()) continue;
    say(line, {}, {.automatic = render::TextBoxOptions::Auto{.delay = 40}});
    return true;
  }
  return false;
}

static std::string_view reasonOf(std::string_view why) {
  static constexpr std::pair<std::string_view, std::string_view> REASONS[] = {
      {"desync", "The two machines saw different battles."}, {"bad_party", "Nobody of a team could take part."},
      {"timeout", "Somebody has waited too long."},          {"illegal", "The other game did what nobody can."},
      {"bad_table", "The two games don't fit together."},    {"error", "The battle could not go on."}};
  if (why.empty()) return {};
  // An unlisted word, such as "quit", gives the general sentence; an empty one gives no reason at
  // all.
  const auto known = std::ranges::find(REASONS, why, &std::pair<std::string_view, std::string_view>::first);
  return known == std::end(REASONS) ? "The other player is gone." : known->second;
}

void MatchScreen::finish() {
  const std::string& result = battle_.result();
  std::string words = game.strings(battle_.watches()  ? "It is over."
                                   : result == "win"  ? "You have won!"
                                   : result == "lose" ? "You have lost."
                                                      : "Nobody has won.");
  if (const std::string_view reason = reasonOf(battle_.why()); !reason.empty() && !left_) words += "\f" + game.strings(reason);
  // Taking done_ away makes update return early, so this runs once. The callback has its own copy
  // of result and holds a reference to the screen, which must outlive leave while the callback
  // still runs. done comes last, when the screen has left the stack.
  say(words, [this, done = std::exchange(done_, nullptr), result] {
    const Ref<core::ScreenState> kept(this);
    core::leave(*game.stack, this);
    done(result);
  });
}

// --- the player's choices

void MatchScreen::choose() {
  const std::vector<MatchAction> choices = battle_.choices();
  if (battle_.match()->phase() == Match::Phase::Replace) return chooseDez(true);
  // A locked action leaves nothing to pick, so it is sent without a menu.
  if (choices.front().locked) return battle_.choose(choices.front());
  std::vector<render::MenuItem> items{{game.strings("FIGHT"), [this] { chooseMove(); }}};
  if (std::ranges::count(choices, MatchAction::Switch, &MatchAction::kind))
    items.push_back({game.strings("CHANGE"), [this] { chooseDez(false); }});
  items.push_back({game.strings("GIVE UP"), [this] {
                     ask(game.strings("Really give up?"), [this](bool yes) {
                       if (yes) battle_.choose({MatchAction::Forfeit});
                     });
                   }});
  showMenu(std::move(items), {.tx = 10, .ty = 12, .tw = 10, .th = 6, .rowStep = 1});
}

void MatchScreen::chooseMove() {
  const gen3::Gen3Battler& who = battle_.match()->standing(battle_.seat());
  std::vector<render::MenuItem> items;
  for (const MatchAction& action : battle_.choices()) {
    if (action.kind != MatchAction::Move) continue;
    // Slot 0 is Struggle, which has no PP to show; other slots are the creature's own moves.
    std::string name = texts_.move(action.slot ? who.move(action.slot) : gen3::BattleAction::STRUGGLE);
    if (action.slot) name += " " + std::to_string(who.pp()->get(action.slot).whole());
    items.push_back({name, [this, action] { battle_.choose(action); }});
  }
  showMenu(std::move(items), BELOW);
}

void MatchScreen::chooseDez(bool forced) {
  std::vector<render::MenuItem> items;
  for (const MatchAction& action : battle_.choices()) {
    if (action.kind != MatchAction::Switch) continue;
    const gen3::Creature& dez = battle_.match()->dez(battle_.seat(), action.slot);
    const std::string health = " " + std::to_string(dez.hpLeft()) + "/" + std::to_string(dez.maxHp);
    items.push_back({plainName(dez.nickname.value_or(""), 9) + health, [this, action] { battle_.choose(action); }});
  }
  showMenu(std::move(items), {.ty = 4, .tw = 20, .keepOnCancel = forced});
}

// --- drawing

// In the colours of the game that it is shown in. One of a later generation has no picture.
void MatchScreen::paintCreature(int species, bool own) {
  for (const auto& [id, row] : *game.data->get("kivvet").table()) {
    if (!(row["dex"] == species)) continue;
    render::PaletteFX* palettes = game.renderer ? &game.renderer->palettes : nullptr;
    std::optional<render::Palette> coat;
    if (palettes) coat = row["colors"].isTable() ? gen2::colorsOf(row, false) : palettes->dezPal(*game.data, id.text());
    // Only if useShades accepts the coat are the shader reset and the picture's area marked below.
    const bool shaded = coat && palettes->useShades(*coat);
    const host::Rect place = standing(row["spriteFront"].text(), own ? 36 : 124, own ? 96 : 56, 1, own);
    if (!shaded) return;
    theme->graphics->setShader(nullptr);
    return palettes->markTrueColor(place);
  }
}

void MatchScreen::paintSide(int seat, bool own) {
  const Shown& side = shown_[size_t(seat)];
  // Index 0: the messages have not sent anybody out for this seat yet.
  if (!side.index) return;
  const gen3::Creature& dez = battle_.match()->dez(seat, side.index);
  // At 0 HP the picture goes, while name and bar stay until the next Sendout.
  if (side.hp > 0) paintCreature(dez.species, own);
  const int tx = own ? 10 : 1, ty = own ? 7 : 1;
  text(plainName(dez.nickname.value_or(""), 10), float(tx), float(ty));
  text("L" + std::to_string(dez.level) + " " + side.status, float(tx), float(ty + 1));
  theme->hud.drawHPBar(tx, ty + 2, {.hp = double(side.hp), .maxHP = double(dez.maxHp)});
  if (own) textRight(std::to_string(side.hp) + "/" + std::to_string(dez.maxHp), float(tx + 8), float(ty + 3));
}

void MatchScreen::paint() {
  if (battle_.match()) {
    paintSide(1 - battle_.seat(), false);
    paintSide(battle_.seat(), true);
  }
  box(0, 12, 20, 6);
  if (!covered()) text(game.strings("Waiting…"), 1, 14);
}

}  // namespace links
