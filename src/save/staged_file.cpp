#include "save/staged_file.hpp"

#include "base/save_serializer.hpp"

namespace save {

static Result<std::string> readText(core::PersistenceFs& fs, const std::string& name) {
  auto text = fs.read(name);
  return text ? text : fail((fs.getInfo(name) ? "unreadable: " : "no file: ") + name);
}

Result<Ref<Table>> readTable(core::PersistenceFs& fs, const std::string& name) {
  auto text = readText(fs, name);
  return text ? SaveSerializer::decode(*text) : fail(text.error());
}

Result<> writeChecked(core::PersistenceFs& fs, const std::string& name, std::string_view bytes) {
  if (auto done = fs.write(name, bytes); !done) return done;
  auto there = fs.read(name);
  return there && *there == bytes ? Result<>() : fail("the copy did not read back");
}

StagedFile::Reading StagedFile::read() const {
  Reading reading;
  for (std::string copy : {"", "tmp", "bak"}) {
    auto text = readText(fs_, copy.empty() ? name : name + "." + copy);
    auto record = text ? SaveSerializer::decode(*text) : fail(text.error());
    if (copy.empty()) {
      reading.present = text || fs_.getInfo(name);
      reading.refused = reading.present && !text;
      if (!record) reading.error = record.error();
    }
    if (!record) continue;
    reading.record = *record;
    reading.text = std::move(*text);
    reading.copy = copy;
    break;
  }
  return reading;
}

void StagedFile::heal(const Reading& reading) const {
  if (reading.copy.empty() || reading.refused) return;  // a file that cannot be read now may still be whole, and newer
  if (auto text = SaveSerializer::encode(reading.record)) fs_.write(name, *text);
}

Result<> StagedFile::stage(std::string_view text) const {
  Reading old = read();
  // After a failed write the staged copy alone holds the newest text: into the main file with it, before it is overwritten.
  if (old.copy == "tmp")
    if (auto done = writeChecked(fs_, name, old.text); !done) return done;
  if (auto done = writeChecked(fs_, staged(), text); !done) {
    fs_.remove(staged());  // a part of it would pass for a broken save where there was none yet
    return done;
  }
  if (old.record && old.copy != "bak") fs_.write(backup(), old.text);
  return {};
}

Result<> StagedFile::write(std::string_view text) const {
  if (auto done = stage(text); !done) return done;
  fs_.remove(name);  // should the next write be refused, the old text must not hide the staged one
  if (auto done = writeChecked(fs_, name, text); !done) return done;
  fs_.remove(staged());
  return {};
}

void StagedFile::remove() const {
  for (const std::string& file : {name, backup(), staged()}) fs_.remove(file);
}

}  // namespace save
