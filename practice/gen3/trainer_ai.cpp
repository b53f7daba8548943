// The AI of trainers. Each habit rates one move against one foe up or down; which trainer has which habits stands in the table of trainers.
// Written as rows: "-> name" goes on there, and never comes back; "effect=SLEEP" is a number of `EFFECTS`.
#include <sstream>

#include "base/format.hpp"
#include "practice/gen3/tables.hpp"

namespace practice::gen3 {
namespace {

// Serves two tables: in `MIND_EFFECTS` the value is the number of an effect, in `BITS` the
// position of a bit.
struct Named {
  std::string_view name;
  int value;
};
// The names that rows in `HABITS` may use after `effect=`. A name missing here is taken for a
// number by `rowOf`, and `std::stoi` throws on it, so a new name has to be added here first.
constexpr Named MIND_EFFECTS[] = {{"DREAM_EATER", 8},   {"RESTORE_HP", 32},   {"LIGHT_SCREEN", 35}, {"OHKO", 38},        {"MIST", 46},
                                  {"FOCUS_ENERGY", 47}, {"REFLECT", 65},      {"SUBSTITUTE", 79},   {"LEECH_SEED", 84},  {"SNORE", 92},
                                  {"SLEEP_TALK", 97},   {"MEAN_LOOK", 106},   {"NIGHTMARE", 107},   {"SPIKES", 112},     {"SANDSTORM", 115},
                                  {"SAFEGUARD", 124},   {"BATON_PASS", 127},  {"RAIN_DANCE", 136},  {"BELLY_DRUM", 142}, {"HAIL", 164},
                                  {"INGRAIN", 181},     {"HELPING_HAND", 176}};

// Effects that a habit treats alike.
struct List {
  std::string_view name;
  // An initializer_list only points at its numbers. That works here because the rows of `LISTS`
  // are constants at namespace scope, whose numbers live as long as the program.
  std::initializer_list<int> effects;
};
// The names are what `list=` refers to in `HABITS`. An effect may stand in several lists, as 118
// does in `dizziness` and `gambles`; the order of the rows in a habit then decides which list
// counts.
const List LISTS[] = {{"ills", {1, 33, 66, 67, 167, 187}},
                      {"dizziness", {49, 118, 166, 199}},
                      {"rests", {32, 37, 132, 133, 134, 157, 162}},
                      {"preparations", {10, 11, 12, 13, 14, 16, 35, 47, 50, 51, 52, 53, 54, 65, 108, 206, 208, 211, 212}},
                      {"gambles", {7, 38, 48, 80, 98, 118, 142, 168, 182, 198, 204}},
                      {"blows", {7, 147, 199}}};

// An unindented word opens a script, and the indented rows under it belong to it. Since a jump
// does not return, the first matching row decides: `careful` must test its listed effects before
// `if_equal value=0 -> enough` lets go of the rest. A `get_` row loads the number that later
// `if_equal`, `if_less_than` or `if_in_bytes` rows compare, so `is_dry` relies on `get_weather`
// being the last one before its jump. For example, `thoughtful` sends a preparation to `has_time`,
// and with less than 60 percent HP on to `worse`, for -2.
constexpr std::string_view HABITS = R"(
careful                      # never does what cannot work
  if_target_is_ally -> enough
  get_considered_move_effect
  if_in_bytes list=ills -> no_ill_yet
  if_in_bytes list=dizziness -> not_dizzy_yet
  if_in_bytes list=rests -> is_hurt
  if_effect effect=DREAM_EATER -> foe_sleeps
  if_effect effect=NIGHTMARE -> foe_sleeps
  if_effect effect=SNORE -> sleeps
  if_effect effect=SLEEP_TALK -> sleeps
  if_effect effect=LEECH_SEED -> no_burrs_yet
  if_effect effect=REFLECT -> no_wall_yet
  if_effect effect=LIGHT_SCREEN -> no_shade_yet
  if_effect effect=SAFEGUARD -> no_guard_yet
  if_effect effect=MIST -> no_mist_yet
  if_effect effect=SPIKES -> no_tacks_yet
  if_effect effect=SUBSTITUTE -> can_spare_some
  if_effect effect=BELLY_DRUM -> is_well
  if_effect effect=FOCUS_ENERGY -> not_keen_yet
  if_effect effect=INGRAIN -> not_rooted_yet
  if_effect effect=MEAN_LOOK -> foe_may_leave
  if_effect effect=BATON_PASS -> has_company
  get_weather
  if_effect effect=RAIN_DANCE -> is_dry
  if_effect effect=SANDSTORM -> no_sand_yet
  if_effect effect=HAIL -> no_hail_yet
@STAGES
  get_considered_move_power
  if_equal value=0 -> enough
  if_type_effectiveness effectiveness=0 -> never
  if_effect effect=OHKO -> is_stronger
no_ill_yet
  if_status battler=0 status=255 -> never
not_dizzy_yet
  if_status2 battler=0 status=7 -> never
is_hurt
  if_hp_equal battler=1 percent=100 -> never
foe_sleeps
  if_not_status battler=0 status=7 -> never
sleeps
  if_not_status battler=1 status=7 -> never
no_burrs_yet
  if_status3 battler=0 status=4 -> never
  is_of_type battler=0 type=12
  if_equal value=1 -> never
no_wall_yet
  if_side_affecting battler=1 status=1 -> never
no_shade_yet
  if_side_affecting battler=1 status=2 -> never
no_guard_yet
  if_side_affecting battler=1 status=32 -> never
no_mist_yet
  if_side_affecting battler=1 status=256 -> never
no_tacks_yet
  if_side_affecting battler=0 status=16 -> never
can_spare_some
  if_status2 battler=1 status=16777216 -> never
  if_hp_less_than battler=1 percent=26 -> never
is_well
  if_hp_less_than battler=1 percent=51 -> never
not_keen_yet
  if_status2 battler=1 status=1048576 -> never
not_rooted_yet
  if_status3 battler=1 status=1024 -> never
foe_may_leave
  if_status2 battler=0 status=67108864 -> never
has_company
  count_alive_kivvet battler=1
  if_equal value=0 -> never
is_dry
  if_equal value=1 -> never
no_sand_yet
  if_equal value=2 -> never
no_hail_yet
  if_equal value=3 -> never
is_stronger
  if_level_cond cond=1 -> never
never
  score delta=-30

thoughtful                   # the right thing at the right time
  if_target_is_ally -> enough
  get_considered_move_effect
  if_in_bytes list=rests -> catches_his_breath
  if_in_bytes list=preparations -> has_time
  if_in_bytes list=ills -> early
  if_in_bytes list=gambles -> thinks_twice
  get_considered_move_power
  if_equal value=0 -> enough
  if_type_effectiveness effectiveness=80 -> better
  if_type_effectiveness effectiveness=160 -> much_better
  if_type_effectiveness effectiveness=20 -> worse
  if_type_effectiveness effectiveness=10 -> worse
catches_his_breath
  if_hp_less_than battler=1 percent=40 -> much_better
  if_hp_more_than battler=1 percent=70 -> worse
has_time
  if_hp_less_than battler=1 percent=60 -> worse
  get_turn_count
  if_less_than value=2 -> perhaps_better
early
  if_hp_more_than battler=0 percent=60 -> perhaps_better
thinks_twice
  if_hp_more_than battler=1 percent=50 -> worse

finisher                     # ends the battle when it can
  if_target_is_ally -> enough
  if_can_faint -> much_better
  get_how_powerful_move_is
  if_equal value=1 -> a_little_worse

opener                       # raises its stats first
  get_turn_count
  if_more_than value=1 -> enough
  get_considered_move_effect
  if_in_bytes list=preparations -> better

gambler
  get_considered_move_effect
  if_in_bytes list=gambles -> perhaps_better

brute                        # the harder the better
  get_how_powerful_move_is
  if_equal value=2 -> better

relay                        # raises its stats and passes them on
  count_alive_kivvet battler=1
  if_equal value=0 -> enough
  if_effect effect=BATON_PASS -> passes_on
  get_considered_move_effect
  if_in_bytes list=preparations -> perhaps_better
passes_on
  get_turn_count
  if_more_than value=1 -> better

neighbour                    # does not hit its partner
  if_target_is_ally -> is_kind
  get_considered_move_effect
  if_in_bytes list=blows -> worse
  if_effect effect=HELPING_HAND -> perhaps_better
is_kind
  if_effect effect=RESTORE_HP -> needs_help
  score delta=-30
needs_help
  if_hp_less_than battler=0 percent=50 -> much_better
  score delta=-30

measured                     # looks at who is nearly done
  if_hp_more_than battler=0 percent=25 -> enough
  get_considered_move_power
  if_equal value=0 -> worse

wanderer                     # is gone as soon as nobody holds it
  if_can_escape -> away

shy                          # of the safari
  if_random_safari_flee -> away
  watch
away
  flee

enough
  end
better
  score delta=2
much_better
  score delta=4
perhaps_better
  if_random_less_than value=100 -> enough
  score delta=2
worse
  score delta=-2
a_little_worse
  score delta=-1
)";

// By their bit in a trainer's flags; the bits in between are unused.
constexpr Named BITS[] = {{"careful", 0}, {"thoughtful", 1}, {"finisher", 2}, {"opener", 3},    {"gambler", 4}, {"brute", 5},
                          {"relay", 6},   {"neighbour", 7},  {"measured", 8}, {"wanderer", 29}, {"shy", 30}};

// Stat stages have limits: effects that raise the own stats, then those that lower the foe's, by one stage or by two.
constexpr int STATS = 7, UP[] = {10, 50}, DOWN[] = {18, 58}, HIGHEST = 12;

// Turns one indented line into a table: "if_effect effect=OHKO -> is_stronger" gives op
// "if_effect", effect 38 and target "is_stronger". Comments and trailing spaces must be gone
// already, since everything after the arrow becomes the target.
Ref<Table> rowOf(std::string_view line) {
  auto row = table();
  const size_t arrow = line.find("-> ");
  if (arrow != line.npos) row->set("target", line.substr(arrow + 3));
  // Without an arrow `arrow` is npos, and `substr` then hands over the whole line.
  for (const std::string& word : split(line.substr(0, arrow), ' ')) {
    // The indentation and doubled spaces leave empty words behind.
    if (word.empty()) continue;
    const size_t equals = word.find('=');
    if (equals == word.npos) {
      row->set("op", word);
      continue;
    }
    const std::string key = word.substr(0, equals), value = word.substr(equals + 1);
    // Every value is looked up, whatever its key; a plain number such as "-30" matches no name and
    // falls through to `std::stoi`.
    const auto effect = std::ranges::find(MIND_EFFECTS, value, &Named::name);
    // The value of `list` stays text, because it is a key into the `data` table written at the end
    // and not a number.
    if (key == "list")
      row->set(std::string_view(key), value);
    else
      row->set(std::string_view(key), effect != std::end(MIND_EFFECTS) ? effect->value : std::stoi(value));
  }
  return row;
}

}  // namespace

