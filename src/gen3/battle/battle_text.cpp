/*
 * Turns a message id into the line shown in battle. battleTextKey first picks the text that suits
 * the kind of battle, then filledText walks that text and asks a SlotFiller for the value behind
 * each numbered code. Values come from the caller's fill or from the battle state; a slot that
 * needs one and finds none makes the whole line fail. EditionTexts::get joins the two steps and
 * turns a failure into a logged warning and an empty line. switchInFill prepares the fill for a
 * creature coming in.
 */
#include "gen3/battle/battle_text.hpp"

#include <charconv>

#include "base/logger.hpp"
#include "gen3/battle/battle_text_codes.hpp"
#include "gen3/battle/kinds.hpp"
#include "gen3/battle/policies.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {

// --- which text

static bool isPlayers(const BattleTextFill& fill) { return fill.side.value_or(Side::Player) == Side::Player; }

// The order of the tests is the priority: a ghost that is also legendary still gets a ghost text,
// and the tower's linked pair is asked about before other link battles.
static std::string_view introKey(const Gen3BattleState& st) {
  if (!st.wild) {
    if (st.towerLinkMulti) return "sText_TwoTrainersWantToBattle";
    if (st.link)
      return st.multi       ? "sText_TwoLinkTrainersWantToBattle"
             : st.unionRoom ? "sText_Trainer1WantsToBattle"
                            : "sText_LinkTrainerWantsToBattle";
    return st.trainerB ? "sText_TwoTrainersWantToBattle" : "sText_Trainer1WantsToBattle";
  }
  if (st.ghostBattle) return st.ghostUnveiled ? "sText_TheGhostAppeared" : "sText_GhostAppearedCantId";
  if (st.legendary) return "sText_WildKvvtAppeared2";
  if (st.isDouble) return "sText_TwoWildKvvtAppeared";
  return st.oldManTutorial || st.kinds->get("tutorial") == "catchTutorial" ? "sText_WildKvvtAppearedPause" : "sText_WildKvvtAppeared";
}

static std::string_view sendOutKey(const Gen3BattleState& st, bool player, bool both) {
  if (player) {
    if (!both) return "sText_GoKvvt";
    return st.partner ? "sText_InGamePartnerSentOutZGoN" : st.multi ? "sText_LinkPartnerSentOutKvvtGoKvvt" : "sText_GoTwoKvvt";
  }
  if (!both) return !st.link || st.unionRoom ? "sText_Trainer1SentOutKvvt" : "sText_LinkTrainerSentOutKvvt";
  // The tower's linked pair is announced like two ordinary trainers, so this test has to precede
  // the multi one.
  if ((st.trainerB && !st.link) || st.towerLinkMulti) return "sText_TwoTrainersSentKvvt";
  return st.multi ? "sText_TwoLinkTrainersSentOutKvvt" : st.link ? "sText_LinkTrainerSentOutTwoKvvt" : "sText_Trainer1SentOutTwoKvvt";
}

static std::string_view withdrawKey(const Gen3BattleState& st, const BattleTextFill& fill) {
  if (isPlayers(fill)) {
    // The band runs from 0 to 3 as in switchInFill; a fill without one counts as 0.
    const int band = fill.hpScale.value_or(0);
    if (band == 0) return "sText_KvvtThatsEnough";
    return band == 1 || st.isDouble ? "sText_KvvtComeBack" : band == 2 ? "sText_KvvtOkComeBack" : "sText_KvvtGoodComeBack";
  }
  if (!st.link || st.unionRoom || st.towerLinkMulti) return "sText_Trainer1WithdrewKvvt";
  return st.multi ? "sText_LinkTrainer2WithdrewKvvt" : "sText_LinkTrainer1WithdrewKvvt";
}

static std::string_view switchInKey(const Gen3BattleState& st, const BattleTextFill& fill) {
  if (isPlayers(fill)) {
    const int band = fill.hpScale.value_or(0);
    // A double battle gets the plain call whatever the band.
    if (band == 0 || st.isDouble) return "sText_GoKvvt2";
    return band == 1 ? "sText_DoItKvvt" : band == 2 ? "sText_GoForItKvvt" : "sText_YourFoesWeakGetEmKvvt";
  }
  if (st.towerLinkMulti) return fill.switchBattler == 1 ? "sText_Trainer1SentOutKvvt2" : "sText_Trainer2SentOutKvvt";
  if (st.link)
    return st.multi ? "sText_LinkTrainerMultiSentOutKvvt" : st.unionRoom ? "sText_Trainer1SentOutKvvt2" : "sText_LinkTrainerSentOutKvvt2";
  return st.trainerB && fill.switchBattler == 3 ? "sText_Trainer2SentOutKvvt" : "sText_Trainer1SentOutKvvt2";
}

