// `Chat`: the chat room of generation 3, without its page. Up to five players write to each other with an on-screen keyboard; ten phrases
// are saved.
#pragma once

#include "gen3/session/game.hpp"
#include "link/chat_text.hpp"
#include "link/link.hpp"

namespace links {

class Chat {
 public:
  static constexpr int ROWS = 10, COLUMNS = 5, LOG = 9;
  enum Page { UPPER, LOWER, EMOJI, REGISTER, SWAP_EXIT };
  enum class Routine : uint8_t { Input, Switch, Quit, QuitLeader, Register, InputText, Ending, AskSave, AskOverwrite, Saving, Saved, Fade };
  using Done = std::function<void(std::string_view how)>;  // "left" "disbanded" "leader_last" "dropped"

  explicit Chat(gen3::Game& game) : game_(game) {}

  bool start(std::shared_ptr<Link> link, Done done);  // false: there is no open connection
  bool update();                                      // once per step; false: the chat is over
  void handleInput(const core::Input& input);
  void stop(std::string_view how);
  bool isActive() const { return link_ != nullptr; }

  struct Line {
    std::string name;  // empty: a notice, not something that a player wrote
    std::string text;
  };
  std::deque<Line> lines;  // oldest first
  chat::Tokens buffer;
  int page = UPPER, column = 0, row = 0;
  std::array<std::string, ROWS> registered;
  std::string message;                      // a message box over the room; empty: none
  std::optional<bool> yesNo;                // the marked answer; none: nothing is asked
  std::optional<int> swap;                  // the marked page in the list of keyboard pages; none: it is closed
  int slide = 0, scroll = 0;                // px; `slide`: the keyboard leaves and returns when its page changes
  const chat::Tokens& keys(int row) const;  // of the current keyboard page

 private:
  void send();
  void receive();
  void push(Line line);
  void leave(int seat);
  void end(std::string_view how, std::string_view text, int frames);
  void go(Routine routine);
  void answer(bool yes);
  bool move(const core::Input& input);
  bool fires(const core::Input& input, std::string_view button) const;
  std::string words(std::string_view key, std::string_view name = {}) const;
  std::string nameOf(int seat) const;

  gen3::Game& game_;
  std::shared_ptr<Link> link_;
  Done done_;
  Routine routine_ = Routine::Input;
  int timer_ = 0, target_ = 0, heldFor_ = 0;
  std::string held_, how_;
  std::map<int, std::string> people_;  // names by seat
  bool changed_ = false;
  mutable std::map<std::string, chat::Tokens> keys_;
};

}  // namespace links
