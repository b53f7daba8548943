// `PersistenceFs`: file access for everything that must last: options, saves, the storage box. It is the save folder, a portable folder
// beside the program, or what a test brings. Names are relative, with "/" between folders.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/result.hpp"

namespace core {

class PersistenceFs {
 public:
  struct Info {
    bool folder = false;
    int64_t size = 0, modified = 0;  // seconds since 1970; 0: unknown
  };
  virtual ~PersistenceFs() = default;
  virtual std::optional<Info> getInfo(const std::string& name) = 0;
  virtual std::vector<std::string> getDirectoryItems(const std::string& name) = 0;  // sorted by bytes
  virtual Result<std::string> read(const std::string& name) = 0;
  virtual Result<> write(const std::string& name, std::string_view bytes) = 0;  // success: every byte, and the close
  virtual bool remove(const std::string& name) = 0;
  virtual bool createDirectory(const std::string& name) = 0;  // parents too
  virtual std::string hostPath(const std::string&) {
    return {};
  }  // the path for other programs and tools; empty: only this program can reach it
};

// Host paths as names: what the player picked, folders beside the program.
class HostPaths final : public PersistenceFs {
 public:
  std::optional<Info> getInfo(const std::string& path) override;
  std::vector<std::string> getDirectoryItems(const std::string& path) override;
  Result<std::string> read(const std::string& path) override;
  Result<> write(const std::string& path, std::string_view bytes) override;
  bool remove(const std::string& path) override;
  bool createDirectory(const std::string& path) override;
  std::string hostPath(const std::string& path) override { return path; }
};

// One folder of the host: the save folder, or the portable one. No name leads out of it: some come from mods and from other people's saves.
class FolderFs final : public PersistenceFs {
 public:
  FolderFs(PersistenceFs& paths, std::string folder, char separator = '/')
      : paths_(paths), folder_(std::move(folder)), separator_(separator) {}
  std::optional<Info> getInfo(const std::string& name) override;
  std::vector<std::string> getDirectoryItems(const std::string& name) override;
  Result<std::string> read(const std::string& name) override;
  Result<> write(const std::string& name, std::string_view bytes) override;
  bool remove(const std::string& name) override;
  bool createDirectory(const std::string& name) override;  // accepts only names that every system takes
  std::string hostPath(const std::string& name) override;

 private:
  std::string full(const std::string& name) const;  // empty: the system named no place for us, or the name would leave it

  PersistenceFs& paths_;
  std::string folder_;
  char separator_;
};

}  // namespace core
