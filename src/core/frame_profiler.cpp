#include "core/frame_profiler.hpp"

#include <cstdio>
#include <numeric>

#include "base/format.hpp"
#include "base/guard.hpp"
#include "core/option_values.hpp"
#include "host/graphics.hpp"

namespace core {

static constexpr double SLOW_MS = 16.7, VERY_SLOW_MS = 33.3, SPIKE_SECTION_MS = 0.5, MIB = 1048576;
static constexpr size_t SPIKE_KEEP = 10;

void FrameProfiler::Ring::add(double value) {
  if (values_.size() < capacity_) {
    if (values_.empty()) values_.reserve(capacity_);
    values_.push_back(value);
  } else {
    values_[next_] = value;
  }
  next_ = (next_ + 1) % capacity_;
}

std::vector<double> FrameProfiler::Ring::newest(size_t last) const {
  size_t count = std::min(last, values_.size());
  std::vector<double> out(count);
  for (size_t i = 0; i < count; ++i) out[i] = values_[(next_ + capacity_ - 1 - i) % capacity_];
  return out;
}

static double meanOf(const std::vector<double>& values) {
  return values.empty() ? 0 : std::accumulate(values.begin(), values.end(), 0.0) / double(values.size());
}
double FrameProfiler::Ring::mean() const { return meanOf(values_); }

static FrameProfiler::Stats statsOf(std::vector<double> values) {
  if (values.empty()) return {};
  std::sort(values.begin(), values.end());
  auto rank = size_t(std::ceil(0.95 * double(values.size())));
  return {meanOf(values), values[std::max(rank, size_t(1)) - 1], values.back()};
}

static std::optional<double> benchFrames(FrameProfiler::Env env) {
  auto wanted = env("VASTREL_GAME_PROF");
  if (!wanted) return {};
  if (*wanted == "all") return HUGE_VAL;
  auto frames = readNumber(*wanted);
  return frames && *frames >= 1 ? frames : std::nullopt;
}

bool FrameProfiler::benchRequested(Env env) { return benchFrames(env).has_value(); }

void FrameProfiler::init(Env env) {
  auto frames = benchFrames(env);
  endless_ = frames && std::isinf(*frames);
  target_ = frames ? std::optional(size_t(std::min(*frames, 1e9))) : std::nullopt;
  std::string overlay = env("VASTREL_GAME_PROF_OVERLAY").value_or("");
  enabled_ = !overlay.empty() && overlay != "0";
  probeHeap_ = env("VASTREL_GC_PROBE") == "1";
  seen_ = 0;
  reported_ = false;
  reset();
}

void FrameProfiler::reset() {
  size_t window = target_ ? std::min(*target_, ALL_CAP) : WINDOW;
  work_ = intervals_ = heaps_ = calls_ = textures_ = growth_ = Ring(window);
  sections_.clear();
  order_.clear();
  spikes_.clear();
  lowestHeap_ = highestHeap_ = 0;
  recorded_ = over16_ = over33_ = 0;
  open_ = false;
  lastEnd_.reset();
  overlayTime_.reset();
}

void FrameProfiler::setEnabled(bool on) {
  if (!target_ && enabled_ && !on) writeOverlayLine();
  if (!target_ && !enabled_ && on) reset();
  enabled_ = on;
}

void FrameProfiler::beginFrame(bool gameActive) {
  open_ = gameActive && recording();
  if (!open_) {
    lastEnd_.reset();  // a pause is not an interval between frames
    return;
  }
  for (Section& section : sections_) section.time = section.depth = 0;
  if (probeHeap_) startHeap_ = heap();
  start_ = clock_.now();
}

FrameProfiler::Section* FrameProfiler::find(std::string_view name) {
  for (Section& section : sections_)
    if (section.name == name) return &section;
  return nullptr;
}

void FrameProfiler::push(std::string_view name) {
  if (!open_) return;
  Section* section = find(name);
  if (!section) {
    section = &sections_.emplace_back();
    section->name = name;
  }
  if (section->depth++ == 0) section->start = clock_.now();
}

void FrameProfiler::pop(std::string_view name) {
  Section* section = open_ ? find(name) : nullptr;
  if (!section || section->depth == 0 || --section->depth > 0) return;
  section->time += (clock_.now() - section->start) * 1000;
  if (section->ring) return;
  section->ring.emplace(work_.capacity());
  order_.push_back(size_t(section - sections_.data()));
}

void FrameProfiler::sampleGfx(const host::DrawStats& stats) {
  drawCalls_ = stats.drawCalls;
  canvasSwitches_ = stats.canvasSwitches;
  textureBytes_ = double(stats.textureBytes);
}

double FrameProfiler::vsyncMs() const {
  auto hz = links_.refresh ? links_.refresh() : std::nullopt;
  return 1000.0 / (hz && *hz > 0 ? *hz : 60);
}

void FrameProfiler::endFrame() {
  if (!std::exchange(open_, false)) return;
  double end = clock_.now();
  const Section* present = find("present");
  // Waiting for the display does not count as work, but a stall inside the present does: at most one refresh is subtracted.
  double waited = present ? std::min(present->time, vsyncMs()) : 0;
  auto interval = lastEnd_ ? std::optional(end - *lastEnd_) : std::nullopt;
  lastEnd_ = end;
  if (target_ && ++seen_ <= WARMUP) return;
  if (interval) intervals_.add(*interval);
  record(std::max((end - start_) * 1000 - waited, 0.0));
  if (!target_ || endless_ || reported_ || size_t(recorded_) < *target_) return;
  writeReport();
  if (links_.quit) links_.quit();
}

void FrameProfiler::record(double work) {
  ++recorded_;
  over33_ += work > VERY_SLOW_MS;
  over16_ += work > SLOW_MS;
  if (work > SLOW_MS) addSpike(work);
  work_.add(work);
  for (Section& section : sections_)
    if (section.ring) section.ring->add(section.time);
  double now = heap();
  heaps_.add(now);
  calls_.add(drawCalls_);
  textures_.add(textureBytes_);
  if (!probeHeap_) return;
  growth_.add(std::max(now - startHeap_, 0.0));
  lowestHeap_ = recorded_ == 1 ? now : std::min(lowestHeap_, now);
  highestHeap_ = std::max(highestHeap_, now);
}

void FrameProfiler::addSpike(double work) {
  auto below = std::find_if(spikes_.begin(), spikes_.end(), [&](const Spike& spike) { return spike.time < work; });
  if (below == spikes_.end() && spikes_.size() >= SPIKE_KEEP) return;
  std::string sections;
  for (size_t at : order_)
    if (const Section& section = sections_[at]; section.time > SPIKE_SECTION_MS)
      sections += *format(sections.empty() ? "%s=%.1fms" : " %s=%.1fms", section.name, section.time);
  std::string context = links_.context ? guard(links_.context).value_or("") : "";
  spikes_.insert(below, {recorded_, work, std::move(sections), context.empty() ? "?" : std::move(context)});
  if (spikes_.size() > SPIKE_KEEP) spikes_.pop_back();
}

FrameProfiler::Stats FrameProfiler::stats(std::string_view name, size_t last) const {
  if (name == "frame") return statsOf(work_.newest(last));
  for (const Section& section : sections_)
    if (section.name == name && section.ring) return statsOf(section.ring->newest(last));
  return {};
}

double FrameProfiler::fps(size_t last) const {
  double mean = meanOf(intervals_.newest(last));
  return mean > 0 ? 1 / mean : 0;
}

template <class... V>
void FrameProfiler::write(std::string_view text, const V&... values) const {
  std::string line = *format(text, values...) + "\n";
  if (links_.out)
    links_.out(line);
  else
    std::fwrite(line.data(), 1, line.size(), stderr);
}

void FrameProfiler::writeOverlayLine() {
  if (!enabled_ || recorded_ == 0) return;
  Stats frame = stats("frame", WINDOW);
  write("PROF overlay fps=%.1f frame mean=%.3fms p95=%.3fms worst=%.3fms over16=%d over33=%d", fps(WINDOW), frame.mean, frame.p95,
        frame.worst, over16_, over33_);
}

void FrameProfiler::writeReport() {
  reported_ = true;
  for (size_t at : order_) {
    Stats section = statsOf(sections_[at].ring->newest(ALL));
    write("PROF %s mean=%.3fms p95=%.3fms worst=%.3fms", sections_[at].name, section.mean, section.p95, section.worst);
  }
  Stats frame = stats("frame");
  write("PROF frame mean=%.3fms p95=%.3fms worst=%.3fms", frame.mean, frame.p95, frame.worst);
  write("PROF fps=%.1f", fps());
  write("PROF orvo_kb=%.0f drawcalls=%.0f texture_mb=%.1f", heaps_.mean(), calls_.mean(), textures_.mean() / MIB);
  if (probeHeap_) {
    Stats growth = statsOf(growth_.newest(ALL));
    write("PROF alloc_kb mean=%.1f p95=%.1f worst=%.1f (underestimate: GC inside a frame is clamped to 0)", growth.mean, growth.p95,
          growth.worst);
    write("PROF heap_kb min=%.0f max=%.0f", lowestHeap_, highestHeap_);
  }
  write("PROF spikes over16=%d over33=%d", over16_, over33_);
  for (size_t i = 0; i < spikes_.size(); ++i)
    write("PROF spike #%d frame=%d total=%.1fms %s ctx=%s", i + 1, spikes_[i].frame, spikes_[i].time, spikes_[i].sections,
          spikes_[i].context);
}

void FrameProfiler::finish() {
  if (!target_)
    writeOverlayLine();
  else if (!reported_ && recorded_ > 0)
    writeReport();
}

const std::string& FrameProfiler::overlayText() {
  double now = clock_.now();
  if (overlayTime_ && now - *overlayTime_ < 0.25) return overlay_;
  overlayTime_ = now;
  Stats frame = stats("frame", WINDOW);
  overlay_ = *format("FPS %.0f\nframe %.2f / %.2f / %.2f ms", fps(WINDOW), frame.mean, frame.p95, frame.worst);
  for (size_t at : order_) {
    Stats section = statsOf(sections_[at].ring->newest(WINDOW));
    overlay_ += *format("\n%s %.2f / %.2f", sections_[at].name, section.mean, section.p95);
  }
  overlay_ += *format("\norvo %.0f KB\ndraws %d  canvas %d\ntex %.1f MB\nspikes >16ms: %d  >33ms: %d", heap(), drawCalls_, canvasSwitches_,
                      textureBytes_ / MIB, over16_, over33_);
  return overlay_;
}

}  // namespace core
