// A valid update feed, and many invalid ones that must leave the installed program unchanged.
#include "shell/updater.hpp"

#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <zlib.h>

#include <atomic>
#include <filesystem>
#include <thread>

#include "base/digests.hpp"
#include "base/json.hpp"
#include "host/files.hpp"
#include "host/folder_lock.hpp"
#include "spoiled.hpp"

namespace shell {
namespace {

// Makes a new key pair for each test, so no private key has to be stored. It owns the pair and
// frees it, so it must not be copied.
struct Signer {
  EVP_PKEY* pair = EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519");
  ~Signer() { EVP_PKEY_free(pair); }
  std::string key() const {
    // A raw Ed25519 public key has 32 bytes, which become 64 hex digits.
    std::string raw(32, '\0');
    size_t size = raw.size();
    EVP_PKEY_get_raw_public_key(pair, reinterpret_cast<unsigned char*>(raw.data()), &size);
    return hexText(raw);
  }
  std::string sign(const std::string& text) const {
    std::string signature(64, '\0');
    size_t size = signature.size();
    EVP_MD_CTX* context = EVP_MD_CTX_new();
    // Ed25519 hashes the message itself, so no digest is named, and the whole text is signed in
    // one call.
    EVP_DigestSignInit(context, nullptr, nullptr, nullptr, pair);
    EVP_DigestSign(context, reinterpret_cast<unsigned char*>(signature.data()), &size, reinterpret_cast<const unsigned char*>(text.data()),
                   text.size());
    EVP_MD_CTX_free(context);
    return hexText(signature);
  }
};

// Gives the lowest byte first and exactly size bytes: 0x0314 in two bytes becomes 14 03. Higher
// bytes are dropped, and zero serves as filler.
std::string littleEndian(size_t value, int size) {
  std::string bytes;
  for (int i = 0; i < size; ++i, value >>= 8) bytes += char(value);
  return bytes;
}

using Files = std::vector<std::pair<std::string, std::string>>;

// Builds a zip archive in memory without compression, which is why the packed and the unpacked
// size are the same number. The mode goes into every row of the directory, so a caller can pass
// files off as symbolic links with 0120777.
std::string zip(const Files& files, unsigned mode = 0100644) {
  std::string data, rows;
  for (const auto& [path, bytes] : files) {
    const size_t sum = crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), uInt(bytes.size()));
    const std::string sizes = littleEndian(sum, 4) + littleEndian(bytes.size(), 4) + littleEndian(bytes.size(), 4) +
                              littleEndian(path.size(), 2) + littleEndian(0, 2);
    // The row comes before the data is appended, because data.size() is at this moment the offset
    // at which the file's own header will begin.
    rows += "PK\1\2" + littleEndian(0x0314, 2) + littleEndian(10, 2) + std::string(8, '\0') + sizes + littleEndian(0, 6) +
            littleEndian(size_t(mode) << 16, 4) + littleEndian(data.size(), 4) + path;
    data += "PK\3\4" + littleEndian(10, 2) + std::string(8, '\0') + sizes + path + bytes;
  }
  // The directory starts where the data ends. This closing record is 22 bytes long.
  return data + rows + "PK\5\6" + littleEndian(0, 4) + littleEndian(files.size(), 2) + littleEndian(files.size(), 2) +
         littleEndian(rows.size(), 4) + littleEndian(data.size(), 4) + littleEndian(0, 2);
}

// Gives each test an empty update folder and a matching set of key, files and archive. The process
// number in the folder's name keeps test programs that run side by side apart.
struct Updates : testing::Test {
  Updates() {
    std::filesystem::remove_all(folder);
    place = {.key = signer.key(), .feed = "https://feed", .version = "1.2.0", .folder = folder.string(), .platform = "Linux-x64"};
  }
  ~Updates() override { std::filesystem::remove_all(folder); }