static std::string_view endKey(const Gen3BattleState& st, const BattleTextFill& fill) {
  // Anything but "won" or "lost" counts as a draw.
  const size_t how = fill.outcome == "won" ? 0 : fill.outcome == "lost" ? 1 : 2;
  if (fill.linkRan.value_or(false)) {
    // If someone ran, a win means that the other side fled; a loss or a draw means that this side
    // got away.
    if (how) return "sText_GotAwaySafely";
    return st.multi ? "sText_TwoWildFled" : st.unionRoom ? "sText_Trainer1Fled" : "sText_WildFled";
  }
  if (st.towerLinkMulti && !how) return "sText_TwoInGameTrainersDefeated";
  // Rows: multi, union room, other battles. Columns: won, lost, draw.
  static constexpr std::string_view ENDS[][3] = {
      {"sText_TwoLinkTrainersDefeated", "sText_PlayerLostToTwo", "sText_PlayerBattledToDrawVsTwo"},
      {"sText_PlayerDefeatedLinkTrainerTrainer1", "sText_PlayerLostAgainstTrainer1", "sText_PlayerBattledToDrawTrainer1"},
      {"sText_PlayerDefeatedLinkTrainer", "sText_PlayerLostAgainstLinkTrainer", "sText_PlayerBattledToDrawLinkTrainer"}};
  return ENDS[st.multi ? 0 : st.unionRoom ? 1 : 2][how];
}

// An id not listed here is its own key, so the result may be a view of the caller's string and
// must not outlive it.
std::string_view battleTextKey(std::string_view id, const Gen3BattleState& st, const BattleTextFill& fill) {
  if (id == "STRINGID_USEDMOVE") return "sText_AttackerUsedX";
  if (id == "STRINGID_INTROMSG") return introKey(st);
  if (id == "STRINGID_INTROSENDOUT") return sendOutKey(st, isPlayers(fill), fill.isDouble.value_or(st.isDouble));
  if (id == "STRINGID_RETURNMON") return withdrawKey(st, fill);
  if (id == "STRINGID_SWITCHINMON") return switchInKey(st, fill);
  if (id == "STRINGID_BATTLEEND") return endKey(st, fill);
  return id;
}

BattleTextFill switchInFill(const Gen3BattleState& st, const Gen3Battler& who) {
  // When only keys are wanted no names are looked up, and the band stays unset, which switchInKey
  // reads as 0.
  if (st.env->texts.keysOnly()) return {.side = who.side, .switchBattler = who.id};
  int scale = 0;  // 0: the foe is hardly hurt; 3: it is almost beaten
  // Judges the foe directly across, in single battles only; in a double battle, or with a fainted
  // foe, the scale stays 0.
  if (const Gen3Battler* foe = st.at(who.side == Side::Player ? 1 : 0); foe && foe->dez && foe->dez->hpLeft() > 0 && !st.isDouble) {
    // Rounds down: 139 of 200 HP is 69 percent and so band 1, not 0. The max avoids a division by
    // zero.
    const int percent = foe->dez->hpLeft() * 100 / std::max(1, foe->dez->maxHp);
    scale = percent > 69 ? 0 : percent > 39 ? 1 : percent > 9 ? 2 : 3;
  }
  return {.buff1 = displayName(st, &who),
          .linkScrTrainerName = st.linkNames[size_t(who.id)],
          .side = who.side,
          .hpScale = scale,
          .switchBattler = who.id};
}

// --- what fills its slots

namespace {

// Holds references to the caller's objects, so it lives for a single call of filledText. textOf is
// its entry; the small methods around it resolve names, moves and positions.
struct SlotFiller {
  Game& game;
  const Gen3BattleState& st;
  const BattleTextFill& fill;
  bool usesMove = false;  // the line announces a move, whose name is in `buff2`
  std::string missing{};  // a slot without a value

