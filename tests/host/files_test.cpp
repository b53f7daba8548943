/*
 * Gives each test a new temporary folder with a program and a save folder in it, and checks how
 * Files lays these and the mounts over each other as one tree. A name is looked up in the mounts
 * put in front, then in the save folder, then in the other mounts and last in the program; writing
 * and removing touch the save folder only. NativeFiles works on paths of the host and serves to
 * prepare files and to look at them from outside the tree. Only one Files can be open at a time,
 * so a test resets the old one before it opens another.
 */
#include "host/files.hpp"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <zlib.h>

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include "host/threads.hpp"

namespace host {
namespace {

namespace fs = std::filesystem;

struct FilesTest : testing::Test {
  FilesTest() {
    // mkdtemp replaces the six X in place, so the pattern has to be a string that can be changed.
    std::string pattern = (fs::temp_directory_path() / "tarnwick-files-XXXXXX").string();
    root = mkdtemp(pattern.data());
    put("program/assets/shipped.txt", "shipped");
    put("program/readme.txt", "program");
    // Has to be set before open, as it decides which folder counts as the program.
    setenv("TARNWICK_SOURCE", (root + "/program").c_str(), 1);
    open();
  }
  ~FilesTest() override {
    files.reset();
    unsetenv("TARNWICK_SOURCE");
    NativeFiles::removeTree(root);
  }
  void open() { files = std::move(openFiles({.saveFolder = root + "/save"}).value()); }
  // ASSERT_TRUE returns from put alone, so after a failure here the calling test still goes on.
  void put(const std::string& name, std::string_view bytes) {
    std::string path = root + "/" + name;
    ASSERT_TRUE(NativeFiles::createFolder(path.substr(0, path.rfind('/'))));
    ASSERT_TRUE(NativeFiles::write(path, bytes));
  }
  std::string read(const std::string& path) { return files->read(path).value_or("none"); }

  std::string root;
  std::unique_ptr<Files> files;
};

// Writes the lowest byte first, as ZIP wants it: number(out, 2, 20) appends 14 00 in hexadecimal.
void number(std::string& out, int bytes, size_t value) {
  for (int i = 0; i < bytes; ++i) out += char(value >> (8 * i));
}

// A ZIP of one level; names that end in "+" are compressed.
std::string zip(std::initializer_list<std::pair<std::string, std::string>> entries) {
  // out receives the files and index the list of them, which has to follow the last file but needs
  // the offset of each one. Both therefore grow together in one pass.
  std::string out, index;
  for (auto [name, bytes] : entries) {
    bool packed = name.ends_with('+');
    if (packed) name.pop_back();
    std::string stored = bytes;
    if (packed) {
      z_stream stream{};
      // The negative window size leaves out zlib's header and checksum, which a ZIP entry must not
      // contain.
      deflateInit2(&stream, 9, Z_DEFLATED, -15, 8, Z_DEFAULT_STRATEGY);
      // deflateBound leaves room for the worst case, so a single call with Z_FINISH is enough;
      // total_out then cuts off the rest.
      stored.resize(deflateBound(&stream, bytes.size()));
      stream.next_in = reinterpret_cast<Bytef*>(bytes.data());
      stream.avail_in = uInt(bytes.size());
      stream.next_out = reinterpret_cast<Bytef*>(stored.data());
      stream.avail_out = uInt(stored.size());
      ::deflate(&stream, Z_FINISH);
      stored.resize(stream.total_out);
      deflateEnd(&stream);
    }
    // These 26 bytes are the same in the header before the file and in its entry in the index. The
    // checksum is that of the unpacked bytes, also for a compressed file.
    std::string common;
    number(common, 2, 20);
    number(common, 2, 0);
    number(common, 2, packed ? 8 : 0);
    number(common, 4, 0x58210000);  // 2024-01-01
    number(common, 4, crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), uInt(bytes.size())));
    number(common, 4, stored.size());
    number(common, 4, bytes.size());
    number(common, 2, name.size());
    number(common, 2, 0);
    index += "PK\1\2";
    number(index, 2, 20);
    index += common + std::string(10, '\0');
    // Must come before out grows by this file, because the size up to here is the offset at which
    // its header starts.
    number(index, 4, out.size());
    index += name;
    out += "PK\3\4" + common + name + stored;
  }
  size_t start = out.size();
  out += index + "PK\5\6" + std::string(4, '\0');
  number(out, 2, entries.size());
  number(out, 2, entries.size());
  number(out, 4, index.size());
  number(out, 4, start);
  return out + std::string(2, '\0');
}

