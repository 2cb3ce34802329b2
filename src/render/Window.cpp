/*
 * Opens the SDL window with its OpenGL ES context, and turns SDL's events into the input of the
 * current world. Once a frame TakeEvents empties SDL's queue into touches, keys, text and focus,
 * then lets FollowTyping bring SDL's text input in line with what the world asks for. Mouse and
 * fingers go through TakeTouch, which remembers where each one is down so that CancelTouches can
 * end them when focus is lost. After drawing, Shot may read the picture back, and Show swaps it
 * onto the screen.
 */
#include "render/Window.h"

#include "engine/World.h"
#include "engine/device/Screen.h"

#include <SDL.h>

#include <GLES3/gl3.h>

#include <algorithm>
#include <fmt/format.h>
#include <stdexcept>

namespace Render {

using Engine::World;

namespace {

// The left mouse button is a touch like any finger's, under this number.
constexpr std::int64_t kMouse = -1;
constexpr int kBack = 27;

// Letters and signs have the number of their character in both tables.
int KeyNumber(SDL_Keycode key) {
  struct Pair {
    SDL_Keycode key;
    int number;
  };
  static constexpr Pair pairs[] = {
      {SDLK_AC_BACK, kBack}, {SDLK_KP_ENTER, 13}, {SDLK_UP, 273},     {SDLK_DOWN, 274},
      {SDLK_RIGHT, 275},     {SDLK_LEFT, 276},    {SDLK_HOME, 278},   {SDLK_END, 279},
      {SDLK_RSHIFT, 303},    {SDLK_LSHIFT, 304},  {SDLK_RCTRL, 305},  {SDLK_LCTRL, 306},
      {SDLK_RALT, 307},      {SDLK_LALT, 308},    {SDLK_PAGEUP, 280}, {SDLK_PAGEDOWN, 281}};
  const auto found = std::ranges::find(pairs, key, &Pair::key);
  if (found != std::end(pairs)) return found->number;
  // The function keys follow one another in both tables: F1 becomes 282 and F12 becomes 293.
  if (key >= SDLK_F1 && key <= SDLK_F12) return 282 + (key - SDLK_F1);
  // 0 stands for a key without a number here; TakeKey drops it.
  return key < 128 ? key : 0;
}

// SDL counts down from the top, the world up from the bottom: on a screen 1000 high, 100 becomes
// 900.
Engine::Vector2 FromTop(float x, float y) {
  return {x, static_cast<float>(World::Current().thisDevice.screenHeight) - y};
}

// It must reach the text before what is typed next: a phone's keyboard changes a character by deleting it and typing
// the new one, all in an instant.
bool ChangesText(const SDL_KeyboardEvent& event) {
  const int number = KeyNumber(event.keysym.sym);
  return World::Current().typing.isOn && event.type == SDL_KEYDOWN && event.repeat == 0 &&
         (number < ' ' || number >= 127);
}

void TakeKey(const SDL_KeyboardEvent& event) {
  const int number = KeyNumber(event.keysym.sym);
  if (number == 0) return;
  Engine::Input& input = World::Current().inputs;
  // Escape has number 27 too, so neither it nor the back key repeats when held, even during
  // typing.
  const bool mayRepeat = World::Current().typing.isOn && number != kBack;
  if (event.type == SDL_KEYUP) {
    input.keysUp.insert(number);
    input.keysHeld.erase(number);
  } else if (event.repeat == 0 || mayRepeat) {  // deleting goes on while the key is held
    input.keysDown.insert(number);
    input.keysHeld.insert(number);
  }
}

}  // namespace

bool IsDrawnByProcessor() {
  // Needs a current OpenGL context, so a Window must have been made before.
  const std::string_view name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  constexpr std::string_view names[] = {"llvmpipe", "softpipe", "SwiftShader"};
  return std::ranges::any_of(names, [&](std::string_view part) { return name.find(part) != name.npos; });
}

Window::Window(const std::string& title, int width, int height, bool isFixed) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // each finger speaks for itself
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // else only the last ten characters of what is composed come
  const auto check = [](bool isFine) {
    if (isFine) return;
    // The reason is copied before SDL_Quit, which has to be called here because the destructor
    // doesn't run when the constructor throws.
    const std::string reason = SDL_GetError();
    SDL_Quit();
    throw std::runtime_error(fmt::format(
        "There is no window to draw in ({}). Without a display use --headless, or SDL_VIDEODRIVER=offscreen.", reason));
  };
  check(SDL_Init(SDL_INIT_VIDEO) == 0);
  // SDL reads these attributes when it makes the window and the context, so they must be set
  // before both.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
  const Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI | (isFixed ? 0u : Uint32{SDL_WINDOW_RESIZABLE});
  window_ = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
  check(window_ != nullptr);
  context_ = SDL_GL_CreateContext(window_);
  check(context_ != nullptr);
  // isTyping_ starts as false, and SDL must agree, or FollowTyping would see no change to make.
  SDL_StopTextInput();
  TakeSize();
}

