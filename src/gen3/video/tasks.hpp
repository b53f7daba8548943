// `Tasks`: the handheld's task list: up to 16 functions that are called once a frame, each with data words of its own; a lower priority
// runs earlier. They may create and destroy tasks, themselves too, while they run.
#pragma once

#include <array>
#include <cstdint>

#include "base/rooms.hpp"

namespace gen3 {

class Tasks {
 public:
  static constexpr int COUNT = 16;
  static constexpr uint8_t HEAD = 0xFE, TAIL = 0xFF;  // no task before it, no task after it

  using Data = std::array<int, 16>;
  using Func = void (*)(int id, Data& data, void* context);

  struct TaskSlot {
    int id = 0;
    bool isActive = false;
    Func func = nullptr;
    uint8_t prev = HEAD, next = TAIL;  // meaningful while active
    int priority = -1;
    Data data{};
  };

  Tasks() { reset(); }
  void reset();
  int create(Func func, int priority = 0);  // its slot; 0 when there is no room, as on the handheld
  void destroy(int id);
  void run(void* context = nullptr);
  TaskSlot& get(int id) { return t[size_t(id)]; }
  void setFunc(int id, Func func) { get(id).func = func; }
  bool isActive(Func func) const;

  std::array<TaskSlot, COUNT> t;

 private:
  TaskSlot* head();
  void link(TaskSlot& task);
};

}  // namespace gen3
