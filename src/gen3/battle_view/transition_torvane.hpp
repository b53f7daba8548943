// Shared parts of Torvane's own transitions: pictures whose colours change, and layers that wrap around.
#pragma once

#include "gen3/battle_view/transition_kit.hpp"

namespace gen3::torvane {

using Colours = std::array<uint16_t, 16>;

// The cartridge's pictures by name, each with several palettes. What is missing is not drawn.
class Art {
 public:
  explicit Art(Ui& ui) : ui_(ui), manifest_(ui.pictures.manifest("transitions")) {}

  std::optional<Colours> colours(std::string_view key, int list, int bank) const;         // lists from 1, banks from 0
  const Ref<host::Image>& image(std::string_view key, const std::optional<Colours>& in);  // null: there is none
  Value fact(std::string_view name) const { return manifest_.get(name); }

 private:
  struct Pixels {
    int w = 0, h = 0;
    std::string places;  // palette indices, a byte each
  };
  const Pixels& pixels(std::string_view key);

  Ui& ui_;
  const Table& manifest_;
  std::map<std::string, Pixels, std::less<>> pixels_;
  std::map<std::pair<std::string, Colours>, Ref<host::Image>> images_;
};

// Draws a layer row by row, each moved on its own; its sides are powers of two.
using RowOffset = std::function<int(int row)>;
void drawRows(host::Graphics& g, const Ref<host::Image>& layer, const RowOffset& x, const RowOffset& y);
// The same, blended: `own` sixteenths of the layer, `below` sixteenths of the world under it.
void drawBlended(host::Graphics& g, const Ref<host::Image>& layer, int own, int below, float light, const RowOffset& x, const RowOffset& y);
inline int still(int) { return 0; }
inline float lightOf(const PalFade& pal, int slot) { return 1 - float(std::min(pal.slots[size_t(slot)].y, 16)) / 16; }

class Effect : public TransitionEffect {
 public:
  explicit Effect(const TransitionStage& stage) : TransitionEffect(stage), art(stage.ui) {}

 protected:
  mutable Art art;
  int phase = 0;
};

std::unique_ptr<TransitionEffect> patternEffect(std::string_view name, const TransitionStage& stage);
std::unique_ptr<TransitionEffect> holeEffect(std::string_view name, const TransitionStage& stage);
std::unique_ptr<TransitionEffect> facilityEffect(std::string_view name, const TransitionStage& stage);

}  // namespace gen3::torvane
