// The ride in a moving truck with which a new game of the second family begins: darkness and a shaking picture until it stops.
#pragma once

namespace gen3 {

class Field;

void rideTruck(Field& field);  // locks the field, and ends with a fade-in

}  // namespace gen3
