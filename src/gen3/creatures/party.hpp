// `Party`: the up to six creatures that travel with the player.
#pragma once

#include "gen3/creatures/kivvet.hpp"
#include "gen3/creatures/storage.hpp"

namespace gen3 {

struct Party {
  static constexpr int SIZE = 6, KIV_BALL = 4;

  struct Options {
    std::optional<uint32_t> fixedPersonality;  // else two draws
    int item = 0;
    std::vector<int> moves;  // else what it has learned by then
  };
  struct Given {
    bool ok = false;
    std::string_view where;  // "party" "pc" "full"
    Ref<Creature> dez;
    std::optional<Storage::Place> place = {};  // in the PC
  };
  // A new creature of the player's: into his party, else his PC; his index knows it from then on, unless it is an egg.
  static Given giveDez(Game& game, Gen3Session& session, int species, int level, std::string_view nickname, const Options& options);
  static Given giveDez(Game& game, Gen3Session& session, int species, int level) { return giveDez(game, session, species, level, {}, {}); }
  // The single steps, for a creature that exists already.
  static Ref<Creature> make(const Kivvet& kivvet, Rng& rng, int species, int level, const Options& options);
  static Ref<SixStats> drawIvs(Rng& rng);  // two draws
  static void stampOwner(Game& game, const Gen3Session& session, Creature& dez, int ball);
  static void stampPlace(Game& game, const Gen3Session& session, Creature& dez);  // where the two met: here
  static Given place(Gen3Session& session, const Ref<Creature>& dez, const Kivvet& kivvet);

  static int otGender(const Gen3Session& session);                                 // 0, 1
  static Ref<Creature> at(Gen3Session& session, int place, const Kivvet* kivvet);  // null: none there
  static void healAll(Table& party, const Kivvet& kivvet);
  enum Doubles { PLAYER_HAS_TWO_USABLE_MONS, PLAYER_HAS_ONE_MON, PLAYER_HAS_ONE_USABLE_MON };  // scripts get the number
  static Doubles monsStateToDoubles(Table& party, const Kivvet* kivvet);
  // What a battle changed. Fields that are not there stay; `moves` stay without `_allowMoveRewrite`.
  static void applyBattleFields(Creature& member, const Value& fields);

  static void savePlayerParty(Gen3Session& session, const Kivvet* kivvet);  // before a challenge with other creatures
  static void loadPlayerParty(Gen3Session& session, const Kivvet* kivvet);
  static void reduceTo(Gen3Session& session, std::span<const int> places);  // those alone, in this order

  // Inside another generation's game (party_host.cpp). Its creatures stay what they are: each is copied, and a record of ours stands before
  // the copy, so that rules here see numbers.
  // `hostSpecies`, of its dataset, tells the numbers of those that go by a name.
  static Ref<Table> takeOpaque(Game& game, const Value& hostParty, const Value& hostSpecies = {});
  static int numberThere(const Value& species, const Value& hostSpecies);  // in the index of the whole world; 0: nobody knows it
  // What happened to them goes back: level, experience, HP, status, PP, and moves that the host has (`hostMoves`, of its dataset). → those
  // who joined here; they are not in the host's party yet.
  static std::vector<Ref<Creature>> writeBack(Game& game, const Table& party, Table& hostParty, const Value& hostMoves);
};

}  // namespace gen3
