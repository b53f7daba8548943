// `Script`: what a map runs for a talk or an event. Mostly rows, one command each: {"give_item", items::POTION, 1}. The game's own are
// constant arrays or built when they are needed; those of mods and checkpoints are tables. What rows cannot express is a scene: a function
// that may wait.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/table.hpp"

namespace gen1 {

struct Game;
class Scene;

class RowArgument {
 public:
  using Make = Value (*)(Game& game);  // for values that exist only when the row runs

  constexpr RowArgument() : number_(0) {}
  constexpr RowArgument(std::same_as<bool> auto flag) : kind_(Value::Flag), number_(flag) {}
  constexpr RowArgument(int number) : kind_(Value::Number), number_(number) {}
  constexpr RowArgument(std::string_view text)
      : kind_(Value::Text), length_(uint32_t(text.size())), text_(text.data()) {}  // not copied: it must be a constant
  constexpr RowArgument(const char* text) : RowArgument(std::string_view(text)) {}
  constexpr RowArgument(std::convertible_to<Make> auto make) : kind_(Value::Function), make_(make) {}

  Value value(Game* game) const;  // `game` null: only plain data

 private:
  Value::Kind kind_ = Value::None;
  uint32_t length_ = 0;
  union {
    double number_;
    const char* text_;
    Make make_;
  };
};

struct ScriptRow {
  using A = RowArgument;
  constexpr ScriptRow(std::string_view name, A a = {}, A b = {}, A c = {}, A d = {}, A e = {}, A f = {})
      : command(name), arguments{a, b, c, d, e, f} {}

  std::string_view command;
  std::array<RowArgument, 6> arguments;
};

class Script {
 public:
  Script() = default;
  Script(std::span<const ScriptRow> constants) : rows_(constants) {}
  template <size_t N>
  Script(const ScriptRow (&constants)[N]) : rows_(constants) {}
  Script(std::vector<ScriptRow> rows) : built_(std::make_shared<std::vector<ScriptRow>>(std::move(rows))), rows_(*built_) {}
  explicit Script(Ref<Table> rows) : open_(std::move(rows)) {}
  template <class F>
  requires std::invocable<F, Scene&> Script(F scene) : scene_(std::move(scene)) {}

  explicit operator bool() const { return scene_ || length() > 0; }
  const std::function<void(Scene&)>& scene() const { return scene_; }  // empty: the script has rows

  int length() const { return open_ ? int(open_->length()) : int(rows_.size()); }
  // Rows count from 1. A mod's row may be anything: its command is empty then.
  std::string_view command(int row) const;
  std::array<Value, 6> arguments(int row, Game& game) const;
  Value place(int row) const;            // a label's name, or a jump's target
  Ref<Table> toTable(Game& game) const;  // as mods write them

 private:
  std::function<void(Scene&)> scene_;
  std::shared_ptr<const std::vector<ScriptRow>> built_;
  std::span<const ScriptRow> rows_;
  Ref<Table> open_;
};

}  // namespace gen1
