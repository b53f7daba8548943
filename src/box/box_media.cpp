/*
 * Builds the media of the storage box and ties their emptying to the shared caches. Members are
 * constructed in declaration order, so stages can take the pictures and themes that come before
 * it. Invalidating drops what was read; releasing first stops the music and empties the songs,
 * then does the same.
 */
#include "box/box_media.hpp"

#include "core/game.hpp"
#include "import/importer.hpp"
#include "sound/chip_audio.hpp"

namespace box {

// The reader keeps a reference to the importer, which must therefore outlive it.
static Catalog::Read readerOf(import::Importer& importer) {
  return [&importer](const std::string& path) { return importer.cache().readAt(path); };
}

BoxMedia::BoxMedia(const Needs& needs)
    : catalog(needs.catalog),
      pictures({needs.services, needs.importer, catalog, needs.graphics}),
      moving(readerOf(needs.importer)),
      themes(needs.services.persistence),
      stages({needs.services.persistence, needs.files, pictures, themes, needs.graphics}),
      cries({catalog, readerOf(needs.importer), needs.options, needs.chip, needs.audio}),
      songs(needs.services.clock),
      music({.music = songs,
             .audio = needs.audio,
             .suspended = [&chip = needs.chip] { return chip.isSuspended(); },
             .volume = [options = needs.options] { return options()->get("boxMusicVol").number(7); }}),
      released(needs.services.caches.add({.invalidate = [this] { reset(); },
                                          .release =
                                              [this] {
                                                music.stop();
                                                songs.reset();
                                                reset();
                                              }})) {}

void BoxMedia::reset() {
  cries.reset();
  moving.reset();
  themes.reset();
  pictures.reset();
}

}  // namespace box
