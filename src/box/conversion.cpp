/*
 * Converts a creature record between generations 1, 2 and 3. convert() runs a CreatureConverter,
 * whose steps check the source and then fill one output table with names, item, moves, genes,
 * experience, status and finally stats; a step that returns a message stops it. Archived forms are
 * used twice: the steps take back single values that still agree, and restoreUnchanged() swaps the
 * whole result for the old record if converting that record again leads to the present creature.
 * Looks ties the two gene systems together, as gender, shininess and letter must survive where the
 * destination shows them.
 */
#include "box/conversion.hpp"

#include <cmath>

#include "box/character_set.hpp"
#include "creatures/letter_form.hpp"
#include "creatures/text_ir.hpp"
#include "gen2/creatures/gender.hpp"
#include "gen3/creatures/kivvet.hpp"

namespace box {
namespace {

using creatures::LetterForm;
using gen2::Gender;
using gen3::Kivvet;

constexpr const char* TOO_MANY_MOVES = "The destination can represent at most four moves.";
constexpr int LETTERS = 201, FATEFUL_PLACE = 255, KIV_BALL = 4;

struct Pair {
  const char *third, *older;
};
constexpr Pair STATS[] = {{"hp", "hp"}, {"atk", "attack"}, {"def", "defense"}, {"spe", "speed"}, {"spa", "special"}, {"spd", "special"}};

// Rounds down and limits to the range, so 254.9 becomes 254; a value that is no number gives
// `low`. The inner limit of ±1e9 comes first because casting a double beyond the range of int is
// undefined.
int clamped(const Value& number, int low, int high) {
  return std::clamp(int(std::floor(std::clamp(number.number(low), -1e9, 1e9))), low, high);
}
// A fraction such as 3.5 fails because no result of whole() can equal it.
bool wholeIn(const Value& number, int low, int high) {
  return number.isNumber() && number.whole(low - 1) == number.number() && number.number() >= low && number.number() <= high;
}

struct Genes {  // of generations 1 and 2
  int attack = 0, defense = 0, speed = 0, special = 0;
  bool operator==(const Genes&) const = default;
  static Genes of(const Value& dvs) {
    return {dvs["attack"].whole(), dvs["defense"].whole(), dvs["speed"].whole(), valueOr(dvs["special"], dvs["specialAttack"]).whole()};
  }
  // The HP gene is not independent: it collects the lowest bits of the other four. 15, 10, 10, 10
  // gives 8 + 0 + 0 + 0 = 8.
  int hp() const { return 8 * (attack & 1) + 4 * (defense & 1) + 2 * (speed & 1) + (special & 1); }
  // Attack passes if its second bit is set: 2, 3, 6, 7, 10, 11, 14 or 15.
  bool shiny() const { return defense == 10 && speed == 10 && special == 10 && (attack & 3) >= 2; }
  std::string_view gender(int ratio) const { return Gender::of(ratio, attack, speed); }
  int letter() const { return LetterForm::letterFromDVs(attack, defense, speed, special) - 1; }
  Ref<Table> toTable() const {
    return table({{"attack", attack}, {"defense", defense}, {"speed", speed}, {"special", special}, {"hp", hp()}});
  }
};

// The lowest byte of the personality is compared with the ratio: at ratio 127, byte 126 is female
// and 127 is male. The fixed ratios are tested first, since the byte must not decide there.
std::string_view genderOf(uint32_t personality, int ratio) {
  if (ratio == Gender::NEITHER) return "unknown";
  return ratio == Gender::ALL_FEMALE || (ratio != Gender::ALL_MALE && int(personality & 255) < ratio) ? "female" : "male";
}

struct Looks {  // what a conversion must preserve
  std::string_view gender;
  bool shiny = false;
  // None for a species without letter forms, so that the letters then compare equal.
  std::optional<int> letter;
  bool operator==(const Looks&) const = default;
};

// The search order is fixed, so equal input gives the same personality. `nature` must be 0 to 24,
// or nothing fits. A search for a shiny one tries up to 8 × 65536 values, any other up to 32 ×
// 65536.
std::optional<uint32_t> personalityFor(int trainer, int ratio, const Looks& wanted, int nature) {
  auto fits = [&](uint32_t p) {
    return int(p % 25) == nature && genderOf(p, ratio) == wanted.gender && Kivvet::isShiny(p, trainer, 0) == wanted.shiny &&
           (!wanted.letter || Kivvet::letterForm(p) == *wanted.letter);
  };
  for (uint32_t variant = 0; variant < (wanted.shiny ? 8u : 32u); ++variant)
    for (uint32_t low = 0; low < 65536; ++low) {
      // A personality is shiny if high ^ low ^ trainer is below 8, so `high` is built to make that
      // equal `variant`. With trainer 1, low 5 and variant 0, high is 4, and 4 ^ 5 ^ 1 = 0.
      const uint32_t high = wanted.shiny ? low ^ uint32_t(trainer) ^ variant : 0x4000 + variant;
      if (fits(high << 16 | low)) return high << 16 | low;
    }
  return {};
}

Ref<Table> effortOf(const Value& evs) {  // stat experience equivalent to these EVs
  auto earned = table();
  for (const auto& [third, older] : STATS) {
    // Effort counts in steps of four: 85 becomes 84, and 84 squared is 7056. Both special stats
    // map to `special`, where the larger one wins. Even 255 gives 252 squared, 63504, which fits
    // 16 bits.
    const int effort = clamped(evs[third], 0, 255) / 4 * 4;
    earned->set(older, std::max(earned->get(older).whole(), effort * effort));
  }
  return earned;
}

Value copyOf(const Value& value) { return deepCopy(value); }

// One object does one conversion. begin() sets the level, the species and the output table that
// the later steps read. The catalogs are held by reference and must outlive the object.
class CreatureConverter {
 public:
  using Refusal = Conversion::Refusal;
  CreatureConverter(const Value& entry, const CatalogData& from, const CatalogData& to)
      : entry_(entry), dez_(entry["dez"]), from_(from), to_(to) {}

