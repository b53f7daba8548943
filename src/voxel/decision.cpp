/*
 * Decides whether a frame may show the diorama, and records what went wrong. `refusal` asks its
 * questions in a fixed order and returns the first reason that applies. Trouble with the device
 * refuses only the frame at hand and is asked about again next time, whereas errors passed to
 * `reportFailure` are counted, and the third sets `stopped`, which makes `isActive` false.
 */
#include "voxel/decision.hpp"

#include "gen3/field/field.hpp"
#include "gen3/session/field_port.hpp"
#include "gen3/video/display.hpp"
#include "voxel/diorama.hpp"

namespace voxel {

// There is room for one notice: a new one replaces the old, even if its time is not up.
void showNotice(Diorama& b, std::string text, double seconds) {
  b.health.notice = std::move(text);
  b.health.noticeUntil = b.now() + seconds;
}

bool isActive(const Diorama& b) { return !b.health.stopped && (b.settings.level > 0 || b.view.pitch > .5); }

std::string_view blocked(const Diorama& b, const gen3::FieldPass& pass) {
  if (pass.transition) return "transition";
  if (b.game.hud && b.game.hud->besideShop()) return "shop";
  return b.game.shows("island_ferry") ? "island_ferry" : "";
}

// Shows the notice once while the trouble lasts, and reports it only once per run.
static void cannotDraw(Diorama& b, const Scene::Trouble& trouble) {
  // `refusal` clears the reason once the trouble is over, so a later return shows the notice
  // again; `reported` still prevents a second report.
  if (b.health.reason == trouble.reason) return;
  b.health.reason = trouble.reason;
  const std::string text = "VOXEL VIEW unavailable: " + trouble.detail;
  showNotice(b, text, 10);
  Logger::error("[%s] %s", b.mod.id, text);
  if (b.health.reported.insert(b.health.reason).second) b.mod.reportError(text);
}

std::string refusal(Diorama& b, const gen3::FieldPass& pass) {
  if (!isActive(b)) return std::string(OFF);
  if (pass.part != gen3::FieldPass::Part::Whole) return std::string(SECOND_PASS);
  if (!pass.world) return "no world pass on this screen";
  if (!b.renderer.canvases || !b.renderer.worldCanvas()) return "renderer has no world canvas";
  if (const std::string_view by = blocked(b, pass); !by.empty()) return std::string(by);
  if (!MapCells::current(b.game, b.maps)) return "this map has no cells";  // mods can define maps by blocks alone
  // Asked last: a refusal further up leaves the reason as it is, so the same trouble is not
  // announced anew after a transition.
  if (const auto trouble = b.scene.trouble()) {
    cannotDraw(b, *trouble);
    return trouble->detail;
  }
  b.health.reason.clear();
  return {};
}

bool canHold(const Diorama& b) {
  constexpr double HOLD = .5;  // seconds
  return b.frameState.final && b.frameState.shown && b.now() - b.frameState.shownAt < HOLD;
}

// On one line, and never cut within a UTF-8 character.
static std::string shortened(std::string_view error) {
  constexpr size_t MOST = 180;
  std::string line;
  // A run of blanks, line breaks included, becomes a single space.
  for (const char c : error) {
    const bool blank = c == ' ' || (c >= '\t' && c <= '\r');
    if (!blank)
      line += c;
    else if (!line.ends_with(' '))
      line += ' ';
  }
  if (line.size() <= MOST) return line;
  // `line[end]` is the first byte to go. If it continues a character, the cut moves back to that
  // character's first byte: one that fills bytes 179 to 181 is dropped whole, and 179 bytes
  // remain.
  size_t end = MOST;
  while (end > 0 && (uint8_t(line[end]) & 0xC0) == 0x80) --end;
  return line.substr(0, end) + "...";
}

void reportFailure(Diorama& b, std::string_view where, const std::string& error) {
  constexpr int PATIENCE = 3;
  Health& health = b.health;
  ++health.failures;
  // The picture captured for the failed frame must not be drawn later.
  b.view.captured.reset();
  Logger::error("[%s] %s failed: %s", b.mod.id, where, error);
  health.lastError = std::string(where) + ": " + shortened(error);
  const std::string text = "VOXEL VIEW error (" + health.lastError + ")";
  showNotice(b, text, 10);
  b.mod.reportError(text);
  if (health.failures < PATIENCE) return;
  health.stopped = true;
  // Replaces the notice set just above, and stays longer.
  showNotice(b, "VOXEL VIEW stopped after 3 errors. Last: " + health.lastError, 15);
  Logger::error("[%s] voxel world switched off for this session after repeated errors", b.mod.id);
}

}  // namespace voxel
