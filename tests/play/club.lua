-- Two at the club's desk: one makes a group and the other one joins it. They trade at one table, fight at the other one, and do both once more
-- in the room where everybody walks about; there they write to each other, too.
local play = require "gen3_lib"
local DESKS = {brakken = "SECOND TOWN KIVVET CENTER 2F", torvane = "HOME TOWN MART"}
local BOLT = 85  -- nobody stands many of them
local ROOMY, QUICK = 2, 8  -- machines that meet for the first time count steps while they wait

return function(game)
  play.begin(game)
  local settings = play.settings()
  play.continue(game)
  local session, leads = game.session, settings.leads
  session.name = settings.name
  session.party[3] = nil
  for _, dez in ipairs(session.party) do
    if not leads then dez.personality = dez.personality + 6400 end  -- both come from the same save: nobody is his own twin
    dez.moves[1], dez.pp[1] = BOLT, 10
    for slot = 2, 4 do dez.moves[slot], dez.pp[slot] = 0, 0 end
  end
  game.driverSpeed = QUICK
  play.speak(game, "timetable")
  play.pick(game, DESKS[session.version])
  play.talk(game)

  local function await(what, test, button) play.await(game, what, test, button, math.huge) end
  local function free() return play.free(game) end
  local function other() return game.ground.guests()[1] end

  -- Asks at the desk, and stands in that room.
  local function call(rows, room)
    play.speak(game, "club")
    play.pick(game, "YES")
    for _, row in ipairs(rows) do play.pick(game, row) end
    if room ~= "UNION_ROOM" then
      play.await(game, "the lobby", function() return play.screen(game) == "cable_lobby" end, "a", 400)
      game.driverSpeed = ROOMY
      while play.screen(game) == "cable_lobby" do
        local at = game.ground.cursor()
        play.tap(game, at == "leader" and not leads and "down" or at and at ~= "start" and "a" or "up", 10)
      end
    end
    await(room, function() return free() and session.map:find(room .. "$") end, "a")
    await("the other one", other)
    game.driverSpeed = QUICK
  end
  local function sit()  -- from the wall, where no other chair stands in the way
    play.at(game, leads and 0 or 7, 4)
    for _, side in ipairs {"up", "up", leads and "right" or "left"} do play.step(game, side) end
  end
  local function leave()
    for _, side in ipairs {leads and "left" or "right", "down", "down"} do play.step(game, side) end
    local map = session.map
    play.to(game, "the door", function(x, y) return game.ground.warp(x, y) end)
    await("the desk", function() return free() and session.map ~= map end, "down")
  end

  local function trade()
    local mine = session.party[1].personality
    await("a trade", function() return session.party[1].personality ~= mine or settings.dies and play.screen(game) == "trade_scene" end, "a")
    if settings.dies then return end  -- and nothing is saved
    await("the end of it", function() return play.screen(game) == "trade_table" end, "a")
    play.wait(200)  -- the other one watches longer, perhaps
    await("the room", free, "b")
    play.say(("traded %s for %s"):format(mine, session.party[1].personality))
  end
  local WANDER = {"a", "a", "down", "right", "b"}
  local function fight()
    await("a fight", function() return game.ground.fight() end)
    while not free() do play.tap(game, play.screen(game) == "party_menu" and WANDER[math.random(#WANDER)] or "a", 2) end
    play.say("fought")
  end
  local function write()
    await("a page", function() return play.screen(game) == "union_chat" end)
    local left, heard = 4, false  -- he says it until the other one has answered, and a few times more
    while left > 0 and play.screen(game) == "union_chat" do
      play.tap(game, "a", 4)
      play.tap(game, "start", 4)
      for _ = 1, leads and 100 or 70 do  -- or they would always speak at once
        heard = heard or (game.ground.cursor() or ""):find(leads and "^BEN: " or "^ANA: ") ~= nil
        play.wait(1)
      end
      if heard then left = left - 1 end
    end
    if not heard then error("nobody answered") end
    play.say("wrote")
    while not free() do  -- B asks, and YES is above; whoever leads is asked twice
      for _, button in ipairs {"b", "up", "a", "up", "a"} do play.tap(game, button, 8) end
    end
  end

  call({"TRADE"}, "TRADE_CENTER")
  sit()
  trade()
  if settings.dies or settings.short then return end
  leave()
  call({"FIGHT", "ONE EACH"}, "COLOSSEUM")
  sit()
  fight()
  leave()

  call({"WALK ABOUT"}, "UNION_ROOM")
  if not leads then play.at(game, 5, 4) end
  for _, wish in ipairs {{"TRADE", trade, "trade_table"}, {"BATTLE", fight, "a fight"}, {"CHAT", write, "union_chat"}} do
    await("the other one", other)
    if leads then  -- he talks, and the other one says yes
      local function begun() return play.screen(game) == wish[3] or wish[3] == "a fight" and game.ground.fight() end
      while not begun() do
        play.wait(300)
        local who = other()
        if who and free() then play.touch(game, who.cellX, who.cellY) end
        if who and not free() and not begun() then
          if wish[1] == "CHAT" then
            play.pick(game, "TRAINER CARD")
            await("the card", function() return play.screen(game) == "trainer_card" end)
            await("the end of it", function() return play.screen(game) ~= "trainer_card" end, "b")
          end
          play.pick(game, wish[1])
          await("an answer", function() return free() or begun() end, "a")  -- he may have no time
          for _ = 1, 600 do if not begun() then play.wait(1) end end  -- it begins a moment later
        end
      end
    else
      await("a question", function() return game.ground.choice() end)
      play.tap(game, "a")
    end
    wish[2]()
  end
end
