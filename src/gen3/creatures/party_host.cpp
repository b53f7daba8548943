// Converts the party of another generation's game, and writes changes back.
#include <charconv>

#include "gen3/creatures/party.hpp"

namespace gen3 {

// A deep copy that consists of plain tables only.
static Value detached(const Value& value) {
  if (const Object* record = value.object()) return record->type().isData() ? detached(record->toTable()) : Value();
  if (!value.isTable()) return value;
  auto copy = table();
  for (const auto& [key, part] : *value.table()) copy->set(key, detached(part));
  return copy;
}

static constexpr std::string_view SPECIES_PREFIX = "DEZ_", MOVE_PREFIX = "MOVE_";

int Party::hostSpeciesNumber(const Value& species, const Value& hostSpecies) {
  const std::string_view id = species.text();
  int number = hostSpecies[id]["dex"].whole();
  if (!number && id.starts_with(SPECIES_PREFIX)) std::from_chars(id.data() + SPECIES_PREFIX.size(), id.data() + id.size(), number);
  return number;
}

// Generation 2 names statuses by words.
static constexpr std::pair<std::string_view, std::string_view> STATUSES[] = {{"poison", "PSN"}, {"toxic", "TOX"}, {"burn", "BRN"},
                                                                             {"freeze", "FRZ"}, {"sleep", "SLP"}, {"paralyze", "PAR"}};

static std::string_view fromHostStatus(std::string_view host) {
  for (const auto& [word, id] : STATUSES)
    if (word == host) return id;
  return host;
}

static bool isGeneration2(const Table& host) { return host.has("experience"); }

static Value toHostStatus(const Status& status, const Table& host) {
  if (status.empty()) return {};
  if (!isGeneration2(host)) return status == "TOX" ? "PSN" : std::string_view(status);
  for (const auto& [word, id] : STATUSES)
    if (status == id) return word;
  return std::string_view(status);
}

Ref<Table> Party::takeOpaque(Game& game, const Value& hostParty, const Value& hostSpecies) {
  auto party = list();
  const Table* members = hostParty.table();
  for (int place = 1; members && place <= int(members->length()); ++place) {
    const Value host = detached(members->get(place));
    if (!host.isTable()) continue;
    auto moves = list();
    for (int slot = 1; slot <= Creature::MOVES; ++slot) {
      const Value move = host["moves"][slot];
      const std::string id = std::string(MOVE_PREFIX) + std::string(move["id"].text());
      moves->append(table({{"id", game.constantSet().id("moves", id).value_or(0)}, {"pp", move["pp"]}, {"maxPp", move["maxPp"]}}));
    }
    const Value stats = host["stats"], special = stats["special"];
    auto fields = table({{"species", hostSpeciesNumber(host["species"], hostSpecies)},
                         {"nickname", host["nickname"]},
                         {"level", host["level"]},
                         {"exp", isGeneration2(*host.table()) ? host["experience"] : host["exp"]},
                         {"hp", host["hp"]},
                         {"status", fromHostStatus(host["status"].text())},
                         {"sleep", host["sleepTurns"].isNone() ? host["statusTurns"] : host["sleepTurns"]},
                         {"moves", moves},
                         {"otName", host["ot"]},
                         {"otId", host["otId"]},
                         {"maxHp", stats["hp"]},
                         {"attack", stats["attack"]},
                         {"defense", stats["defense"]},
                         {"speed", stats["speed"]},
                         {"spAtk", special.isNone() ? stats["specialAttack"] : special},
                         {"spDef", special.isNone() ? stats["specialDefense"] : special}});
    const Ref<Creature> dez = Creature::from(fields, game.kivvet);
    dez->host = host.table();
    party->append(dez);
  }
  return party;
}

static void writeMoves(const ConstantSet& names, const Creature& dez, Table& host, const Value& hostMoves) {
  auto moves = list();
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const std::string_view name = dez.move(slot) ? names.name("moves", dez.move(slot), MOVE_PREFIX) : std::string_view();
    if (!name.starts_with(MOVE_PREFIX) || hostMoves[name.substr(MOVE_PREFIX.size())].isNone()) continue;
    const std::string_view id = name.substr(MOVE_PREFIX.size());
    Ref<Table> move = table({{"id", id}});
    for (int old = 1; old <= Creature::MOVES; ++old)
      if (Table* known = host.get("moves")[old].table(); known && known->get("id") == id) move = known;
    move->set("pp", std::min(dez.pp->get(slot).whole(), move->get("maxPp").whole(hostMoves[id]["pp"].whole() * 8 / 5)));
    moves->append(move);
  }
  if (moves->length()) host.set("moves", moves);  // the original keeps its moves if none of the new ones exist there
}

std::vector<Ref<Creature>> Party::writeBack(Game& game, const Table& party, Table& hostParty, const Value& hostMoves) {
  std::vector<Ref<Creature>> joined;
  auto back = list();
  for (int place = 1; place <= int(party.length()); ++place) {
    const Ref<Creature> dez = Creature::from(party.get(place), game.kivvet);  // mods may have added plain tables
    if (!dez) continue;
    if (!dez->host) {
      joined.push_back(dez);
      continue;
    }
    const Ref<Table> host = detached(dez->host).table();
    if (host->get("level") != dez->level) host->set("stats", {});  // the host computes them again
    host->set("level", dez->level);
    host->set(isGeneration2(*host) ? "experience" : "exp", dez->exp);
    host->set("hp", dez->hpLeft());
    host->set("status", toHostStatus(dez->status, *host));
    host->set(isGeneration2(*host) ? "statusTurns" : "sleepTurns", dez->sleep ? Value(*dez->sleep) : Value());
    writeMoves(game.constantSet(), *dez, *host, hostMoves);
    back->append(host);
  }
  hostParty.clear();
  for (const auto& [place, host] : *back) hostParty.append(host);
  return joined;
}

}  // namespace gen3
