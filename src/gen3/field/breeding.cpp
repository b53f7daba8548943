// Whether two creatures can breed, and the egg that waits at the daycare.
#include "gen3/field/breeding.hpp"

#include "gen3/creatures/kivvet.hpp"
#include "gen3/field/daycare.hpp"
#include "gen3/field/field.hpp"
#include "gen3/items/items_data.hpp"

namespace gen3 {

static constexpr int NO_EGGS_GROUP = 15, UNIVERSAL_PARTNER_GROUP = 13, HALF = 32767,
                     WHOLE = 65535;  // egg groups; thresholds of a random number

Rng& Breeding::rng() const { return field_.game.rng; }

int Breeding::speciesAt(const Ref<Table>& record, int place) const {
  // Places count from 1; an empty one gives 0.
  const Ref<Creature> dez = daycare_.dez(record, place);
  return dez ? dez->species : 0;
}

std::string_view Breeding::genderOf(const Creature* dez) const {
  // "U" also covers an empty place, and builtInCompatibility refuses it for ordinary pairs.
  return dez && field_.game.kivvet ? field_.game.kivvet->gender(dez->species, dez->personality) : "U";
}

int Breeding::heldItemAt(const Ref<Table>& record, int place) const {
  const Ref<Creature> dez = daycare_.dez(record, place);
  return dez ? int(dez->heldItem) : 0;
}

// --- the pair

std::array<int, 2> Breeding::eggGroups(int species) const {
  const Value meta = field_.game.kivvet ? field_.game.kivvet->speciesMeta(species) : Value();
  // A species without data falls into the group that has no eggs, so it never breeds.
  return {meta["eggGroup1"].whole(NO_EGGS_GROUP), meta["eggGroup2"].whole(NO_EGGS_GROUP)};
}

int Breeding::builtInCompatibility(const Creature* one, const Creature* other) const {
  if (!one || !other) return PARENTS_INCOMPATIBLE;
  const auto a = eggGroups(one->species), b = eggGroups(other->species);
  // Only the lower 16 bits of the trainer's number are compared, and parents from one trainer
  // score a level lower throughout.
  const bool sameTrainer = (one->otId.value_or(0) & 0xFFFF) == (other->otId.value_or(0) & 0xFFFF);  // without the secret half
  if (a[0] == NO_EGGS_GROUP || b[0] == NO_EGGS_GROUP || (a[0] == UNIVERSAL_PARTNER_GROUP && b[0] == UNIVERSAL_PARTNER_GROUP))
    return PARENTS_INCOMPATIBLE;
  // With exactly one universal partner neither gender nor a shared group matters, so this has to
  // come before those tests.
  if (a[0] == UNIVERSAL_PARTNER_GROUP || b[0] == UNIVERSAL_PARTNER_GROUP)
    return sameTrainer ? PARENTS_LOW_COMPATIBILITY : PARENTS_MED_COMPATIBILITY;
  const std::string_view left = genderOf(one), right = genderOf(other);
  if (left == right || left == "U" || right == "U") return PARENTS_INCOMPATIBLE;
  // One group in common is enough, whether it is the first or second of either parent.
  if (a[0] != b[0] && a[0] != b[1] && a[1] != b[0] && a[1] != b[1]) return PARENTS_INCOMPATIBLE;
  if (one->species == other->species) return sameTrainer ? PARENTS_MED_COMPATIBILITY : PARENTS_MAX_COMPATIBILITY;
  return sameTrainer ? PARENTS_LOW_COMPATIBILITY : PARENTS_MED_COMPATIBILITY;
}

// Turns a level into the 0..255 scale that hooks see. fromModScale maps each of these values back
// to its level: 177 and 128 both lie in 70..229 and give the medium one.
int Breeding::toModScale(int level, bool sameSpecies) {
  switch (level) {
    case PARENTS_MAX_COMPATIBILITY:
      return 254;
    case PARENTS_MED_COMPATIBILITY:
      return sameSpecies ? 177 : 128;
    case PARENTS_LOW_COMPATIBILITY:
      return 51;
    default:
      return 0;
  }
}

int Breeding::fromModScale(int shared) {
  // 255 counts as incompatible just as 0 does, so 254 is the highest useful answer.
  if (shared <= 0 || shared >= 255) return PARENTS_INCOMPATIBLE;
  if (shared < 70) return PARENTS_LOW_COMPATIBILITY;
  return shared < 230 ? PARENTS_MED_COMPATIBILITY : PARENTS_MAX_COMPATIBILITY;
}

int Breeding::compatibility(const Ref<Table>& record, bool dayCare) {
  Game& game = field_.game;
  const Ref<Creature> one = daycare_.dez(record, 1), other = daycare_.dez(record, 2);
  auto shared = [&](const Creature* a, const Creature* b) {
    return toModScale(builtInCompatibility(a, b), a && b && a->species == b->species);
  };
  int level = builtInCompatibility(one.get(), other.get()), scale = shared(one.get(), other.get());
  // A hook may replace the result. An answer that is not a number leaves the built-in level;
  // others are rounded down and clamped, so 69.9 becomes 69 and a low level, and 300 becomes 255
  // and incompatible.
  if (game.runtime.wantsHook(events::Hook::BreedingCompatibility)) {
    auto creature = [](const Ref<Creature>& dez) { return dez ? Value(dez) : Value(); };
    const Value context[] = {Value(table({{"data", game.data}, {"dez1", creature(one)}, {"dez2", creature(other)}, {"dayCare", dayCare}}))};
    const Results answer = game.runtime.call(
        events::Hook::BreedingCompatibility,
        [&](Args arguments) -> Results {
          const Value asked = argument(arguments, 0);
          // The creatures come from the hook's argument, not from the daycare, so a hook can ask
          // about a pair it has changed.
          const Ref<Creature> a = Creature::from(asked["dez1"], game.kivvet), b = Creature::from(asked["dez2"], game.kivvet);
          return Value(shared(a.get(), b.get()));
        },
        context);
    if (const auto number = ItemsData::asNumber(answer[0])) {
      scale = int(std::clamp(std::floor(*number), 0.0, 255.0));
      level = fromModScale(scale);
    }
  }
  // Only questions about the daycare update the remembered value; it is the scale, not the level.
  if (dayCare) daycareCompatibility_ = scale;
  return level;
}

// --- the egg at the daycare

int Breeding::pendingEggFlag() const {
  constexpr int KESTMAR = 0x266;
  const Game& game = field_.game;
  return game.profile().dunmere() ? int(game.constantSet().require("flags", "FLAG_PENDING_DAYCARE_EGG")) : KESTMAR;
}

// Tried once every 256 steps of the second creature.
bool Breeding::tryProduceEgg(const Ref<Table>& record, int count) {
  if (!record || count != Daycare::DAYCARE_DEZ_COUNT || Daycare::isEggPending(record)) return false;
  // True at 255, 511, 767 and so on. On other steps the function leaves before it draws a random
  // number.
  if (record->get("steps")[2].whole() % 256 != 255) return false;
  const int level = compatibility(record, true);
  // The roll runs from 0 to 100 and must stay below the level: a draw of 32768 gives 50, which
  // level 51 beats and level 50 does not.
  if (level <= rng().Random() * 100 / WHOLE) return false;
  triggerPendingEgg(record);
  return true;
}

uint32_t Breeding::triggerPendingEgg(const Ref<Table>& asked) {
  const Ref<Table> record = asked ? asked : daycare_.state();
  if (!record) return 0;
  const Game& game = field_.game;
  // The remainder plus 1 gives 1..65534, so this personality is never 0.
  const uint32_t personality = game.profile().dunmere() ? dunmerePersonality(record) : uint32_t(rng().Random()) % (WHOLE - 1) + 1;
  record->set("offspringPersonality", personality);
  record->set("eggPending", true);
  game.flags.setFlag(Value(game.session), pendingEggFlag(), true);
  return personality;
}

// Picks the parent whose nature the egg may take: the female, or a universal partner in her stead,
// or one of two partners by a draw. That parent must hold the Everstone, and even then it works
// only half the time. The draws happen only when needed, so changing their order shifts later
// random numbers.
std::optional<int> Breeding::parentToInheritNature(const Ref<Table>& record) {
  std::optional<int> parent;
  int partners = 0;
  for (int place = 1; place <= Daycare::DAYCARE_DEZ_COUNT; ++place)
    if (genderOf(daycare_.dez(record, place).get()) == "F") parent = place;
  for (int place = 1; place <= Daycare::DAYCARE_DEZ_COUNT; ++place)
    if (speciesAt(record, place) == UNIVERSAL_PARTNER) {
      parent = place;
      ++partners;
    }
  if (partners == Daycare::DAYCARE_DEZ_COUNT) parent = rng().Random() >= HALF ? 1 : 2;
  if (!parent || heldItemAt(record, *parent) != field_.game.constantSet().require("items", "ITEM_EVERSTONE")) return {};
  return rng().Random() < HALF ? parent : std::nullopt;
}

uint32_t Breeding::dunmerePersonality(const Ref<Table>& record) {
  constexpr int TRIES = 2401;
  // The second generator starts from the current logic step, so the upper half of the personality
  // depends on when the egg appears.
  rng().SeedRng2(uint32_t(field_.game.logicStep));
  const std::optional<int> parent = parentToInheritNature(record);
  if (!parent) {
    const uint32_t high = rng().Random2();
    return high << 16 | (uint32_t(rng().Random()) % (WHOLE - 1) + 1);
  }
  const int nature = Kivvet::natureId(daycare_.dez(record, *parent)->personality);
  uint32_t personality = 0;
  // Rolls both halves until the nature matches. The low half may be 0 here, hence the test that
  // the whole is not. If all 2401 tries miss, the last roll stands.
  for (int i = 0; i < TRIES; ++i) {
    const uint32_t high = rng().Random2();
    personality = high << 16 | rng().Random();
    if (personality && Kivvet::natureId(personality) == nature) break;
  }
  return personality;
}

void Breeding::removeEgg(const Ref<Table>& record) {
  record->set("offspringPersonality", 0);
  record->set("stepCounter", 0);
  record->set("eggPending", false);
  // The remembered compatibility goes along with the egg. The flag that triggerPendingEgg sets is
  // not changed here.
  daycareCompatibility_.reset();
}

}  // namespace gen3
