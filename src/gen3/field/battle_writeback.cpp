/*
 * Brings what happened in a battle back to the player's party and deals with a defeat. The battle
 * works on copies, and `places` ties each copy to its creature in the session, so a battle with
 * only some members, or in another order, still writes to the right ones. The defeat check reads
 * the session's party rather than the copy, which is why the write-back has to come before it.
 * Friendship for league battles goes the other way: the session's creature changes first and the
 * copy follows.
 */
#include "gen3/field/battle_writeback.hpp"

#include "gen3/battle/battle_money.hpp"
#include "gen3/battle/policies.hpp"
#include "gen3/creatures/party.hpp"
#include "gen3/creatures/trainers.hpp"
#include "gen3/field/battle_bridge.hpp"
#include "gen3/field/field.hpp"

namespace gen3 {

// --- the copy

BattleParty BattleParty::copyOf(const Ref<Table>& party, const Value& overlay, const Kivvet& kivvet) {
  auto [members, remapped] = party_view::fromSession(party, overlay, kivvet);
  BattleParty made{.members = members, .remapped = std::move(remapped)};
  // `places` runs parallel to `members`; at first it is simply 1, 2, 3 and so on.
  for (int place = 1; place <= int(members->length()); ++place) made.places.push_back(place);
  return made;
}

// Builds the new lists aside and swaps them in at the end, so a refused choice changes nothing.
// The numbers index the present `members` and are kept as party places, which holds while the copy
// still stands in party order.
bool BattleParty::choose(const Value& chosen) {
  const Table* wanted = chosen.table();
  if (!wanted || !wanted->length() || wanted->size() != wanted->length()) return false;
  auto some = list();
  std::vector<int> own;
  for (size_t i = 1; i <= wanted->length(); ++i) {
    const int place = wanted->get(double(i)).whole();
    // A choice of 3, 1 gives the third and then the first member; 2, 2 is refused, as is a place
    // nobody holds.
    if (!members->has(place) || std::ranges::find(own, place) != own.end()) return false;
    some->append(members->get(place));
    own.push_back(place);
  }
  members = some;
  places = own;
  return true;
}

// Turns a party place into a position in the battle's list. With `places` 3, 1, place 1 is found
// second, so member 2 is returned.
Creature* BattleParty::of(int place) const {
  const auto found = std::ranges::find(places, place);
  return found == places.end() ? nullptr : members->get(int(found - places.begin()) + 1).as<Creature>();
}

// --- back into the session

static void writeBackRemappedPp(Gen3Session& session, const BattleParty& party, const Kivvet* kivvet) {
  for (const party_view::MoveRemap& remapped : party.remapped) {
    const Creature* fought = party.of(remapped.partySlot);
    const Value pp = fought && fought->pp ? fought->pp->get(remapped.moveSlot) : Value();
    if (pp.isNone()) continue;
    // The PP goes both to the overlay's row and to the session's creature, so the two agree.
    const Value row = session.move_overlay[remapped.partySlot][remapped.moveSlot];
    if (row.isTable()) row.table()->set("pp", pp);
    if (const Ref<Creature> own = Creature::at(*session.party, remapped.partySlot, kivvet); own && own->pp)
      own->pp->set(remapped.moveSlot, pp);
  }
}

void writeBack(Game& game, const BattleParty& party) {
  if (!game.session || !game.session->party) return;
  Gen3Session& session = *game.session;
  writeBackRemappedPp(session, party, game.kivvet);
  for (int place : party.places) {
    const Creature* fought = party.of(place);  // null: a mod has taken it out
    const Ref<Creature> own = Creature::at(*session.party, place, game.kivvet);
    // Members that did not take part are not in `places` at all and keep their values.
    if (!fought || !own) continue;
    const Ref<Table> fields = fought->toTable();
    fields->set("_allowMoveRewrite", true);
    fields->set("hp", fought->hpLeft());
    fields->set("kivrus", {});  // the virus spreads in the session's party, not in the copy
    Party::applyBattleFields(*own, fields);
    // Plain assignments, so a cured status or a lost item is carried over too.
    own->status = fought->status;
    own->sleep = fought->sleep;
    own->heldItem = fought->heldItem;
  }
}

// --- a defeat

static bool hasFallen(const Game& game) {
  const Table* party = game.session->party.get();
  for (int place = 1; party && place <= int(party->length()); ++place)
    if (const Ref<Creature> dez = Creature::at(*game.session->party, place, game.kivvet); dez && dez->able()) return false;
  // A missing or empty party does not count as fallen.
  return party && party->length();
}

// The dome calls it a draw if the last creatures of both sides fall together. Even so the player has none left to go on with.
bool isDefeat(const Game& game, std::string_view result) {
  return result == "lose" || result == "whiteout" || result == "blackout" || (result == "draw" && hasFallen(game));
}

// Three outcomes: nothing at all, healing on the spot, or the loss of money and a return to the
// last place of healing.
void afterDefeat(Field& field, const BattleRequest& request) {
  Game& game = field.game;
  const bool rescued = request["firstBattleKind"] == "rescue";
  if (request.link || rescued || request["scriptedLoss"].truthy()) return;
  // Only an odd `rivalFlags` makes an early rival's battle mild: 1 and 3 do, 2 does not.
  const bool mild = request["earlyRival"].truthy() && request["rivalFlags"].whole() % 2 == 1;
  if (request["noWhiteout"].truthy() || mild) {
    if (!request["deferHeal"].truthy()) Party::healAll(*game.session->party, *game.kivvet);
    return;
  }
  // Money stops at zero: with 300 left and a cost of 500, the player keeps 0.
  game.session->money = std::max(0, game.session->money - defeatCost(game));
  field.respawnAtHeal({});
}

// --- friendship for battles of the league

bool addLeagueFriendship(Game& game, const BattleParty& party, const Value& foe, const BattleRequest& request) {
  if (request.wild || !game.session || !game.session->party) return false;
  const TrainerPartyPolicy* policy = BattleProfile::of(game.profile().id).trainerParty;
  // Only profiles with this policy rule out link battles and these facilities; either the request
  // or the foe may name the facility.
  if (policy)
    for (std::string_view facility : {"battleTower", "eReader", "secretBase"})
      if (request.link || request[facility].truthy() || foe[facility].truthy()) return false;
  // The request's trainer id goes before the foe's. If the id leads to no known trainer, the class
  // comes from the foe itself.
  const Value id = request["trainerId"].isNone() ? foe["trainerId"] : request["trainerId"];
  const auto who = id.isNumber() && game.trainers ? game.trainers->info(id.whole()) : std::nullopt;
  const int trainerClass = who ? who->trainerClass : foe["trainerClass"].whole();
  if (!(policy ? policy->isLeagueTrainerClass(trainerClass) : Kivvet::isLeagueTrainerClass(game.constantSet(), trainerClass))) return false;

  bool liked = false;
  const Kivvet::Circumstances where{.mapSec = Kivvet::currentMapSec(game), .leagueBattle = true};
  for (int place = 1; place <= int(game.session->party->length()); ++place) {
    const Ref<Creature> own = Creature::at(*game.session->party, place, game.kivvet);
    // The whole party is considered, also members that stayed out of the battle.
    if (!own || !game.kivvet->adjustFriendship(*own, FRIENDSHIP_EVENT_LEAGUE_BATTLE, where)) continue;
    liked = true;
    if (Creature* fights = party.of(place)) fights->friendship = own->friendship;
  }
  return liked;
}

}  // namespace gen3
