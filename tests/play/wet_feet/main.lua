return function(mod)
  -- A move without power does something else from now on.
  mod.registries.moves.patch("GROWL", {effect = "drench"})
  mod.registries.move_effects.register("drench", {
    kind = "primary", accuracyChecked = true, missText = "evadedAttack",
    run = function(context) return context:inflict(context.target, "wet") end,
  })

  -- One with power does more.
  mod.registries.moves.patch("TACKLE", {effect = "trample"})
  mod.registries.move_effects.register("trample", {
    run = function(context)
      if context.rng(4) > 0 then return {} end  -- 0 to 3
      context:changeStage(context.target, "speed", -1)
      return {context:displayName(context.target) .. " stumbles."}
    end,
  })

  -- What it leaves behind.
  mod.registries.statuses.register("wet", {
    label = "wet feet", hudLabel = "WET",
    statPenalty = {stat = "speed", div = 2},
    catchBonus = 5,
    beforeMove = function(battler, rng, battle)
      if rng(8) == 0 then return false, {battler.dez.name .. " sneezes!"} end
    end,
    residual = function(battler, rng, battle)
      battler.modStatusState.turns = (battler.modStatusState.turns or 0) + 1
      battler.dez.hp = math.max(0, battler.dez.hp - 2 * battler.modStatusState.turns)
      return {battler.dez.name .. " is cold."}
    end,
  })

  -- An AI for trainers: it uses the strongest move that it can.
  mod.registries.ai_classes.register("bully", {
    kind = "brain",
    brain = function(view)
      local best
      for _, entry in ipairs(view.moves) do
        if entry.usable and (not best or entry.move.power > best.move.power) then best = entry end
      end
      return best
    end,
  })

  -- A held item: a creature that holds a POTION sips from it.
  local potion = mod.registries.items.get("POTION")
  mod.hooks.wrap("held_item.trigger", function(next, context)
    if context.def and context.def.name == potion.name then return "HELD_LEFTOVERS", 0 end
    return next(context)
  end)
end
