// `Console`: the developer console. It shows the end of the log and runs lines of Lua; the game pauses while it is open.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace host {
class Events;
class Graphics;
struct Event;
}  // namespace host

namespace shell {

class Console {
 public:
  Console(host::Events& events, std::function<void(const std::string& line)> run) : events_(events), run_(std::move(run)) {}

  void open(bool open = true);
  bool isOpen() const { return open_; }
  bool handle(const host::Event& event);  // true: the console took it
  void draw(host::Graphics& graphics, float width, float height) const;

  const std::string& line() const { return line_; }

 private:
  void key(std::string_view name);
  void recall(size_t at);

  host::Events& events_;
  const std::function<void(const std::string& line)> run_;
  bool open_ = false;
  std::string line_;
  size_t cursor_ = 0;  // a byte offset
  std::vector<std::string> earlier_;
  size_t at_ = 0;  // the index of the one that shows; the end: a new line
};

}  // namespace shell
