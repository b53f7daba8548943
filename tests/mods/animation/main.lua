-- Replaces a move's animation: a list of commands, which the game runs one after the other.
return function(mod)
  -- A star thrown from the attacker to the target. `x`, `y`: where it lands, from the target's middle; `height`: of its arc.
  local function star(x, y, height)
    return {
      op = "createsprite", callback = "ThrowProjectile", tag = "GOLD_STARS", w = 16, h = 16,
      animBattler = "attacker", subpriority = 2, args = { 16, -8, x, y, 24, height },
    }
  end

  mod.registries.battle_anims.register("TACKLE", {
    seq = {
      { op = "loadspritegfx", tag = "GOLD_STARS" },
      { op = "createvisualtask", task = "HorizontalLunge", args = { 4, 5 } },
      { op = "playsewithpan", se = "SE_SHINY", pan = -64 },
      star(0, 0, -40), { op = "delay", frames = 4 },
      star(-12, 8, -30), { op = "delay", frames = 4 },
      star(12, 8, -50),
      { op = "waitforvisualfinish" },
      { op = "createvisualtask", task = "ShakeDez", args = { 1, 3, 0, 8, 1 } },
      { op = "createvisualtask", task = "BlendDezInAndOut", args = { 1, 1023, 12, 0, 1 } },
      { op = "waitforvisualfinish" },
      { op = "end" },
    },
  })
end
