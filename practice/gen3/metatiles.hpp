// Turns plans into the metatiles of generation-3 maps: cells with a picture, a behaviour, and perhaps something that hangs over the
// player's head. A cell that looks and behaves like another is the same metatile, in every set of the edition.
#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "practice/scenery.hpp"

namespace practice::gen3 {

constexpr int COLOURS = 16;
constexpr int SCREEN_WIDTH = 240, SCREEN_HEIGHT = 160;  // of the handheld

struct Ground {  // the meaning of a plan's letter beyond its drawing
  char letter;
  std::string_view behaviour = "NORMAL";
  int elevation = 3;            // 1 on water; 0 and 15 fit every height
  std::string_view above = {};  // the drawing that covers people who stand there
  char dye = 0;                 // … in one of `DYES`; 0: the colour of plants
  std::string_view thing = {};  // the script `thing.…` that runs when the player looks at it, if the behaviour has none
};

struct Patch {  // ground that no letter stands for, drawn over a part of the plan
  int x, y, width, height;
  std::string_view behaviour;
  int elevation = 3;  // BRIDGE: planks hang over the cells, and over people who pass below
};
constexpr int BRIDGE = 15, ON_BRIDGE = 4, BANK = 0;  // the player climbs from BANK to ON_BRIDGE

struct Cell {
  int metatile = 0;
  uint8_t code = 0, elevation = 0;
};

struct Layout {
  int width = 0, height = 0;
  std::vector<Cell> cells;
  std::array<int, 4> border{};

  std::string file() const;  // as the game reads it
};

class Metatiles {
 public:
  // Metatiles that rules know by number. All others get numbers from 1024 on.
  static constexpr int FIRST = 0x400;

  struct Metatile {
    std::array<uint8_t, CELL * CELL> picture{}, above{};  // colours: slot · 16 + place in it
    std::string_view behaviour;
    bool covers = false;

    auto operator<=>(const Metatile&) const = default;
  };

  void pin(int number, const Metatile& metatile);
  int number(const Metatile& metatile);
  const Metatile& at(int number) const { return known_.at(number); }

 private:
  std::map<Metatile, int> numbers_;
  std::map<int, Metatile> known_;
  int next_ = FIRST;
};

// One tile set: its looks and colours, and the metatiles that its maps use.
class TilesetPair {
 public:
  struct Style {
    std::string_view name;
    std::vector<Look> looks;
    std::vector<Ground> grounds;
    std::string_view colours;                                   // a letter for each kind of thing: see `slotOf`
    std::vector<std::pair<char, int>> pins = {};                // cells of this letter are always that metatile
    std::vector<std::pair<char, std::string_view>> named = {};  // the same, by what rules call it
    bool underwater = false;                                    // drawn as if under water
    char growth = 'g';                                          // the colour of plants, which are green elsewhere
  };

  TilesetPair(Metatiles& metatiles, Style style);

  Layout lay(std::string_view plan, std::string_view border, const std::vector<Patch>& patches = {});

  std::string index(bool above = false) const;  // the pictures
  std::string palettes() const;
  // The frames of these metatiles, one after the other; they drift to the side wherever they look like the open water of `sea`.
  std::string drifting(const std::vector<int>& sea, const std::vector<int>& metatiles, int frames) const;
  std::string swaying(int frames) const;  // the same for flowers, which move to and fro
  std::string smoking(int frames) const;  // the same for the smoke above chimneys
  bool covers() const;
  const std::vector<int>& metatiles() const { return used_; }
  const std::vector<int>& flowers() const { return flowers_; }
  const std::vector<int>& waters() const { return waters_; }
  const std::map<int, int>& smokes() const { return smokes_; }  // and how many cells above the chimney each lies
  const Style& style() const { return style_; }
  const Ground& groundOf(char letter) const;
  std::array<uint16_t, 4> shades(int slot) const;  // lightest first

 private:
  Metatiles::Metatile cut(const Scene& scene, int x, int y) const;
  Cell cell(const Scene& scene, int x, int y);
  void castShadows(Scene& scene) const;
  void lightFires(const Scene& scene, Layout& layout);
  void paint(std::string& bytes, int colour) const;
  int used(int number);
  std::array<uint16_t, COLOURS> colours(size_t slot) const;

  Metatiles& all_;
  Style style_;
  std::vector<int> used_;  // in the order of their slots
  std::vector<int> flowers_, waters_;
  std::map<int, int> smokes_;
};

void drawGround(Scene& scene, int x, int y, std::string_view behaviour);  // over what the cell shows already
bool blocks(std::string_view behaviour);                                  // things that the player stands before instead of walking on them

// Dyes: colours that every set has. Pixels of a scene from 4 on name one of them and a shade.
inline constexpr std::string_view DYES = "gbrswyvnal";
constexpr uint8_t dyed(char dye, int shade) { return uint8_t(4 + int(DYES.find(dye)) * 4 + shade); }
void stampDyed(Scene& scene, int x, int y, std::string_view rows, char dye);                 // in the cell; blanks leave what is there
void dyeOver(Scene& scene, int x, int y, int width, int height, char dye, int shades = 15);  // cells; a bit for each shade

struct DyedRows {  // a drawing in letters
  std::string_view rows;
  char dye = 's';
};

constexpr uint16_t rgb(int r, int g, int b) { return uint16_t(r | g << 5 | b << 10); }  // 0 to 31
// 15-bit colours of a slot: the first four shades of a thing, lightest first.
std::array<uint16_t, 4> dye(char name);

}  // namespace practice::gen3
