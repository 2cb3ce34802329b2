#pragma once
#include "core/ManagerBase.h"
#include "core/PatchScene.h"
#include "core/Screens.h"
#include "player/EventPopups.h"
#include "ui/Page.h"
#include "ui/Widget.h"

#include <map>

namespace TBL::PageFlowTable {
struct PageFlow;
}

class PageManagerSetting : public ManagerSetting, public SceneAfterPatch {
 public:
  float _pageDestryDelaySeconds = 60;  // a page that was left longer ago is destroyed
  bool _needPatch = false;             // new content was announced: the next change of scene downloads it first

  void LoadNextScene() override;
  void GiveUp(const std::string& message) override;
  static ComponentParts Parts();
};

// Opens pages and widgets by their paths (ui/ScreenPaths.h). A path whose class isn't built yet is refused: the log
// says so, and nothing else happens.
class PageManager : public GlobalManager<PageManagerSetting>, public Screens {
 public:
  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override;

  // ---- Pages

  // Changes the page: shows the loading overlay, leaves the present page, loads another scene where the new one needs
  // it, and enters it with the data. A newer request takes the place of one that is still on its way. The action is
  // called once the page is shown, and never for a page that turned the player back.
  void Transition(std::string targetPageResourcePath, bool ShowLoadingWidget = true, Callback<> Action = {},
                  bool isResourceLoad = false);
  void TransitionWithData(std::string targetPageResourcePath, Value TransitionData, bool ShowLoadingWidget = true,
                          Callback<> Action = {});
  bool IsChangingPage() const { return transition_.IsRunning(); }

  const Ref<Page>& CurrentPage() const { return currentPage_; }
  std::string CurrentPageResourcePath() const override { return currentPageResourcePath_; }
  const std::string& TargetPageResourcePath() const { return targetPageResourcePath_; }
  void ClearPage(const Ref<Page>& page);  // for a page that must not stay in the cache
  void Init_PageLinearPath();             // once the tables are read

  Event<> OnTransionEvent;  // a page has been entered; somebody listens while a tutorial runs
  bool IsRunningTutorial() const { return !OnTransionEvent.IsEmpty(); }

  // ---- Widgets

  // Opens a widget with data of any type, or opens it again. The action gets it once it is shown. Whoever waits for it
  // asks the handle, which also ends without a widget when the page changes before.
  Task AddWidget(std::string widgetResourcePath, Value data = {}, Callback<const Ref<Widget>&> action = {},
                 bool isResourceLoad = false);
  // One that was loaded, shown or kept, as a T, or none. Looking at a popup brings it in front of the others.
  template <class T = Widget>
  Ref<T> GetWidget(std::string_view widgetResourcePath) {
    return CastTo<T>(Find(widgetResourcePath));
  }
  // A widget that isn't in the list any more is only finalised.
  void ReleaseWidget(const Ref<Widget>& widget, bool forceDelete = false);
  void ReleaseWidget(std::string_view widgetResourcePath);
  void ReleaseWidgets(bool alldestroy);
  const std::vector<Ref<Widget>>& WidgetList() const { return widgetList_; }  // popups last
  const Ref<Widget>& CurrentWidget() const { return currentWidget_; }         // the one that was opened last

  // ---- Scenes, and the way back

  void LoadOutGameScene(std::string pagepath);
  void LoadNextScene();  // goes on where new content came between
  void LoadCharacterSelectScene();
  void LoadLoginScene() override;
  void OnLogout();

  void OnBackButtonAction();
  void OnBackPage(Value data = short{0});
  bool IsBackPage() const { return isBackPage_; }  // while the back button is at work

  // ---- What lower layers ask for
  void ShowMessage(const std::string& text, const std::function<void()>& confirmed) override;
  void ShowWaiting(bool isOn, const std::string& text) override;
  bool IsOpen(std::string_view widgetResourcePath) const override;
  bool IsBusy() const override { return isReleasingAll_ || IsChangingPage(); }
  void Open(std::string_view widgetResourcePath, const Value& data) override;
  void GoToPage(std::string path, Value data) override { TransitionWithData(std::move(path), std::move(data)); }
  void GoBack() override { OnBackPage(); }
  void BackCurrentPage() override;

 private:
  struct Request {
    std::string path;
    Value data;
    bool showsLoading;
    Callback<> action;
    bool isResourceLoad;
    int number;
  };
  struct Load {
    Value data;
    std::vector<Callback<const Ref<Widget>&>> actions;
    Task task;
  };
  // A message or notice, as long as it may have to be shown again.
  struct Posted {
    std::string path;
    Value data;
    std::uint64_t frame;
  };

  void Begin(Request request);
  Task LeadOut(Task change);
  Task Change(Request request);
  void FollowPageFlow(std::string_view path);
  bool WantsLoadingImage() const;
  Task MakeCurrent(std::string path, bool isResourceLoad);
  void UpdateDeactivePageScheduler(bool allDestroy);
  void Drop(const Ref<Page>& page);
  void LeaveScene();

  Ref<Widget> Find(std::string_view path);
  Task LoadWidget(std::string path, std::shared_ptr<Load> load, bool isResourceLoad);
  Ref<Widget> MakeWidget(const std::string& path, const Ref<Object>& asset);
  void Show(const Ref<Widget>& widget, const std::string& path, const Value& data,
            const std::vector<Callback<const Ref<Widget>&>>& actions);
  void Place(Widget& widget);
  int NextLayer(const Widget& widget) const;
  void HideBeneath(const Ref<Widget>& widget);
  void ShowBeneath(const Ref<Widget>& widget);
  void PostAgain();

  Task LoadCharacterSelect();

  std::vector<Ref<Page>> pageList_;
  Ref<Page> currentPage_;
  std::string currentPageResourcePath_, targetPageResourcePath_;
  Task transition_;
  int lastRequest_ = 0;
  std::string nextPageName_;  // after the patch
  Value nextPageData_;

  std::vector<std::shared_ptr<const TBL::PageFlowTable::PageFlow>>
      pageFlow_;  // the pages above the present one, by depth
  int currentPageDepth_ = 0;

  std::vector<Ref<Widget>> widgetList_;
  std::map<std::string, std::shared_ptr<Load>, std::less<>> loads_;
  Ref<Widget> currentWidget_;
  int widgetOrderNumber_ = 0;
  bool isReleasingAll_ = false;
  std::vector<Posted> posted_;  // in the present frame
  std::vector<Posted> unread_;  // closed by a change of the page before anybody could read them
  std::uint64_t changeFrame_ = 0;

  bool isBackPage_ = false;
};
