// Files from outside: dropped files, mods as archives, carts, and downloaded mods. On a real disk.
#include <unistd.h>

#include <filesystem>

#include "base/base64.hpp"
#include "base/random.hpp"
#include "host/threads.hpp"
#include "launcher/launcher_fixture.hpp"
#include "launcher/mod_archive.hpp"
#include "launcher/mod_fetch.hpp"
#include "launcher/web_clip.hpp"
#include "mods/installed.hpp"
#include "touch/touch_skin.hpp"

namespace launcher {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

// The listings of the mods folder below contain this name although no test installs it.
constexpr const char* SHIPPED = "voxel_world_gen3";

// Writes the lowest byte first: 258 in two bytes becomes 2, 1. Higher bytes that do not fit are
// dropped.
std::string littleEndian(size_t value, int bytes) {
  std::string text;
  for (int i = 0; i < bytes; ++i) text += char(value >> (8 * i) & 255);
  return text;
}

// An archive with uncompressed files.
std::string zip(const std::vector<std::pair<std::string, std::string>>& files) {
  // The body holds the files with their local headers, and the list holds the central directory
  // that follows them. Both grow in the same loop.
  std::string body, list;
  for (const auto& [name, bytes] : files) {
    // The fields that both headers share, 26 bytes in all. Method 0 means stored, so the packed
    // and the unpacked size are equal. Time and checksum stay 0.
    std::string facts = littleEndian(20, 2) + littleEndian(0, 2) + littleEndian(0, 2) + littleEndian(0, 4) + littleEndian(0, 4) +
                        littleEndian(bytes.size(), 4) + littleEndian(bytes.size(), 4) + littleEndian(name.size(), 2) + littleEndian(0, 2);
    // This has to come before the body grows, because its size is now the offset of this file. The
    // first file lies at 0. If it is called manifest.json and has 50 bytes, the second lies at 30
    // + 13 + 50 = 93.
    list += "PK\1\2" + littleEndian(20, 2) + facts + littleEndian(0, 2) + littleEndian(0, 2) + littleEndian(0, 2) + littleEndian(0, 4) +
            littleEndian(body.size(), 4) + name;
    body += "PK\3\4" + facts + name + bytes;
  }
  // The end record gives the number of files twice, for this disk and in total, then the size of
  // the directory and its offset, which is the length of the body.
  return body + list + "PK\5\6" + littleEndian(0, 4) + littleEndian(files.size(), 2) + littleEndian(files.size(), 2) +
         littleEndian(list.size(), 4) + littleEndian(body.size(), 4) + littleEndian(0, 2);
}

// Nothing is escaped or checked, so a test can also ask for an id that has to be refused.
std::string manifest(const std::string& id, const std::string& version) {
  return R"({"id": ")" + id + R"(", "api": "3", "version": ")" + version + R"("})";
}

// Runs the launcher over a real save folder. Dropped files come from the folder "out" beside it,
// as they would from elsewhere on the disk. The process id in the name keeps test programs that
// run at the same time apart.
struct OnDisk : testing::Test {
  void SetUp() override {
    folder = std::filesystem::temp_directory_path() / ("tarnwick-launcher-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder + "/out");
    auto opened = host::openFiles({.saveFolder = folder + "/save"});
    ASSERT_TRUE(opened) << opened.error();
    files = std::move(*opened);
    home.disk = files.get();
    home.ready("tobrin");
    // ready() has filled only the files in memory, so they are copied to the disk that the
    // launcher will use. Each path needs a slash, since the part before the last one is created as
    // its folder.
    for (const auto& [path, bytes] : home.files.files) {
      files->createFolder(path.substr(0, path.rfind('/')));
      ASSERT_TRUE(files->write(path, bytes));
    }
  }
  // The launcher works on the files and goes before them, and the files are closed before their
  // folder is deleted.
  void TearDown() override {
    home.launcher.reset();
    files.reset();
    std::filesystem::remove_all(folder);
  }
  // Puts a file outside of the save folder, drops it on the launcher and returns the notice. The
  // work may take several frames, so the notice is read only after settling.
  std::string drop(const std::string& name, const std::string& bytes) {
    EXPECT_TRUE(host::NativeFiles::write(folder + "/out/" + name, bytes));
    home.launcher->handle(host::Event::dropped(folder + "/out/" + name));
    home.settle();
    return home.launcher->notice;
  }
  // Makes a cart for tobrin that pins one mod. The table goes through the real parser, so an
  // invalid pin would already fail here.
  static Ref<Table> cart(const std::string& id, Ref<Table> pin) {
    return save::CartManifest::parse(table({{"id", id},
                                            {"title", id},
                                            {"version", "1.0.0"},
                                            {"author", "Bo"},
                                            {"shell", "#c0453c"},
                                            {"base", "tobrin"},
                                            {"mods", list({Value(pin)})}}))
        .value();
  }

  std::string folder;
  std::unique_ptr<host::Files> files;
  Home home;
};

}  // namespace

TEST_F(OnDisk, DroppedFilesGoWhereTheyBelong) {
  touch::TouchSkin skins(*files, home.pane);
  home.skins = &skins;
  home.open();
  home.settle();
  std::string moon = save::CartManifest::encode(*cart("Moon", table({{"id", "surf"}, {"source", "local"}, {"version", "1.0.0"}}))).value();
  // A harmless directory is placed before the real one, and the end record refers to it.
  const std::string evil = zip({{"manifest.json", manifest("evil", "1.0.0")}, {"../../evil", "x"}});
  // The name as/so/good has ten characters like ../../evil, so both archives have the same sizes
  // and offsets, and the directory of one also fits the other.
  std::string hidden = zip({{"manifest.json", manifest("evil", "1.0.0")}, {"as/so/good", "x"}});
  // The second directory goes between the first and the end record, whose offset still leads to
  // the harmless one. A reader that counts back from the end record by the directory's size finds
  // the other. The check has to judge the names that are really unpacked.
  hidden.insert(hidden.rfind("PK\5\6"), evil, evil.find("PK\1\2"), evil.rfind("PK\5\6") - evil.find("PK\1\2"));
  struct Row {
    const char* name;
    std::string bytes, notice;
  };
  // All rows use the same disk, one after the other. The large cart has 4194305 bytes, one more
  // than 4 MiB. A mod is stored under the id in its manifest and not under the name of the dropped
  // file: packed.zip becomes night.zip.
  const Row rows[] = {
      {"moon.trkcart", moon, "Moon added."},
      {"large.trkcart", std::string((4 << 20) + 1, ' '), "large.trkcart is too large."},
      {"broken.trkcart", "return 1", "BAD FILE."},
      {"SURF.ZIP", zip({{"manifest.json", manifest("surf", "1.0.0")}, {"main.lua", ""}}), "surf added."},
      {"packed.zip", zip({{"night-1.0/", ""}, {"night-1.0/manifest.json", manifest("night", "1.0.0")}}), "night added."},
      {"evil.zip", zip({{"manifest.json", manifest("evil", "1.0.0")}, {"../../evil", "x"}}),
       "This mod would write outside of its folder: ../../evil."},
      {"hidden.zip", hidden, "This mod would write outside of its folder: ../../evil."},
      {"named.zip", zip({{"manifest.json", manifest("../evil", "1.0.0")}}), "Its id may hold letters, digits, '_' and '-' only."},
      {"rom.zip", zip({{"game.gb", "x"}}), "Nothing to add in rom.zip. Unpack cartridge images first."},
      {"torn.zip", "PK\3\4", "Nothing to add in torn.zip. Unpack cartridge images first."},
      {"skin.zip", zip({{"art/deep/skin.cfg", ""}}), "No skin.tdat, .cfg or info.json inside skin.zip."},
      {"skin.deltaskin", "", "Empty archive."},
      {"old.sav", "", "Cartridge saves cannot be added."},
      {"card.gci", "", "Cartridge saves cannot be added."},
      {"strange.gb", "x", "This cartridge image is not supported. (SHA-1 11f6ad8ec52a2984abaafd7c3b516503785c2072)"},
      {"mine.gb", Home::image("tobrin"), "Tobrin added."},
  };
  for (const Row& row : rows) EXPECT_EQ(drop(row.name, row.bytes), row.notice) << row.name;
  // Only the two good mods were added, and no refused archive has left anything here.
  EXPECT_THAT(files->list("mods"), ElementsAre("night.zip", "surf.zip", SHIPPED));
  // A folder takes precedence over an archive with the same id, so the archive would have no
  // effect and is refused.
  files->createFolder("mods/doors");
  EXPECT_EQ(drop("doors.zip", zip({{"manifest.json", manifest("doors", "1.0.0")}})),
            "Doors is installed as a folder, which comes first: remove that one.");
  // Files on their way in are removed after a refusal as well as after a success.
  EXPECT_THAT(files->list("incoming"), ElementsAre());
  // From a folder directly inside the save folder, ../../evil leads to this path.
  EXPECT_FALSE(std::filesystem::exists(folder + "/evil"));
  // The place of the image is remembered, which allows the cache to be renewed from it later.
  EXPECT_EQ(home.saves.loadOptions()->get("romSources")["tobrin"], folder + "/out/mine.gb");

  // Replacing a newer mod requires a confirmation.
  EXPECT_EQ(drop("surf.zip", zip({{"manifest.json", manifest("surf", "1.1.0")}})), "surf added.");
  drop("surf.zip", zip({{"manifest.json", manifest("surf", "1.0.0")}}));
  EXPECT_EQ(home.launcher->sheet, "question");
  // Declining keeps version 1.1.0. The archive is not compressed, so its version can be found as
  // plain text in the file.
  home.press("sheet:no");
  home.press("page:mods");
  EXPECT_TRUE(home.control("mod:surf"));
  EXPECT_THAT(files->read("mods/surf.zip").value(), HasSubstr("1.1.0"));
}

TEST_F(OnDisk, RenewsACacheFromWhereTheImageLay) {
  for (bool wanted : {false, true}) {
    ASSERT_TRUE(files->write("tobrin/cache.tdat", "return {}"));  // the cache of an older program version
    ASSERT_TRUE(host::NativeFiles::write(folder + "/out/mine.gb", Home::image("tobrin")));
    // The image of semmet does not exist. That must neither stop the renewal of tobrin nor change
    // the notice.
    home.saves.saveOptions(
        *table({{"autoReimport", wanted}, {"romSources", table({{"tobrin", folder + "/out/mine.gb"}, {"semmet", "/gone"}})}}));
    home.open();
    home.settle();
    EXPECT_EQ(home.launcher->notice, wanted ? "Tobrin renewed." : "");
  }
}

TEST_F(OnDisk, RenewsAPracticeEditionFromTheImageOfThisProgram) {
  ASSERT_TRUE(files->write("tobrin/cache.tdat", "return {}"));
  files->createFolder("assets/practice");
  // This test sets neither autoReimport nor a source for the image. The file in this folder is
  // enough.
  ASSERT_TRUE(files->write("assets/practice/tobrin.bin", Home::image("tobrin")));
  home.open();
  home.settle();
  EXPECT_EQ(home.launcher->notice, "Tobrin renewed.");
}

TEST_F(OnDisk, FetchesOnlyWhatACartPins) {
  // Both archives are valid and have the same id, so only the digest in the pin tells them apart.
  std::string good = zip({{"manifest.json", manifest("surf", "1.2.0")}}), other = zip({{"manifest.json", manifest("surf", "6.6.6")}});
  auto pin = table({{"id", "surf"}, {"source", "github"}, {"repo", "bo/surf"}, {"version", "1.2.0"}, {"sha256", sha256(good)}});
  ASSERT_TRUE(home.carts.install(save::CartManifest::encode(*cart("moon", pin)).value()));
  bool honest = false;
  // Answers exact addresses and refuses all others. It looks at honest during each call, so the
  // same address gives the wrong archive first and the pinned one later.
  home.links.fetch = [&](const std::string& url) -> Result<std::string> {
    if (url == "https://api.github.com/repos/bo/surf/releases/tags/1.2.0")  // the tag "v1.2.0" does not exist
      return R"({"assets": [{"name": "notes.txt", "browser_download_url": "https://example.org/notes"},
                            {"name": "surf.zip", "browser_download_url": "https://example.org/surf"}]})";
    if (url == "https://example.org/surf") return honest ? good : other;
    return fail("404");
  };
  host::setThreadsAvailable(false);  // makes all answers arrive at once
  home.open();
  home.settle();
  home.press("card:cart_moon");
  ASSERT_EQ(home.control("get")->text, "Get mods");
  home.press("get");
  EXPECT_EQ(home.launcher->notice, "Surf: the file on the net is not the one that was pinned.");
  // The archive with the wrong digest was not stored, not even for a later attempt.
  EXPECT_THAT(files->list("mods"), ElementsAre(SHIPPED));
  honest = true;
  home.press("get");
  EXPECT_TRUE(home.control("play"));
  EXPECT_EQ(files->read("mods/surf.zip").value(), good);
  // It was installed for the cart, and stays switched off for the plain games.
  EXPECT_TRUE(home.saves.loadOptions()->get("mods")["surf"].is(false));
  // The setting belongs to the whole process and would otherwise reach the tests that run after
  // this one.
  host::setThreadsAvailable(true);
}

