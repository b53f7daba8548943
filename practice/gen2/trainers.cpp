/*
 * Turns two constant tables, one of trainer classes and one of battle lines, into data of the
 * cartridge. For a class the path runs from the text of its parties through partiesOf, which cuts
 * it into parties, and partySlot, which reads one creature, to trainerRow, which joins the parties
 * to money, AI, items, words and colours. The sparring class takes the same last step, but its
 * parties are computed from a list of moves instead of being read from text. The battle lines go
 * their own way and share only the cartridge and page with the trainers.
 */
#include "practice/gen2/tables.hpp"
#include "practice/words/words.hpp"

namespace practice::gen2 {
namespace {

// The AI of a trainer class: bits of its first and second word.
enum Mind : int {
  BASIC = 1,
  SETUP = 2,
  BY_TYPES = 4,
  OFFENSIVE = 8,
  SMART = 16,
  OPPORTUNIST = 32,
  AGGRESSIVE = 64,
  CAUTIOUS = 128,
  // From here on the bits belong to the second word: trainerRow shifts the mask right by eight, so
  // STATUS arrives there as 1 and RISKY as 2.
  STATUS = 256,
  RISKY = 512
};
// Unlike the bits of Mind, these go out unsplit as the sixth attribute, and a class takes one of
// them.
enum Switches : int { NEVER = 0, OFTEN = 1, RARELY = 2, SOMETIMES = 4 };

// The rows are filled by position, so a field added in the middle shifts the values behind it in
// CLASSES and in SPARRING alike.
struct Class {
  // `picture` is a bare file name; trainerRow adds the folder and the ending. Classes may share
  // one, as both rivals do.
  std::string_view id, name, picture;
  int baseMoney, mind, switches;
  // Ids with commas between them, two at most, because the attributes have two places for them.
  std::string_view items;
  // Packed as 0xRRGGBB; rgb takes them apart, so 0xF0B890 becomes 240, 184, 144.
  uint32_t light, dark;
  std::string_view parties;  // "|" between them: "NAME: 5 9 + ITEM = MOVE MOVE, 7 11"
  std::string_view winText, lossText;
};

// A party's place in its text decides its id, so YOUNGSTER_2 is the one with levels 18 and 17. A
// new party belongs at the end, or the ids behind it move. The mind 1023 of the CHAMPION has all
// ten bits of Mind set.
constexpr Class CLASSES[] = {
    {"YOUNGSTER", "YOUNGSTER", "kite_boy", 15, BASIC | BY_TYPES, NEVER, "POTION", 0xF0B890, 0xA05038, "PIP: 6 7, 6 9 | PIP: 18 8, 17 72",
     "My string broke!", "The wind was with me!"},
    {"RIVAL1", "RIVAL", "rival1", 30, BASIC | BY_TYPES | AGGRESSIVE, RARELY, "", 0xE8B088, 0x304878,
     "???: 5 3 | ???: 5 5 | ???: 5 1 | ???: 16 8, 18 4 | ???: 16 8, 18 6 | ???: 16 8, 18 2", "You were early today.",
     "I was here first. As usual."},
    {"RIVAL2", "RIVAL", "rival1", 60, BASIC | BY_TYPES | SMART | AGGRESSIVE, SOMETIMES, "FULL_HEAL", 0xE8B088, 0x304878,
     "???: 19 8, 19 64, 21 4 | ???: 31 8, 31 64, 31 61, 34 4", "I stopped to tie my laces.", "Early again. Me, I mean."},
    {"GRUNTM", "COG THIEF", "boss", 25, BASIC | OPPORTUNIST, NEVER, "", 0xC8C0B8, 0x383840, "SPROCKET: 12 62, 12 60",
     "Take your time, then!", "Time is money!"},
    {"GRUNTF", "COG THIEF", "scout", 25, BASIC | CAUTIOUS, NEVER, "", 0xC8C0B8, 0x383840, "PINION: 13 62, 12 67", "Tick tock, I'm off!",
     "Ours now!"},
    {"HIKER", "HIKER", "digger", 22, BASIC | OFFENSIVE, NEVER, "", 0xE0B088, 0x705038, "BORIS: 17 13, 18 83", "I need a sit-down.",
     "Fresh air wins!"},
    {"R2_LEADER_1", "ANCHOR", "anchor", 70, BASIC | BY_TYPES, RARELY, "SUPER_POTION", 0xE8C0A0, 0x3868A0, "ANCHOR: 8 7, 9 72",
     "Anchors aweigh!", "Run aground."},
    {"R2_LEADER_2", "BOBBIN", "bobbin", 72, BASIC | SETUP, RARELY, "SUPER_POTION", 0xE8C0A0, 0x58A048, "BOBBIN: 10 11, 12 12, 12 67",
     "I've dropped a stitch.", "Neatly sewn up."},
    {"R2_LEADER_3", "CRUST", "crust", 74, BASIC | OFFENSIVE | AGGRESSIVE, RARELY, "HYPER_POTION", 0xF0D0A0, 0x986030, "CRUST: 13 58, 14 59",
     "Well baked!", "Half-baked, I say."},
    {"R2_LEADER_4", "VESPER", "vesper", 76, BASIC | SMART | STATUS, SOMETIMES, "HYPER_POTION", 0xD8C8E8, 0x584888,
     "VESPER: 15 16, 15 104, 17 105", "Goodnight, then.", "Sleep on it."},
    {"R2_LEADER_5", "RIVET", "rivet", 78, BASIC | BY_TYPES | OPPORTUNIST, RARELY, "HYPER_POTION", 0xD0D0D8, 0x505868,
     "RIVET: 18 60, 18 67, 20 61", "I've come undone.", "Solid work."},
    {"R2_LEADER_6", "TUMBLE", "tumble", 80, BASIC | AGGRESSIVE | RISKY, OFTEN, "FULL_HEAL", 0xF0B898, 0x984030,
     "TUMBLE: 20 52, 21 23, 22 24", "And down I go!", "Still standing!"},
    {"R2_LEADER_7", "RIMA", "rima", 82, BASIC | SMART | CAUTIOUS, SOMETIMES, "FULL_HEAL, HYPER_POTION", 0xE8D8D0, 0x5890B0,
     "RIMA: 22 65, 23 161, 24 38", "It's thawing...", "Keep cool."},
    {"R2_LEADER_8", "SASHA", "sasha", 84, BASIC | SMART | BY_TYPES | STATUS, SOMETIMES, "FULL_RESTORE", 0xF0C0B0, 0x7848A0,
     "SASHA: 25 147, 26 148, 28 148 + BERRY", "First prize is yours.", "Second prize isn't bad."},
    {"R1_LEADER_1", "HAZEL", "gardener", 90, BASIC | SMART | BY_TYPES, SOMETIMES, "FULL_RESTORE", 0xF0C8A0, 0x508038,
     "HAZEL: 30 12, 31 123, 33 127", "You've grown since the last one.", "Still my garden."},
    {"CHAMPION", "TILDA", "tilda", 100, 1023, SOMETIMES, "FULL_RESTORE, FULL_HEAL", 0xE8C8B0, 0x884838,
     "TILDA: 29 56, 29 57, 30 61, 30 170 + METAL_COAT, 30 14, 31 59", "Listen! It's ticking!", "Come back at five."},
};

// Reads one creature word by word, with `next` telling what the coming word means. "28 148 +
// BERRY" gives level 28, the species of creature 148 and the item BERRY. A word that should be a
// number but isn't makes std::stoi throw.
Value partySlot(std::string_view text) {
  auto row = table();
  auto moves = list();
  // Only the level moves on by itself, to the species. Item and Moves are reached by their signs
  // alone, and Moves then lasts, so that several moves can follow one "=".
  enum { Level, Kind, Item, Moves } next = Level;
  for (const std::string& word : split(text, ' ')) {
    if (word == "+") {
      next = Item;
    } else if (word == "=") {
      next = Moves;
    } else if (next == Level) {
      row->set("level", std::stoi(word));
      next = Kind;
    } else if (next == Kind) {
      row->set("species", speciesId(creatureInfo(std::stoi(word)).number));
    } else if (next == Item) {
      itemNumber(word);
      row->set("item", word);
    } else {
      moves->append(word);
    }
  }
  // Without "=" the key is left out altogether, so a reader can tell a creature with no moves
  // named from one with a list.
  if (moves->length()) row->set("moves", moves);
  return row;
}

// Builds the parties in the order of the text. The id is counted from the parties already in the
// list, plus one, so numbering starts at 1.
Value partiesOf(const Class& trainer) {
  auto parties = list();
  for (const std::string& text : split(trainer.parties, '|')) {
    auto party = list();
    size_t colon = text.find(':');
    for (const std::string& slot : split(std::string_view(text).substr(colon + 1))) party->append(partySlot(slot));
    parties->append(table({{"id", std::string(trainer.id) + "_" + std::to_string(parties->length() + 1)},
                           {"name", text.substr(0, colon)},
                           {"party", party}}));
  }
  // These two parties carry longer ids than the count would give them. Tables count from 1, so
  // get(1) is the first party; the class must keep at least two.
  if (trainer.id == "RIVAL2") {
    parties->get(2).table()->set("id", "RIVAL2_2_1");
    parties->get(1).table()->set("id", "RIVAL2_1_1");
  }
  return parties;
}

// Items appear twice in the row: by id in `items` and by number in `attributes`.
Value trainerRow(const Class& trainer, const Value& parties) {
  auto items = list();
  std::vector<int> numbers;
  for (const std::string& item : split(trainer.items)) {
    items->append(item);
    numbers.push_back(itemNumber(item));
  }
  // Fills missing places with zero, so that both can be read below even when the class carries one
  // item or none.
  numbers.resize(2);
  // The mind is split into its low eight bits and the rest: R2_LEADER_4 has 1 + 16 + 256 = 273,
  // which goes out as 17 and 1.
  auto attributes = list({numbers[0], numbers[1], trainer.baseMoney, trainer.mind & 255, trainer.mind >> 8, trainer.switches, 0, 0});
  return table({{"id", trainer.id},
                {"name", trainer.name},
                {"attributes", attributes},
                {"items", items},
                {"parties", parties},
                {"winText", page(trainer.winText, PageKind::Battle)},
                {"lossText", page(trainer.lossText, PageKind::Battle)},
                {"dvs", table({{"attack", 9}, {"defense", 8}, {"speed", 8}, {"special", 8}})},
                {"colors", list({rgb(trainer.light), rgb(trainer.dark)})},
                {"pic", "assets/generated/battle/trainers/" + std::string(trainer.picture) + ".png"}});
}

// One creature for each effect that a move can have, each with another held item.
Value sparringParties() {
  // The pool of held items. It must not end up empty, since its size is a divisor below.
  std::vector<std::string_view> things;
  for (const ItemInfo& item : itemInfo())
    if (item.third >= 133 || item.price == 100) things.push_back(item.id);
  auto parties = list();
  for (const SparringMove& lesson : sparringMoves()) {
    // Taken before the party is appended, so it counts from zero while the id uses n + 1.
    size_t n = parties->length();
    // Species and items start again from the front when their lists run out, and levels go round
    // 12, 18, 24: the fifth party has n = 4 and so level 18. The second move is TACKLE, or GROWL
    // when TACKLE is the lesson, so that the two differ.
    auto slot = table({{"species", speciesId(creatureInfo()[n % creatureInfo().size()].number)},
                       {"level", 12 + n % 3 * 6},
                       {"item", things[n % things.size()]},
                       {"moves", list({lesson.move, lesson.move == "TACKLE" ? "GROWL" : "TACKLE"})}});
    parties->append(table({{"id", "SPARRING_" + std::to_string(n + 1)}, {"name", "MASTER"}, {"party", list({slot})}}));
  }
  return parties;
}

// What a battle says by itself. Each is worded differently, so that none is taken for another; a name needs a line of its own, since an
// enemy's is long.
constexpr std::pair<std::string_view, std::string_view> LINES[] = {
    {"AlreadyAsleepText", "{TARGET}/sleeps already!"},
    {"AlreadyParalyzedText", "{TARGET}/is as stiff as can be!"},
    {"AlreadyPoisonedText", "{TARGET}/feels sick already!"},
    {"AttackMissed2Text", "{TARGET}/wasn't there any more!"},
    {"AttackMissedText", "{USER}/hit nothing but air!"},
    {"BattleText_ItemHealedConfusion", "{STRBUF}/cleared/{TARGET}'s/head!"},
    {"BattleText_MonsLightScreenFell", "{STRBUF}/lampshade fell off!"},
    {"BattleText_MonsReflectFaded", "{STRBUF}/polish wore off!"},
    {"BattleText_SafeguardFaded", "{STRBUF}/clean hands got dirty!"},
    {"BattleText_TargetRecoveredWithItem", "{TARGET}/ate its/{STRBUF}!"},
    {"BattleText_TargetWasHitByFutureSight", "Tomorrow came for/{TARGET}!"},
    {"BattleText_UserRecoveredPPUsing", "{USER}/got its breath back with/{STRBUF}!"},
    {"BellChimedText", "Everybody to the table! Feeling better?"},
    {"BlewSpikesText", "{USER}/swept up the tin tacks!"},
    {"ButItFailedText", "Nothing came of it!"},
    {"ConfusedNoMoreText", "{USER}/knows where it is again!"},
    {"CrashedText", "{USER}/landed badly!"},
    {"DefrostedOpponentText", "{TARGET}/has thawed!"},
    {"DestinyBondEffectText", "{TARGET}/took/{USER}/along!"},
    {"DidntAffect1Text", "{TARGET}/didn't mind!"},
    {"DidntAffect2Text", "{TARGET}/just shrugged!"},
    {"DisabledMoveText", "{USER}/may not do/{STRBUF}/now!"},
    {"DisabledNoMoreText", "{USER}/may do everything again!"},
    {"DoesntAffectText", "That means nothing to/{TARGET}!"},
    {"EliminatedStatsText", "A fresh wind! All as it was before!"},
    {"FlinchedText", "{USER}/jumped and did nothing!"},
    {"ForesawAttackText", "{USER}/made a note for tomorrow!"},
    {"FrozenSolidText", "{USER}/is frozen stiff!"},
    {"FullyParalyzedText", "{USER}/can't move a whisker!"},
    {"HurtItselfText", "It ran into itself!"},
    {"InLoveWithText", "{USER}/has eyes only for/{TARGET}!"},
    {"InfatuationText", "{USER}/sighs and does nothing!"},
    {"IsConfusedText", "{USER}/doesn't know left from right!"},
    {"ItFailedText", "The door stayed shut!"},
    {"MimicLearnedMoveText", "{USER}/has learned/{STRBUF}/by watching!"},
    {"MustRechargeText", "{USER}/needs a sit-down!"},
    {"PresentFailedText", "{TARGET}/has no use for presents!"},
    {"RageBuildingText", "{USER}'s/mood gets worse!"},
    {"RecoveredUsingText", "{TARGET}/feels better after some/{STRBUF}!"},
    {"RegainedHealthText", "{USER}/is up and about again!"},
    {"ReleasedByText", "{USER}/got out of/{STRBUF}!"},
    {"SandstormHitsText", "Dust gets into/{USER}'s/eyes!"},
    {"SharedPainText", "Fair shares for both of them!"},
    {"ShedLeechSeedText", "{USER}/shook off the burrs!"},
    {"TookDownWithItText", "{TARGET}/didn't go alone!"},
    {"TransformedTypeText", "{USER}/now counts as/{STRBUF}!"},
    {"WasDefrostedText", "{USER}/melted the ice!"},
};
// The array takes its size from its rows, so a lost row would pass unnoticed without this. Change
// the number along with the rows.
static_assert(std::size(LINES) == 47);

}  // namespace

void writeTrainers(Cartridge& cartridge) {
  auto trainers = table();
  for (const Class& trainer : CLASSES) trainers->set(trainer.id, trainerRow(trainer, partiesOf(trainer)));
  // Kept out of CLASSES because partiesOf would read its parties from text, and here that text is
  // empty.
  static constexpr Class SPARRING = {"SPARRING", "SPARRING", "digger", 10, BASIC | SMART,   NEVER,
                                     "",         0xE8C0A0,   0x506890, "", "Now you know!", "Again? As often as you like."};
  trainers->set(SPARRING.id, trainerRow(SPARRING, sparringParties()));
  cartridge.data("trainers", trainers);
}

// Labels and lines are filled in one loop, so that the same index means the same line in both.
void writeBattleLines(Cartridge& cartridge) {
  std::vector<Value> labels;
  std::vector<std::string> lines;
  for (auto [label, prose] : LINES) {
    labels.push_back(label);
    lines.push_back(page(prose, PageKind::Battle));
  }
  cartridge.list("line", labels);
  // Refers by name to the list "line" written just before, which holds the labels for these texts.
  cartridge.texts("rom_text", "line", "*", lines);
}

}  // namespace practice::gen2
