// From the open tables of an edition, its mods and `ChipAsm` to the synthesiser's plain data.
#include <charconv>

#include "base/table.hpp"
#include "sound/chip_synth.hpp"

namespace sound {

// Engines and instruments are keyed by number or by its text.
static int numberOf(const Value& key) {
  int number = key.whole(-1);
  std::string_view text = key.text();
  // `from_chars` leaves `number` as it was when the text does not start with a number or the
  // number is too large.
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

// Keeps the low 16 bits: 0x14000 becomes 0x4000.
static int addressOf(const Value& place) { return place["address"].whole() & 0xFFFF; }
static SoundBanks::Place placeOf(const Value& place) { return {place["bank"].whole(), addressOf(place)}; }

// Lists count from 1 and end at the first absent entry. Entries with a number outside 1 to 8 are
// dropped, the others keep their order.
static std::vector<ProgramChannel> channelsOf(const Value& list) {
  std::vector<ProgramChannel> channels;
  for (int i = 1; !list[i].isNone(); ++i) {
    ProgramChannel channel{list[i]["number"].whole(), addressOf(list[i])};
    if (channel.number >= 1 && channel.number <= 8) channels.push_back(channel);
  }
  return channels;
}

static std::shared_ptr<const ChipProgram> chipOf(const Value& chip) {
  auto program = std::make_shared<ChipProgram>();
  program->blob = chip["blob"].text();
  program->channels = channelsOf(chip["channels"]);
  program->engine = chip["engine"].whole(1);
  if (Value waves = chip["waves"]; waves.isTable()) {
    // Set even when the list is empty: the engine then has no waves and its wave channel is
    // silent, instead of playing the cartridge's.
    program->waves.emplace();
    for (int i = 1; !waves[i].isNone(); ++i) {
      std::vector<double>& wave = program->waves->emplace_back();
      // Takes exactly 32 values and leaves out what follows them.
      for (int k = 1; k <= 32; ++k) wave.push_back(waves[i][k].number());
    }
  }
  if (Value drums = chip["drums"]; drums.isTable()) {
    for (const auto& [id, hits] : *drums.table()) {
      // Keys that give the same number add their hits to one drum.
      Drum& drum = program->drums[numberOf(id)];
      for (int i = 1; !hits[i].isNone(); ++i) {
        Value hit = hits[i];
        // These limits are what the player counts on: volumes have 16 levels, a positive fade
        // falls, and the upper nibble of the one-byte parameter is a shift. The sample positions
        // stay at `DRUM_RATE` until the engine converts them.
        drum.push_back({hit["startSample"].whole(), hit["endSample"].whole(), std::clamp(hit["volume"].whole(), 0, 15),
                        std::clamp(hit["fade"].whole(), -7, 7), hit["parameter"].whole() & 0xFF});
      }
    }
  }
  return program;
}

std::optional<SoundHeader> SoundHeader::of(const Value& definition) {
  if (!definition.isTable()) return {};
  SoundHeader header;
  header.bank = definition["bank"].whole();
  header.address = addressOf(definition);
  header.generation = definition["generation"].whole();
  header.engine = definition["engine"].whole(1);
  // Set only for a number, because any value here, even 0, locks the tempo against the program's
  // own commands.
  if (definition["tempo"].isNumber()) header.tempo = definition["tempo"].whole();
  header.startChannels = channelsOf(definition["startChannels"]);
  if (Value chip = definition["chip"]; chip.isTable()) header.chip = chipOf(chip);
  return header;
}

SoundBanks SoundBanks::of(const Value& audio) {
  SoundBanks banks;
  banks.programFile = audio["programFile"].text();
  banks.programPrefix = audio["programPrefix"].text();
  // Shared, so that copies of the banks for another thread do not copy the whole file.
  if (Value bytes = audio["programBytes"]; bytes.isText()) banks.programBytes = std::make_shared<std::string>(bytes.text());
  Value order = audio["bankOrder"];
  for (int i = 1; !order[i].isNone(); ++i) banks.bankOrder.push_back(order[i].whole());
  banks.generation = audio["generation"].whole(1);
  if (Value waves = audio["waveBanks"]; waves.isTable()) {
    for (const auto& [engine, place] : *waves.table()) banks.waveBanks[numberOf(engine)] = placeOf(place);
  }
  if (Value engines = audio["noiseHeaders"]; engines.isTable()) {
    for (const auto& [engine, instruments] : *engines.table()) {
      // An engine whose entry is not a table gets no instruments at all, the same as one that is
      // not listed.
      if (!instruments.isTable()) continue;
      auto& places = banks.noiseHeaders[numberOf(engine)];
      for (const auto& [id, header] : *instruments.table()) places[numberOf(id)] = placeOf(header);
    }
  }
  // Without this table `drumkits` stays empty and generation 2 drums come out silent.
  if (Value kits = audio["drumkits"]; kits.isTable()) banks.drumkits = placeOf(kits);
  return banks;
}

}  // namespace sound