  const Kivvet& creatures() const { return st.env->creatures; }
  // A phrase the edition lacks becomes an empty text and isn't reported as missing.
  std::string phrase(std::string_view key) const { return game.texts.has(key) ? game.texts.plain(key) : std::string(); }

  std::string plain(const BattlerOrName& who) const { return who.battler ? creatures().displayDezName(*who.battler->dez) : who.name; }
  // A bare name without a side counts as the enemy's.
  static bool ours(const BattlerOrName& who) { return (who.battler ? who.battler->side : who.side.value_or(Side::Enemy)) == Side::Player; }
  std::string named(const BattlerOrName& who) const {
    std::string name = plain(who);
    if (ours(who) || name.empty()) return name;
    const std::string word = phrase(st.wild ? "sText_WildKvvtPrefix" : "sText_FoeKvvtPrefix");
    // A word that starts with a space is put behind the name instead of before it.
    return word.starts_with(' ') ? name + word : word + name;
  }
  std::string move(int number) const {
    constexpr int MOVES_COUNT = 355;
    // Numbers from 355 on aren't looked up as moves; a text chosen by the move's type stands in,
    // with type 0 if the fill gives none.
    if (number < MOVES_COUNT) return creatures().moveName(number).value_or("-");
    return game.texts.at("sATypeMove_Table", fill.moveType.value_or(0));
  }

  // Positions in a linked battle: this machine's player, and the opponent.
  int own() const { return st.multi ? st.linkOwn.value_or(0) : 0; }
  // The position is turned into a seat, the seat's lowest bit is flipped to reach the opponent,
  // and the result is turned back into a local position. With own position 2 at seat 0 that is the
  // local position of seat 1. Without a link order, position 0 simply gives 1.
  int opposite() const { return st.linkOrder.empty() ? own() ^ 1 : st.linkLocalOf[size_t(st.linkSeatOf[size_t(own() & 3)] ^ 1) & 3]; }
  BattlerOrName at(int position) const { return st.at(position); }
  std::string linkName(int position, const std::string& otherwise) const {
    const std::string& name = st.linkNames[size_t(position & 3)];
    // Names by position count only in a multi battle; otherwise the fallback is used, even if it
    // is empty.
    return st.multi && !name.empty() ? name : otherwise;
  }

  std::string textOf(std::string_view slot);