  // The order matters: toGen3() copies the item that item() stored, and finish() computes stats
  // from the genes, effort and level already in the output. Moves without a counterpart are
  // reported last, so a refusal that lists them means that no other step refused.
  tl::expected<Ref<Table>, Refusal> run(const Value& moves) {
    using Step = std::string (CreatureConverter::*)();
    for (Step step : {&CreatureConverter::begin, &CreatureConverter::names, &CreatureConverter::item})
      if (std::string refusal = (this->*step)(); !refusal.empty()) return refuse(refusal);
    if (std::string refusal = takeMoves(moves); !refusal.empty()) return refuse(refusal);
    // begin() has already refused equal generations, so the last case is between 1 and 2.
    const Step genes = to_.generation == 3     ? &CreatureConverter::toGen3
                       : from_.generation == 3 ? &CreatureConverter::fromGen3
                                               : &CreatureConverter::timeCapsule;
    if (std::string refusal = (this->*genes)(); !refusal.empty()) return refuse(refusal);
    experience();
    status();
    finish();
    if (!missing_.empty()) return tl::unexpected(Refusal{"The destination cannot represent move " + missing_.front() + ".", missing_});
    return out_;
  }

 private:
  static tl::unexpected<Refusal> refuse(const std::string& message) { return tl::unexpected(Refusal{message}); }
  bool egg() const { return dez_["isEgg"].truthy(); }
  bool third() const { return to_.generation == 3; }
  // Finds the species in either catalog by its national number, so begin() must have run. A
  // missing ratio reads as NEITHER, for which genderOf() answers "unknown".
  int ratioIn(const CatalogData& data) const {
    const Value species = data.speciesOf(national_);
    return (data.generation == 3 ? data.meta : data.kivvet)->get(species)["genderRatio"].whole(Gender::NEITHER);
  }
  std::optional<int> letter(int form) const { return national_ == LETTERS ? std::optional(form) : std::nullopt; }

