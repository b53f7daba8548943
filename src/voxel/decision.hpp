// Decides whether a frame shows the diorama, and tells the player why it cannot.
#pragma once

#include <set>
#include <string>

#include "base/rooms.hpp"

namespace gen3 {
struct FieldPass;
}

namespace voxel {

struct Diorama;

struct Health {
  std::string notice;      // shown over the finished frame …
  double noticeUntil = 0;  // … until then
  int failures = 0;        // since the last frame that was drawn completely
  bool stopped = false;    // after three failures, until the player switches the view on again
  std::string why;         // why the last flat frame was flat
  std::string lastError;
  std::string reason;  // why this device cannot draw the diorama
  std::set<std::string> reported;
};

constexpr std::string_view OFF = "mode is OFF", SECOND_PASS = "second tilt pass";

bool isActive(const Diorama& b);                                          // on, or the camera is still tilting back
std::string refusal(Diorama& b, const gen3::FieldPass& pass);             // why the frame stays flat; empty: the diorama is drawn
std::string_view blocked(const Diorama& b, const gen3::FieldPass& pass);  // what else uses the field's picture; empty: nothing
bool canHold(const Diorama& b);                                           // the last picture is recent enough to be shown again
void showNotice(Diorama& b, std::string text, double seconds = 4);
void reportFailure(Diorama& b, std::string_view where, const std::string& error);

}  // namespace voxel