Window::~Window() {
  SDL_GL_DeleteContext(context_);
  SDL_DestroyWindow(window_);
  SDL_Quit();
}

Window::Size Window::Pixels() const {
  Size size{};
  SDL_GL_GetDrawableSize(window_, &size.width, &size.height);
  // At least one pixel each way, so that nobody gets an empty size to divide by or allocate.
  return {std::max(size.width, 1), std::max(size.height, 1)};
}

void Window::TakeSize() const {
  const auto [width, height] = Pixels();
  Engine::SetScreenSize(width, height);
}

void Window::TakeTouch(std::int64_t finger, Engine::Touch::Phase phase, Engine::Vector2 position) {
  World::Current().inputs.touches.push_back({finger, phase, position});
  if (phase == Engine::Touch::Phase::Up) {
    fingers_.erase(finger);
  } else {
    fingers_[finger] = position;
  }
}

void Window::CancelTouches() {
  // The map is emptied first, so cancelling twice ends each touch only once.
  for (const auto& [finger, position] : std::exchange(fingers_, {})) {
    World::Current().inputs.touches.push_back({finger, Engine::Touch::Phase::Cancelled, position});
  }
}

bool Window::TakeEvents() {
  using Phase = Engine::Touch::Phase;
  World& world = World::Current();
  Engine::Input& input = world.inputs;
  int points = 1, unused;
  SDL_GetWindowSize(window_, &points, &unused);
  // SDL tells the mouse's place in window points, the world counts in its own pixels. With 800
  // points for a screen 1600 wide the density is 2, and a mouse at 100 is at 200.
  const float density = static_cast<float>(world.thisDevice.screenWidth) / static_cast<float>(std::max(points, 1));
  const auto fromMouse = [&](int x, int y) {
    return input.mouse = FromTop(static_cast<float>(x) * density, static_cast<float>(y) * density);
  };
  const auto fromFinger = [&](const SDL_TouchFingerEvent& finger) {
    // SDL gives a finger's place as a share of the window, from 0 to 1, so it is scaled by the
    // screen's size and not by the density.
    return FromTop(finger.x * static_cast<float>(world.thisDevice.screenWidth),
                   finger.y * static_cast<float>(world.thisDevice.screenHeight));
  };
  bool isOver = false;  // the rest is for the next frame
  for (SDL_Event event; !isOver && SDL_PollEvent(&event);) {
    switch (event.type) {
      case SDL_QUIT:
        return false;
      case SDL_APP_WILLENTERBACKGROUND:
        CancelTouches();
        world.Pause(true);
        break;
      case SDL_APP_DIDENTERFOREGROUND:
        world.Pause(false);
        break;
      case SDL_RENDER_DEVICE_RESET:
      case SDL_RENDER_TARGETS_RESET:
        hasLostContext = true;
        context_ = SDL_GL_GetCurrentContext();
        // Differs from a setting of 0 or 1, so the next Show sets the swap interval again for the
        // new context.
        verticalSync_ = -1;
        break;
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) TakeSize();
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) world.Focus(true);
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
          input.keysUp.merge(input.keysHeld);  // their release goes to another window
          // Merging leaves behind the numbers that keysUp had already, so the rest has to be
          // cleared.
          input.keysHeld.clear();
          CancelTouches();
          world.Focus(false);
        }
        break;
      case SDL_KEYDOWN:
      case SDL_KEYUP:
        TakeKey(event.key);
        // Ends the loop after this key; later events stay in SDL's queue until the next call.
        isOver = ChangesText(event.key);
        break;
      case SDL_TEXTINPUT:
        // Several pieces may come in one frame, so they are joined. Finished text replaces what
        // was being composed.
        input.text += event.text.text;
        input.composing = "";
        break;
      case SDL_TEXTEDITING:
        input.composing = event.edit.text;
        break;
      case SDL_TEXTEDITING_EXT:
        input.composing = event.editExt.text;
        // SDL leaves this longer text to the receiver, who must free it after taking it.
        SDL_free(event.editExt.text);
        break;
      case SDL_MOUSEWHEEL:
        input.wheel += event.wheel.preciseY;
        break;
      case SDL_MOUSEMOTION:
        fromMouse(event.motion.x, event.motion.y);
        // Without the left button the mouse only changes its position and makes no touch.
        if (event.motion.state & SDL_BUTTON_LMASK) TakeTouch(kMouse, Phase::Moved, input.mouse);
        break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        fromMouse(event.button.x, event.button.y);
        // The other buttons have moved input.mouse by now, but they make no touch.
        if (event.button.button != SDL_BUTTON_LEFT) break;
        TakeTouch(kMouse, event.type == SDL_MOUSEBUTTONDOWN ? Phase::Down : Phase::Up, input.mouse);
        break;
      case SDL_FINGERDOWN:
      case SDL_FINGERUP:
      case SDL_FINGERMOTION:
        TakeTouch(event.tfinger.fingerId,
                  event.type == SDL_FINGERDOWN ? Phase::Down
                  : event.type == SDL_FINGERUP ? Phase::Up
                                               : Phase::Moved,
                  fromFinger(event.tfinger));
        break;
      default:
        break;
    }
  }
  // Comes after the events, but isn't reached when the player closes the window.
  FollowTyping(density);
  return true;
}

