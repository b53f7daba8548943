// The memory card save of a companion game is imported into the warehouse and exported again.
#include "box/memory_card_file.hpp"

#include "base/random.hpp"
#include "box/metadata.hpp"
#include "creatures/box_dez.hpp"
#include "program.hpp"
#include "spoiled.hpp"

namespace box {
namespace {

using base::SeededRandom;
using creatures::BoxDez;

std::string word(uint32_t value) { return {char(value >> 24), char(value >> 16), char(value >> 8), char(value)}; }

// Builds one block: checksum at 0, id at 4, counter at 8, then the body from 12 and four closing
// bytes. resize() pads a short body with zeros and cuts a long one. The checksum goes in last,
// since it depends on the id, the counter and the body.
std::string block(uint32_t id, uint32_t counter, std::string body) {
  body.resize(MemoryCardFile::BODY);
  std::string made = word(0) + word(id) + word(counter) + body + "tail";
  return made.replace(0, 4, word(MemoryCardFile::checksum(made)));
}

// A save with one creature in box 2, slot 1, in both banks.
std::string card(uint32_t first, uint32_t second) {
  std::string image(23 * MemoryCardFile::BODY, '\0');
  const auto dez = table({{"species", 2},
                          {"personality", 77},
                          {"otId", 5},
                          {"otSecretId", 6},
                          {"nickname", "REX"},
                          {"otName", "EVA"},
                          {"metGame", 3},
                          {"exp", 800},
                          {"moves", list({1, 2})},
                          {"pp", list({5, 6})}});
  // Each box has 60 slots of 84 bytes after the first 8 bytes of the image, so box 2, slot 1
  // starts 60 slots in. The last four bytes hold 5 and 6 in little-endian order and come back as
  // depositorId 6 * 65536 + 5. The length 4 is needed because the literal contains zero bytes.
  image.replace(8 + 84 * 60, 84, BoxDez::encode(dez) + std::string("\5\0\6\0", 4));
  // The names begin where the 1500 slots end, 8 + 84 * 1500 = 0x1EC38, with 9 bytes for each of 25
  // boxes. 0xFF ends a name.
  image.replace(0x1EC38, 9, std::string("\xBB\xBC\xFF\x01\x02\xFF\xFF\xFF\xFF"));  // "AB", followed by unused bytes
  image[0x1ED19 + 1] = 7;
  std::string data(MemoryCardFile::BLOCK, '\1');
  // Each bank is written from id 22 down to 0, so a reader that went by position instead of by id
  // would put the image together wrongly.
  for (uint32_t counter : {first, second})
    for (uint32_t id = 0; id < 23; ++id)
      data += block(22 - id, counter, image.substr((22 - id) * MemoryCardFile::BODY, MemoryCardFile::BODY));
  for (uint32_t id = 0; id < 12; ++id) data += block(id, 0, "photo");
  return data;
}

std::string oddOne(SeededRandom& dice) {
  std::string bytes;
  for (size_t i = 0; i < BoxDez::SIZE; ++i) bytes += char(dice.draw(0, 255));
  bytes[19] = char(dice.draw(0, 1) ? 2 : 6);  // an egg or not
  if (dice.draw(0, 1))                        // known species and moves in half of them, so that some pass the first checks
    for (size_t at = 32; at < 80; at += 2) {
      bytes[at] = char(dice.draw(1, 2));
      bytes[at + 1] = 0;
    }
  // The sum of the 24 little-endian halfwords is taken over the plain bytes, and its low 16 bits
  // go to 28 and 29. It has to come before the XOR below, which changes the bytes it adds up.
  int sum = 0;
  for (size_t at = 32; at < 80; at += 2) sum += uint8_t(bytes[at]) + uint8_t(bytes[at + 1]) * 256;
  bytes[28] = char(sum);
  bytes[29] = char(sum >> 8);
  // The key repeats every four bytes and comes from bytes 0 to 7, which the loop does not touch;
  // the same XOR a second time would restore the plain bytes.
  for (size_t at = 32; at < 80; ++at) bytes[at] = char(bytes[at] ^ bytes[at % 4] ^ bytes[4 + at % 4]);
  return bytes;
}

// Makes 64 bytes: CARE is the english entry of cardGames in Program::code and 01 its cardMaker,
// and byte 0x39 holds the number of blocks.
std::string header(char blocks) {
  std::string made = "CARE01" + std::string(58, '\0');
  made[0x39] = blocks;
  return made;
}

}  // namespace

TEST(MemoryCardFile, Checksums) {
  std::string bytes(MemoryCardFile::BLOCK, '\0');
  // The upper half is the 16-bit sum of big-endian halfwords, and the lower half the sum of their
  // complements. For 4092 zero halfwords that is 0 and 4092 * 0xFFFF, whose low 16 bits are
  // 0xF004.
  EXPECT_EQ(MemoryCardFile::checksum(bytes), 0x0000F004u);
  // The last bytes are not part of the checksum.
  bytes[7] = 1;
  bytes[0x1FFD] = 9;
  EXPECT_EQ(MemoryCardFile::checksum(bytes), 0x0001F003u);
  bytes[6] = char(0xF0);
  bytes[7] = 5;
  // The halfword is now 0xF005, so the lower half is 0xF004 - 0xF005 = -1, kept as 0xFFFF.
  EXPECT_EQ(MemoryCardFile::checksum(bytes), 0xF005FFFFu);
}

TEST(MemoryCardFile, GoesIntoTheWarehouseAndBack) {
  Program p({});
  ASSERT_TRUE(p.box.open());
  EXPECT_FALSE(p.box.exportCard());
  // The counter wraps, so bank 1 with 0 is newer than bank 0 with 0xFFFFFFFF. The export then
  // overwrites the older bank and gives it counter 1.
  const std::string before = header(59) + card(0xFFFFFFFF, 0);
  const auto notice = p.box.importCard(before);
  ASSERT_TRUE(notice) << notice.error();
  EXPECT_EQ(*notice, "");
  const Value rex = Store::at(p.box.state(), {2, 1});
  EXPECT_EQ(rex["version"], "torvane");
  EXPECT_EQ(rex["dez"]["nickname"], "REX");
  EXPECT_EQ(rex["depositorId"], 6 * 65536 + 5);
  EXPECT_EQ(p.box.state().get("boxes")[1]["name"], "AB");
  EXPECT_EQ(p.box.importCard(before).error(), "Import a native Box save into an empty warehouse to preserve every existing Kivvet.");

  const auto path = p.box.exportCard();
  ASSERT_TRUE(path) << path.error();
  EXPECT_EQ(*path, "box/exports/kivvet-box-1.gci");
  const std::string after = p.disk.files[*path];
  const auto was = MemoryCardFile::decode(p.catalog, before), is = MemoryCardFile::decode(p.catalog, after);
  EXPECT_EQ(is->image, was->image);
  EXPECT_EQ(is->counter, 1u);
  EXPECT_NE(is->bank, was->bank);
  const size_t kept = MemoryCardFile::HEADER + 24 * MemoryCardFile::BLOCK;  // the newer bank, and everything behind it
  EXPECT_EQ(after.substr(kept), before.substr(kept));

  ASSERT_TRUE(p.box.rename(1, "NINE SIGN"));
  EXPECT_EQ(p.box.exportCard().error(), "A Box name uses characters the native file cannot represent.");
  ASSERT_TRUE(p.box.rename(1, "AB"));
  // Names that do not fit are refused instead of cut. The draft stays in use after done() and is
  // edited again with a short name.
  Draft next(p.box.state());
  next.entry({2, 1}, "dez").set("nickname", "MAXIMILIANUS");
  EXPECT_EQ(MemoryCardFile::write(*next.done(), p.catalog).error(), "A Kivvet name would be truncated by native export.");
  next.entry({2, 1}, "dez").set("nickname", "MAX");
  const auto renamed = MemoryCardFile::write(*next.done(), p.catalog);
  ASSERT_TRUE(renamed) << renamed.error();
  const std::string image = MemoryCardFile::decode(p.catalog, *renamed)->image;
  EXPECT_EQ(BoxDez::decode(std::string_view(image).substr(8 + 84 * 60, 80))->get("nickname"), "MAX");
}

// Random creatures with valid checksums: they can be imported, viewed, moved, and exported unchanged.
TEST(MemoryCardFile, CreaturesOfStrangers) {
  const char* many = std::getenv("TARNWICK_STRANGERS");
  int moved = 0;
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 12); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    SeededRandom dice(seed);
    std::string image(23 * MemoryCardFile::BODY, '\0');
    for (char& letter : std::span(image).subspan(0x1EC38, 9 * 25 + 25)) letter = char(dice.draw(0, 255));
    for (int place = 0; place < 60; ++place) image.replace(size_t(8 + 84 * place), 84, oddOne(dice) + "word");
    std::string data(MemoryCardFile::BLOCK, '\1');
    for (int bank = 0; bank < 2; ++bank)
      for (uint32_t id = 0; id < 23; ++id) data += block(id, 9, image.substr(id * MemoryCardFile::BODY, MemoryCardFile::BODY));
    for (uint32_t id = 0; id < 12; ++id) data += block(id, 0, "");