  std::string begin() {
    if (to_.generation == from_.generation) return "Choose a different generation; same-generation Kivvet can be withdrawn directly.";
    if (!from_.ready || !to_.ready) return "Import both games' ROMs before converting.";
    if (dez_["isBadEgg"].truthy()) return "A Bad Egg cannot be migrated.";
    if (egg() && to_.generation == 1) return "Gen 1 cannot represent eggs.";
    // Mail number 255 counts as no mail.
    if (!dez_["mail"].isNone() && !(dez_["mail"] == 255)) return "Remove held mail before converting.";
    const Value id = dez_["otId"];
    // The ID must fit 16 bits, because the shiny test combines it with the 16-bit halves of the
    // personality.
    if (!wholeIn(id, 0, 65535)) return "The original trainer ID is missing or invalid.";
    level_ = Catalog::levelOf(from_, dez_);
    if (level_ < 1 || level_ > 100) return "The source level is invalid.";
    // experience() later measures progress on the source's growth curve, which needs this rate.
    if (from_.generation == 3 && !from_.meta->get(dez_["species"])["growthRate"].isNumber())
      return "Import complete source species data first.";
    national_ = from_.nationalOf(dez_["species"]);
    species_ = to_.speciesOf(national_);
    if (species_.isNone()) return "The destination cannot represent this species.";
    const Value row = (third() ? to_.meta : to_.kivvet)->get(species_);
    const bool complete = third() ? to_.stats->get(species_).isTable() && row["genderRatio"].isNumber() : row["baseStats"].isTable();
    if (!complete || row["growthRate"].isNone()) return "Import complete destination species data first.";
    out_ = table(
        {{"species", species_}, {"otId", id}, {"level", level_}, {"traded", dez_["traded"]}, {"isEgg", egg() ? Value(true) : Value()}});
    if (to_.generation != 1) out_->set("kivrus", clamped(dez_["kivrus"], 0, 255));
    return {};
  }

  std::string names() {
    const std::string own = CatalogData::label(from_.generation == 3 ? *from_.names : *from_.kivvet, dez_["species"]);
    const std::string there = CatalogData::label(third() ? *to_.names : *to_.kivvet, species_);
    // A missing nickname is read as the source species' name. On the way to generations 1 and 2
    // the comparison below clears it again; generation 3 gets the name as text.
    std::string nickname(dez_["nickname"].text(own));
    const std::string plain = CatalogData::normalized(nickname);  // a nickname equal to the species' name in either game is not a nickname
    if (!third() && (plain == CatalogData::normalized(own) || plain == CatalogData::normalized(there))) nickname.clear();
    const std::string trainer(valueOr(dez_["otName"], dez_["ot"]).text());
    if (!CharacterSet::fit(nickname, 10, to_.generation) || !CharacterSet::fit(trainer, 7, to_.generation))
      return "The destination cannot represent this nickname or trainer name without changing it.";
    out_->set("nickname", nickname.empty() ? Value() : Value(nickname));
    out_->set("ot", trainer);
    out_->set("otName", trainer);
    return {};
  }

  std::string item() {
    const Value held = valueOr(dez_["heldItem"], dez_["item"]);
    if (held.isNone() || held == 0) return {};
    if (from_.generation == 3 && to_.generation == 1) return "Gen 1 cannot represent held items. Remove this item in its game first.";
    if (from_.items->get(held).isNone()) return "The held item is unknown in the source game.";
    if (to_.generation == 1) return {};  // there the held item is stored as a catch rate
    // Item numbers are not shared between generations, so the match goes through the item's name.
    const Value there = CatalogData::findKey(*to_.items, CatalogData::label(*from_.items, held));
    if (there.isNone()) return "The destination cannot represent this held item.";
    out_->set("item", there);
    return {};
  }

  // Generations 1 and 2 keep a table per move, generation 3 parallel lists of ids and PP. There
  // the bonuses share one number, two bits per move: bonus 3 on the second move adds 3 << 2 = 12.
  // The shift needs the length from before the append. A fifth move is not packed; takeMoves()
  // refuses such a set afterwards.
  void addMove(const Value& id, int pp, int bonus, int most) {
    auto& moves = out_->child("moves");
    if (!third()) return moves.append(table({{"id", id}, {"pp", pp}, {"ppUps", bonus}, {"maxPp", most}}));
    if (moves.length() < 4) out_->set("ppBonusesPacked", out_->get("ppBonusesPacked").whole() | bonus << 2 * moves.length());
    moves.append(id);
    out_->child("pp").append(pp);
  }

