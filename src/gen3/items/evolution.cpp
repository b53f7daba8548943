/*
 * Decides into which species a creature evolves and carries out the change. The rows of its
 * species are tested one by one against a trigger, which is a level, a trade or an item. A check
 * function in the dataset goes before the built-in rule, and for levels a hook can overrule
 * either. The queries for levels, trades and used items then apply the national dex gate, while
 * the mere item check does not. The change is a separate call, which takes the species it is given
 * and tests none of these rules again.
 */
#include "gen3/items/evolution.hpp"

#include "base/guard.hpp"
#include "events/runtime.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/growth.hpp"
#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

using events::Event;
using events::Hook;

static constexpr int FRIENDLY = 220, NOON = 12;

std::vector<Evolution::Row> Evolution::rowsOf(int species) const {
  std::vector<Row> rows;
  const Table* list = game_.kivvet ? game_.kivvet->evolutions(species).table() : nullptr;
  if (!list) return rows;
  // A row may name its fields or just list them in the order method, param, target. The name wins
  // where both exist.
  auto field = [](const Value& row, const char* name, int place) { return row[name].isNone() ? row[place] : row[name]; };
  for (const auto& [place, row] : *list)
    if (row.isTable()) rows.push_back({field(row, "method", 1), field(row, "param", 2).whole(), field(row, "target", 3).whole(), row});
  return rows;
}

// A row as mods see it.
Value Evolution::viewOf(const Row& row) const {
  const int id = row.method.whole();
  // Only a number within the list of methods is turned into its name. Anything else, such as a
  // method that a mod calls by name, is passed on unchanged.
  const bool known = row.method.isNumber() && id > 0 && id < int(std::size(Growth::EVOLUTION_METHODS));
  return table({{"method", known ? Value(Growth::EVOLUTION_METHODS[id]) : row.method},
                {"methodId", id},
                {"param", row.param},
                {"level", row.entry["level"].isNone() ? Value(row.param) : row.entry["level"]},
                {"item", row.entry["item"]},
                {"species", game_.kivvet->keyName(row.target)},
                {"speciesId", row.target}});
}

bool Evolution::levelRule(const Creature& dez, int method, int param) const {
  // Hours 12 to 23 count as day and 0 to 11 as night, so 9 in the morning is night here. Without a
  // session or an enabled clock both questions answer false, and neither friendship variant
  // matches.
  auto clock = [&](bool day) {
    if (!game_.session || !Rtc::enabled(*game_.session)) return false;
    return (Rtc::calcLocalTime(game_.services.clock).hours >= NOON) == day;
  };
  const bool friendly = Kivvet::friendshipOf(dez) >= FRIENDLY, grown = dez.level >= param;
  // Taken from the upper half of the personality, so a creature keeps its branch for life. An
  // upper half of 23 gives 3, which is the low branch; 0 to 4 are low and 5 to 9 high.
  const int fate = int((dez.personality >> 16) % 10);
  switch (method) {
    case EVO_FRIENDSHIP:
      return friendly;
    case EVO_FRIENDSHIP_DAY:
      return friendly && clock(true);
    case EVO_FRIENDSHIP_NIGHT:
      return friendly && clock(false);
    case EVO_LEVEL:
    case EVO_LEVEL_SHEDDER:
      return grown;
    case EVO_LEVEL_ATK_GT_DEF:
      return grown && dez.attack > dez.defense;
    case EVO_LEVEL_ATK_EQ_DEF:
      return grown && dez.attack == dez.defense;
    case EVO_LEVEL_ATK_LT_DEF:
      return grown && dez.attack < dez.defense;
    case EVO_LEVEL_PERSONALITY_LOW:
      return grown && fate <= 4;
    case EVO_LEVEL_PERSONALITY_HIGH:
      return grown && fate >= 5;
    case EVO_BEAUTY:
      return (dez.contest ? dez.contest->get("beauty").whole() : 0) >= param;
    // Trades and items end here, and so does EVO_LEVEL_SHELL: its row never matches by level,
    // because addShedShell reads the second species directly.
    default:
      return false;
  }
}

bool Evolution::nativeCheck(const Creature& dez, int method, int param, const Value& trigger) const {
  const std::string_view kind = trigger["kind"].text();
  // An item without a numeric id yields an empty optional, which equals no param, so it cannot
  // match by accident.
  if (kind == "item") return method == EVO_ITEM && game_.itemsData && game_.itemsData->toNumericId(trigger["item"]) == param;
  if (kind == "trade") return method == EVO_TRADE || (method == EVO_TRADE_ITEM && param == dez.heldItem);
  return kind == "levelup" && levelRule(dez, method, param);
}

