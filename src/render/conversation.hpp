// `Conversation`: a script that waits at boxes, menus and screens, written from top to bottom: each call returns when its box, menu or
// screen is over.
#pragma once

#include "core/screens.hpp"
#include "render/text_box.hpp"

namespace render {

class Conversation : public std::enable_shared_from_this<Conversation> {
 public:
  using Done = std::function<void()>;
  explicit Conversation(core::Game& game) : game(game) {}
  virtual ~Conversation() = default;
  core::Game& game;

  // Starts something and waits until it calls back.
  void await(FunctionRef<void(Done done)> start);
  // The same for what calls back with an answer.
  template <class T>
  T awaitAnswer(FunctionRef<void(std::function<void(T)> done)> start) {
    auto answer = std::make_shared<T>();
    await([&](Done done) {
      start([answer, done = std::move(done)](T given) {
        *answer = std::move(given);
        done();
      });
    });
    return *answer;
  }
  void until(FunctionRef<bool()> met);  // asked at once, then in every step of the clock
  void pause(int steps);
  void step();  // call it while nothing lies over the map

  // `fill`: what stands for "{RAM:name}" and "{NUM:name}": one value for all, or a table by name, with "RAM" and "NUM" for the rest.
  // Without it "{RAM:…}" is the game's string buffer.
  void say(std::string_view text, const Value& fill = {}, const Value& options = {});
  bool ask(std::string_view text, const Value& fill = {}, const Value& options = {});
  std::string words(std::string_view text, const Value& fill = {}) const;
  Ref<core::ScreenState> sayAndKeep(std::string_view text,
                                    const Value& fill = {});  // shows a text that stays; take it away with `core::leave`
  struct NextBox {                                            // settings for the next box alone
    Value options;
    std::string sound, cry;                // one of them is played once the whole text is typed
    bool button = true;                    // whether a button is awaited after that
    std::string pageSound;                 // played once the first page is typed
    std::function<SoundHandle()> opening;  // starts a sound together with the box
    void arm(std::string_view jingle, std::string_view species = {}, bool thenButton = true) {
      sound = jingle;
      cry = species;
      button = thenButton;
    }
  } nextBox;

  // Opens a screen by its id and waits for its answer. One that does not exist, or that a mod removed from the stack, answers none.
  Value screen(std::string_view id, std::initializer_list<Value> arguments = {});
  Value screen(core::AskedScreen::Opening push);

 protected:
  virtual void resume() = 0;                                  // the derived class has the fiber, as its last member
  virtual std::string line(std::string_view text) const = 0;  // the dataset's line of this name, else `text` itself
  void closeOpenBoxes();                                      // after a failure: takes the boxes that are still open off the stack

 private:
  struct Waiting;
  void box(const std::string& text, const Value& options, std::function<void(bool)> choice, Done done);

  std::vector<Ref<core::ScreenState>> openBoxes_;
  core::AskedScreen asked_;
  FunctionRef<bool()>* met_ = nullptr;
};

}  // namespace render
