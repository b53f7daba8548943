// Writes a cartridge image and its import manifest side by side: each function that puts a table onto the image also describes it in the
// manifest.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/table.hpp"
#include "practice/art/art.hpp"
#include "practice/practice.hpp"

namespace practice {

using base::list;
using base::Ref;
using base::Table;
using base::table;
using base::Value;

class Cartridge {
 public:
  static constexpr size_t BANK = 0x4000;
  using Options = std::initializer_list<std::pair<std::string_view, Value>>;

  Cartridge(std::string_view edition, int content);

  const std::string& edition() const { return edition_; }
  std::function<void(std::string_view file, const Value& table)> adapt;  // lets an edition change tables that it shares with its sister
  bool hasFollower() const { return edition_ == "vessik"; }              // the edition with the follower

  // Numbers from 0 for ids, or for other values; a number may be free (none). Fields and keys go by the list's name.
  void list(std::string_view name, std::vector<Value> values);
  int number(std::string_view list, std::string_view id) const;

  // What `file` (the table's name) holds, whole or at one place of it.
  void data(std::string_view file, const Value& value, std::string_view into = {});
  void value(std::string_view file, const Value& value);  // stands in the manifest itself
  void bytes(std::string_view path, std::string_view bytes, std::optional<size_t> at = {});

  struct Field {
    std::string_view name, type, list = {};  // one behind the other
  };
  using Record = std::vector<Value>;  // in the order of the fields; ids where they have a list
  void records(std::string_view file, std::string_view keys, std::string_view into, const std::vector<Field>& fields,
               const std::vector<Record>& rows);
  void recordLists(std::string_view file, std::string_view keys, std::string_view into, const std::vector<Field>& fields,
                   const std::vector<std::vector<Record>>& rows);  // the first field of a record is never 0
  void texts(std::string_view file, std::string_view keys, std::string_view into, const std::vector<std::string>& lines);

  // Byte code: `ops` says what each byte means, `starts` where in it the keys begin; `near` operands are counted from its own beginning
  // and stand at `pointers`.
  struct Code {
    std::string bytes;
    std::vector<std::pair<std::string, size_t>> starts;
    std::vector<size_t> pointers;
  };
  void code(std::string_view file, std::string_view into, const Value& ops, const Value& ends, Code code);

  enum class Clear { No, Edge, Everywhere };
  // Below assets/generated/, without ".png". Four colours (15 bits each), lightest first; none: greys.
  void picture(std::string_view path, const Picture& picture, Clear clear, std::span<const uint16_t> colours = {});
  // Raw pixels of up to 16 colours (15 bits each); the first is see-through. The whole path, with ".rgba".
  void sheet(std::string_view path, const Picture& picture, const std::vector<uint16_t>& colours);

  void constant(std::string_view kind, std::string_view name, const Value& number);  // what rooms ask for by name

  PracticeImage finish(std::string_view label);

 private:
  Table& row(std::string_view file, std::string_view read, Options options);
  size_t put(std::string_view bytes, bool inOneBank = false);
  std::string packed(const std::vector<Field>& fields, const Record& record) const;

  std::string edition_, image_;
  Ref<Table> tables_ = base::list(), constants_ = table();
  std::map<std::string, std::vector<Value>, std::less<>> lists_;
};

std::string lower(std::string_view id);
// "STARTER_FIRE, DEZ_002": what stands between the commas.
std::vector<std::string> split(std::string_view text, char separator = ',');

// Text as it is printed: broken into lines of 18 letters, two to a page. "|" begins a new page, "/" a new line. Slots such as {PLAYER}
// count as long as they can get. A new line at the beginning and a blank at the end stay: such pieces get joined.
enum class PageKind {
  Box,     // a third line scrolls in, or begins a new page
  Battle,  // it always scrolls in
  Book,    // of creatures: three lines to a page, and nothing scrolls
};
std::string page(std::string_view prose, PageKind kind = PageKind::Box);

Ref<Table> codes();  // constants that stand in manifests but on no cartridge; invented, and the same for all editions

}  // namespace practice
