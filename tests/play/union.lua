-- One of two players in the union room: the one who `talks` asks, the other agrees. They trade, fight, and stand there again.
return function(real)
  local second = real.world ~= nil or real.data.gen2Scripts ~= nil
  local play = require(second and "gen2_lib" or "lib")
  local game = second and play.open(real) or real
  local settings = play.settings()
  game.driverSpeed = 10
  play.await(game, "the bedroom", function() return play.free(game) end, "a", math.huge)
  local function run(rows)
    if second then
      game.data.gen2Scripts.test = rows
      game.world.vm:start("test")
    else
      game.overworld.runner:run(rows)
    end
    play.wait(10)
    play.talk(game)
  end
  for _, species in ipairs(settings.party) do run({{"give_kivvet", species, settings.level}}) end
  for i = 1, #game.save.party do  -- the fight is played with A alone
    local moves = game.save.party[i].moves
    moves[1].id, moves[1].pp = "TACKLE", 30
    for j = #moves, 2, -1 do moves[j] = nil end  -- the other generation may not have them
  end
  game.save.player.name = settings.name
  if second then run({{"special", "union_desk"}}) else game.overworld:startWarpTo("UNION_ROOM", 9, 13, "up") end
  play.await(game, "the room", function() return play.free(game) and game.overworld.map.id == "UNION_ROOM" end, nil, math.huge)
  game.driverSpeed = 2

  local function other()
    for _, somebody in ipairs(game.overworld.npcs) do
      if somebody.def.thin then return somebody.def.name end
    end
  end
  play.await(game, "somebody else", other, nil, math.huge)
  if settings.talks then play.at(game, 5, 8) end

  local function ask(row)  -- the player who does not talk says yes
    if not settings.talks then return play.await(game, "a question", function() return not play.free(game) end, nil, math.huge) end
    play.wait(60)
    play.await(game, "the other one", other, nil, math.huge)
    local who = game.overworld:npcByName(other())
    local x, y = who.cellX, who.cellY
    play.to(game, "him", function(cx, cy) return math.abs(cx - x) + math.abs(cy - y) == 1 end)
    local at = game.overworld.player
    play.step(game, at.cellX < x and "right" or at.cellX > x and "left" or at.cellY < y and "down" or "up")  -- players don't block here
    play.tap(game, "a", 4)
    play.await(game, "a choice", function() return play.screen(game) == "Menu" end, nil, math.huge)
    for _ = 2, row do play.tap(game, "down", 4) end
    play.tap(game, "a", 4)
  end
  local mine = game.save.party[1].species
  ask(1)
  play.await(game, "the trade", function() return game.save.party[1].species ~= mine end, "a", math.huge)
  play.await(game, "the room", function() return play.free(game) end, "b", math.huge)
  play.say("traded " .. mine .. " for " .. game.save.party[1].species)
  play.await(game, "the other one back", other, nil, math.huge)
  repeat  -- the other player may not be back from the trade yet
    ask(2)
    play.await(game, "an answer", function()  -- the party menu may be over before it is seen
      return play.free(game) or play.screen(game) == "BattleState" or #game.stack.states > (second and 2 or 3)
    end, "a", math.huge)
    play.wait(3000)  -- it begins a moment later
  until not play.free(game)
  while not play.free(game) do  -- random presses in the party menu, until a creature is chosen
    play.tap(game, play.screen(game):find("PartyMenu") and math.random(3) == 1 and "down" or "a", 2)
  end
  play.say(("party %d %d"):format(#game.save.party, game.save.party[1].hp))
end
