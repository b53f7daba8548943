/*
 * Runs the party list and the two-page view of a single creature. In the list, update moves a
 * cursor that counts from 1, and A either completes a swap begun earlier or goes to choose, which
 * hands the creature to a callback or opens a small menu for battle or field. The list is the live
 * party table, so a swap takes effect at once. A running item result holds back all input until
 * its HP bar has arrived.
 */
#include "gen1/screens/party_menu.hpp"

#include "creatures/growth.hpp"
#include "creatures/stats.hpp"
#include "gen1/battle/status.hpp"
#include "gen1/creatures/sprites.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using creatures::Stats;

constexpr Operation PartyMenu::OPERATIONS[2] = {
    {"refuse", [](Args a) { self<PartyMenu>(a).refuse(argument(a, 1).text()); }},
    {"close", [](Args a) { self<PartyMenu>(a).close(); }},
};
FIELDS(PartyMenu, screenId, name, isOpaque, isMenu, isPartyMenu, battle, forceSwitch, party)

static constexpr std::string_view FIELD_MOVES[] = {"CUT", "FLY", "SURF", "STRENGTH", "FLASH", "DIG", "TELEPORT", "SOFTBOILED"};

static std::string statusWord(const Game& game, const Creature& creature) {
  return creature.hp <= 0 ? "FNT" : Status::hudLabelFor(game.dataset["statuses"], creature.status);
}

PartyMenu::PartyMenu(Game& game, const Value& options)
    : Screen(game, "PartyMenu"),
      battle(options["battle"].truthy()),
      forceSwitch(options["forceSwitch"].truthy()),
      party(options["party"].isTable() ? Ref<Table>(options["party"].table()) : Ref<Table>(&game.save->child("party"))),
      options_(options),
      keepOpen_(options["keepOpen"].truthy()),
      pickOnly_(options["pickOnly"].truthy()) {
  // The upper bound is at least 1 because std::clamp needs ordered bounds even for an empty party.
  // A remembered place 5 in a party of 3 becomes 3.
  index_ = std::clamp(game.partyMenuSavedIndex.value_or(1), 1, std::max(1, int(party->length())));
}

void PartyMenu::enter(Args) {
  if (party->length() == 0) cancel();
}

void PartyMenu::update(double) {
  ++step_;
  if (shown_) {
    // The bar moves a forty-eighth of the maximum HP each step, but at least 1: with a maximum of
    // 240 it moves 5, so 100 to 200 takes 20 steps. The clamp works both ways and cuts the last
    // step to what is left.
    double way = shown_->toHp - shownHp_, pace = std::max(1.0, double(at(shownPlace_)->stats->hp) / 48);
    shownHp_ += std::clamp(way, -pace, pace);
    if (shownHp_ != shown_->toHp) return;
    // Moved out and cleared before the callback runs, because onDone may call showItemResult again
    // and a later reset would drop the new result.
    Shown shown = std::move(*shown_);
    shown_.reset();
    if (shown.text.empty()) return shown.onDone();
    return say(shown.text, shown.onDone);
  }
  std::string_view way = direction.step(*game.input);
  int count = int(party->length());
  if (way == "up") index_ = index_ > 1 ? index_ - 1 : count;
  if (way == "down") index_ = index_ < count ? index_ + 1 : 1;
  // A battle's menu starts from the saved place too but does not change it.
  if (!battle) game.partyMenuSavedIndex = index_;
  if (pressed("b")) {
    theme->press();
    if (moving_) {
      moving_ = 0;
      return;
    }
    return cancel();
  }
  if (!pressed("a")) return;
  theme->press();
  if (moving_) {
    // Both entries are read before either is written, or one creature would be lost and the other
    // doubled. Choosing the marked place again changes nothing and plays no sound.
    Value first = party->get(moving_), second = party->get(index_);
    party->set(moving_, second);
    party->set(index_, first);
    if (moving_ != index_) theme->play("Swap");
    moving_ = 0;
    return;
  }
  choose();
}

void PartyMenu::cancel() {
  // Fetched before closing, since the menu may be gone once Screen::close returns. The menu gives
  // Screen no callback, so the caller hears of the cancel only through this one.
  Value onCancel = options_["onCancel"];
  Screen::close();
  answer(onCancel);
}

