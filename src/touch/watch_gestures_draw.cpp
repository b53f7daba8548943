// What the gestures draw: signs on the rim, the controls on the first picture, and the state of the 3D view.
#include <cmath>
#include <iostream>
#include <numbers>

#include "base/format.hpp"
#include "base/guard.hpp"
#include "host/clock.hpp"
#include "host/files.hpp"
#include "host/system.hpp"
#include "render/renderer.hpp"
#include "touch/watch_gestures.hpp"

namespace touch {

static constexpr float PI = std::numbers::pi_v<float>;
static constexpr double FLASH_TIME = 0.28;
static constexpr const char* VOXEL_MOD = "voxel_world_gen3";
static constexpr host::Color AMBER{1, 0.8f, 0.3f, 1};

struct WatchGestures::Look {
  // A struct of plain values, so a new sign needs a row in LOOKS and a member of Sign in the same
  // position.
  float angle;  // from the middle of the face; 0 points right, a quarter turn down
  std::string_view label;
  host::Color tint;
};
// The rows follow the order of the enum Sign, which is their index in draw(). TILT and FLAT share
// the angle of SELECT, so these signs light up in the same place at the top.
const std::array<WatchGestures::Look, WatchGestures::SIGNS> WatchGestures::LOOKS = {{
    {-3 * PI / 4, "L", {1, 0.85f, 0.35f}},
    {-PI / 2, "SELECT", {0.85f, 0.62f, 1}},
    {-PI / 4, "R", {1, 0.85f, 0.35f}},
    {PI, "B", {1, 0.45f, 0.40f}},
    {0, "A", {0.40f, 0.95f, 0.55f}},
    {PI / 2, "START", {0.45f, 0.72f, 1}},
    {-PI / 2, "3D", {1, 1, 1}},
    {-PI / 2, "2D", {1, 1, 1}},
}};

// Lights the sign of a game button by noting the time; draw() turns that time into a fade. The
// names must stay in the order of Sign from L to START. A name that is not among them lights
// nothing.
void WatchGestures::flash(std::string_view button) {
  static constexpr std::string_view BUTTONS[] = {"l", "select", "r", "b", "a", "start"};
  for (int sign = L; sign <= START; ++sign)
    if (BUTTONS[sign] == button) flash(Sign(sign));
}

// --- 3D

Value WatchGestures::voxel() {
  // The list of loaded mods is searched first, so the exports are looked up just for a mod that is
  // really loaded. Otherwise the caller gets none, and asking that for an operation finds no
  // function.
  if (!game_) return {};
  const Value game = Ref<Object>(game_), loaded = game["modStatus"]["loaded"];
  if (loaded.isTable())
    for (const auto& [place, mod] : *loaded.table())
      if (mod["id"] == VOXEL_MOD) return game["mods"]["exports"][VOXEL_MOD];
  return {};
}

// Calls an operation of the diorama's mod. None: the mod does not have it, or it failed.
std::optional<Value> WatchGestures::ask(std::string_view operation, std::initializer_list<Value> arguments) {
  const Value offered = voxel()[operation];
  if (!offered.isFunction()) return {};
  // game_ cannot be null here: without a game voxel() is none and offers no function, so the check
  // above has already returned.
  auto answer = game_->runtime.run(offered, {arguments.begin(), arguments.size()});
  // Of the results just the first is handed on.
  return answer ? std::optional((*answer)[0]) : std::nullopt;
}

// Takes one of two routes: the diorama if its mod offers setLevel, else the renderer's tilt.
// Without a game neither is there, and the result is false.
bool WatchGestures::toggle3D() {
  bool on = false;
  loading3D_.reset();
  if (voxel()["setLevel"].isFunction()) {
    // A level above 0 is switched to 0, anything else to the configured one. With voxelLevel 3,
    // level 0 asks for 3 and level 3 asks for 0; a failed question counts as 0.
    const int level = ask("level").value_or(Value()).whole() > 0 ? 0 : watch_.config.voxelLevel;
    on = ask("setLevel", {level}).value_or(Value()).number() > 0;
    // This follows what was asked for, while `on` follows what the mod answered. When the two
    // differ, threeDProblem() still has something to explain.
    want3D_ = level > 0;
    if (on) loading3D_ = links_.clock.now();
  } else {
    // The tilt reports no problems: without this wish threeDProblem() returns at once.
    want3D_ = false;
    if (game_ && game_->renderer) {
      render::Tilt& tilt = game_->renderer->tilt;
      // Read before the level is changed: 0 becomes 2, and any level above 0 becomes 0.
      on = tilt.level() <= 0;
      tilt.setLevel(on ? 2 : 0);
    }
  }
  // checkProblem() does not show the same text twice in a row, so forgetting it here lets the same
  // problem be announced again after a new attempt.
  problem_.clear();
  problemUntil_ = NEVER;
  flash(on ? TILT : FLAT);
  links_.system.vibrate(0.03);
  return on;
}

// An error may be plain text or a table. From a table comes the first of the three fields that is
// present; with none of them the text is empty.
static std::string errorText(const Value& error) {
  if (!error.isTable() && !error.isObject()) return toText(error);
  for (const char* key : {"message", "text", "error"})
    if (Value text = error[key]; !text.isNone()) return toText(text);
  return {};
}

// Goes from the coarsest cause to the finest: mod not loaded, mod stopped by an error, mod not
// installed in the game, and last its own reason for not drawing. The first that applies is
// returned.
std::string WatchGestures::threeDProblem() {
  if (!game_ || !want3D_) return {};
  if (voxel().isNone()) {
    // Without a manifest in the mods folder the mod is simply not there, which is no problem to
    // report.
    if (!links_.files.info(std::string("mods/") + VOXEL_MOD + "/manifest.json")) return {};
    const Value errors = Value(Ref<Object>(game_))["modStatus"]["errors"];
    if (errors.isTable())
      for (const auto& [place, error] : *errors.table())
        if (std::string text = errorText(error); text.find(VOXEL_MOD) != text.npos) return "mod: " + text;
    return std::string("mod ") + VOXEL_MOD + " not loaded";
  }
  const Value status = ask("status").value_or(Value());
  if (!status.isTable() && !status.isObject()) return {};
  // An error's text is preferred; a mod that is disabled without one is reported as "stopped".
  if (const Value error = status["lastError"]; status["disabled"].truthy() || error.truthy())
    return error.truthy() ? toText(error) : "stopped";
  if (!status["installed"].truthy()) return "could not start";
  // Reasons that need no message: there is no world to be seen.
  static constexpr std::string_view USUAL[] = {"mode is OFF", "second tilt pass", "no world pass on this screen", "shop", "island_ferry"};
  const Value why = status["why"];
  // A reason counts only while a level is set and nothing is drawn.
  if (status["level"].number() <= 0 || status["drawing"].truthy() || !why.truthy()) return {};
  for (std::string_view usual : USUAL)
    if (why == usual) return {};
  return toText(why);
}

// --- diagnostics

std::vector<std::string> WatchGestures::diagnostics() {
  // Rounds halves upwards, for negative numbers too: 2.5 gives 3 and -2.5 gives -2.
  auto number = [](double value) { return std::to_string(int64_t(std::floor(value + 0.5))); };
  auto size = [&](double w, double h) { return number(w) + "x" + number(h); };
  const auto mode = links_.window.mode();
  const auto [columns, rows] = links_.window.pixelSize();
  const auto desktop = links_.window.desktopSize();
  const auto safe = links_.window.safeArea();
  const host::Rect face = watch_.screenRect();
  const auto viewport = watch_.hostViewport();
  // threeDProblem() runs code of a mod. If that fails, the error becomes the text of the last line
  // and the other lines are still returned.
  const auto problem = guard([this] { return threeDProblem(); });
  const std::string state = !problem ? problem.error() : problem->empty() ? "ok" : *problem;
  return {"win " + (mode ? size(mode->width, mode->height) : "?x?") + "  px " + (columns > 0 ? size(columns, rows) : "?x?"),
          format("dpi %.2f", watch_.density()).value_or("dpi ?"),
          "desk " + (desktop ? size(desktop->first, desktop->second) : "?x?"),
          "safe " + (safe ? number(safe->x) + "," + number(safe->y) + " " + size(safe->w, safe->h) : "?,? ?x?"),
          "face " + number(face.x) + "," + number(face.y) + " " + number(face.w),
          "host " + (viewport ? number(viewport->sx) + "," + number(viewport->sy) + " " + size(viewport->sw, viewport->sh) + " disp " +
                                    size(viewport->dw, viewport->dh)
                              : "-"),
          std::string("3D ") + (voxel().isNone() ? "tilt" : "voxel") + ": " + state};
}

// --- the picture

// Says why a 3D view that was asked for does not appear, but only where it could be seen.
void WatchGestures::checkProblem(double now) {
  // Looks at most once a second, as the question goes through the mod. nextCheck_ begins at minus
  // infinity, so the first call passes.
  if (now < nextCheck_) return;
  nextCheck_ = now + 1;
  if (!firstCheck_) firstCheck_ = now;
  // The first six seconds are left for the view to start. With a first check at 100, nothing is
  // reported until after 106.
  if (now - *firstCheck_ <= 6 || !freeRoam()) return;
  std::string found = threeDProblem();
  // A problem already announced is not shown again; a different one replaces it and gets its own
  // ten seconds.
  if (found.empty() || found == problem_) return;
  problem_ = std::move(found);
  problemUntil_ = now + 10;
}

// The wait ends once the mod draws, reports an error, has level 0, or 25 seconds have passed.
// loading3D_ is then cleared, so later pictures no longer ask the mod here.
bool WatchGestures::stillLoading(double now) {
  if (!loading3D_) return false;
  const Value status = ask("status").value_or(Value());
  // The level must be a number to count as off, so that a status without an answer does not end
  // the wait.
  const bool off = status["level"].isNumber() && status["level"].number() <= 0;
  if (status["drawing"].truthy() || status["lastError"].truthy() || off || now - *loading3D_ > 25) loading3D_.reset();
  return loading3D_.has_value();
}

static void onWholeUnits(host::Graphics& g, std::string_view text, double x, double y) {
  g.print(text, float(std::floor(x)), float(std::floor(y)));
}

void WatchGestures::draw() {
  // Comes before the check for graphics, so holds and other timers go on even when nothing can be
  // drawn.
  tick();
  host::Graphics* graphics = links_.graphics;
  if (!graphics || !graphics->active()) return;
  host::Graphics& g = *graphics;
  const double now = links_.clock.now();
  const Watch::Face face = watch_.face();
  // True for the first picture alone: it starts the time of the hint and prints the diagnostics
  // once.
  if (!std::exchange(hintShown_, true)) {
    hintUntil_ = now + watch_.config.hintSeconds;
    std::string line = "[watch] ", gap;
    // The exchange yields the old gap, which is empty before the first part and " | " before those
    // that follow.
    for (const std::string& part : diagnostics()) line += std::exchange(gap, " | ") + part;
    std::cout << line << std::endl;
  }
  checkProblem(now);
  const bool loading = stillLoading(now);
  // Fonts are fitted again when the radius changes, not for each picture.
  if (fittedTo_ != face.radius) {
    fittedTo_ = face.radius;
    // The radius is in units, but WatchText takes font sizes in px. At density 1 a radius of 225
    // gives a label of 21 px (21.375 floored), and a radius of 100 gives 9, which is raised to 16.
    const double px = face.radius * watch_.density();
    label_ = text_.font(std::max(16.0, std::floor(px * 0.095)));
    hint_ = text_.fitCircle(text_.hintLines(), 0.94 * face.radius, px * 0.16);
  }

  const host::SavedAll saved(g);
  // Sets everything the signs depend on, so that what the game left set cannot shift, clip or
  // recolour them.
  g.origin();
  g.setTarget(nullptr);
  g.setScissor({});
  g.setShader(nullptr);
  g.setBlend(host::Blend::Alpha);
  g.setColorMask(true, true, true, true);
  g.setFont(label_);
  if (!direction_.empty()) {
    // Up is the remaining case. The arc reaches 0.38 radians to both sides, so "down" spans about
    // 1.19 to 1.95.
    const float angle = direction_ == "right" ? 0 : direction_ == "down" ? PI / 2 : direction_ == "left" ? PI : -PI / 2;
    const float width = std::max(3.f, 0.03f * face.radius);
    g.setLineWidth(width);
    g.setColor(running_ ? host::Color{1, 0.6f, 0.15f, 0.85f} : host::Color{1, 1, 1, 0.55f});
    g.arc(false, face.x, face.y, face.radius - width, angle - 0.38f, angle + 0.38f, 16);
  }
  for (int sign = 0; sign < SIGNS; ++sign) {
    // Falls from 1 to 0 within FLASH_TIME: 0.07 s after a flash it is 0.75. A sign that was never
    // lit has minus infinity as its time and so a negative fade. B stays fully lit while the
    // player runs.
    const double fade = sign == B && running_ ? 1 : 1 - (now - flashed_[size_t(sign)]) / FLASH_TIME;
    if (fade > 0) drawSign(g, face, LOOKS[size_t(sign)], float(fade));
  }
  const bool hinting = now < hintUntil_;
  if (hinting) drawHint(g, face);
  // The loading sign takes precedence over a problem, and a problem also waits for the hint to go,
  // since they would cover one another in the middle.
  if (loading)
    drawLoading(g, face, now);
  else if (now < problemUntil_ && !hinting)
    drawProblem(g, face);
  if (debug_) drawDiagnostics(g, face);
}

void WatchGestures::drawSign(host::Graphics& g, const Watch::Face& face, const Look& look, float alpha) {
  const float width = std::max(4.2f, 0.042f * face.radius), half = look.label.size() > 1 ? 0.35f : 0.24f;
  auto arc = [&](float thickness, host::Color color) {
    g.setLineWidth(thickness);
    g.setColor(color);
    g.arc(false, face.x, face.y, face.radius - width, look.angle - half, look.angle + half, 20);
  };
  // The dark arc goes first and is 3.2 wider, which leaves an edge of 1.6 on both sides of the
  // coloured one.
  arc(width + 3.2f, {0, 0, 0, 0.88f * alpha});
  arc(width, {look.tint.r, look.tint.g, look.tint.b, alpha});

  // The label's middle lies further in than the arc: for a radius of 200 the width is 8.4 and the
  // reach about 178.
  const float reach = face.radius - 2.6f * width, w = label_->width(look.label), h = label_->height();
  const float x = std::floor(face.x + std::cos(look.angle) * reach - w / 2),
              y = std::floor(face.y + std::sin(look.angle) * reach - h / 2 + 1);
  g.setColor({0.04f, 0.05f, 0.08f, 0.88f * alpha});
  g.rectangle(true, {x - 6, y - 2, w + 12, h + 4}, 6);
  g.setColor({0, 0, 0, 0.9f * alpha});
  g.print(look.label, x + 1, y + 1);
  g.setColor({1, 1, 1, alpha});
  g.print(look.label, x, y);
}

void WatchGestures::drawHint(host::Graphics& g, const Watch::Face& face) {
  g.setColor({0, 0, 0, 0.78f});
  g.ellipse(true, face.x, face.y, face.radius, face.radius, 48);
  g.setFont(hint_.font);
  // These must be the lines that hint_ was fitted to, since its tops are used by index.
  const WatchText::Lines lines = text_.hintLines();
  for (size_t i = 0; i < lines.size(); ++i) {
    g.setColor(i == 0 ? AMBER : host::Color());
    onWholeUnits(g, lines[i], face.x - hint_.font->width(lines[i]) / 2, face.y + hint_.tops[i]);
  }
  // drawDiagnostics() and drawLoading() may follow and count on the label font being set.
  g.setFont(label_);
}

void WatchGestures::drawLoading(host::Graphics& g, const Watch::Face& face, double now) {
  // The arc turns at 5 radians a second, once in about 1.26 s. The remainder is taken in double,
  // before the narrowing to float, so a large clock value does not make it jerk.
  const float r = face.radius, turn = float(std::fmod(5 * now, 2 * PI));
  g.setColor({0, 0, 0, 0.6f});
  g.ellipse(true, face.x, face.y, 0.32f * r, 0.32f * r, 40);
  g.setColor({1, 1, 1, 0.9f});
  g.setLineWidth(std::max(3.f, 0.03f * r));
  g.arc(false, face.x, face.y, 0.26f * r, turn, turn + 1.6f, 20);
  g.setColor({});
  g.printf(text_.t("loading3d"), face.x - 0.6f * r, std::floor(face.y - label_->height() / 2), 1.2f * r, host::Align::Center);
}

void WatchGestures::drawProblem(host::Graphics& g, const Watch::Face& face) {
  const float width = 1.4f * face.radius, line = label_->height() * 1.1f;
  const std::vector<std::string> lines = label_->wrap("3D: " + problem_, width);
  // The 6 extra units are the margin, of which 3 lie above the first line: three lines of 22 make
  // a box 72 high.
  const float height = float(lines.size()) * line + 6, top = face.y - height / 2;
  g.setColor({0, 0, 0, 0.75f});
  g.rectangle(true, {face.x - width / 2 - 4, top, width + 8, height}, 4);
  g.setColor(AMBER);
  for (size_t i = 0; i < lines.size(); ++i) onWholeUnits(g, lines[i], face.x - label_->width(lines[i]) / 2, top + 3 + float(i) * line);
}

void WatchGestures::drawDiagnostics(host::Graphics& g, const Watch::Face& face) {
  g.setColor({1, 0.2f, 0.9f, 0.9f});
  g.setLineWidth(1);
  const float across[] = {face.x - 10, face.y, face.x + 10, face.y}, down[] = {face.x, face.y - 10, face.x, face.y + 10};
  g.line(across);
  g.line(down);
  // The cross and this ring show where the code believes the middle and the edge of the face to
  // be.
  g.ellipse(false, face.x, face.y, face.radius - 1, face.radius - 1, 64);
  const std::vector<std::string> lines = diagnostics();
  const float line = label_->height() * 1.1f;
  float y = face.y - float(lines.size()) * line / 2;
  for (const std::string& text : lines) {
    const float w = label_->width(text);
    g.setColor({0, 0, 0, 0.7f});
    g.rectangle(true, {face.x - w / 2 - 2, y, w + 4, line});
    g.setColor({});
    onWholeUnits(g, text, face.x - w / 2, y);
    y += line;
  }
}

}  // namespace touch