TEST_F(FilesTest, MergesEverythingInOrder) {
  put("under/readme.txt", "under");
  put("under/assets/b.txt", "under");
  put("above/assets/shipped.txt", "above");
  EXPECT_EQ(read("readme.txt"), "program");
  ASSERT_TRUE(files->mount(root + "/under", "/"));
  EXPECT_EQ(read("readme.txt"), "under");
  ASSERT_TRUE(files->write("readme.txt", "save"));
  EXPECT_EQ(read("readme.txt"), "save");
  ASSERT_TRUE(files->mount(root + "/above/assets", "assets", true));
  ASSERT_TRUE(files->createFolder("assets/deep/er"));
  ASSERT_TRUE(files->write("assets/shipped.txt", "save"));
  EXPECT_EQ(read("assets/shipped.txt"), "above");
  EXPECT_EQ(files->list("assets"), (std::vector<std::string>{"b.txt", "deep", "shipped.txt"}));
  // A folder that is already mounted cannot be mounted a second time at another place.
  EXPECT_FALSE(files->mount(root + "/above/assets", "elsewhere"));
  EXPECT_TRUE(files->unmount(root + "/above/assets"));
  EXPECT_EQ(read("assets/shipped.txt"), "save");
  EXPECT_TRUE(files->remove("assets/shipped.txt"));
  EXPECT_EQ(read("assets/shipped.txt"), "shipped");
  // The name still exists, but only in the program, and nothing is removed from there.
  EXPECT_FALSE(files->remove("assets/shipped.txt"));
}

TEST_F(FilesTest, ReadsArchivesAndNoticesNewOnes) {
  std::string big(300000, 'x');
  ASSERT_TRUE(files->createFolder("skins"));
  ASSERT_TRUE(files->write("skins/a.zip", zip({{"plain.txt", "stored"}, {"big.txt+", big}})));
  ASSERT_TRUE(files->mount("skins/a.zip", "skins/_mounted/a"));
  EXPECT_EQ(read("skins/_mounted/a/plain.txt"), "stored");
  EXPECT_EQ(read("skins/_mounted/a/big.txt"), big);
  EXPECT_EQ(files->info("skins/_mounted/a/big.txt")->size, 300000);
  EXPECT_TRUE(files->mount("skins/a.zip", "skins/_mounted/a"));

  ASSERT_TRUE(files->write("skins/a.zip", zip({{"plain.txt", "replaced"}})));
  // The same path was mounted before, yet the changed archive has to be read anew and not taken
  // from the old index.
  EXPECT_TRUE(files->mount("skins/a.zip", "skins/_mounted/a"));
  EXPECT_EQ(read("skins/_mounted/a/plain.txt"), "replaced");
  // Its last record says that there is one file; a larger one before it knows of tens of thousands.
  std::string crowd = zip({{"plain.txt", "one of many"}});
  const size_t end = crowd.rfind("PK\5\6"), list = crowd.find("PK\1\2");
  std::string larger = "PK\6\6", where = "PK\6\7" + std::string(4, '\0');
  number(larger, 8, 44);
  // The size leaves out the signature and itself: 56 - 12 = 44.
  number(larger, 4, 0x2D002D);
  number(larger, 8, 0);
  number(larger, 8, 1);
  number(larger, 8, 1);
  number(larger, 8, end - list);
  number(larger, 8, list);
  number(where, 8, end);
  number(where, 4, 1);
  // Sets the low bytes of the two file counts in the last record, so that it says 0 where the
  // larger record says 1. This has to happen before the insertion below, which puts the larger
  // record at end.
  crowd[end + 8] = crowd[end + 10] = 0;
  ASSERT_TRUE(files->write("skins/a.zip", crowd.insert(end, larger + where)));
  EXPECT_FALSE(files->mount("skins/a.zip", "skins/_mounted/a"));
  std::string deep;  // some kilobytes, of which the list of folders would take some 64 MB
  while (deep.size() < 16000) deep += "a/";
  // 8000 levels of two characters each: written out, the paths of all folders would take 2 + 4 +
  // ... + 16000 bytes, about 64 million.
  ASSERT_TRUE(files->write("skins/a.zip", zip({{deep + "x", ""}})));
  EXPECT_FALSE(files->mount("skins/a.zip", "skins/_mounted/a"));
  ASSERT_TRUE(files->write("skins/a.zip", zip({{"x//y", "lies in a folder without a name"}})));
  EXPECT_TRUE(files->mount("skins/a.zip", "skins/_mounted/a"));
  EXPECT_TRUE(files->list("skins/_mounted/a/x").empty());  // x is not listed inside itself
  ASSERT_TRUE(files->write("skins/a.zip", "no archive at all"));
  EXPECT_FALSE(files->mount("skins/a.zip", "skins/_mounted/a"));
  EXPECT_FALSE(files->info("skins/_mounted/a/plain.txt"));
  EXPECT_FALSE(files->mount("skins/missing.zip", "skins/_mounted/b"));
}

