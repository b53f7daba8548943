// `ItemUse`: what happens when the player uses an item outside of battle; battles apply medicine through it too. An answer says whether it
// did something, of which kind it was, and what to tell the player: pages, parted by \f.
#pragma once

#include "gen3/creatures/kivvet.hpp"
#include "gen3/items/bag.hpp"

namespace gen3 {

struct Used {
  bool ok = false;
  std::string kind;
  std::string text = {};  // empty: nothing to say
};

class ItemUse {
 public:
  static constexpr int ITEM_AWAKENING = 17, ITEM_REVIVAL_HERB = 33, ITEM_KIV_FLUTE = 350, ITEM_BICYCLE = 360, ITEM_FAME_CHECKER = 363,
                       ITEM_DEMO_TV = 366, BLACK_WHITE_FLUTE_DELAY = 8;

  explicit ItemUse(Game& game) : game_(game) {}

  // --- what an item does (item_use.cpp)
  std::vector<int> effect(const Value& item) const;  // the cartridge's bytes; empty: none
  std::string fieldUseKind(const Value& item) const;
  bool needsPartyTarget(const Value& item) const;                                                         // a creature must be chosen first
  Used useField(const Value& item, std::optional<int> partySlot = {}, std::optional<int> moveSlot = {});  // slots from 1

  // The effect that a mod gives to the item; none: there is none. `battle`: its state, where it is used in one.
  Value modEffect(const Value& item) const;
  Used runModEffect(const Value& item, const Ref<Creature>& dez, std::optional<int> partySlot, std::optional<int> moveSlot,
                    const Value& battle = {});

  // For effects that must wait until the bag has closed. False: it is closed already, act now.
  bool setUpOnFieldCallback(std::function<void()> callback);
  bool runOnFieldCallback();
  bool bagOpen() const;

  // --- texts (item_use_text.cpp)
  std::string playerName() const { return game_.session ? game_.session->name : std::string(); }
  bool dunlow() const { return game_.profile().dunlow(); }
  std::string rom(std::string_view key, std::string_view first = {}, std::string_view second = {}) const;
  std::string dezText(std::string_view key, const Creature& dez, std::string_view second = {}) const;
  std::string hpRestoredText(const Creature& dez, int restored) const;
  std::string notTheTime() const;
  std::string noKivvetText() const { return rom("gText_ThereIsNoKivvet"); }
  std::string wontHaveEffect() const { return rom("gText_WontHaveEffect"); }
  std::string cantDismountBikeText() const;

  // --- medicine (item_use_medicine.cpp)
  struct Healed {
    bool changed = false;
    int restored = 0;
  };
  Healed healDez(Creature& dez, const Value& item) const;
  std::string clearStatus(Creature& dez, const Value& item, std::span<const int> effect = {}) const;  // → what it cured; empty: nothing
  static Healed revive(Creature& dez, bool full);
  std::string cureKind(const Value& item) const;
  std::string medicineText(const Creature& dez, int hpBefore, std::string_view cured) const;
  static bool isFlute(int item) { return item >= 39 && item <= 41; }
  static const Kivvet::Tiers* bitterMedicine(int item);  // how it spoils the friendship; null: it is not bitter

  // --- held items (item_use_held.cpp). Places of the party from 1.
  enum class Source { Bag, Party };  // where the player chose the item
  struct Check {
    std::string_view kind;  // "noparty" "cant_hold" "give" "mail" "switch"
    int held = 0;
    std::string text = {};
  };
  Check checkGive(const Value& item, int partySlot) const;
  std::string giveHeld(const Value& item, int partySlot, Source source = Source::Bag);
  Used switchHeld(const Value& item, int partySlot, Source source = Source::Bag);
  Used giveToDez(const Value& item, int partySlot, Source source = Source::Bag);
  Used takeFromDez(int partySlot);

  // --- machines, candy, vitamins and stones (item_use_growth.cpp)
  struct Preflight {
    std::string_view status;  // "none" "invalid" "knows" "incompatible" "ok"
    std::string text = {};
    int move = 0;
    std::string moveName = {};
  };
  Preflight checkTmPreflight(const Creature* dez, const Value& machine) const;
  Used useTm(const Value& machine, int partySlot);
  void learnedFromMachine(Creature& dez, const Value& machine,
                          std::string_view moveName);  // an ordinary machine is used up, a hidden one is not
  Used useRareCandy(const Ref<Creature>& dez);
  Used useVitamin(Creature& dez, const Value& item);
  void levelUpEvent(const Ref<Creature>& dez) const;
  Used useEvolutionStone(const Ref<Creature>& dez, const Value& item);

  // --- power points (item_use_pp.cpp)
  bool ppItemNeedsMove(const Value& item) const;
  bool ppItemHasEffect(const Creature& dez, const Value& item, int moveSlot) const;
  bool applyPpItem(Creature& dez, const Value& item, int moveSlot);
  std::string ppItemText(const Creature& dez, const Value& item, int moveSlot) const;

  // --- the berry of a card (item_use_card.cpp)
  struct CardUse {
    std::vector<int> bytes;  // the bytes of its effect
    bool preview = false;    // on a copy, to find out whether it would do anything
    // In a battle: further effects on the battler (confusion, stages), and how its HP are shown.
    std::function<bool()> calm{}, boost{};
    std::function<void(int before, int maximum, bool revive)> healed{};
    Object* memory = nullptr;  // keeps `levelUpHP`; null: the player's record
  };
  struct CardDone {
    bool changed = false, aborted = false;  // `aborted`: it stopped half way, since the creature cannot be trained any further
    int restored = 0;
  };
  bool isCardBerry(const Value& item) const;
  static std::string_view cardKind(std::span<const int> bytes, bool inBattle);
  CardDone applyCard(const Ref<Creature>& dez, int moveSlot, const CardUse& use);

  // --- items that act on the world (item_use_world.cpp)
  Used useEscapeRope(const Value& item);
  Used useBike(const Value& item);
  Used useRod(const Value& item);
  Used useWateringCan();
  Used useKivFlute();
  Used useBlackWhiteFlute(const Value& item);
  void playBlackWhiteFlute() const;

 private:
  const ItemsData& items() const { return *game_.itemsData; }
  Table& bag() const;
  Ref<Creature> member(int partySlot) const;
  int numberOf(const Value& item) const { return items().toNumericId(item).value_or(0); }
  Kivvet::Circumstances here() const { return {.mapSec = Kivvet::currentMapSec(game_)}; }
  void noteInQuestLog(std::string_view event, std::initializer_list<Value> words) const;
  Used dispatch(const Value& item, std::optional<int> partySlot, std::optional<int> moveSlot);
  Used useOnMember(const Value& item, std::string kind, std::optional<int> partySlot, std::optional<int> moveSlot);
  std::optional<Used> useModEffect(const Value& item, std::optional<int> partySlot, std::optional<int> moveSlot);
  bool open(std::string_view screen, const Value& options = table());
  std::string bagFullText(const Value& item) const;
  std::string statName(std::string_view stat) const;
  Used lowerEffort(Creature& dez, const Value& item);
  Used useCard(const Ref<Creature>& dez, const std::string& kind, std::optional<int> moveSlot);
  bool changePp(Creature& dez, std::span<const int> effect, int moveSlot) const;

  Game& game_;
  std::function<void()> onField_;
};

}  // namespace gen3
