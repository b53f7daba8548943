#include "gen1/screens/party_menu.hpp"

#include "creatures/growth.hpp"
#include "creatures/stats.hpp"
#include "gen1/creatures/sprites.hpp"
#include "sound/sound.hpp"

namespace gen1 {

using creatures::Stats;

constexpr Operation PartyMenu::OPERATIONS[2] = {
    {"refuse", [](Args a) { return self<PartyMenu>(a).refuse(argument(a, 1).text()), Results(); }},
    {"close", [](Args a) { return self<PartyMenu>(a).close(), Results(); }},
};
FIELDS(PartyMenu, screenId, name, isOpaque, isMenu, isPartyMenu, battle, forceSwitch, party)

static constexpr std::string_view FIELD_MOVES[] = {"CUT", "FLY", "SURF", "STRENGTH", "FLASH", "DIG", "TELEPORT", "SOFTBOILED"};

static std::string statusWord(const Creature& creature) { return creature.hp <= 0 ? "FNT" : creature.status.value_or(""); }

PartyMenu::PartyMenu(Game& game, const Value& options)
    : Screen(game, "PartyMenu"),
      battle(options["battle"].truthy()),
      forceSwitch(options["forceSwitch"].truthy()),
      party(options["party"].isTable() ? Ref<Table>(options["party"].table()) : Ref<Table>(&game.save->child("party"))),
      options_(options),
      keepOpen_(options["keepOpen"].truthy()),
      pickOnly_(options["pickOnly"].truthy()) {
  index_ = std::clamp(game.partyMenuSavedIndex.value_or(1), 1, std::max(1, int(party->length())));
}

void PartyMenu::enter(Args) {
  if (party->length() == 0) cancel();
}

void PartyMenu::update(double) {
  ++step_;
  if (shown_) {
    double way = shown_->toHp - shownHp_, pace = std::max(1.0, double(at(shownPlace_)->stats->hp) / 48);
    shownHp_ += std::clamp(way, -pace, pace);
    if (shownHp_ != shown_->toHp) return;
    Shown shown = std::move(*shown_);
    shown_.reset();
    if (shown.text.empty()) return shown.onDone();
    return say(shown.text, shown.onDone);
  }
  std::string_view way = direction.step(*game.input);
  int count = int(party->length());
  if (way == "up") index_ = index_ > 1 ? index_ - 1 : count;
  if (way == "down") index_ = index_ < count ? index_ + 1 : 1;
  if (!battle) game.partyMenuSavedIndex = index_;
  if (pressed("b")) {
    theme->press();
    if (moving_) return void(moving_ = 0);
    return cancel();
  }
  if (!pressed("a")) return;
  theme->press();
  if (moving_) {
    Value first = party->get(moving_), second = party->get(index_);
    party->set(moving_, second);
    party->set(index_, first);
    moving_ = 0;
    return;
  }
  choose();
}

void PartyMenu::cancel() {
  Value onCancel = options_["onCancel"];
  Screen::close();
  answer(onCancel);
}

void PartyMenu::choose() {
  Ref<Creature> creature = at(index_);
  if (!creature) return;
  if (pickOnly_ || onPick) {
    if (onPick) return onPick(creature);
    Value onSwitch = options_["onSwitch"];
    Screen::close();
    return answer(onSwitch, creature);
  }
  if (forceSwitch) {
    if (creature->hp <= 0) return say(game.strings("%s has no\nstrength left!", Kivvet::displayName(game.data, *creature)));
    const Value arguments[] = {creature, Ref<PartyMenu>(this)};
    if (options_["onSwitch"].isFunction()) options_["onSwitch"].function()->call(arguments);
    return;
  }
  battle ? openBattle(creature) : openField(creature);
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
  game.stack->push(make<render::Menu>(game, std::move(items), render::MenuOptions{.tx = 11, .ty = 11, .tw = 9}));
}

void PartyMenu::openField(const Ref<Creature>& creature) {
  std::vector<render::MenuItem> items;
  for (int i = 1; const MoveSlot* move = creature->move(i); ++i) {
    if (std::find(std::begin(FIELD_MOVES), std::end(FIELD_MOVES), move->id) == std::end(FIELD_MOVES)) continue;
    std::string id = move->id, label(game.dataset["moves"][id]["name"].text(id));
    items.push_back({label, [this, creature, id] {
                       std::string refusal = game.useFieldMove ? game.useFieldMove(id, creature) : "";
                       if (!refusal.empty()) return say(refusal);
                     }});
  }
  items.push_back({std::string(game.strings.lookup("STATS")), [this, creature] { game.screens.push(game, "StatsScreen", creature); }});
  if (party->length() > 1) items.push_back({std::string(game.strings.lookup("SWITCH")), [this] { moving_ = index_; }});
  items.push_back({std::string(game.strings.lookup("CANCEL")), [] {}});
  int height = int(items.size()) * 2 + 1;
  game.stack->push(make<render::Menu>(game, std::move(items), render::MenuOptions{.tx = 10, .ty = 18 - height, .tw = 10}));
}

void PartyMenu::refuse(std::string_view text) {
  say(text, [this] {
    if (!keepOpen_) cancel();
  });
}

void PartyMenu::showItemResult(int place, Shown shown) {
  shownPlace_ = place;
  shownHp_ = shown.fromHp;
  if (game.sound && !shown.sfx.empty()) game.sound->play(game.data, shown.sfx);
  shown_ = std::move(shown);
}

void PartyMenu::paint() {
  for (int i = 1; Ref<Creature> creature = at(i); ++i) {
    float y = float(i - 1) * 2;
    Stats::ensure(game.dataset["kivvet"][creature->species], *creature);
    // The two pictures of an icon take turns, slower the weaker its owner is.
    int pace = creature->hp * 5 > creature->stats->hp * 3 ? 8 : creature->hp * 5 > creature->stats->hp ? 16 : 32;
    std::string path(game.dataset["icons"][creature->species]["image"].text());
    if (auto icon = path.empty() ? nullptr : theme->assets.image(path)) {
      theme->graphics->setColor({});
      theme->graphics->draw(icon, host::Quad{0, i == index_ && step_ / pace % 2 ? 16.f : 0.f, 16, 16}, 8, y * 8);
      ink();
    }
    text(Kivvet::displayName(game.data, *creature), 3, y);
    std::string status = statusWord(*creature);
    text(status.empty() ? game.strings("L%d", creature->level) : status, 16, y);
    double hp = shown_ && i == shownPlace_ ? shownHp_ : creature->hp;
    theme->hud.drawHPBar(3, int(y) + 1, {.hp = hp, .maxHP = double(creature->stats->hp)});
    ink();
    textRight(std::to_string(int(hp)) + "/" + std::to_string(creature->stats->hp), 20, y + 1);
    if (i == index_ || i == moving_) cursor(0, y + 1, i != index_);
  }
  std::string_view prompt =
      moving_ ? "Move it where?" : options_["prompt"].text(pickOnly_ || battle ? "Bring out which\nKIVVET?" : "Choose a KIVVET.");
  box(0, 14, 20, 4);
  std::string_view words = game.strings.lookup(prompt);
  text(words.substr(0, words.find('\n')), 1, 15);
  if (size_t line = words.find('\n'); line != std::string_view::npos) text(words.substr(line + 1), 1, 16);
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
  const Creature& creature = *creature_;
  Value species = game.dataset["kivvet"][creature.species];
  Stats::ensure(species, *creature_);
  auto front = Sprites::of(game.data, creature.species, true);
  picture(front.path, 8, 0, 1, true);
  text(Kivvet::displayName(game.data, creature), 9, 1);
  text(game.strings("L%d", creature.level), 14, 2);
  if (page_ == 1) {
    theme->hud.drawHPBar(11, 3, {.hp = double(creature.hp), .maxHP = double(creature.stats->hp)});
    ink();
    textRight(std::to_string(creature.hp) + "/" + std::to_string(creature.stats->hp), 20, 4);
    std::string status = statusWord(creature);
    text(game.strings("STATUS/%s", status.empty() ? "OK" : status), 9, 6);
    box(0, 8, 10, 10);
    static constexpr std::string_view LABELS[] = {"ATTACK", "DEFENSE", "SPEED", "SPECIAL"};
    for (int i = 0; i < 4; ++i) {
      text(game.strings.lookup(LABELS[i]), 1, float(9 + 2 * i));
      textRight(std::to_string(creature.stats->get(Stats::KEYS[i + 1]).whole()), 9, float(10 + 2 * i));
    }
    float y = 9;
    for (int i = 1; i <= 2 && species["types"][i].isText(); ++i, y += 2) {
      text(game.strings("TYPE%d/", i), 11, y);
      text(game.dataset["type_chart"]["types"][species["types"][i].text()]["name"].text(species["types"][i].text()), 12, y + 1);
    }
    text(game.strings.lookup("IDNo/"), 11, 13);
    text(std::to_string(creature.otId.value_or(0)), 12, 14);
    text(game.strings.lookup("OT/"), 11, 15);
    text(creature.ot.value_or(""), 12, 16);
    return;
  }
  std::string_view curve = species["growthRate"].text();
  text(game.strings.lookup("EXP POINTS"), 9, 3);
  textRight(std::to_string(creature.exp), 20, 4);
  int next = creatures::Growth::expForLevel(curve, creature.level + 1, game.dataset["growth_rates"]) - creature.exp;
  text(game.strings.lookup("LEVEL UP"), 9, 5);
  textRight(creature.level < 100 ? std::to_string(std::max(0, next)) : "-", 20, 6);
  box(0, 8, 20, 10);
  for (int i = 1; i <= 4; ++i) {
    const MoveSlot* move = creature.move(i);
    float y = float(7 + 2 * i);
    text(move ? game.dataset["moves"][move->id]["name"].text(move->id) : "-", 2, y);
    if (!move) continue;
    textRight(game.strings("PP %d/%d", move->pp, Kivvet::maxPP(game.data, *move)), 19, y + 1);
  }
}

}  // namespace gen1
