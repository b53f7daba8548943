// The one door for everything that must last: options, saves, the storage box. The save folder, a portable folder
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
    int64_t size = 0;
  };
  virtual ~PersistenceFs() = default;
  virtual std::optional<Info> getInfo(const std::string& name) = 0;
  virtual std::vector<std::string> getDirectoryItems(const std::string& name) = 0;  // sorted by bytes
  virtual Result<std::string> read(const std::string& name) = 0;
  virtual Result<> write(const std::string& name, std::string_view bytes) = 0;  // success: every byte, and the close
  virtual bool remove(const std::string& name) = 0;
  virtual bool createDirectory(const std::string& name) = 0;  // parents too
};

}  // namespace core