TEST(ModFetch, DoesNotLoadAWholePlaceForOneMod) {
  int loaded = 0;
  const auto get = [&](const std::string& url) -> Result<std::string> {
    // Only downloads are counted, not the questions to the API.
    if (!url.starts_with("https://api.")) {
      ++loaded;
      return "another one";
    }
    std::string assets;
    for (int i = 0; i < 1000; ++i)
      assets += std::string(i ? "," : "") + R"({"name": "a.zip", "browser_download_url": "https://example.org/a"})";
    return R"({"assets": [)" + assets + "]}";
  };
  // All thousand files have a fitting name, but their content never has the pinned digest. Each
  // one is a reason to try the next, and only a limit ends the search.
  EXPECT_FALSE(ModFetch::fetch(get, {.id = "surf", .source = "github", .repo = "bo/surf", .version = "1.2.0", .sha256 = sha256("surf")}));
  EXPECT_LE(loaded, 16);
}

// Randomly changed archives, most of which remain valid: each is either installed or refused, and unpacking never exceeds the sizes that it
// lists.
TEST_F(OnDisk, BentArchives) {
  const char* many = std::getenv("TARNWICK_STRANGERS");
  const std::string good =
      zip({{"surf-1.0/manifest.json", manifest("surf", "1.0.0")}, {"surf-1.0/main.lua", "return 1"}, {"surf-1.0/a/b", "c"}});
  // The central directory begins here, behind the contents of the files.
  const size_t list = good.find("PK\1\2");
  int taken = 0;
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 300); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    SeededRandom dice(seed);
    std::string bent = good;
    for (int left = dice.draw(1, 4); left; --left) {
      // Two of three changes begin in the directory or behind it, where names, sizes and offsets
      // are. The last possible position is four bytes before the end, so even the longest piece
      // fits and the length stays the same.
      const size_t at = size_t(dice.draw(dice.draw(0, 2) ? int(list) : 0, int(bent.size()) - 4));
      // The pieces with zero bytes are built by count, because a plain literal would end at the
      // first zero.
      static const std::string ODD[] = {
          "..", "/", "\\", std::string(1, '\0'), std::string(2, '\xFF'), std::string(4, '\xFF'), std::string(4, '\0'), "\1"};
      const std::string& odd = ODD[dice.draw(0, int(std::size(ODD)) - 1)];
      // Half of the changes flip a single bit, which turns "a" into "c" with bit 1. The others
      // write a piece over the old bytes.
      if (dice.draw(0, 1))
        bent[at] ^= char(1 << dice.draw(0, 7));
      else
        bent.replace(at, odd.size(), odd);
    }
    // One archive in ten is cut, perhaps down to nothing, and one in ten gets a second archive
    // behind it.
    if (!dice.draw(0, 9)) bent.resize(size_t(dice.draw(0, int(bent.size()))));
    if (!dice.draw(0, 9)) bent += good;
    const auto mod = checkMod(*files, bent);
    // Checking must leave nothing behind, whether the archive is accepted or not.
    EXPECT_THAT(files->list("incoming"), ElementsAre());
    if (!mod) {
      EXPECT_NE(mod.error(), "");
      continue;
    }
    ++taken;
    ASSERT_TRUE(storeMod(*files, *mod, bent));
    for (const mods::InstalledMod& found : mods::findMods(*files)) {
      // Reads everything in the mod, since an archive that passed the check may still fail when it
      // is unpacked. A name that is listed but has no info is read as well. The results do not
      // matter, only that each read returns.
      std::function<void(const std::string&)> look = [&](const std::string& path) {
        const auto info = files->info(path);
        if (!info || info->type == host::FileInfo::Type::File) {
          files->read(path);
          return;
        }
        for (const std::string& name : files->list(path)) look(path + "/" + name);
      };
      if (!found.shipped) look(found.folder);
    }
    // The archive is released before it is deleted, and the next seed then starts with the shipped
    // mod alone.
    files->unmount("mods/" + mod->id + ".zip");
    files->remove("mods/" + mod->id + ".zip");
    EXPECT_THAT(files->list("mods"), ElementsAre(SHIPPED));
  }
  // Without enough accepted archives the reading above would hardly be tested.
  EXPECT_GT(taken, 10);
}

