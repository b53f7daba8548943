// `Printer`: what the handheld printed on paper becomes a PNG beside the saves, four times as large.
#pragma once

#include "base/function_ref.hpp"
#include "gen1/session/game.hpp"

namespace gen1 {

struct Printer {
  static constexpr int SCALE = 4;
  struct Print {
    std::string path;      // below the folder of the saves
    bool inAlbum = false;  // a phone shows it among its pictures, too
  };
  // `draw` draws from 0, 0 in handheld pixels on white paper.
  static Result<Print> save(Game& game, std::string_view name, int width, int height, FunctionRef<void()> draw);
  static std::string savedWhereText(const Game& game, const Print& print);  // for a text box
};

}  // namespace gen1
