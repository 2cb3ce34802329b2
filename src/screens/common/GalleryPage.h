/*
 * Declares a component whose widgets and operations are offered by name through Parts, while its
 * own state is just a click count and a debug flag.
 */
#pragma once
#include "engine/animation/Animator.h"
#include "engine/widgets/InputField.h"
#include "engine/widgets/LongList.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/Toggle.h"
#include "engine/widgets/WidgetTween.h"

// All kinds of widgets on one page, for whoever works on them: ./run --gallery
class GalleryPage : public Component {
 public:
  Ref<Text> countText, volumeText, nameText;
  Ref<Slider> volume;
  Ref<InputField> name;
  std::vector<Ref<Toggle>> speeds;
  Ref<LongList> numbers, bag;
  Ref<Image> loading;
  Ref<SceneObject> dancer;
  Ref<RawImage> picture;
  Ref<Animator> drawer;
  Ref<Text> drawerText;

  void OnCount();
  void OnDrawer();
  void OnDrawerOpen();
  void OnDebug();
  void OnStarted() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  // Raised before it is written out, so the first click reads 1.
  int count_ = 0;
  // Flipped by OnDebug; while it is set, Update draws the log in each call.
  bool isDebugging_ = false;
};
