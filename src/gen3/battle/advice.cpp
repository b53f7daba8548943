/*
 * Looks up the mentor's comments by key and hands their pages, in table order, to a callback.
 * `sayOnce` adds the memory of what was given, and `takeScreens` cuts the pages into screens.
 */
#include "gen3/battle/advice.hpp"

namespace gen3::advice {

struct Page {
  std::string_view key, line;
};
static constexpr Page PAGES[] = {
    {"forPetesSake", "gText_ForPetesSake"},
    {"forPetesSake", "gText_TheTrainerThat"},
    {"forPetesSake", "gText_TryBattling"},
    {"inflictingDamage", "gText_InflictingDamageIsKey"},
    {"loweringStats", "gText_LoweringStats"},
    {"keepAnEyeOnHp", "gText_KeepAnEyeOnHP"},
    {"noRunning", "gText_MentorNoRunningFromATrainer"},
    {"winEarnsPrize", "gText_WinEarnsPrizeMoney"},
    {"howDisappointing", "gText_HowDissapointing"},
    {"partyMenu", "gText_MentorImportantToGetToKnowKivvetThroughly"},
    {"partyMenu", "gText_MentorThisIsListOfKivvet"},
};

bool isMentorLine(std::string_view id) {
  return std::ranges::any_of(PAGES, [id](const Page& page) { return page.line == id; });
}

bool say(Gen3BattleState& st, std::string_view key, const Say& say) {
  if (!active(st)) return false;
  bool said = false;
  for (const Page& page : PAGES)
    if (page.key == key)
      if (const std::string text = st.env->texts.get(page.line, st, {}); !text.empty()) {
        said = true;
        say(text, page.line);
      }
  return said;
}

bool sayOnce(Gen3BattleState& st, int flag, std::string_view key, const Say& aloud) {
  if (!active(st) || given(st, flag)) return false;
  // Set before the lookup: the comment is used up even if no page has text.
  st.adviceMsgFlags |= flag;
  return say(st, key, aloud);
}

std::vector<std::string> takeScreens(Gen3BattleState& st, int flag, std::string_view key) {
  std::vector<std::string> screens;
  sayOnce(st, flag, key, [&](const std::string& text, std::string_view) {
    for (size_t at = 0; at < text.size();) {
      // A form feed parts two screens, and empty ones are dropped: "A\f\fB" gives "A" and "B".
      // Without one the screen runs to the end, and `end + 1` then stops the loop.
      const size_t end = std::min(text.find('\f', at), text.size());
      if (end > at) screens.push_back(text.substr(at, end - at));
      at = end + 1;
    }
  });
  return screens;
}

}  // namespace gen3::advice
