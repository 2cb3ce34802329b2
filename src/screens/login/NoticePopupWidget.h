#pragma once
#include "engine/widgets/Toggle.h"
#include "ui/Widget.h"

// Shows the notice of the day, opened with its text. The player can hide it until tomorrow.
class NoticePopupWidget : public Widget {
 public:
  Ref<Text> _text;
  Ref<Toggle> _toggle;
  Ref<SceneObject> _emptyNotice;

  void InitializeWidget(const Value& text) override;
  static bool IsHiddenToday();
  static ComponentParts Parts();

 private:
  void SetToggle();
  static std::string GetNowDateString();
  static void SaveDate(bool ison);
};

// Gets the notice from the update server, which also has the version document. The action isn't called where that
// fails: the player asked for nothing.
Task DownloadNotice(Callback<const std::string&> action);
