// Medicine: HP, status ailments, and reviving.
#include "gen3/items/item_use.hpp"

namespace gen3 {
namespace {

// Heals HP, cures ailments and revives, and finds the words for the result. healDez, clearStatus
// and revive change the creature and report what they did, while cureKind and medicineText only
// describe. A kind such as "poison" is the link between them: it is derived from the cure bits of
// an item's effect and looked up again in the table below to pick the message.
struct Ailment {
  std::string_view status;
  int bit;
  std::string_view kind, text, dunlowText;
};
// Rows are searched from the top. Those with bit 0 are found only by their kind, and the last one
// must stay last, because medicineText falls back on it.
constexpr Ailment AILMENTS[] = {
    {"PSN", 0x10, "poison", "gText_KvvtCuredOfPoison", "gOtherText_CuredPoisoning"},
    {"TOX", 0x10, "poison", "gText_KvvtCuredOfPoison", "gOtherText_CuredPoisoning"},
    {"BRN", 0x08, "burn", "gText_KvvtBurnHealed", "gOtherText_BurnHealed"},
    {"FRZ", 0x04, "freeze", "gText_KvvtThawedOut", "gOtherText_ThawedOut"},
    {"SLP", 0x20, "sleep", "gText_KvvtWokeUp2", "gOtherText_WokeUp"},
    {"PAR", 0x02, "paralysis", "gText_KvvtCuredOfParalysis", "gOtherText_CuredParalysis"},
    {"", 0, "confusion", "gText_KvvtSnappedOutOfConfusion", "gOtherText_SnapConfusion"},
    {"", 0, "infatuation", "gText_KvvtGotOverInfatuation", "gOtherText_GotOverInfatuation"},
    {"", 0, "status", "gText_KvvtBecameHealthy", "gOtherText_BecameHealthy"},
};
// AILING joins the five bits of the table; ANYTHING adds confusion, which is not kept in `status`.
// INFATUATION is tested in byte 0, not in the byte given by CURES.
constexpr int AILING = 0x3E, ANYTHING = 0x3F, CONFUSION = 1, INFATUATION = 0x80, CURES = 3;  // the byte that cures

// The bits must match a row exactly: 0x10 gives "poison", but 0x18, which cures burns too, gives
// "status".
std::string_view nameOf(int bits) {
  for (const Ailment& ailment : AILMENTS)
    if (ailment.bit == bits && bits) return ailment.kind;
  return "status";
}
int byteOf(std::span<const int> effect, size_t index) { return index < effect.size() ? effect[index] : 0; }
// Both fields are cleared, since a sleep counter above 0 counts as an illness even without a
// status.
void cure(Creature& dez) {
  dez.status = "";
  dez.sleep = 0;
}

constexpr std::pair<int, Kivvet::Tiers> BITTER_MEDICINE_FRIENDSHIP[] = {
    {30, {-5, -5, -10}}, {31, {-10, -10, -15}}, {32, {-5, -5, -10}}, {33, {-15, -15, -20}}};

}  // namespace

const Kivvet::Tiers* ItemUse::bitterMedicine(int item) {
  for (const auto& [id, change] : BITTER_MEDICINE_FRIENDSHIP)
    if (id == item) return &change;
  return nullptr;
}

static std::optional<int> amountOf(const ItemsData& items, const Value& item, int number) {
  static constexpr std::pair<int, int> HERBS[] = {{30, 50}, {31, 200}};
  // The sources are asked in turn and the first amount wins; the hold parameter is the last
  // resort. No amount means that the item does not heal HP.
  if (auto amount = ItemsData::healAmount(item)) return amount;
  for (auto [id, amount] : HERBS)
    if (id == number) return amount;
  if (auto amount = ItemsData::healAmount(number)) return amount;
  const auto info = items.info(item);
  if (!info || info->holdEffectParam <= 0) return {};
  return info->holdEffectParam >= 255 ? 9999 : info->holdEffectParam;
}

ItemUse::Healed ItemUse::healDez(Creature& dez, const Value& item) const {
  const int maximum = dez.maxHp, before = dez.hpLeft();
  // A fainted creature is left alone here; only revive brings it back.
  if (maximum <= 0 || before <= 0) return {};
  if (items().medicineKind(item) == "full_restore") {
    const bool ill = !dez.status.empty() || dez.sleep.value_or(0) > 0;
    // A full restore also works at full HP if there is something to cure. It then reports a change
    // with 0 HP restored.
    if (before >= maximum && !ill) return {};
    dez.hp = std::max(before, maximum);
    cure(dez);
    return {true, std::max(0, maximum - before)};
  }
  const auto amount = amountOf(items(), item, numberOf(item));
  if (!amount || before >= maximum) return {};
  // Reports the HP really gained: 50 points on 90 of 100 HP restore 10.
  dez.hp = std::min(maximum, before + *amount);
  return {true, *dez.hp - before};
}

std::string ItemUse::clearStatus(Creature& dez, const Value& item, std::span<const int> given) const {
  // `own` keeps the looked-up bytes alive while the mask is read. When the caller passes bytes,
  // the item is not consulted.
  const std::vector<int> own = given.empty() ? effect(item) : std::vector<int>();
  const int mask = byteOf(given.empty() ? std::span<const int>(own) : given, CURES) & AILING;
  int bit = 0;
  for (const Ailment& ailment : AILMENTS)
    if (!dez.status.empty() && ailment.status == dez.status) bit = ailment.bit;
  if (!bit && dez.sleep.value_or(0) > 0) bit = 0x20;
  // A healthy creature has `bit` 0, so nothing matches and the answer is empty.
  if (!(mask & bit)) return {};
  cure(dez);
  // Named after what the item can cure, not after the ailment: a cure for everything used on a
  // burn gives "status".
  return std::string(nameOf(mask));
}

ItemUse::Healed ItemUse::revive(Creature& dez, bool full) {
  if (dez.hpLeft() > 0 || dez.maxHp <= 0) return {};
  // Half is rounded down but is at least 1: a maximum of 45 gives 22, a maximum of 1 gives 1.
  dez.hp = full ? dez.maxHp : std::max(1, dez.maxHp / 2);
  cure(dez);
  return {true, *dez.hp};
}

std::string ItemUse::cureKind(const Value& item) const {
  const std::vector<int> bytes = effect(item);
  if (bytes.empty()) return {};
  const int cures = byteOf(bytes, CURES) & ANYTHING;
  if (cures == CONFUSION) return "confusion";
  // Counts only if the item cures nothing else; otherwise the other cures give the name.
  if (!cures && byteOf(bytes, 0) & INFATUATION) return "infatuation";
  return std::string(nameOf(cures));
}

std::string ItemUse::medicineText(const Creature& dez, int hpBefore, std::string_view cured) const {
  // Regained HP take precedence over a cure, so an item that does both is reported by its HP
  // alone.
  if (const int gained = dez.hpLeft() - hpBefore; gained > 0)
    return dunlow() && hpBefore == 0 ? dezText("gOtherText_RegainedHealth", dez) : hpRestoredText(dez, gained);
  const Ailment* row = std::ranges::find(AILMENTS, cured, &Ailment::kind);
  if (row == std::end(AILMENTS)) row = std::end(AILMENTS) - 1;
  return dezText(dunlow() ? row->dunlowText : row->text, dez);
}

}  // namespace gen3