    Program p(shelf());
    ASSERT_TRUE(p.box.open());
    const auto taken = p.box.importCard(data);
    ASSERT_TRUE(taken) << taken.error();
    const auto given = MemoryCardFile::write(p.box.state(), p.catalog);
    ASSERT_TRUE(given) << given.error();
    EXPECT_EQ(MemoryCardFile::decode(p.catalog, *given)->image, image);
    for (int slot = 1; slot <= 60; ++slot) {
      const int there = Store::count(p.box.state());
      const BoxRef place{1, slot};
      for (const char* edition : {"tobrin", "torvane"}) (void)p.box.previewMigration({place}, edition);
      (void)Metadata::summary(Store::at(p.box.state(), place));
      const std::string& save = slot % 2 ? NEW : OLD;
      // Target boxes run from 1 to 12, and every third slot goes without repair. has_value()
      // counts as 1 or 0, so a refused withdrawal must leave the number of creatures unchanged.
      const auto gone = p.box.withdraw(source(save), {place}, 1 + slot % 12, {.repair = slot % 3 > 0});
      moved += gone.has_value();
      EXPECT_EQ(Store::count(p.box.state()), there - gone.has_value());
    }
    (void)p.box.exportCard();
    EXPECT_TRUE(Program(p.disk.files).box.open());
  }
  EXPECT_GT(moved, 0);
}