TEST_F(FilesTest, TakesMountsAwayUnderReadingThreads) {
  std::string bytes(200000, 'x');
  ASSERT_TRUE(files->write("a.zip", zip({{"big.txt+", bytes}})));
  std::atomic<int> read = 0, wrong = 0;
  std::vector<std::unique_ptr<Thread>> readers;
  for (int i = 0; i < 3; ++i)
    readers.push_back(Thread::start([&] {
      // A read may find the mount gone and get nothing, which is fine. What must not happen is a
      // read that succeeds with other bytes.
      for (int n = 0; n < 100; ++n)
        if (auto got = files->read("in/big.txt")) {
          if (*got == bytes)
            ++read;
          else
            ++wrong;
        }
    }));
  // Goes on until at least one read has succeeded, as otherwise the test would show nothing; the
  // break below ends it if none ever does.
  for (int n = 0; n < 100 || read == 0; ++n) {
    EXPECT_TRUE(files->mount("a.zip", "in"));
    if (n % 10 == 0) std::this_thread::yield();
    EXPECT_TRUE(files->unmount("a.zip"));
    if (n > 100000) break;
  }
  // The threads use bytes, read and wrong by reference, and wrong is final only once they have
  // ended.
  readers.clear();
  EXPECT_EQ(wrong, 0);
}

TEST_F(FilesTest, NothingLeadsOutOfTheTree) {
  // Lies directly above both the save and the program folder, so a path that climbs out by one
  // level would find it.
  put("secret.txt", "secret");
  for (const char* path : {"../secret.txt", "a/../../secret.txt", "./../secret.txt", "..", "a\\b", "c:d", ""}) {
    EXPECT_FALSE(files->read(path)) << path;
    EXPECT_FALSE(files->write(path, "x")) << path;
    EXPECT_FALSE(files->remove(path)) << path;
    EXPECT_FALSE(files->createFolder(path)) << path;
  }
  EXPECT_EQ(NativeFiles::read(root + "/secret.txt").value_or(""), "secret");
}

