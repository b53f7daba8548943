// `OptionRows`: the rows of an options screen. The module that owns an option adds its row once; launcher and games list the same rows,
// each in its own look.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/table.hpp"

namespace core {

struct Pacing;

struct OptionRow {
  std::string key;             // in the options record
  std::string section, title;  // as the text catalog knows them
  std::function<std::string(const Value& value)> label;
  std::function<Value(const Value& value, int direction)> cycle;
  std::function<void(const Value& options)> apply{};  // acts at once; empty: with the next game

  // A row of fixed values.
  struct Choice {
    Value value;
    std::string label;
  };
  static OptionRow of(std::string key, std::string section, std::string title, std::vector<Choice> choices);
  static OptionRow level(std::string key, std::string section, std::string title, int highest);  // 0 is off
};

class OptionRows {
 public:
  void add(OptionRow row);  // replaces an earlier row with that key
  const std::vector<OptionRow>& all() const { return rows_; }
  const OptionRow* find(std::string_view key) const;

  // The next value goes into `options`, and acts where it can. False: there is no such row, or it cannot step there.
  bool step(Table& options, std::string_view key, int direction = 1) const;

 private:
  std::vector<OptionRow> rows_;
};

void addCoreRows(OptionRows& rows, Pacing& pacing);  // frame rate, logic clock, date and time

}  // namespace core
