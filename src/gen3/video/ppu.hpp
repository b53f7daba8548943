// `Ppu`: the handheld's picture unit: registers, four layers and the sprites become a picture of 240×160 by its own rules of priority,
// windows and colour effects. A frame: write registers, step palette and sprites, `vblank`; a drawn frame then calls `draw`.
#pragma once

#include "gen3/video/scanline_fx.hpp"
#include "gen3/video/sprites.hpp"
#include "render/pixel_canvas.hpp"

namespace gen3 {

class Ppu {
 public:
  static constexpr int W = 240, H = 160;

  enum Register : uint8_t {
    DISPCNT,
    BG0CNT,
    BG1CNT,
    BG2CNT,
    BG3CNT,
    BG0HOFS,
    BG0VOFS,
    BG1HOFS,
    BG1VOFS,
    BG2HOFS,
    BG2VOFS,
    BG3HOFS,
    BG3VOFS,
    BG2PA,
    BG2PB,
    BG2PC,
    BG2PD,
    BG2X,
    BG2Y,
    BG3PA,
    BG3PB,
    BG3PC,
    BG3PD,
    BG3X,
    BG3Y,
    WIN0H,
    WIN1H,
    WIN0V,
    WIN1V,
    WININ,
    WINOUT,
    BLDCNT,
    BLDALPHA,
    BLDY,
    REGISTER_COUNT
  };
  static constexpr int DISPCNT_MODE_0 = 0, DISPCNT_MODE_1 = 1, DISPCNT_MODE_2 = 2, DISPCNT_HBLANK_FREE = 0x20, DISPCNT_OBJ_1D_MAP = 0x40,
                       DISPCNT_FORCED_BLANK = 0x80, DISPCNT_BG0_ON = 0x100, DISPCNT_BG1_ON = 0x200, DISPCNT_BG2_ON = 0x400,
                       DISPCNT_BG3_ON = 0x800, DISPCNT_BG_ALL_ON = 0xF00, DISPCNT_OBJ_ON = 0x1000, DISPCNT_WIN0_ON = 0x2000,
                       DISPCNT_WIN1_ON = 0x4000, DISPCNT_OBJWIN_ON = 0x8000;
  static constexpr int blendAlpha(int eva, int evb) { return eva + 256 * evb; }  // for `BLDALPHA`
  static constexpr int winRange(int a, int b) { return 256 * a + b; }            // for the edges of windows: from, up to before

  struct Background {
    int priority = 0;
    Ref<IndexLayer> layer;  // none: never shown
    bool wrap = false;      // a turned one repeats; others always do
  };

  explicit Ppu(host::Graphics* graphics);

  Palette palette;
  Sprites sprites{palette};
  ScanlineFx scanline;
  std::array<int, REGISTER_COUNT> regs;
  std::array<Background, 4> bg;

  void resetRegs();
  void set(Register name, int value);
  Result<> set(std::string_view name, int value);
  int get(Register name) const { return regs[name]; }
  void setBg(int i, int priority, const Ref<IndexLayer>& layer, bool wrap = false);
  void setAffine(int i, const AffineRegisters& affine);  // layer 2 or 3
  void vblank();

  // Null where nothing can be drawn.
  Ref<host::Canvas> render();
  Ref<host::Canvas> draw(float x = 0, float y = 0);
  host::ImageData snapshot();

  // The hardware has time for only so many sprites on a row. These are the rows on which each entry is drawn, entries in order.
  struct ObjRange {
    int entry = 0, from = 0, to = 0;
    bool operator==(const ObjRange&) const = default;
  };
  static void objScanlineRanges(std::span<const OamEntry> list, int dispcnt, std::vector<ObjRange>& ranges);

 private:
  struct Gpu {
    explicit Gpu(host::Graphics* graphics);
    Ref<host::Shader> layer, sprite, compose;
    std::array<render::PixelCanvas, 4> backgrounds;
    render::PixelCanvas sprites, spriteWindow, output;
    host::ImageData colorData{256, 2}, lineData{160, 1};
    Ref<host::Image> colors, lines;
    bool complete = false;
  };
  bool on(int bit) const { return (regs[DISPCNT] & bit) && !(regs[DISPCNT] & DISPCNT_FORCED_BLANK); }
  bool layerShown(int i) const;
  bool turned(int i) const;
  void uploadColors();
  void uploadLines();
  void renderLayer(int i);
  void renderSprites(const render::PixelCanvas& canvas, bool window);
  void compose();

  host::Graphics* graphics_;
  std::unique_ptr<Gpu> gpu_;  // made by the first picture
  std::vector<ObjRange> ranges_;
};

}  // namespace gen3