TEST(MemoryCardFile, DamagedOnes) {
  Program p({});
  const std::string good = card(4, 3);
  // Blocks 1 to 23 are the first bank, 24 to 46 the second and 47 to 58 the photos. Flipping one
  // bit at offset 100 breaks that block's checksum, so {1} costs one bank, {1, 30} both and {50} a
  // photo block.
  auto broken = [&](std::initializer_list<size_t> blocks) {
    std::string data = good;
    for (size_t number : blocks) data[number * MemoryCardFile::BLOCK + 100] ^= 1;
    return data;
  };
  const auto one = MemoryCardFile::decode(p.catalog, broken({1}));
  ASSERT_TRUE(one);
  EXPECT_TRUE(one->recovered && one->bank == 1 && one->counter == 3);
  std::string japanese = good;
  japanese[0] = char(0x83);
  const std::pair<std::string, const char*> cases[] = {
      {broken({1, 30}), "Both Kivvet Box save banks are damaged."},
      {broken({50}), "Kivvet Box's showcase/photo blocks are damaged."},
      {good.substr(1), "A Kivvet Box save has 0x76000 data bytes plus an optional 64-byte GCI header."},
      {header(58) + good, "This GCI's header does not describe a Kivvet Box save of 59 blocks."},
      {"X" + header(59).substr(1) + good, "This GCI belongs to another game."},
      {japanese, "Japanese Box saves use a different name character set; import an English or European Box save."}};
  for (const auto& [bytes, sentence] : cases) EXPECT_EQ(MemoryCardFile::import(*Store::empty(), p.catalog, bytes).error(), sentence);
}