  // A replacement table takes the place of the creature's own moves, at full PP and without
  // bonuses; an empty table or a repeated or unknown move is refused. Own moves without a
  // counterpart do not refuse here but are collected, so that run() can hand them over together.
  std::string takeMoves(const Value& replacement) {
    if (third()) {
      out_->set("ppBonusesPacked", 0);
      out_->set("pp", list());
    }
    out_->set("moves", list());
    if (const Table* chosen = replacement.table()) {
      if (!chosen->length()) return "The replacement moveset is empty.";
      for (size_t i = 1; i <= chosen->length(); ++i) {
        const Value id = chosen->get(double(i)), pp = to_.moveRow(id)["pp"];
        for (size_t before = 1; before < i; ++before)
          if (chosen->get(double(before)) == id) return "The replacement moveset does not fit the destination.";
        if (!pp.isNumber()) return "The replacement moveset does not fit the destination.";
        addMove(id, pp.whole(), 0, pp.whole());
      }
      return chosen->length() > 4 ? TOO_MANY_MOVES : "";
    }
    const auto known = Catalog::movesOf(from_, dez_);
    for (const KnownMove& move : known) {
      if (from_.moves->get(move.id).isNone()) return "A move is unknown in the source game.";
      const std::string name = CatalogData::label(*from_.moves, move.id);
      const Value id = CatalogData::findKey(*to_.moves, name), pp = to_.moveRow(id)["pp"];
      if (id.isNone() || !pp.isNumber()) {
        missing_.push_back(name);
        continue;
      }
      // A bonus adds a fifth of the base PP, at most 7 in generations 1 and 2. Base 40 with 3
      // bonuses gives 40 + 3 × 7 = 61 there and 40 + 3 × 8 = 64 in generation 3. Current PP above
      // the new maximum is cut to it.
      const int step = third() ? pp.whole() / 5 : std::min(7, pp.whole() / 5), most = pp.whole() + move.bonus * step;
      addMove(id, std::clamp(move.pp, 0, most), move.bonus, most);
    }
    return known.size() > 4 ? TOO_MANY_MOVES : "";
  }

  // Genes::of() checks no ranges, so bad values must stop here. The HP value is not checked, as it
  // can be derived from the other four.
  std::string readGenes() {
    const Value dvs = dez_["dvs"];
    if (!dvs.isTable()) return "The source DVs are missing.";
    for (const Value& dv : {dvs["attack"], dvs["defense"], dvs["speed"], valueOr(dvs["special"], dvs["specialAttack"])})
      if (!wholeIn(dv, 0, 15)) return "The source DVs are invalid.";
    genes_ = Genes::of(dvs);
    return {};
  }

  // --- to generation 3

  std::string toGen3() {
    if (std::string refusal = readGenes(); !refusal.empty()) return refusal;
    const Value before = Conversion::earlier(entry_, 3);
    const int ratio = ratioIn(to_), trainer = out_->get("otId").whole(), secret = before["otSecretId"].whole();
    const Looks looks{genes_.gender(ratio), genes_.shiny(), letter(genes_.letter())};
    const uint32_t old = Catalog::personalityOf(before);
    const Looks then{genderOf(old, ratio), Kivvet::isShiny(old, trainer, secret), letter(Kivvet::letterForm(old))};
    // The earlier personality returns, together with its secret ID, if the trainer is the same and
    // it still shows what the DVs show. Without an earlier personality `then` means nothing, and
    // the isNumber() test keeps it from counting.
    const bool same = before["personality"].isNumber() && before["otId"] == trainer && then == looks;
    const Value exp = valueOr(dez_["exp"], dez_["experience"]);
    // The nature comes from the experience: 1012 % 25 = 12. Without a recorded value, the
    // experience at which the level starts is used.
    const int nature = (exp.isNone() ? Catalog::experienceAt(from_, dez_["species"], level_) : exp.whole()) % 25;
    const auto personality = same ? std::optional(old) : personalityFor(trainer, ratio, looks, nature);
    if (!personality) return "No personality can preserve this Kivvet's gender, shininess and form.";
    out_->set("personality", *personality);
    out_->set("nature", int(*personality % 25));
    // personalityFor() tested the shininess with secret ID 0, so a new personality must go with 0;
    // another secret ID could change the result.
    out_->set("otSecretId", same ? secret : 0);

    genesToGen3(before);
    const Value happiness = dez_["happiness"];
    // For an egg this one number is written both as friendship and as egg cycles. For others a
    // missing value becomes 70.
    const int friendship = egg() ? clamped(valueOr(happiness, dez_["eggCycles"]), 0, 255) : clamped(valueOr(happiness, 70), 0, 255);
    out_->set("friendship", friendship);
    out_->set("eggCycles", egg() ? Value(friendship) : Value());
    const bool second = to_.abilities->get(species_)[2].whole() != 0;
    const Value slot = before["abilityNum"];
    // An earlier slot is kept if the species still has it. Otherwise the second slot is taken
    // where there is one, else the first.
    out_->set("abilityNum", slot == 0 || (slot == 1 && second) ? slot.whole() : int(second));
    out_->set("heldItem", out_->get("item").whole());
    out_->set("markings", entry_["markings"].whole());
    const core::Edition* edition = core::GameVersion::find(to_.version);
    // The defaults work field by field: one that the earlier form lacks gets its default even if
    // the others are restored.
    for (const auto& [field, value] : {std::pair<const char*, Value>{"language", 2},
                                       {"otGender", int(dez_["caughtByGender"] == "girl")},
                                       {"metLocation", FATEFUL_PLACE},
                                       {"metLevel", level_},
                                       {"metGame", edition ? edition->gameCode : 0},
                                       {"kivball", KIV_BALL},
                                       {"ribbons", Value()},
                                       {"championRibbon", Value()},
                                       {"contest", Value()}})
      out_->set(field, before[field].isNone() ? value : copyOf(before[field]));
    out_->set("modernFatefulEncounter", before["modernFatefulEncounter"].is(true) || national_ == Conversion::OBEYS_BY_FATE);
    return {};
  }

