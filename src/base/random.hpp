// `Random`: the source of all random draws. It is always passed as an argument, and draws happen in the order that the rules give: link
// play, replays and checkpoints depend on it.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "base/result.hpp"

namespace base {

class Random {
 public:
  virtual ~Random() = default;
  virtual int draw(int low, int high) = 0;           // both limits included
  virtual std::string state() const = 0;             // never empty
  virtual bool restore(std::string_view state) = 0;  // false, and nothing changed: not a state of this source
};

class SeededRandom final : public Random {
 public:
  explicit SeededRandom(uint64_t seed);
  int draw(int low, int high) override;
  std::string state() const override;
  bool restore(std::string_view state) override;

 private:
  uint64_t next();
  uint64_t s_[4];
};

// For tests: returns the listed draws in order. Throws when one is missing or out of its range.
class ScriptedRandom final : public Random {
 public:
  ScriptedRandom(std::initializer_list<int> draws = {}) : draws_(draws) {}
  void add(std::initializer_list<int> draws) { draws_.insert(draws_.end(), draws); }
  size_t left() const { return draws_.size(); }
  int draw(int low, int high) override;
  std::string state() const override;
  bool restore(std::string_view state) override;

 private:
  std::deque<int> draws_;
};

uint64_t seedFromClock();  // for a new game; differs between two calls

}  // namespace base