// Random changes with corrected checksums: the import either succeeds or returns an error, and an export returns the same data.
TEST(MemoryCardFile, BentOnes) {
  const char* many = std::getenv("TARNWICK_STRANGERS");
  int taken = 0;
  for (uint64_t seed = 1; seed <= (many ? std::strtoull(many, nullptr, 10) : 60); ++seed) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    SeededRandom dice(seed);
    // Against the fixed 4, the first bank's counter can be older, equal or newer.
    std::string data = card(uint32_t(dice.draw(0, 9)), 4);
    auto anywhere = [&](size_t room) { return size_t(dice.draw(0, int(data.size() - room))); };
    for (int left = dice.draw(1, 4); left; --left) switch (dice.draw(0, 5)) {
        case 0:
          data[anywhere(1)] = char(dice.draw(0, 255));
          break;
        case 1:
          data.replace(anywhere(80), 80, oddOne(dice));
          break;
        case 2:
          data.replace(MemoryCardFile::BLOCK * size_t(dice.draw(1, 58)) + 4, 4, word(uint32_t(dice.draw(0, 23))));
          break;
        case 3:
          data.replace(MemoryCardFile::BLOCK * size_t(dice.draw(1, 58)) + 8, 4, word(uint32_t(dice.draw(-9, 9))));
          break;
        case 4:
          data.replace(MemoryCardFile::BLOCK * size_t(dice.draw(1, 58)), MemoryCardFile::BLOCK, data,
                       MemoryCardFile::BLOCK * size_t(dice.draw(1, 58)), MemoryCardFile::BLOCK);
          break;
        case 5: {  // overwrites one slot in both banks
          const size_t slot = 8 + 84 * size_t(dice.draw(0, 80));
          const std::string odd = oddOne(dice);
          // Id 0 is the last block of each bank, since card() writes the ids downwards, so it lies
          // at bank + 22; 12 skips the block's header. Even slot 80 ends at 8 + 84 * 80 + 80 =
          // 6808, inside that one body.
          for (size_t bank : {1, 24}) data.replace((bank + 22) * MemoryCardFile::BLOCK + 12 + slot, 80, odd);
        }
      }
    // Three times in four the checksums are made to fit again, so the changes get past that check
    // and reach the code behind it. The loop starts after block 0, which card() gives no checksum.
    if (dice.draw(0, 3))
      for (size_t at = MemoryCardFile::BLOCK; at < data.size(); at += MemoryCardFile::BLOCK)
        data.replace(at, 4, word(MemoryCardFile::checksum(std::string_view(data).substr(at, MemoryCardFile::BLOCK))));
    if (dice.draw(0, 1)) data = header(59) + data;
    if (!dice.draw(0, 9)) data.resize(anywhere(0));
    // Hits the GCI header if there is one, and block 0 if not. The size check is needed because
    // the line above can leave fewer than 64 bytes.
    if (!dice.draw(0, 9) && data.size() > 64) data[size_t(dice.draw(0, 63))] ^= char(1 << dice.draw(0, 7));

    Program p(shelf());
    ASSERT_TRUE(p.box.open());
    const Disk before = p.disk.files;
    if (const auto notice = p.box.importCard(data); !notice) {
      EXPECT_FALSE(notice.error().empty());
      EXPECT_EQ(p.disk.files, before);
      continue;
    }
    ++taken;
    std::string image = MemoryCardFile::decode(p.catalog, data)->image;
    int there = 0;
    // An empty slot comes back from the export as 84 zeros, whatever it held before, so the
    // expected image is blanked in the same places before the comparison.
    for (size_t at = 8; at < 8 + 84 * 1500; at += 84)
      if (BoxDez::present(std::string_view(image).substr(at, 80)))
        ++there;
      else
        image.replace(at, 84, 84, '\0');
    EXPECT_EQ(Store::count(p.box.state()), there);
    const auto given = MemoryCardFile::write(p.box.state(), p.catalog);
    ASSERT_TRUE(given) << given.error();
    EXPECT_TRUE(MemoryCardFile::decode(p.catalog, *given)->image == image);
    // The template that the warehouse stores for exports can be damaged too.
    const Ref<Table> store = *SaveSerializer::decode(p.disk.files[STORE]);
    tests::spoil(*store, dice);
    p.disk.files[STORE] = text(store);
    Program next(p.disk.files);
    const bool opened = next.box.open().has_value();
    // Either the spoiled store still opens and exports, or the attempt has written nothing to the
    // disk.
    EXPECT_TRUE((opened && next.box.exportCard()) || next.disk.files == p.disk.files);
  }
  EXPECT_GT(taken, 10);
}

}  // namespace box
