/*
 * Gives rows the same form whether they come from an array or a table, and turns their arguments
 * into values when asked.
 */
#include "gen1/scripts/script.hpp"

namespace gen1 {

Value RowArgument::value(Game* game) const {
  switch (kind_) {
    case Value::Flag:
      return number_ != 0;
    case Value::Number:
      return number_;
    case Value::Text:
      return std::string_view(text_, length_);
    case Value::Function:
      return game ? make_(*game) : Value();
    default:
      return {};
  }
}

std::string_view Script::command(int row) const {
  if (open_) {
    Value entry = open_->get(row);
    return entry[1].text();  // the table keeps it alive
  }
  return rows_[size_t(row) - 1].command;
}

std::array<Value, 6> Script::arguments(int row, Game& game) const {
  std::array<Value, 6> made;
  // A table row has its command at 1, so argument 0 is at 2 and argument 5 at 7.
  Value entry = open_ ? open_->get(row) : Value();
  for (int i = 0; i < 6; ++i) made[size_t(i)] = open_ ? entry[i + 2] : rows_[size_t(row) - 1].arguments[size_t(i)].value(&game);
  return made;
}

// Without a game, an argument made by a function gives none.
Value Script::place(int row) const { return open_ ? open_->get(row)[2] : rows_[size_t(row) - 1].arguments[0].value(nullptr); }

Ref<Table> Script::toTable(Game& game) const {
  // An open script hands out its own table, not a copy; other rows are written into a new one,
  // with computed arguments made now.
  if (open_) return open_;
  auto made = list();
  for (int row = 1; row <= length(); ++row) {
    auto entry = list({command(row)});
    int place = 2;
    for (Value& argument : arguments(row, game)) entry->set(place++, std::move(argument));
    made->append(entry);
  }
  return made;
}

}  // namespace gen1