 private:
  std::string need(std::string text, std::string_view slot) {
    // An empty value is only noted here, and the line goes on. A later one overwrites it, so
    // filledText names the last.
    if (text.empty()) missing = slot;
    return text;
  }
};

using Who = BattlerOrName BattleTextFill::*;
// Slots that show the bare name; those in NAMED also get the word for a wild or enemy creature.
constexpr std::pair<std::string_view, Who> PLAIN[] = {{"playerDez1", &BattleTextFill::playerDez1},
                                                      {"opponentDez1", &BattleTextFill::opponentDez1},
                                                      {"playerDez2", &BattleTextFill::playerDez2},
                                                      {"opponentDez2", &BattleTextFill::opponentDez2},
                                                      {"atkPartner", &BattleTextFill::atkPartner}};
constexpr std::pair<std::string_view, Who> NAMED[] = {{"atkDez1", &BattleTextFill::atkDez1},
                                                      {"atk", &BattleTextFill::atk},
                                                      {"def", &BattleTextFill::def},
                                                      {"eff", &BattleTextFill::eff},
                                                      {"active", &BattleTextFill::active},
                                                      {"scrActive", &BattleTextFill::scrActive},
                                                      {"scrActivePartyDez", &BattleTextFill::scrActivePartyDez}};
// Taken from the fill as they are: an empty one isn't an error.
constexpr std::pair<std::string_view, std::string BattleTextFill::*> TEXTS[] = {{"buff1", &BattleTextFill::buff1},
                                                                                {"buff3", &BattleTextFill::buff3},
                                                                                {"linkScrTrainerName", &BattleTextFill::linkScrTrainerName},
                                                                                {"trainer1LoseText", &BattleTextFill::trainer1LoseText},
                                                                                {"trainer1WinText", &BattleTextFill::trainer1WinText},
                                                                                {"trainer2WinText", &BattleTextFill::trainer2WinText}};
constexpr std::pair<std::string_view, std::optional<int> BattleTextFill::*> ABILITIES[] = {
    {"lastAbility", &BattleTextFill::lastAbility},
    {"atkAbility", &BattleTextFill::atkAbility},
    {"defAbility", &BattleTextFill::defAbility},
    {"scrActiveAbility", &BattleTextFill::scrActiveAbility},
    {"effAbility", &BattleTextFill::effAbility}};
// Such a slot yields only the word for the creature's side, never its name.
struct Owner {
  std::string_view slot;
  Who who;
  std::string_view ours, theirs;
};
constexpr Owner OWNERS[] = {{"atkSide", &BattleTextFill::atk, "sText_AllyKvvtPrefix", "sText_FoeKvvtPrefix2"},
                            {"defSide", &BattleTextFill::def, "sText_AllyKvvtPrefix", "sText_FoeKvvtPrefix2"},
                            {"atkSideWithin", &BattleTextFill::atk, "sText_AllyKvvtPrefix2", "sText_FoeKvvtPrefix3"},
                            {"defSideWithin", &BattleTextFill::def, "sText_AllyKvvtPrefix2", "sText_FoeKvvtPrefix3"},
                            {"atkOwner", &BattleTextFill::atk, "sText_AllyKvvtPrefix3", "sText_FoeKvvtPrefix4"},
                            {"defOwner", &BattleTextFill::def, "sText_AllyKvvtPrefix3", "sText_FoeKvvtPrefix4"}};

// Taken from the state: the caller need not fill these.
constexpr std::pair<std::string_view, std::string (*)(const SlotFiller&)> BATTLE[] = {
    {"playerName", [](const SlotFiller& l) { return l.st.playerName; }},
    {"linkPlayerName", [](const SlotFiller& l) { return l.linkName(l.own(), l.st.playerName); }},
    {"linkPartnerName", [](const SlotFiller& l) { return l.linkName(partnerOf(l.own()), ""); }},
    {"linkOpponent1Name", [](const SlotFiller& l) { return l.linkName(l.opposite(), l.st.peerName); }},
    {"linkOpponent2Name", [](const SlotFiller& l) { return l.linkName(partnerOf(l.opposite()), ""); }},
    {"linkPlayerDez1", [](const SlotFiller& l) { return l.plain(l.at(l.own())); }},
    {"linkPlayerDez2", [](const SlotFiller& l) { return l.plain(l.at(partnerOf(l.own()))); }},
    {"linkOpponentDez1", [](const SlotFiller& l) { return l.plain(l.at(l.opposite())); }},
    {"linkOpponentDez2", [](const SlotFiller& l) { return l.plain(l.at(partnerOf(l.opposite()))); }},
    {"trainer1Name", [](const SlotFiller& l) { return l.st.unionRoom ? l.st.peerName : l.st.trainerName; }},
    {"trainer2Name", [](const SlotFiller& l) { return l.st.trainerB ? l.st.trainerB->name : std::string(); }},
    {"trainer2Class", [](const SlotFiller& l) { return l.st.trainerB ? l.st.trainerB->className : std::string(); }},
    {"partnerName", [](const SlotFiller& l) { return l.st.partner ? l.st.partner->name : std::string(); }},
    {"partnerClass", [](const SlotFiller& l) { return l.st.partner ? l.st.partner->className : std::string(); }},
};

// Gives null for a name that isn't in the table, so textOf can try one table after another.
template <size_t N, class T>
const T* find(const std::pair<std::string_view, T> (&rows)[N], std::string_view name) {
  for (const auto& row : rows)
    if (row.first == name) return &row.second;
  return nullptr;
}

std::string SlotFiller::textOf(std::string_view slot) {
  if (const Who* who = find(NAMED, slot)) return need(named(fill.*(*who)), slot);
  if (const Who* who = find(PLAIN, slot)) {
    // If the caller has named none, the battler at that position is meant.
    const BattlerOrName& given = fill.*(*who);
    // The last value also covers "atkPartner", which never uses it: an unnamed partner is reported
    // as missing instead.
    const int position = slot == "playerDez1" ? 0 : slot == "opponentDez1" ? 1 : slot == "playerDez2" ? 2 : 3;
    return need(plain(given || slot == "atkPartner" ? given : at(position)), slot);
  }
  // With usesMove the caller's buff2 is ignored, and the move's name is joined with the
  // exclamation mark.
  if (slot == "buff2") return usesMove ? move(fill.currentMove.value_or(0)) + phrase("sText_ExclamationMark") : fill.buff2;
  if (const auto* text = find(TEXTS, slot)) return fill.*(*text);
  // The last character picks the text: "stringVar2" gives index 1. The remainder keeps an odd
  // ending within the three.
  if (slot.starts_with("stringVar")) return fill.stringVars[size_t(slot.back() - '1') % 3];
  if (const auto* ability = find(ABILITIES, slot)) return need(creatures().abilityName((fill.*(*ability)).value_or(0)).value_or(""), slot);
  if (const auto* battle = find(BATTLE, slot)) return (*battle)(*this);
  for (const Owner& owner : OWNERS)
    if (owner.slot == slot) {
      const BattlerOrName& who = fill.*(owner.who);
      // Without a creature the slot is missing; a prefix the edition lacks just leaves nothing.
      return who ? phrase(ours(who) ? owner.ours : owner.theirs) : need({}, slot);
    }
  if (slot == "currentMove" || slot == "lastMove") {
    const std::optional<int> number = slot == "lastMove" ? fill.lastMove : fill.currentMove;
    // Unlike in buff2, a move the caller hasn't named is an error here, not move 0.
    return need(number ? move(*number) : "", slot);
  }
  if (slot == "lastItem") return need(fill.lastItem && st.env->items ? st.env->items->displayName(*fill.lastItem) : "", slot);
  if (slot == "trainer1Class") {
    if (st.unionRoom && st.env->unionRoomTrainerClass) return game.texts.at("gTrainerClassNames", st.env->unionRoomTrainerClass());
    return st.trainerClassName;
  }
  // The second trainer's own text goes before the one in the fill.
  if (slot == "trainer2LoseText") return st.trainerB ? st.trainerB->defeatText : fill.trainer2LoseText;
  if (slot == "pcOwner") return phrase(fill.namedPcOwner.value_or(false) ? "sText_Pc_Owner" : "sText_Someones");
  missing = slot;
  return {};
}

}  // namespace

