/*
 * Brings an update from the check through the download to the next start. `start` and `download`
 * each give a job to `run`, which executes it on a detached thread and leaves the next state in
 * the shared `Work`; the main thread polls `state`. A good run goes through Checking, Available,
 * Downloading and Ready, and a failure leads to Ended with a message. At the next start
 * `runDownloadedUpdate` replaces the process, and `confirmWorking` later marks the version as
 * working.
 */
#include "shell/updater.hpp"

#include <atomic>
#include <mutex>

#include "base/budget.hpp"
#include "base/logger.hpp"
#include "host/folder_lock.hpp"
#include "host/threads.hpp"
#include "shell/machine.hpp"
#include "shell/project.hpp"

namespace shell {

// Shared by the updater and its thread. `here` is atomic because the download changes it without
// taking the mutex.
struct Updater::Work {
  std::mutex mutex;  // protects the fields below
  State state = State::Checking;
  std::string trouble;
  Payload payload{};
  std::string text, signature;
  std::atomic<size_t> here = 0;  // bytes downloaded
};

static Payload::Place placeOf(host::Files& files, host::System& system, std::string_view version) {
  return {.key = std::string(UPDATE_KEY),
          .feed = std::string(UPDATE_FEED),
          .version = std::string(version),
          .folder = files.saveFolder() + "/updates",
          .platform = system.os() + "-" + system.architecture(),
          .program = files.executable()};
}

std::unique_ptr<Updater> Updater::of(Machine& m) {
  host::Files& files = m.host.files();
  const bool managed = m.env("VASTREL_PORTMASTER_MANAGED") == "1" || m.version.isDev() || !m.platform.networkValidated;
  // Requires a packaged program with its build information, and no git checkout around it.
  const bool inPlace = files.packaged() && files.info("build-info.json") && !host::NativeFiles::info(files.sourceFolder() + "/.git");
  if (UPDATE_KEY.empty() || UPDATE_FEED.empty() || managed || !inPlace) return nullptr;
  return std::make_unique<Updater>(placeOf(files, m.system, m.version.engine), m.hostShell.getter());
}

void Updater::runDownloadedUpdate(const std::vector<std::string>& arguments) {
  if (UPDATE_KEY.empty()) return;
  std::vector<std::string> line;
  {
    const auto files = host::openFiles({});  // closed again before the program opens them
    if (!files) return;
    const Payload::Place place = placeOf(**files, host::system(), core::Version().engine);
    line.push_back(Payload::begin(place));
    // With an empty path this returns, and the present program goes on starting.
    if (line[0].empty()) return;
    // Cuts the path after the first folder below the updates: with "/s/updates" as the folder,
    // "/s/updates/1.2/bin/x" becomes "/s/updates/1.2".
    host::stayIn(line[0].substr(0, line[0].find('/', place.folder.size() + 1)));
  }
  line.insert(line.end(), arguments.begin(), arguments.end());
  const auto failed = host::replaceSelf(line);
  Logger::warn("the update does not start: %s", failed.error());
}

// --- on the background thread

void Updater::run(State meanwhile, std::function<Result<State>(Work& work)> job) {
  // The thread gets its own reference, so the record outlives an updater that is destroyed during
  // the job.
  const std::shared_ptr<Work> work = work_;
  // Needs no lock: the record is either new, or `state` has already seen the result of its
  // previous job.
  work->state = meanwhile;
  const bool begun = host::Thread::startDetached([work, job = std::move(job)] {
    // The job runs without the lock, otherwise `state` would block the main thread during a
    // download.
    const auto next = job(*work);
    const std::lock_guard lock(work->mutex);
    work->state = next.value_or(State::Ended);
    if (!next) work->trouble = next.error();
  });
  if (!begun) work->state = State::Ended;
}

void Updater::start() {
  // Before the first check `state` gives Ended, so this lets it through. An Available update may
  // be checked again.
  if (const State now = state(); now != State::Ended && now != State::Available) return;
  // A fresh record, so that no message, payload or byte count of an earlier check remains.
  work_ = std::make_shared<Work>();
  run(State::Checking, [place = place_, fetch = fetch_](Work& work) -> Result<State> {
    const std::string url = place.feed + "/latest.json";
    const core::HttpOptions few{.maxBytes = budget::ANSWER_RECORD};
    // The signature is fetched only once the text is there. The empty failure is a filler: the
    // next line then reports the error of the text.
    auto text = fetch(url, few), signature = text ? fetch(url + ".sig", few) : fail("");
    if (!text || !signature) return fail(text ? signature.error() : text.error());
    // Removes a line end after the signature. If there is nothing but white space, `npos` + 1 is 0
    // and the whole text goes.
    signature->erase(signature->find_last_not_of(" \r\n") + 1);
    auto payload = Payload::verifyFeed(place, *text, *signature);
    if (!payload) return fail(payload.error());
    // The lock is taken only after both requests and the verification, and just for storing the
    // result.
    const std::lock_guard lock(work.mutex);
    work.payload = std::move(*payload);
    work.text = std::move(*text);
    work.signature = std::move(*signature);
    return State::Available;
  });
}

void Updater::download() {
  if (state() != State::Available) return;
  run(State::Downloading, [place = place_, fetch = fetch_](Work& work) -> Result<State> {
    const Payload& payload = work.payload;  // no longer changed by other threads
    // The payload's size limits the request and also the count, so the progress does not exceed 1.
    const auto archive =
        fetch(payload.url,
              {.maxTime = 600, .maxBytes = payload.size, .arrived = [&](size_t bytes) { work.here = std::min(bytes, payload.size); }});
    if (!archive) return fail(archive.error());
    const auto done = payload.install(place, *archive, work.text, work.signature);
    return done ? Result<State>(State::Ready) : fail(done.error());
  });
}

// --- on the main thread

auto Updater::state() -> State {
  if (!work_) return State::Ended;
  const std::lock_guard lock(work_->mutex);
  // The exchange empties the message, so it is logged once however often the state is polled.
  if (!work_->trouble.empty()) Logger::info("no update: %s", std::exchange(work_->trouble, ""));
  return work_->state;
}

double Updater::progress() { return state() == State::Downloading ? double(work_->here) / double(work_->payload.size) : 0; }

std::string Updater::version() const {
  if (!work_) return "";
  const std::lock_guard lock(work_->mutex);
  return work_->payload.version;
}

launcher::UpdateNews Updater::news() {
  using Now = launcher::UpdateNews::Now;
  const State now = state();
  // Happens once for each update found, because `download` leaves the state Available. This call
  // still answers Looking.
  if (now == State::Available) download();
  if (now == State::Ready) return {Now::Ready, version()};
  return {!work_ ? Now::Unknown : now == State::Ended ? Now::Nothing : Now::Looking};
}

void Updater::countShownTime(double dt) {
  constexpr double LONG = 10;  // seconds
  shownFor_ += dt;
  if (shownFor_ >= LONG) confirmWorking();
}

void Updater::confirmWorking() {
  // Both the timer and a regular exit may come here; the flag lets only the first one through.
  if (!std::exchange(confirmed_, true)) Payload::markWorking(place_);
}

}  // namespace shell
