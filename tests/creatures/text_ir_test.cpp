#include "creatures/text_ir.hpp"

#include <gtest/gtest.h>

namespace creatures {

TEST(TextIr, ReadsWhatTheCartridgeKeeps) {
  // "Él {player}!" line, colour 2, {rival} has {string 2}, a picture; the end hides what follows
  constexpr char BYTES[] = "\x06\xE0\x00\xFD\x01\xAB\xFE\xFC\x01\x02\xFD\x06\x00\xFD\x03\xFB\xA2\xF9\x07\xFF\xBB";
  const Ref<Table> segments = TextIr::decode({BYTES, sizeof BYTES - 1}, {});
  EXPECT_EQ(TextIr::plain(segments), "Él {PLAYER}!\n{RIVAL} {STRVAR2}\f1{EMOJI_7}");
  EXPECT_EQ(*TextIr::render(segments, {.playerName = "IVY", .rivalName = "BO", .stringVars = {"", "TEA"}}), "Él IVY!\nBO TEA\f1{EMOJI_7}");
}

TEST(TextIr, ABattleMustFillItsSlots) {
  const Ref<Table> segments = TextIr::decode("\xFD\x0A\xAB\xFF", {.battle = true});
  EXPECT_EQ(*TextIr::render(segments, {.battle = [](int code) { return std::optional(std::to_string(code)); }}), "10!");
  EXPECT_EQ(TextIr::render(segments, {}).error(), "nobody fills B_0A");
}

TEST(TextIr, BrokenTextsEnd) {
  for (const char* bytes : {"", "\xFC", "\xFC\x04\x01", "\xFD"}) EXPECT_LE(TextIr::decode(bytes, {})->length(), 1u);
  const TextIr::Letters lent{{0x50, "ż"}};
  EXPECT_EQ(TextIr::plain(TextIr::decode("\x50\xFF", {.lent = &lent})), "ż");
}

}  // namespace creatures
