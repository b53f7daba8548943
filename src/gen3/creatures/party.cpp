#include "gen3/creatures/party.hpp"

#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/growth.hpp"

namespace gen3 {

// --- new creatures

Ref<SixStats> Party::drawIvs(Rng& rng) {
  const int a = rng.Random(), b = rng.Random();
  auto ivs = base::make<SixStats>();
  ivs->hp = a & 31;
  ivs->atk = a >> 5 & 31;
  ivs->def = a >> 10 & 31;
  ivs->spe = b & 31;
  ivs->spa = b >> 5 & 31;
  ivs->spd = b >> 10 & 31;
  return ivs;
}

Ref<Creature> Party::make(const Kivvet& kivvet, Rng& rng, int species, int level, const Options& options) {
  auto dez = base::make<Creature>();
  dez->species = species;
  dez->name = kivvet.name(species).value_or("");
  dez->level = std::clamp(level, 1, Creature::MAX_LEVEL);
  dez->growthRate = Growth::growthKey(kivvet.growthRate(species));
  dez->exp = Growth::expForLevel(*dez->growthRate, dez->level);
  dez->personality = options.fixedPersonality ? *options.fixedPersonality : rng.Random32();
  dez->abilityNum = int(dez->personality & 1);
  dez->ivs = drawIvs(rng);
  dez->evs = base::make<SixStats>();
  dez->friendship = kivvet.speciesMeta(species)["friendship"].whole(70);
  dez->heldItem = options.item;
  dez->language = 2;
  const Kivvet::Moves known = kivvet.movesAtLevel(species, dez->level);
  dez->moves = known.moves;
  dez->pp = known.pp;
  dez->maxPp = known.maxPp;
  for (size_t i = 0; i < options.moves.size() && i < Creature::MOVES; ++i) kivvet.replaceMove(*dez, int(i) + 1, options.moves[i]);
  kivvet.applyStats(*dez);
  return dez;
}

void Party::stampPlace(Game& game, const Gen3Session& session, Creature& dez) {
  const auto section = game.catalog.mapSection(session.map);
  if (!section) return;
  dez.metLocation = section;
  dez.metLocationName.reset();
  const Ref<Table> sections = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/region_map/map_sections.tdat");
  const Value name = sections ? sections->get("sections")[*section]["name"] : Value();
  if (name.isText() && !(name == "") && !(name == "???")) dez.metLocationName = name.text();
}

void Party::stampOwner(Game& game, const Gen3Session& session, Creature& dez, int ball) {
  dez.otName = session.name.empty() ? "TOBRIN" : session.name;
  dez.otGender = otGender(session);
  dez.otId = uint32_t(session.trainerId) & 0xFFFF;
  dez.otSecretId = Kivvet::playerSecretId(session);
  dez.kivball = ball ? ball : KIV_BALL;
  stampPlace(game, session, dez);
  dez.metLevel = dez.level;
}

Party::Given Party::place(Gen3Session& session, const Ref<Creature>& dez, const Kivvet& kivvet) {
  if (!session.party) session.party = list();
  if (session.party->length() < SIZE) {
    session.party->append(dez);
    return {true, "party", dez};
  }
  const auto place = Storage::deposit(session, dez, kivvet);
  return place ? Given{true, "pc", dez, place} : Given{false, "full", nullptr};
}

Party::Given Party::giveDez(Game& game, Gen3Session& session, int species, int level, std::string_view nickname, const Options& options) {
  const Kivvet none, &kivvet = game.kivvet ? *game.kivvet : none;
  Ref<Creature> dez = make(kivvet, game.rng, species, level, options);
  if (!nickname.empty()) dez->nickname = nickname;
  stampOwner(game, session, *dez, KIV_BALL);
  Given given = place(session, dez, kivvet);
  if (given.ok && species != Kivvet::SPECIES_EGG && game.dex) {
    if (!session.dex) session.dex = Dex::record();
    game.dex->registerCapture(session.dex.get(), species, &session, dez->personality);
  }
  return given;
}

// --- the whole party

int Party::otGender(const Gen3Session& session) { return session.gender == 1 || session.gender == "female" || session.gender == "F"; }

Ref<Creature> Party::at(Gen3Session& session, int place, const Kivvet* kivvet) {
  return session.party ? Creature::at(*session.party, place, kivvet) : nullptr;
}

void Party::healAll(Table& party, const Kivvet& kivvet) {
  for (int place = 1; place <= int(party.length()); ++place)
    if (Ref<Creature> dez = Creature::at(party, place, &kivvet)) Storage::fullHealDez(*dez, kivvet);
}

Party::Doubles Party::monsStateToDoubles(Table& party, const Kivvet* kivvet) {
  if (party.length() <= 1) return PLAYER_HAS_ONE_MON;
  int usable = 0;
  for (int place = 1; place <= int(party.length()); ++place) {
    const Ref<Creature> dez = Creature::at(party, place, kivvet);
    usable += dez && dez->able();
  }
  return usable > 1 ? PLAYER_HAS_TWO_USABLE_MONS : PLAYER_HAS_ONE_USABLE_MON;
}

void Party::applyBattleFields(Creature& member, const Value& fields) {
  // Canonical names; a record also accepts their aliases.
  static constexpr const char* FIELDS[] = {"hp",     "maxHp",      "status",  "sleep",           "level",  "exp",      "pp",
                                           "maxPp",  "moves",      "species", "ppBonusesPacked", "name",   "nickname", "evs",
                                           "kivrus", "growthRate", "defense", "friendship",      "attack", "ability",  "speed",
                                           "spAtk",  "spDef"};
  for (const char* name : FIELDS) {
    Value value = fields[name];
    if (fields.isTable())  // in a plain table the value may be under an alias
      for (const Alias& alias : Creature::ALIASES)
        if (value.isNone() && alias.field == name) value = fields[alias.name];
    if (value.isNone() || (name == std::string_view("moves") && !fields["_allowMoveRewrite"].truthy())) continue;
    member.set(name, value.isTable() ? deepCopy(value) : value);  // copied, since the battle's lists end with it
  }
}

// --- saving and restoring the party

static Ref<Table> copied(Table& party, const Kivvet* kivvet) {
  auto copies = list();
  for (int place = 1; place <= int(party.length()); ++place)
    if (const Ref<Creature> dez = Creature::at(party, place, kivvet)) copies->append(dez->copy());
  return copies;
}

static void replace(Gen3Session& session, const Table& with) {
  session.party->clear();
  for (const auto& [place, dez] : with) session.party->append(dez);
}

void Party::savePlayerParty(Gen3Session& session, const Kivvet* kivvet) {
  if (session.party) session.savedPlayerParty = copied(*session.party, kivvet);
}

void Party::loadPlayerParty(Gen3Session& session, const Kivvet* kivvet) {
  if (!session.savedPlayerParty) return;
  if (!session.party) session.party = list();
  replace(session, *copied(*session.savedPlayerParty, kivvet));
}

void Party::reduceTo(Gen3Session& session, std::span<const int> places) {
  if (!session.party) return;
  auto chosen = list();
  for (int place : places)
    if (const Value& dez = session.party->get(place); !dez.isNone()) chosen->append(dez);
  replace(session, *chosen);
}

}  // namespace gen3
