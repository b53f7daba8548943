-- Moves a creature from a save into one of another generation and back, by buttons and once by dragging.
local play = require "lib"

return function(game, host)
  local function control(id)
    for _, c in ipairs(game.controls) do
      if c.id == id then return c end
    end
  end
  local function press(id)
    assert(game:press(id), "there is no " .. id)
    play.wait(10)
    assert(game.notice == "", game.notice)
  end
  local function who(id, name)
    local there = control(id)
    assert(there and there.text == name, id .. ": " .. (there and there.text or "nothing"))
  end
  -- Pages to the save of this edition.
  local function open(edition)
    for _ = 1, 4 do
      if control("save").text:find(edition) then return end
      press("save:next")
    end
    error("no save of " .. edition)
  end

  play.wait(5)
  press("page:box")
  open("Tobrin")
  who("pc:1", "MAX")
  press("pc:1")
  press("place:8")
  who("place:8", "MAX")

  open("Torvane")
  press("place:8")
  press("party:2")
  press("sheet:yes")
  who("party:2", "MAX")

  -- A finger drags the creature back into the storage box.
  local from, to = control("party:2"), control("place:3")
  local x, y, toX, toY = from.x + from.w / 2, from.y + from.h / 2, to.x + to.w / 2, to.y + to.h / 2
  host.touch("pressed", 1, x, y)
  play.wait(2)
  for i = 1, 5 do
    host.touch("moved", 1, x + (toX - x) * i / 5, y + (toY - y) * i / 5)
    play.wait(1)
  end
  host.touch("released", 1, toX, toY)
  play.wait(10)
  who("place:3", "MAX")

  open("Tobrin")
  press("place:3")
  press("pc:1")
  press("sheet:yes")
  who("pc:1", "MAX")
  play.say("home again")
end
