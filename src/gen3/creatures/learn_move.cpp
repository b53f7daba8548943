/*
 * Leads a creature through learning a move as a chain of callbacks, with messages and questions
 * supplied by the caller. `begin` fills a free slot at once; with four moves known, control passes
 * through `tryToLearn`, `askDelete`, `askWhich` and `forget`, or through `askStop` to the end
 * without the move. `finish` closes the attempt and reports the result once. The callbacks of
 * messages and questions carry the value of `run_` they started with and do nothing once it has
 * changed. `beginQueue` runs one such attempt after another for the moves of several levels.
 */
#include "gen3/creatures/learn_move.hpp"

#include "base/guard.hpp"
#include "gen3/audio/audio.hpp"

namespace gen3 {

void LearnMove::reset() {
  // Makes callbacks that are still waiting outdated, so a late answer can't touch the cleared
  // state. `onDone` is dropped without being called.
  ++run_;
  queue_.reset();
  dez_ = nullptr;
  options_ = {};
  active_ = waitingChoice_ = false;
}

// --- messages

static std::vector<std::string> split(std::string_view text) {
  // A form feed separates the pages. Empty pages are left out, so "A\f\fB" gives two pages.
  std::vector<std::string> pages;
  while (!text.empty()) {
    const size_t end = std::min(text.find('\f'), text.size());
    if (end) pages.emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return pages;
}

// Gives the pages for one step in the wording of the options. An empty result is normal: `say`
// then goes straight on. Battle wording without `battleText` falls through to the cartridge's
// texts below.
std::vector<std::string> LearnMove::pages(Line line, std::string_view forgotten) const {
  const bool relearner = options_.words == Words::Relearner;
  if (options_.words == Words::Battle && options_.battleText) {
    // Puts the forgotten move in place of the new one when there is one. The lines about learning
    // therefore don't use this helper, as they must name the new move.
    auto battle = [&](std::string_view id) { return options_.battleText(id, name_, forgotten.empty() ? moveName_ : forgotten); };
    switch (line) {
      case Line::Learned:
      case Line::LearnedInstead:
        return {options_.battleText("STRINGID_KVVTLEARNEDMOVE", name_, moveName_)};
      case Line::Try:
        return {battle("STRINGID_TRYTOLEARNMOVE1"), battle("STRINGID_TRYTOLEARNMOVE2"), battle("STRINGID_TRYTOLEARNMOVE3")};
      case Line::WhichMove:
        return {};
      case Line::Stop:
        return {battle("STRINGID_STOPLEARNINGMOVE")};
      case Line::NotLearned:
        return {battle("STRINGID_DIDNOTLEARNMOVE")};
      case Line::HmMove:
        return {battle("STRINGID_HMMOVESCANTBEFORGOTTEN")};
      case Line::Poof:
        return {battle("STRINGID_123POOF")};
      case Line::Forgot:
        return {battle("STRINGID_KVVTFORGOTMOVE")};
      case Line::And:
        return {battle("STRINGID_ANDELLIPSIS")};
    }
  }
  auto rom = [&](std::string_view key, std::string_view second, std::string_view third = {}) {
    // An edition without this text gives no pages, so the step passes silently.
    if (!game_.texts.has(key)) return std::vector<std::string>();
    return split(game_.texts.box(key, {.stringVars = {name_, std::string(second), std::string(third)}}));
  };
  auto page = [](std::vector<std::string> all, size_t index) {
    return index < all.size() ? std::vector{all[index]} : std::vector<std::string>();
  };
  // These two texts hold several steps as separate pages, which `page` picks out by index. If a
  // text has fewer pages, that step has none.
  const auto forgot = [&] { return rom("gText_12PoofForgotMove", forgotten); };
  const auto instead = [&] { return rom("gText_DezForgotOldMoveAndDezLearnedNewMove", moveName_, forgotten); };
  switch (line) {
    case Line::Learned:
      return rom(relearner ? "gText_DezLearnedMove" : "gText_KvvtLearnedMove3", moveName_);
    case Line::Try:
      return rom(relearner ? "gText_DezIsTryingToLearnMove" : "gText_KvvtNeedsToReplaceMove", moveName_);
    case Line::WhichMove:
      return relearner ? rom("gText_WhichMoveShouldBeForgotten", moveName_) : std::vector<std::string>();
    case Line::Stop:
      return rom(relearner ? "gText_StopLearningMove" : "gText_StopLearningMove2", moveName_);
    case Line::NotLearned:
      return rom("gText_MoveNotLearned", moveName_);
    case Line::HmMove:
      return rom("gText_KivSum_HmMovesCantBeForgotten", moveName_);
    case Line::Poof:
      return relearner ? rom("gText_1_2_and_Poof", forgotten) : page(forgot(), 0);
    case Line::Forgot:
      return relearner ? page(instead(), 0) : page(forgot(), 1);
    case Line::And:
      return relearner ? page(instead(), 1) : page(forgot(), 2);
    case Line::LearnedInstead:
      return relearner ? page(instead(), 2) : rom("gText_KvvtLearnedMove3", moveName_);
  }
  return {};
}

// Without `pushMsg` it continues at once.
void LearnMove::say(std::vector<std::string> pages, std::function<void()> then) {
  // In these cases `then` runs before `say` returns, so a whole attempt can end inside `begin`.
  if (pages.empty() || !options_.pushMsg || options_.headless) return then();
  const std::string first = std::move(pages.front());
  pages.erase(pages.begin());
  // Shows one page and passes on the rest, each page waiting for the one before it.
  options_.pushMsg(first, [this, run = run_, pages = std::move(pages), then = std::move(then)]() mutable {
    if (run == run_) say(std::move(pages), std::move(then));
  });
}

void LearnMove::fanfare() const {
  // The result is ignored on purpose: a fanfare that fails must not stop the lesson.
  if (game_.audio) (void)guard([&] { game_.audio->playFanfare("MUS_LEVEL_UP"); });
}

// --- one move

void LearnMove::begin(const Ref<Creature>& dez, int move, Options options) {
  const Kivvet* kivvet = game_.kivvet;
  // A refused call reports false and leaves an attempt in progress untouched, since `run_` and the
  // other fields change only below.
  if (!dez || move <= 0 || !kivvet || Kivvet::knowsMove(*dez, move)) {
    if (options.onDone) options.onDone(false);
    return;
  }
  ++run_;
  active_ = true;
  dez_ = dez;
  move_ = move;
  // The options must be in place before `pages` and `say`, which read the wording and callbacks
  // from them.
  options_ = std::move(options);
  name_ = options_.displayName.empty() ? kivvet->displayDezName(*dez) : options_.displayName;
  moveName_ = kivvet->moveName(move).value_or("");
  // With a free slot no question is needed, so this path also works without a display.
  if (Kivvet::moveSlotCount(*dez) < Creature::MOVES) {
    if (!kivvet->teachMove(*dez, move)) return finish(false);
    fanfare();
    return say(pages(Line::Learned), [this] { finish(true); });
  }
  // Nobody can choose a move to forget here, so the creature keeps its four moves.
  if (options_.headless) return finish(false);
  tryToLearn();
}

void LearnMove::tryToLearn() {
  std::vector<std::string> words = pages(Line::Try);
  // `askDelete` shows that page together with the choice of yes or no.
  if (!words.empty()) words.pop_back();  // the last page is the question
  say(std::move(words), [this] { askDelete(); });
}

void LearnMove::askDelete() {
  if (!options_.askYesNo) return giveUp();
  const std::vector<std::string> words = pages(Line::Try);
  // Set before the call, because the answer may come at once and clear it again.
  waitingChoice_ = true;
  options_.askYesNo(words.empty() ? std::string() : words.back(), [this, run = run_](bool yes) {
    if (run != run_) return;
    waitingChoice_ = false;
    if (yes)
      say(pages(Line::WhichMove), [this] { askWhich(); });
    else
      askStop();
  });
}

void LearnMove::askStop() {
  if (!options_.askYesNo) return giveUp();
  const std::vector<std::string> words = pages(Line::Stop);
  waitingChoice_ = true;
  options_.askYesNo(words.empty() ? std::string() : words.front(), [this, run = run_](bool yes) {
    if (run != run_) return;
    waitingChoice_ = false;
    if (yes) {
      // The relearner ends here without the message that the move was not learned, which `giveUp`
      // would show.
      if (options_.words == Words::Relearner)
        finish(false);
      else
        giveUp();
      return;
    }
    // In the field only the question is repeated; the other wordings start again with the
    // introduction.
    if (options_.words == Words::Field)
      askDelete();
    else
      tryToLearn();
  });
}

void LearnMove::askWhich() {
  if (!options_.askForget) return giveUp();
  std::vector<std::string> labels;
  // Links each label to its slot, since empty slots get no label: with slots 1, 3 and 4 in use,
  // index 1 means slot 3.
  std::vector<int> slots;
  for (int slot = 1; slot <= Creature::MOVES; ++slot) {
    const int known = dez_->move(slot);
    if (!known) continue;
    const std::string label = game_.kivvet->moveName(known).value_or("");
    labels.push_back(game_.kivvet->isHmMove(known) ? game_.strings("%s (HM)", label) : label);
    slots.push_back(slot);
  }
  waitingChoice_ = true;
  options_.askForget(labels, [this, run = run_, slots](int index) {
    if (run != run_) return;
    waitingChoice_ = false;
    // An index outside the list means that the player chose nothing.
    if (index < 0 || index >= int(slots.size()))
      askStop();
    else
      forget(slots[size_t(index)]);
  });
}

void LearnMove::forget(int slot) {
  // A hidden machine's move is refused before anything changes, and the player is asked again.
  if (game_.kivvet->isHmMove(dez_->move(slot)))
    return say(pages(Line::HmMove), [this] {
      if (options_.words == Words::Field)
        askDelete();
      else
        askWhich();
    });
  // The move is replaced before the messages appear, so the change stands even if `reset` cuts
  // them off.
  const auto old = game_.kivvet->replaceMove(*dez_, slot, move_);
  if (!old) return askDelete();
  const std::string gone = game_.kivvet->moveName(*old).value_or("");
  const bool battle = options_.words == Words::Battle;
  // The fanfare sounds here outside battle, but in battle only after the messages about the
  // forgotten move.
  if (!battle) fanfare();
  std::vector<std::string> words;
  for (Line line : {Line::Poof, Line::Forgot, Line::And})
    for (std::string& page : pages(line, gone)) words.push_back(std::move(page));
  say(std::move(words), [this, battle, gone] {
    if (battle) fanfare();
    say(pages(Line::LearnedInstead, gone), [this] { finish(true); });
  });
}

void LearnMove::giveUp() {
  say(pages(Line::NotLearned), [this] { finish(false); });
}

void LearnMove::finish(bool learned) {
  active_ = waitingChoice_ = false;
  dez_ = nullptr;
  // Takes the callback out before calling it, because it may start the next attempt and overwrite
  // `options_`. For the same reason the state is cleared first.
  if (auto done = std::exchange(options_.onDone, {})) done(learned);
}

// --- several

std::vector<LearnMove::Lesson> LearnMove::movesForLevels(const Creature& dez, std::span<const int> levels) const {
  // Keeps the order of the levels given. A move that appears at several levels is offered once, at
  // the first of them.
  std::vector<Lesson> lessons;
  for (int level : levels)
    for (int move : game_.kivvet->movesLearnedAt(dez.species, level))
      if (!Kivvet::knowsMove(dez, move) && std::ranges::find(lessons, move, &Lesson::move) == lessons.end())
        lessons.push_back({level, move});
  return lessons;
}

bool LearnMove::beginQueue(const Ref<Creature>& dez, std::span<const int> levels, Options options) {
  std::vector<Lesson> lessons = dez && game_.kivvet ? movesForLevels(*dez, levels) : std::vector<Lesson>();
  // With nothing to learn the caller still gets its `onDone`, so it can continue in the same way.
  if (lessons.empty()) {
    if (options.onDone) options.onDone(true);
    return false;
  }
  queue_ = Queue{dez, std::move(lessons), 0, std::move(options)};
  // If no step has to wait, the whole queue is finished when this call returns.
  nextLesson();
  return true;
}

void LearnMove::nextLesson() {
  if (queue_->next >= queue_->lessons.size()) {
    // The queue is cleared before the callback runs, so that the callback can start a new one. It
    // reports true whether or not the moves were learned.
    const auto done = std::move(queue_->options.onDone);
    queue_.reset();
    if (done) done(true);
    return;
  }
  // Moves on before `begin`, which may call `onDone` at once and come back here; otherwise the
  // same lesson would repeat.
  const int move = queue_->lessons[queue_->next++].move;
  // A copy, because every lesson uses up its options while the queue still needs the caller's
  // `onDone` at the end.
  Options options = queue_->options;
  if (options.words == Words::Relearner) options.words = Words::Field;
  options.onDone = [this](bool) {
    // After `reset` there is no queue left, and nothing more is started.
    if (queue_) nextLesson();
  };
  begin(queue_->dez, move, std::move(options));
}

}  // namespace gen3