  void genesToGen3(const Value& before) {
    const bool known = before["ivs"].isTable();
    // Halving an IV loses its last bit, as 30 and 31 both become 15, so doubling alone cannot
    // bring the earlier IVs back. If those IVs still lead to the present DVs, they return whole.
    // Otherwise doubled() turns 15 into 31 and 0 into 1.
    if (const auto back = known ? closestGenes(before, ratioIn(to_), from_) : std::nullopt; back == genes_) {
      out_->set("ivs", copyOf(before["ivs"]));
    } else {
      const Value hp = dez_["dvs"]["hp"];
      auto doubled = [](int dv) { return std::clamp(dv, 0, 15) * 2 + 1; };
      out_->set("ivs", table({{"hp", doubled(hp.whole(genes_.hp()))},
                              {"atk", doubled(genes_.attack)},
                              {"def", doubled(genes_.defense)},
                              {"spe", doubled(genes_.speed)},
                              {"spa", doubled(genes_.special)},
                              {"spd", doubled(genes_.special)}}));
    }
    auto evs = table();
    const Ref<Table> then = effortOf(before["evs"]);
    int sum = 0;
    for (const auto& [third, older] : STATS) {
      int effort = 0;
      if (before["evs"].isTable()) {
        const int old = clamped(before["evs"][third], 0, 255);
        const Value earned =
            valueOr(dez_["statExp"][older], std::string_view(older) == "special" ? dez_["statExp"]["specialAttack"] : Value());
        const int now = clamped(earned, 0, 65535);
        // Stat experience equal to what the earlier EV gives means no gain, so the exact EV stays:
        // 85 gives 7056 and returns as 85, not 84. A gain to 8000 gives the root 89.4, rounded up
        // to 90. The result is never below the old EV. Without earlier EVs the effort stays 0.
        effort = now == then->get(older).whole() ? old : std::max(old, std::min(255, int(std::ceil(std::sqrt(now)))));
      }
      evs->set(third, effort);
      sum += effort;
    }
    // Shrinks the EVs in proportion. The division rounds down, so the new sum cannot exceed
    // MAX_EVS.
    if (sum > Kivvet::MAX_EVS)
      for (const auto& [third, older] : STATS) evs->set(third, evs->get(third).whole() * Kivvet::MAX_EVS / sum);
    out_->set("evs", evs);
  }

  // --- from generation 3

  // The closest DVs that preserve its looks. None: there are none.
  std::optional<Genes> closestGenes(const Value& third, int ratio, const CatalogData& older) const {
    // Tries the 65536 possible DV sets and keeps the one nearest to the halved IVs that shows the
    // same looks. `ratio` belongs to the generation 3 species; the candidates are judged by the
    // ratio in `older`.
    const Value ivs = third["ivs"];
    auto iv = [&](const char* stat) { return clamped(ivs[stat], 0, 31); };
    // Special takes the average of the two special IVs, halved: 31 and 20 give 51 / 4 = 12.
    const Genes wanted{iv("atk") / 2, iv("def") / 2, iv("spe") / 2, (iv("spa") + iv("spd")) / 4};
    const uint32_t personality = Catalog::personalityOf(third);
    // For generation 1 the gender is blank on both sides and restricts nothing; shininess and
    // letter still do.
    const bool second = older.generation == 2;
    const Looks looks{second ? genderOf(personality, ratio) : "",
                      Kivvet::isShiny(personality, third["otId"].whole(), third["otSecretId"].whole()),
                      letter(Kivvet::letterForm(personality))};
    const int there = ratioIn(older);
    std::optional<Genes> best;
    // Above the largest possible distance, 4 × 15 = 60, so the first set with the right looks is
    // accepted.
    int least = 99;
    for (int n = 0; n < 65536 && least > 0; ++n) {
      // `n` holds four bits per DV: 0x1234 is attack 1, defense 2, speed 3, special 4.
      const Genes genes{n >> 12, n >> 8 & 15, n >> 4 & 15, n & 15};
      const int distance = std::abs(genes.attack - wanted.attack) + std::abs(genes.defense - wanted.defense) +
                           std::abs(genes.speed - wanted.speed) + std::abs(genes.special - wanted.special);
      // The cheap distance test comes first. An equal distance does not replace the best, so among
      // equals the lowest `n` stays.
      if (distance >= least || !(Looks{second ? genes.gender(there) : "", genes.shiny(), letter(genes.letter())} == looks)) continue;
      best = genes;
      least = distance;
    }
    return best;
  }

