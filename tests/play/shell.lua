-- From the launcher's shelf into a game, and back to another page. The script starts anew whenever the window passes between the launcher
-- and a game.
local play = require "lib"

return function(game, host)
  if not game.isLauncher then
    play.say("in the game")
    game.driverSpeed = 20
    play.wait(1)
    game.driverSpeed, game.capturePath = 1, "game.png"
    play.wait(1)
    assert((game.capturePath or "") == "", "the picture shows a later step")
    host.returnToLauncher({tab = "about"})
    play.wait(10)
    error("nobody left the game")
  end
  play.wait(2)
  play.say("launcher, page " .. game.screen)
  if game.screen == "about" then return end
  play.shot(game, "shelf.png")
  assert(game:press("card:tobrin"))
  play.wait(2)
  assert(game:press("play"))
  play.wait(10)
end
