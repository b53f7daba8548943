/*
 * Describes a finished conversion as text lines and short facts with a tone. It converts nothing:
 * it compares the made record with the source and with the newest earlier form in the
 * destination's generation to tell what was restored, and repeats a few formulas of the
 * conversion. write() picks one branch by the two generations and then adds what they have in
 * common. A change to the conversion rules therefore needs a matching change here.
 */
#include "box/conversion_notes.hpp"

#include "base/format.hpp"
#include "box/conversion.hpp"
#include "box/metadata.hpp"
#include "gen3/creatures/kivvet.hpp"

namespace box {
namespace {

using Tone = ConversionNotes::Tone;

std::string healthOf(const Value& status) { return status.isNone() ? "healthy" : toText(status); }

class NotesWriter {
 public:
  // `entry` must be the one that was converted, since its archives decide what counts as restored.
  NotesWriter(const Value& entry, const Value& made, const CatalogData& from, const CatalogData& to)
      : dez_(entry["dez"]), made_(made), before_(Conversion::earlier(entry, to.generation)), from_(from), to_(to) {}

  // The destination is tested before the source, as in the converter, so that both take the same
  // branch. The notes are moved out at the end, so one object writes once.
  ConversionNotes write(bool replaced) {
    say("Original native record will be archived. Restore replaces this converted record; it does not create a duplicate.");
    if (to_.generation == 3)
      toGen3();
    else if (from_.generation == 3)
      fromGen3();
    else
      timeCapsule();
    rest(replaced);
    return std::move(notes_);
  }

 private:
  void say(std::string line) { notes_.lines.push_back(std::move(line)); }
  void fact(const char* label, std::string value, Tone tone = Tone::Plain) { notes_.facts.push_back({label, std::move(value), tone}); }
  Tone keptOrNew(bool kept) const { return kept ? Tone::Kept : Tone::New; }
  bool known() const { return !before_.isNone(); }

  // `nature` must be 0 to 24. The quotient by 5 is the raised stat and the remainder the lowered
  // one: 3 gives 0 and 3, so +Atk -SpA. For 6 both are 1, which cancels out, and no stats are
  // added.
  std::string natureText(int nature) const {
    static constexpr const char* STATS[] = {"Atk", "Def", "Spe", "SpA", "SpD"};
    std::string text(Metadata::NATURES[nature]);
    if (nature / 5 != nature % 5) text += std::string(" +") + STATS[nature / 5] + " -" + STATS[nature % 5];
    return text;
  }

  std::string abilityName() const {  // empty: unknown
    // `abilityNum` counts from 0, the pair from 1. If the chosen slot is empty, the first one is
    // named.
    const Value pair = to_.abilities->get(made_["species"]), second = pair[made_["abilityNum"] == 1 ? 2 : 1];
    const Value ability = second.number() > 0 ? second : pair[1];
    return ability.number() > 0 && to_.abilityNames->has(ability) ? CatalogData::label(*to_.abilityNames, ability) : "";
  }