TEST_F(FilesTest, FollowsLinksButNeverEmptiesWhatTheyPointAt) {
  put("elsewhere/mod/init.txt", "linked");
  ASSERT_TRUE(files->createFolder("mods"));
  fs::create_symlink(root + "/elsewhere/mod", root + "/save/mods/mod");
  fs::create_symlink(root + "/nowhere", root + "/save/mods/broken");
  EXPECT_EQ(read("mods/mod/init.txt"), "linked");
  EXPECT_EQ(files->info("mods/mod")->type, FileInfo::Type::Folder);
  EXPECT_TRUE(files->info("mods/mod")->link);
  EXPECT_EQ(files->info("mods/broken")->type, FileInfo::Type::Other);
  EXPECT_FALSE(files->read("mods/mod"));
  ASSERT_EQ(mkfifo((root + "/save/mods/pipe").c_str(), 0600), 0);  // opening it would block for ever
  EXPECT_FALSE(files->read("mods/pipe"));
  EXPECT_FALSE(files->write("mods/pipe", "x"));
  EXPECT_FALSE(NativeFiles::read(root + "/save/mods/pipe"));
  // The link itself is deleted, not followed: the file it led to must still be there afterwards.
  EXPECT_TRUE(NativeFiles::removeTree(root + "/save/mods"));
  EXPECT_FALSE(files->info("mods"));
  EXPECT_TRUE(NativeFiles::info(root + "/elsewhere/mod/init.txt"));
}

TEST_F(FilesTest, AWriteThatDidNotReachTheDiskFails) {
  fs::create_symlink("/dev/full", root + "/save/full");
  // A single byte can wait in a buffer until the file is flushed or closed, while 100000 bytes
  // fail during writing. Both errors have to reach the caller.
  for (size_t size : {1, 100000}) {
    auto done = files->write("full", std::string(size, 'x'));
    ASSERT_FALSE(done);
    EXPECT_NE(done.error().find("No space left"), std::string::npos) << done.error();
  }
  EXPECT_FALSE(files->write("no/such/folder", "x"));
}

TEST_F(FilesTest, OneAfterAnother) {
  EXPECT_FALSE(openFiles({.saveFolder = root + "/other"}));
  ASSERT_TRUE(files->write("kept.txt", "kept"));
  files.reset();
  open();
  EXPECT_EQ(read("kept.txt"), "kept");
  EXPECT_EQ(files->sourceFolder(), root + "/program");
  EXPECT_EQ(files->sourceBase(), root);
  EXPECT_FALSE(files->packaged());
  // Holds only while the test program is called test_host.
  EXPECT_TRUE(files->executable().ends_with("/test_host"));
}

TEST_F(FilesTest, WithoutASaveFolderOnlyWritingFails) {
  files.reset();
  // A plain file stands where the save folder should be created. Opening must still succeed, so
  // that the program's own files can be read.
  put("save.txt", "a file, not a folder");
  files = std::move(openFiles({.saveFolder = root + "/save.txt"}).value());
  EXPECT_EQ(read("readme.txt"), "program");
  EXPECT_FALSE(files->write("a", "b"));
  EXPECT_FALSE(files->createFolder("a"));
}

TEST_F(FilesTest, HostPathsTakeAnyName) {
  std::string folder = root + "/Ürün ő/deep", file = folder + "/größe.bin";
  ASSERT_TRUE(NativeFiles::createFolder(folder));
  std::string bytes(70000, '\0');
  ASSERT_TRUE(NativeFiles::write(file, bytes));
  EXPECT_EQ(NativeFiles::read(file).value_or(""), bytes);
  EXPECT_EQ(NativeFiles::info(file)->size, 70000);
  EXPECT_GT(NativeFiles::info(file)->modified, 1'600'000'000);
  EXPECT_EQ(NativeFiles::list(folder), std::vector<std::string>{"größe.bin"});
  // The folder still holds a file, and remove does not delete a folder with contents.
  EXPECT_FALSE(NativeFiles::remove(folder));
  EXPECT_FALSE(NativeFiles::read(folder));
  EXPECT_EQ(NativeFiles::read(root + "/missing").error(), root + "/missing: No such file or directory");
}

}  // namespace
}  // namespace host
