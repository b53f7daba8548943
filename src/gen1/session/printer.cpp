/*
 * Draws a page on an enlarged canvas, encodes it as PNG and writes it under "prints/". A failure
 * up to the writing goes back to the caller as an error; the album comes last, and its failure
 * merely leaves `inAlbum` false.
 */
#include "gen1/session/printer.hpp"

#include "base/guard.hpp"
#include "base/logger.hpp"
#include "host/host.hpp"
#include "host/system.hpp"
#include "render/pixel_canvas.hpp"
#include "render/renderer.hpp"

namespace gen1 {

// `draw` works in handheld pixels while the canvas is scaled: 160 × 144 becomes 640 × 576. The
// guard turns an exception from `draw` into an error, and `drawing` ends with the lambda, before
// the surface is read.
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

// On a phone nobody looks for pictures beside the saves.
static bool putInAlbum(const Game& game, const std::string& path) {
  if (!game.services.host) return false;
  const auto& exported = game.services.host->platform().exportImage;
  // A missing exporter, an exception and a refusal all count as "not in the album".
  return exported && guard([&] { return exported(path); }).value_or(false);
}

Result<Printer::Print> Printer::save(Game& game, std::string_view name, int width, int height, FunctionRef<void()> draw) {
  auto png = print(game.renderer ? game.renderer->graphics : nullptr, width, height, draw);
  if (!png) return fail(png.error());
  // The game's own system service goes first; the host's is the fallback.
  host::System& system = game.services.system ? *game.services.system : host::system();
  std::string path = "prints/" + std::string(name) + "_" + system.localTime(game.services.clock.wall(), "%Y-%m-%d_%H%M%S") + ".png";
  core::PersistenceFs& files = game.services.persistence;
  files.createDirectory("prints");
  if (auto written = files.write(path, *png); !written) return fail(written.error());
  const std::string place = files.hostPath(path);
  Logger::info("printed %s -> %s", name, place.empty() ? path : place);
  return Print{path, putInAlbum(game, path)};
}

std::string Printer::savedWhereText(const Game& game, const Print& print) {
  if (print.inAlbum) return game.strings("Saved to\n%s.", "Pictures/Tarnwick");
  return game.strings("Saved as\n%s\vin the save\nfolder.", print.path);
}

}  // namespace gen1
