#pragma once

#include <string_view>

namespace practice {

// A doll sewn from scraps stands in for a creature: from the front, from behind.
inline constexpr std::string_view DOLL = R"(
   ##      ##
  #--#    #--#
  #--######--#
   #--------#
  #-#.----#.-#
  #-.#----.#-#
  #----##----#
   #-+-++-+-#
    ########
   #..++-..+#
  #-#.++-..#-#
  #-#+-..++#-#
   ##+-..++##
   #--#--#--#
   #--####--#
    ##    ##
   ##      ##
  #--#    #--#
  #--######--#
   #--------#
  #----+-----#
  #---+-+----#
  #----+-----#
   #--------#
    ########
   #++..+-..#
  #-#+..+-.#-#
  #-#..++-+#-#
   ##..++-+##
   #--#--#--#
   #--####--#
    ##    ##)";

}  // namespace practice
