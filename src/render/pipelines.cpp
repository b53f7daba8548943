/*
 * Keeps the frame passes that mods bring and calls their script functions. `install` collects the
 * rows, the options supply a level for each id, and updates, key presses and finished frames then
 * go through the rows in one order. Script calls go through `run`, which switches a pipeline off
 * after a failure. The tilt is shared state: choosing a world pipeline sets it to 0, and while it
 * is on such pipelines count as level 0.
 */
#include "render/pipelines.hpp"

#include "base/table.hpp"
#include "render/tilt.hpp"

namespace render {

void Pipelines::install(const Table& data) {
  pipelines_.clear();
  const Value& rows = data.get("render_pipelines");
  if (!rows.isTable()) return;
  for (const auto& [id, record] : *rows.table())
    if (record.isTable() && id != "_owners") pipelines_.push_back({id, record});
}

// The tilted world and one that a pipeline draws exclude each other; whichever was chosen last is seen.
int Pipelines::level(const Pipeline& pipeline) const {
  if (pipeline.broken || (pipeline.record["world"].truthy() && tilt_.level() > 0)) return 0;
  // The stored level may come from other data, so it is limited: 5 with `levels` 2 gives 2.
  return std::clamp(levels_->get(pipeline.id).whole(), 0, std::max(pipeline.record["levels"].whole(1), 0));
}

bool Pipelines::worldTaken() const {
  // Reads the stored levels rather than `level`, which answers 0 while the world is tilted and
  // would hide the very conflict that is looked for.
  return std::ranges::any_of(pipelines_, [&](const Pipeline& p) { return p.record["world"].truthy() && levels_->get(p.id).number() > 0; });
}

void Pipelines::applyOptions(const Value& options) {
  Value stored = options["pipelines"];
  // A copy, so that key presses do not change the options until `syncOptions` writes them back.
  levels_ = stored.isTable() ? deepCopy(stored).table() : table().get();
  if (worldTaken()) tilt_.setLevel(0);
}

void Pipelines::syncOptions(Table& options) const {
  options.set("pipelines", deepCopy(levels_));
  if (worldTaken()) options.set("tilt", 0);
}

std::optional<Results> Pipelines::run(Pipeline& pipeline, const char* operation, Args arguments, bool draws) {
  Value body = pipeline.record[operation];
  // A missing function is no failure and leaves `broken` as it is.
  if (!body.isFunction() || pipeline.broken) return {};
  auto answer = draws ? runtime_.runDrawing(body, arguments) : runtime_.run(body, arguments);
  pipeline.broken = !answer;
  return answer;
}

void Pipelines::update(double dt) {
  for (Pipeline& pipeline : pipelines_) run(pipeline, "update", std::array{Value(dt)});
}

bool Pipelines::hotkey(std::string_view key, const Value& top, const Value& world) {
  for (Pipeline& pipeline : pipelines_) {
    const Value& record = pipeline.record;
    if (pipeline.broken || record["key"].isNone() || toText(record["key"]) != key) continue;
    bool allowed = !record["world"].truthy() || (world.truthy() && top == world);
    if (record["gate"].isFunction()) {
      auto answer = run(pipeline, "gate", std::array{top, world});
      // A gate replaces the rule above altogether; one that fails refuses.
      allowed = answer && (*answer)[0].truthy();
    }
    if (!allowed) return false;
    // Goes round through off: with `levels` 2 the steps are 0, 1, 2, 0.
    int highest = std::max(record["levels"].whole(1), 1), next = (level(pipeline) + 1) % (highest + 1);
    levels_->set(pipeline.id, next);
    if (record["world"].truthy() && next > 0) tilt_.setLevel(0);
    return true;
  }
  return false;
}

bool Pipelines::wantsPresent() const {
  return std::ranges::any_of(pipelines_, [&](const Pipeline& p) { return p.record["present"].isFunction() && level(p) > 0; });
}

Ref<host::Surface> Pipelines::present(host::Graphics& graphics, Ref<host::Surface> frame, const Ref<FrameViewport>& info) {
  for (Pipeline& pipeline : pipelines_) {
    if (level(pipeline) == 0) continue;
    host::SavedAll saved(graphics);
    lend(info->canvas, frame);
    auto answer = run(pipeline, "present", std::array{Value(info->canvas), Value(info)}, true);
    // The next pipeline receives this result. Without a usable picture the frame passes on
    // unchanged.
    if (auto* made = answer ? (*answer)[0].as<Picture>() : nullptr; made && made->surface) frame = made->surface;
  }
  info->canvas = {};
  return frame;
}

}  // namespace render