  void toGen3() {
    // The nature is computed from the personality, so it is also right for a record without a
    // nature field.
    const int nature = int(Catalog::personalityOf(made_) % 25), national = to_.nationalOf(made_["species"]);
    const bool same = known() && before_["personality"] == made_["personality"];
    const bool fateful = national == Conversion::OBEYS_BY_FATE;
    if (same) {
      say("Personality, nature and Secret ID restored from the original Gen 3 record.");
    } else {
      const Value exp = valueOr(dez_["exp"], dez_["experience"]);
      // The same number the converter uses for the nature: the recorded experience or, without
      // one, the start of the level. It stays unset if the personality was restored.
      notes_.natureExp = exp.isNone() ? Catalog::experienceAt(from_, dez_["species"], level_) : exp.whole();
      say("Nature from EXP: " + std::to_string(*notes_.natureExp) + " % 25 = " + std::to_string(nature) + ", " +
          std::string(Metadata::NATURES[nature]) + ".");
    }
    // An earlier form alone proves nothing here: the converter doubles the DVs anew once they no
    // longer agree with the earlier IVs, so the values themselves are compared.
    say(known() && deepEqual(before_["ivs"], made_["ivs"]) ? "IVs restored from the original Gen 3 record."
                                                           : "IVs: each DV doubled plus 1; Special fills both Sp. Atk and Sp. Def.");
    // Tests for earlier EVs instead of known(), because the converter builds on that table and
    // otherwise writes 0.
    const bool effort = before_["evs"].isTable();
    say(effort ? "EVs restored from the original Gen 3 record; Stat Exp gained since raises them." : "EVs reset to 0.");
    const std::string ability = abilityName();
    say("Ability: " + (ability.empty() ? "first slot" : ability) + (made_["abilityNum"] == 1 ? " (second slot)." : "."));
    say(std::string("DV shininess, gender and letter form stay the same.") + (known() ? "" : " Secret ID 0."));
    const std::string species = CatalogData::label(*to_.names, made_["species"]);
    if (known())
      say("Origin: met data, ball, ribbons and contest stats restored from the original Gen 3 record.");
    else
      say("Origin: Kiv Ball, met level " + std::to_string(level_) + ", fateful encounter location." +
          (fateful ? " With its fateful-encounter flag " + species + " obeys." : ""));

    fact("Nature", natureText(nature), keptOrNew(same));
    fact("Ability", ability.empty() ? "First slot" : ability, keptOrNew(known()));
    fact("EVs", effort ? "Restored" : "Reset to 0", effort ? Tone::Kept : Tone::Lost);
    fact("Ball", known() ? "Original" : "Kiv Ball", keptOrNew(known()));
    // Uses the made record's own IDs, as the secret ID may be either restored or 0.
    const bool shiny = gen3::Kivvet::isShiny(Catalog::personalityOf(made_), made_["otId"].whole(), made_["otSecretId"].whole());
    fact("Shiny", shiny ? "Yes" : "No", Tone::Kept);
    if (fateful) fact(species.c_str(), "Obeys in battle", keptOrNew(known()));
  }

  void fromGen3() {
    const Value dvs = made_["dvs"];
    bool same = before_["dvs"].isTable();
    // HP is left out because it follows from these four.
    for (const char* gene : {"attack", "defense", "speed", "special"}) same = same && before_["dvs"][gene] == dvs[gene];
    const bool second = to_.generation == 2;
    say(same     ? "DVs restored from the original Gen " + std::to_string(to_.generation) + " record."
        : second ? "IVs → nearest DVs that keep shininess, gender and letter form."
                 : "IVs → nearest DVs preserving shininess as a latent DV pattern.");
    say(*format("DVs: Attack %d · Defense %d · Speed %d · Special %d · HP %d", dvs["attack"], dvs["defense"], dvs["speed"], dvs["special"],
                dvs["hp"]));
    say(std::string("EVs → Stat Exp; Special uses the greater Special Attack/Defense effort. HP DV is derived.") +
        (known() ? " The original Stat Exp is kept where it is higher." : ""));
    if (second)
      say(known() ? "Caught data restored from the original Gen 2 record."
                  : "Caught level and trainer gender come from the Gen 3 met data.");
    say("Nature, ability, Secret ID, ball, ribbons, contests and Gen 3 origin data remain only in the archive.");
    fact("DVs", same ? "Restored" : "From IVs", keptOrNew(same));
    fact("Stat Exp", known() ? "Restored" : "From EVs", keptOrNew(known()));
    fact("Archived", "Nature, ability, ball, ribbons", Tone::Lost);
  }

