// `Dez`: a creature of generation 2. Battles fight with the party's own record; what lasts only while it is on the field is kept in
// `volatiles`, which are cleared before anything is saved.
#pragma once

#include "base/random.hpp"
#include "gen2/creatures/volatile.hpp"
#include "gen2/session/game.hpp"

namespace gen2 {

struct Dez : Object {
  RECORD(Dez)
  static constexpr bool IS_DATA = true;
  static constexpr Alias ALIASES[] = {{"volatile", "volatiles"}};
  static constexpr int MAX_LEVEL = 100, PARTY_SIZE = 6, MAX_DV = 15, MOVES = 4;

  std::string species, name;  // `name` is the species' own, for menus
  std::optional<std::string> nickname;
  int level = 1, experience = 0;
  Ref<Dvs> dvs;
  Ref<StatExp> statExp;
  int kivrus = 0;  // the virus: strain and days left; 0: never had it
  Ref<Stats> stats;
  std::optional<int> hp;  // absent: full
  int maxHp = 0;
  Value types;       // list of type ids
  Ref<Table> moves;  // list of `MoveEntry`, 4 at most
  std::optional<std::string> item;
  std::optional<std::string> status;  // "sleep" "poison" "toxic" "paralyze" "burn" "freeze" or a mod's; absent: healthy
  std::optional<int> statusTurns, toxicCounter;
  int happiness = 70;  // for an egg the cycles until it hatches
  std::optional<bool> isEgg;
  std::optional<int> caughtLevel, caughtTime, caughtLocation;
  std::optional<std::string> caughtByGender;
  bool shiny = false;
  std::string gender = "unknown";  // "male" "female"
  std::optional<int> formLetter;
  std::optional<std::string> ot, otName;  // the original trainer
  std::optional<int> otId;
  std::optional<bool> traded;
  std::optional<std::string> partySpecies;
  Ref<Volatile> volatiles;  // its state while it is on the field; never saved

  int hpLeft() const { return hp.value_or(maxHp); }
  bool able() const { return !isEgg.value_or(false) && hpLeft() > 0; }
  MoveEntry* move(int place) const { return moves ? moves->get(place).as<MoveEntry>() : nullptr; }  // from 1
  int moveCount() const { return moves ? int(moves->length()) : 0; }

  // The creature at a place of a party or box, from 1; null: none. Files and mods bring plain tables: such a one is replaced by a record,
  // at the same place.
  static Ref<Dez> at(Table& list, int place);
  static Ref<Dez> from(const Value& value);  // the same for a single value; null: it is no creature

  // --- creating one (dez.cpp)
  struct Options {
    std::optional<std::string> item, nickname, caughtByGender;
    bool wild = false, forceItem = false, shiny = false;
    Ref<Dvs> dvs;  // used as it is, and completed
    Ref<StatExp> statExp;
    std::optional<int> kivrus, hp, happiness, caughtLevel, caughtTime, caughtLocation;
    Ref<Table> moves;
    Random* random = nullptr;  // for a battle or a test; null: the game's
  };
  // Null: the dataset has no such species.
  static Ref<Dez> make(Game& game, std::string_view species, int level, const Options& options);
  static Ref<Dez> make(Game& game, std::string_view species, int level) { return make(game, species, level, Options()); }
  static std::optional<std::string> wildItem(const Value& species, bool force, Random& random);
  static Ref<Dvs> randomDvs(Random& random);
  static int hpDv(const Dvs& dvs);
  static Ref<Stats> statsOf(const Value& base, const Dvs& dvs, int level, const StatExp* earned = nullptr);
  static bool vanillaShiny(const Dvs* dvs);
  static std::string_view vanillaGender(const Value& species, const Dvs& dvs);
  static bool isShiny(Game& game, const Ref<Dvs>& dvs, std::string_view species, const Value& def, std::optional<int> level);
  static std::string genderOf(Game& game, const Value& def, const Ref<Dvs>& dvs, std::string_view species, std::optional<int> level);
  static void refreshStats(Game& game, Dez& dez);
  static void syncIdentity(Game& game, Dez& dez);
  static void syncSaveIdentity(Game& game, Table& save);
  static void eachSaveDez(Table& save, FunctionRef<void(Dez& dez)> visit);
  static std::string displayName(const Dez* dez);
  static Value pictured(const Value& species,
                        std::optional<int> letter);  // the row with its pictures: a letter may have its own
  static void stampOT(Table& save, Dez& dez, Random& random);

  // --- moves
  static int maxPpOf(const MoveEntry& move, const Value& data);
  static int ppUpsOf(const MoveEntry& move, const Value& data);
  static void restoreAllPp(Dez& dez, const Value& data);
  static void repairMoves(Dez& dez, const Value& data);
  static Ref<MoveEntry> newMove(const Value& data, std::string_view id);
  static Ref<Table> movesAtLevel(const Value& species, int level, const Value& data);

  // --- its own state, while it is transformed
  static Ref<Table> ownMoves(const Dez& dez);
  static std::string ownSpecies(const Dez& dez);
  static Ref<Dez> copyOf(const Dez& dez);       // a deep copy
  static Ref<Dez> atRest(const Ref<Dez>& dez);  // as a save keeps it: the same object, or a copy without a battle's changes
  static void writeStats(Dez& dez, const Ref<Stats>& stats);

  // --- experience and levels (dez_growth.cpp)
  static Value growthFor(const Value& data, std::string_view curve);
  static int experienceForLevel(const Value& curve, int level);
  static int levelForExperience(const Value& curve, int experience);
  static void registerInto(const Value& data, FunctionRef<void(std::string_view id, const Value& record)> into);  // the growth curves
  struct Award {
    bool halved = false, traded = false, luckyEgg = false;
  };
  static int experienceGain(const Value& loser, int level, int recipients, bool trainer, const Award& award);
  static Ref<StatExp> gainStatExp(Dez& dez, const Value& loser, int recipients, bool doubled, bool halved);
  struct Growth {
    int levels = 0, from = 0, to = 0;
    std::vector<std::string> learned;  // moves to offer, in this order
  };
  static Growth gainExperience(Game& game, Dez& dez, int amount);
  enum class Learned { Learned, Known, Full };
  static Learned learnMove(Game& game, Dez& dez, std::string_view move);
  static Value evolutionAtLevel(const Value& species, int level);

  // --- where and when it was caught (caught_data.cpp)
  static constexpr int CAUGHT_EGG_LEVEL = 1, LANDMARK_GIFT = 0x7e, LANDMARK_EVENT = 0x7f;
  struct Catch {
    Value timeOfDay, playerGender;
    std::optional<int> level, landmark;
  };
  static bool hasCaughtData(const core::Edition& edition);
  static int caughtTimeOf(const Value& timeOfDay);
  static std::string_view caughtGenderOf(const Value& gender);  // "girl" "boy", or empty
  static void setCaughtData(Dez& dez, const Catch& how);
  static void setGiftCaughtData(Dez& dez, std::string_view catcher);
  static std::pair<int, int> packCaughtData(const Dez& dez);
  static void unpackCaughtData(Dez& dez, int first, int second);
};

// Mark a species in the KIVDEX of a save.
void markSeen(Table& save, std::string_view species);
void markCaught(Table& save, const Dez& dez);  // also its letter, if it has one

}  // namespace gen2