// Copies the text and replaces codes in braces on the way: those with "B_" by slot number, those
// with "STRVAR" by the caller's texts.
Result<std::string> filledText(Game& game, const Gen3BattleState& st, std::string_view text, const BattleTextFill& fill, bool usesMove) {
  const auto slots = battle_text::slots(st.env->profile.rules->family == "dunmere");
  SlotFiller line{game, st, fill, usesMove};
  std::string said;
  for (size_t at = 0; at < text.size();) {
    // With no brace left this is the end of the text, so the tail is copied and the loop then
    // stops for want of a closing one.
    const size_t open = std::min(text.find('{', at), text.size());
    said.append(text, at, open - at);
    const size_t close = text.find('}', open);
    if (close == text.npos) break;
    const std::string_view slot = text.substr(open + 1, close - open - 1);
    if (slot.starts_with("B_")) {
      // The start value is out of range: from_chars leaves it alone when it reads no digits, and
      // the check below then fails. The digits are hexadecimal, so "B_1F" is slot 31.
      unsigned code = ~0u;
      std::from_chars(slot.data() + 2, slot.data() + slot.size(), code, 16);
      if (code >= slots.size()) return fail("an unknown slot");
      said += line.textOf(slots[code]);
    } else if (slot.starts_with("STRVAR")) {
      said += fill.stringVars[size_t(slot.back() - '1') % 3];
    } else {
      // Other codes stay in the line, braces and all.
      said.append(text, open, close + 1 - open);
    }
    at = close + 1;
  }
  if (!line.missing.empty()) return fail("nobody said " + line.missing);
  return said;
}

std::string EditionTexts::get(std::string_view id, const Gen3BattleState& st, const BattleTextFill& fill) {
  const std::string_view key = battleTextKey(id, st, fill);
  auto unsaid = [&](std::string_view why) {
    // A key is reported once; later failures with it are silent.
    if (reported_.emplace(key).second) Logger::warn("[game3/battle] the line %s can't be said: %s", key, why);
    return std::string();
  };
  if (!game_.texts.has(key)) return unsaid("the cartridge has none");
  // The id, not the key, tells that the line announces a move.
  const Result<std::string> said = filledText(game_, st, game_.texts.plain(key), fill, id == "STRINGID_USEDMOVE");
  return said ? *said : unsaid(said.error());
}

}  // namespace gen3
