/*
 * Checks where a portable installation keeps its data and how names are kept inside that folder.
 * The program's place yields candidate folders, Portable::find takes the first that has a
 * portable.txt and accepts a probe file, and FolderFs then maps names of the game to paths of the
 * host. Except for one write to the real disk at the end, everything runs on a MemoryFs.
 */
#include "save/portable.hpp"

#include "program.hpp"

namespace save {

TEST(Portable, TheFolderBesideTheProgram) {
  struct Case {
    const char* name;
    ProgramPlace place;
    std::vector<std::string> folders;
  };
  // The folder that holds the bundle or image comes first, before the folders inside it, since
  // that is where a user can put a file. For a program in the root of a drive the slash stays:
  // "C:\T.exe" gives "C:/", as "C:" alone means the current folder of that drive. The phone gets
  // no candidates.
  const Case CASES[] = {
      {"a bundle",
       {"OS X", "/Apps/T.app/Contents/Resources/game", "/Apps/T.app/Contents/Resources", "", false, "", false},
       {"/Apps", "/Apps/T.app/Contents/Resources", "/Apps/T.app/Contents/Resources/game"}},
      {"an image",
       {"Linux", "/tmp/mount/game", "/tmp/mount", "", false, "/home/ana/T.AppImage", false},
       {"/home/ana", "/tmp/mount", "/tmp/mount/game"}},
      {"one file", {"Windows", "", "", "C:\\T.exe", true, "", false}, {"C:/"}},
      {"a phone", {"Android", "/data/game", "/data", "", false, "", false}, {}},
  };
  for (const Case& c : CASES) EXPECT_EQ(gameFolders(c.place), c.folders) << c.name;
}

TEST(Portable, OnlyWhereItCanWrite) {
  tests::MemoryFs paths;
  host::ScriptedClock clock;
  ScriptedRandom chance{7, 8, 9};
  ProgramPlace place{"Linux", "/game/src", "/game", "", false, "", false};
  // The refused folders are kept with their reasons in the order they were tried: /game first,
  // then /game/src.
  EXPECT_EQ(Portable::find(place, paths, clock, chance).tried[1].reason, "no portable.txt");

  paths.files["/game/portable.txt"] = paths.files["/game/src/portable.txt"] = "";
  paths.failFrom = paths.operations + 2;  // the probe in the first folder
  paths.failCount = 1;
  Lines lines;
  Portable portable = Portable::find(place, paths, clock, chance);
  // Both folders have the marker, so a refused first folder does not end the search.
  EXPECT_EQ(portable.base, "/game/src");
  EXPECT_EQ(portable.tried[0].reason, "folder not writable");
  EXPECT_EQ(lines.take(), std::vector<std::string>{"[warn] portable rejected /game: folder not writable"});
  EXPECT_EQ(paths.files.size(), 2u);  // the probe has gone
  // The same disk gave a folder just before; under this flag none is used.
  place.flatpak = true;
  EXPECT_EQ(Portable::find(place, paths, clock, chance).base, "");
}

// Names use forward slashes whatever the host uses. A write does not create missing folders, so
// createDirectory has to come first.
TEST(Portable, OneFolderOfTheHost) {
  tests::MemoryFs paths;
  core::FolderFs folder(paths, "C:/Games", '\\');
  EXPECT_FALSE(folder.write("saves/tobrin/slot1.tdat", "x"));
  EXPECT_TRUE(folder.createDirectory("saves/tobrin"));
  EXPECT_TRUE(folder.write("saves/tobrin/slot1.tdat", "x"));
  // Access joins root and name with the host's separator but leaves the slashes inside the name;
  // hostPath converts those of the name, too.
  EXPECT_EQ(paths.files["C:/Games\\saves/tobrin/slot1.tdat"], "x");
  EXPECT_EQ(folder.hostPath("saves/tobrin/slot1.tdat"), "C:/Games\\saves\\tobrin\\slot1.tdat");
  EXPECT_EQ(folder.read("gone").error(), "no file: gone");
  // Empty, absolute, climbing, drive, control character and backslash names are refused, although
  // a/../b would stay inside the folder.
  for (auto name : {"", "/a", "a/../b", "c:", "a\tb", "a\\b"}) EXPECT_FALSE(folder.createDirectory(name)) << name;
  for (auto name : {"../secret", "a/../../secret", "..\\secret", ".."}) EXPECT_FALSE(folder.write(name, "x")) << name;

  core::FolderFs nowhere(paths, "");  // the system named no place: not the root of everything
  EXPECT_FALSE(nowhere.write("options.tdat", "x") || nowhere.createDirectory("saves"));
  // The one file is the slot written above, so no refused name has left anything behind.
  EXPECT_EQ(paths.files.size(), 1u);

  // On Linux, /dev/full can be opened, but flushing bytes to it fails for lack of space. A write
  // that checked no further than its buffer would report success.
  core::HostPaths host;  // a full disk takes a small file until it is closed
  EXPECT_FALSE(core::FolderFs(host, "/dev").write("full", "x"));
}

}  // namespace save