void PartyMenu::choose() {
  Ref<Creature> creature = at(index_);
  if (!creature) return;
  // The order matters: a pick comes before a forced switch, and only then do the small menus open.
  // onPick outranks onSwitch and leaves the menu open, whereas a pick through onSwitch closes it
  // first.
  if (pickOnly_ || onPick) {
    if (onPick) return onPick(creature);
    Value onSwitch = options_["onSwitch"];
    Screen::close();
    return answer(onSwitch, creature);
  }
  if (forceSwitch) {
    const Value arguments[] = {creature, Ref<PartyMenu>(this)};
    if (options_["onSwitch"].isFunction()) options_["onSwitch"].function()->call(arguments);
    return;
  }
  if (battle)
    openBattle(creature);
  else
    openField(creature);
}

void PartyMenu::openBattle(const Ref<Creature>& creature) {
  std::vector<render::MenuItem> items{
      {std::string(game.strings.lookup("SWITCH")),
       [this, creature] {
         const Value arguments[] = {creature, Ref<PartyMenu>(this)};
         if (options_["onSwitch"].isFunction()) options_["onSwitch"].function()->call(arguments);
       }},
      {std::string(game.strings.lookup("STATS")), [this, creature] { game.screens.push(game, "StatsScreen", creature); }},
      {std::string(game.strings.lookup("CANCEL")), [] {}}};
  showMenu(std::move(items), {.tx = 11, .ty = 18, .tw = 9});
}

void PartyMenu::openField(const Ref<Creature>& creature) {
  std::vector<render::MenuItem> items;
  // Slots count from 1 and the loop ends at the first without a move, so entries follow the
  // creature's own move order.
  for (int i = 1; const MoveSlot* move = creature->move(i); ++i) {
    if (std::find(std::begin(FIELD_MOVES), std::end(FIELD_MOVES), move->id) == std::end(FIELD_MOVES)) continue;
    // The id is copied because the menu entry outlives this loop. It also serves as the label when
    // the dataset has no name for the move.
    std::string id = move->id, label(game.dataset["moves"][id]["name"].text(id));
    items.push_back({label, [this, creature, id] {
                       std::string refusal = game.useFieldMove ? game.useFieldMove(id, creature) : "";
                       if (!refusal.empty()) return say(refusal);
                     }});
  }
  items.push_back({std::string(game.strings.lookup("STATS")), [this, creature] { game.screens.push(game, "StatsScreen", creature); }});
  // Only marks the place; the next A in update carries out the swap. A single creature has nowhere
  // to go, so it gets no such entry.
  if (party->length() > 1) items.push_back({std::string(game.strings.lookup("SWITCH")), [this] { moving_ = index_; }});
  items.push_back({std::string(game.strings.lookup("CANCEL")), [] {}});
  size_t longest = 0;
  for (const render::MenuItem& item : items) longest = std::max(longest, theme->font.encode(item.label).size());
  // The box grows with its longest label but keeps to the right edge of the 20 columns. A longest
  // label of 10 gives a width of 13 and column 7.
  const int width = std::clamp(int(longest) + 3, 9, 20);
  showMenu(std::move(items), {.tx = 20 - width, .ty = 18, .tw = width});
}

// The callback runs once the text was read. It goes through cancel, so a refusal that closes the
// menu also answers onCancel.
void PartyMenu::refuse(std::string_view text) {
  say(text, [this] {
    if (!keepOpen_) cancel();
  });
}

void PartyMenu::showItemResult(int place, Shown shown) {
  shownPlace_ = place;
  // paint takes the bar from this value, not from the creature, so the fill starts correctly even
  // if the creature's HP has already changed.
  shownHp_ = shown.fromHp;
  if (game.sound && !shown.sfx.empty()) game.sound->play(game.data, shown.sfx);
  shown_ = std::move(shown);
}

void PartyMenu::paint() {
  for (int i = 1; Ref<Creature> creature = at(i); ++i) {
    float y = 0.25f + 2.25f * float(i - 1);
    Stats::ensure(game.dataset["kivvet"][creature->species], *creature);
    // The two pictures of an icon alternate, slower the fewer HP the creature has left.
    int pace = creature->hp * 5 > creature->stats->hp * 3 ? 8 : creature->hp * 5 > creature->stats->hp ? 16 : 32;
    icon(creature->species, 8, y * 8, i == index_ && step_ / pace % 2);
    text(Kivvet::displayName(game.data, *creature), 3.5f, y);
    std::string status = statusWord(game, *creature);
    textRight(status.empty() ? game.strings("L%d", creature->level) : status, 19.5f, y);
    double hp = shown_ && i == shownPlace_ ? shownHp_ : creature->hp;
    hpBar(3.5f, y + 1, hp, creature->stats->hp);
    textRight(std::to_string(int(hp)) + "/" + std::to_string(creature->stats->hp), 19.5f, y + 1);
    if (i == index_ || i == moving_) cursor(0, y + 0.5f, i != index_ || covered());
  }
  std::string_view prompt = moving_ ? "Move it where?" : options_["prompt"].text(battle ? "Bring out which?" : "Choose a KIVVET.");
  box(0, 14, 20, 4);
  std::string_view words = game.strings.lookup(prompt);
  size_t line = words.find('\n');
  text(words.substr(0, line), 1, line == std::string_view::npos ? 15.5f : 15);
  if (line != std::string_view::npos) text(words.substr(line + 1), 1, 16);
}

