#pragma once

#include "gen2/creatures/dez.hpp"

namespace gen2 {

struct Mail {
  static bool isMail(std::string_view item) { return item.ends_with("_MAIL"); }
  static bool dezHoldsMail(const Dez& dez) { return dez.item && isMail(*dez.item); }
};

}  // namespace gen2
