// `Party`: the up to six creatures that travel with the player.
#pragma once

#include "gen3/creatures/kivvet.hpp"
#include "gen3/creatures/storage.hpp"

namespace gen3 {

struct Party {
  static constexpr int SIZE = 6, KIV_BALL = 4;

  struct Options {
    std::optional<uint32_t> fixedPersonality;  // otherwise two random numbers
    int item = 0;
    std::vector<int> moves;  // empty: the moves learned by this level
  };
  struct Given {
    bool ok = false;
    std::string_view where;  // "party" "pc" "full"
    Ref<Creature> dez;
    std::optional<Storage::Place> place = {};  // set if it went into the PC
  };
  // Gives the player a new creature, into the party or else the PC, and registers it in the index unless it is an egg.
  static Given giveDez(Game& game, Gen3Session& session, int species, int level, std::string_view nickname, const Options& options);
  static Given giveDez(Game& game, Gen3Session& session, int species, int level) { return giveDez(game, session, species, level, {}, {}); }
  // The single steps of `giveDez`.
  static Ref<Creature> make(const Kivvet& kivvet, Rng& rng, int species, int level, const Options& options);
  static Ref<SixStats> drawIvs(Rng& rng);  // draws two random numbers
  static void stampOwner(Game& game, const Gen3Session& session, Creature& dez, int ball);
  static void stampPlace(Game& game, const Gen3Session& session, Creature& dez);  // sets the current map as the place where it was met
  static Given place(Gen3Session& session, const Ref<Creature>& dez, const Kivvet& kivvet);

  static int otGender(const Gen3Session& session);                                 // 0, 1
  static Ref<Creature> at(Gen3Session& session, int place, const Kivvet* kivvet);  // null: empty
  static void healAll(Table& party, const Kivvet& kivvet);
  enum Doubles { PLAYER_HAS_TWO_USABLE_MONS, PLAYER_HAS_ONE_MON, PLAYER_HAS_ONE_USABLE_MON };  // scripts use the numbers
  static Doubles monsStateToDoubles(Table& party, const Kivvet* kivvet);
  // Copies what a battle has changed. Missing fields stay unchanged, and so do `moves` without `_allowMoveRewrite`.
  static void applyBattleFields(Creature& member, const Value& fields);

  static void savePlayerParty(Gen3Session& session, const Kivvet* kivvet);  // before a challenge with other creatures
  static void loadPlayerParty(Gen3Session& session, const Kivvet* kivvet);
  static void reduceTo(Gen3Session& session, std::span<const int> places);  // keeps only these, in this order

  // --- parties of another generation's game (party_host.cpp)
  // A record of this generation for each creature of the party, with a copy of the original in `host`. `hostSpecies`: the species of the
  // other game's dataset, for creatures that are given by name.
  static Ref<Table> takeOpaque(Game& game, const Value& hostParty, const Value& hostSpecies = {});
  static int hostSpeciesNumber(const Value& species, const Value& hostSpecies);  // the national number; 0: unknown
  // Writes level, experience, HP, status, PP and moves back to the originals, with only those moves that are in the other game's dataset
  // (`hostMoves`). → creatures that joined here, which are not in the host's party yet.
  static std::vector<Ref<Creature>> writeBack(Game& game, const Table& party, Table& hostParty, const Value& hostMoves);
};

}  // namespace gen3
