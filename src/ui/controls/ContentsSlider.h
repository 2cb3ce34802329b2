#pragma once
#include "engine/Event.h"
#include "engine/Sound.h"
#include "engine/animation/Animator.h"
#include "ui/controls/UIModule.h"

class ContentsSliderUIModule;

// A panel that slides over others. Its animation, if it has one, tells when it has come and gone.
class ContentsSlider : public Component {
 public:
  Ref<Animator> ContentsSliderAnimator;
  std::vector<Ref<AudioClip>> _audioClips;  // of opening and closing
  Ref<SceneObject> CloseButton;

  void Play(Callback<> OnOpenAction = {});  // the action follows its opening
  void Close(Callback<> OnCloseAction = {});
  void SetVisible(bool Show);
  bool IsActive() const { return isActive_; }

  // At the end of its animations.
  void OnOpen();
  void OnClose();
  static ComponentParts Parts();

 private:
  friend class ContentsSliderUIModule;
  bool HasAnimation() const;

  Ref<ContentsSliderUIModule> module_;
  Callback<> onOpenAction_, onCloseAction_;
  bool isActive_ = false;
};

// The panels below its object, of which the last one opened is on top. One that is covered is hidden until those above
// it have closed.
class ContentsSliderUIModule : public MonoUIModule {
 public:
  Ref<ContentsSlider> _defaultSlider;  // open whenever the module is

  void OnEnterModule() override;
  void OnExitModule() override;
  void OnCreated() override;
  void OnEnabled() override { OnEnterModule(); }
  void OnDisabled() override { OnExitModule(); }
  static ComponentParts Parts();

 private:
  friend class ContentsSlider;
  void Opens(const Ref<ContentsSlider>& slider);
  void ShowOnly(const Ref<ContentsSlider>& slider);
  void Closes(const Ref<ContentsSlider>& slider);

  std::vector<Ref<ContentsSlider>> sliders_, open_;
};
