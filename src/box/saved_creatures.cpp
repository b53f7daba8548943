/*
 * Takes creatures out of the party and boxes of a save and puts others in, hiding how each
 * generation stores them. `remove` and `insert` work on a deep copy and return it only if every
 * step succeeds, so a failure leaves nothing half done. Both reach slots through `inSlot`, which
 * knows both kinds of key, and `openBox`, which first brings an old save with a single box into
 * the form with several. `enterBox` and `leaveBox` adjust one creature's record and do not touch
 * the save.
 */
#include "box/saved_creatures.hpp"

#include <charconv>
#include <map>

#include "box/store_check.hpp"
#include "box/trainer_identity.hpp"
#include "creatures/letter_form.hpp"
#include "creatures/stats.hpp"
#include "gen2/creatures/boxes.hpp"
#include "gen2/creatures/mail.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/creatures/storage.hpp"

namespace box {
namespace {

using creatures::LetterForm;

constexpr int NO_MAIL = 255;

// Text counts only if all of it is a number: "3" gives 3, while "3a" and empty text give nothing.
// This is how slots are told from other fields of the same table.
std::optional<int> numberOf(const Value& value) {
  if (value.isNumber()) return value.whole();
  int number = 0;
  const std::string_view text = value.text();
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return !text.empty() && error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// A save without `boxes` has its single `box` read as box 1, and its other boxes as none.
Value placesOf(const Value& save, int generation, int box) {
  if (generation == 3) return save["storage"]["boxes"][box]["mons"];
  return save["boxes"].isTable() ? save["boxes"][box] : box == 1 ? save["box"] : Value();
}

// The creatures in order, with their slots. A slot can appear twice, as 3 and as "3".
std::multimap<int, Value> filled(const Value& places) {
  std::multimap<int, Value> there;
  if (const Table* rows = places.table())
    for (const auto& [key, dez] : *rows)
      if (const auto place = numberOf(key); place && dez.isTable()) there.emplace(*place, dez);
  return there;
}

// Renumbers from 1 in slot order: creatures at 1, "3" and 5 end up at 1, 2 and 3. Everything to be
// kept must be collected before `clear`, since the table is refilled in place.
void closeGaps(Table& places) {
  const auto there = filled(Ref<Table>(&places));
  std::vector<std::pair<Value, Value>> others;  // other fields of the table, such as those of mods
  for (const auto& [key, value] : places)
    if (!numberOf(key)) others.emplace_back(key, value);
  places.clear();
  for (const auto& [place, dez] : there) places.append(dez);
  for (const auto& [key, value] : others) places.set(key, value);
}

// In generation 2 mail can show in two ways: by the held item, or, for a party member, by a letter
// stored under its place in the save.
bool holdsMail(const Value& save, int generation, PcRef place, const Value& dez) {
  if (generation == 3) return numberOf(dez["mail"]).value_or(NO_MAIL) != NO_MAIL;
  return generation == 2 &&
         (gen2::Mail::isMail(dez["item"].text()) || (place.party && !SavedCreatures::inSlot(save["mail"]["party"], place.index).isNone()));
}

bool able(const Value& dez) { return !dez["isEgg"].truthy() && dez["hp"].number(1) > 0; }  // absent: full HP

}  // namespace

// --- reading

Value SavedCreatures::inSlot(const Value& places, int slot) {
  // If a slot exists under both keys, the number wins.
  const Value dez = places[slot];
  return dez.isNone() ? places[std::to_string(slot)] : dez;
}

// The text key has to go too. Otherwise emptying slot 3 would let `inSlot` find an old creature
// under "3".
void SavedCreatures::setSlot(Table& places, int slot, const Value& dez) {
  places.set(std::string_view(std::to_string(slot)), {});
  places.set(slot, dez);
}

std::string SavedCreatures::boxName(const Value& save, int generation, int box) {
  Value name = generation == 3 ? save["storage"]["boxes"][box]["name"] : Value();
  if (!name.isText()) name = save["boxNames"][box];
  return name.isText() ? std::string(name.text()) : "BOX " + std::to_string(box);
}

Value SavedCreatures::at(const Value& save, int generation, PcRef place) {
  const Value dez = inSlot(place.party ? save["party"] : placesOf(save, generation, place.box), place.index);
  return dez.isTable() ? dez : Value();
}

auto SavedCreatures::candidates(const Value& save, int generation) -> std::vector<Row> {
  std::vector<Row> rows;
  // `filled` puts entries of the same slot next to each other, so comparing with the last row is
  // enough to list a member only once.
  for (const auto& [index, dez] : filled(save["party"]))
    if (rows.empty() || rows.back().place.index != index) rows.push_back({{.party = true, .index = index}, dez, "Party"});
  for (int box = 1; box <= boxCount(generation); ++box)
    for (int slot = 1; slot <= slotCount(generation); ++slot) {
      const PcRef place{.box = box, .index = slot};
      if (const Value dez = at(save, generation, place); !dez.isNone()) rows.push_back({place, dez, boxName(save, generation, box)});
    }
  return rows;
}

// Missing numbers count as 0, so generation 3 with personality 7, `otId` 12 and no `otSecretId`
// gives "3|7|12|0". Earlier generations have no personality here; trainer and genes stand in for
// it, and without `dvs` or `otId` there is no identity.
std::string SavedCreatures::identity(int generation, const Value& dez) {
  auto number = [](const Value& value) { return "|" + (value.isNone() ? "0" : toText(value)); };
  std::string text = std::to_string(generation);
  if (generation == 3)
    return dez["personality"].isNumber() ? text + number(dez["personality"]) + number(dez["otId"]) + number(dez["otSecretId"]) : "";
  const Value dvs = dez["dvs"];
  if (!dvs.isTable() || dez["otId"].isNone()) return "";
  text += number(dez["otId"]) + "|" + TrainerIdentity::dezName(dez).value_or("");
  for (const char* gene : {"attack", "defense", "speed", "special"}) text += number(dvs[gene]);
  return text;
}

// --- entering and leaving a box. Typed records are used only to apply a game's rules; their result is copied field by field, as a save may
// have fields that they do not know.

void SavedCreatures::enterBox(const CatalogData& data, Table& dez) {
  if (data.generation == 1) return;
  for (const char* gone : {"status", "sleep", "statusTurns", "sleepTurns", "toxicCounter", "volatile", "volatiles"}) dez.set(gone, {});
  if (dez.get("maxHp").isNumber()) dez.set("hp", dez.get("maxHp"));
  if (data.generation == 2) {
    // The rules run on a deep copy, so only the PP copied back below reaches the record.
    const Ref<gen2::Dez> typed = gen2::Dez::from(deepCopy(Ref<Table>(&dez)));
    gen2::Boxes::enterBox(*typed, table({{"moves", data.moves}}));
    for (int place = 1; place <= typed->moveCount(); ++place)
      if (Table* move = dez.get("moves")[place].table()) {
        move->set("pp", typed->move(place)->pp);
        move->set("maxPp", typed->move(place)->maxPp);
      }
    return;
  }
  gen3::Kivvet rules;
  rules.tables.battleMoves = data.battleMoves;
  const Ref<gen3::Creature> typed = gen3::Creature::from(deepCopy(Ref<Table>(&dez)), &rules);
  // Status and HP are already reset at this point; a creature that cannot be typed or has no moves
  // just keeps its PP.
  if (!typed || !dez.get("moves").isTable()) return;
  gen3::Storage::fullHealDez(*typed, rules);
  // Only fields that the record already has are written, so no new ones appear in the save.
  for (const auto& [field, full] : {std::pair("pp", typed->pp), std::pair("maxPp", typed->maxPp)})
    if (dez.has(field)) dez.set(field, deepCopy(full));
}

// Generation 1 gets its stats filled in from the species, generation 2 loses its status and gets
// full HP, or 0 for an egg. Generation 3 leaves as it is.
void SavedCreatures::leaveBox(const CatalogData& data, Table& dez) {
  if (data.generation == 1) creatures::Stats::ensure(data.kivvet->get(dez.get("species")), dez);
  if (data.generation != 2) return;
  dez.set("status", {});
  dez.set("statusTurns", {});
  if (dez.get("isEgg").truthy())
    dez.set("hp", 0);
  else if (dez.has("maxHp"))
    dez.set("hp", dez.get("maxHp"));
}

// Eggs are not registered, so their species stays unrevealed.
void SavedCreatures::registerReceived(Table& save, int generation, const Value& dez) {
  if (dez["isEgg"].truthy()) return;
  const Value species = dez["species"];
  if (generation == 3) {
    const core::GameVersion versions;
    const gen3::Constants constants;
    if (!save.get("dex").isTable()) save.set("dex", gen3::Dex::record());
    gen3::Dex({.versions = versions, .constants = constants})
        .handleSetKivdexFlag(save.get("dex").table(), species, true, Catalog::personalityOf(dez));
    return;
  }
  for (const char* set : {"seen", generation == 1 ? "owned" : "caught"}) save.child("kivdex").child(set).set(species, true);
  if (generation == 1 || !(species == LetterForm::SPECIES)) return;
  const int letter = LetterForm::dezLetter(dez);
  Table& letters = save.child("formLetterDex");
  // Each letter is listed once, in the order in which it was first received.
  for (const auto& [place, known] : letters)
    if (known == letter) return;
  letters.append(letter);
}

// --- changing a copy

Table& SavedCreatures::openBox(Table& save, int generation, int box) {
  if (generation == 3) {
    Table& storage = save.child("storage");
    storage.insert("currentBox", 1);
    Table& boxes = storage.child("boxes");
    if (!boxes.get(box).isTable()) boxes.set(box, table({{"name", "BOX " + std::to_string(box)}, {"mons", table()}}));
    return boxes.get(box).table()->child("mons");
  }
  if (!save.get("boxes").isTable()) {  // a save from before there were several boxes
    // The old box becomes box 1. It is taken before `box` is emptied, and an empty list stands in
    // if there was none.
    const Value only = save.get("box");
    save.set("boxes", list({only.isTable() ? only : Value(list())}));
    save.set("box", {});
  }
  Table& boxes = save.child("boxes");
  if (!boxes.get(box).isTable()) boxes.set(box, list());
  return *boxes.get(box).table();
}

void SavedCreatures::clearMail(Table& save, int member) {
  if (Table* mail = save.get("mail")["party"].table()) setSlot(*mail, member, {});
}

// Letters are stored by party place, so they must move along with their owners. With members at 1
// and 3, the letter of 3 goes to 2. They are collected before `closeGaps`, because the old places
// are lost afterwards.
static void closeGapsInParty(Table& save, int generation) {
  const Value mail = generation == 2 ? save.get("mail")["party"] : Value();
  auto letters = list();
  int place = 0;
  for (const auto& [old, dez] : filled(save.get("party"))) letters->set(++place, SavedCreatures::inSlot(mail, old));
  closeGaps(SavedCreatures::party(save));
  if (mail.isTable()) save.get("mail").table()->set("party", letters);
}

Result<Ref<Table>> SavedCreatures::remove(const Value& save, int generation, const std::vector<PcRef>& refs) {
  const Ref<Table> next = deepCopy(save).table();
  bool fromParty = false;
  // Slots are only emptied in this loop; gaps are closed after it. Closing them at once would
  // shift the creatures behind, and a later ref to slot 4 would meet the one from slot 5.
  for (PcRef ref : refs) {
    const Value dez = at(next, generation, ref);  // none if the same place was named twice
    if (dez.isNone()) return fail("A selected Kivvet is missing.");
    if (holdsMail(next, generation, ref, dez)) return fail("Remove held mail before depositing.");
    setSlot(ref.party ? party(*next) : openBox(*next, generation, ref.box), ref.index, {});
    fromParty |= ref.party;
  }
  if (fromParty) {
    closeGapsInParty(*next, generation);
    const auto left = filled(next->get("party"));
    // Judged on what is left after all removals, so taking out several members together cannot
    // slip past the rule. An empty party fails as well.
    if (std::ranges::none_of(left, [](const auto& member) { return able(member.second); }))
      return fail("Keep at least one Kivvet able to battle in the party.");
  }
  // Boxes of generation 3 may have gaps and are left alone.
  if (generation != 3)
    for (int box = 1; box <= boxCount(generation); ++box)
      if (Table* places = placesOf(next, generation, box).table()) closeGaps(*places);
  return next;
}

Result<Ref<Table>> SavedCreatures::insert(const Value& save, int generation, int box, const std::vector<Value>& creatures) {
  if (box < 1 || box > boxCount(generation)) return fail("Choose a valid destination PC box.");
  const Ref<Table> next = deepCopy(save).table();
  Table& places = openBox(*next, generation, box);
  for (const Value& dez : creatures) {
    // Takes the first free slot, so in generation 3 gaps are filled before the end of the box.
    // `inSlot` has found neither key in use, hence a plain `set` will do.
    int slot = 1;
    while (slot <= slotCount(generation) && !inSlot(Ref<Table>(&places), slot).isNone()) ++slot;
    // Creatures placed so far are dropped with the copy: either all fit or none is inserted.
    if (slot > slotCount(generation)) return fail("That PC box does not have enough room.");
    // Copied so that the save does not share a record with the caller.
    places.set(slot, deepCopy(dez));
    registerReceived(*next, generation, dez);
  }
  return next;
}

}  // namespace box
