// What people say about other people: the pages of the gossip book, and rumours.
#pragma once

#include <string>
#include <string_view>

namespace practice::gen3 {

// Makes a line of gossip by putting a name from one list in front of a remark from a shared list
// of six.
inline constexpr std::string_view TALKED_ABOUT[] = {"THE MENTOR", "HAZEL",     "MIZZLE",     "WICK",         "FALLOW", "CADDY",
                                                    "WINDROSE",   "SIMMER",    "THE CHIEF",  "RIME",         "MORTAR", "DUSK",
                                                    "SCALE",      "THE BAKER", "THE ANGLER", "THE OLD RIVAL"};
inline constexpr int PIECES = 6;  // of gossip about each person

// The remarks shift by one for each person, so piece 0 is the umbrella for THE MENTOR but the
// sugar for HAZEL. Pieces 0 to 5 give one person all six. Neither number is checked: who must be 0
// to 15, and piece not negative.
inline std::string hearsay(int who, int piece) {
  constexpr std::string_view PIECE[PIECES] = {"was seen at the market with an umbrella, in July.",
                                              "never takes sugar.",
                                              "once lost to a duck.",
                                              "writes letters and forgets the stamps.",
                                              "sings on the stairs.",
                                              "has a soft spot for toads."};
  return std::string(TALKED_ABOUT[who]) + " " + std::string(PIECE[(who + piece) % PIECES]);
}

}  // namespace practice::gen3
