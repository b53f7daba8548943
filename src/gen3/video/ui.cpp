/*
 * Builds what the windows share and points the game at it while it lives; the parts take
 * references to one another, so the order of the fields in the struct, which is the order of
 * construction, must keep the font and the pictures before their users.
 */
#include "gen3/video/ui.hpp"

#include "gen3/session/cache_faults.hpp"

namespace gen3 {

static constexpr size_t FONT_SHEET = 256 * 512 * 4;  // bytes

Ui::Ui(Game& game, host::Graphics* graphics)
    : game(game),
      graphics(graphics),
      assets(game.services, graphics),
      font(graphics,
           [&game](std::string_view file) {
             const std::string path = game.cache.paths.CACHE_ROOT + "/font/" + std::string(file);
             auto bytes = game.cache.read(path);
             // A short sheet is reported but still handed on; a full one has 256 * 512 * 4 =
             // 524288 bytes.
             if (bytes && file.ends_with(".rgba") && bytes->size() < FONT_SHEET) reportCacheFault(path, "is damaged");
             return bytes;
           }),
      pictures(game, assets),
      chrome(graphics, pictures),
      window(graphics, font, pictures),
      message(game),
      choice(game) {
  game.ui = this;
  game.messageBox = &message;
  game.choice = &choice;
  game.fade = &fade;
}

Ui::~Ui() {
  game.ui = nullptr;
  game.messageBox = nullptr;
  game.choice = nullptr;
  game.fade = nullptr;
}

}  // namespace gen3
