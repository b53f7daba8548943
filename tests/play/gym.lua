-- The last gym, on a save that is given seven badges and a strong starter.
local play = require "lib"

return function(game)
  local told = play.settings()
  game.driverSpeed = told.speed
  play.await(game, "the title", function() return play.screen(game) == "TitleState" end, "start")
  play.tap(game, "start", 30)
  play.tap(game, "a", 30)  -- CONTINUE
  play.talk(game)

  for badge = 1, 7 do game.save.inventory["R1_BADGE_" .. badge] = 1 end
  local starter = game.save.party[1]
  starter.level, starter.exp, starter.hp = 80, 80 ^ 3, 240
  for stat, value in pairs({hp = 240, attack = 180, defense = 180, speed = 180, special = 180}) do starter.stats[stat] = value end

  play.into(game, "ROUTE_1")
  play.into(game, "TOWN2_CITY")
  play.into(game, "TOWN2_GYM")
  play.talkTo(game, "TOWN2GYM_BOSS")
  if not game.save.flags.EVENT_BEAT_BOSS then error("the leader stands") end
  if not game.save.inventory.R1_BADGE_8 then error("no badge") end
  if told.pictures then play.shot(game, "gym.png") end
  play.tell(game)
end
