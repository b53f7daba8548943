// Queues the battle's messages and shows them one after the other.
#include "gen3/battle_view/battle_screen.hpp"

#include "gen3/battle/battle.hpp"
#include "gen3/video/ui.hpp"
#include "render/frame_hooks.hpp"

namespace gen3 {

static constexpr ChoicePlace YES_NO{24, 9}, FORGET{14, 2};
// `DIM` steps of `DIM_STEP` calls each: the scene takes 40 calls of `pump` to darken fully, which
// `shown` turns into 8/16, half black.
static constexpr int AUTO_ADVANCE_FRAMES = 120, DIM = 8, DIM_STEP = 5;

// Lines that are still queued are dropped without calling their `read`, so nothing that waits for
// one goes on into the new battle.
void BattleScreen::reset(bool headless) {
  battle_ = std::make_shared<int>();
  headless_ = headless;
  adapter_ = nullptr;
  log.clear();
  mode = Mode::None;
  returnMode_ = Mode::Moves;
  menuIndex = moveIndex = 1;
  active = 0;
  pendingCommand = selCmd = partner_ = nullptr;
  catchTutorial = false;
  queue_.clear();
  timedLine_.reset();
  question_.reset();
  target_.reset();
  swap_.reset();
  tutorialStep_.reset();
  showing_ = linger_ = false;
  voice_ = {};
  entries_ = moves_ = {};
  preview_ = {};
  numbers_ = {};
  endBounces();
  // The choice menu belongs to the game, so it is reset only if a question of this screen has
  // opened it.
  if (std::exchange(choosing_, false)) game_.choice->reset();
  // A voiceover's box is held open after it was read and would otherwise outlive the battle.
  if (game_.messageBox->isHeld()) game_.messageBox->close();
  scene_.reset();
}

bool BattleScreen::isOn() const { return !game_.battle || game_.battle->isActive(); }

Gen3BattleState* BattleScreen::state() const { return adapter_ ? &adapter_->st : nullptr; }

// --- messages

bool BattleScreen::autoAdvances() const { return state() && (state()->link || state()->kivdude); }

// An empty text is neither logged nor shown. Its `read` runs at once, even ahead of lines that are
// still waiting in the queue.
void BattleScreen::queue(Line line) {
  if (line.text.empty()) {
    if (line.read) line.read();
    return;
  }
  log.push_back(line.text);
  queue_.push_back(std::move(line));
}

// The mark as a voiceover comes before everything else; then battles that advance by themselves
// get a timed line, and the others one that waits for a button.
void BattleScreen::push(const std::string& text, Done read) {
  if (voice_.texts.contains(text)) return queue({Line::Voiceover, text, std::move(read)});
  if (autoAdvances()) return pushTimed(text, AUTO_ADVANCE_FRAMES, std::move(read));
  queue({Line::Plain, text, std::move(read)});
}

void BattleScreen::pushTimed(const std::string& text, int frames, Done read) {
  // This can't go round in circles: `push` catches marked texts in its first line and calls back
  // here only for the others.
  if (voice_.texts.contains(text)) return push(text, std::move(read));
  queue({Line::Timed, text, std::move(read), frames});
}

// The line stays while `gate` returns true. After that it goes away when `pause` frames have
// passed, or waits for a button if there is no `pause`.
void BattleScreen::pushGated(const std::string& text, std::function<bool()> gate, std::optional<int> pause, Done read) {
  queue({.kind = Line::Gated, .text = text, .read = std::move(read), .gate = std::move(gate), .pause = pause});
}

// Mark a text before pushing it, because `push` looks it up only then. The mark matches by the
// whole text and lasts until `reset`.
void BattleScreen::markVoiceover(const std::string& text, bool litHealthbox) {
  if (text.empty()) return;
  voice_.texts.insert(text);
  if (litHealthbox) voice_.lit.insert(text);
}

// --- showing them

bool BattleScreen::pump() {
  // With no one to read, the queue is emptied in one call and gates and pauses are ignored. Each
  // line is taken out before its `read` runs, since that may change the queue.
  if (headless_) {
    while (!queue_.empty()) {
      const Line line = std::move(queue_.front());
      queue_.pop_front();
      if (line.read) line.read();  // it may queue more
    }
    return true;
  }
  // The order matters: darkening holds up everything else, and a timed line that has just ended
  // sets `linger_`, which lets `boxBlocks` pass in the same call. True is returned only when
  // nothing blocks and the queue is empty.
  if (updateVoiceover() || updateTimedLine() || updateQuestion() || boxBlocks()) return false;
  showing_ = false;
  if (queue_.empty()) return true;
  if (!game_.fade || !game_.fade->isActive()) showNext();  // no message starts during a fade
  return false;
}

// Without the page break at the end that some of the cartridge's lines have.
static std::string_view withoutPageBreak(std::string_view text) { return text.substr(0, text.find_last_not_of('\f') + 1); }

void BattleScreen::showNext() {
  Line line = std::move(queue_.front());
  queue_.pop_front();
  showing_ = true;
  linger_ = false;
  // Shown once the scene is dark.
  if (line.kind == Line::Voiceover) {
    voice_.next = std::move(line);
    return;
  }
  MessageOptions how{.frame = MessageFrame::Battle, .stay = line.kind != Line::Plain};
  // A timed line gets no `done`, as `updateTimedLine` calls its `read`. A gated line needs one for
  // the case that it ends with a button; `read` is copied because the line itself is kept as well.
  if (line.kind != Line::Timed)
    how.done = whileCurrent([this, read = line.read] {
      timedLine_.reset();
      showing_ = false;
      if (read) read();
    });
  line.number = game_.messageBox->show(withoutPageBreak(line.text), std::move(how));
  if (line.kind != Line::Plain) timedLine_ = std::move(line);
}

// A message that goes away without a button. When its time is over the next one may follow in the same frame.
bool BattleScreen::updateTimedLine() {
  if (!timedLine_) return false;
  MessageBox& box = *game_.messageBox;
  Line& line = *timedLine_;
  // A replaced line still counts as read, so its `read` runs below, but the box now belongs to
  // another message and must not linger.
  const bool gone = box.number() != line.number;  // another message has replaced it
  if (!gone) {
    if (!box.isWaiting()) return true;
    if (box.page() < box.pages()) {
      // Pages before the last turn by themselves only in battles that advance alone; otherwise the
      // player has to turn them, and the time of the line has not begun.
      if (autoAdvances() && ++line.pageWaited >= AUTO_ADVANCE_FRAMES) {
        line.pageWaited = 0;
        box.advance();
      }
      return true;
    }
    if (line.gate && line.gate()) return true;
    // Once open, the gate is not asked again while the pause runs.
    line.gate = {};
    if (line.kind == Line::Gated && !line.pause) {
      timedLine_.reset();
      box.stay() = false;  // from now on it waits for a button
      return false;
    }
    // With a pause of 30, the first 29 calls return here and the 30th goes on.
    if (++line.waited < line.pause.value_or(line.frames)) return true;
    // `read` is called below, so the box must not call it a second time.
    box.done() = {};
  }
  // `line` refers into `timedLine_`, so `read` is moved out before the reset. It runs last, when
  // the state is settled, because it may queue or show something new.
  const Done read = std::move(line.read);
  timedLine_.reset();
  showing_ = false;
  linger_ = !gone;
  if (read) read();
  return false;
}

bool BattleScreen::updateVoiceover() {
  MessageBox& box = *game_.messageBox;
  // The look at the front of the queue keeps the scene dark between two voiceovers in a row.
  const bool speaks = voice_.next || (box.isOpen() && !box.isHeld() && box.frameKind() == MessageFrame::Voiceover) ||
                      (!queue_.empty() && queue_.front().kind == Line::Voiceover);
  const int goal = speaks ? DIM : 0;
  const bool still = voice_.dim == goal;
  if (still) {
    voice_.counter = 0;
  } else if (++voice_.counter == DIM_STEP) {
    voice_.counter = 0;
    voice_.dim += goal ? 1 : -1;
  }
  // The held box goes only after the scene is fully bright again.
  if (!goal && !voice_.dim && box.isHeld() && box.frameKind() == MessageFrame::Voiceover) box.close();
  // `still` dates from before this step, so the call that reaches the goal also returns true, and
  // the text comes with the next one.
  if (!still) return true;
  if (!voice_.next) return false;
  const Line line = *std::exchange(voice_.next, {});
  showing_ = true;
  voice_.shown = line.text;
  box.show(withoutPageBreak(line.text), {.frame = MessageFrame::Voiceover, .hold = true, .done = whileCurrent([this, read = line.read] {
                                                                                           showing_ = false;
                                                                                           voice_.shown.clear();
                                                                                           if (read) read();
                                                                                         })});
  return true;
}

// Held and lingering boxes are still visible but have been dealt with, so the next message may
// take their place.
bool BattleScreen::boxBlocks() const { return game_.messageBox->isOpen() && !game_.messageBox->isHeld() && !linger_; }

bool BattleScreen::dialogPending() {
  return !headless_ && (timedLine_ || boxBlocks() || showing_ || !queue_.empty() || voice_.next || voice_.dim > 0);
}

void BattleScreen::clearLinger() {
  if (std::exchange(linger_, false)) game_.messageBox->close();
}

// --- questions

void BattleScreen::askYesNo(const std::string& prompt, std::function<void(bool)> answer) {
  // Without a screen the answer is no, given at once and without logging the prompt.
  if (headless_) return answer(false);
  if (!prompt.empty()) {
    log.push_back(prompt);
    linger_ = false;
    // Only the question is shown here; `updateQuestion` calls this method again with an empty
    // prompt to open the menu.
    question_ = {game_.messageBox->show(prompt, {.frame = MessageFrame::Battle, .stay = true}), std::move(answer)};
    return;
  }
  // The question stays visible beside the answers.
  MessageBox& box = *game_.messageBox;
  // If the box has closed already, the last logged line is put back, at once and turned to its
  // last page.
  if (!box.isOpen() && !log.empty()) {
    box.show(withoutPageBreak(log.back()), {.frame = MessageFrame::Battle, .stay = true, .speed = 0});
    while (box.page() < box.pages()) box.advance();
  }
  choosing_ = true;
  game_.choice->yesNo(whileCurrent([this, answer = std::move(answer)](bool yes) {
                        // The flags and the box are cleared before the answer is passed on, since
                        // `answer` may show a message or ask again.
                        choosing_ = linger_ = false;
                        game_.messageBox->closeStay();
                        answer(yes);
                      }),
                      YES_NO);
}

// The answers appear once all of the question is shown.
bool BattleScreen::updateQuestion() {
  if (!question_) return false;
  const MessageBox& box = *game_.messageBox;
  if (box.number() != question_->number) {
    // Another message has taken the box: the question is dropped and its `answer` is not called.
    question_.reset();
    return false;
  }
  if (!box.isWaiting() || box.page() < box.pages()) return true;
  // `question_` is emptied first, so the menu opens only once.
  askYesNo({}, std::exchange(question_, {})->answer);
  return true;
}

void BattleScreen::askForget(const std::vector<std::string>& moves, std::function<void(int)> answer) {
  // Without a screen -1 is the answer, which is no row of the list.
  if (headless_) return answer(-1);
  choosing_ = true;
  game_.choice->multi(moves, 0, whileCurrent([this, answer = std::move(answer)](int row) {
                        choosing_ = false;
                        answer(row);
                      }),
                      FORGET);
}

bool BattleScreen::choiceActive() { return !headless_ && game_.choice->active(); }

// --- a frame

bool BattleScreen::modsAllow(events::Hook hook, bool otherwise) const {
  // `otherwise` does not matter here: it stands in only for an answer from a mod that is not a
  // flag.
  if (!game_.runtime.wantsHook(hook)) return true;
  const Value arguments[] = {Value(Ref<Gen3BattleState>(state()))};
  const Value answer = game_.runtime.call(
      hook, [](Args) { return Results(true); }, arguments)[0];
  return answer.isFlag() ? answer.truthy() : otherwise;
}

ShownScreen BattleScreen::shown() const {
  ShownScreen now{.menu = {.mode = mode, .position = active, .entry = menuIndex, .slot = moveIndex},
                  .panel = modsAllow(events::Hook::BattleBottomUiVisible, true),
                  .boxes = modsAllow(events::Hook::BattleStatusHudVisible, true),
                  .dim = float(voice_.dim) / 16,
                  .litBox = voice_.lit.contains(voice_.shown)};
  // `swap_` counts from 0 and the menu from 1: slot 2 here is 3 there.
  if (swap_) now.menu.swap = *swap_ + 1;
  for (size_t position = 0; position < 4; ++position) {
    auto down = [&](Bounce what) {
      const auto& wave = bounces_[size_t(what)][position];
      return wave ? wave->y : 0;
    };
    now.chosen[position] = {.box = down(Bounce::Healthbox),
                            .dez = down(Bounce::Dez),
                            .light = preview_.lit[position],
                            .hidden = target_ && target_->hidden && target_->cursor == int(position),
                            .numbers = numbers_[position]};
  }
  return now;
}

void BattleScreen::draw() {
  const ShownScreen now = shown();
  game_.ui->battleHidesWindows = !now.panel;
  scene_.draw(state(), now);
  const BattlePhase phase = game_.battle ? game_.battle->phase() : BattlePhase::None;
  const bool waits =
      phase == BattlePhase::LinkWait || phase == BattlePhase::LinkSwitch || (phase == BattlePhase::Command && state() && state()->spectate);
  // The note would collide with an open message and has no place without the panel.
  if (waits && now.panel && game_.ui->graphics && !game_.messageBox->isOpen())
    game_.ui->window.printPx(game_.strings("Waiting…"), 10, 122, {&render::KestmarFont::WHITE});
}

void BattleScreen::beginCaughtDexScene(const Ref<Creature>& dez) {
  // No creature means that the scene is over. This comes before the check for `headless_`, so
  // ending works in either case.
  if (!dez) return scene_.caught.end();
  if (headless_) return;
  scene_.caught.begin(
      {.species = Kivvet::picSpecies(dez->species, dez->personality), .shiny = Kivvet::isShiny(*dez), .personality = dez->personality});
}

void BattleScreen::drawOverlay() {
  if (game_.ui->graphics && game_.runtime.wantsHook(events::Hook::BattleOverlay))
    render::askMods(game_.runtime, game_.ui->graphics, events::Hook::BattleOverlay, {Ref<Gen3BattleState>(state())});
}

}  // namespace gen3
