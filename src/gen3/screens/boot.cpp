/*
 * Leads from the intro through the title and the menu to the talk that begins a new game, and
 * hands back a BootAction once the player has decided. update() runs once a logic step, counts the
 * timer and acts by phase; enter() changes the phase and starts the timer again, so times count
 * from the start of a phase. The way from the title to the menu, or back to the intro, is taken at
 * the end of a fade. The talk fills `made_` over many steps, and update() returns it when the talk
 * is over.
 */
#include "gen3/screens/boot.hpp"

namespace gen3 {

static constexpr int INTRO_STEPS = 240, LOGO_STEPS = 40, TITLE_STEPS = 60 * 60, CRY_STEPS = 40;

static constexpr std::string_view BOYS[] = {"ALDER", "TOBI", "WREN", "MILO"}, GIRLS[] = {"HAZEL", "IDA", "WREN", "JUNE"},
                                  RIVALS[] = {"BRAM", "OTTO", "PIP", "RUFUS"};

// Silent without audio, and also when the role has no song.
static void play(Game& game, const char* role) {
  if (!game.audio) return;
  if (const auto song = game.audio->role(role)) game.audio->playSong(*song);
}

static bool anyButton(const core::Input& input) {
  constexpr std::string_view BUTTONS[] = {"a", "b", "start", "select"};
  return std::ranges::any_of(BUTTONS, [&](std::string_view button) { return input.wasPressed(button); });
}

// --- phases

void Boot::enter(Phase next) {
  phase = next;
  timer = 0;
}

void Boot::enterTitle() {
  talk_ = nullptr;
  enter(Phase::TITLE);
  ui_.fade.clear();
  play(game_, "title");
}

void Boot::enterMenu() {
  if (phase != Phase::OPTIONS) row_ = 0;  // after a page the cursor returns to its row
  enter(Phase::MENU);
  rows_.clear();
  if (continueInfo) rows_.push_back(Row::Continue);
  rows_.push_back(Row::NewGame);
  if (offered(game_, "option_menu")) rows_.push_back(Row::Options);
  if (offered(game_, "mod_manager")) rows_.push_back(Row::Mods);
  rows_.push_back(Row::Exit);
  ui_.fade.clear();
  ui_.fade.begin(Fade::FROM_WHITE);
  // The status is tested first, so the flag is set by the first real warning and not by a menu
  // without trouble. Each later visit to the menu finds it set and stays quiet.
  if (saveStatus == SaveStatus::Ok || std::exchange(saveWarningShown_, true)) return;
  ui_.message.show(saveStatus == SaveStatus::Error ? game_.strings("The save file was damaged.\nAn older copy is used instead.")
                                                   : game_.strings("The save file cannot be read."));
}

std::optional<BootAction> Boot::update() {
  hud_.step();
  ++timer;
  switch (phase) {
    case Phase::INTRO:
      // The first step of the phase ignores the buttons, so the press that led here does not count
      // twice. Left alone, the intro ends after 280 steps.
      if (timer > 1 && (anyButton(*game_.input) || timer > INTRO_STEPS + LOGO_STEPS)) enterTitle();
      return {};
    case Phase::TITLE:
    case Phase::TITLE_CRY:
    case Phase::TITLE_RESTART:
      updateTitle();
      return std::nullopt;
    case Phase::MENU:
      return updateMenu();
    case Phase::OPTIONS:
      // An empty stack means that the page was closed. The phase is still OPTIONS when enterMenu()
      // looks at it, which is how the cursor keeps its row.
      if (game_.stack->states.empty()) enterMenu();
      return {};
    case Phase::NEW_GAME:
      if (talk_->step()) return {};
      talk_ = nullptr;
      return made_;
  }
  return {};
}

void Boot::updateTitle() {
  if (phase == Phase::TITLE_CRY) {
    // Compared with `==` so that the fade begins once; its end opens the menu.
    if (timer == CRY_STEPS) ui_.fade.begin(Fade::TO_WHITE, 0, [this] { enterMenu(); });
    return;
  }
  // The fade to black is already under way and leads back to the intro, so buttons are ignored.
  if (phase == Phase::TITLE_RESTART) return;
  if (timer > 1 && (game_.input->wasPressed("a") || game_.input->wasPressed("start"))) {
    enter(Phase::TITLE_CRY);
    if (game_.audio) game_.audio->playCry(ui_.pictures.manifest("title").get("species"));
  } else if (timer > TITLE_STEPS) {
    enter(Phase::TITLE_RESTART);
    ui_.fade.begin(Fade::TO_BLACK, 1, [this] {
      ui_.fade.clear();
      enter(Phase::INTRO);
    });
  }
}

std::optional<BootAction> Boot::updateMenu() {
  // While the menu fades in or a warning waits for a button, a press must not choose a row as
  // well.
  if (ui_.fade.isActive() || ui_.message.takesButtons()) return {};
  const core::Input& input = *game_.input;
  const int way = input.wasPressed("down") - input.wasPressed("up"), count = int(rows_.size());
  // Adding `count` lets the cursor wrap upwards: from row 0 of 4, (0 - 1 + 4) % 4 = 3. Up and down
  // together cancel out.
  if (way) row_ = (row_ + way + count) % count;
  const bool chosen = input.wasPressed("a") || input.wasPressed("start"), back = input.wasPressed("b");
  if (way || chosen || back) ui_.play("SE_SELECT");
  if (back) {
    enterTitle();
    return std::nullopt;
  }
  if (!chosen) return {};
  switch (rows_[size_t(row_)]) {
    case Row::Continue:
      return BootAction{BootAction::Continue};
    case Row::Exit:
      return BootAction{BootAction::Exit};
    case Row::NewGame:
      enter(Phase::NEW_GAME);
      made_ = {.action = BootAction::NewGame, .truck = game_.profile().dunmere()};
      talk_ = std::make_unique<Talk>(game_, [this](Talk& talk) { speech(talk); });
      return {};
    case Row::Options:
    case Row::Mods:
      enter(Phase::OPTIONS);
      game_.screens.push(game_, rows_[size_t(row_)] == Row::Mods ? "mod_manager" : "option_menu", table());
      return {};
  }
  return {};
}

// --- the mentor's speech

std::string Boot::askName(Talk& talk, std::string_view question, const char* pattern, std::span<const std::string_view> names) {
  std::vector<std::string> rows{game_.strings("NEW NAME")};
  rows.insert(rows.end(), names.begin(), names.end());
  // Row 0 asks for a typed name, so the given names keep their numbers from 1 on. The menu cannot
  // be cancelled, and the first name stands in if the naming page returns no text, so `names` must
  // not be empty.
  const int row = talk.choose(question, rows, {.left = 0, .top = 0, .cancels = false});
  if (row > 0) return rows[size_t(row)];
  const Value typed = talk.open("naming", table({{"template", pattern}, {"seed", names[0]}, {"gender", made_.gender}}));
  return std::string(typed.text(names[0]));
}

void Boot::speech(Talk& talk) {
  const core::Strings& strings = game_.strings;
  const int species = ui_.pictures.manifest("title").get("species").whole();
  // Puts the former session back however speech() is left. It has to be made before the new
  // session is set, or it would remember the wrong one.
  struct Named {  // texts may name the rival before there is a session
    Game& game;
    Ref<Gen3Session> before;
    ~Named() { game.session = before; }
  } named{game_, game_.session};
  game_.session = make<Gen3Session>();
  game_.session->version = game_.services.versions.get();

  shown_ = Shown::Mentor;
  scale_ = 1;
  play(game_, "speech");
  talk.fade(Fade::FROM_BLACK);
  talk.say(strings("Hello there! Come in, come in.\fThis world is full of creatures. We call them KIVVET."));
  shown_ = Shown::Creature;
  if (game_.audio) game_.audio->playCry(species);
  talk.say(strings("Some people live with them, some battle beside them.\fI only write down what they do, and it never ends."));
  bool sure = false;
  while (!sure) {
    shown_ = Shown::Players;
    made_.gender = talk.choose(strings("But now to you. Are you a boy or a girl?"), {strings("BOY"), strings("GIRL")}, {.cancels = false});
    shown_ = Shown::Player;
    made_.name = askName(talk, strings("And what is your name?"), "PLAYER", made_.gender ? GIRLS : BOYS);
    // The temporary session feeds {PLAYER} and {RIVAL} in the texts; the lasting answer is in
    // `made_`.
    game_.session->name = made_.name;
    if (!game_.profile().dunmere()) {
      shown_ = Shown::Mentor;
      made_.rivalName = askName(talk, strings("My grandchild is as old as you are. What was the name again?"), "RIVAL", RIVALS);
      game_.session->rivalName = made_.rivalName;
    }
    shown_ = Shown::Player;
    // Without a rival the name stays empty, and the shorter question is asked. A no starts over
    // from boy or girl.
    sure = talk.ask(made_.rivalName.empty() ? strings("So you are {PLAYER}?") : strings("So you are {PLAYER}, and that is {RIVAL}?"));
  }
  talk.say(strings("{PLAYER}! Your own tale begins now.\fOff you go!"));
  // About thirty steps, in which drawSpeech() shows the player shrinking to a quarter.
  for (; scale_ > .25f; scale_ -= .025f) talk.pause(1);
  talk.fade(Fade::TO_BLACK);
}

}  // namespace gen3