  // Describes the current files and archive truthfully. Tests take this valid feed and spoil
  // single fields of it.
  Ref<Table> feed(const std::string& version) const {
    auto digests = table();
    for (const auto& [path, bytes] : files) digests->set(std::string_view(path), sha512(bytes));
    const Value payload = table({{"url", "https://feed/p.zip"},
                                 {"size", archive.size()},
                                 {"sha512", sha512(archive)},
                                 {"program", "bin/tarnwick"},
                                 {"files", digests}});
    return table({{"version", version}, {"payloadHost", "hostkit"}, {"minShell", 1}, {"payloads", table({{"Linux-x64", payload}})}});
  }
  Result<> install(const Ref<Table>& what, const std::string& bytes) {
    // Encoded once, since the signature covers these exact bytes and the same text goes to both
    // steps.
    const std::string text = *Json::encode(what), signature = signer.sign(text);
    const auto payload = Payload::verifyFeed(place, text, signature);
    return payload ? payload->install(place, bytes, text, signature) : fail(payload.error());
  }
  // Lists what an update left in the folder. The entry "failed" may stay behind, so it does not
  // count.
  std::vector<std::string> left() const {
    std::vector<std::string> names = host::NativeFiles::list(folder.string());
    std::erase(names, "failed");
    return names;
  }

  Signer signer;
  const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / ("updates" + std::to_string(getpid()));
  Payload::Place place;
  Files files{{"bin/tarnwick", "program"}, {"assets/a.txt", "words"}};
  // Has to follow files, from which it is built when the fixture is created.
  std::string archive = zip(files);
};

}  // namespace

// Each row breaks one thing in an otherwise valid update and names the refusal it expects. After
// each, the folder must be empty and there must be no program to start.
TEST_F(Updates, BadOnesLeaveNothingBehind) {
  struct Bad {
    const char* why;
    // If this is empty, the loop fits size and digest to the archive, so that the update passes
    // those checks and fails at a later one. The row with a function that does nothing avoids this
    // on purpose: its longer archive must clash with the feed.
    std::function<void(Table& feed, Table& payload)> spoil;
    std::string archive{};
  };
  Files more = files, other = files, outside = files;
  more.push_back({"extra", ""});
  // As long as "words", so only the digest can tell the difference.
  other[1].second = "wards";
  outside[1].first = "../a.txt";
  // The version "1.10" is refused although another test installs 1.10.0: two numbers are not
  // enough. The cut of 30 bytes in the last row removes the closing record of 22 bytes and the end
  // of the directory before it.
  const Bad bad[] = {
      {"there is nothing newer", [](Table& feed, Table&) { feed.set("version", "1.2.0"); }},
      {"there is nothing newer", [](Table& feed, Table&) { feed.set("version", "1.10"); }},
      {"there is nothing newer", [](Table& feed, Table&) { feed.set("version", "../../9.0.0"); }},
      {"the update is for another kind of package", [](Table& feed, Table&) { feed.set("minShell", 99); }},
      {"the update is for another kind of package", [](Table& feed, Table&) { feed.set("payloadHost", "x"); }},
      {"the update has no size that is allowed", [](Table&, Table& payload) { payload.set("size", 1e12); }},
      {"the update has no program", [](Table&, Table& payload) { payload.set("program", "bin/sh"); }},
      {"the update lies in another place", [](Table&, Table& payload) { payload.set("url", "https://feed.example/p.zip"); }},
      {"the update lies in another place", [](Table&, Table& payload) { payload.set("url", "https://feed/../p.zip"); }},
      {"the update is not what was signed", [](Table&, Table& payload) { payload.set("sha512", "00"); }},
      {"the update is not what was signed", [](Table&, Table&) {}, archive + "x"},
      {"the update holds other files than were signed", {}, zip(more)},
      {"the update holds other files than were signed", {}, zip(other)},
      {"the archive leads out of itself", {}, zip(outside)},
      {"the archive leads out of itself", {}, zip(files, 0120777)},
      {"the archive is damaged", {}, archive.substr(0, archive.size() - 30)},
  };
  for (const Bad& one : bad) {
    // A new feed for each row, because spoil changes it in place. The reference below points into
    // it.
    const Ref<Table> what = feed("1.3.0");
    Table& payload = *what->get("payloads")["Linux-x64"].table();
    const std::string& bytes = one.archive.empty() ? archive : one.archive;
    if (one.spoil) {
      one.spoil(*what, payload);
    } else {
      payload.set("size", bytes.size());
      payload.set("sha512", sha512(bytes));
    }
    const auto done = install(what, bytes);
    EXPECT_EQ(done ? "" : done.error(), one.why);
    EXPECT_TRUE(left().empty()) << one.why;
    EXPECT_EQ(Payload::begin(place), "");
  }
  const std::string text = *Json::encode(feed("1.3.0"));
  // The added space changes nothing in the meaning of the JSON, but the signature is checked
  // against the bytes.
  EXPECT_EQ(Payload::verifyFeed(place, text + " ", signer.sign(text)).error(), "the feed is not signed by us");
}

