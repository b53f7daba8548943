// The ride in the back of a truck with which a new game of the second family begins: it is dark, and everything shakes; then it stops.
#pragma once

namespace gen3 {

class Field;

void rideTruck(Field& field);  // holds the field, and brings the picture back

}  // namespace gen3
