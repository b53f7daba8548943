/*
 * Turns the events of a battle into sentences. LINES maps a message's key to words with places in
 * braces; line finds the entry, passes the words through the game's strings and has slot fill each
 * place from the event's fill table. slot in turn uses the match for the names of creatures and
 * the game's own data for moves, types and species, which may lack things of a later generation.
 * An event without words gives an empty string, and MatchScreen::showEvents then goes on to the
 * next one. No state changes here, so lines can be asked for in any order.
 */
#include "link/match_texts.hpp"

#include "link/link.hpp"

namespace links {

// A message's key, and its words with the places that MatchTexts::slot fills.
struct WordLine {
  std::string_view key, words;
};
// A second entry with the same key would never be reached, as find takes the first. A place is
// either stat or how, which slot works out from the fields stat and delta, or the name of a field
// in the event's fill. With stat 2 and delta -1, "{def}'s {stat}: {how}!" becomes "ABC's SPEED:
// lower!" for an own creature called ABC. Empty words mean that the message is known but shows
// nothing.
static constexpr WordLine LINES[] = {
    // Moves.
    {"STRINGID_USEDMOVE", "{atk}: {currentMove}!"},
    {"STRINGID_BUTITFAILED", "It didn't work."},
    {"STRINGID_BUTNOTHINGHAPPENED", "Nothing comes of it."},
    {"STRINGID_BUTNOEFFECT", "It does nothing."},
    {"STRINGID_BUTNOPPLEFT", "No PP are left for it."},
    {"STRINGID_ATTACKMISSED", "{atk} missed."},
    {"STRINGID_KVVTEVADEDATTACK", "{def} got out of the way."},
    {"STRINGID_ITDOESNTAFFECT", "{def} feels nothing of it."},
    {"STRINGID_KVVTUNAFFECTED", "{def} feels nothing of it."},
    {"STRINGID_KVVTWASNTAFFECTED", "{def} feels nothing of it."},
    {"STRINGID_CRITICALHIT", "That hit a weak spot!"},
    {"STRINGID_SUPEREFFECTIVE", "That hurt a lot!"},
    {"STRINGID_NOTVERYEFFECTIVE", "That hurt only a little."},
    {"STRINGID_ONEHITKO", "One blow was enough!"},
    {"STRINGID_HITXTIMES", "{buff1} blows in all!"},
    {"STRINGID_MAGNITUDESTRENGTH", "A quake of strength {buff1}!"},
    {"STRINGID_TARGETFAINTED", "{def} is beaten!"},
    {"STRINGID_ATTACKERFAINTED", "{atk} is beaten!"},
    {"STRINGID_KVVTENDUREDHIT", "{def} just held out!"},
    {"STRINGID_KVVTCRASHED", "{atk} hit the floor instead!"},
    {"STRINGID_KVVTHITWITHRECOIL", "{atk} got hurt by it, too!"},
    {"STRINGID_COINSSCATTERED", "Coins lie all about!"},
    {"STRINGID_KVVTENERGYDRAINED", "{def} loses strength!"},
    {"STRINGID_KVVTDREAMEATEN", "{def}'s dream is gone!"},
    {"STRINGID_KVVTATTACK", "{buff1} helps!"},
    {"STRINGID_KVVTREGAINEDHEALTH", "{def} feels better!"},
    {"STRINGID_KVVTHPFULL", "{def} isn't hurt at all."},
    {"STRINGID_KVVTRAGEBUILDING", "{def} gets angrier!"},
    {"STRINGID_KVVTTOOKATTACK", "The {buff1} reaches {def}!"},
    {"STRINGID_KVVTWHIPPEDWHIRLWIND", "{atk} calls up a storm!"},
    {"STRINGID_KVVTTOOKSUNLIGHT", "{atk} gathers light!"},
    {"STRINGID_KVVTLOWEREDHEAD", "{atk} puts its head down!"},
    {"STRINGID_KVVTISGLOWING", "{atk} begins to shine!"},
    {"STRINGID_KVVTFLEWHIGH", "{atk} is up in the air!"},
    {"STRINGID_KVVTSPRANGUP", "{atk} is up in the air!"},
    {"STRINGID_KVVTDUGHOLE", "{atk} is under the ground!"},
    {"STRINGID_KVVTHIDUNDERWATER", "{atk} is under water!"},
    {"STRINGID_KVVTSTORINGENERGY", "{atk} bides its time."},
    {"STRINGID_KVVTUNLEASHEDENERGY", "{atk} pays it all back!"},
    {"STRINGID_KVVTMUSTRECHARGE", "{atk} has to rest."},
    {"STRINGID_MIRRORMOVEFAILED", "There was nothing to copy."},
    {"STRINGID_KVVTCHOSEXASDESTINY", "{atk} has seen the future!"},
    {"STRINGID_KVVTFORESAWATTACK", "{atk} has seen the future!"},

    // Protection and forced switches.
    {"STRINGID_KVVTPROTECTEDITSELF", "{def} is safe from it!"},
    {"STRINGID_KVVTPROTECTEDITSELF2", "{atk} is on its guard!"},
    {"STRINGID_KVVTBRACEDITSELF", "{atk} means to hold out!"},
    {"STRINGID_KVVTTRYINGTOTAKEFOE", "{atk} won't go down alone!"},
    {"STRINGID_KVVTTOOKFOE", "{def} took {atk} along!"},
    {"STRINGID_KVVTIDENTIFIED", "{atk} sees through {def}!"},
    {"STRINGID_KVVTTOOKAIM", "{atk} takes aim at {def}!"},
    {"STRINGID_KVVTWASDRAGGEDOUT", "{def} has to step in!"},
    {"STRINGID_SWITCHINMON", ""},  // the line before has named it already
    {"STRINGID_KVVTFLEDFROMBATTLE", "{atk} wants to leave!"},

    // Status and damage at the end of a turn.
    {"STRINGID_KVVTFELLASLEEP", "{eff} falls asleep!"},
    {"STRINGID_KVVTWASPOISONED", "{eff} is poisoned!"},
    {"STRINGID_KVVTBADLYPOISONED", "{eff} is poisoned, and it gets worse!"},
    {"STRINGID_KVVTWASBURNED", "{eff} has a burn!"},
    {"STRINGID_KVVTWASFROZEN", "{eff} is frozen!"},
    {"STRINGID_KVVTWASPARALYZED", "{eff} can hardly move!"},
    {"STRINGID_KVVTWASCONFUSED", "{eff} is confused!"},
    {"STRINGID_KVVTALREADYASLEEP", "{def} sleeps as it is."},
    {"STRINGID_KVVTALREADYASLEEP2", "{atk} sleeps as it is."},
    {"STRINGID_KVVTALREADYPOISONED", "{def} is poisoned as it is."},
    {"STRINGID_KVVTALREADYHASBURN", "{def} has a burn as it is."},
    {"STRINGID_KVVTISALREADYPARALYZED", "{def} can hardly move as it is."},
    {"STRINGID_KVVTALREADYCONFUSED", "{def} is confused as it is."},
    {"STRINGID_KVVTFASTASLEEP", "{atk} is asleep."},
    {"STRINGID_KVVTWOKEUP", "{atk} wakes up!"},
    {"STRINGID_KVVTISFROZEN", "{atk} is frozen."},
    {"STRINGID_KVVTWASDEFROSTED", "{def} has thawed!"},
    {"STRINGID_KVVTWASDEFROSTED2", "{atk} has thawed!"},
    {"STRINGID_KVVTWASDEFROSTEDBY", "{currentMove} has thawed {atk}!"},
    {"STRINGID_KVVTISPARALYZED", "{atk} can't move this time!"},
    {"STRINGID_KVVTISCONFUSED", "{atk} is confused."},
    {"STRINGID_KVVTFATIGUECONFUSION", "{atk} is worn out, and confused!"},
    {"STRINGID_KVVTHEALEDCONFUSION", "{atk} can think again!"},
    {"STRINGID_ITHURTCONFUSION", "It hurts itself!"},
    {"STRINGID_KVVTFLINCHED", "{atk} shrinks back!"},
    {"STRINGID_KVVTFELLINLOVE", "{def} is in love!"},
    {"STRINGID_KVVTINLOVE", "{atk} is in love with {scrActive}."},
    {"STRINGID_KVVTIMMOBILIZEDBYLOVE", "{atk} can't bring itself to do it!"},
    {"STRINGID_KVVTFELLINTONIGHTMARE", "{def} has a bad dream!"},
    {"STRINGID_KVVTLOCKEDINNIGHTMARE", "{atk} has a bad dream!"},
    {"STRINGID_KVVTLAIDCURSE", "{atk} hurt itself to curse {def}!"},
    {"STRINGID_KVVTAFFLICTEDBYCURSE", "{atk} suffers from its curse!"},
    {"STRINGID_KVVTHURTBYPOISON", "{atk} suffers from its poison!"},
    {"STRINGID_KVVTHURTBYBURN", "{atk} suffers from its burn!"},
    {"STRINGID_KVVTSTATUSNORMAL", "{atk} is well again!"},
    {"STRINGID_KVVTWENTTOSLEEP", "{atk} lies down to sleep!"},
    {"STRINGID_KVVTSLEPTHEALTHY", "{atk} sleeps, and feels better!"},
    {"STRINGID_FAINTINTHREE", "Three turns are left to whoever heard that!"},
    {"STRINGID_KVVTPERISHCOUNTFELL", "Turns left for {atk}: {buff1}"},

    // Trapping and failed moves.
    {"STRINGID_KVVTSQUEEZEDBYBIND", "{def} is held fast!"},
    {"STRINGID_KVVTWRAPPEDBY", "{def} is held fast!"},
    {"STRINGID_KVVTTRAPPEDINVORTEX", "{def} is held fast!"},
    {"STRINGID_KVVTCLAMPED", "{def} is held fast!"},
    {"STRINGID_KVVTTRAPPEDBYSANDTOMB", "{def} is held fast!"},
    {"STRINGID_KVVTHURTBY", "{buff1} hurts {atk}!"},
    {"STRINGID_KVVTFREEDFROM", "{buff1} has let go of {atk}!"},
    {"STRINGID_KVVTGOTFREE", "{atk} is free!"},
    {"STRINGID_TARGETCANTESCAPENOW", "{def} has to stay!"},
    {"STRINGID_KVVTSEEDED", "{def} has a seed on it!"},
    {"STRINGID_KVVTSAPPEDBYLEECHSEED", "The seed feeds on {atk}!"},
    {"STRINGID_KVVTSHEDLEECHSEED", "{atk} is rid of the seed!"},
    {"STRINGID_SPIKESSCATTERED", "Thorns lie on the ground!"},
    {"STRINGID_KVVTHURTBYSPIKES", "{scrActive} stepped on thorns!"},
    {"STRINGID_KVVTBLEWAWAYSPIKES", "{atk} swept the thorns away!"},
    {"STRINGID_KVVTMADESUBSTITUTE", "{atk} hides behind a puppet!"},
    {"STRINGID_KVVTHASSUBSTITUTE", "{atk} has a puppet as it is."},
    {"STRINGID_TOOWEAKFORSUBSTITUTE", "It is too weak for a puppet."},
    {"STRINGID_SUBSTITUTEDAMAGED", "{def}'s puppet took the blow!"},
    {"STRINGID_KVVTSUBSTITUTEFADED", "{def}'s puppet is broken!"},
    {"STRINGID_KVVTMOVEWASDISABLED", "{def} can't use {buff1} now!"},
    {"STRINGID_KVVTMOVEISDISABLED", "{active} can't use {currentMove} now!"},
    {"STRINGID_KVVTMOVEDISABLEDNOMORE", "{atk} can use all its moves again!"},
    {"STRINGID_KVVTGOTENCORE", "{def} has to do that again!"},
    {"STRINGID_KVVTENCOREENDED", "{atk} may choose again!"},
    {"STRINGID_KVVTREDUCEDPP", "{buff1} of {def}: {buff2} PP less!"},

    // Stats.
    {"STRINGID_ATTACKERSSTATROSE", "{atk}'s {stat}: {how}!"},
    {"STRINGID_DEFENDERSSTATROSE", "{def}'s {stat}: {how}!"},
    {"STRINGID_ATTACKERSSTATFELL", "{atk}'s {stat}: {how}!"},
    {"STRINGID_DEFENDERSSTATFELL", "{def}'s {stat}: {how}!"},
    {"STRINGID_STATSWONTINCREASE", "{atk} can't go any higher."},
    {"STRINGID_STATSWONTDECREASE", "{def} can't go any lower."},
    {"STRINGID_STATSWONTINCREASE2", "{atk} can't go any higher."},
    {"STRINGID_STATSWONTDECREASE2", "{def} can't go any lower."},
    {"STRINGID_STATCHANGESGONE", "Everybody is as at the start!"},
    {"STRINGID_KVVTCOPIEDSTATCHANGES", "{atk} has copied {def}'s strengths!"},
    {"STRINGID_KVVTGETTINGPUMPED", "{atk} looks for weak spots!"},
    {"STRINGID_KVVTCUTHPMAXEDATTACK", "{atk} gives half its HP for full strength!"},

    // Effects on a whole side.
    {"STRINGID_KVVTRAISEDDEF", "{currentMove} softens blows!"},
    {"STRINGID_KVVTRAISEDDEFALITTLE", "{currentMove} softens blows!"},
    {"STRINGID_KVVTRAISEDSPDEF", "{currentMove} softens special moves!"},
    {"STRINGID_KVVTRAISEDSPDEFALITTLE", "{currentMove} softens special moves!"},
    {"STRINGID_KVVTCOVEREDBYVEIL", "{atk}'s side is under a veil!"},
    {"STRINGID_KVVTUSEDSAFEGUARD", "A veil keeps {def} safe!"},
    {"STRINGID_KVVTSAFEGUARDEXPIRED", "The veil is gone!"},
    {"STRINGID_KVVTSXWOREOFF", "{buff1} has worn off!"},
    {"STRINGID_KVVTSHROUDEDINMIST", "There is mist around {atk}!"},
    {"STRINGID_KVVTPROTECTEDBYMIST", "The mist keeps {scrActive} safe!"},
    {"STRINGID_BELLCHIMED", "A bell rings: everybody is well again!"},
    {"STRINGID_SHAREDPAIN", "Both share their HP!"},

    // Weather.
    {"STRINGID_STARTEDTORAIN", "It begins to rain!"},
    {"STRINGID_RAINCONTINUES", "It rains."},
    {"STRINGID_RAINSTOPPED", "The rain is over."},
    {"STRINGID_SUNLIGHTGOTBRIGHT", "The sun comes out!"},
    {"STRINGID_SUNLIGHTSTRONG", "The sun burns down."},
    {"STRINGID_SUNLIGHTFADED", "The sun is gone."},
    {"STRINGID_SANDSTORMBREWED", "Sand begins to fly!"},
    {"STRINGID_SANDSTORMRAGES", "Sand flies about."},
    {"STRINGID_SANDSTORMSUBSIDED", "The sand has settled."},
    {"STRINGID_KVVTBUFFETEDBYSANDSTORM", "The sand hurts {atk}!"},

    // Changes of type, form and moves.
    {"STRINGID_KVVTCHANGEDTYPE", "{atk}'s type is {buff1} now!"},
    {"STRINGID_KVVTTRANSFORMEDINTO", "{atk} looks like {buff1} now!"},
    {"STRINGID_KVVTLEARNEDMOVE2", "{atk} can use {buff1} now!"},
    {"STRINGID_KVVTSKETCHEDMOVE", "{atk} has learned {buff1}!"},
};

// Returns an entry of the static table, which stays valid as long as the program runs, or null for
// an unknown key.
static const WordLine* find(std::string_view key) {
  const auto at = std::ranges::find(LINES, key, &WordLine::key);
  return at == std::end(LINES) ? nullptr : at;
}

// Also true for a key with empty words, such as STRINGID_SWITCHINMON, so true doesn't promise that
// line returns any text.
bool MatchTexts::knows(std::string_view key) { return find(key); }

std::string MatchTexts::move(int number) const {
  // The battle gives moves by number, while the table of moves is keyed by id. moveOrder leads
  // from one to the other, and each generation keeps it in a different place.
  const Value order = (*game_.data).get(generation_ == 1 ? "constants" : "gen2Constants")["moveOrder"];
  const Value row = game_.data->get("moves")[order[number].text()];
  // A number that leads to no named row still needs words, both in the messages and in the menu of
  // MatchScreen::chooseMove. That can be a move which the older game doesn't have.
  return row["name"].isText() ? std::string(row["name"].text()) : game_.strings("a move unknown here");
}

// Only the other side's creatures get a word in front, so that two with the same nickname can be
// told apart.
static std::string nameOf(const core::Game& game, const gen3::Creature& dez, bool own) {
  const std::string name = plainName(dez.nickname.value_or(""), 10);
  return own ? name : game.strings("Their") + " " + name;
}

// Gives the words for one place. stat and how are worked out from numbers; any other name is a
// field of fill, and the form of its value decides. A table with a seat, move, type or species
// names that thing, while a bare number or text stands for itself. The checks run in that order,
// and the first numeric field wins.
std::string MatchTexts::slot(std::string_view name, const Table& fill, const Match& match, int ownSeat) const {
  static constexpr std::string_view STATS[] = {"ATTACK", "DEFENSE", "SPEED", "SPCL.ATK", "SPCL.DEF", "ACCURACY", "EVASION"};
  // The remainder keeps the number inside the seven names: 2 gives SPEED, and 7 would start again
  // at ATTACK. The order has to match the battle's numbers, with SPEED before the special stats.
  if (name == "stat") return game_.strings(STATS[size_t(fill.get("stat").whole()) % std::size(STATS)]);
  if (name == "how") {
    const int delta = fill.get("delta").whole();
    // One step is plain and more is "much": delta 2 gives "much higher", 1 "higher", -1 "lower"
    // and -2 "much lower".
    return game_.strings(delta > 1 ? "much higher" : delta > 0 ? "higher" : delta < -1 ? "much lower" : "lower");
  }
  const Value value = fill.get(name);
  if (value["seat"].isNumber()) {
    const int seat = value["seat"].whole();
    // Seat and index name the creature that the event is about, which need not be the one standing
    // there now, as events may be shown after the match has moved on.
    return nameOf(game_, match.dez(seat, value["index"].whole()), seat == ownSeat);
  }
  if (value["move"].isNumber()) return move(value["move"].whole());
  if (value["type"].isNumber()) {
    // The chart is keyed by id and the event holds a number, so each id is turned into its number
    // to compare. A row without a name shows its id, and a type that this game's chart lacks shows
    // a question mark.
    for (const auto& [id, row] : *game_.data->get("type_chart")["types"].table())
      if (typeNumber(id.text()) == value["type"].whole()) return std::string(row["name"].text(id.text()));
    return "?";
  }
  if (value["species"].isNumber()) {
    // Found by dex number, as in MatchScreen::paintCreature. A species that this game lacks gives
    // a question mark, so the sentence has no gap.
    for (const auto& [id, row] : *game_.data->get("kivvet").table())
      if (row["dex"] == value["species"]) return std::string(row["name"].text());
    return "?";
  }
  // Plain values end here, such as the count in "{buff1} blows in all!", where 3 is simply written
  // out.
  return value.isNumber() ? base::toText(value) : plainName(value.text(), 20);
}

std::string MatchTexts::line(const MatchEvent& event, const Match& match, int ownSeat) const {
  // A Sendout takes its name from the match and needs no fill: "Your turn, ABC!" for the own seat,
  // "Against you: ABC!" for the other.
  if (event.kind == MatchEvent::Sendout) {
    const gen3::Creature& dez = match.dez(event.seat, event.index);
    return game_.strings(event.seat == ownSeat ? "Your turn," : "Against you:") + " " + plainName(dez.nickname.value_or(""), 10) + "!";
  }
  // HP, status and faint events have no words, nor has a message without an entry in LINES.
  const WordLine* line = event.kind == MatchEvent::Msg ? find(event.name) : nullptr;
  if (!line) return {};
  // Looked up before the places are filled, so that the key is a fixed sentence whatever the names
  // are.
  const std::string words = game_.strings(line->words);
  std::string said;
  // Copies the text before each place, then its filling. For "{atk} missed." open is 0 and close
  // 4, slot gets "atk", and at becomes 5. The next search finds no brace, so both positions are
  // npos; append stops at the end of words by itself, adds " missed.", and the loop ends. Fillings
  // are not searched again, so a brace in a name opens no new place.
  for (size_t at = 0; at < words.size();) {
    const size_t open = words.find('{', at), close = words.find('}', open);
    said.append(words, at, open - at);
    if (close == words.npos) break;
    // The only use of fill here: an event whose words have places must carry one.
    said += slot(std::string_view(words).substr(open + 1, close - open - 1), *event.fill, match, ownSeat);
    at = close + 1;
  }
  return said;
}

}  // namespace links
