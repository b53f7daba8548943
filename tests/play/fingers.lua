-- The first errand by touch alone, on the on-screen pad or a skin. Two fingers press each button one after the other, and it is held until
-- both are lifted; a third one rests elsewhere on the screen.
local play = require "lib"
local opening = require "opening"

return function(game, host)
  local FIRST, SECOND, RESTING = 1, 2, 3

  local function both(phase, button)
    local x, y = host.placeOf(button)
    if not x then error("no " .. button .. " on the screen") end
    host.touch(phase, FIRST, x, y)
    host.touch(phase, SECOND, x + 3, y)
  end

  function play.press(_, button) both("pressed", button) end
  function play.release(_, button) both("released", button) end

  play.wait(2)
  host.touch("pressed", RESTING, 1, 1)
  opening(game, host)
  play.wait(2)
  for _, button in ipairs({"up", "down", "left", "right", "a", "b", "start", "select"}) do
    if game.input:isDown(button) then error(button .. " is still held") end
  end
  if not game.save.flags.EVENT_GOT_KIVDEX then error("the errand was not run") end
end
