/*
 * Draws a camera's scene into a picture with several samples a pixel and leads it through a chain
 * of image effects. Begin picks a target and redirects the drawing; Show resolves the samples,
 * asks the effects for their steps and runs these from target to target, until the last effect
 * writes to the framebuffer that was bound before Begin. The targets come from a pool that
 * BeginFrame tidies, so it has to run before the frame's first Begin.
 */
#include "render/ImageDrawer.h"

#include "render/Window.h"

#include <GLES2/gl2ext.h>

#include <SDL_video.h>

namespace Render {

// A target taken in one frame survives the next BeginFrame; if nobody takes it again by the one
// after, it is deleted there. So the flag is read before it is reset.
void ImageDrawer::BeginFrame() {
  std::erase_if(kept_, [](Kept& kept) {
    if (!kept.isUsed) kept.target.Delete();
    return !std::exchange(kept.isUsed, false);
  });
}

// A target stays taken until the next BeginFrame, so two calls for the same size in one frame give
// two targets. The deque keeps the references good while it grows.
const Target& ImageDrawer::Take(int width, int height, bool hasDepth) {
  for (Kept& kept : kept_) {
    const Target& target = kept.target;
    if (kept.isUsed || target.width != width || target.height != height || (target.depth != 0) != hasDepth) continue;
    kept.isUsed = true;
    return target;
  }
  return kept_.emplace_back(renderer_.MakeTarget(width, height, hasDepth), true).target;
}

// Without a graphics processor, samples cost as much as all else of a picture. Those that are kept stay smooth.
static int CountSamples() {
  const bool isSeen = SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
  return isSeen && IsDrawnByProcessor() ? 0 : 4;
}

// Counted once, at the first call, so SDL's video has to be running by then. With 0, SceneDrawer
// thins things out by pixels instead of samples.
int ImageDrawer::Samples() {
  static const int samples = CountSamples();
  return samples;
}

// Most phones can keep all samples on the chip, and write only the finished pixels to memory.
struct OnChip {
  PFNGLRENDERBUFFERSTORAGEMULTISAMPLEEXTPROC storeDepths = nullptr;
  // Attaches a plain texture, into which the samples are resolved without a blit.
  PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC drawInto = nullptr;
};
static const OnChip* SamplesOnChip() {
  static const OnChip found = [] {
    if (!SDL_GL_ExtensionSupported("GL_EXT_multisampled_render_to_texture")) return OnChip{};
    return OnChip{reinterpret_cast<PFNGLRENDERBUFFERSTORAGEMULTISAMPLEEXTPROC>(
                      SDL_GL_GetProcAddress("glRenderbufferStorageMultisampleEXT")),
                  reinterpret_cast<PFNGLFRAMEBUFFERTEXTURE2DMULTISAMPLEEXTPROC>(
                      SDL_GL_GetProcAddress("glFramebufferTexture2DMultisampleEXT"))};
  }();
  // It takes both functions: null sends the callers to a renderbuffer and a blit.
  return found.storeDepths && found.drawInto ? &found : nullptr;
}

void ImageDrawer::ForgetScreen() {
  GLint frame = 0;
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &frame);
  // The default framebuffer, number 0, has other names for its parts than those made by
  // glGenFramebuffers.
  constexpr GLenum own[] = {GL_COLOR, GL_DEPTH}, made[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
  glInvalidateFramebuffer(GL_FRAMEBUFFER, 2, frame == 0 ? own : made);
  hasForgotten_ = true;
}

// One set of buffers serves all cameras and is remade when the size changes. The frame gets bound
// only then, so Begin binds it itself.
void ImageDrawer::MakeSmooth(int width, int height) {
  if (smooth_.width == width && smooth_.height == height) return;
  // At first the names are 0, which OpenGL ignores when deleting.
  glDeleteFramebuffers(1, &smooth_.frame);
  for (GLuint* const buffer : {&smooth_.colors, &smooth_.depths}) glDeleteRenderbuffers(1, buffer);
  smooth_ = {.width = width, .height = height};
  glGenFramebuffers(1, &smooth_.frame);
  glBindFramebuffer(GL_FRAMEBUFFER, smooth_.frame);
  const OnChip* const onChip = SamplesOnChip();
  const auto add = [&](GLuint& buffer, GLenum format, GLenum place) {
    const auto store = onChip ? onChip->storeDepths : glRenderbufferStorageMultisample;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    store(GL_RENDERBUFFER, Samples(), format, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
  };
  // On the chip, colors need no buffer: Begin attaches the target's texture.
  if (!onChip) add(smooth_.colors, GL_RGBA8, GL_COLOR_ATTACHMENT0);
  add(smooth_.depths, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
}

void ImageDrawer::Begin(int width, int height) {
  // Has to be read before MakeSmooth, which may bind another framebuffer.
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before_);
  source_ = &Take(width, height, true);
  MakeSmooth(width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, smooth_.frame);
  // Attached each time, since Take may give another target than before.
  if (const OnChip* const onChip = SamplesOnChip()) {
    onChip->drawInto(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, source_->picture.id, 0, Samples());
  }
  // glClear heeds the mask, and Show leaves it closed for alpha.
  glColorMask(true, true, true, true);
  glClear(GL_COLOR_BUFFER_BIT);  // else a phone would fetch the last picture's samples from memory
  renderer_.BeginCamera(0, 0, width, height);
}

void ImageDrawer::Show(int x, int y, const std::vector<Ref<Engine::ImageEffect>>& effects, const Convert& convert,
                       const DrawCamera& drawCamera) {
  // What nobody reads any more needn't go back to memory.
  constexpr GLenum colors[] = {GL_COLOR_ATTACHMENT0}, depths[] = {GL_DEPTH_ATTACHMENT};
  glBindFramebuffer(GL_FRAMEBUFFER, smooth_.frame);
  glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, depths);
  if (!SamplesOnChip()) {
    // Only drawing is redirected: `smooth_.frame` stays bound for reading, as the source of the
    // blit. Resolving needs equal rectangles on both sides, so both have the size given to Begin.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, source_->frame);
    glColorMask(true, true, true, true);
    glBlitFramebuffer(0, 0, source_->width, source_->height, 0, 0, source_->width, source_->height, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
    // Must follow the blit, or the picture would be lost before it is copied.
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, colors);
  }
  for (std::size_t i = 0; i < effects.size(); ++i) {
    const bool isLast = i + 1 == effects.size();
    Engine::ImagePasses image(source_->width, source_->height);
    effects[i]->OnRenderImage(image);
    // Steps name their targets by index: the source, the destination, then the effect's own
    // pictures. Null stands for the framebuffer from before Begin, which only the last effect
    // gets.
    std::vector<const Target*> targets{source_, isLast ? nullptr : &Take(image.Width(), image.Height(), true)};
    for (std::size_t k = targets.size(); k < image.pictures.size(); ++k) {
      targets.push_back(&Take(image.pictures[k].width, image.pictures[k].height, false));
    }
    for (const Engine::ImagePasses::Step& step : image.steps) {
      const Target* to = targets.at(static_cast<std::size_t>(step.to));
      const Target& from = *targets.at(static_cast<std::size_t>(step.from));
      glBindFramebuffer(GL_FRAMEBUFFER, to ? to->frame : static_cast<GLuint>(before_));
      if (!to && std::exchange(hasForgotten_, false)) {  // no picture writes the screen's alpha
        glColorMask(true, true, true, true);
        glClear(GL_COLOR_BUFFER_BIT);
      }
      glColorMask(true, true, true, to != nullptr);
      if (step.camera) {
        // This camera draws into what was just bound. It mustn't lead to Begin, which would
        // overwrite `source_` and `before_` in the middle of the loop.
        drawCamera(*step.camera);
        continue;
      }
      if (to) {
        renderer_.BeginCamera(0, 0, to->width, to->height);
      } else {
        renderer_.BeginCamera(x, y, image.Width(), image.Height());
      }
      Values own;
      own.Set("mainTexture", from.picture);
      if (step.blurred >= 0) own.Set("_BlurTex", targets.at(static_cast<std::size_t>(step.blurred))->picture);
      // Turns a distance in pixels into shares of the picture that is read: 1 becomes 0.0025 and
      // 0.005 in one of 400 by 200.
      own.Set("taps",
              glm::vec4(step.taps / static_cast<float>(from.width), step.taps / static_cast<float>(from.height), 0, 0));
      const Draw draw{&screen_, &convert(step.material), &own};
      renderer_.DrawScene({}, {&draw, 1});
    }
    // The next effect reads what this one wrote. After the last one it is null until the next
    // Begin.
    source_ = targets[Engine::ImagePasses::kDestination];
  }
  glBindFramebuffer(GL_FRAMEBUFFER, static_cast<GLuint>(before_));
  glColorMask(true, true, true, false);
}

}  // namespace Render
