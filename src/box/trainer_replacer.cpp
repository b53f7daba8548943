/*
 * Hands everything that one player owns in a decoded save to the target trainer. save() reads the
 * old identity first, then changes the creatures, the mail and the places special to a generation,
 * and writes the save's own id and name last. Creatures and letters are changed only if their
 * owner's key is in `owners_`; the secret base is compared with the old profile instead. Tables
 * are edited in place, so an error leaves the earlier changes in the record. The counts go to the
 * caller's report, also from the second replacer that islands() creates.
 */
#include "box/trainer_replacer.hpp"

#include "gen3/creatures/kivvet.hpp"
#include "gen3/game/host_bridge.hpp"

namespace box {

// --- finding creatures

template <class F>
static void forEach(const Value& list, F body) {
  if (const Table* rows = list.table())
    for (const auto& [key, value] : *rows) body(value);
}

// The day cares in a save of generation 3, one for each family of editions.
template <class F>
static void eachDayCare(const Value& save, F body) {
  if (const Table* kept = save["modData"].table())
    for (const auto& [key, value] : *kept)
      if (key.text().ends_with("_daycare") && value.isTable()) body(value);
}

std::vector<Ref<Table>> TrainerReplacer::monsOf(const Value& save, int generation) {
  std::vector<Ref<Table>> found;
  auto add = [&](const Value& dez) {
    // One table may be reachable by two paths. Comparing addresses lists it once, so it is neither
    // changed nor counted twice.
    const bool known = std::ranges::any_of(found, [&](const Ref<Table>& other) { return other.get() == dez.table(); });
    if (dez.isTable() && !known) found.emplace_back(dez.table());
  };
  forEach(save["party"], add);
  if (generation == 3) {
    forEach(save["storage"]["boxes"], [&](const Value& box) { forEach(box["mons"], add); });
    forEach(save["savedPlayerParty"], add);
    forEach(save["frontier"]["towerPlayer"]["party"], add);
    eachDayCare(save, [&](const Value& care) {
      add(care["daycare"][1]);
      add(care["daycare"][2]);
      forEach(care["daycare"]["mons"], add);
      add(care["secondDaycare"]["dez"]);
    });
    return found;
  }
  if (save["boxes"].isTable())
    forEach(save["boxes"], [&](const Value& box) { forEach(box, add); });
  else
    forEach(save["box"], add);
  add(save["daycare"]["dez"]);
  forEach(save["orphaned"]["mons"], add);
  if (generation == 2)
    for (const Value& dez : {save["dayCare"]["man"]["dez"], save["dayCare"]["lady"]["dez"], save["dayCare"]["egg"]}) add(dez);
  return found;
}

// --- creatures

// Writes the trainer id into every field that has it.
bool TrainerReplacer::identity(Table& dez, int generation) {
  const Value written = dez.get("otId");
  auto id = TrainerIdentity::u16(written);
  if (!id) id = TrainerIdentity::rawId(Ref<Table>(&dez), generation);
  // An otId that matches only in its lower 16 bits is still rewritten: with target id 1, an otId
  // of 65537 becomes 1.
  if (id == target_.id && (written.isNone() || written == target_.id)) return false;
  TrainerIdentity::writeRawId(dez, generation, target_.id);
  // A generation 1 record that has its id only in the raw bytes does not get an otId field as
  // well.
  if (!(generation == 1 && dez.has("cartRaw") && written.isNone())) dez.set("otId", target_.id);
  return true;
}

Result<bool> TrainerReplacer::replaceTrainer(Table& dez, int generation, const TrainerProfile* local) {
  const Value record = Ref<Table>(&dez);
  if (!TrainerIdentity::owner(record, generation, owners_, local)) {
    const bool owned = dez.has("otId") || dez.has("cartRaw");
    // Counts records that have an id field but no readable name. A creature whose name is readable
    // but whose owner is not in `owners_` is left alone without being counted.
    report_.unknown += owned && !TrainerIdentity::dezName(record);
    return false;
  }
  bool changed = false;
  if (generation == 3) {
    const auto personality = TrainerIdentity::personality(record, target_);  // uses the old secret id, which is replaced below
    if (!personality) return fail(personality.error());
    if (!(dez.get("personality") == *personality)) {
      dez.set("personality", *personality);
      ++report_.personalities;
      report_.spotPatterns += dez.get("species") == gen3::Kivvet::SPOT_SPECIES;
      changed = true;
    }
    if (!(dez.get("otSecretId") == *target_.sid)) {
      changed = true;
      dez.set("otSecretId", *target_.sid);
    }
  }
  changed |= identity(dez, generation);
  auto renamed = TrainerIdentity::rename(dez, target_.name, generation);
  if (!renamed) return renamed;
  // owner() does not fill in missing details from the local player for a traded creature, so the
  // mark has to go once the creature is the target's own.
  if (dez.get("traded").truthy()) {
    changed = true;
    dez.set("traded", {});
  }
  return changed || *renamed;
}

Result<bool> TrainerReplacer::creature(Table& dez, int generation, const TrainerProfile* local) {
  auto changed = replaceTrainer(dez, generation, local);
  report_.mons += changed && *changed;
  return changed;
}

// A generation 1 cartridge stores the day care as bytes, here in hex: 12 bytes, 11 of the trainer's name, then the creature.
Result<bool> TrainerReplacer::dayCareBlock(Table& save, const TrainerProfile& old) {
  // Positions in hex digits, two for each byte: the name starts at 2 × 12 = 24 and the creature at
  // 24 + 2 × 11 = 46.
  static constexpr size_t NAME = 24, RECORD = 46, LEAST = 112;
  const Value care = save.get("daycare");
  const std::string block(care["cartRaw"].text());
  // A day care with a decoded `dez` is left out, because monsOf lists that creature already.
  if (!care.isTable() || !care["dez"].isNone() || block.size() < LEAST || block.find_first_not_of("0123456789abcdefABCDEF") != block.npos)
    return false;
  const Ref<Table> dez = table({{"cartOt", block.substr(NAME, RECORD - NAME)}, {"cartRaw", block.substr(RECORD)}});
  if (auto stamped = replaceTrainer(*dez, 1, &old); !stamped) return stamped;
  const std::string now = block.substr(0, NAME) + std::string(dez->get("cartOt").text()) + std::string(dez->get("cartRaw").text());
  // The temporary record has no name field, so rename() adds one and reports a change even if the
  // bytes stay equal. Only this comparison shows a real change, which is why the count is raised
  // here and creature() is not used.
  if (now == block) return false;
  care.table()->set("cartRaw", now);
  ++report_.mons;
  return true;
}

// --- mail

bool TrainerReplacer::mail(const Value& mail, int generation, const TrainerProfile& old) {
  const char *nameField = generation == 3 ? "playerName" : "author", *idField = generation == 3 ? "trainerId" : "authorId";
  const auto whole = TrainerIdentity::packed(mail[idField], {});
  const Value name = mail[nameField];
  if (!whole || !name.isText()) return false;
  const int id = int(*whole & 0xFFFF);
  int secret = int(*whole >> 16);
  // An id with an empty upper half would put secret id 0 into the key. If id and name are the old
  // player's, his own secret id is used instead.
  if (generation == 3 && *whole < 65536 && id == old.id && name == old.name) secret = old.sid.value_or(0);
  if (!owners_.contains(TrainerIdentity::key(generation, id, name.text(), secret))) return false;
  // In generation 3 both ids share one number: id 5 with secret id 2 is stored as 2 × 65536 + 5 =
  // 131077.
  const uint32_t now = uint32_t(target_.id) | (generation == 3 ? uint32_t(*target_.sid) << 16 : 0);
  if (mail[idField] == now && name == target_.name) return false;
  mail.table()->set(idField, now);
  mail.table()->set(nameField, target_.name);
  return true;
}

bool TrainerReplacer::mails(const Value& save, int generation, const TrainerProfile& old) {
  bool changed = false;
  auto one = [&](const Value& letter) { changed |= mail(letter, generation, old); };
  if (generation == 2)
    for (const char* place : {"party", "box"}) forEach(save["mail"][place], one);
  if (generation != 3) return changed;
  forEach(save["mail"], one);
  eachDayCare(save, [&](const Value& care) {
    forEach(care["daycare"]["mail"], [&](const Value& held) { one(held["message"]); });
    one(care["secondDaycare"]["mail"]["message"]);
  });
  return changed;
}

bool TrainerReplacer::secretBase(const Value& save, const TrainerProfile& old) {
  const Value base = save["secretBases"][1], id = base["trainerId"], name = base["trainerName"];
  // Four bytes, the low one of each id first: id 258 and secret id 3 give 2, 1, 3, 0.
  auto bytesOf = [](const TrainerProfile& who) {
    const int secret = who.sid.value_or(0);
    return list({who.id & 255, who.id >> 8, secret & 255, secret >> 8});
  };
  // A base without a name is matched by its id bytes alone, and gets no name below either.
  if (!id.isTable() || !deepEqual(id, bytesOf(old)) || (!name.isNone() && !(name == old.name)) || !differs(old, 3)) return false;
  base.table()->set("trainerId", bytesOf(target_));
  if (!name.isNone()) base.table()->set("trainerName", target_.name);
  return true;
}

// --- saves

// What a player of generation 1 or 2 has on the islands, where secret ids are always 0.
Result<bool> TrainerReplacer::islands(const Value& save, int generation, const TrainerProfile& old) {
  const Value side = save["modData"][gen3::HostBridge::SAVE_KEY], visit = side["visit"];
  TrainerProfile before = old, now = target_;
  // With 0 in both profiles, the keys, personalities and letters on the islands are all worked out
  // with secret id 0. `there` keeps a reference to `now`, which therefore has to outlive it.
  before.sid = now.sid = 0;
  TrainerReplacer there(now, owners_, report_);
  // Lays the parts out like a generation 3 save so that monsOf and mails can walk them. This outer
  // table is temporary; the changes last because the tables inside it are the save's own.
  const Value record =
      table({{"party", side["companions"]}, {"storage", side["storage"]}, {"modData", visit["modData"]}, {"mail", visit["mail"]}});
  bool changed = there.mails(record, 3, before);
  for (const Ref<Table>& dez : monsOf(record, 3)) {
    Table* host = dez->get("host").table();  // a creature from the player's own game, whose record must be changed as well
    // A host record follows the rules of the player's own generation and real profile, so this
    // replacer handles it, not `there`. The outer record then gets only the id and name, and stays
    // as it is if the host did not change.
    auto stamped = host ? creature(*host, generation, &old) : there.creature(*dez, 3, &before);
    if (!stamped) return stamped;
    if (host && *stamped) {
      dez->set("otId", target_.id);
      dez->set("otName", target_.name);
    }
    changed |= *stamped;
  }
  return changed;
}

bool TrainerReplacer::differs(const TrainerProfile& old, int generation) const {
  return old.id != target_.id || old.name != target_.name || (generation == 3 && old.sid != target_.sid);
}

Result<bool> TrainerReplacer::save(Table& save, int generation) {
  const Value record = Ref<Table>(&save);
  const auto old = TrainerIdentity::profile(record, generation);
  if (!old) return fail("The save has no complete trainer identity.");
  // The save's own fields are written below in any case, so whether they differ has to be found
  // out here.
  bool changed = differs(*old, generation);
  for (const Ref<Table>& dez : monsOf(record, generation)) {
    auto stamped = creature(*dez, generation, &*old);
    if (!stamped) return stamped;
    changed |= *stamped;
  }
  if (generation == 1) {
    auto stamped = dayCareBlock(save, *old);
    if (!stamped) return stamped;
    changed |= *stamped;
  }
  changed |= mails(record, generation, *old);
  if (generation != 3) {
    auto stamped = islands(record, generation, *old);
    if (!stamped) return stamped;
    changed |= *stamped;
    Table& player = save.child("player");
    player.set("id", target_.id);
    player.set("name", target_.name);
    return changed;
  }
  changed |= secretBase(record, *old);
  save.set("trainerId", target_.id);
  save.set("secretId", *target_.sid);
  save.set("name", target_.name);
  if (save.has("playerName")) save.set("playerName", target_.name);
  return changed;
}

}  // namespace box
