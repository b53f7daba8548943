/*
 * Carries a screen from its opening to its answer. `update` passes a step to the derived screen
 * only while no fade, message or choice is busy, and `say` and `ask` go on in callbacks that keep
 * the screen alive. `finish` lets a box leave at once and a page fade to black first; both end in
 * `leave`, which calls the chosen option. The rest paints shared parts and gathers what menus show
 * of a game.
 */
#include "gen3/screens/screen.hpp"

#include "base/format.hpp"
#include "gen3/creatures/dex.hpp"
#include "gen3/screens/dez_draw.hpp"

namespace gen3 {

Screen::Screen(Game& game, std::string_view id, const Value& options, Kind kind)
    : game(game), ui(*game.ui), options(options), kind_(kind), since_(game.logicStep) {
  screenId = name = id;
  isOpaque = kind == Kind::Page;
  isMenu = true;
}

void Screen::enter(Args) {
  if (kind_ == Kind::Page) {
    ui.fade.clear();
    ui.fade.begin(Fade::FROM_BLACK);
  }
}

void Screen::update(double) {
  // The step in which the screen was made is skipped, so the press that opened it is not also
  // taken as its first input. `talks` is not called in that step either.
  if (since_ == game.logicStep || talks()) return;
  if (ui.fade.isActive() || ui.message.takesButtons() || ui.choice.takesButtons()) return;
  step();
}

void Screen::draw() {
  if (ui.graphics) paint();
}

void Screen::say(std::string_view text, std::function<void()> then) {
  // `kept` holds a reference until the message is done, since `then` often captures the screen
  // itself.
  ui.message.show(text, {.done = [kept = Ref<core::ScreenState>(this), then = std::move(then)] {
                    if (then) then();
                  }});
}

void Screen::refuse(std::string_view why) {
  ui.play("SE_WALL_HIT");
  say(why);
}

void Screen::ask(std::string_view question, std::function<void(bool)> answer) {
  askPlayer(game, question, [kept = Ref<core::ScreenState>(this), answer = std::move(answer)](bool yes) { answer(yes); });
}

void Screen::leave(const std::string& callback, const Value& with) {
  // Taken before the screen leaves the stack, whose reference may be the last one; the members are
  // still read afterwards.
  const Ref<core::ScreenState> kept(this);
  if (std::ranges::find(game.stack->states, kept) == game.stack->states.end()) return;  // it was taken off the stack meanwhile
  core::leave(*game.stack, this);
  if (kind_ == Kind::Page) {
    ui.fade.clear();
    ui.fade.begin(Fade::FROM_BLACK);
  }
  // A missing option is simply not called.
  if (const Value done = options[callback]; done.isFunction()) done.function()->call(std::array{with});
}

void Screen::finish(std::string_view callback, const Value& with) {
  if (kind_ == Kind::Box) return leave(std::string(callback), with);
  // The name and value are copied, as the fade outlasts this call.
  auto gone = [this, kept = Ref<core::ScreenState>(this), name = std::string(callback), with] { leave(name, with); };
  // If the fade cannot begin, the screen leaves right away instead of staying open.
  if (!ui.fade.begin(Fade::TO_BLACK, 1, gone)) gone();
}

void Screen::backdrop(int frame) {
  if (ui.pictures.draw("common", "backs", 0, 0, frame)) return;
  ui.graphics->setColor({.55f, .68f, .82f, 1});
  ui.graphics->rectangle(true, {0, 0, 240, 160});
  ui.graphics->setColor({});
}

void Screen::header(std::string_view title, std::string_view right) {
  const DezDraw draw{game, ui};
  draw.fill(draw.titleColor(), {0, 0, 240, 21});
  draw.fill(Tints::EDGE, {0, 21, 240, 2});
  draw.fill(Tints::SHADE, {0, 23, 240, 1});
  ui.window.printPx(title, 10, 3, {.colors = &render::KestmarFont::WHITE});
  draw.smallRight(right, 230, 6, DezDraw::LIGHT);
}

// The box with the answers opens as soon as the whole question is typed.
void askPlayer(Game& game, std::string_view question, std::function<void(bool)> answer) {
  // The number identifies this question. If another message takes its place before the choice
  // opens, the task ends and `answer` is never called.
  const int number = game.messageBox->showStay(question);
  game.tasks.spawn([&game, number, answer = std::move(answer)] {
    if (game.messageBox->number() != number) return true;  // another message has replaced the question
    if (!game.messageBox->isWaiting()) return false;
    game.choice->yesNo([&game, number, answer](bool yes) {
      // Closes only its own question, and does so before `answer`, which may show the next
      // message.
      if (game.messageBox->number() == number) game.messageBox->close();
      answer(yes);
    });
    return true;
  });
}

// `add` supplies an "offered" that says true, unless the screen brought its own.
bool offered(Game& game, std::string_view id) { return game.screens.call(game, id, "offered", {})[0].truthy(); }

// --- the summary of a game

std::string sectionName(Game& game, int section) {
  const Ref<Table> names = game.cache.loadDataTable(game.cache.paths.CACHE_ROOT + "/region_map/map_sections.tdat");
  return names ? std::string(names->get("sections")[section]["name"].text()) : std::string();
}

std::string locationName(Game& game, std::string_view map) {
  const auto section = game.catalog.mapSection(map);
  return section ? sectionName(game, *section) : std::string();
}

PlayerSummary PlayerSummary::of(Game& game, const Value& record) {
  PlayerSummary made{.name = std::string(record["name"].text()), .location = locationName(game, record["map"].text())};
  const Value time = record["playTime"];
  // Minutes are padded to two digits: 7 hours and 5 minutes give 7:05.
  made.time = *format("%d:%02d", time["hours"].whole(), time["minutes"].whole());
  made.gender = record["gender"].whole();
  const std::string version(record["version"].text());  // a damaged save or a mod may have left anything here
  // The record's own version chooses the badge list if it is a known one; otherwise the running
  // game's does. Each flag that is set adds 1.
  for (const Badge& badge : game.flags.forVersion(Profile::find(version) ? version : game.version()).BADGES)
    made.badges += game.flags.getFlag(record, badge.flag);
  const Value told = record["dexCount"];  // given for a player at another machine
  // A number in the record is taken as it is. Otherwise the caught entries are counted, nationally
  // only if that dex is enabled for this record.
  made.dexCount = told.isNumber()
                      ? told.whole()
                      : Dex::countCaught(record["dex"].table(), game.dex && game.dex->nationalEnabled(record) ? "national" : "region1");
  return made;
}

}  // namespace gen3
