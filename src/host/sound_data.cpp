/*
 * Turns the bytes of a WAV or Ogg Vorbis file into 16-bit samples and writes samples out as WAV.
 * Decoding tries WAV first; bytes that begin like an Ogg page go to an `OggReader`, which is
 * emptied piece by piece. WAV numbers are taken apart and put together byte by byte, so the byte
 * order of the machine does not matter.
 */
#include "host/sound_data.hpp"

#include "base/budget.hpp"
#include "host/sound_data_ogg.hpp"

namespace host {

namespace {

uint32_t number(std::string_view bytes, size_t at, int size) {  // little-endian
  uint32_t value = 0;
  for (int i = size; i-- > 0;) value = value << 8 | uint8_t(bytes[at + i]);
  return value;
}

void append(std::string& bytes, uint32_t value, int size) {
  for (int i = 0; i < size; ++i) bytes += char(value >> 8 * i);
}

std::optional<SoundData> decodeWav(std::string_view bytes) {
  constexpr uint32_t PCM = 1, EXTENSIBLE = 0xFFFE;
  if (bytes.size() < 12 || !bytes.starts_with("RIFF") || bytes.substr(8, 4) != "WAVE") return {};
  SoundData data;
  uint32_t bits = 0;
  for (size_t at = 12; at + 8 <= bytes.size();) {
    std::string_view name = bytes.substr(at, 4);
    size_t size = number(bytes, at + 4, 4);
    std::string_view chunk = bytes.substr(at + 8, size);  // the last one may promise more than there is
    if (name == "fmt ") {
      if (chunk.size() < 16) return {};
      uint32_t coding = number(chunk, 0, 2);
      // The extensible form keeps its real coding in the first two bytes of an id at offset 24.
      if (coding == EXTENSIBLE && chunk.size() >= 26) coding = number(chunk, 24, 2);
      data.channels = int(number(chunk, 2, 2));
      data.rate = int(std::min<uint32_t>(number(chunk, 4, 4), 1'000'000));
      bits = number(chunk, 14, 2);
      if (coding != PCM || data.channels < 1 || data.channels > 2 || data.rate == 0 || (bits != 8 && bits != 16)) return {};
    } else if (name == "data") {
      if (bits == 0) return {};
      // Whole frames only: 7 bytes of 16-bit stereo are 3 samples, rounded down to 2, which is one
      // frame.
      data.samples.resize(chunk.size() * 8 / bits / data.channels * data.channels);
      // 8-bit WAV is unsigned around 128: 0 becomes -32768, 128 becomes 0 and 255 becomes 32512.
      for (size_t i = 0; i < data.samples.size(); ++i)
        data.samples[i] = bits == 8 ? int16_t((uint8_t(chunk[i]) - 128) * 256) : int16_t(number(chunk, i * 2, 2));
      return data;
    }
    // Chunks are padded to an even length: one of 5 bytes takes 8 + 5 + 1 = 14.
    at += 8 + size + (size & 1);
  }
  return {};
}

}  // namespace

Result<SoundData> SoundData::decode(std::string_view bytes) {
  if (auto wav = decodeWav(bytes)) return std::move(*wav);
  auto ogg = bytes.starts_with("OggS") ? OggReader::open(std::make_shared<const std::string>(bytes)) : nullptr;
  if (!ogg) return fail("unsupported format");
  constexpr size_t PIECE = 65536;  // frames; the length that the file claims is not to be trusted
  SoundData data = ogg->read(PIECE);
  // A piece that is not full is the last one. The budget is looked at between pieces, so the
  // result can pass it by less than one piece.
  while (data.frames() % PIECE == 0 && data.samples.size() < budget::SOUND_SAMPLES) {  // quiet ones pack a thousandfold
    SoundData more = ogg->read(PIECE);
    if (more.samples.empty()) break;
    data.samples.insert(data.samples.end(), more.samples.begin(), more.samples.end());
  }
  return data;
}

std::string SoundData::encodeWav() const {
  uint32_t size = uint32_t(samples.size() * 2);
  std::string bytes = "RIFF";
  // The 36 bytes are "WAVE" (4), the format chunk (8 + 16) and the head of the data chunk (8).
  append(bytes, 36 + size, 4);
  bytes += "WAVEfmt ";
  append(bytes, 16, 4);
  append(bytes, 1, 2);
  append(bytes, uint32_t(channels), 2);
  append(bytes, uint32_t(rate), 4);
  append(bytes, uint32_t(rate * channels * 2), 4);
  append(bytes, uint32_t(channels * 2), 2);
  append(bytes, 16, 2);
  bytes += "data";
  append(bytes, size, 4);
  for (int16_t sample : samples) append(bytes, uint16_t(sample), 2);
  return bytes;
}

}  // namespace host
