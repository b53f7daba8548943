/*
 * Holds the registers and the frame's hand-over: `vblank` passes on the palette, the sprite list
 * and the line effects together, so that a picture shows one consistent state. It also works out
 * which rows of each sprite the hardware would have time to draw, which the renderer follows.
 */
#include "gen3/video/ppu.hpp"

namespace gen3 {
namespace {

constexpr std::string_view NAMES[] = {
    "DISPCNT", "BG0CNT", "BG1CNT", "BG2CNT", "BG3CNT", "BG0HOFS", "BG0VOFS", "BG1HOFS", "BG1VOFS",  "BG2HOFS", "BG2VOFS", "BG3HOFS",
    "BG3VOFS", "BG2PA",  "BG2PB",  "BG2PC",  "BG2PD",  "BG2X",    "BG2Y",    "BG3PA",   "BG3PB",    "BG3PC",   "BG3PD",   "BG3X",
    "BG3Y",    "WIN0H",  "WIN1H",  "WIN0V",  "WIN1V",  "WININ",   "WINOUT",  "BLDCNT",  "BLDALPHA", "BLDY",
};
static_assert(std::size(NAMES) == Ppu::REGISTER_COUNT);

}  // namespace

Ppu::Ppu(host::Graphics* graphics) : graphics_(graphics) {
  ranges_.reserve(Sprites::MAX * 2);
  resetRegs();
}

void Ppu::resetRegs() {
  regs.fill(0);
  // 0x100 is a scale of one; zero would stretch a single point over the layer.
  for (Register scale : {BG2PA, BG2PD, BG3PA, BG3PD}) regs[scale] = 0x100;
}

void Ppu::set(Register name, int value) {
  regs[name] = value;
  if (name >= BG0CNT && name <= BG3CNT) bg[size_t(name - BG0CNT)].priority = value & 3;
}

Result<> Ppu::set(std::string_view name, int value) {
  auto found = std::ranges::find(NAMES, name);
  if (found == std::end(NAMES)) return fail("gba_ppu: unknown register " + std::string(name));
  set(Register(found - std::begin(NAMES)), value);
  return {};
}

void Ppu::setBg(int i, int priority, const Ref<IndexLayer>& layer, bool wrap) { bg[size_t(i)] = {priority, layer, wrap}; }

void Ppu::setAffine(int i, const AffineRegisters& affine) {
  const size_t first = i == 2 ? BG2PA : BG3PA;
  int values[] = {affine.pa, affine.pb, affine.pc, affine.pd, affine.dx, affine.dy};
  // Relies on the six registers of a layer following each other in the enum in this order.
  std::ranges::copy(values, regs.begin() + ptrdiff_t(first));
}

void Ppu::vblank() {
  palette.transfer();
  sprites.loadOam();
  scanline.vblank();
}

// Each row has its own budget, so one entry can yield several ranges or none.
void Ppu::objScanlineRanges(std::span<const OamEntry> list, int dispcnt, std::vector<ObjRange>& ranges) {
  ranges.clear();
  std::array<int, H> cycles;
  cycles.fill(dispcnt & DISPCNT_HBLANK_FREE ? 954 : 1210);
  for (int i = 0; i < int(list.size()); ++i) {
    const OamEntry& entry = list[size_t(i)];
    if (entry.affineMode == Sprites::AFFINE_ERASE) continue;
    const int times = entry.affineMode == Sprites::AFFINE_DOUBLE ? 2 : 1, width = entry.w * times;
    const int x = entry.x >= 256 ? entry.x - 512 : entry.x, y = entry.y >= H ? entry.y - 256 : entry.y;
    if (x >= W || x + width < 0) continue;
    // A turned sprite 32 wide, drawn double, costs 10 + 2 * 64 = 138.
    const int cost = entry.affine() ? 10 + 2 * width : width;
    int from = -1;  // first row of the current run
    const int end = std::min(H, y + entry.h * times);
    for (int row = std::max(0, y); row < end; ++row) {
      int& left = cycles[size_t(row)];
      // Tested before the cost is taken off: the sprite that uses up a row is still drawn there.
      if (left > 0) {
        left -= cost;
        if (from < 0) from = row;
      } else if (from >= 0) {
        ranges.push_back({i, from, row});
        from = -1;
      }
    }
    if (from >= 0) ranges.push_back({i, from, end});
  }
}

}  // namespace gen3
