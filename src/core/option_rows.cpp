/*
 * Builds option rows out of small functions that label a value and find the next one, and steps
 * options through them. `OptionRow::of` covers fixed choices, `OptionRow::level` a range from 0;
 * `OptionRows::step` does the writing, so the rows' `cycle` functions only compute.
 */
#include "core/option_rows.hpp"

#include <algorithm>

#include "core/frame_pacing.hpp"
#include "core/option_values.hpp"

namespace core {

OptionRow OptionRow::of(std::string key, std::string section, std::string title, std::vector<Choice> choices) {
  // Both functions of the row outlive this call and hold the one list together. It needs at least
  // one choice, since an unknown value falls back to index 0.
  auto shared = std::make_shared<const std::vector<Choice>>(std::move(choices));
  // An unknown value shows and steps like the first one.
  auto place = [shared](const Value& value) {
    for (size_t i = 0; i < shared->size(); ++i)
      if ((*shared)[i].value == value) return i;
    return size_t(0);
  };
  auto label = [=](const Value& value) { return (*shared)[place(value)].label; };
  auto cycle = [=](const Value& value, int direction) {
    // The remainder of a negative number is negative in C++: one step back from 0 among 4 gives
    // -1, and adding the count turns it into 3, the last choice.
    int count = int(shared->size()), at = (int(place(value)) + direction) % count;
    return (*shared)[size_t((at + count) % count)].value;
  };
  return {std::move(key), std::move(section), std::move(title), label, cycle};
}

OptionRow OptionRow::level(std::string key, std::string section, std::string title, int highest) {
  // Anything that is not a number reads as 0, and numbers out of range are pulled to the nearest
  // end.
  auto level = [highest](const Value& value) { return int(std::clamp(readNumber(value).value_or(0), 0.0, double(highest))); };
  auto label = [=](const Value& value) { return level(value) ? std::to_string(level(value)) : "OFF"; };
  // Adding `highest + 1` keeps a step back from going below zero: with a highest of 4, going back
  // from 0 gives (0 - 1 + 5) % 5 = 4.
  auto cycle = [=](const Value& value, int direction) { return Value((level(value) + direction + highest + 1) % (highest + 1)); };
  return {std::move(key), std::move(section), std::move(title), label, cycle};
}

// A replaced row keeps its position in the list.
void OptionRows::add(OptionRow row) {
  auto at = std::find_if(rows_.begin(), rows_.end(), [&](const OptionRow& other) { return other.key == row.key; });
  if (at == rows_.end())
    rows_.push_back(std::move(row));
  else
    *at = std::move(row);
}

// The pointer leads into `rows_`, so it must not be kept across an `add`, which may move the rows.
const OptionRow* OptionRows::find(std::string_view key) const {
  auto at = std::find_if(rows_.begin(), rows_.end(), [&](const OptionRow& row) { return row.key == key; });
  return at == rows_.end() ? nullptr : &*at;
}

bool OptionRows::step(Table& options, std::string_view key, int direction) const {
  const OptionRow* row = find(key);
  if (!row) return false;
  Value next = row->cycle(options.get(key), direction);
  // A row with a single choice comes back to the same value: nothing is written and `apply` is not
  // called.
  if (deepEqual(next, options.get(key))) return false;
  // Stored before `apply` runs, as that receives the whole record and must find the new value
  // there.
  options.set(key, next);
  if (row->apply) row->apply(Ref<Table>(&options));
  return true;
}

// The frame rate row keeps a reference to `pacing`, which must therefore outlive `rows`. None of
// these rows has an `apply`, so a step only stores the value.
void addCoreRows(OptionRows& rows, Pacing& pacing) {
  rows.add({"fpsCap", "Picture", "Frames a second", [&pacing](const Value& v) { return pacing.frameCap.label(v); },
            [&pacing](const Value& v, int by) { return Value(pacing.frameCap.cycle(v, by)); }});
  // The key is the one that `LogicClock::applyOptions` reads.
  rows.add({"logicClock", "Picture", "Game clock", [](const Value& v) { return std::string(LogicClock::label(v)); },
            [](const Value& v, int by) { return Value(LogicClock::cycle(v, by)); }});
  rows.add(OptionRow::of("dateFormat", "Date and time", "Date",
                         {{"device", "AS THE DEVICE"}, {"dmy", "31-12-2024"}, {"mdy", "12-31-2024"}, {"ymd", "2024-12-31"}}));
  rows.add(OptionRow::of("timeFormat", "Date and time", "Time", {{"device", "AS THE DEVICE"}, {"24h", "18:30"}, {"12h", "6:30 PM"}}));
}

}  // namespace core