// Reads `HABITS` line by line into `scripts`, one list of rows for each label, then adds the
// habits by bit and the lists of effects. Rows name their targets as text, so a script may jump to
// a label that is written further down.
void writeTrainerAi(Cartridge& cartridge) {
  auto habits = table(), scripts = table(), lists = table();
  Ref<Table> rows;
  // Writes one stage limit as two parts: a row in the script that is open now, and a small script
  // of its own to which that row jumps. It sees `rows` by reference, so it follows whichever
  // script the loop has reached.
  auto stage = [&](const char* name, int stat, int effect, int battler, int limit) {
    const std::string place = *base::format("%s%d", name, stat);
    rows->append(table({{"op", "if_effect"}, {"effect", effect}, {"target", place}}));
    // Two effects share each of these scripts, so it is set twice with the same content: effects
    // 10 and 50 both lead to "raise1".
    scripts->set(std::string_view(place),
                 list({table({{"op", "if_stat_level_equal"}, {"battler", battler}, {"stat", stat}, {"level", limit}, {"target", "never"}}),
                       table({{"op", "end"}})}));
  };
  std::istringstream text{std::string(HABITS)};
  for (std::string line; std::getline(text, line);) {
    // Without a '#', `find` gives npos, and `min` turns that into the length, so nothing is cut.
    line.erase(std::min(line.find('#'), line.size()));
    // On a line of blanks alone npos + 1 wraps to 0 and the whole line goes; the next test then
    // skips it.
    line.erase(line.find_last_not_of(' ') + 1);
    if (line.empty()) continue;
    // Has to come before the test for labels, as this line is not indented either and would open a
    // script of its own.
    if (line == "@STAGES") {
      // Four rows for each stat, 28 in all. For stat 3 they are effects 12 and 52, which go to
      // "raise3", and 20 and 60, which go to "lower3".
      for (int stat = 1; stat <= STATS; ++stat) {
        for (int first : UP) stage("raise", stat, first + stat - 1, 1, HIGHEST);
        for (int first : DOWN) stage("lower", stat, first + stat - 1, 0, 0);
      }
    } else if (line[0] != ' ') {
      // Closes the script before this one, so that no script runs on into the next label. At the
      // first label there is none yet.
      if (rows) rows->append(table({{"op", "end"}}));
      // The list goes in while it is still empty and is filled through `rows` afterwards, so both
      // have to be the same list. An indented line before the first label would have no list to go
      // to.
      scripts->set(std::string_view(line), rows = list());
    } else {
      rows->append(rowOf(line));
    }
  }
  // The loop closes a script only when the next label comes, which the last one never sees.
  rows->append(table({{"op", "end"}}));
  // Keys count from 1 and bits from 0: `careful`, bit 0, has key 1, and `shy`, bit 30, has key 31.
  for (const Named& habit : BITS) habits->set(habit.value + 1, habit.name);
  for (const List& effects : LISTS) {
    auto bytes = list();
    for (int effect : effects.effects) bytes->append(effect);
    // Marks the end of the list; no effect in `LISTS` has this number.
    bytes->append(0xFF);
    lists->set(effects.name, bytes);
  }
  cartridge.data(ROOT + "battle_ai/pack.tdat", table({{"table", habits}, {"scripts", scripts}, {"data", lists}}));
}

}  // namespace practice::gen3
