// Longer conversations: badges one by one, the schoolhouse's blackboard and notebook.
#include "core/ids/gen1_items.hpp"
#include "core/ids/gen1_lines.hpp"
#include "core/ids/gen1_maps.hpp"
#include "core/ids/gen1_objects.hpp"
#include "gen1/scripts/status_board.hpp"
#include "gen1/scripts/story.hpp"
#include "render/list_menu.hpp"

namespace gen1 {
namespace {

// --- badges: the list stays up and keeps its cursor while one is described

void badgeLore(Scene& scene) {
  // The position is the key: row n of the menu answers n, and its text is read at n - 1.
  // Reordering the pairs is harmless, but names and texts must stay together.
  static constexpr std::pair<std::string_view, std::string_view> BADGES[] = {
      {items::R1_BADGE_1, lines::Town4BadgeHouseMiddleAgedManBadge1}, {items::R1_BADGE_2, lines::Town4BadgeHouseMiddleAgedManBadge2},
      {items::R1_BADGE_3, lines::Town4BadgeHouseMiddleAgedManBadge3}, {items::R1_BADGE_4, lines::Town4BadgeHouseMiddleAgedManBadge4},
      {items::R1_BADGE_5, lines::Town4BadgeHouseMiddleAgedManBadge5}, {items::R1_BADGE_6, lines::Town4BadgeHouseMiddleAgedManBadge6},
      {items::R1_BADGE_7, lines::Town4BadgeHouseMiddleAgedManBadge7}, {items::R1_BADGE_8, lines::Town4BadgeHouseMiddleAgedManBadge8}};
  Game& game = scene.game;
  scene.say(lines::Town4BadgeHouseMiddleAgedManGreeting);
  // Kept on the stack under the list, so it has to be taken off by hand at the end.
  Ref<core::ScreenState> question = scene.sayAndKeep(lines::Town4BadgeHouseMiddleAgedManWhichBadge);

  std::vector<render::ListRow> rows;
  // The size is read before the row is added, so the first badge gets 1 and the eighth gets 8.
  for (const auto& [badge, text] : BADGES) rows.push_back({itemName(game, badge), int(rows.size()) + 1});
  // Zero is free for cancelling because the badges start at 1.
  rows.push_back({.label = std::string(game.strings.lookup("CANCEL")), .value = 0, .cancel = true});
  // The list is built once but waited on many times. Its callbacks share this slot, and each wait
  // puts a new receiver into it.
  auto answer = std::make_shared<std::function<void(int)>>();
  auto give = [answer](int badge) {
    // The slot is emptied before the call, so one wait gets at most one answer and a press with
    // nobody waiting does nothing. Emptying it afterwards could wipe a receiver installed during
    // the call.
    if (auto waiting = std::exchange(*answer, nullptr)) waiting(badge);
  };
  render::ListOptions options{.kind = "badge_descriptions", .itemBox = true};
  options.onChoose = [give](const render::ListRow& row, render::ListMenu&) { give(row.value.whole()); };
  options.onCancel = [give] { give(0); };
  auto list = base::make<render::ListMenu>(game, "", std::move(rows), std::move(options));
  game.stack->push(list);
  // Runs until 0 comes back from the cancel row or onCancel. The list is not pushed again, which
  // is how its cursor survives.
  while (int badge = scene.awaitAnswer<int>([&](std::function<void(int)> done) { *answer = std::move(done); })) {
    scene.say(BADGES[badge - 1].second);
    // The question is said anew and its extra box removed at once, since the first question is
    // still on the stack.
    core::leave(*game.stack, scene.sayAndKeep(lines::Town4BadgeHouseMiddleAgedManWhichBadge).get());
  }
  // The list goes first because it was pushed after the question.
  core::leave(*game.stack, list.get());
  core::leave(*game.stack, question.get());
  scene.say(lines::Town4BadgeHouseMiddleAgedManFarewell);
}

// --- the schoolhouse

void blackboard(Scene& scene) {
  // In the order of the board's headings: answer 1 reads the first text, answer 5 the last.
  static constexpr std::string_view TEXTS[] = {lines::Town2SchoolHouseBlackboardSleep, lines::Town2SchoolHouseBlackboardPoison,
                                               lines::Town2SchoolHouseBlackboardParalysis, lines::Town2SchoolHouseBlackboardBurn,
                                               lines::Town2SchoolHouseBlackboardFreeze};
  core::StateStack& stack = *scene.game.stack;
  scene.say(lines::Town2SchoolHouseBlackboardIntroduction);
  // One board serves all rounds; it is pushed and removed each time, while the object itself lives
  // on.
  auto board = base::make<StatusBoard>(scene.game);
  // The starting 1 only lets the loop begin. An answer of 0 skips the text but still passes the
  // two leave calls, so nothing stays on the stack.
  for (int heading = 1; heading;) {
    Ref<core::ScreenState> question = scene.sayAndKeep(lines::Town2SchoolHouseBlackboardWhichHeading);
    heading = scene.awaitAnswer<int>([&](std::function<void(int)> done) {
      // The receiver is in place before the board appears, so no pick can be lost.
      board->onPick = std::move(done);
      stack.push(board);
    });
    if (heading) scene.say(TEXTS[heading - 1]);
    core::leave(stack, board.get());
    core::leave(stack, question.get());
  }
}

void notebook(Scene& scene) {
  static constexpr std::string_view PAGES[] = {lines::Town2SchoolHouseNotebookPage1, lines::Town2SchoolHouseNotebookPage2,
                                               lines::Town2SchoolHouseNotebookPage3, lines::Town2SchoolHouseNotebookPage4,
                                               lines::Town2SchoolHouseNotebookPage5};
  for (size_t page = 0; page < std::size(PAGES); ++page) {
    scene.say(PAGES[page]);
    // Asked after the first three pages only. The fourth runs straight on to the fifth, and a "no"
    // closes the notebook.
    if (page < 3 && !scene.ask(lines::Town2SchoolHouseNotebookTurnPage)) return;
  }
}

// Two cells in column 3 respond: row 0 is the blackboard, row 4 the notebook. True tells the
// caller that the press was used.
bool readInSchool(Overworld& ow, int x, int y) {
  if (x != 3 || (y != 0 && y != 4)) return false;
  ow.runner->run(y == 0 ? blackboard : notebook);
  return true;
}

constexpr TalkRow BADGE_HOUSE[] = {{texts::TEXT_TOWN4BADGEHOUSE_MIDDLE_AGED_MAN, badgeLore}};
// The schoolhouse has no talk rows here, because both of its texts are found by cell.
constexpr MapModule FLAVOUR_MENU_MAPS[] = {{.map = maps::TOWN4_BADGE_HOUSE, .talk = BADGE_HOUSE},
                                           {.map = maps::TOWN2_SCHOOL_HOUSE, .onInteract = readInSchool}};

}  // namespace

std::span<const MapModule> flavourMenuMaps() { return FLAVOUR_MENU_MAPS; }

}  // namespace gen1
