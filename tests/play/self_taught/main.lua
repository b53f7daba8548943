-- Fights by itself, with the strongest move that is left.
local THUMB = {"a", "a", "a", "b", "up", "down", "left", "right"}  -- random buttons in the party menu, until one that can fight is sent

return function(mod)
  local last, steps, looks = 0, 0, 0

  local function strongest(moves)
    local best = {slot = 1, power = -1}
    for _, move in ipairs(moves) do
      local power = (move.power or 0) * (move.effectiveness or 10)
      if move.pp > 0 and not move.disabled and power > best.power then best = {slot = move.slot, power = power} end
    end
    return best.slot
  end

  local function choose(battle)
    if battle.prompt == "menu" then return {kind = "menu", choice = "fight"} end
    if battle.prompt == "moves" then return {kind = "move", slot = strongest(battle.moves)} end
    if battle.prompt == "target" then return {kind = "target", target = battle.target} end
  end

  local function play(battle)
    local choice, page = choose(battle), mod.game.stack:top()
    if choice then
      choice.id, choice.revision = last + 1, battle.revision
      local done, why = mod.battle.submit(choice)
      if done then last = choice.id else mod.log.warn("%s", why) end
    elseif battle.prompt == "advance" then
      mod.input.tap("a")
    elseif battle.prompt == "party" or page and page.screenId == "party_menu" then  -- a creature must be sent
      mod.input.tap(THUMB[math.random(#THUMB)])
    elseif looks % 20 == 0 then  -- a question outside of the fight
      mod.input.tap("b")
    end
  end

  mod.hooks.wrap("input.step", function(next, ...)
    steps = steps + 1
    if steps % 12 == 0 then  -- no faster than a player
      looks = looks + 1
      local battle = mod.battle.snapshot()
      if battle then play(battle) end
    end
    return next(...)
  end)
end