  void timeCapsule() {
    say("DVs and Stat Exp are preserved; stats are recalculated using the destination's base stats.");
    fact("DVs", "Kept", Tone::Kept);
    const CatalogData& second = to_.generation == 2 ? to_ : from_;
    // The item is on the generation 2 side: in the made record on the way there, in the source on
    // the way back.
    const Value item = (to_.generation == 2 ? made_ : dez_)["item"];
    const std::string held = item.isNone() || item == 0 ? "" : CatalogData::label(*second.items, item);
    if (to_.generation == 2) {
      // The same fallback as in the converter's timeCapsule(), so the line names the rate that was
      // looked up.
      const std::string rate = std::to_string(valueOr(dez_["catchRate"], from_.kivvet->get(dez_["species"])["catchRate"]).whole());
      say("Friendship starts at 70; caught level is the current level.");
      say(held.empty() ? "Catch rate " + rate + " gives no held item." : "Holds " + held + " from catch rate " + rate + ".");
      fact("Held item", held.empty() ? "None" : held, held.empty() ? Tone::Plain : Tone::New);
      return fact("Friendship", "70", Tone::New);
    }
    if (!held.empty()) {
      // The rate is read from the made record, where the converter stored the one that stands for
      // this item.
      say("Held " + held + " kept as catch rate " + toText(made_["catchRate"]) + ". It returns as the held item in Gen 2.");
      fact("Held item", held + " (kept for Gen 2)", Tone::Kept);
    }
    fact("Archived", "Friendship, Kivrus, met data", Tone::Lost);
  }

  void rest(bool replaced) {
    const Value old = valueOr(dez_["exp"], dez_["experience"]);
    const std::string level = std::to_string(level_);
    // The field is `experience` in a generation 2 result and `exp` in the others.
    const int now = valueOr(made_["exp"], made_["experience"]).whole();
    const std::string then = old.isNone() ? "unrecorded" : std::to_string(old.whole());
    say("Level " + level + " retained; experience " + then + " → " + std::to_string(now) + " (same progress within the level).");
    say("Stats recalculated; boxed HP restored to full. Status: " + healthOf(dez_["status"]) + " → " + healthOf(made_["status"]) + ".");
    fact("Level", level, Tone::Kept);
    // Without a recorded source value there is nothing to compare, so the experience does not
    // count as changed.
    const bool changed = !old.isNone() && old.whole() != now;
    fact("EXP", (changed ? then + " → " : "") + std::to_string(now), changed ? Tone::New : Tone::Kept);
    const Value item = valueOr(made_["item"], made_["heldItem"]);
    // A sum of 5 means generations 2 and 3, in either direction. From 3 to 1 a held item is
    // refused, and timeCapsule() covers 1 and 2. A generation 3 record writes 0 for no item, hence
    // the last test.
    if (from_.generation + to_.generation == 5 && !item.isNone() && !(item == 0))
      fact("Held item", CatalogData::label(*to_.items, item), Tone::Kept);
    fact("HP", "Restored to full", Tone::New);
    if (replaced) {
      std::string names;
      // Read from the made record, so the names appear in the order in which the moves were
      // stored.
      for (const KnownMove& move : Catalog::movesOf(to_, made_))
        names += (names.empty() ? "" : ", ") + CatalogData::label(*to_.moves, move.id);
      fact("Moves", names, Tone::New);
    }
    say(replaced ? "Moves replaced with the recommended set at full PP, no PP Ups. Held item mapped by exact name."
                 : "Moves and held item mapped by exact name; current PP is capped to destination maximum, PP Ups retained.");
    if (to_.generation == 1) say("Friendship, Kivrus, gender and met data remain only in the archive.");
  }

  const Value dez_, made_, before_;  // `before_`: its newest form in that generation; none: it never had one
  const CatalogData &from_, &to_;
  // Members are initialised in the order of their declaration, so this must stay below `made_` and
  // `to_`, which it reads.
  const int level_ = Catalog::levelOf(to_, made_);  // a restored record may have no level of its own
  ConversionNotes notes_;
};

}  // namespace

ConversionNotes ConversionNotes::of(const Value& entry, const Value& made, const CatalogData& from, const CatalogData& to, bool replaced) {
  return NotesWriter(entry, made, from, to).write(replaced);
}

}  // namespace box
