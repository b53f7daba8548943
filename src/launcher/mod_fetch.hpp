// `ModFetch`: downloads the mods that a cart requires, on its own thread. Only files with the cart's digest are accepted.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/result.hpp"
#include "base/value.hpp"
#include "host/threads.hpp"

namespace launcher {

struct ModPin {
  std::string id, source, repo, version, sha256, md5, file;
  static ModPin of(const Value& pin);
};

class ModFetch {
 public:
  using Get = std::function<Result<std::string>(const std::string& url)>;
  struct Got {
    std::string id;
    Result<std::string> archive;
  };
  ModFetch(Get get, std::vector<ModPin> pins);

  std::optional<Got> next() { return got_->pop(); }
  bool taken() { return --left_ == 0; }  // call it after handling a result; true: it was the last one
  bool busy() const { return left_ > 0; }

  static Result<std::string> fetch(const Get& get, const ModPin& pin);

 private:
  std::shared_ptr<host::Channel<Got>> got_ = std::make_shared<host::Channel<Got>>();
  size_t left_;
};

}  // namespace launcher
