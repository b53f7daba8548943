// Two players write to each other, and a malicious peer can send nothing but a limited number of letters.
#include "link/chat.hpp"

#include <gtest/gtest.h>

#include "gen3/session/bench.hpp"

namespace links {
namespace {

TEST(Chat, OnlyLettersAndPicturesTravel) {
  // A token is one letter or one picture. Picture 7 travels as the character U+E007, which is EE
  // 80 87 in UTF-8.
  const chat::Tokens said{"H", "é", "{EMOJI_7}", "!"};
  EXPECT_EQ(chat::encode(said), "Hé\xEE\x80\x87!");
  EXPECT_EQ(chat::decode(chat::encode(said)), said);
  // On the left is what arrives, on the right what is left of it: unknown names in braces, control
  // characters and broken UTF-8 are dropped, and 20 letters are cut to 15.
  for (const auto& [wire, letters] : {std::pair{"{PLAYER}", ""},
                                      {"{EMOJI_7}{EMOJI_x}{EMOJI_300}", "{EMOJI_7}"},
                                      {"a{b", "ab"},
                                      {"\x01x", "x"},
                                      {"\xE0zz", ""},
                                      {"\x80y", "y"},
                                      {"12345678901234567890", "123456789012345"}})
    EXPECT_EQ(chat::joined(chat::decode(wire)), letters) << wire;
  for (const auto& [letter, other] : {std::pair{"a", "A"}, {"É", "é"}, {"œ", "Œ"}, {"7", ""}}) EXPECT_EQ(chat::caseOf(letter), other);
}

struct Writer {
  Writer(const char* name, const std::shared_ptr<Link>& link) : chat(*bench.game) {
    bench.game->session->name = name;
    EXPECT_TRUE(chat.start(link, [this](std::string_view how) { left = how; }));
  }
  // Holds the button for one step and releases it in the next, with an update after each, so one
  // call is one press and also takes in waiting messages.
  void press(const char* button) {
    core::Input& input = *bench.game->input;
    for (bool down : {true, false}) {
      if (down)
        input.sourcePress(button, "test");
      else
        input.sourceRelease(button, "test");
      input.step();
      chat.handleInput(input);
      chat.update();
    }
  }
  tests::PracticeGame bench{"brakken"};
  Chat chat;
  std::string left;
};

TEST(Chat, TwoWriteUntilTheLeaderGoes) {
  auto ends = Link::pair();
  for (int seat : {0, 1}) ends[size_t(seat)]->seat(seat, {{.seat = 0, .id = "a", .name = "ANA"}, {.seat = 1, .id = "b", .name = "BEN"}});
  Writer ana("ANA", ends[0]), ben("BEN", ends[1]);
  ana.chat.update();
  // Fills in the text directly instead of picking letters on the keyboard; start sends it.
  ana.chat.buffer = {"H", "i"};
  ana.press("start");
  ben.press("down");
  EXPECT_EQ(ben.chat.row, 1);
  ASSERT_FALSE(ben.chat.lines.empty());
  EXPECT_EQ(ben.chat.lines.back().name + ben.chat.lines.back().text, "ANAHi");
  // The message claims seat 0 but comes through seat 1's end, and is shown under BEN. Its {PLAYER}
  // is dropped, which leaves " is here".
  ends[1]->send(table({{"type", "game3_chat_line"}, {"seat", 0}, {"text", "{PLAYER} is here"}}));
  ana.chat.update();
  EXPECT_EQ(ana.chat.lines.back().name + ana.chat.lines.back().text, "BEN is here");

  // B asks whether to quit; both questions are answered with yes, as the leader's exit closes the room.
  for (const char* button : {"b", "up", "a", "up", "a"}) ana.press(button);
  for (int i = 0; i < 5; ++i) ana.chat.update();
  EXPECT_EQ(ana.left, "left");
  // Who leaves hears "left", while the one who stays behind hears "disbanded".
  for (int i = 0; i < 160; ++i) ben.chat.update();
  EXPECT_EQ(ben.left, "disbanded");
}

}  // namespace
}  // namespace links
