-- One of four friends: all fight at one table, save, and meet in the union room, where they trade and fight in pairs. With `again` it
-- continues the save and tells which creature leads the party.
local play, club = require "gen3_lib", require "club_lib"

return function(game)
  play.begin(game)
  local settings = play.settings()
  local seat = settings.seat
  if settings.again then
    play.continue(game)
    play.say(("has %s"):format(game.session.party[1].personality))
    play.speak(game, "club")
    play.pick(game, "NO")
    return play.talk(game)
  end
  club.begin(game, settings.name, seat)
  club.call(game, {"FIGHT", "FOUR FRIENDS"}, "COLOSSEUM", seat, 3)
  club.sit(game, seat)
  club.fight(game)
  club.leave(game, seat)
  play.keep(game)

  club.call(game, {"WALK ABOUT"}, "UNION_ROOM", seat, 3)
  club.stand(game, seat)
  local function trade()
    club.agree(game, seat, "TRADE", function() return play.screen(game) == "trade_table" end)
    club.trade(game)
  end
  local function fight()
    club.agree(game, seat, "BATTLE", game.ground.fight)
    club.fight(game)
  end
  for _, what in ipairs(seat < 2 and {trade, fight} or {fight, trade}) do what() end
  club.leave(game)
  play.keep(game)
end
