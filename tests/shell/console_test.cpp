/*
 * Scripted key and text events check that the console takes input while it is open, leaves it to
 * the game while closed, and passes finished lines to its callback.
 */
#include "shell/console.hpp"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/events_scripted.hpp"

namespace shell {

TEST(Console, TakesWhatIsTypedWhileItIsOpen) {
  host::ScriptedEvents events;
  std::vector<std::string> ran;
  Console console(events, [&](const std::string& line) { ran.push_back(line); });
  auto keys = [&](std::initializer_list<const char*> names) {
    for (const char* name : names) EXPECT_TRUE(console.handle(host::Event::key(name)));
  };
  EXPECT_FALSE(console.handle(host::Event::key("a"))) << "the game's";

  console.open();
  console.handle(host::Event::text("`"));  // of the key that opened it
  console.handle(host::Event::text("1é+"));
  // The fourth left stops at the start, two rights pass "1é", and backspace removes the é whole,
  // both its bytes.
  keys({"left", "left", "left", "left", "right", "right", "backspace", "return"});
  keys({"return"});  // an empty line is none
  console.handle(host::Event::text("2"));
  // Up stops at the oldest line and the second down returns to the empty one, so the last two ups
  // reach "1+".
  keys({"return", "up", "up", "up", "down", "down", "up", "up", "return"});
  EXPECT_THAT(ran, testing::ElementsAre("1+", "2", "1+"));
  keys({"`"});
  EXPECT_FALSE(console.isOpen());
  EXPECT_FALSE(console.handle(host::Event::text("a")));
}

}  // namespace shell
