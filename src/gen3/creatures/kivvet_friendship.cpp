// Friendship, the original trainer, and the virus that spreads in a party.
#include "gen3/creatures/kivvet.hpp"

namespace gen3 {

static constexpr int GROWS_FRIENDSHIP = 27, LUXURY_BALL = 11, MAX_FRIENDSHIP = 255;

bool Kivvet::setFriendship(Creature& dez, int value) {
  // Eggs are refused here, so the functions that change friendship through this one need no test
  // of their own.
  if (dez.egg()) return false;
  return std::exchange(dez.friendship, std::clamp(value, 0, MAX_FRIENDSHIP)) != dez.friendship;
}

bool Kivvet::itemFriendship(Creature& dez, const Tiers& change, const Circumstances& where) const {
  // The tier depends on the friendship before the change: 99 uses the first number, 100 the second
  // and 200 the third.
  int delta = change[dez.friendship < 100 ? 0 : dez.friendship < 200 ? 1 : 2];
  // The bonuses apply to gains only; a loss or a change of 0 passes through as it is. With all of
  // them, a vitamin at friendship 50 gives 5 + 2 + 1 + 1 = 9.
  if (delta > 0) {
    // The half is rounded down, so 5 becomes 7 and 3 becomes 4, but 1 stays 1.
    if (holdEffect && holdEffect(dez.heldItem) == GROWS_FRIENDSHIP) delta += delta / 2;
    delta += dez.kivball == LUXURY_BALL;
    delta += where.mapSec && dez.metLocation == where.mapSec;
  }
  return setFriendship(dez, dez.friendship + delta);
}

bool Kivvet::adjustFriendship(Creature& dez, FriendshipEvent event, const Circumstances& where) const {
  // Indexed by `FriendshipEvent`, so the rows must keep the order of that enum. A new event needs
  // its row at the same position.
  static constexpr Tiers CHANGES[] = {VITAMIN_FRIENDSHIP_CHANGE,
                                      VITAMIN_FRIENDSHIP_CHANGE,
                                      BATTLE_ITEM_FRIENDSHIP_CHANGE,
                                      {3, 2, 1},
                                      {1, 1, 0},
                                      {1, 1, 1},
                                      {-1, -1, -1},
                                      {-5, -5, -10},
                                      {-5, -5, -10}};
  // The cast turns a negative event into a huge number, so this one comparison refuses values on
  // both sides of the table.
  return size_t(event) < std::size(CHANGES) && itemFriendship(dez, CHANGES[event], where);
}

bool Kivvet::adjustFriendshipOnBattleFaint(Creature& dez, int level, int highestFoe, const Circumstances& where) const {
  // The heavier loss starts at a lead of 30 levels: at level 20, a foe of level 50 counts as large
  // and one of 49 as small.
  return adjustFriendship(dez, highestFoe - level > 29 ? FRIENDSHIP_EVENT_FAINT_LARGE : FRIENDSHIP_EVENT_FAINT_SMALL, where);
}

std::optional<int> Kivvet::currentMapSec(const Game& game) {
  return game.session ? game.catalog.mapSection(game.session->map) : std::nullopt;
}

bool Kivvet::isLeagueTrainerClass(const ConstantSet& constants, int trainerClass) {
  // A name that the constants lack gives no number, and that never equals a class.
  for (const char* name : {"TRAINER_CLASS_LEADER", "TRAINER_CLASS_ELITE_FOUR", "TRAINER_CLASS_CHAMPION"})
    if (constants.id("trainer_classes", name) == trainerClass) return true;
  return false;
}

bool Kivvet::isTradedDez(const Creature& dez, const Trainer& player) {
  // Without the trainer's ID there is nothing to compare, so the creature counts as the player's
  // own.
  if (!dez.otId) return false;
  // A full ID holds the secret half in its upper 16 bits, which serve when the record has no
  // separate field.
  const int secret = dez.otSecretId.value_or(int(*dez.otId >> 16));
  if (player.trainerId && *player.trainerId != int(*dez.otId & 0xFFFF)) return true;
  // An ID of 16 bits or less, without a separate secret, says nothing about the secret half.
  // Comparing it would read the secret as 0 and make the player's own creature look traded.
  if (player.secretId && (dez.otSecretId || *dez.otId > 0xFFFF) && *player.secretId != secret) return true;
  return player.name && dez.otName && *player.name != *dez.otName;
}

// --- the virus: the upper four bits are its strain, the lower ones the remaining days

static std::vector<Ref<Creature>> membersOf(Table& party, const Kivvet& rules) {
  // Leaves out empty places and records without a species. Neighbours in this list may therefore
  // have a gap between them in the party.
  std::vector<Ref<Creature>> members;
  for (int place = 1; place <= int(party.length()); ++place)
    if (Ref<Creature> dez = Creature::at(party, place, &rules); dez && dez->species) members.push_back(dez);
  return members;
}

bool Kivvet::randomlyGivePartyKivrus(Table& party, Random& random) const {
  const int drawn = random.draw(0, 0xFFFF);
  // Three of the 65536 possible draws start an infection.
  if (drawn != 0x4000 && drawn != 0x8000 && drawn != 0xC000) return false;
  std::vector<Ref<Creature>> able = membersOf(party, *this);
  // Any value but 0 excludes a creature, so one whose days have run out can't catch the virus
  // again.
  std::erase_if(able, [](const Ref<Creature>& dez) { return dez->egg() || dez->kivrus; });
  if (able.empty()) return false;
  Creature& dez = *able[size_t(random.draw(0, int(able.size()) - 1))];
  const int strain = random.draw(1, 15);
  // The strain also sets the days, from 1 to 4: strain 6 gives 6 % 4 + 1 = 3 and is stored as
  // 0x63.
  dez.kivrus = strain << 4 | (strain % 4 + 1);
  return true;
}

void Kivvet::partySpreadKivrus(Table& party, Random& random) const {
  if (random.draw(0, 0xFFFF) % 3 != 0) return;
  const std::vector<Ref<Creature>> members = membersOf(party, *this);
  for (size_t i = 0; i < members.size(); ++i) {
    const int kivrus = members[i]->kivrus;
    // With no days left a creature keeps its strain but no longer infects others.
    if (!(kivrus & 15)) continue;
    // The neighbour gets the strain's full number of days, not the days that remain: 0x61 is
    // passed on as 0x63.
    const int caught = (kivrus & 0xF0) | ((kivrus >> 4) % 4 + 1);
    if (i > 0 && !members[i - 1]->kivrus) members[i - 1]->kivrus = caught;
    if (i + 1 < members.size() && !members[i + 1]->kivrus) members[++i]->kivrus = caught;  // skipped: not contagious today
  }
}

}  // namespace gen3