Ref<Table> Evolution::methods() const {
  auto all = table();
  for (int method = 1; method < int(std::size(Growth::EVOLUTION_METHODS)); ++method) {
    // The function holds the game weakly and answers false once the game is gone. Its arguments
    // come in the order that registered passes them: game, creature, row, trigger. It goes
    // straight to nativeCheck, so it does not call itself through the dataset.
    const Value check = function([running = Weak<Game>(&game_), method](Args a) {
      Game* game = running.get();
      const auto* dez = argument(a, 1).as<Creature>();
      return Results(game && dez && Evolution(*game).nativeCheck(*dez, method, argument(a, 2)["param"].whole(), argument(a, 3)));
    });
    all->set(Growth::EVOLUTION_METHODS[method], table({{"check", check}}));
  }
  return all;
}

// A method with a `check` in the dataset, where mods may change it, decides by that function; one that fails has not matched.
std::optional<bool> Evolution::registered(const Creature& dez, const Row& row, const Value& trigger) const {
  const Value check = Growth::evolutionRecord(*game_.data, row.method)["check"];
  // Empty is not the same as false: it leaves the decision to nativeCheck.
  if (!check.isFunction()) return {};
  const Value arguments[] = {Ref<Object>(&game_), Ref<Object>(const_cast<Creature*>(&dez)), viewOf(row), trigger};
  const auto results = game_.runtime.run(check, arguments);
  return results && (*results)[0].truthy();
}

Evolution::Target Evolution::targetSpecies(const Creature& dez, Mode mode, const Value& item, bool hooked) const {
  if (!game_.kivvet || !dez.species) return {};
  // A held item can block levels, trades and used items, but not the mere check. If its data is
  // known, the hold effect decides; the fixed id is compared only when there is no data.
  if (mode != EVO_MODE_ITEM_CHECK && dez.heldItem) {
    const auto held = game_.itemsData ? game_.itemsData->info(dez.heldItem.id) : std::nullopt;
    if (held ? held->holdEffect == HOLD_EFFECT_PREVENT_EVOLVE : dez.heldItem == ITEM_EVERSTONE) return {};
  }
  const bool items = mode == EVO_MODE_ITEM_USE || mode == EVO_MODE_ITEM_CHECK;
  if (items && !(game_.itemsData ? game_.itemsData->toNumericId(item).value_or(0) : item.whole())) return {};
  const Value trigger = items                    ? table({{"kind", "item"}, {"item", item}})
                        : mode == EVO_MODE_TRADE ? table({{"kind", "trade"}})
                                                 : table({{"kind", "levelup"}, {"session", game_.session}});
  Target found;
  for (const Row& row : rowsOf(dez.species)) {
    const auto own = registered(dez, row, trigger);
    bool matches = own ? *own : nativeCheck(dez, row.method.whole(), row.param, trigger);
    // The hook is asked for each row, also for those that did not match, so a mod can both allow
    // and forbid an evolution.
    if (hooked && mode == EVO_MODE_NORMAL) {
      const Value arguments[] = {Ref<Object>(&game_), Ref<Object>(const_cast<Creature*>(&dez)), viewOf(row), trigger};
      const bool before = matches;
      matches = game_.runtime
                    .call(
                        Hook::EvolutionCheck, [&](Args) { return Results(before); }, arguments)[0]
                    .truthy();
      // A match that exists only through the hook needs a real target. Otherwise it would replace
      // a good row found earlier with an empty result.
      if (matches && !before && row.target <= 0) matches = false;
    }
    if (!matches) continue;
    found = {row.target, row.param};
    if (items) break;  // for levels and trades the last matching row wins
  }
  return found;
}

bool Evolution::nationalAllows(int species) const {
  // Species 0, which means no evolution, passes here as well, so callers can ask before they look
  // at whether there is a target.
  if (!game_.profile().dex.evolutionGate || species <= REGION1_SPECIES_END || !game_.session || !game_.dex) return true;
  return game_.dex->nationalEnabled(game_.session);
}

Evolution::Target Evolution::levelTarget(const Creature& dez) const {
  const Target target = targetSpecies(dez, EVO_MODE_NORMAL, {}, game_.runtime.wantsHook(Hook::EvolutionCheck));
  return nationalAllows(target.species) ? target : Target();
}
int Evolution::itemTarget(const Creature& dez, const Value& item) const {
  const Target target = targetSpecies(dez, EVO_MODE_ITEM_USE, item);
  return nationalAllows(target.species) ? target.species : 0;
}
int Evolution::itemCheck(const Creature& dez, const Value& item) const { return targetSpecies(dez, EVO_MODE_ITEM_CHECK, item).species; }

int Evolution::tradeTarget(Creature& dez) const {
  const Target target = targetSpecies(dez, EVO_MODE_TRADE);
  if (!target || !nationalAllows(target.species)) return 0;
  // The held item goes only if a trade row for this very species asks for it. With a plain trade
  // row the creature keeps what it holds.
  for (const Row& row : rowsOf(dez.species))
    if (row.method.whole() == EVO_TRADE_ITEM && row.target == target.species && dez.heldItem && row.param == dez.heldItem) {
      dez.heldItem = 0;
      break;
    }
  return target.species;
}

