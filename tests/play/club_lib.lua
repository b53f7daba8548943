-- Helpers for players who meet at generation 3's club desk, and in the rooms behind it.
local play = require "gen3_lib"
local DESKS = {brakken = "SECOND TOWN KIVVET CENTER 2F", torvane = "HOME TOWN MART"}
local BOLT = 85  -- a strong move, which keeps the fights short
local ROOMY, QUICK = 2, 8  -- speeds; programs that look for each other count steps while they wait, so the lobby needs the lower one
local WANDER = {"a", "a", "down", "right", "b"}
local club = {}

local function free(game) return function() return play.free(game) end end

-- Waits without a limit, because it depends on the other players.
function club.await(game, what, test, button) play.await(game, what, test, button, math.huge) end

-- Goes to the desk with two creatures. All players start from the same save, so `seat` makes the creatures' personality values differ.
function club.begin(game, name, seat)
  play.continue(game)
  local session = game.session
  session.name = name
  session.party[3] = nil
  for _, dez in ipairs(session.party) do
    dez.personality = dez.personality + 6400 * seat
    dez.moves[1], dez.pp[1] = BOLT, 10
    for slot = 2, 4 do dez.moves[slot], dez.pp[slot] = 0, 0 end
  end
  game.driverSpeed = QUICK
  play.speak(game, "timetable")
  play.pick(game, DESKS[session.version])
  play.talk(game)
end

-- Asks at the desk for `rows`, and waits in `room` until `others` players are there. Seat 0 makes the group.
function club.call(game, rows, room, seat, others)
  play.speak(game, "club")
  play.pick(game, "YES")
  for _, row in ipairs(rows) do play.pick(game, row) end
  if room ~= "UNION_ROOM" then
    play.await(game, "the lobby", function() return play.screen(game) == "cable_lobby" end, "a", 400)
    game.driverSpeed = ROOMY
    while play.screen(game) == "cable_lobby" do
      local at = game.ground.cursor()
      play.tap(game, at == "leader" and seat > 0 and "down" or at and at ~= "start" and "a" or "up", 10)
    end
  end
  club.await(game, room, function() return play.free(game) and game.session.map:find(room .. "$") end, "a")
  club.await(game, "the others", function() return #game.ground.guests() >= others end)
  game.driverSpeed = QUICK
end

-- Sits down; two players share each side of the table. The way along the wall passes no other chair.
function club.sit(game, seat)
  local left = seat % 2 == 0
  play.at(game, left and 0 or 7, 4)
  for _ = 1, seat < 2 and 2 or 1 do play.step(game, "up") end
  play.step(game, left and "right" or "left")
end

function club.leave(game, seat)
  if seat then
    for _, side in ipairs {seat % 2 == 0 and "left" or "right", "down", "down"} do play.step(game, side) end
  end
  local map = game.session.map
  play.to(game, "the door", function(x, y) return game.ground.warp(x, y) end)
  club.await(game, "the desk", function() return play.free(game) and game.session.map ~= map end, "down")
end

function club.trade(game)
  local first = game.session.party[1].personality
  club.await(game, "a trade", function() return game.session.party[1].personality ~= first end, "a")
  club.await(game, "the end of it", function() return play.screen(game) == "trade_table" end, "a")
  play.wait(200)  -- the other program may still show the trade
  club.await(game, "the room", free(game), "b")
  play.say(("traded %s for %s"):format(first, game.session.party[1].personality))
end

function club.fight(game)
  club.await(game, "a fight", function() return game.ground.fight() end)
  while not play.free(game) do play.tap(game, play.screen(game) == "party_menu" and WANDER[math.random(#WANDER)] or "a", 2) end
  play.say("fought")
end

-- In the union room seats 0 and 1 stand on the left, 2 and 3 on the right, so that they don't cross each other's way.
function club.stand(game, seat) play.at(game, ({3, 1, 8, 10})[seat + 1], 7) end

local function neighbour(game, seat)
  for _, who in ipairs(game.ground.guests()) do
    if seat < 2 and who.cellX < 4 or seat > 1 and who.cellX > 7 then return who end
  end
end

-- Even seats talk to their neighbour and pick `wish`, odd ones say yes. `begun` tells whether it has started; `first` is done before
-- `wish`.
function club.agree(game, seat, wish, begun, first)
  if seat % 2 == 1 then
    club.await(game, "a question", function() return game.ground.choice() end)
    return play.tap(game, "a")
  end
  while not begun() do
    play.wait(300)
    local who = neighbour(game, seat)
    if who and play.free(game) then play.touch(game, who.cellX, who.cellY) end
    if who and not play.free(game) and not begun() then
      if first then first() end
      play.pick(game, wish)
      club.await(game, "an answer", function() return play.free(game) or begun() end, "a")  -- the neighbour may be busy
      for _ = 1, 600 do if not begun() then play.wait(1) end end  -- it begins a moment later
    end
  end
end

return club
