// `BattleAPI`: the running battle for mods, a second screen or a reader of screens: a copy of what the player sees and may choose, and
// choices that are made without buttons. A choice names the copy it was based on, and is refused when the battle has moved on since.
#pragma once

#include <charconv>

#include "base/object.hpp"

namespace owner {

class BattleAPI {
 public:
  virtual ~BattleAPI() = default;

  Value snapshot();                         // none: there is no battle
  std::string submit(const Value& intent);  // the reason of a refusal; empty: done

  // `snapshot` and `submit` as functions for one mod. They do nothing once `game` has gone.
  static Value operations(std::shared_ptr<BattleAPI> api, Weak<Object> game);

 protected:
  class Signature {  // a digest of all that a choice may depend on
   public:
    Signature& operator<<(const void* who) { return *this << uintptr_t(who); }
    Signature& operator<<(std::string_view words) {
      text_.append(words);
      return end();
    }
    Signature& operator<<(const char* words) { return *this << std::string_view(words); }
    template <class T>
    requires std::is_integral_v<T> Signature& operator<<(T number) {
      char digits[24];
      text_.append(digits, std::to_chars(digits, digits + sizeof digits, int64_t(number)).ptr);
      return end();
    }
    template <class T>
    Signature& operator<<(const std::optional<T>& value) {
      if (value) return *this << *value;
      text_ += '-';
      return end();
    }
    template <class T>
    Signature& operator<<(const Ref<T>& who) {
      return *this << static_cast<const void*>(who.get());
    }

   private:
    friend class BattleAPI;
    Signature& end() {
      text_ += '\x1f';
      return *this;
    }
    std::string text_;
  };

  virtual bool running() = 0;
  virtual void sign(Signature& signature) = 0;
  virtual void describe(Table& snapshot) = 0;
  virtual std::string play(std::string_view kind, const Value& intent) = 0;  // a refusal, or empty

  static constexpr const char* UNKNOWN = "unknown battle intent";
  static std::optional<int> wholeFrom1(const Value& number);                        // an index from 1; none: the number is not one
  static Value lines(const std::vector<std::string>& shown);                        // none: nothing is said
  static Value lines(std::string_view text);                                        // without its empty ones
  static bool isMenuChoice(const Value& choice);                                    // "fight" "party" "item" "run"
  static Value byName(std::vector<Ref<Table>> items);                               // sorted by name, as a list
  static constexpr const char* MENU_CHOICES[] = {"fight", "item", "party", "run"};  // in the order of the menu

 private:
  int revise();

  int revision_ = 0;
  std::string signature_;  // of the last snapshot; empty: there was none yet, or something was chosen since
  double lastIntent_ = 0;
};

}  // namespace owner
