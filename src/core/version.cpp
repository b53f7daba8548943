/*
 * Names the running build: a development build shows its engine number in the title and can carry
 * its commit. `devEngine` takes the commit from the build info, or else has `commitOf` read it out
 * of the checkout's Git files through the caller's `read`. Without a usable commit the number
 * stays as it is.
 */
#include "core/version.hpp"

#include "base/json.hpp"

namespace core {

std::string Version::title(std::string_view base) const { return isDev() ? std::string(base) + " v" + engine : std::string(base); }

static std::string_view leadingHex(std::string_view text) {
  return text.substr(0, std::min(text.find_first_not_of("0123456789abcdefABCDEF"), text.size()));
}

// For a blank text the search gives npos, and `substr` throws on a start past the end, hence the
// minimum.
static std::string_view afterBlanks(std::string_view text) { return text.substr(std::min(text.find_first_not_of(" \t"), text.size())); }

static std::string_view firstWord(std::string_view text) {
  text = afterBlanks(text);
  return text.substr(0, text.find_first_of(" \t\r\n"));
}

static std::string commitOf(std::string_view source, const Version::Read& read) {
  auto text = [&](const std::string& path) { return read(path).value_or(""); };
  std::string folder = std::string(source) + "/.git", head = text(folder + "/HEAD");
  if (head.empty()) {  // a worktree or submodule points to its git folder
    std::string pointer = text(folder);
    if (!pointer.starts_with("gitdir:")) return {};
    std::string_view path = afterBlanks(std::string_view(pointer).substr(7));
    path = path.substr(0, path.find_first_of("\r\n"));
    if (path.empty()) return {};
    folder = path.starts_with('/') ? std::string(path) : std::string(source) + "/" + std::string(path);
    head = text(folder + "/HEAD");
  }
  // A detached HEAD holds the hash itself; otherwise it names a ref, as in "ref: refs/heads/main".
  if (!head.starts_with("ref:")) return std::string(leadingHex(head));
  std::string name(firstWord(std::string_view(head).substr(4)));
  // The ref's own file comes first, because its entry in packed-refs may be older.
  if (std::string reference = text(folder + "/" + name); !reference.empty()) return std::string(leadingHex(reference));
  std::string packed = text(folder + "/packed-refs");
  for (std::string_view left = packed; !left.empty();) {
    std::string_view line = left.substr(0, left.find('\n'));
    left.remove_prefix(std::min(line.size() + 1, left.size()));
    // Header lines begin with "#" and peeled tags with "^", so they yield no hash and are skipped.
    std::string_view hash = leadingHex(line);
    if (!hash.empty() && hash.size() < line.size() && firstWord(line.substr(hash.size())) == name) return std::string(hash);
  }
  return {};
}

std::string Version::devEngine(std::string_view engine, std::string_view source, std::optional<std::string_view> buildInfo,
                               const Read& read) {
  if (engine != PLACEHOLDER) return std::string(engine);
  std::string commit;
  if (buildInfo) {
    auto info = Json::decode(*buildInfo).value_or(Value());
    for (const char* key : {"gitCommitFull", "gitCommit"}) {
      Value value = info[key];
      // Only a text that is hex throughout counts, and the full hash is tried first.
      if (commit.empty() && leadingHex(value.text()).size() == value.text().size()) commit = value.text();
    }
  }
  if (commit.empty() && !source.empty()) commit = commitOf(source, read);
  // Fewer than 7 digits add nothing; longer hashes are cut to 12 and put in lower case.
  if (commit.size() < 7) return std::string(engine);
  commit.resize(std::min<size_t>(commit.size(), 12));
  for (char& c : commit) c = c >= 'A' && c <= 'F' ? char(c + 32) : c;
  return std::string(engine) + "+" + commit;
}

}  // namespace core
