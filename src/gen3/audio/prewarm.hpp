// Sounds that are likely to be heard next, asked for ahead of time.
#pragma once

#include "gen3/audio/audio.hpp"

namespace gen3::prewarm {

struct Crier {
  int species, pan = 0;  // a cry is rendered for the side that it comes from
};

namespace detail {
inline void ask(Audio& audio, std::span<const std::string_view> effects, std::span<const Crier> first, std::span<const Crier> then) {
  for (const Crier& who : first) audio.prewarmCry(who.species, 0, who.pan, 0);
  for (std::string_view effect : effects) audio.prewarmSe(effect, 1);
  for (const Crier& who : then) audio.prewarmCry(who.species, 0, who.pan, 2);
}
}  // namespace detail

// When a game starts or goes on: the sounds that every menu and door needs, and the party's cries.
inline void session(Audio& audio, std::span<const Crier> party) {
  constexpr std::string_view EFFECTS[] = {"SE_SELECT", "SE_WIN_OPEN", "SE_WALL_HIT", "SE_DOOR", "SE_EXIT", "SE_LEDGE"};
  detail::ask(audio, EFFECTS, {}, party);
}

// Before a battle's first picture: the creatures that come out first have priority.
inline void battleStart(Audio& audio, std::span<const Crier> leads, std::span<const Crier> others = {}) {
  constexpr std::string_view EFFECTS[] = {"SE_BALL_OPEN", "SE_EFFECTIVE", "SE_SUPER_EFFECTIVE", "SE_NOT_EFFECTIVE", "SE_FAINT",
                                          "SE_EXP",       "SE_FLEE"};
  detail::ask(audio, EFFECTS, leads, others);
}

}  // namespace gen3::prewarm
