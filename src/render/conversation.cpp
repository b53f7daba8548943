/*
 * Lets a script on a fiber wait for the game. `await` pauses the fiber until a callback resumes
 * it; `until` pauses it until `step` finds a condition met. Boxes, questions and screens are built
 * on `await`, so calls that wait must be made from within the script's fiber. `step` also ends the
 * wait for a screen that vanished from the stack.
 */
#include "render/conversation.hpp"

#include "base/fiber.hpp"
#include "base/logger.hpp"
#include "core/screens.hpp"
#include "sound/sound.hpp"

namespace render {

// Shared by `await` and its callback, as the callback may come before the fiber pauses, or after
// the conversation is gone.
struct Conversation::Waiting {
  std::weak_ptr<Conversation> scene;
  bool over = false, paused = false;
};

void Conversation::await(FunctionRef<void(Done done)> start) {
  // The conversation must be owned by a `shared_ptr`; otherwise this weak pointer is empty and a
  // paused script is never resumed.
  auto waiting = std::make_shared<Waiting>(Waiting{weak_from_this()});
  start([waiting] {
    if (std::exchange(waiting->over, true)) return Logger::warn("a script was called back twice");
    // Called back while `start` still runs: the fiber is not paused yet, so resuming would be
    // wrong. `await` sees `over` and returns without pausing.
    if (!waiting->paused) return;
    if (auto scene = waiting->scene.lock()) scene->resume();
  });
  if (waiting->over) return;
  waiting->paused = true;
  Fiber::pause();
}

void Conversation::until(FunctionRef<bool()> met) {
  if (met()) return;
  // The pointer leads into this call's own frame, which stays valid as long as the fiber is paused
  // here; it is cleared before the frame ends.
  met_ = &met;
  Fiber::pause();
  met_ = nullptr;
}

void Conversation::step() {
  // Answering can resume the script, which may then wait for something new, so this step does
  // nothing further.
  if (asked_.lost(*game.stack)) return asked_.answer({});
  if (met_ && (*met_)()) resume();
}

void Conversation::pause(int steps) {
  // One more, because `until` asks once before it waits. For 2 steps `left` starts at 3: the first
  // question makes it 2, the next two steps 1 and 0. With 0 steps there is no wait.
  int left = steps + 1;
  until([&] { return --left <= 0; });
}

// --- boxes

static std::string filled(std::string_view text, const Value& fill, const std::string& buffer) {
  std::string made;
  for (size_t open; (open = text.find('{')) != text.npos;) {
    made.append(text.substr(0, open));
    text.remove_prefix(open);
    std::string_view token = text.substr(0, text.find('}') + 1), name = token;
    bool number = token.starts_with("{NUM:"), buffered = token.starts_with("{RAM:");
    // Without a closing brace `find` gives npos, and adding 1 makes it 0, hence the empty token.
    // The rest is then appended unchanged, brace included.
    if (token.empty()) break;  // no closing brace
    text.remove_prefix(token.size());
    if (buffered && fill.isNone()) {
      made.append(buffer);
    } else if (!(number || buffered) || fill.isNone()) {
      // Tokens of other kinds stay in the text as they stand, and so does a number when there is
      // no `fill`.
      made.append(token);
    } else {
      // The name ends at the first space, comma or brace: "{NUM:coins 3}" gives "coins". A table
      // is asked for that name, then for "NUM" or "RAM"; if both are missing, a number becomes "0"
      // and a text nothing.
      name = token.substr(5, token.find_first_of(" ,}", 5) - 5);
      Value value = fill.isTable() ? fill[name] : fill;
      if (value.isNone() && fill.isTable()) value = fill[number ? "NUM" : "RAM"];
      made.append(value.isNone() ? number ? "0" : "" : toText(value));
    }
  }
  made.append(text);
  std::replace(made.begin(), made.end(), '\t', '\n');  // a continue code of the cartridge
  return made;
}

std::string Conversation::words(std::string_view text, const Value& fill) const { return filled(line(text), fill, game.stringBuffer); }

void Conversation::closeOpenBoxes() {
  for (const auto& box : openBoxes_) core::leave(*game.stack, box.get());
}

void Conversation::box(const std::string& text, const Value& options, std::function<void(bool)> choice, Done done) {
  // Taken and reset at once, so these settings cannot reach a later box.
  NextBox armed = std::exchange(nextBox, {});
  Value record = armed.options;
  if (options.isTable()) {
    // Copied first, because the armed table may belong to someone else; the options of this call
    // then win over the armed ones.
    record = record.isTable() ? deepCopy(record) : Value(table());
    for (const auto& [key, value] : *options.table()) record.table()->set(key, value);
  }
  auto made = TextBoxOptions::from(game, record);
  if (!armed.sound.empty() || !armed.cry.empty()) {
    if (!made.automatic) made.automatic = TextBoxOptions::Auto{.wait = armed.button};
    // `armed` is captured by value, since the sound starts long after this function has returned.
    made.automatic->sound = [&game = game, armed]() -> SoundHandle {
      if (armed.cry.empty()) return Theme::of(game).play(armed.sound);
      SoundHandle cry = game.sound ? game.sound->playCry(game.data, armed.cry) : nullptr;
      if (cry.isPlaying || armed.button) return cry;
      return {[&game, until = game.logicStep + 90] {
        return game.logicStep < until;
      }};  // without sound the box still waits long enough to be read
    };
  }
  if (armed.opening) made.preSound = armed.opening;
  if (!armed.pageSound.empty()) made = TextBox::soundOpts(game, armed.pageSound, std::move(made));
  if (choice) made.choice = std::move(choice);
  game.stack->push(make<TextBox>(game, text, std::move(done), std::move(made)));
}

void Conversation::say(std::string_view text, const Value& fill, const Value& options) {
  await([&](Done done) { box(words(text, fill), options, nullptr, std::move(done)); });
}

bool Conversation::ask(std::string_view text, const Value& fill, const Value& options) {
  // The answer arrives through `choice`, and the box gets no closing callback, so the script is
  // called back once.
  return awaitAnswer<bool>([&](std::function<void(bool)> done) { box(words(text, fill), options, std::move(done), nullptr); });
}

Ref<core::ScreenState> Conversation::sayAndKeep(std::string_view text, const Value& fill) {
  Ref<core::ScreenState> box;
  await([&](Done done) {
    // Takes only the options of `nextBox`; its sounds are dropped with the reset.
    auto options = TextBoxOptions::from(game, std::exchange(nextBox, {}).options);
    options.stay = true;
    // The script goes on once the text is shown, not when the box closes, as this box stays open.
    options.onShown = std::move(done);
    box = make<TextBox>(game, words(text, fill), nullptr, std::move(options));
    game.stack->push(box);
  });
  // Remembered so that `closeOpenBoxes` can remove it if the script fails before doing so.
  openBoxes_.push_back(box);
  return box;
}

Value Conversation::screen(std::string_view id, std::initializer_list<Value> arguments) {
  // `asked_` keeps track of the screen, which is how `step` notices that it was lost and answers
  // in its place.
  return awaitAnswer<Value>([&](const auto& done) { asked_.open(game, id, arguments, done); });
}

Value Conversation::screen(core::AskedScreen::Opening push) {
  return awaitAnswer<Value>([&](const auto& done) { asked_.open(push, done); });
}

}  // namespace render
