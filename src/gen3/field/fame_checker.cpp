/*
 * Keeps one record per person, with a picture state and a bit set of known texts, in a list that
 * belongs to the session. Every read and write goes through `records`, which finds or creates the
 * list, fills gaps and turns texts into numbers, so the other methods can rely on complete
 * records. Persons count from 0 and list rows from 1. Picture states and texts are linked:
 * learning a text also makes a person visible, and `unlockedPersons` lists whoever is visible.
 */
#include "gen3/field/fame_checker.hpp"

namespace gen3 {

static constexpr const char *STATE = "pickState", *TEXTS = "flavorTextFlags", *LIST = "fameChecker";
static constexpr int ALL_TEXTS = (1 << FameChecker::NUM_FLAVOR_TEXTS) - 1;

// The limit of nine digits keeps `std::stoi` from overflowing; signs, spaces and fractions give
// none.
static std::optional<int> numeric(const Value& value) {
  if (value.isNumber()) return value.whole(-1);
  const std::string text(value.text());
  if (text.empty() || text.find_first_not_of("0123456789") != text.npos || text.size() > 9) return {};
  return std::stoi(text);
}

static bool within(int n, int count) { return n >= 0 && n < count; }

static Ref<Table> person(int state, int texts) { return table({{STATE, state}, {TEXTS, texts}}); }

static void keep(Gen3Session& session, const Ref<Table>& list) {
  if (!session.modData) session.modData = table();
  session.fameChecker = list;
  session.modData->set(LIST, list);
}

Ref<Table> FameChecker::records(Gen3Session& session) {
  Ref<Table> all = session.fameChecker;
  if (!all && session.modData) all = session.modData->get(LIST).table();
  // Only a newly made list starts with its first person in color; a gap in an existing list is
  // filled with `NO_DRAW`.
  if (!all) all = list({person(COLORED, 0)});
  for (int i = 1; i <= NUM_PERSONS; ++i) {
    Table* record = all->get(i).table();
    if (!record) {
      all->set(i, person(NO_DRAW, 0));
      continue;
    }
    for (const char* field : {STATE, TEXTS})
      if (const auto n = numeric(record->get(field)); !record->get(field).isNumber()) record->set(field, n.value_or(0));
  }
  keep(session, all);
  return all;
}

Ref<Table> FameChecker::record(Gen3Session& session, int who) {
  return within(who, NUM_PERSONS) ? Ref<Table>(records(session)->get(who + 1).table()) : nullptr;
}

void FameChecker::reset(Gen3Session& session) {
  session.fameChecker = nullptr;
  // Both references have to go, or `records` would pick the old list up again from `modData`.
  if (session.modData) session.modData->set(LIST, {});
  records(session);
}

void FameChecker::fullyUnlock(Gen3Session& session) {
  for (int who = 0; who < NUM_PERSONS; ++who) {
    const Ref<Table> known = record(session, who);
    known->set(STATE, COLORED);
    known->set(TEXTS, ALL_TEXTS);
  }
}

bool FameChecker::updatePickState(Gen3Session& session, int who, int state) {
  const Ref<Table> known = record(session, who);
  // `NO_DRAW` is refused as a target, so only `reset` hides a person again.
  if (!known || !within(state, COLORED + 1) || state == NO_DRAW || (state == SILHOUETTE && known->get(STATE) == COLORED)) return false;
  return known->set(STATE, state);
}

bool FameChecker::setFlavorText(Gen3Session& session, int who, int slot) {
  const Ref<Table> known = record(session, who);
  if (!known || !within(slot, NUM_FLAVOR_TEXTS)) return false;
  // The shift binds tighter than the "or": flags 5 with slot 1 become 5 | 2 = 7.
  known->set(TEXTS, known->get(TEXTS).whole() | 1 << slot);
  // Makes an unseen person visible. For one already in color the call is refused, which is why its
  // result is ignored.
  updatePickState(session, who, SILHOUETTE);
  return true;
}

int FameChecker::pickState(Gen3Session& session, int who) {
  const Ref<Table> known = record(session, who);
  return known ? known->get(STATE).whole() : NO_DRAW;
}

int FameChecker::flavorTextFlags(Gen3Session& session, int who) {
  const Ref<Table> known = record(session, who);
  return known ? known->get(TEXTS).whole() : 0;
}

bool FameChecker::hasFlavorText(Gen3Session& session, int who, int slot) {
  return within(slot, NUM_FLAVOR_TEXTS) && (flavorTextFlags(session, who) >> slot & 1);
}

bool FameChecker::hasUnlockedAllFlavorTexts(Gen3Session& session, int who) {
  // The mask ignores bits above the six texts.
  return (flavorTextFlags(session, who) & ALL_TEXTS) == ALL_TEXTS;
}

// Once the team's boss has been beaten as a gym leader he is listed after the gym leaders, before the elite.
int FameChecker::adjustBossIndex(int index, bool beaten) {
  if (!beaten || index < ELITE_1) return index;
  // Row 9 shows person 15, and rows 10 to 15 show persons 9 to 14, so everyone still appears
  // exactly once.
  return index == ELITE_1 ? int(TEAM_BOSS) : index - 1;
}

std::vector<int> FameChecker::unlockedPersons(const Game& game) {
  if (!game.session) return {};
  Gen3Session& session = *game.session;
  constexpr int BOSS_AS_LEADER = 350;
  const bool beaten = game.flags.isTrainerDefeated(Value(game.session), BOSS_AS_LEADER);
  std::vector<int> listed;
  for (int i = 0; i < NUM_PERSONS; ++i)
    if (const int index = adjustBossIndex(i, beaten); pickState(session, index) != NO_DRAW) listed.push_back(index);
  return listed;
}

}  // namespace gen3