// A signed feed can contain anything: the update either works completely, or is refused and leaves no files.
TEST_F(Updates, BentOnes) {
  // Sets the number of rounds, 200 by default. A text that is no number counts as 0, and the last
  // check then fails for lack of successes.
  const char* many = std::getenv("TARNWICK_STRANGERS");
  int came = 0;
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 200); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    // The seed alone decides what is bent, so the round named in a failure can be repeated.
    base::SeededRandom dice(seed);
    std::string bent = archive;
    // Flips up to three single bits at random places.
    for (int left = dice.draw(0, 3); left; --left) bent[size_t(dice.draw(0, int(bent.size()) - 1))] ^= char(1 << dice.draw(0, 7));
    const Ref<Table> what = feed("1.3.0");
    Table& payload = *what->get("payloads")["Linux-x64"].table();
    // Size and digest are taken from the bent archive, so the damage gets past them and reaches
    // the unpacking. The digests of the single files still describe the good ones.
    payload.set("size", bent.size());
    payload.set("sha512", sha512(bent));
    if (dice.draw(0, 1)) tests::spoil(*what, dice);
    const auto done = install(what, bent);
    const std::string program = Payload::begin(place);
    came += done.has_value();
    // An install that reports success must give a program to start, and one that reports an error
    // must not.
    EXPECT_EQ(done.has_value(), !program.empty());
    EXPECT_TRUE(done ? program == folder.string() + "/1.3.0/bin/tarnwick" : left().empty() && !done.error().empty());
    // Otherwise the next round would find 1.3.0 installed and refuse its own feed as not newer.
    std::filesystem::remove_all(folder);
  }
  // Guards against a test that sees nothing but refusals. With even dice, about 25 of 200 rounds
  // change nothing: a quarter flip no bit, and half of those keep their feed.
  EXPECT_GT(came, 10);
}

// Follows updates through their life. Each begin counts as an attempt to start, and markWorking
// confirms it; a begin that finds the previous attempt unconfirmed drops the update.
TEST_F(Updates, AGoodOneRunsUntilItFails) {
  ASSERT_TRUE(install(feed("1.10.0"), archive));
  const std::string program = folder.string() + "/1.10.0/bin/tarnwick";
  EXPECT_EQ(Payload::begin(place), program);
  // The archive stores the files as 0644, so the right to execute comes from the updater and not
  // from the zip.
  EXPECT_NE(std::filesystem::status(program).permissions() & std::filesystem::perms::owner_exec, std::filesystem::perms::none);
  Payload::markWorking(place);
  EXPECT_EQ(Payload::begin(place), program);
  // Versions are compared number by number; as text, 1.9.0 would come after 1.10.0.
  EXPECT_EQ(install(feed("1.9.0"), archive).error(), "there is nothing newer");  // signed, but old

  // The begin before the refused install was never confirmed, so this one takes the update for
  // broken.
  EXPECT_EQ(Payload::begin(place), "");  // the update failed to start last time
  EXPECT_TRUE(left().empty());
  // The failed version is remembered, or the program would fetch and lose it again at every start.
  EXPECT_EQ(install(feed("1.10.0"), archive).error(), "there is nothing newer");

  ASSERT_TRUE(install(feed("1.11.0"), archive));
  place.program = folder.string() + "/1.11.0/bin/tarnwick";  // running from the update's folder, whatever its version says
  // A program that already runs from the update must not start it again. Asked twice to show that
  // these calls do not count as failed attempts: the update is still offered further down.
  EXPECT_EQ(Payload::begin(place) + Payload::begin(place), "");
  std::filesystem::create_directories(folder / "ready.json.part/x");  // blocks the file that install needs
  EXPECT_FALSE(install(feed("1.12.0"), archive));
  EXPECT_FALSE(std::filesystem::exists(folder / "1.12.0"));
  std::filesystem::remove_all(folder / "ready.json.part");
  place.program.clear();
  EXPECT_EQ(Payload::begin(place), folder.string() + "/1.11.0/bin/tarnwick");  // the previous update is still used
  Payload::markWorking(place);
  // Confirmed just before, so only the changed file can be the reason for the refusal. It keeps
  // its length, which means that begin looks at the contents.
  ASSERT_TRUE(host::NativeFiles::write(folder.string() + "/1.11.0/assets/a.txt", "wards"));
  EXPECT_EQ(Payload::begin(place), "");
  EXPECT_TRUE(left().empty());
}