  std::string fromGen3() {
    const Value ivs = dez_["ivs"], before = Conversion::earlier(entry_, to_.generation);
    if (!dez_["personality"].isNumber() || !ivs.isTable()) return "The native personality or IVs are missing.";
    // Refusing before the search lets the message name the reason instead of the general one
    // below.
    if (national_ == LETTERS && Kivvet::letterForm(Catalog::personalityOf(dez_)) > 25)
      return "Gen 2 has no exclamation and question forms of this Kivvet.";
    const Genes old = Genes::of(before["dvs"]);
    // The counterpart of doubled(): if the IVs are still what genesToGen3() writes for the earlier
    // DVs, those DVs return without a search.
    auto same = [&](const char* iv, int dv) { return dv >= 0 && dv < 16 && ivs[iv].whole() == dv * 2 + 1; };
    if (before["dvs"].isTable() && same("hp", before["dvs"]["hp"].whole(old.hp())) && same("atk", old.attack) && same("def", old.defense) &&
        same("spe", old.speed) && same("spa", old.special) && same("spd", old.special)) {
      genes_ = old;
    } else if (!from_.meta->get(dez_["species"])["genderRatio"].isNumber()) {
      // ratioIn() would turn the missing ratio into NEITHER, and the search would then look for
      // gender "unknown".
      return "The source gender data is missing.";
    } else if (const auto found = closestGenes(dez_, ratioIn(from_), to_)) {
      genes_ = *found;
    } else {
      return "Gen 2 cannot preserve this combination of gender, shininess and form.";
    }
    out_->set("dvs", genes_.toTable());
    const Ref<Table> earned = effortOf(dez_["evs"]);
    // The way through EVs loses precision: an EV of 255 comes back as 63504. The greater value is
    // taken, so an earlier 65535 is not lowered.
    for (const char* stat : {"hp", "attack", "defense", "speed", "special"})
      earned->set(stat, std::max(earned->get(stat).whole(), clamped(before["statExp"][stat], 0, 65535)));
    out_->set("statExp", earned);
    if (to_.generation == 1) return {};
    out_->set("happiness", clamped(valueOr(valueOr(dez_["friendship"], dez_["happiness"]), 70), 0, 255));
    // A met level of 0 or none gives way to the present level; the caught level is then limited to
    // 63.
    const int met = dez_["metLevel"].whole();
    for (const auto& [field, value] : {std::pair<const char*, Value>{"caughtTime", 0},
                                       {"caughtLocation", 0},
                                       {"caughtLevel", std::min(63, met >= 1 ? met : level_)},
                                       {"caughtByGender", dez_["otGender"] == 1 ? "girl" : "boy"},
                                       {"caughtData", Value()}})
      out_->set(field, before[field].isNone() ? value : copyOf(before[field]));
    return {};
  }

  // --- between generations 1 and 2

