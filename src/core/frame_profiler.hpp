// `FrameProfiler`: where the time of a game's frames goes: named sections, slow frames and the worst of them. F3 shows an overlay; a bench
// run (VASTREL_GAME_PROF) writes a report and ends the program. Switched off, each call is one test.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/function_ref.hpp"
#include "host/clock.hpp"

namespace host {
class Graphics;
struct DrawStats;
}  // namespace host

namespace core {

class FrameProfiler {
 public:
  using Env = FunctionRef<std::optional<std::string>(const std::string& name)>;
  struct Links {                                  // set by the shell; each may be empty
    std::function<void(std::string_view)> out;    // standard error otherwise
    std::function<std::string()> context;         // names the moment of a slow frame
    std::function<double()> heap;                 // KB
    std::function<std::optional<int>()> refresh;  // Hz, as measured or as the display says
    std::function<void()> quit;
  };

  explicit FrameProfiler(host::Clock& clock, Links links = {}) : clock_(clock), links_(std::move(links)) {}
  void setLinks(Links links) { links_ = std::move(links); }
  void init(Env env);
  static bool benchRequested(Env env);

  bool enabled() const { return enabled_; }
  void setEnabled(bool on);
  void toggle() { setEnabled(!enabled_); }

  void beginFrame(bool gameActive);
  void push(std::string_view section);  // may nest; they count independently
  void pop(std::string_view section);
  void sampleGfx(const host::DrawStats& stats);  // call it before the present, which resets them
  void endFrame();                               // right after the present
  void finish();                                 // the program ends

  struct Stats {
    double mean = 0, p95 = 0, worst = 0;  // ms
  };
  Stats stats(std::string_view section, size_t last = ALL) const;  // "frame": work without the wait for the display
  double fps(size_t last = ALL) const;
  std::pair<int, int> spikeCounts() const { return {over16_, over33_}; }

  const std::string& overlayText();  // renewed four times a second
  void draw(host::Graphics& graphics, float windowHeight);

 private:
  static constexpr size_t ALL = ~size_t(0), WINDOW = 120, ALL_CAP = 200000;
  static constexpr int WARMUP = 60;

  class Ring {
   public:
    explicit Ring(size_t capacity = WINDOW) : capacity_(capacity) {}
    void add(double value);
    std::vector<double> newest(size_t last) const;
    double mean() const;
    size_t capacity() const { return capacity_; }

   private:
    size_t capacity_, next_ = 0;
    std::vector<double> values_;
  };
  struct Section {
    std::string name;
    double time = 0, start = 0;  // ms of this frame; s
    int depth = 0;
    std::optional<Ring> ring;  // since it first completed
  };
  struct Spike {
    int frame;
    double time;
    std::string sections, context;
  };

  bool recording() const { return enabled_ || (target_ && !reported_); }
  void reset();
  Section* find(std::string_view name);
  double heap() const { return links_.heap ? links_.heap() : 0; }
  double vsyncMs() const;
  void record(double work);
  void addSpike(double work);
  template <class... V>
  void write(std::string_view format, const V&... values) const;
  void writeOverlayLine();
  void writeReport();

  host::Clock& clock_;
  Links links_;
  bool enabled_ = false, probeHeap_ = false;

  std::optional<size_t> target_;  // frames of a bench run
  bool endless_ = false, reported_ = false;
  int seen_ = 0;

  bool open_ = false;
  double start_ = 0, startHeap_ = 0;  // time and heap at the start of the open frame
  std::optional<double> lastEnd_;
  int drawCalls_ = 0, canvasSwitches_ = 0;
  double textureBytes_ = 0;

  std::vector<Section> sections_;
  std::vector<size_t> order_;  // sections in the order in which they first completed
  Ring work_, intervals_, heaps_, calls_, textures_, growth_;
  double lowestHeap_ = 0, highestHeap_ = 0;
  int recorded_ = 0, over16_ = 0, over33_ = 0;
  std::vector<Spike> spikes_;  // worst first

  std::string overlay_;
  std::optional<double> overlayTime_;
};

}  // namespace core
