/*
 * Fills the options table with defaults and reads single options for a session. The readers also
 * work without a table, as a missing option then gives its default behaviour.
 */
#include "gen3/session/options.hpp"

namespace gen3 {

// Sets only what is missing, so the player's choices survive and repeated calls change nothing
// more.
static Table& filled(Table& block) {
  static const std::pair<std::string_view, Value> defaults[] = {
      // these come first, since they are read in every step
      {"textSpeed", 1},                                               // 0 slow … 2 fast
      {"battleScene", true}, {"battleStyle", "shift"}, {"sound", 0},  // 1: stereo
      {"buttonMode", 0},                                              // 0 help, 1 L and R, 2 L is A
      {"frameType", 0},      {"voidFill", "trees"},
  };
  for (const auto& [key, value] : defaults)
    if (block.get(key).isNone()) block.set(key, value);
  return block;
}

Table& Options::block(Table& options) { return filled(options.child("game3")); }

// The session shares the table with `options` instead of copying it, so a change through either is
// seen by both.
void Options::bind(Gen3Session& session, Table& options) { session.options = &block(options); }

Table& Options::ensure(Gen3Session& session) {
  if (!session.options) session.options = table();
  return filled(*session.options);
}

static const Value& option(const Gen3Session& session, const char* key) { return session.options ? session.options->get(key) : NONE; }

// Any value other than "set" counts as "shift".
std::string_view Options::battleStyle(const Gen3Session& session) { return option(session, "battleStyle") == "set" ? "set" : "shift"; }

// Only an explicit false turns the scenes off; a missing value leaves them on.
bool Options::battleScene(const Gen3Session& session) { return !option(session, "battleScene").is(false); }

bool Options::lEqualsA(const Gen3Session& session) { return option(session, "buttonMode") == 2; }

}  // namespace gen3
