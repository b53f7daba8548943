// Chooses the routines for moves that have no animation written by hand: those named after the move, then others that suit its type. Every
// routine is used, and no move lasts long.
#include "practice/gen3/anim_routines.hpp"
#include "practice/gen3/anim_sheets.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// liking only asks whether a routine's sheets share at least one letter with `figures`, so the
// order of the letters means nothing.
struct Suits {
  std::string_view type, figures;  // of sheets
};
constexpr Suits SUITS[] = {{"NORMAL", "nsi"}, {"FIGHTING", "hi"}, {"FLYING", "g"},  {"POISON", "p"}, {"GROUND", "m"},       {"ROCK", "r"},
                           {"BUG", "t"},      {"GHOST", "fu"},    {"STEEL", "x"},   {"FIRE", "f"},   {"WATER", "bw"},       {"GRASS", "l"},
                           {"ELECTRIC", "z"}, {"ICE", "c"},       {"DRAGON", "fu"}, {"DARK", "x"},   {"PSYCHIC_TYPE", "uo"}};

// Routines whose names do not say to which move they belong.
constexpr std::pair<std::string_view, std::string_view> HOMES[] = {{"HeartsBackground", "ATTRACT"},
                                                                   {"SharpenSphere", "SWORDS_DANCE"},
                                                                   {"BentSpoon", "BIG_IDEA"},
                                                                   {"Spotlight", "ENCORE"},
                                                                   {"DigDownMovement", "UNDER_A_RUG"},
                                                                   {"PsychoBoost", "PSYCH_UP"},
                                                                   {"QuestionMark", "AMNESIA"},
                                                                   {"Angel", "SWEET_TALK"},
                                                                   {"FallingFeather", "QUILL"},
                                                                   {"BlockX", "MEAN_LOOK"},
                                                                   {"RedX", "DISABLE"},
                                                                   {"SpeedDust", "AGILITY"},
                                                                   {"InitPoisonGasCloudAnim", "SOUR_GRAPES"}};

// Routines that are shown by another routine's row already.
constexpr std::string_view COMPANIONS[] = {"SketchDrawDez", "PerishSongMusicNote", "FireRing", "FireCross"};

// "RAZOR_WIND" → "razorwind"
std::string plain(std::string_view id) {
  std::string name;
  for (const char c : id)
    if (c != '_') name += c >= 'A' && c <= 'Z' ? char(c + 32) : c;
  return name;
}

// A move that is still collecting routines. It points at the caller's MoveInfo, which must outlive
// it. `room` shrinks with each routine given and may fall below zero.
struct Show {
  const MoveInfo* move;
  std::string name;
  std::vector<std::string> words;
  int room;  // frames
  std::vector<std::string_view> routines = {};

  explicit Show(const MoveInfo& shown) : move(&shown), name(plain(shown.id)), room(shown.power ? 125 : 165) {
    // Words of four letters or fewer are left out, as they turn up by chance inside other texts:
    // RAZOR_WIND keeps only razor here, while `name` stays razorwind.
    for (const std::string& word : split(shown.id, '_'))
      if (word.size() > 4) words.push_back(plain(word));
  }
};

std::string figuresOf(const AnimRoutine& routine) {
  std::string figures;
  for (const AnimSheet& sheet : ANIM_SHEETS)
    if (routine.row.find(" " + std::string(sheet.tag)) != routine.row.npos) figures += sheet.figure;
  return figures;
}

struct Turn {
  const AnimRoutine* routine;
  std::string text, figures;  // in small letters; of the sheets it takes

  // Name and row are joined by a space, so a move's words are found in either of them, whatever
  // their case and underscores.
  explicit Turn(const AnimRoutine& one) : routine(&one), text(plain(one.name) + " " + plain(one.row)), figures(figuresOf(one)) {}
  bool tells(std::string_view word) const { return text.find(word) != text.npos; }
  // A routine in HOMES belongs to that one move, even if its text contains another move's name.
  // For the rest, the whole name of the move has to occur in the text.
  bool isNamedAfter(const Show& show) const {
    const auto home = std::ranges::find(HOMES, routine->name, &std::pair<std::string_view, std::string_view>::first);
    return home != std::end(HOMES) ? home->second == show.move->id : tells(show.name);
  }
};

// For example, a damaging move with one routine, a fitting word and a fitting sheet scores -20 +
// 50 + 35 = 65. If the routine is longer than its room, that becomes -135, and a move at 0 that
// has room is preferred.
int liking(const Show& show, const Turn& turn) {
  const Suits* suits = std::ranges::find(SUITS, show.move->type, &Suits::type);
  int liking = -20 * int(show.routines.size());
  if (std::ranges::any_of(show.words, [&](const std::string& word) { return turn.tells(word); })) liking += 50;
  if (suits != std::end(SUITS) && suits->figures.find_first_of(turn.figures) != std::string_view::npos) liking += 35;
  if (targetsUser(*show.move) && turn.tells(" target ")) liking -= 30;  // a move that acts on its user has no target to hit
  if (show.room < turn.routine->frames) liking -= show.move->power ? 200 : 100;
  return liking;
}

}  // namespace

// Works in two rounds: routines go to the moves they are named after, then the leftovers go
// wherever liking is highest. A move without routines still gets an empty entry. `moves` must not
// be empty while a routine is left over.
std::map<int, std::vector<std::string_view>> routinesOf(std::span<const MoveInfo> moves, std::string_view occasions) {
  std::vector<Show> shows(moves.begin(), moves.end());
  std::vector<Turn> turns;  // the longest first, while there is room
  for (const AnimRoutine& routine : ANIM_ROUTINES)
    if (std::ranges::find(COMPANIONS, routine.name) == std::end(COMPANIONS)) turns.emplace_back(routine);
  // Both rounds follow this order. The stable sort keeps routines of equal length in the order of
  // their table.
  std::ranges::stable_sort(turns, std::greater(), [](const Turn& turn) { return turn.routine->frames; });
  auto give = [](Show& show, const Turn& turn) {
    show.routines.push_back(turn.routine->name);
    show.room -= turn.routine->frames;
  };
  auto isCalled = [&](const Turn& turn) {
    // The name must end at a space or a bar, or a routine would count as called when only a longer
    // name begins with it.
    const std::string name = "_" + std::string(turn.routine->name);
    return occasions.find(name + " ") != occasions.npos || occasions.find(name + "|") != occasions.npos;
  };
  std::erase_if(turns, [&](const Turn& turn) {
    Show* own = nullptr;
    // The longest fitting name wins, and the first among equals. A move's first routine may exceed
    // its room; later ones in this round must fit.
    for (Show& show : shows)
      if (turn.isNamedAfter(show) && (show.routines.empty() || show.room >= turn.routine->frames) &&
          (!own || show.name.size() > own->name.size()))
        own = &show;
    if (own) give(*own, turn);
    return own || isCalled(turn);
  });
  // A low score never rules a move out, so each leftover finds a place. Scores are taken afresh
  // every time, because each gift costs 20 points and some room. Equal scores go to the earlier
  // move.
  for (const Turn& turn : turns) give(*std::ranges::max_element(shows, {}, [&](const Show& show) { return liking(show, turn); }), turn);
  std::map<int, std::vector<std::string_view>> all;
  for (Show& show : shows) all[show.move->number] = std::move(show.routines);
  return all;
}

}  // namespace practice::gen3
