// What is prepared ahead: in which order, how much of it in a frame, and that the result is the same as without preparation.
#include "gen3/video/asset_stream.hpp"

#include <gtest/gtest.h>

#include <thread>

#include "gen3/video/ow_sprites.hpp"
#include "gen3/video/tileset_native.hpp"
#include "tests/gen3/video/disk_game.hpp"

namespace gen3 {
namespace {

// Drives the asset stream step by step, with its worker held at a gate. A job on the worker
// announces itself in `begun` and waits for a number in `gate`; its result is then uploaded on the
// main thread in slices, which write to `log`. poll hands out work, update uploads, and
// frameComplete opens the next frame's allowance. The last test uses real files instead and
// compares prepared tilesets and sprites with those read directly.
struct StreamTest : testing::Test, tests::Bench {
  core::SessionLifecycle lifecycle;
  host::Channel<int> gate, begun;  // the worker ends a job for each number
  std::string log;
  // Declared after the lifecycle, the channels and the log, so it is destroyed before them.
  std::unique_ptr<Stream> stream;

  StreamTest() {
    core::Services lent = services();
    lent.lifecycle = &lifecycle;
    stream = std::make_unique<Stream>(lent);
  }
  ~StreamTest() override {
    // Runs before the members are destroyed and lets a job that still waits at the gate finish.
    for (int i = 0; i < 100; ++i) gate.push(1);
  }
  // Each key is uploaded in as many slices as it has letters.
  Stream::Work work(const std::string& key, AssetStream::Where where) {
    return [this, key, where](const Stream::Cancelled& cancelled) -> Result<Stream::Upload> {
      // On the main thread nobody would push the number while get is running, so that path skips
      // the gate.
      if (where == AssetStream::WORKER) {
        begun.push(1);
        gate.next();
      }
      // Asked after the wait, so that a cancellation during it is noticed.
      if (cancelled()) return fail("cancelled");
      if (key == "bad") return fail("damaged");
      return [this, key] {
        // Starts at 1 because the key itself is the last slice: "bcd" pauses twice and logs "..bcd
        // ".
        for (size_t i = 1; i < key.size(); ++i) {
          log += '.';
          base::Fiber::pause();
        }
        log += key + ' ';
      };
    };
  }
  AssetStream::Preparation preparation = [this](const std::string& key, AssetStream::Where where) { return work(key, where); };
  // The caller must have taken the announcement of the current job already. A further job has to
  // be waiting, since the loop looks for its start for about five seconds.
  void answer(int jobs) {  // until the worker has begun its next job
    for (int i = 0; i < jobs; ++i) {
      gate.push(1);
      for (int wait = 0; wait < 5000 && !begun.count(); ++wait) {
        stream->poll();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
      begun.pop();
    }
  }
  void frame() {
    stream->update();
    stream->frameComplete();
  }
};

TEST_F(StreamTest, TheUrgentComeFirstAndEachFrameUploadsOneSlice) {
  AssetStream kind(stream.get(), "test", preparation);
  for (const auto& [key, priority] : {std::pair("a", 2), {"bcd", 0}, {"e", 0}, {"f", 3}, {"g", 4}}) kind.prefetch(key, priority);
  // Moves "f" from 3 to 1 and so ahead of "a" with 2. Smaller numbers go first, and equal ones in
  // the order of their requests.
  kind.prefetch("f", 1);
  kind.prefetch("f");
  stream->poll();
  begun.next();
  answer(3);  // "bcd", "e" and "f"; "a" is at the worker
  stream->update();
  // Uploads nothing, because this frame has had its slice and frameComplete has not been called.
  stream->update();
  EXPECT_EQ(log, ".");
  stream->frameComplete();
  // Five slices in all: three for "bcd" and one each for "e" and "f". The first is done above, so
  // four frames remain.
  for (int i = 0; i < 4; ++i) frame();
  EXPECT_EQ(log, "..bcd e f ");
}

TEST_F(StreamTest, GetPreparesMissingPicturesAtOnce) {
  AssetStream kind(stream.get(), "test", preparation);
  for (const char* key : {"ab", "bad", "c"}) kind.prefetch(key);
  stream->poll();
  begun.next();
  ASSERT_TRUE(kind.get("ab"));  // the worker has begun it; its result is ignored when it comes
  EXPECT_EQ(log, ".ab ");
  answer(2);
  EXPECT_EQ(kind.get("bad").error(), "damaged");
  // Extra frames would show a second upload of "ab" if the worker's late result were used.
  for (int i = 0; i < 3; ++i) frame();
  EXPECT_EQ(log, ".ab ");
  EXPECT_TRUE(AssetStream(nullptr, "test", preparation).get("d"));
  EXPECT_EQ(log, ".ab d ");
}

TEST_F(StreamTest, FourPicturesAtMostWaitForTheirUpload) {
  AssetStream kind(stream.get(), "test", preparation), other(stream.get(), "task");
  for (const char* key : {"a", "b", "c", "d", "e"}) kind.prefetch(key);
  stream->poll();
  begun.next();
  answer(3);
  // Lets "d" finish as the fourth result. answer would not do here, as it waits for another job to
  // begin, which must not happen.
  gate.push(1);
  for (int i = 0; i < 50; ++i) {
    stream->poll();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(begun.count(), 0u);
  other.submit("x", work("old", AssetStream::MAIN_THREAD), 0);
  // The same key again replaces the waiting job, so "old" is never logged. MAIN_THREAD makes this
  // work skip the gate.
  other.submit("x", work("x", AssetStream::MAIN_THREAD), 0);
  for (int i = 0; i < 5000 && log.empty(); ++i) {
    stream->poll();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(log, "x ");
}

TEST(AssetStreams, PrepareTheSameAsDirectReading) {
  DiskGame disk;
  const std::string pairs = "brakken/" + disk.game->cache.paths.NATIVE_ROOT + "/pairs";
  const std::string name = disk.files.list(pairs).at(0);
  NativeTileset own(*disk.game);
  const TilesetPair* read = own.get(name);
  ASSERT_TRUE(read);

  const auto atlases = [&] {
    std::vector<std::filesystem::path> found;
    for (const auto& file : std::filesystem::directory_iterator(disk.files.folder + "/" + pairs + "/" + name))
      if (file.path().filename().string().starts_with("atlas_")) found.push_back(file.path());
    return found;
  };
  // Each round starts with a fresh NativeTileset, so only the files on the disk carry over from
  // one state to the next.
  for (const char* state : {"no atlas yet", "a damaged one", "baked"}) {
    NativeTileset tilesets(*disk.game);
    tilesets.prefetch(name);
    EXPECT_FALSE(tilesets.resident(name));
    disk.frames([&] { return tilesets.resident(name); });
    ASSERT_TRUE(tilesets.resident(name)) << state;
    EXPECT_EQ(tilesets.resident(name)->midToSlot, read->midToSlot) << state;
    EXPECT_EQ(tilesets.pixels(name)->ground.atlas, own.pixels(name)->ground.atlas) << state;
    ASSERT_FALSE(atlases().empty());
    for (const auto& atlas : atlases()) {
      EXPECT_EQ(std::filesystem::file_size(atlas) % 1024, 0u) << state;
      // Prepares the second round. 100 is no multiple of 1024, so the size check above fails
      // unless the damaged atlas is written anew.
      if (state == std::string_view("no atlas yet")) std::filesystem::resize_file(atlas, 100);
    }
  }

  OwSprites sprites(*disk.game), direct(*disk.game);
  sprites.prefetch(0);
  disk.frames([&] { return sprites.peekDraw(0); });
  ASSERT_TRUE(sprites.peekDraw(0));
  EXPECT_EQ(sprites.peekDraw(0)->pixels, direct.getDraw(0)->pixels);
}

}  // namespace
}  // namespace gen3
