// `Doors`: which cells are doors, their sounds, and the animation of the one that opens or closes.
#pragma once

#include <functional>

#include "base/table.hpp"
#include "gen3/session/cells.hpp"
#include "gen3/session/map_def.hpp"
#include "host/graphics.hpp"

namespace gen3 {

class Field;

struct DoorEntry {
  std::string tile, file, sound, size;
  Value sheet;  // of the manifest
};

class Doors {
 public:
  static constexpr int FRAME_TICKS = 4;

  using Done = std::function<void()>;
  struct Options {
    std::string sound = {};  // replaces the door's own
    std::optional<bool> playSound = {};
  };
  struct Active {
    std::string mapId, kind, soundKind, tile, sheetFile, size = "1x1";
    int x = 0, y = 0;
    enum class Mode { Open, Hold, Close, DelayClose } mode = Mode::Open;
    int frame = 0, timer = 0, targetFrame = 2, delayTimer = 0;
    Done onDone;
    std::string sound = {};  // played when the door has closed; empty: none
  };

  explicit Doors(Field& field) : field_(field) {}

  // A door at this position on the current map comes first; then one of `map`.
  std::optional<DoorEntry> getDoorEntryAt(std::string_view map, int x, int y) const;
  std::string soundFor(std::string_view kind = "normal") const;
  struct Sound {
    std::string effect, kind;
  };
  Sound getSoundForWarp(std::string_view map, int x, int y, bool door = true) const;
  const Active& open(std::string_view map, int x, int y, const Options& options, Done done);
  const Active& close(std::string_view map, int x, int y, const Options& options, Done done);
  const Active& closeAfterDelay(std::string_view map, int x, int y, int delay, const Options& options, Done done);
  void update();
  const Active* getActiveAnim() const { return active_ ? &*active_ : nullptr; }
  bool isOpen() const { return active_ && active_->frame == 2; }
  bool isBusy() const { return active_ && active_->mode != Active::Mode::Hold; }
  void draw(host::Graphics& graphics, float camX, float camY, int canvasW, int canvasH);
  void release();
  void reset() { active_.reset(); }

 private:
  const Table& manifest() const;
  Ref<MapDef> mapOf(std::string_view id) const;
  std::optional<DoorEntry> lookUp(std::string_view map, int x, int y) const;
  Value rowsOfPair(std::string_view pair) const;
  std::string effectFor(std::string_view name, int otherwise) const;
  const Active& start(std::string_view map, int x, int y, Active::Mode mode, const Options& options, Done done);
  void complete();
  void drawPlain(host::Graphics& graphics, float x, float y) const;

  Field& field_;
  std::optional<Active> active_;
  mutable Ref<Table> manifest_, pairs_;
};

}  // namespace gen3
