/*
 * Steps option rows of several kinds through a table of cases and checks the new value, its label
 * and the callback. The rows come from addCoreRows() and from the test itself. Every case gets
 * fresh options with one value, so no step depends on an earlier one.
 */
#include "core/option_rows.hpp"

#include <gtest/gtest.h>

#include "core/frame_pacing.hpp"
#include "host/clock.hpp"

namespace core {

TEST(OptionRows, StepLabelAndActAtOnce) {
  host::ScriptedClock clock;
  Pacing pacing(clock);
  OptionRows rows;
  addCoreRows(rows, pacing);
  std::string applied;
  OptionRow mode = OptionRow::of("mode", "Sound", "Mode", {{"both", "BOTH"}, {"none", "NONE"}});
  mode.apply = [&](const Value& options) { applied = options["mode"].text(); };
  rows.add(OptionRow::level("volume", "Sound", "Volume", 7));
  rows.add(mode);
  rows.add(mode);  // in its own place
  // Four core rows, volume and mode: adding mode again replaced the first.
  ASSERT_EQ(rows.all().size(), 6u);

  struct Row {
    const char* key;
    Value before;
    int direction;
    Value after;
    const char* label;
  };
  // A level goes round from 7 to 0 and back. Odd values are brought into range before the step:
  // 1e300 counts as 7 and gives 6, and a missing mode counts as its first choice, so it steps to
  // none.
  const Row table[] = {
      {"fpsCap", 60, 1, 75, "75"},
      {"fpsCap", "odd", -1, 50, "50"},
      {"logicClock", {}, 1, "gb", "59.73HZ"},
      {"volume", 7, 1, 0, "OFF"},
      {"volume", 0, -1, 7, "7"},
      {"volume", "3", 1, 4, "4"},
      {"volume", 1e300, -1, 6, "6"},
      {"mode", {}, 1, "none", "NONE"},
      {"mode", "none", 1, "both", "BOTH"},
      {"dateFormat", "device", -1, "ymd", "2024-12-31"},
  };
  for (const Row& row : table) {
    auto options = base::table({{row.key, row.before}});
    EXPECT_TRUE(rows.step(*options, row.key, row.direction)) << row.key;
    EXPECT_EQ(options->get(row.key), row.after) << row.key;
    EXPECT_EQ(rows.find(row.key)->label(row.after), row.label);
  }
  // The last step of mode led from none to both, and apply saw the options after the change.
  EXPECT_EQ(applied, "both");
  EXPECT_FALSE(rows.step(*base::table(), "unknown"));
}

}  // namespace core