TEST_F(OnDisk, SharesAndRemovesCarts) {
  ASSERT_TRUE(home.carts.install(
      save::CartManifest::encode(*cart("moon", table({{"id", "surf"}, {"source", "local"}, {"version", "1.0.0"}}))).value()));
  home.open();
  home.settle();
  home.press("card:cart_moon");
  home.press("more");
  home.press("sheet:share");
  EXPECT_EQ(home.launcher->sheet, "question");  // warns that others cannot download its mods
  home.press("sheet:yes");
  // The exported file is named after the id and the version of the cart.
  EXPECT_THAT(files->list("exports"), ElementsAre("moon-1.0.0.trkcart"));
  EXPECT_THAT(home.system.opened, ElementsAre(folder + "/save/exports"));
  home.press("more");
  home.press("sheet:remove");
  home.press("sheet:yes");
  EXPECT_FALSE(home.control("card:cart_moon"));
}

TEST_F(OnDisk, HomeScreenEntriesNeedAPicture) {
  // The second cart takes its pin from the first. Only the second gets a picture.
  auto bare = cart("moon", table({{"id", "surf"}, {"source", "local"}, {"version", "1.0.0"}})),
       framed = cart("sun", bare->get("mods")[1].table());
  std::string png = host::ImageData(4, 4, {255, 0, 0, 255}).encodePng();
  // The line break has to become a space in the title of the entry.
  framed->set("title", "A\nsun");
  // The number of bytes is that of the picture itself and not of its longer base64 text.
  framed->set("labelArt", table({{"encoding", "base64"}, {"bytes", png.size()}, {"data", Base64::encode(png)}}));
  ASSERT_TRUE(home.carts.install(save::CartManifest::encode(*bare).value()));
  ASSERT_TRUE(home.carts.install(save::CartManifest::encode(*framed).value()));
  host::Platform platform;
  WebClip clip{home.carts, platform};
  // The platform has no function for icons yet, and this is reported even for a cart with a
  // picture.
  EXPECT_EQ(clip.install("tobrin", "sun").error(), "Home Screen entries are only available on iOS");
  std::vector<std::string> given;
  bool opens = true;
  // Set after the clip was made, so the clip has to look at the platform again on each call. The
  // variable opens decides what the system answers.
  platform.homeScreenIcon = [&](const std::string& title, const std::string& url, const std::string& icon) {
    given = {title, url, icon};
    return opens;
  };
  EXPECT_EQ(clip.install("tobrin", "sun").value(), "A sun");
  EXPECT_THAT(given, ElementsAre("A sun", "tarnwick++://launch?game=tobrin&cart=sun", png));
  // In turn: a cart without a picture, a cart for another edition, no cart, an unknown edition,
  // and an unknown cart. All of them get the same answer.
  for (auto [edition, id] : {std::pair("tobrin", "moon"), {"semmet", "sun"}, {"tobrin", ""}, {"nothing", ""}, {"tobrin", "gone"}})
    EXPECT_EQ(clip.install(edition, id).error(), "This game has no artwork to use for its Home Screen entry") << edition << id;
  opens = false;
  EXPECT_EQ(clip.install("tobrin", "sun").error(), "iOS could not open the Home Screen entry installer");
}

}  // namespace launcher