std::vector<Evolution::Pending> Evolution::pending(Table& party, const std::vector<int>* leveled) const {
  std::vector<Pending> due;
  // The party ends at the first place without a creature. Members that did not level are skipped
  // but still counted, so partyIndex remains the real place.
  for (int place = 1;; ++place) {
    const Ref<Creature> dez = Creature::at(party, place, game_.kivvet);
    if (!dez) return due;
    if (leveled && std::ranges::find(*leveled, place) == leveled->end()) continue;
    if (const Target target = levelTarget(*dez)) due.push_back({dez, place, dez->species, target.species});
  }
}

// --- the change

static std::string trimmed(std::string_view name) {
  std::string text;
  // Zero characters are dropped before the blanks at both ends, so a padded name equals the same
  // name without padding.
  for (char c : name)
    if (c) text += c;
  const size_t from = text.find_first_not_of(" \t\n\r"), to = text.find_last_not_of(" \t\n\r");
  return from == text.npos ? std::string() : text.substr(from, to - from + 1);
}

static bool sameLetters(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, [](char x, char y) { return std::tolower(uint8_t(x)) == std::tolower(uint8_t(y)); });
}

void Evolution::renameDez(Creature& dez, int before, int after) const {
  const std::string nickname = trimmed(dez.nickname.value_or("")), old = trimmed(game_.kivvet->name(before).value_or(""));
  // A nickname that is only the old species name, in whatever case, counts as none and follows the
  // new species. A name of its own stays.
  if (nickname.empty() || sameLetters(nickname, old)) {
    dez.name = game_.kivvet->name(after).value_or("");
    dez.nickname = dez.name;
  } else {
    dez.name = nickname;
  }
}

static void setAbility(const Kivvet& kivvet, Creature& dez) {
  // The lowest bit picks one of the two abilities of the new species. If that place is empty, or
  // no number is stored, the personality decides.
  const int chosen = dez.abilityNum ? kivvet.abilities(dez.species)[size_t(*dez.abilityNum & 1)] : 0;
  dez.ability = chosen ? chosen : kivvet.abilityId(dez.species, dez.personality);
}

bool Evolution::apply(const Ref<Creature>& dez, int species, std::string_view via) const {
  if (!dez || species <= 0 || !game_.kivvet) return false;
  const Kivvet& kivvet = *game_.kivvet;
  // These must be read before the species and stats change. A missing hp counts as full health.
  const int before = dez->species ? dez->species : 1, maximum = std::max(1, dez->maxHp), hp = dez->hp.value_or(maximum);
  dez->species = species;
  dez->speciesNumbering = Kivvet::NUMBERING_INTERNAL;
  renameDez(*dez, before, species);
  setAbility(kivvet, *dez);
  kivvet.applyStats(*dez);
  // The gain in maximum is added to the current hp: 20 of 50 becomes 40 of 70. A fainted creature
  // stays at 0, and a lower maximum caps the hp.
  dez->hp = hp > 0 ? std::min(dez->maxHp, hp + std::max(0, dez->maxHp - maximum)) : 0;
  auto note = [&](int who) {
    if (game_.dex && game_.session && game_.session->dex) {
      game_.dex->setSeen(game_.session->dex.get(), who);
      game_.dex->setCaught(game_.session->dex.get(), who);
    }
  };
  note(species);
  addShedShell(*dez, before);
  if (game_.runtime.wants(Event::KivvetEvolved))
    game_.runtime.emit(Event::KivvetEvolved, table({{"dez", dez},
                                                    {"fromSpecies", kivvet.keyName(before)},
                                                    {"toSpecies", kivvet.keyName(species)},
                                                    {"fromSpeciesId", before},
                                                    {"toSpeciesId", species},
                                                    {"via", via}}));
  return true;
}

// One species leaves a shell behind, which becomes a creature of its own if the party has room.
void Evolution::addShedShell(const Creature& dez, int before) const {
  const std::vector<Row> rows = rowsOf(before);
  // The rows are those of the species before the change. The first must be the shedding one, and
  // the second names the species of the shell.
  if (rows.size() < 2 || rows[0].method.whole() != EVO_LEVEL_SHEDDER || rows[1].target <= 0 || !game_.session) return;
  Ref<Table>& party = game_.session->party;
  if (!party) party = list();
  if (party->length() >= 6) return;
  // Copied after the evolution, so the shell shares the changed creature's other data. What must
  // not be doubled or carried over, such as held item, mail and status, is cleared below.
  const Ref<Creature> shell = dez.copy();
  const int species = rows[1].target;
  shell->species = species;
  shell->name = game_.kivvet->name(species).value_or("");
  shell->nickname = shell->name;
  shell->heldItem = 0;
  shell->status = "";
  shell->sleep.reset();
  shell->markings = 0;
  shell->mail.reset();
  shell->ability = game_.kivvet->abilityId(species, shell->personality);
  game_.kivvet->applyStats(*shell);
  shell->hp = 1;
  party->append(shell);
  if (game_.dex && game_.session->dex) {
    game_.dex->setSeen(game_.session->dex.get(), species);
    game_.dex->setCaught(game_.session->dex.get(), species);
  }
}

}  // namespace gen3
