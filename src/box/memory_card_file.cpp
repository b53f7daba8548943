/*
 * Reads and writes warehouse saves for a memory card, which hold two banks of numbered blocks,
 * each bank a full copy of the storage. Reading checks the blocks, joins the newer intact bank
 * into one image and takes names, wallpapers and creatures from it. Import also keeps the whole
 * file in the state, and write needs it as a template: it replaces the boxes in the image and puts
 * the result into the other bank with a higher counter. Names and creatures unchanged since import
 * go out with their original bytes.
 */
#include "box/memory_card_file.hpp"

#include "base/base64.hpp"
#include "base/save_serializer.hpp"
#include "core/game_version.hpp"
#include "creatures/box_dez.hpp"
#include "creatures/text_ir.hpp"
#include "host/system.hpp"

namespace box {
namespace {

using creatures::BoxDez;
using creatures::TextIr;

// One block comes first, then the two banks and the extra blocks: 1 + 2 * 23 + 12 = 59, the number
// that the header must state.
constexpr size_t BANK = 23, EXTRA = 12, HEAD = 12;  // blocks in a bank and after both; bytes before a block's body
// These offsets count in the joined image, not in the file. A slot is a packed creature and 4
// bytes for its depositor. From 0x1EC38 to 0x1ED19 are 225 bytes, room for 25 names of 9 bytes.
constexpr size_t SLOTS_AT = 8, SLOT = BoxDez::SIZE + 4, NAMES_AT = 0x1EC38, NAME = 9, WALLPAPERS_AT = 0x1ED19;
constexpr uint8_t JAPANESE_START = 0x83;

uint32_t bigEndian(std::string_view bytes, size_t at, size_t size = 4) {
  uint32_t value = 0;
  // The cast to uint8_t matters: a signed char above 0x7F would otherwise set the higher bits of
  // the result.
  for (size_t i = 0; i < size; ++i) value = value << 8 | uint8_t(bytes[at + i]);
  return value;
}
std::string bigEndian(uint32_t value) { return {char(value >> 24), char(value >> 16), char(value >> 8), char(value)}; }

uint32_t littleEndian(std::string_view bytes) {
  uint32_t value = 0;
  for (size_t i = 4; i-- > 0;) value = value << 8 | uint8_t(bytes[i]);
  return value;
}
std::string littleEndian(uint32_t value) { return {char(value), char(value >> 8), char(value >> 16), char(value >> 24)}; }

std::string_view blockAt(std::string_view data, size_t number) {
  return data.substr(number * MemoryCardFile::BLOCK, MemoryCardFile::BLOCK);
}

// The bodies of these blocks in the order of their ids. Empty: a block is damaged or repeated.
std::string bodies(std::string_view data, size_t first, size_t count, bool sameCounter) {
  std::vector<std::string_view> found(count);
  for (size_t i = 0; i < count; ++i) {
    const std::string_view block = blockAt(data, first + i);
    const uint32_t id = bigEndian(block, 4);
    // With `count` blocks, ids below `count` and none repeated, each id must occur exactly once,
    // so no separate test for a missing block is needed.
    if (id >= count || !found[id].empty() || bigEndian(block, 0) != MemoryCardFile::checksum(block)) return "";
    // Blocks with different counters come from different saves, so a bank that mixes them counts
    // as damaged.
    if (sameCounter && bigEndian(block, 8) != bigEndian(blockAt(data, first), 8)) return "";
    found[id] = block.substr(HEAD, MemoryCardFile::BODY);
  }
  std::string image;
  for (std::string_view body : found) image += body;
  return image;
}

// Box and slot count from 1, so box 1, slot 1 lies at byte 8 and the first slot of box 2 follows
// the last of box 1.
size_t slotAt(int box, int slot) { return SLOTS_AT + SLOT * (size_t(box - 1) * Store::SLOTS + size_t(slot) - 1); }

}  // namespace

// Adds 16-bit words from byte 4 to the end of the body, so id and counter are covered but the
// bytes behind the body are not. The upper half is the sum, the lower half 0xF004 minus it: a sum
// of 0x1234 gives 0x1234DDD0.
uint32_t MemoryCardFile::checksum(std::string_view block) {
  uint32_t sum = 0;
  for (size_t at = 4; at < HEAD + BODY; at += 2) sum += bigEndian(block, at, 2);
  sum &= 0xFFFF;
  return sum << 16 | ((0xF004 - sum) & 0xFFFF);
}

auto MemoryCardFile::decode(const Catalog& catalog, std::string_view bytes) -> Result<Card> {
  Card card;
  if (bytes.size() == SIZE + HEADER) {
    const Value games = catalog.code("cardGames"), maker = catalog.code("cardMaker");
    const std::string_view game = bytes.substr(0, 4);
    card.japanese = games["japanese"] == game;
    if (!card.japanese && !(games["english"] == game) && !(games["european"] == game)) return fail("This GCI belongs to another game.");
    if (!(maker == bytes.substr(4, 2)) || bigEndian(bytes, 0x38, 2) != SIZE / BLOCK)
      return fail("This GCI's header does not describe a Kivvet Box save of 59 blocks.");
    card.header = bytes.substr(0, HEADER);
    bytes.remove_prefix(HEADER);
  }
  if (bytes.size() != SIZE) return fail("A Kivvet Box save has 0x76000 data bytes plus an optional 64-byte GCI header.");
  card.data = bytes;
  // Without a header there is no game code, so the first data byte can mark a Japanese save too.
  card.japanese |= uint8_t(bytes[0]) == JAPANESE_START;
  for (int bank = 0; bank < 2; ++bank) {
    std::string image = bodies(bytes, 1 + size_t(bank) * BANK, BANK, true);
    const uint32_t counter = bigEndian(blockAt(bytes, 1 + size_t(bank) * BANK), 8);
    // The signed difference handles the wrap: counter 0 after 0xFFFFFFFF gives 1 and is newer.
    // With equal counters the first bank stays.
    const bool newer = card.image.empty() || int32_t(counter - card.counter) > 0;  // the counter may have wrapped around
    // Set if either bank is damaged, even the older one.
    card.recovered |= image.empty();
    if (!image.empty() && newer) {
      card.image = std::move(image);
      card.bank = bank;
      card.counter = counter;
    }
  }
  if (card.image.empty()) return fail("Both Kivvet Box save banks are damaged.");
  // The extra blocks have ids of their own from 0 and need not share a counter. They are only
  // checked here; their bytes stay in `data`.
  if (bodies(bytes, 1 + 2 * BANK, EXTRA, false).empty()) return fail("Kivvet Box's showcase/photo blocks are damaged.");
  return card;
}

// --- import

static std::string_view editionOf(int metGame) {
  for (const core::Edition& edition : core::GameVersion::editions())
    if (edition.generation == 3 && edition.gameCode == metGame) return edition.id;
  // Stands in for a game code that no edition of generation 3 has.
  return "garrith";
}

static Result<Ref<Table>> readCreature(Catalog& catalog, std::string_view bytes, double id) {
  const std::string_view packed = bytes.substr(0, BoxDez::SIZE);
  const Ref<Table> dez = BoxDez::decode(packed);
  // The empty message is never shown, as import replaces it with one that names the box and slot.
  if (dez->get("isBadEgg").truthy()) return fail("");
  const std::string_view version = editionOf(dez->get("metGame").whole());
  // The text of the creature as read is kept beside its raw bytes; writeCreature compares the two
  // states to see whether those bytes still hold.
  const auto text = SaveSerializer::encode(dez);
  if (!text) return fail(text.error());
  return table({{"id", id},
                {"version", version},
                {"generation", 3},
                {"dez", dez},
                {"depositorId", littleEndian(bytes.substr(BoxDez::SIZE, 4))},
                {"display", catalog.describe(version, dez)},
                {"gciRaw", packed},
                {"gciOriginal", *text}});
}

auto MemoryCardFile::import(const Table& state, Catalog& catalog, std::string_view bytes) -> Result<Imported> {
  if (Store::count(state)) return fail("Import a native Box save into an empty warehouse to preserve every existing Kivvet.");
  const auto card = decode(catalog, bytes);
  if (!card) return fail(card.error());
  if (card->japanese) return fail("Japanese Box saves use a different name character set; import an English or European Box save.");
  const std::string_view image = card->image;
  Draft next(state);
  for (int box = 1; box <= Store::BOXES; ++box) {
    const std::string_view raw = image.substr(NAMES_AT + NAME * size_t(box - 1), NAME);
    // A name that starts with 0 or the end sign is blank, and box 3 is then called BOX 3. The raw
    // bytes are kept below, so an untouched blank name is exported blank again.
    const bool named = raw[0] != 0 && uint8_t(raw[0]) != TextIr::END;
    const std::string name = named ? TextIr::name(raw) : "BOX " + std::to_string(box);
    Table& there = next.box(box);
    there.set("name", name);
    there.set("gciNameOriginal", name);
    there.set("gciNameRaw", raw);
    there.set("gciWallpaper", uint8_t(image[WALLPAPERS_AT + size_t(box) - 1]));
    for (int slot = 1; slot <= Store::SLOTS; ++slot) {
      const std::string_view place = image.substr(slotAt(box, slot), SLOT);
      if (!BoxDez::present(place.substr(0, BoxDez::SIZE))) continue;
      const auto entry = readCreature(catalog, place, next.takeId());
      if (!entry) return fail("A native Kivvet record is damaged at Box " + std::to_string(box) + ", slot " + std::to_string(slot) + ".");
      next.put({box, slot}, *entry);
    }
  }
  // The whole file is kept, header included, as decode shortened only its own view of it.
  next.root().set("gciTemplate", Base64::encode(host::deflate(bytes)));
  return Imported{next.done(), card->recovered ? "Imported using the complete surviving save bank." : ""};
}

// --- export

static const char* nameProblem(std::string_view name, std::string_view written) {
  // The name read back is compared with the one wanted. If it is merely the beginning, the name
  // was cut off; any other difference means that a character was lost.
  if (name == written) return nullptr;
  return name.starts_with(written) ? "A Kivvet name would be truncated by native export."
                                   : "A Kivvet name uses characters the native format cannot represent.";
}

static Result<std::string> writeCreature(Catalog& catalog, const Value& entry) {
  if (!(entry["generation"] == 3))
    return fail("Native Kivvet Box files accept Gen 3 records. Convert or withdraw earlier-generation Kivvet first.");
  const auto now = SaveSerializer::encode(entry["dez"]);
  // An unchanged creature skips the checks below and keeps its bytes exactly.
  if (now && entry["gciRaw"].text().size() == BoxDez::SIZE && entry["gciOriginal"] == *now) return std::string(entry["gciRaw"].text());

  const auto check = catalog.compatible(entry, entry["version"].text());
  if (!check.fatal.empty()) return fail(check.fatal);
  // A shallow copy is enough, since only the nickname at the top level is replaced and the entry
  // must stay as it is.
  const Ref<Table> dez = shallowCopy(entry["dez"]);
  if (dez->get("nickname").text().empty()) dez->set("nickname", entry["display"]["species"]);
  // The fallback low - 1 lies below the range, so a missing number is refused.
  auto within = [](const Value& number, int low, int high) { return number.whole(low - 1) >= low && number.whole() <= high; };
  if (!within(dez->get("species"), 1, 412)) return fail("A species cannot be represented by native Kivvet Box.");
  if (dez->get("heldItem").number() > 346) return fail("This held item is outside original Kivvet Box's Garrith/Velmar item range.");
  for (int i = 1; !dez->get("moves")[i].isNone(); ++i)
    if (!within(dez->get("moves")[i], 0, 354)) return fail("A move is outside the native Gen 3 move range.");
  const std::string packed = BoxDez::encode(dez);
  // Decoding what was just packed shows what the format really kept of the names.
  const Ref<Table> read = BoxDez::decode(packed);
  // An egg's nickname keeps its own bytes, which are of another language.
  const bool ownBytes = dez->get("isEgg").truthy() && dez->get("cartExtra")["nicknameBytes"].isTable();
  const char* wrong = ownBytes ? nullptr : nameProblem(dez->get("nickname").text(), read->get("nickname").text());
  if (!wrong) wrong = nameProblem(dez->get("otName").text(dez->get("ot").text()), read->get("otName").text());
  return wrong ? fail(wrong) : Result<std::string>(packed);
}

static Result<std::string> writeName(const Value& box) {
  const std::string_view name = box["name"].text();
  if (box["gciNameOriginal"] == name && box["gciNameRaw"].text().size() == NAME) return std::string(box["gciNameRaw"].text());
  const std::string bytes = TextIr::encodeName(name, NAME - 1) + char(TextIr::END);
  return TextIr::name(bytes) == name ? Result<std::string>(bytes) : fail("A Box name uses characters the native file cannot represent.");
}

Result<std::string> MemoryCardFile::write(const Table& state, Catalog& catalog) {
  const auto packed = Base64::decode(state.get("gciTemplate").text());
  const auto before = packed ? host::inflate(*packed, SIZE + HEADER) : fail("");
  if (!before || before->empty()) return fail("Import an original Kivvet Box save once to supply its native file template.");
  // Supplies the image to edit and also the bank and counter that the new save must follow.
  auto card = decode(catalog, *before);
  if (!card) return fail(card.error());
  std::string& image = card->image;
  for (int box = 1; box <= Store::BOXES; ++box) {
    const Value there = state.get("boxes")[box];
    const auto name = writeName(there);
    if (!name) return fail(name.error());
    // Each replacement must be as long as what it replaces, or everything behind it in the image
    // would shift.
    image.replace(NAMES_AT + NAME * size_t(box - 1), NAME, *name);
    image[WALLPAPERS_AT + size_t(box) - 1] = char(there["gciWallpaper"].whole());
    for (int slot = 1; slot <= Store::SLOTS; ++slot) {
      // An empty slot is written as zeros, which removes a creature that was in the template but
      // has since left the box.
      std::string place(SLOT, '\0');
      if (const Value entry = Store::at(state, {box, slot}); !entry.isNone()) {
        const auto creature = writeCreature(catalog, entry);
        if (!creature) return fail(creature.error());
        place = *creature + littleEndian(uint32_t(entry["depositorId"].number()));
      }
      image.replace(slotAt(box, slot), SLOT, place);
    }
  }
  // Picks the bank that was not read: after bank 0 the blocks from 24 on are written, after bank 1
  // those from 1 on. The bank that was read stays whole in the file.
  const size_t first = 1 + size_t(1 - card->bank) * BANK;
  for (size_t id = 0; id < BANK; ++id) {
    const size_t at = (first + id) * BLOCK;
    // The four characters 0000 hold the place of the checksum, which can be computed only once id,
    // counter and body are there. The counter, one higher, makes decode prefer this bank.
    std::string block = "0000" + bigEndian(uint32_t(id)) + bigEndian(card->counter + 1) + image.substr(id * BODY, BODY) +
                        card->data.substr(at + HEAD + BODY, BLOCK - HEAD - BODY);
    card->data.replace(at, BLOCK, block.replace(0, 4, bigEndian(checksum(block))));
  }
  // The header is empty if the template had none, so the export has the same form as the imported
  // file.
  return card->header + card->data;
}

}  // namespace box
