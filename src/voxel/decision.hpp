// Whether a frame shows the diorama; and what a player hears when it cannot.
#pragma once

#include <set>
#include <string>

#include "base/rooms.hpp"

namespace gen3 {
struct FieldPass;
}

namespace voxel {

struct Bridge;

struct Health {
  std::string notice;      // shown over the finished frame …
  double noticeUntil = 0;  // … for so long
  int failures = 0;        // since the last frame that was drawn to its end
  bool stopped = false;    // after three of them, until somebody asks for the view again
  std::string why;         // the last frame that stayed flat did so
  std::string lastError;
  std::string reason;  // why nothing can be drawn on this device
  std::set<std::string> reported;
};

constexpr std::string_view OFF = "mode is OFF", SECOND_PASS = "second tilt pass";

bool active(const Bridge& b);                                            // on, or still leaning back
std::string refusal(Bridge& b, const gen3::FieldPass& pass);             // empty: this frame is drawn
std::string_view blocked(const Bridge& b, const gen3::FieldPass& pass);  // what else has the field's picture; empty: nothing
bool canHold(const Bridge& b);                                           // the last picture may stand in for one that cannot be drawn
void tell(Bridge& b, std::string text, double seconds = 4);
void failed(Bridge& b, std::string_view where, const std::string& error);

}  // namespace voxel