  std::string timeCapsule() {
    if (std::string refusal = readGenes(); !refusal.empty()) return "Time Capsule conversion refused: " + refusal;
    out_->set("dvs", genes_.toTable());
    out_->set("statExp", copyOf(dez_["statExp"]));
    const Table* items = to_.catchRateItems.table();
    if (to_.generation == 2) {
      // The catch rate stands for a held item. The creature's own rate, or else that of its
      // species, is looked up with its decimal text as the key. If it leads to no item that the
      // destination knows, the item is left empty.
      const int rate = valueOr(dez_["catchRate"], from_.kivvet->get(dez_["species"])["catchRate"]).whole();
      const Value held = items ? items->get(Value(std::to_string(rate))) : Value();
      out_->set("happiness", 70);
      out_->set("caughtLevel", level_);
      out_->set("item", held.isNone() || to_.items->get(held).isNone() ? Value() : held);
      return {};
    }
    const Value held = dez_["item"];
    if (held.isNone() || held == 0) return {};
    // The reverse lookup: the lowest rate that stands for the held item is stored, and a
    // conversion back to generation 2 turns it into the item again. If there is none, the
    // conversion is refused rather than the item dropped.
    for (size_t rate = 0; items && rate < 256; ++rate)
      if (items->get(Value(std::to_string(rate))) == held) {
        out_->set("catchRate", double(rate));
        return "";
      }
    return "Time Capsule conversion refused: item";
  }

  // --- other values

  void experience() {
    // Keeps the share of the level that is done. If the level runs from 1000 to 1331 here and from
    // 1250 to 1663 there, 1100 is 100 of 331; 100 × 413 / 331 rounds down to 124, which gives
    // 1374. Level 100 has no next level and gets its starting value. The minimum of 1 for `whole`
    // prevents a division by zero.
    const Value old = valueOr(dez_["exp"], dez_["experience"]);
    int now = Catalog::experienceAt(to_, species_, level_);
    if (!old.isNone() && level_ < 100) {
      const int base = Catalog::experienceAt(from_, dez_["species"], level_),
                whole = std::max(1, Catalog::experienceAt(from_, dez_["species"], level_ + 1) - base);
      // Divided last, so that an equal growth curve keeps the exact experience.
      const double done = std::clamp(old.number() - base, 0.0, double(whole));
      now += int(std::floor(done * (Catalog::experienceAt(to_, species_, level_ + 1) - now) / whole));
    }
    out_->set(to_.generation == 2 ? "experience" : "exp", now);
  }

  void status() {
    static constexpr std::pair<std::string_view, std::string_view> WORDS[] = {{"sleep", "SLP"}, {"poison", "PSN"},   {"toxic", "PSN"},
                                                                              {"burn", "BRN"},  {"paralyze", "PAR"}, {"freeze", "FRZ"}};
    // Generation 2 uses the words, the others the codes; a status outside this list passes
    // unchanged. PSN matches two rows, and the test for "poison" below keeps "toxic" from
    // overwriting the first match.
    Value now = dez_["status"];
    for (const auto& [word, code] : WORDS)
      if (dez_["status"] == (to_.generation == 2 ? code : word) && !(now == "poison" && word == "toxic"))
        now = to_.generation == 2 ? word : code;
    out_->set("status", now);
    // The turn count may stand under three names. It goes out as `sleep`, and for generations 1
    // and 2 also under their second name.
    const Value turns = valueOr(valueOr(dez_["sleep"], dez_["sleepTurns"]), dez_["statusTurns"]);
    out_->set("sleep", turns);
    if (!third()) out_->set(to_.generation == 1 ? "sleepTurns" : "statusTurns", turns);
  }

  void finish() {
    if (to_.generation == 2) {
      out_->set("gender", genes_.gender(ratioIn(to_)));
      out_->set("shiny", genes_.shiny());
      if (national_ == LETTERS) out_->set("formLetter", genes_.letter() + 1);
    }
    // timeCapsule() may already have stored the rate that stands for a held item, which must
    // survive this step.
    if (to_.generation == 1) out_->insert("catchRate", to_.kivvet->get(species_)["catchRate"]);
    // Reads the output table itself, so the genes and effort must be in it by now. The source's
    // current HP is dropped in favour of the new maximum.
    const Ref<Table> stats = Catalog::statsOf(to_, out_, level_);
    out_->set("maxHp", stats->get("hp"));
    out_->set("hp", stats->get("hp"));
    if (!third()) {
      out_->set("stats", stats);
      return;
    }
    for (const char* stat : {"attack", "defense", "speed", "spAtk", "spDef"}) out_->set(stat, stats->get(stat));
  }

