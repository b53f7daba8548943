/*
 * Keeps a fixed array of slots as a linked list ordered by priority and calls the active ones in
 * that order. Creating a task takes the first free slot and links it in, destroying one unlinks
 * it, and a run walks the links. The links of an inactive slot are leftovers, so a search looks at
 * isActive first.
 */
#include "gen3/video/tasks.hpp"

#include <algorithm>

namespace gen3 {

void Tasks::reset() {
  t = {};
  for (int i = 0; i < COUNT; ++i) {
    TaskSlot& slot = get(i);
    slot.id = i;
    slot.func = [](int, Data&, void*) {};
    slot.prev = i == 0 ? HEAD : uint8_t(i);
    slot.next = i == COUNT - 1 ? TAIL : uint8_t(i + 1);
  }
}

Tasks::TaskSlot* Tasks::head() {
  auto first = std::ranges::find_if(t, [](const TaskSlot& task) { return task.isActive && task.prev == HEAD; });
  return first == t.end() ? nullptr : &*first;
}

int Tasks::create(Func func, int priority) {
  auto free = std::ranges::find(t, false, &TaskSlot::isActive);
  if (free == t.end()) return 0;
  free->func = func;
  free->priority = priority;
  // Linked while still inactive: a reused slot may hold HEAD from its last use, and head() would
  // take it for the start of the list.
  link(*free);
  free->data = {};
  free->isActive = true;
  return free->id;
}

void Tasks::link(TaskSlot& task) {
  TaskSlot *before = nullptr, *after = head();
  // Equal priorities keep the order of creation: a new 5 in 0, 5, 9 goes between 5 and 9.
  while (after && after->priority <= task.priority) {
    before = after;
    after = after->next == TAIL ? nullptr : &get(after->next);
  }
  task.prev = before ? uint8_t(before->id) : HEAD;
  task.next = after ? uint8_t(after->id) : TAIL;
  if (before) before->next = uint8_t(task.id);
  if (after) after->prev = uint8_t(task.id);
}

// The task keeps its own links: a run that it is in goes on from there.
void Tasks::destroy(int id) {
  TaskSlot& task = get(id);
  if (!task.isActive) return;
  task.isActive = false;
  if (task.prev != HEAD) get(task.prev).next = task.next;
  if (task.next != TAIL) get(task.next).prev = task.prev;
}

void Tasks::run(void* context) {
  const TaskSlot* first = head();
  // The next link is read after the call: while the running task stays active, one created behind
  // it is still called in this run, one created before it is not.
  for (int id = first ? first->id : TAIL; id != TAIL; id = get(id).next)
    if (get(id).isActive) get(id).func(id, get(id).data, context);  // else one that destroyed itself destroyed this one too
}

bool Tasks::isActive(Func func) const {
  return std::ranges::any_of(t, [&](const TaskSlot& task) { return task.isActive && task.func == func; });
}

}  // namespace gen3
