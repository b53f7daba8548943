/*
 * Runs a text box as a state machine that update() advances one step at a time. A page is typed
 * glyph by glyph, with pauses, and then waits for its sounds. After that a button turns to the
 * next page, or the last page closes, stays, asks its question or ends by itself. Callbacks run in
 * the middle of a step and may close the box, so closed_ and busy_ guard what follows them.
 */
#include "render/text_box.hpp"

#include "core/screens.hpp"
#include "render/choice_box.hpp"

namespace render {
namespace {

constexpr int PAUSE_STEPS = 30;
constexpr double LONGEST_SOUND = 600;

}  // namespace

FIELDS(TextBox, screenId, name, isOpaque, isTextBox, choice, waiting, done)

TextBox::TextBox(core::Game& game, std::string_view text, std::function<void()> onClose, TextBoxOptions options)
    : game_(game), theme_(&Theme::of(game)), place_(theme_->textBox()), onClose_(std::move(onClose)), options_(std::move(options)) {
  name = "TextBox";
  choice = bool(options_.choice);
  const int columns = theme_->textColumns() ? theme_->textColumns() : place_.tw - 2;
  // Lines are two cells apart and the frame takes two cells, so a height of 6 gives two rows.
  pages_ = paginate(theme_->font, substitute(game, text), columns, std::max(place_.th / 2 - 1, 1));
  beginPage();
}

// Limits the steps to wait for a sound: a handle may play for ever.
TextBox::Awaited TextBox::await(const std::function<SoundHandle()>& start) const {
  if (!start) return {};
  SoundHandle sound = start();
  double seconds = sound.getDuration ? sound.getDuration() : 0;
  // A sound of 4 seconds may take 600 steps, one of 20 seconds 1200; the limit never exceeds an
  // hour's worth.
  return {std::move(sound), std::max(LONGEST_SOUND, std::min(seconds, 3600.) * 60)};
}

bool TextBox::sounds(Awaited& awaited) const {
  if (!awaited.sound.isPlaying) return false;
  // Sound keeps real time while the game runs fast.
  awaited.steps -= 1 / game_.logicSpeed();
  // At a logic speed of 4, each step costs a quarter, so the limit spans four times as many steps.
  // Once the wait is over the handle is dropped, and later calls answer false at once.
  if (awaited.steps > 0 && awaited.sound.isPlaying()) return true;
  awaited = {};
  return false;
}

bool TextBox::pressed() const { return game_.input->wasPressed("a") || game_.input->wasPressed("b"); }

void TextBox::enter(Args) {
  beginTyping();
  opening_ = await(options_.preSound);
}

// Drops the callbacks, which may hold a reference to this box.
void TextBox::exit() {
  closed_ = true;
  // During a step, the callback now running may live in options_, so clearing waits until update()
  // calls exit() again.
  if (busy_) return;
  onClose_ = nullptr;
  options_ = {};
}

void TextBox::beginPage() {
  const TextPage& page = pages_[page_];
  codes_.resize(page.lines.size());
  for (size_t i = 0; i < codes_.size(); ++i) {
    codes_[i].clear();
    std::string_view line = page.lines[i];
    for (size_t mark; (mark = line.find('\1')) != line.npos; line.remove_prefix(mark + 1)) {
      std::ranges::copy(theme_->font.encode(line.substr(0, mark)), std::back_inserter(codes_[i]));
      codes_[i].push_back(PAUSE);
    }
    std::ranges::copy(theme_->font.encode(line), std::back_inserter(codes_[i]));
  }
  // On a scrolled page the upper lines have been read already, so typing starts at the last one.
  line_ = page.follows ? codes_.size() - 1 : 0;
  shown_ = 0;
}

void TextBox::beginTyping() {
  phase_ = Phase::Typing;
  timer_ = 0;
  // Jumping to the end of the last line also passes over the pauses and their sounds.
  if (options_.instant) {
    line_ = codes_.size() - 1;
    shown_ = codes_[line_].size();
  }
  skipNonGlyphs();
}

// Goes past whatever is no glyph: the ends of lines and pauses.
void TextBox::skipNonGlyphs() {
  while (!typed()) {
    if (shown_ == codes_[line_].size()) {
      ++line_;
      shown_ = 0;
    } else if (codes_[line_][shown_] != PAUSE) {
      return;
    } else {
      // The mark is passed before the wait, or typing would meet it again on resuming. pauses_
      // runs on across pages, so the pause sounds are used up in order through the whole text.
      ++shown_;
      if (pauses_ < options_.pauseSounds.size()) theme_->play(options_.pauseSounds[pauses_]);
      ++pauses_;
      phase_ = Phase::Paused;
      left_ = PAUSE_STEPS;
      return;
    }
  }
}

void TextBox::type() {
  double speed = game_.options->get("textSpeed").number();
  // A held button types a glyph each step; otherwise textSpeed counts only if it is 1 or 5, and
  // other values mean 3 steps.
  int delay = game_.input->isDown("a") || game_.input->isDown("b") ? 1 : speed == 1 || speed == 5 ? int(speed) : 3;
  if (++timer_ < delay) return;
  timer_ = 0;
  ++shown_;
  skipNonGlyphs();
}

void TextBox::update(double) {
  busy_ = true;
  step();
  busy_ = false;
  if (closed_) exit();
}

void TextBox::step() {
  blink_ = (blink_ + 1) % 60;
  if (options_.automatic && !options_.automatic->sound && options_.automatic->tick) options_.automatic->tick();
  if (closed_) return;
  switch (phase_) {
    case Phase::Typing:
      if (!typed()) type();
      break;
    case Phase::Paused:
      if (--left_ > 0) return;
      phase_ = Phase::Typing;
      skipNonGlyphs();
      break;
    case Phase::Turning:
      if (--left_ > 0) return;
      beginTyping();
      break;
    case Phase::Typed:
      return pageRead();
    case Phase::Waiting:
      if (left_ > 0) {
        --left_;
      } else if (pressed()) {
        theme_->press();
        waiting = false;
        if (lastPage())
          close();
        else
          turnPage();
      }
      return;
    case Phase::Ending:
      return end();
    case Phase::Staying:
      if (choice) ask();  // other code took the question off the stack
      return;
  }
  // Typing may have reached the end in this very step, also after a pause or a turn, and the page
  // is then handled without losing a step.
  if (phase_ == Phase::Typing && typed()) pageTyped();
}

void TextBox::pageTyped() {
  phase_ = Phase::Typed;
  // A page whose successor merely scrolls does not start the sound; the first page before a fresh
  // one, or the last, does. The exchange makes it play once.
  if (lastPage() || !pages_[page_ + 1].follows) pageSound_ = await(std::exchange(options_.pageSound, nullptr));
  if (lastPage()) {
    done = true;
    if (options_.automatic) lastSound_ = await(options_.automatic->sound);
  }
  pageRead();
}

void TextBox::pageRead() {
  if (sounds(pageSound_)) return;
  if (!lastPage()) return awaitButton();
  // The opening sound holds up only the last page; earlier pages can be turned while it plays.
  if (sounds(opening_)) return;
  if (options_.stay) {
    phase_ = Phase::Staying;
    waiting = options_.prompt;
    if (options_.onShown) options_.onShown();
  } else if (choice) {
    ask();
  } else if (options_.automatic) {
    phase_ = Phase::Ending;
    left_ = 0;
  } else {
    awaitButton();
  }
}

void TextBox::awaitButton() {
  phase_ = Phase::Waiting;
  waiting = true;
  left_ = DEAF_ARROW;
}

// The step of the press is the first of those that turning takes.
void TextBox::turnPage() {
  const TextPage& next = pages_[++page_];
  phase_ = Phase::Turning;
  left_ = (next.follows ? SCROLL : PAGE_CLEAR) - 1;
  bool scrolls = next.follows && next.lines.size() == codes_.size();
  // Only a full box loses its top line. It is saved here because beginPage() overwrites codes_.
  leaving_ = scrolls ? std::move(codes_[0]) : std::vector<uint16_t>();
  beginPage();
}

void TextBox::end() {
  const TextBoxOptions::Auto& automatic = *options_.automatic;
  if (sounds(lastSound_)) {
    if (automatic.tick) automatic.tick();
    // The tick may have closed the box or stopped the sound; if it stopped the sound, the delay
    // starts in this same step.
    if (closed_ || lastSound_.sound.isPlaying()) return;
    lastSound_ = {};
  }
  // left_ counts upwards here: with a delay of 30 and an overlap of 10, onOverlap runs at 30 and
  // the box closes at 40.
  if (++left_ < automatic.delay) return;
  if (automatic.wait) return awaitButton();
  if (!std::exchange(overlapped_, true) && automatic.onOverlap) automatic.onOverlap();
  if (left_ >= automatic.delay + automatic.overlap) close();
}

void TextBox::ask() {
  phase_ = Phase::Staying;
  // The reference keeps this box alive for as long as the question can still answer it.
  auto choice = make<ChoiceBox>(game_, [box = Ref<TextBox>(this)](bool yes) { box->close(yes); });
  if (options_.careful) choice->index = 2;
  game_.stack->push(choice);
}

void TextBox::close(std::optional<bool> yes) {
  if (closed_) return;
  closed_ = true;
  // Both are taken out before the box leaves the stack, since exit() clears them. Run last, they
  // find the box already gone and may push another.
  auto answer = std::exchange(options_.choice, nullptr);
  auto then = std::exchange(onClose_, nullptr);
  core::leave(*game_.stack, this);
  if (yes) answer(*yes);
  if (then) then();
}

}  // namespace render