  const Value entry_, dez_;
  const CatalogData &from_, &to_;
  int level_ = 0, national_ = 0;
  Value species_;
  // The source's DVs, or on the way from generation 3 the ones chosen for it.
  Genes genes_;
  Ref<Table> out_;
  std::vector<std::string> missing_;
};

}  // namespace

std::optional<uint32_t> Conversion::personality(int trainer, int ratio, std::string_view gender, bool shiny, std::optional<int> letter,
                                                int nature) {
  // `trainer` already includes the secret ID. The shiny test joins both with XOR, so testing with
  // secret ID 0 gives the same answer.
  return personalityFor(trainer, ratio, {gender, shiny, letter}, nature);
}

Value Conversion::earlier(const Value& entry, int generation) {
  // The forms count from 1 with the newest last, hence the walk backwards. One without a record is
  // skipped.
  const Table* forms = entry["archives"].table();
  for (size_t i = forms ? forms->length() : 0; i > 0; --i)
    if (const Value form = forms->get(double(i)); form["generation"] == generation && form["dez"].isTable()) return form["dez"];
  return {};
}

// Whether two records show the same creature in the same state. Fields that a box, a party or a save changes by itself are ignored.
static bool isSameState(const CatalogData& data, const Value& one, const Value& other) {
  static constexpr const char* FIELDS[] = {"species",  "personality", "otId",      "otSecretId", "exp",        "experience",
                                           "nickname", "isEgg",       "happiness", "friendship", "abilityNum", "kivrus"};
  static constexpr const char* PARTS[] = {"ivs", "evs", "dvs", "statExp"};
  static constexpr const char* STATS[] = {"atk", "def", "spe", "spa", "spd", "attack", "defense", "speed", "special"};
  // Text must match exactly. Other values that are no numbers count by their truth, so a missing
  // `isEgg` equals false.
  auto same = [](const Value& a, const Value& b) {
    return a == b || (!a.isText() && !b.isText() && a.number(a.truthy()) == b.number(b.truthy()));  // a missing field counts as 0
  };
  for (const char* field : FIELDS)
    if (!same(one[field], other[field])) return false;
  for (const char* part : PARTS) {
    // The HP DV follows from the other four, so a record that lacks it is not a different
    // creature.
    if (!same(one[part]["hp"], other[part]["hp"]) && std::string_view(part) != "dvs") return false;
    for (const char* stat : STATS)
      if (!same(one[part][stat], other[part][stat])) return false;
  }
  return same(valueOr(one["heldItem"], one["item"]), valueOr(other["heldItem"], other["item"])) &&  // saved games have only one of them
         valueOr(one["otName"], one["ot"]) == valueOr(other["otName"], other["ot"]) &&
         std::ranges::equal(Catalog::movesOf(data, one), Catalog::movesOf(data, other),
                            [](const KnownMove& a, const KnownMove& b) { return a.id == b.id && a.bonus == b.bonus; });
}

// A creature that returns unchanged gets its old record back, including fields that only its game or mods know.
static Value restoreUnchanged(const Value& entry, const CatalogData& from, const CatalogData& to) {
  const Table* forms = entry["archives"].table();
  size_t last = forms ? forms->length() : 0;
  while (last > 0 && !(forms->get(double(last))["generation"] == to.generation)) --last;
  const Value form = last ? forms->get(double(last)) : Value();
  // The form must come from the same game, not just the same generation, before its whole record
  // may return.
  if (!(form["version"] == to.version) || !form["dez"].isTable()) return {};
  auto before = list();
  // Repeats the old conversion with just the archives that came before this form; later ones could
  // restore values that it did not have then. The catalogs swap places, as this goes from the old
  // game to the present one.
  for (size_t i = 1; i < last; ++i) before->append(forms->get(double(i)));
  const auto then =
      CreatureConverter(table({{"dez", form["dez"]}, {"archives", before}, {"markings", form["markings"]}}), to, from).run({});
  // If the repeated conversion fails or its result differs from the present creature, nothing is
  // restored.
  return then && isSameState(from, *then, entry["dez"]) ? deepCopy(form["dez"]) : Value();
}

auto Conversion::convert(const Value& entry, const CatalogData& from, const CatalogData& to, const Value& moves)
    -> tl::expected<Ref<Table>, Refusal> {
  if (!entry["dez"].isTable()) return tl::unexpected(Refusal{"This Kivvet's data is missing."});
  auto made = CreatureConverter(entry, from, to).run(moves);
  // With replacement moves the old record must not return, as it would bring its old moves. It
  // also returns only after the normal conversion has succeeded, so a refusal stands.
  if (made && !moves.isTable())
    if (const Value was = restoreUnchanged(entry, from, to); was.isTable()) return Ref<Table>(was.table());
  return made;
}

}  // namespace box
