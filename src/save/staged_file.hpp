// `StagedFile`: a file that must never be lost. Beside it lie a backup (".bak") and, while a write is under way, its staged copy (".tmp").
// Whatever fails, and wherever the program stops, one of the three can be read.
#pragma once

#include "base/table.hpp"
#include "core/persistence_fs.hpp"

namespace save {

// A table of the data text. "no file: …", "unreadable: …" or what the reader says.
Result<Ref<Table>> readTable(core::PersistenceFs& fs, const std::string& name);
// Success: the bytes were read back. A full disk or a stick that was pulled may take them and keep none.
Result<> writeChecked(core::PersistenceFs& fs, const std::string& name, std::string_view bytes);

class StagedFile {
 public:
  StagedFile(core::PersistenceFs& fs, std::string name) : name(std::move(name)), fs_(fs) {}
  const std::string name;
  std::string backup() const { return name + ".bak"; }
  std::string staged() const { return name + ".tmp"; }

  struct Reading {
    Ref<Table> record;     // null: no copy can be read
    std::string text;      // its bytes
    std::string copy;      // "tmp" or "bak" when the main file could not be read
    std::string error;     // why the main file could not be read
    bool present = false;  // the main file is there
    bool refused = false;  // the main file is there, but the disk cannot read it
  };
  Reading read() const;                     // the newest copy that can be read: main, staged, backup
  void heal(const Reading& reading) const;  // writes the main file anew from the copy that stood in

  Result<> write(std::string_view text) const;
  // The first half of a write: the new text lies in the staged copy, the old one in the backup.
  Result<> stage(std::string_view text) const;
  void remove() const;

 private:
  core::PersistenceFs& fs_;
};

}  // namespace save