// The program was started twice at once, or a window of the older one is still open: neither loses its files.
TEST_F(Updates, LeaveOtherWindowsAlone) {
  auto begun = [&](const char* version) { return Payload::begin(place) == folder.string() + "/" + version + "/bin/tarnwick"; };
  ASSERT_TRUE(install(feed("1.3.0"), archive));
  EXPECT_TRUE(begun("1.3.0"));
  // Stands for the first window, which holds the folder of its version until the test ends.
  const host::FolderLock first((folder / "1.3.0").string());
  // Not confirmed either, but the lock shows that the version is in use, so it does not count as
  // failed.
  EXPECT_TRUE(begun("1.3.0")) << "it is about to come up";
  ASSERT_TRUE(install(feed("1.4.0"), archive));
  EXPECT_TRUE(begun("1.4.0"));
  // A newer version would otherwise clear the old one away.
  EXPECT_TRUE(std::filesystem::exists(folder / "1.3.0/assets/a.txt"));
}

// Runs the updater with its own thread and a transport made of a lambda. The shared counters are
// atomic for that reason, and they are declared before the updater so that they outlive it.
TEST_F(Updates, ComeByThemselves) {
  // The line break at the end must not spoil the signature.
  const std::string text = *Json::encode(feed("1.3.0")), signature = signer.sign(text) + "\n";
  std::atomic<int> asked = 0;
  std::atomic<bool> held = true;
  Updater updater(place, [&](const std::string& url, const core::HttpOptions& options) -> Result<std::string> {
    ++asked;
    // Only the archive is fetched with a progress callback. It reports half of the bytes and then
    // waits for the test, which can look at the running download in peace.
    if (options.arrived) {
      EXPECT_EQ(options.maxBytes, archive.size());
      options.arrived(archive.size() / 2);
      while (held) std::this_thread::yield();
    }
    if (url == "https://feed/latest.json") return text;
    if (url == "https://feed/latest.json.sig") return signature;
    return url == "https://feed/p.zip" ? Result<std::string>(archive) : fail("404");
  });
  using State = Updater::State;
  // Waits until the state is no longer the given one, for at most about 1000 * 5 ms = 5 seconds,
  // so a stuck updater fails the next check and does not hang the test.
  auto wait = [&](State over) {
    for (int i = 0; i < 1000 && updater.state() == over; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
  };
  updater.start();
  wait(State::Checking);
  ASSERT_EQ(updater.state(), State::Available);
  updater.download();
  for (int i = 0; i < 1000 && updater.progress() == 0; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
  EXPECT_NEAR(updater.progress(), 0.5, 0.01);
  updater.start();  // asking again during the download does nothing
  updater.download();
  // Must come before the wait, since the transport does not return until then.
  held = false;
  wait(State::Downloading);
  // Feed, signature and archive, one request each: the repeated calls added none.
  EXPECT_EQ(asked, 3);
  ASSERT_EQ(updater.state(), State::Ready);
  EXPECT_EQ(updater.version(), "1.3.0");
  EXPECT_NE(Payload::begin(place), "");
}

}  // namespace shell
