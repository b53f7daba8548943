/*
 * Turns pins into archive bytes: the source of a pin decides where to look, and its digest decides
 * whether the answer counts. The constructor hands the pins to a detached thread, which pushes one
 * result per pin, good or bad, into a channel shared with the object. The owner takes them with
 * `next()` and calls `taken()` after each, so `busy()` ends once every pin is answered.
 */
#include "launcher/mod_fetch.hpp"

#include "base/budget.hpp"
#include "base/digests.hpp"
#include "base/json.hpp"

namespace launcher {

ModPin ModPin::of(const Value& pin) {
  auto text = [&](const char* key) { return std::string(pin[key].text()); };
  return {text("id"), text("source"), text("repo"), text("version"), text("sha256"), text("md5"), toText(pin["file"])};
}

static std::string escapedUrl(std::string_view path) {  // keeps slashes
  std::string url;
  for (char c : path) {
    bool plain = std::isalnum(uint8_t(c)) || std::string_view("-._~/").find(c) != std::string_view::npos;
    static constexpr char DIGITS[] = "0123456789ABCDEF";
    if (plain) {
      url += c;
    } else {
      // A space, 0x20, becomes "%20". Without the casts to uint8_t a byte above 127 could be
      // negative and index before the table.
      url += '%';
      url += DIGITS[uint8_t(c) >> 4];
      url += DIGITS[uint8_t(c) & 15];
    }
  }
  return url;
}

static Result<std::string> fromRelease(const ModFetch::Get& get, const ModPin& pin) {
  constexpr int TRIED = 16;  // limits downloads, since the repository chosen by the cart's author may list any number of files
  int tried = 0;
  std::string problem = "no release " + pin.version + " of " + pin.repo;
  // Tags are written both ways: version 1.2.0 is looked up as "v1.2.0", then as "1.2.0". `tried`
  // counts across both.
  for (const char* prefix : {"v", ""}) {
    auto page = get("https://api.github.com/repos/" + escapedUrl(pin.repo) + "/releases/tags/" + escapedUrl(prefix + pin.version));
    if (page && page->size() > budget::ANSWER_RECORD) page = fail("api.github.com says too much");
    auto release = page ? Json::decode(*page) : fail(page.error());
    const Value assets = release ? (*release)["assets"] : Value();
    if (!assets.isTable()) continue;
    for (const auto& [i, asset] : *assets.table()) {
      std::string url(asset["browser_download_url"].text());
      if (!asset["name"].text().ends_with(".zip") || !url.starts_with("https://")) continue;
      if (++tried > TRIED) return fail(problem);
      auto archive = get(url);
      if (archive && sha256(*archive) == pin.sha256) return archive;
      problem = archive ? "the file on the net is not the one that was pinned" : archive.error();
    }
  }
  return fail(problem);
}

Result<std::string> ModFetch::fetch(const Get& get, const ModPin& pin) {
  if (pin.source == "github") return fromRelease(get, pin);
  if (pin.source != "gamebanana") return fail("Only on the machine where this cart was made.");
  auto archive = get("https://gamebanana.com/dl/" + escapedUrl(pin.file));
  if (archive && md5(*archive) != pin.md5) return fail("the file on the net is not the one that was pinned");
  return archive;
}

// The thread may outlive the launcher, so it uses only what it owns.
ModFetch::ModFetch(Get get, std::vector<ModPin> pins) : left_(pins.size()) {
  // `left_` was set from `pins.size()` before this line moves the pins away.
  auto work = [get = std::move(get), pins = std::move(pins), got = got_] {
    for (const ModPin& pin : pins) got->push({pin.id, fetch(get, pin)});
  };
  // Without a thread the work runs here, and the results are waiting in the channel when the
  // constructor returns.
  if (!host::Thread::startDetached(work)) work();
}

}  // namespace launcher