// The phone's keyboard is there while the player types, and told where, so that it leaves that place free.
void Window::FollowTyping(float density) {
  World& world = World::Current();
  Engine::TextInput& typing = world.typing;
  // Must come before the comparison below, which then sees the change, clears isTyping_ and stops
  // SDL's text input.
  if (isTyping_ && !SDL_IsTextInputActive()) typing.isOn = false;  // the player has put the phone's keyboard away
  if (typing.isOn != isTyping_) {
    isTyping_ = typing.isOn;
    isTyping_ ? SDL_StartTextInput() : SDL_StopTextInput();
  }
  if (isTyping_) {
    // SDL wants the upper left corner in points, while the world gives the lower left one in
    // pixels. With a screen 1000 high, a field at 100 that is 50 high and a density of 2, the top
    // is (1000 - 100 - 50) / 2 = 425.
    const SDL_Rect place{
        static_cast<int>(typing.position.x / density),
        static_cast<int>((static_cast<float>(world.thisDevice.screenHeight) - typing.position.y - typing.size.y) /
                         density),
        static_cast<int>(typing.size.x / density), static_cast<int>(typing.size.y / density)};
    SDL_SetTextInputRect(&place);
  }
}

bool Window::IsSeen() const { return SDL_GetCurrentVideoDriver() != std::string_view("offscreen"); }

void Window::Show() {
  const int sync = World::Current().renderState.verticalSync;
  // The interval is set only when the world's setting has changed since the last Show.
  if (std::exchange(verticalSync_, sync) != sync) SDL_GL_SetSwapInterval(sync);
  SDL_GL_SwapWindow(window_);
}

Picture Window::Shot() const {
  const auto [width, height] = Pixels();
  const std::size_t row = static_cast<std::size_t>(width) * 4;
  Picture picture{width, height, std::vector<std::uint8_t>(row * static_cast<std::size_t>(height))};
  // OpenGL gives the lowest row first. Rows of four-byte pixels fit its default alignment of four,
  // so there is no padding between them.
  glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
  // Swaps rows from both ends towards the middle. With three rows of 8 bytes, 0 and 16 change
  // places; then top and bottom are 8 and 16, 8 + 8 isn't below 16, and the middle row stays.
  for (std::size_t top = 0, bottom = picture.pixels.size(); top + row < bottom; top += row) {
    bottom -= row;
    std::swap_ranges(picture.pixels.begin() + static_cast<std::ptrdiff_t>(top),
                     picture.pixels.begin() + static_cast<std::ptrdiff_t>(top + row),
                     picture.pixels.begin() + static_cast<std::ptrdiff_t>(bottom));
  }
  // Whatever drawing left in alpha, the picture comes out opaque.
  for (std::size_t alpha = 3; alpha < picture.pixels.size(); alpha += 4) picture.pixels[alpha] = 255;
  return picture;
}

}  // namespace Render
