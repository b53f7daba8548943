-- Wild battles by buttons alone: every row of the battle menu once, then a fight to its end, and a catch.
local play = require "gen3_lib"
local GRASS = {
  brakken = {"BK_PLAYERS_HOUSE_1F", "BK_HOME_TOWN", "BK_ROUTE_1", x = 4, y = 7, balls = 2},
  torvane = {"TN_HOME_HOUSE_1F", "TN_HOME_TOWN", "TN_MEADOW", x = 16, y = 4, balls = 1},
}

return function(game)
  play.begin(game)
  play.continue(game)
  local way = GRASS[game.session.version]
  for _, map in ipairs(way) do play.into(game, map) end
  play.at(game, way.x, way.y)

  -- Advances until the player has to choose; false: the battle is over.
  local function turn()
    play.await(game, "a turn", function() return game.ground.chooses() or play.free(game) end, "a", 2000)
    return game.ground.chooses()
  end
  local function meet()
    for _ = 1, 400 do
      if not play.free(game) and turn() then return end
      play.step(game, game.player.cellX > way.x and "left" or "right")
    end
    error("nobody lives in the grass")
  end
  local function open(buttons, id)
    for _, button in ipairs(buttons) do play.tap(game, button, 2) end
    play.await(game, id, function() return play.screen(game) == id end, nil, 100)
    play.wait(40)
    play.shot(game, id)
  end

  meet()
  play.shot(game, "menu")
  open({"down", "a"}, "party_menu")
  play.tap(game, "down", 2)
  play.tap(game, "a", 2)
  play.pick(game, "SUMMARY")
  play.await(game, "his page", function() return play.screen(game) == "summary_menu" end, nil, 100)
  play.wait(40)
  play.shot(game, "page")
  play.await(game, "the menu", game.ground.chooses, "b", 200)
  open({"up", "right", "a"}, "bag_menu")
  play.await(game, "the menu", game.ground.chooses, "b", 200)
  play.tap(game, "down", 2)
  play.tap(game, "a", 2)
  play.talk(game)

  -- Attacks up to six times; false: the wild creature still stands.
  local function beaten()
    for _ = 1, 6 do
      if not turn() then return true end
      play.tap(game, "a", 2)
      play.shot(game, "moves")
      play.corner(game)
      play.tap(game, "a", 2)
    end
    return not turn()
  end
  meet()
  while not beaten() do
    for _, button in ipairs {"right", "down", "a"} do play.tap(game, button, 2) end
    play.talk(game)
    meet()
  end
  play.talk(game)

  meet()
  local party, pocket = #game.session.party, way.balls  -- how many pockets to the right the balls are
  for _, slot in ipairs(game.session.bag.pockets.KIV_BALLS) do slot.qty = 99 end  -- one creature in ten breaks out of twenty balls
  for _ = 1, 99 do
    if not turn() then break end
    open(pocket > 0 and {"right", "a"} or {"a"}, "bag_menu")
    for _ = 1, pocket do play.tap(game, "right", 10) end
    pocket = 0
    play.tap(game, "a", 10)
    play.tap(game, "a", 2)
    play.wait(180)
    play.shot(game, "ball")
  end
  play.talk(game)
  if #game.session.party == party then error("nobody came along") end
  play.tell(game)
end
