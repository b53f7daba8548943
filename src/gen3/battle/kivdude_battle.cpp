/*
 * Runs the four Kivdude lessons: battles in which both sides follow a fixed plan while a voiceover
 * explains them. options builds the parties from the tables at the top. After that the player's
 * turn comes either from autoPlayerAction, which uses no menus, or from repeated calls of
 * commandStep, which resumes a fiber that works the menus and pages visibly. Both ways use up the
 * same plan and cues, whose places are kept in places_ and cuesPassed_, so each turn must take its
 * steps once and in order.
 */
#include "gen3/battle/kivdude_battle.hpp"

#include "gen3/audio/audio.hpp"
#include "gen3/battle/battle_text.hpp"
#include "gen3/battle/commands.hpp"
#include "gen3/battle/positions.hpp"

namespace gen3 {
namespace {

constexpr int ANTIDOTE = 14, BALL = 4;

// --- the creatures

struct Fighter {
  int lesson;
  Side side;
  int species, level;
  std::array<int, 4> moves;
  int nature;
};
// The order within a lesson is the order in the party. Shorter move lists are filled up with 0.
constexpr Fighter FIGHTERS[] = {
    {0, Side::Player, 19, 15, {33, 39, 158, 98}, 1}, {0, Side::Enemy, 16, 18, {33, 28, 16, 98}, 4},
    {1, Side::Player, 19, 15, {33, 39, 158, 98}, 1}, {1, Side::Enemy, 43, 14, {71, 230, 77}, 19},
    {2, Side::Player, 60, 15, {55, 95, 145}, 19},    {2, Side::Player, 12, 15, {93, 77, 78, 79}, 19},
    {2, Side::Enemy, 43, 14, {71, 230, 77}, 19},     {3, Side::Player, 12, 15, {93, 77, 79, 78}, 19},
    {3, Side::Enemy, 39, 11, {47, 111, 1}, 23},
};

// All of them are male, if the species has males.
uint32_t personalityOf(const Fighter& fighter, Game& game) {
  // Limits the search, since a species may never give "M". After the last try, the personality
  // drawn last is used even if it does not fit.
  constexpr int TRIES = 20000;
  uint32_t drawn = 0;
  for (int i = 0; i < TRIES; ++i) {
    drawn = game.rng.Random32();
    if (Kivvet::natureId(drawn) == fighter.nature && game.kivvet->gender(fighter.species, drawn) == "M") break;
  }
  return drawn;
}

Ref<Creature> lessonCreature(const Fighter& fighter, Game& game) {
  const Kivvet& kivvet = *game.kivvet;
  const uint32_t personality = personalityOf(fighter, game);
  // Both lists get an entry for each of the four places, 0 included, so that a move and its PP
  // keep the same index.
  auto moves = list(), pp = list();
  for (int move : fighter.moves) {
    moves->append(move);
    pp->append(kivvet.movePp(move));
  }
  constexpr int USUAL = 70;
  const Value friendship = kivvet.speciesMeta(fighter.species)["friendship"];
  // maxPp is a copy of its own: if it shared the list with pp, using up PP would lower the maximum
  // too.
  return Creature::from(table({{"species", fighter.species},
                               {"level", fighter.level},
                               {"metLevel", fighter.level},
                               {"personality", double(personality)},
                               {"nature", fighter.nature},
                               {"ivs", table()},
                               {"evs", table()},
                               {"moves", moves},
                               {"pp", pp},
                               {"maxPp", deepCopy(pp)},
                               {"friendship", friendship.whole(USUAL)},
                               {"kivball", BALL}}),
                        &kivvet);
}

// --- the plan. Cursors count from 0; a lesson that lasts longer reads on in the rows of the next one.

struct ActionRow {
  std::array<int, 2> cursor;  // by side
  int delay;                  // frames until the player's side presses
};
constexpr ActionRow ACTIONS[] = {{{0, 0}, 64}, {{4, 4}, 0},  {{0, 0}, 64}, {{1, 0}, 64}, {{0, 0}, 64}, {{0, 0}, 64},
                                 {{2, 0}, 64}, {{0, 0}, 64}, {{0, 0}, 64}, {{0, 0}, 64}, {{1, 0}, 64}};
// The row in ACTIONS where each lesson begins. Lesson 2 begins at row 5, so its second action is
// row 6, with cursor 2 for the player.
constexpr size_t FIRST_ACTION[KivdudeBattle::LESSONS] = {0, 2, 5, 8};
constexpr int MOVE_DELAY = 64;
// Pairs of cursors, the player's first. Unlike the actions, each lesson has a list of its own and
// starts over at its end.
constexpr std::array<int, 2> MOVES_0[] = {{2, 2}}, MOVES_1[] = {{2, 2}, {2, 0}, {2, 0}}, MOVES_2[] = {{2, 0}, {0, 0}, {0, 0}},
                             MOVES_3[] = {{0, 2}, {2, 2}};
constexpr std::span<const std::array<int, 2>> MOVES[KivdudeBattle::LESSONS] = {MOVES_0, MOVES_1, MOVES_2, MOVES_3};

// --- the voiceover: the n-th cue has the n-th text

using Moment = KivdudeBattle::Moment;
// Silent uses up a cue and its text without showing it. ShowsBoxes speaks and passes a mark to the
// interface along with the text.
enum class Voice { Silent, Speaks, ShowsBoxes };
// `line` is compared only for Moment::Line and is empty elsewhere. Since the index of a cue is
// also the index of its text, a cue added or removed in the middle shifts all texts after it.
struct Cue {
  Moment moment;
  Side side;
  std::string_view line;
  Voice voice = Voice::Speaks;
};
constexpr std::string_view USED_MOVE = "STRINGID_USEDMOVE", GAINED = "STRINGID_KVVTGAINEDEXP", ASLEEP = "STRINGID_KVVTFASTASLEEP";
constexpr Side OWN = Side::Player, FOE = Side::Enemy;
constexpr Cue BASICS[] = {
    {Moment::Action, OWN, ""}, {Moment::Line, FOE, USED_MOVE}, {Moment::Action, OWN, ""}, {Moment::Line, OWN, GAINED}};
constexpr Cue STATUS[] = {{Moment::Action, OWN, "", Voice::Silent},
                          {Moment::Action, OWN, "", Voice::ShowsBoxes},
                          {Moment::Bag, OWN, ""},
                          {Moment::Line, FOE, USED_MOVE},
                          {Moment::Line, OWN, GAINED}};
constexpr Cue TYPES[] = {{Moment::Line, FOE, USED_MOVE}, {Moment::Action, OWN, ""}, {Moment::Party, OWN, ""},
                         {Moment::Line, FOE, USED_MOVE}, {Moment::Action, OWN, ""}, {Moment::Move, OWN, ""},
                         {Moment::Line, OWN, GAINED}};
constexpr Cue CATCHING[] = {{Moment::Action, OWN, ""}, {Moment::Action, OWN, "", Voice::Silent},
                            {Moment::Action, OWN, ""}, {Moment::Line, FOE, ASLEEP},
                            {Moment::Bag, OWN, ""},    {Moment::End, OWN, ""}};
struct LessonTexts {
  std::string_view table;
  std::span<const Cue> cues;
};
constexpr LessonTexts LESSON_TEXTS[KivdudeBattle::LESSONS] = {{"sKivdudeTexts_Battle", BASICS},
                                                              {"sKivdudeTexts_Status", STATUS},
                                                              {"sKivdudeTexts_TypeMatchup", TYPES},
                                                              {"sKivdudeTexts_Catching", CATCHING}};

}  // namespace

Result<BattleStartOptions> KivdudeBattle::options(Game& game, int lesson) {
  // An unknown lesson is refused here, while the constructor pulls its number into the range
  // instead.
  if (lesson < 0 || lesson >= LESSONS) return fail("no kivdude party for script " + std::to_string(lesson));
  constexpr int GRASS = 0;
  auto own = list(), foes = list();
  // Each lesson has exactly one enemy in the table, so foes->get(1) below, which counts from 1,
  // finds it.
  for (const Fighter& fighter : FIGHTERS)
    if (fighter.lesson == lesson) (fighter.side == Side::Player ? own : foes)->append(lessonCreature(fighter, game));
  return BattleStartOptions{
      .playerParty = own,
      .foe = foes->get(1),
      .wild = true,
      .song = WILD_SONG,
      .facts =
          table({{"kivdude", true}, {"kivdudeScriptNum", lesson}, {"foeParty", foes}, {"playerGender", BACK_PIC}, {"terrain", GRASS}})};
}

KivdudeBattle::KivdudeBattle(Game& game, Adapter& adapter, BattleUi& ui, int lesson)
    : game_(game), adapter_(adapter), ui_(ui), lesson_(size_t(std::clamp(lesson, 0, LESSONS - 1))) {}

// --- the voiceover

bool KivdudeBattle::playVoiceover(Moment moment, Side side, std::string_view line) {
  // Two names for the same line. The cues know only one of them.
  if (line == "sText_AttackerUsedX") line = USED_MOVE;
  const auto& [table, cues] = LESSON_TEXTS[lesson_];
  bool spoke = false;
  // Only the next cue in order can match. If it does not, nothing is spoken and it waits for a
  // later call.
  while (cuesPassed_ < cues.size()) {
    const Cue& cue = cues[cuesPassed_];
    if (cue.moment != moment || cue.side != side || (moment == Moment::Line && cue.line != line)) break;
    const int page = int(cuesPassed_++);
    // Stops here so that one event passes only one silent cue. The status lesson begins with two
    // cues for Action, the first of them silent: without the break, the first turn would already
    // speak the text of the second.
    if (cue.voice == Voice::Silent) break;
    const auto text = filledText(game_, adapter_.st, game_.texts.at(table, page));
    if (!text || text->empty()) continue;
    Done read;
    // The victory music is tied to the text through its callback instead of starting at once. The
    // callback holds only the game, not this object.
    if (cue.line == GAINED)
      read = [&game = game_] {
        if (game.audio) game.audio->playSong(VICTORY_SONG);
      };
    ui_.markVoiceover(*text, cue.voice == Voice::ShowsBoxes);
    ui_.push(*text, read);
    spoke = true;
  }
  return spoke;
}

// ended_ is set before anything is spoken, so only the first call can speak.
bool KivdudeBattle::playEndVoiceover() { return !std::exchange(ended_, true) && playVoiceover(Moment::End, Side::Player); }

// --- following the plan

int KivdudeBattle::takeAction(Side side) {
  // Each side has its own place in the plan. The call returns the current cursor and moves that
  // side one row on.
  size_t& at = places_[size_t(side)].action;
  const size_t first = FIRST_ACTION[lesson_];
  const int cursor = ACTIONS[first + at++].cursor[size_t(side)];
  // Goes back to the lesson's first row at the end of the table or before a row marked Over.
  // Lesson 3 begins at row 8, so its third call reaches 8 + 3 = 11, the size of the table, and
  // starts over. The size must be checked first, or the row would be read past the end.
  if (first + at >= std::size(ACTIONS) || ACTIONS[first + at].cursor[size_t(side)] == Over) at = 0;
  return cursor;
}

int KivdudeBattle::takeMove(Side side) {
  size_t& at = places_[size_t(side)].move;
  const int cursor = MOVES[lesson_][at][size_t(side)];
  // In lesson 2 the player's cursors are 2, 0, 0 and then 2 again.
  at = (at + 1) % MOVES[lesson_].size();
  return cursor;
}

Ref<BattleAction> KivdudeBattle::enemyAction() {
  const Gen3Battler& foe = *adapter_.st.at(1);
  // Cursors count from 0 and move slots from 1. A turn without Fight does not advance the move
  // plan.
  int slot = takeAction(Side::Enemy) == Fight ? takeMove(Side::Enemy) + 1 : 1;
  // An empty slot falls back to the first move.
  if (!foe.move(slot)) slot = 1;
  return BattleAction::use(1, foe.move(slot), slot);
}

Ref<BattleAction> KivdudeBattle::action(Choice choice, std::optional<int> slot) const {
  // Builds the planned action without advancing the plan. Only lesson 1 uses the antidote, the
  // others a ball.
  const Gen3BattleState& st = adapter_.st;
  Ref<BattleAction> made = playerAction(st, choice + 1, slot.value_or(1));
  const int active = st.at(0)->partyIndex.value_or(1);
  if (choice == Bag) {
    made->itemId = lesson_ == 1 ? ANTIDOTE : BALL;
    made->partySlot = active;
  }
  // Switches between the first two party places: from 2 to 1, from anything else to 2.
  if (choice == Party) made->slot = active == 2 ? 1 : 2;
  return made;
}

Ref<BattleAction> KivdudeBattle::autoPlayerAction() {
  // The cue for Action has to come before those for the chosen menu, because cues match only in
  // order.
  playVoiceover(Moment::Action, Side::Player);
  const Choice choice = Choice(takeAction(Side::Player));
  if (choice == Bag) playVoiceover(Moment::Bag, Side::Player);
  if (choice == Party) playVoiceover(Moment::Party, Side::Player);
  if (choice != Fight) return action(choice);
  playVoiceover(Moment::Move, Side::Player);
  return action(Fight, takeMove(Side::Player) + 1);
}

// --- scripted input

Ref<BattleAction> KivdudeBattle::commandStep() {
  // Call this again and again: it returns null while the choice is still being made. After a page
  // was closed by hand it stays null, so no new turn begins.
  if (cancelled_) return nullptr;
  if (!flow_) flow_ = std::make_unique<Fiber>([this] { chosen_ = choose(); });
  // resume is true while the fiber has more to do. Once it is done, the fiber and the choice are
  // both cleared, so the next turn starts afresh.
  if (flow_->resume()) return nullptr;
  flow_ = nullptr;
  return std::exchange(chosen_, nullptr);
}

void KivdudeBattle::explain(Moment moment) {
  ui_.mode = BattleUi::Mode::None;
  // Pauses only if something was spoken. With no text to wait for, the turn goes straight on.
  if (playVoiceover(moment, Side::Player)) Fiber::pause();  // until the text has been read
}

// Waits, moves the cursor after half of `delay`, and presses at its end.
void KivdudeBattle::press(int target, int delay, int& cursor, int& shown) {
  auto sound = [this] {
    if (game_.audio) game_.audio->playSe("SE_SELECT");
  };
  // The plan counts from 0, the menu shown from 1.
  shown = cursor + 1;
  // With a delay of 64, the cursor jumps straight to its target at timer 32 and the press comes at
  // 64. If it is already there, only the press makes a sound.
  for (int timer = 0;; ++timer) {
    Fiber::pause();
    ui_.tick();
    if (timer == delay) break;
    if (timer == delay / 2 && cursor != target) {
      cursor = target;
      shown = cursor + 1;
      sound();
    }
  }
  sound();
}

Ref<BattleAction> KivdudeBattle::choose() {
  explain(Moment::Action);
  ui_.openMenu(0);
  // The row must be read before takeAction, which moves the plan on. The move below is likewise
  // shown before takeMove uses it up.
  const ActionRow& row = ACTIONS[FIRST_ACTION[lesson_] + places_[0].action];
  press(row.cursor[0], row.delay, actionCursor_, ui_.menuIndex);
  const Choice choice = Choice(takeAction(Side::Player));
  if (choice == Fight) {
    explain(Moment::Move);
    ui_.openMoveMenu();
    press(MOVES[lesson_][places_[0].move][0], MOVE_DELAY, moveCursor_, ui_.moveIndex);
  }
  if (choice == Bag || choice == Party) explain(choice == Bag ? Moment::Bag : Moment::Party);
  // Only the chosen branch runs, so the move plan advances only in a turn with Fight.
  Ref<BattleAction> made = choice == Fight   ? action(Fight, takeMove(Side::Player) + 1)
                           : choice == Bag   ? openBag()
                           : choice == Party ? openParty()
                                             : action(choice);
  ui_.mode = BattleUi::Mode::None;
  ui_.pendingCommand = made;
  return ui_.takeCommand();  // this also ends the bouncing of the active battler
}

// --- bag and party pages, which run by themselves. A player who closes one ends the lesson.

std::optional<int> KivdudeBattle::page(std::string_view screen, const Ref<Table>& options, std::string_view callback) {
  // Shared with the callback, which may outlive this call. The result has three cases: empty if
  // the player closed the page, 0 if no page could be opened, otherwise what was chosen.
  const auto answer = std::make_shared<std::optional<int>>();
  options->set("battle", true);
  options->set("activeSlot", adapter_.st.at(0)->partyIndex.value_or(1));
  options->set(callback, function([answer](Args a) { *answer = argument(a, 0).whole(); }));
  // Does nothing on purpose: an answer that is still empty already means that the page was closed.
  options->set("onCancel", function([](Args) { return Results(); }));
  if (!game_.screens.push(game_, screen, options)) return 0;
  Fiber::pause();  // the battle waits until the page is closed
  // Also ends the lesson, since commandStep gives no further action once this is set.
  cancelled_ = !*answer;
  ui_.mode = BattleUi::Mode::None;
  return *answer;
}

Ref<BattleAction> KivdudeBattle::openBag() {
  ui_.mode = BattleUi::Mode::Bag;
  Ref<BattleAction> made = action(Bag);
  const bool cures = made->itemId == ANTIDOTE;
  const std::optional<int> item = page("bag_menu", table({{"plan", cures ? "status" : "catching"}}), "onItem");
  if (!item || !*item) return item ? made : nullptr;  // without pages the planned item is used
  made->itemId = item;
  // A ball needs no target in the party. The antidote goes on to the party page.
  if (!cures) return made;
  // The page shows the party, so the state of the battlers on the player's side has to be written
  // back to it first.
  for (int own : {0, 2})
    if (const Gen3Battler* who = adapter_.st.at(own)) syncBattlerToParty(adapter_.st, *who);
  ui_.mode = BattleUi::Mode::Party;
  const auto how =
      table({{"plan", "item"}, {"mode", "battle_item"}, {"party", adapter_.st.playerParty}, {"battlerId", 0}, {"item", *item}});
  const std::optional<int> slot = page("party_menu", how, "onSelect");
  if (!slot) return nullptr;
  // Without a party page the planned slot stays, and usedInMenu is not set.
  if (*slot) {
    made->partySlot = slot;
    made->usedInMenu = true;
  }
  return made;
}

Ref<BattleAction> KivdudeBattle::openParty() {
  syncBattlerToParty(adapter_.st, *adapter_.st.at(0));
  ui_.mode = BattleUi::Mode::Party;
  // Lets the page refuse a switch: it gets the reason as text, or nothing if the switch is
  // allowed.
  const Value validate = function([&adapter = adapter_](Args a) {
    const auto why = switchError(adapter, argument(a, 0).whole(), false);
    return why ? Results(std::string_view(*why)) : Results();
  });
  const auto how = table({{"plan", "switch"}, {"mode", "battle_switch"}, {"party", adapter_.st.playerParty}, {"validate", validate}});
  const std::optional<int> slot = page("party_menu", how, "onSelect");
  if (!slot) return nullptr;
  Ref<BattleAction> made = action(Party);
  // If no page could be opened, the action keeps the slot that the plan chose.
  if (*slot) made->slot = slot;
  return made;
}

}  // namespace gen3