StatsScreen::StatsScreen(Game& game, Ref<Creature> creature, Value done)
    : Screen(game, "StatsScreen", std::move(done)), creature_(std::move(creature)) {}

void StatsScreen::enter(Args) {
  if (!creature_) return close();
  if (game.sound) game.sound->playCry(game.data, creature_->species);
}

void StatsScreen::update(double) {
  if (!pressed("a") && !pressed("b")) return;
  theme->press();
  if (++page_ > 2) close();
}

void StatsScreen::paint() {
  Stats::ensure(game.dataset["kivvet"][creature_->species], *creature_);
  creature(creature_->species, 36, 60, true);
  text(Kivvet::displayName(game.data, *creature_), 9, 0.5f);
  text(game.strings("L%d", creature_->level), 9, 1.75f);
  if (page_ == 1)
    paintNumbers();
  else
    paintMoves();
}

void StatsScreen::paintNumbers() {
  const Creature& creature = *creature_;
  const std::string status = statusWord(game, creature);
  textRight(status.empty() ? game.strings.lookup("OK") : status, 19.5f, 1.75f);
  hpBar(9, 3, creature.hp, creature.stats->hp);
  textRight(std::to_string(creature.hp) + "/" + std::to_string(creature.stats->hp), 19.5f, 4);
  Value types = game.dataset["kivvet"][creature.species]["types"];
  for (int i = 1; i <= 2 && types[i].isText(); ++i)
    text(game.dataset["type_chart"]["types"][types[i].text()]["name"].text(types[i].text()), 9, 4 + 1.25f * float(i));
  box(0, 8, 20, 10);
  static constexpr std::string_view LABELS[] = {"ATTACK", "DEFENSE", "SPEED", "SPECIAL"};
  float y = 9.25f;
  auto row = [&](std::string_view label, std::string_view value) {
    ink(2);
    text(label, 1.5f, y);
    ink();
    // std::exchange hands out the old y and advances it, so the six rows run from 9.25 to 15.5.
    textRight(value, 18.5f, std::exchange(y, y + 1.25f));
  };
  // KEYS begins with HP, which the bar above already shows, hence i + 1.
  for (int i = 0; i < 4; ++i) row(game.strings.lookup(LABELS[i]), std::to_string(creature.stats->get(Stats::KEYS[i + 1]).whole()));
  row(game.strings.lookup("OT/"), creature.ot.value_or(""));
  row(game.strings.lookup("IDNo/"), std::to_string(creature.otId.value_or(0)));
}

void StatsScreen::paintMoves() {
  const Creature& creature = *creature_;
  std::string_view curve = game.dataset["kivvet"][creature.species]["growthRate"].text();
  // What is still missing to the next level: 1000 needed and 900 earned leave 100.
  int next = creatures::Growth::expForLevel(curve, creature.level + 1, game.dataset["growth_rates"]) - creature.exp;
  ink(2);
  text(game.strings.lookup("EXP POINTS"), 9, 3.25f);
  text(game.strings.lookup("LEVEL UP"), 9, 5.5f);
  ink();
  textRight(std::to_string(creature.exp), 19.5f, 4.25f);
  textRight(creature.level < 100 ? std::to_string(std::max(0, next)) : "-", 19.5f, 6.5f);
  box(0, 8, 20, 10);
  ink(0);
  // Blanks two tiles of the box's top edge, from column 16 of row 8, so that PP can stand there.
  theme->graphics->rectangle(true, {128, 64, 16, 8});
  ink();
  text(game.strings.lookup("PP"), 16, 8);
  for (int i = 1; i <= 4; ++i) {
    const MoveSlot* move = creature.move(i);
    float y = 7.5f + 2 * float(i);
    text(move ? game.dataset["moves"][move->id]["name"].text(move->id) : "-", 1, y);
    if (move) textRight(std::to_string(move->pp) + "/" + std::to_string(Kivvet::maxPP(game.data, *move)), 19, y);
  }
}

}  // namespace gen1
