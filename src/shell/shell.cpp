// The shell's work in every frame.
#include "shell/shell.hpp"

#include <cmath>

#include "base/guard.hpp"
#include "shell/tickets.hpp"
#include "shell/updater.hpp"

namespace shell {

using Kind = host::Event::Kind;

// Only queues the request. RunLoop::events() picks it up, and quit() can still hold it back there.
void Shell::post(Value exitValue) { m_.host.events().post(host::Event::quit(std::move(exitValue))); }

// Shared services run first, then just one screen. Each way out must pop "update" from the
// profiler, as it was pushed here.
void Shell::update(double dt) {
  core::FrameProfiler& profiler = m_.pacing.profiler;
  profiler.beginFrame(gameHasWindow());
  profiler.push("update");
  m_.display.host.update(dt);
  m_.display.nx.sync();
  m_.pacing.writes.tick();
  m_.online.update(m_.clock.now(), islands_.active());
  m_.tickets->update();
  // The time before a launcher, editor or game exists does not count as shown, so the prelaunch
  // screen alone adds nothing.
  if (m_.updater && (launcher_ || editor_ || game_)) m_.updater->countShownTime(dt);
  if (m_.host.audio()) m_.host.audio()->update();
  m_.chip.pumpEffects();

  if (Ref<launcher::Editor> editor = editor_) {  // keeps it alive during its update, in which it may close
    // With a driver attached, the screen moves on only when resumeDriver() returns true.
    if (!driver_ || resumeDriver()) editor->update(dt);
    // While the editor is open, launch links, deferred launches and returns to the launcher stay
    // where they are until it closes.
    return profiler.pop("update");
  }
  if (std::string uri = m_.launch.pollURI(); !uri.empty()) launchUri(uri);
  // A deferred launch waits until neither the launcher nor a job is busy. It is taken out of the
  // member before it starts, so a start that defers another request does not lose it.
  if (deferred_ && !(launcher_ && launcher_->busy()) && !(job_ && job_->busy)) {
    core::LaunchRequest request = *std::exchange(deferred_, {});
    if (importing_)
      bootGame(request.game, "", arena_);
    else
      startLaunchRequest(std::move(request));
  }
  // This chain comes after the launch above, so it already sees the screen which that launch has
  // opened. The order is the precedence: the prelaunch screen holds back a return to the launcher,
  // and a return comes before any other update.
  if (prelaunch_) {
    updatePrelaunch(dt);
  } else if (returnAsked_) {
    // Both members are emptied before the call, so that the return is carried out once. The local
    // copy has to outlive the call, which receives a pointer to it.
    auto request = std::exchange(returnFor_, {});
    returnToLauncher(*std::exchange(returnAsked_, {}), request ? &*request : nullptr);
  } else if (importing_) {
    importing_->update(dt);
  } else if (Ref<launcher::Launcher> launcher = launcher_) {  // keeps it alive during its update, in which it may start a game
    if (!driver_ || resumeDriver()) launcher->update(dt);
  } else if (game_) {
    updateGame(dt);
  }
  profiler.pop("update");
}

// Picks the screen in nearly the same order as update(), so what is seen is what runs.
// RunLoop::show() calls this only with active graphics, which is why they are used here without a
// test for null.
void Shell::draw() {
  core::FrameProfiler& profiler = m_.pacing.profiler;
  profiler.push("draw");
  m_.playfield.measure();
  // Keeps beginFrame and endFrame paired, with the same kind and subject, around whatever a screen
  // draws. The prelaunch screen draws without this frame.
  auto framed = [&](std::string_view kind, const Value& subject, auto&& body) {
    m_.display.host.beginFrame(kind, subject);
    body();
    m_.display.host.endFrame(kind, subject);
  };
  // A viewport set for a game must not carry over to the other screens.
  if (!gameHasWindow()) m_.viewport.reset();
  if (editor_)
    framed(editor_->screen, editor_, [&] { editor_->draw(); });
  else if (prelaunch_)
    prelaunch_->draw(*m_.host.graphics(), m_.playfield.window().w, m_.playfield.window().h);
  else if (importing_)
    framed("launcher", {}, [&] { importing_->draw(); });
  else if (launcher_)
    framed("launcher", launcher_, [&] { launcher_->draw(); });
  else if (game_)
    framed("game", game_, [&] { drawGame(); });
  profiler.pop("draw");
  profiler.sampleGfx(m_.host.graphics()->stats());
}

// The audio device was lost or came back.
void Shell::deviceChanged(bool suspended) {
  // These two are told both when the device goes and when it returns. Playback is rebuilt only on
  // return, when there is a device to play on.
  m_.boxMedia.cries.setSuspended(suspended);
  m_.chip.setSuspended(suspended);
  if (!suspended) {
    m_.chip.rebuildPlayback();
    m_.music.onDeviceReset();
  }
  m_.sound.onDeviceReset();
}

void Shell::handleDroppedFile(const std::string& file) {
  if (core::LaunchOptions::isLaunchURI(file)) {
    // A program that was relaunched ignores dropped links. Other files go to the open screen, and
    // a running game gets none.
    if (!relaunched_) launchUri(file);
  } else if (editor_) {
    editor_->handle(host::Event::dropped(file));
  } else if (importing_) {
    importing_->filedropped(file);
  } else if (launcher_) {
    launcher_->handle(host::Event::dropped(file));
  }
}

// The order of the tests decides who gets an event: first work that concerns the whole program,
// then prelaunch, import, launcher or editor, and last the game. The event is a copy, so changing
// it here affects only what is passed on.
void Shell::handle(host::Event event) {
  // Ignore gamepads while the window is minimised, and centre sticks that were held.
  if (m_.host.window() && m_.host.window()->isMinimized().value_or(false)) {
    if (event.kind == Kind::GamepadPressed || event.kind == Kind::JoystickPressed) return;
    // Movements are passed on as zero and not dropped; otherwise a stick held while minimising
    // would stay held.
    if (event.kind == Kind::GamepadAxis || event.kind == Kind::JoystickAxis) event.value = 0;
    if (event.kind == Kind::JoystickHat) event.name = "c";
  }
  if (event.kind == Kind::JoystickAdded || event.kind == Kind::JoystickRemoved) m_.input->joysticksChanged();
  // With the flag unset, focus or visibility was lost. Pending writes go out now and do not wait
  // for a later tick.
  if ((event.kind == Kind::Focus || event.kind == Kind::Visible) && !event.flag) m_.pacing.writes.flush();
  if (event.kind == Kind::FileDropped) return handleDroppedFile(event.name);
  if (event.kind == Kind::FolderDropped) return;
  if (event.kind == Kind::Custom) {
    if (event.name == "intent_uri") launchUri(std::string(event.data.text()));
    // A name that fromGame() does not recognise starts nothing.
    if (event.name == "intent_game")
      if (auto request = m_.launch.fromGame(event.data.text())) startLaunchRequest(*request);
    if (event.name == "audiosuspend" || event.name == "audioreset") {
      deviceChanged(event.name == "audiosuspend");
      if (game_) game_->handle(event);  // games may play music of their own
    }
    return;
  }
  if (prelaunch_) {
    bool any = event.kind == Kind::KeyPressed || event.kind == Kind::GamepadPressed || event.kind == Kind::TouchPressed;
    // A flagged mouse press duplicates a touch, which has cancelled already. No event gets past
    // this screen, so the press that skips it does not also act in what follows.
    if (any || (event.kind == Kind::MousePressed && !event.flag)) prelaunch_->cancel();
    return;
  }
  if (importing_) return;
  if (launcher_ || editor_) {
    // Input held while the window changes state might never be released here, so it is cleared.
    if (event.kind == Kind::Focus || event.kind == Kind::Visible) m_.input->reset();
    if (event.kind == Kind::KeyReleased) return;
    if (editor_)
      editor_->handle(event);
    else
      launcher_->handle(event);
    return;
  }
  if (game_) handleGame(event);
}

// Empty for any event that is not a touch; handleGame() uses this as its test.
static std::string_view touchPhase(Kind kind) {
  return kind == Kind::TouchPressed ? "pressed" : kind == Kind::TouchMoved ? "moved" : kind == Kind::TouchReleased ? "released" : "";
}

// A mod's screen that handles key presses gets all of them.
bool Shell::modTakesKeys() const {
  // Games of another class give a null pointer here, and with it the answer false.
  auto* game = dynamic_cast<core::Game*>(game_.get());
  Ref<core::ScreenState> top = game ? game->stack->top() : nullptr;
  return top && top->extraFields && top->extraFields->get("onKeyPressed").isFunction();
}

// F5 reloads the mods, the backtick key opens the console. True: it was one of them.
bool Shell::developerKey(const host::Event& event) {
  const bool reload = event.name == "f5";
  // Without a console both keys are ordinary ones. The console key is compared by its place on the
  // keyboard, F5 by its name.
  if (!console_ || (!reload && event.scancode != "`")) return false;
  auto* game = dynamic_cast<core::Game*>(game_.get());
  if (game && (game->linkSession.truthy() || (game->linkNet && !game->linkNet->closed)))
    game_->notice = "Not while somebody plays with you";  // many of these games run without mods
  else if (reload)
    reloadAsked_ = true;
  else
    console_->open();
  // Also true when the request was refused with a notice, so that the key does not reach the game
  // as well.
  return true;
}

// Offers the event to the drawer, the console, the developer keys and the gestures in turn;
// whoever takes it ends its way. What is left goes through passToGame().
void Shell::handleGame(host::Event& event) {
  bool mouse = event.kind == Kind::MousePressed || event.kind == Kind::MouseReleased || event.kind == Kind::MouseMoved;
  if (drawer_->isOpen()) {
    switch (event.kind) {
      // The open drawer acts on presses, so releases and text are dropped and do not reach the
      // game behind it.
      case Kind::KeyReleased:
      case Kind::GamepadReleased:
      case Kind::TextInput:
        return;
      case Kind::KeyPressed:
      case Kind::GamepadPressed:
      case Kind::GamepadAxis:
      case Kind::WheelMoved:
      case Kind::TouchPressed:
      case Kind::TouchMoved:
      case Kind::TouchReleased:
        return drawer_->handle(event);
      case Kind::MousePressed:
      case Kind::MouseReleased:
      case Kind::MouseMoved:
        // Only movements and the first button count, and only from a real mouse; flagged events
        // repeat a touch that the drawer gets anyway.
        if (!event.flag && (event.kind == Kind::MouseMoved || event.number == 1)) drawer_->handle(event);
        return;
      default:
        // Events that are no input, such as a change of focus, still reach the game behind the
        // drawer.
        return game_->handle(event);
    }
  }
  if (event.kind == Kind::LowMemory) return game_->onResume();
  if (event.kind == Kind::KeyPressed && !event.flag && drawer_->gameKey(event.name)) return;  // no repeats
  if (console_ && console_->handle(event)) {
    if (!console_->isOpen()) m_.input->reset();  // the key that closed it is not for the game
    return;
  }
  if (event.kind == Kind::KeyPressed) {
    // Free means that nobody else wants the key: it is no repeat, no binding is being recorded,
    // none uses it, and no mod's screen takes keys. This is worked out before the game sees the
    // press, since handling it may change these very conditions.
    const bool free = !event.flag && !m_.input->captureArmed && !m_.input->keyBindings.contains(event.name) && !modTakesKeys();
    // While a playthrough waits, the game gets no presses, so even a bound key may serve the
    // developer then.
    if ((free || playthroughWaits()) && developerKey(event)) return;
    passToGame(event);
    if (free && event.name == "f3") m_.pacing.profiler.toggle();
    return;
  }
  if (event.kind == Kind::GamepadPressed && drawer_->gameButton(event.name)) return;
  if (std::string_view phase = touchPhase(event.kind); !phase.empty())
    if (phase != "moved" || !m_.pad.holds(event.number))  // a thumb on an on-screen control must not open the drawer
      drawer_->observeTouch(phase, event.number, event.x, event.y);
  if (event.kind == Kind::WheelMoved && m_.gestures) {  // a watch's crown
    const touch::WatchGestures::Wheel wheel = m_.gestures->wheelmoved(event.y);
    if (wheel.handled) return;
    // What the gestures did not use goes on to the game in whole steps of theirs, not as the raw
    // value.
    event.y = wheel.steps;
  }
  if (mouse && mouseTouch_) {  // the mouse simulates a finger
    if (event.flag) return;    // … except for events that duplicate a real one
    // A movement is a finger only while the first button is held. Presses and releases count only
    // for that button, so a right click is dropped here.
    bool down = event.kind == Kind::MouseMoved ? m_.host.events().isMouseDown(1) : event.number == 1;
    if (!down) return;
    event.kind = event.kind == Kind::MousePressed ? Kind::TouchPressed
                 : event.kind == Kind::MouseMoved ? Kind::TouchMoved
                                                  : Kind::TouchReleased;
    // The simulated finger has the number -1 throughout, which ties its press, movements and
    // release together. As the change happens after observeTouch(), a mouse cannot open the drawer
    // this way.
    event.number = -1;
    event.flag = false;
  }
  passToGame(event);
}

// Any press at the title might start another game, and lose the playthrough that waits.
void Shell::passToGame(const host::Event& event) {
  const bool press = event.kind == Kind::KeyPressed || event.kind == Kind::GamepadPressed || event.kind == Kind::JoystickPressed ||
                     event.kind == Kind::MousePressed || event.kind == Kind::TouchPressed;
  // Only presses are stopped, and the player sees a notice in their place. Releases, movements and
  // other events pass, and a mouse press arrives here already turned into a touch if the mouse
  // simulates one.
  if (press && playthroughWaits()) {
    game_->notice = WAITING;
    return;
  }
  game_->handle(event);
}

}  // namespace shell
