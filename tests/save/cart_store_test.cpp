/*
 * Runs the cart store on a disk held in memory and checks that the folder of cart files and the
 * registry in the saved options agree. The files lead: list() brings the registry in line with
 * them, while index() gives the registry as it stands. Installing and uninstalling are also broken
 * off after each step and hit by several kinds of disk fault, after which a new Shelf on the same
 * files plays the next start. The last test turns a set of installed mods into a cart.
 */
#include "save/cart_store.hpp"

#include <gtest/gtest.h>

#include "base/save_serializer.hpp"
#include "tests_support.hpp"

namespace save {
namespace {

using Files = tests::MemoryFs::Files;
using Fault = tests::MemoryFs::Fault;

// The order of the members matters, as they are built in the order of declaration: `disk` refers
// into `bench`, `saves` needs its services, and `carts` takes both `saves` and `disk`. The given
// files reach the disk only after that.
struct Shelf {
  explicit Shelf(Files files = {}) { disk.files = std::move(files); }
  tests::Bench bench;
  tests::MemoryFs& disk = bench.persistence;
  SaveData saves{bench.services()};
  CartStore carts{saves, disk};

  Value registry() { return saves.loadOptions()->get("carts"); }
  std::string titles() {
    std::string text;
    for (const auto& row : carts.list()) text += std::string(row->get("title").text()) + " ";
    return text;
  }
  // The disk is lent a local list, so the pointer must be cleared before returning, or later
  // changes would be recorded through it.
  std::vector<Files> watched(const std::function<void()>& action) {  // the disk after every change
    std::vector<Files> moments;
    disk.moments = &moments;
    action();
    disk.moments = nullptr;
    return moments;
  }
};

std::string cartFile(std::string_view id, std::string_view version, std::string_view title = "Moon Run") {
  // The pinned mod shares the version of the cart. Parsing before encoding gives the same form
  // that a store hands out, so exportFile can be compared with this text.
  auto pin = table({{"id", "moon"}, {"source", "local"}, {"version", version}});
  auto cart = CartManifest::parse(table({{"id", id},
                                         {"title", title},
                                         {"version", version},
                                         {"author", "Ada"},
                                         {"shell", "#aabbcc"},
                                         {"base", "tobrin"},
                                         {"mods", list({pin})}}));
  return CartManifest::encode(**cart).value();
}

}  // namespace

TEST(CartStore, TheRegistryFollowsTheFolder) {
  // Two of the five files count. `broken` cannot be read, `other` holds the id moon, which does
  // not fit its file name, and `notes` has a different ending.
  Shelf shelf({{"carts/moon.trkcart", cartFile("moon", "1.0.0")},
               {"carts/sun.trkcart", cartFile("sun", "1.0.0", "a sunny day")},
               {"carts/broken.trkcart", "return {"},
               {"carts/other.trkcart", cartFile("moon", "1.0.0")},
               {"carts/notes.txt", "x"}});
  // Order by id would put moon first, and so would plain byte order, where "M" comes before "a".
  // The list goes by title, regardless of case.
  EXPECT_EQ(shelf.titles(), "a sunny day Moon Run ");
  EXPECT_EQ(shelf.registry()["moon"]["file"], "carts/moon.trkcart");
  EXPECT_EQ(shelf.registry()["moon"]["hash"], shelf.carts.get("moon")->hash);
  EXPECT_EQ(shelf.registry().table()->size(), 2u);
  // The registry already matches the folder, so listing again must not write anything.
  EXPECT_TRUE(shelf.watched([&] { shelf.carts.list(); }).empty());
  EXPECT_EQ(shelf.carts.list("tobrin").size(), 2u);
  EXPECT_TRUE(shelf.carts.list("semmet").empty());

  shelf.disk.files.erase("carts/moon.trkcart");
  // Still 2, because index() does not look at the folder. The list() inside titles() is what drops
  // the entry.
  EXPECT_EQ(shelf.carts.index().size(), 2u);
  EXPECT_EQ(shelf.titles(), "a sunny day ");
  EXPECT_EQ(shelf.carts.index().size(), 1u);

  EXPECT_EQ(shelf.carts.get("moon").error(), "cart \"moon\" is not installed");
  EXPECT_EQ(shelf.carts.get("other").error(), "cart file carts/other.trkcart names \"moon\"");
  EXPECT_EQ(shelf.carts.get("broken").error(), "BAD FILE");
  // An id is judged before it becomes part of a path, since "../moon" would lead out of the
  // folder. Not one disk call may be spent on a bad one.
  int before = shelf.disk.operations;
  for (const std::string& id : {std::string("../moon"), std::string(65, 'x'), std::string()})
    EXPECT_EQ(shelf.carts.get(id).error(), "unknown cart id");
  EXPECT_EQ(shelf.disk.operations, before);
}

TEST(CartStore, InstallsUpdatesAndUninstalls) {
  Shelf shelf;
  ASSERT_TRUE(shelf.carts.install(cartFile("moon", "1.3.0")));
  EXPECT_EQ(shelf.carts.install(cartFile("moon", "1.2.0")).error(), "Moon Run 1.2.0 is older than the installed 1.3.0");
  EXPECT_EQ(shelf.carts.install("return {}").error(), "NOT A CART");
  // An equal version is not older, so it may replace the installed cart.
  EXPECT_TRUE(shelf.carts.install(cartFile("moon", "1.3.0", "Moon Run II")));
  EXPECT_EQ(shelf.registry()["moon"]["title"], "Moon Run II");
  auto file = shelf.carts.exportFile("moon");
  ASSERT_TRUE(file);
  EXPECT_EQ(file->text, cartFile("moon", "1.3.0", "Moon Run II"));
  EXPECT_EQ(shelf.carts.labelArt("moon").error(), "cart carries no label art");

  // Uninstalling clears the choice of the game that used moon and leaves that of semmet alone.
  shelf.saves.saveOptions(*table({{"activeCart", table({{"tobrin", "moon"}, {"semmet", "sun"}})}}));
  EXPECT_TRUE(shelf.carts.uninstall("moon"));
  EXPECT_EQ(shelf.titles(), "");
  EXPECT_TRUE(deepEqual(shelf.saves.loadOptions()->get("activeCart"), table({{"semmet", "sun"}})));
  EXPECT_EQ(shelf.carts.uninstall("moon").error(), "cart \"moon\" is not installed");
  // Neither the cart nor any helper file of the installs may stay behind.
  EXPECT_EQ(shelf.disk.getDirectoryItems("carts").size(), 0u);
}

// An update that is stopped after any step, or meets any fault of the disk, leaves the old cart or the new one.
TEST(CartStore, NoCartIsLostAndNoneIsCalledInstalledThatIsNot) {
  // Built once and copied into each Shelf, so that all runs begin with moon and sun at 1.0.0.
  const Files seed = [] {
    Shelf shelf;
    EXPECT_TRUE(shelf.carts.install(cartFile("moon", "1.0.0")));
    EXPECT_TRUE(shelf.carts.install(cartFile("sun", "1.0.0")));
    return shelf.disk.files;
  }();
  // `others` counts the carts beside the changed one: sun for the first two changes, moon and sun
  // for the install of star.
  struct Change {
    const char *name, *id;
    std::function<bool(Shelf&)> run;  // true: it says that it is done
    std::string before, after;        // versions of the cart; empty: there is none
    size_t others;
  };
  const Change changes[] = {
      {"update", "moon", [](Shelf& s) { return s.carts.install(cartFile("moon", "2.0.0")).has_value(); }, "1.0.0", "2.0.0", 1},
      {"removal", "moon", [](Shelf& s) { return s.carts.uninstall("moon").has_value(); }, "1.0.0", "", 1},
      {"first install", "star", [](Shelf& s) { return s.carts.install(cartFile("star", "1.0.0")).has_value(); }, "", "1.0.0", 2},
  };
  // Plays the next start on what is left of the disk. The new state is always acceptable, even if
  // the change reported failure; the old one is so only as long as nobody was told that it was
  // done.
  auto expectWhole = [](const Files& disk, const Change& change, bool done) {
    Shelf next(disk);
    auto installed = next.carts.get(change.id);
    std::string version(installed ? installed->cart->get("version").text() : "");
    EXPECT_TRUE(version == change.after || (!done && version == change.before)) << version;
    EXPECT_TRUE(next.carts.get("sun"));
    // The bool adds one if the cart is there: 1 + 1 = 2 after the update, 1 + 0 = 1 after the
    // removal. This call also brings the registry up to date for the next check.
    EXPECT_EQ(next.carts.list().size(), change.others + !version.empty());
    EXPECT_EQ(next.registry()[change.id]["version"], version.empty() ? Value() : Value(version));
    // One list() has to settle everything; if a second one still writes, the first left something
    // unmended.
    EXPECT_TRUE(next.watched([&] { next.carts.list(); }).empty());
  };

  testing::internal::CaptureStdout();  // thousands of log lines
  for (const Change& change : changes) {
    Shelf whole(seed);
    bool done = false;
    auto moments = whole.watched([&] { done = change.run(whole); });
    EXPECT_TRUE(done);
    for (size_t i = 0; i < moments.size(); ++i) {
      SCOPED_TRACE(std::string(change.name) + ", stopped after step " + std::to_string(i + 1));
      // Only the last moment counts as done. At each earlier one the old version may still be
      // there.
      expectWhole(moments[i], change, i + 1 == moments.size());
    }
    // Each fault strikes once or goes on from call `at`, and `at` moves up by one until the change
    // finishes without reaching it. With 12 calls in all, the pass for 13 would be the last.
    for (Fault fault : {Fault::Gone, Fault::Refused, Fault::CutShort, Fault::SilentlyCut, Fault::SilentlyLost})
      for (int calls : {1, 1000000})
        for (int at = 1;; ++at) {
          SCOPED_TRACE(std::string(change.name) + ", fault " + std::to_string(int(fault)) + " at call " + std::to_string(at));
          Shelf shelf(seed);
          shelf.disk.fault = fault;
          shelf.disk.failFrom = at;
          shelf.disk.failCount = calls;
          bool done = change.run(shelf);
          // Only the files go to the new Shelf. The fault stays behind with the old disk, as if
          // the trouble were over at the next start.
          expectWhole(shelf.disk.files, change, done);
          if (shelf.disk.operations < at || HasFailure()) break;
        }
  }
  // Ends the capture as well as fetching the text, so no ASSERT that could leave the test may
  // stand before it.
  std::string lines = testing::internal::GetCapturedStdout();
  if (HasFailure()) std::fputs(lines.c_str(), stdout);
}

TEST(CartStore, CapturesTheModsAsTheyAre) {
  const std::string hash(64, 'a');
  auto identity =
      table({{"id", "mine"}, {"title", "Mine"}, {"version", "1.0.0"}, {"author", "Ada"}, {"shell", "#aabbcc"}, {"base", "tobrin"}});
  // a has all that a github pin needs, with its hash inside the manifest. b has no repo, c has
  // neither a repo nor a proper version, d lacks a version, and the hash of e is not 64 characters
  // long.
  auto mods = list({
      table({{"id", "a"}, {"enabled", true}, {"version", "1.0.0"}, {"github", "ada/a"}, {"manifest", table({{"sha256", hash}})}}),
      table({{"id", "b"}, {"enabled", true}, {"version", "1.0.0"}, {"name", "Bee"}}),
      table({{"id", "c"}, {"version", "beta"}}),
      table({{"id", "d"}, {"enabled", true}, {"github", "ada/d"}, {"sha256", hash}}),
      table({{"id", "e"}, {"enabled", true}, {"github", "ada/e"}, {"manifest", table({{"version", "2.0.0"}})}, {"sha256", "AB"}}),
      table({{"id", "no id"}}),
  });
  auto captured = CartStore::capture(identity, mods, table({{"c", table({{"speed", 2}, {"", 1}, {"list", list()}})}}));
  ASSERT_TRUE(captured) << captured.error();
  const Value pins = captured->cart->get("mods");
  // Five of six: "no id" contains a space, which an id cannot have, and that mod is left out.
  EXPECT_EQ(pins.table()->length(), 5u);
  EXPECT_EQ(pins[1]["source"], "github");
  EXPECT_EQ(pins[2]["source"], "local");
  EXPECT_EQ(pins[3]["version"], "0.0.0");
  EXPECT_TRUE(pins[3]["enabled"].is(false));
  // The empty key and the list are dropped, as an option needs a name and a plain value.
  EXPECT_TRUE(deepEqual(pins[3]["options"], table({{"speed", 2}})));

  std::string reasons;
  // A mod without a name is listed by its id, so b appears as Bee and c as c. a is missing because
  // nothing about it is open.
  for (const auto& [i, row] : *captured->unresolved) reasons += toText(row["name"]) + ": " + toText(row["reason"]) + "\n";
  EXPECT_EQ(reasons,
            "Bee: no GitHub repo is recorded\n"
            "c: no GitHub repo is recorded and version \"beta\" is not a semantic version, so it pins as 0.0.0\n"
            "d: version is missing is not a semantic version, so it pins as 0.0.0\n"
            "e: no archive hash is known yet\n");
  EXPECT_EQ(CartStore::capture({}, mods).error(), "cart identity is required");
  EXPECT_EQ(CartStore::capture(identity, list()).error(), "cart must pin 1 to 64 mods");
}

}  // namespace save
