#pragma once
#include "ui/controls/ButtonUIModule.h"

// Leads to the chapter before or after the one that is shown. A locked one says what opens it.
class CampaignChapterButton : public Component {
 public:
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _prevObject, _nextObject;  // its arrow
  bool _isPrevButton = false;

  // Hidden where there is no such chapter.
  void Set(const std::vector<int>& chapterIds, int chapterId, Callback<int> action);
  static ComponentParts Parts();
};
