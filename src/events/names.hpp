// Every event and hook there is. An unknown name does not compile.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "base/rooms.hpp"

namespace events {

// One list feeds both the enumerators and the table of texts: whoever uses it passes a macro as X,
// which receives the identifier and the text of each entry in turn. Order gives the values, so
// GameReady is 0 and SaveCreated is 1, and a line put in between moves all later ones up by one.
// Both texts and identifiers must stay unique, since a lookup by text stops at the first match.
// Every line but the last ends in a backslash.
#define EVENTS(X)                                     \
  X(GameReady, "game.ready")                          \
  X(SaveCreated, "save.created")                      \
  X(SaveLoading, "save.loading")                      \
  X(SaveLoaded, "save.loaded")                        \
  X(SaveWriting, "save.writing")                      \
  X(CheckpointRestored, "checkpoint.restored")        \
  X(ScreenPushed, "screen.pushed")                    \
  X(ScreenPopped, "screen.popped")                    \
  X(MapEntered, "map.entered")                        \
  X(LinkEnded, "link.ended")                          \
  X(LinkDesync, "link.desync")                        \
  X(LinkBattleEnded, "link.battle_ended")             \
  X(DiscordJoinRequested, "discord.join_requested")   \
  X(MusicStarted, "music.started")                    \
  X(MusicStopped, "music.stopped")                    \
  X(SoundPlayed, "sound.played")                      \
  X(BattleStarted, "battle.started")                  \
  X(BattleEnded, "battle.ended")                      \
  X(BattleTurnStarted, "battle.turn_started")         \
  X(BattleTurnEnded, "battle.turn_ended")             \
  X(BattleBattlerSwitched, "battle.battler_switched") \
  X(BattleMoveUsed, "battle.move_used")               \
  X(BattleDamageDealt, "battle.damage_dealt")         \
  X(BattleStatusInflicted, "battle.status_inflicted") \
  X(BattleFainted, "battle.fainted")                  \
  X(BattleExpGained, "battle.exp_gained")             \
  X(BattleBallThrown, "battle.ball_thrown")           \
  X(KivvetCaught, "kivvet.caught")                    \
  X(KivvetLevelUp, "kivvet.level_up")                 \
  X(KivvetMoveLearned, "kivvet.move_learned")         \
  X(KivvetEvolved, "kivvet.evolved")                  \
  X(BreedingEggCreated, "breeding.egg_created")       \
  X(EggHatched, "egg.hatched")                        \
  X(WorldInteracted, "world.interacted")              \
  X(WorldBlockReplaced, "world.block_replaced")       \
  X(WorldBlackedOut, "world.blacked_out")

// Works like EVENTS but is numbered by itself: CoreUpdate is 0 here, just as GameReady is there. A
// hook whose wrappers may draw must also be entered in draws() in runtime.cpp; otherwise they run
// without the saved drawing state, and inDrawing() does not become true on their account.
#define HOOKS(X)                                               \
  X(CoreUpdate, "core.update")                                 \
  X(CoreQuitToLauncher, "core.quit_to_launcher")               \
  X(CoreLogicSpeed, "core.logic_speed")                        \
  X(InputStep, "input.step")                                   \
  X(InputKey, "input.key")                                     \
  X(InputGamepad, "input.gamepad")                             \
  X(InputWheel, "input.wheel")                                 \
  X(InputPointer, "input.pointer")                             \
  X(ScreenRenderVisible, "screen.render_visible")              \
  X(SaveNewGame, "save.new_game")                              \
  X(SaveWrite, "save.write")                                   \
  X(RenderViewport, "render.viewport")                         \
  X(RenderZones, "render.zones")                               \
  X(RenderOutputEnabled, "render.output_enabled")              \
  X(RenderLetterbox, "render.letterbox")                       \
  X(RenderCompose, "render.compose")                           \
  X(RenderOutput, "render.output")                             \
  X(RenderHud, "render.hud")                                   \
  X(RenderWindow, "render.window")                             \
  X(MusicSelect, "music.select")                               \
  X(MusicVolume, "music.volume")                               \
  X(TrainerBeforeBattle, "trainer.before_battle")              \
  X(TrainerParty, "trainer.party")                             \
  X(BattleMenuAuxiliary, "battle.menu_auxiliary")              \
  X(BattleEnemyAction, "battle.enemy_action")                  \
  X(BattleEnemySwitchOrItem, "battle.enemy_switch_or_item")    \
  X(BattleTurnOrder, "battle.turn_order")                      \
  X(BattleAccuracy, "battle.accuracy")                         \
  X(BattleCrit, "battle.crit")                                 \
  X(BattleDamage, "battle.damage")                             \
  X(BattleChargeRequired, "battle.charge_required")            \
  X(HeldItemTrigger, "held_item.trigger")                      \
  X(BattleFieldResidual, "battle.field_residual")              \
  X(BattleRun, "battle.run")                                   \
  X(BattleStyle, "battle.style")                               \
  X(ExpGain, "exp.gain")                                       \
  X(BattleExpAward, "battle.exp_award")                        \
  X(BattleCatchExp, "battle.catch_exp")                        \
  X(CatchRate, "catch.rate")                                   \
  X(CatchPartyFull, "catch.party_full")                        \
  X(CatchNickname, "catch.nickname")                           \
  X(BattleStatusHudVisible, "battle.status_hud_visible")       \
  X(BattleBottomUiVisible, "battle.bottom_ui_visible")         \
  X(BattleCaughtMarkerVisible, "battle.caught_marker_visible") \
  X(BattleMoveGridNavigation, "battle.move_grid_navigation")   \
  X(BattleLowHealthAlarm, "battle.low_health_alarm")           \
  X(BattleOverlay, "battle.overlay")                           \
  X(KivvetLevelVisible, "kivvet.level_visible")                \
  X(ShinyRoll, "shiny.roll")                                   \
  X(GenderRoll, "gender.roll")                                 \
  X(MapOccupancyAllowed, "map.occupancy_allowed")              \
  X(WorldInteract, "world.interact")                           \
  X(WorldTalkTo, "world.talk_to")                              \
  X(WorldTalk, "world.talk")                                   \
  X(EncounterRoll, "encounter.roll")                           \
  X(EncounterSpecies, "encounter.species")                     \
  X(EncounterFishing, "encounter.fishing")                     \
  X(FieldmoveEligibility, "fieldmove.eligibility")             \
  X(ItemUse, "item.use")                                       \
  X(EvolutionCheck, "evolution.check")                         \
  X(BreedingCompatibility, "breeding.compatibility")

// Takes the identifier and a comma and drops the text. The comma after the last entry is what
// separates it from Count. The macro is undefined again below, so it does not reach the files that
// include this one.
#define EVENTS_NAME(id, name) id,
// Count comes after the last entry and so equals their number; Runtime sizes its chains and its
// bits with it. It is no event and must not be passed to nameOf, whose table ends before it. One
// byte holds 0 to 255, and Count has to fit as well, which leaves room for 255 entries.
enum class Event : uint8_t { EVENTS(EVENTS_NAME) Count };
// The scope of the enum class matters: identifiers such as BattleDamage and ExpGain are also names
// of records in this namespace, and would clash with them in a plain enum.
enum class Hook : uint8_t { HOOKS(EVENTS_NAME) Count };
#undef EVENTS_NAME

// The view points to a string literal, so it stays valid for the whole run and needs no copy.
std::string_view nameOf(Event event);
// Runtime puts this text before the message of a failed wrapper, as in "battle.damage: ...".
std::string_view nameOf(Hook hook);
// Empty for an unknown text. Case counts: "save.loaded" is found, "Save.Loaded" is not.
std::optional<Event> eventNamed(std::string_view name);
// Searches the hooks alone, so the text of an event such as "game.ready" gives nothing here.
std::optional<Hook> hookNamed(std::string_view name);

}  // namespace events
