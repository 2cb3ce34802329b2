#pragma once
#include "base/Members.h"
#include "engine/Sound.h"
#include "engine/animation/Animator.h"
#include "engine/widgets/Toggle.h"

#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

// A button with exactly one action: binding another replaces it. With a toggle it is a tab, and a click on the chosen
// tab does nothing. While its content is locked the button bears a lock, and a click tells what opens it.
class ButtonUIModule : public Component {
 public:
  Ref<Button> _button;  // the one beside it, unless it is set
  Ref<Toggle> _toggle;
  Ref<SceneObject> _toggleImage;  // shown while the toggle is on
  bool _isrelease = false;
  Ref<SceneObject> _lockMark;
  bool _animatorSetting = true;
  Ref<Animator> _animator;
  Ref<AudioClip> _audioClip;
  int _contentsManagerIndex = 0;  // the row that locks it; none for always open

  // Binds the action and turns a tab off. One that isn't released shows the lock, and as a tab it can't be chosen.
  virtual void SetButtonAction(bool isrelaese, Callback<> action);
  // The same without a look at the content lock.
  void OnSetButtonAction(bool isrelaese, Callback<> action);

  // Bears the lock, and a click shows the text.
  void Lock(std::string toastText);
  // Shows it as the one that was picked of its list, or as one of the others.
  void SetChosen(bool isChosen);

  // Binds the first one whose condition holds: what a button does now. Without any it is locked silently.
  struct Rule {
    bool condition;
    bool released;
    Callback<> action;
  };
  void BindFirst(std::initializer_list<Rule> rules);

  // False while its content is locked: a click then tells why.
  bool CheckContentsManager();

  void OnClick();  // also called to choose a tab
  void SetToggleImage(bool ison);
  void OnSound();
  void ClearListeners();

  void OnStarted() override;
  static ComponentParts Parts();

 private:
  void FindButton();

  Callback<> action_;
};

// An entry of the button list of a page or widget.
struct CustomButton {
  Ref<ButtonUIModule> _buttonUIModule;

  void Set(Callback<> action) const;  // a click during the action isn't run
  void SetActive(bool active) const;
  void ClearListener() const;

  static const Type type;
};

// An entry of the toggle list of a page or widget. The first callback stays until it is cleared.
struct CustomToggle {
  bool IsSetListener = false;
  Ref<Toggle> toggle;

  void Set(Callback<bool> callback);
  void ClearListener();

  static const Type type;
};

// Finds toggles by ids that code gives them.
struct ToggleController {
  std::vector<Ref<Toggle>> toggleGroup;

  void MatchToggle(const std::vector<int>& groupID);  // one for each toggle, or nothing changes
  bool CheckToggle(int toggleID) const;               // true for every id before they were matched

  static const Type type;

 private:
  std::vector<int> ids_;
};

// Shows another picture on each image while the toggle beside it is on.
struct ImageToggleEntity {
  Ref<Image> _image;
  std::string _spriteOn, _spriteOff;  // without one: the image's name with "_On" or "_Off"
  static const Type type;
};
class UIImageToggle : public Component {
 public:
  std::vector<ImageToggleEntity> entityList;

  void ImageToggle(bool isOn);
  void OnStarted() override;
  static ComponentParts Parts();
};

class UIBackButton : public Component {
 public:
  void OnClick();  // as the device's back button
  static ComponentParts Parts();
};
