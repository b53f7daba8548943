#include "gen1/session/printer.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "host/system.hpp"
#include "render/pixel_canvas.hpp"
#include "render/renderer.hpp"

namespace gen1 {

static Result<std::string> print(host::Graphics* graphics, int width, int height, FunctionRef<void()> draw) {
  render::PixelCanvas paper(graphics, width * Printer::SCALE, height * Printer::SCALE);
  if (!paper) return fail("no graphics");
  auto drawn = guard([&] {
    auto drawing = paper.draw();
    graphics->clear({});
    graphics->scale(Printer::SCALE, Printer::SCALE);
    draw();
  });
  if (!drawn) return fail(drawn.error());
  return paper.surface->read().encodePng();
}

Result<std::string> Printer::save(Game& game, std::string_view name, int width, int height, FunctionRef<void()> draw) {
  auto png = print(game.renderer ? game.renderer->graphics : nullptr, width, height, draw);
  if (!png) return png;
  host::System& system = game.services.system ? *game.services.system : host::system();
  std::string path = "prints/" + std::string(name) + "_" + system.localTime(game.services.clock.wall(), "%Y-%m-%d_%H%M%S") + ".png";
  core::PersistenceFs& files = game.services.persistence;
  files.createDirectory("prints");
  if (auto written = files.write(path, *png); !written) return fail(written.error());
  Logger::info("printed %s -> %s", name, path);
  return path;
}

std::string Printer::savedWhereText(const Game& game, std::string_view path) {
  return game.strings("Saved as\n%s\vin the save\nfolder.", path);
}

}  // namespace gen1
