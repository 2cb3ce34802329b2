#pragma once
#include "core/EventHanlder.h"
#include "engine/widgets/InputField.h"
#include "screens/login/AssetBundleLoadingWidget.h"
#include "screens/login/NoticePopupWidget.h"
#include "screens/login/ServerListPanel.h"
#include "ui/ScenePages.h"
#include "ui/messages/PopupWidget.h"

#include <optional>

// Signs the player in: with the platform's account or a name, then on one of the game's servers. Gets the content, and
// goes on to the characters. It comes before the first download, so all that it shows is part of the program.
class LoginPage : public EventHanlder, public ScenePage, public PopupPage {
 public:
  Ref<InputField> id_Input;
  Ref<Text> version_Input;
  Ref<SceneObject> HubSdkPanel;  // on a phone
  Ref<SceneObject> EditorPanel;  // elsewhere, with the name
  Ref<ButtonUIModule> _editorLoginButton;
  Ref<SceneObject> ServerPanel;  // once the servers are known
  Ref<ButtonUIModule> LoginButton;
  Ref<Text> _curr_ServerGroupNameText;
  Ref<SceneObject> SeverListPanel;  // holds the next one
  Ref<ServerListPanel> _serverListPanel;
  Ref<::AssetBundleLoadingWidget> AssetBundleLoadingWidget;
  Ref<PopupWidget> _popupWidget;
  Ref<ButtonUIModule> _noticeButtonUIModule;
  Ref<SceneObject> _networkcommunicating;
  Ref<NoticePopupWidget> _noticePopupWidget;

  // Begins anew, whatever runs: closes the connections, signs the character out, and asks who the player is.
  void Init() override;
  void ResetPage() { Init(); }
  void SetPopup(const PopupData& popup) override;

  void OnHubSdkLogin();
  void OnEditorLogin();
  void OnSdkG3dCompactView();
  void SetServerList();
  void OnServerListPanel();
  void OnSelectServerInfo(const ServerGroup& group);
  void HideServerList() { SetActive(SeverListPanel, false); }
  void OnLogin();
  Task ValidateAccessTokenUsingOauthCodeRLM();  // asks for the servers again

  void OnSdkG3dLogin(int code, const std::string& data, bool changeUID) override;
  void OnSdkG3dTimeOut(int code, const std::string& data) override;
  void OnSdkG3dUserCenterLogin(int code, const std::string& data, bool changeUID) override;
  void OnSdkG3dUserCenterLogout(int code, const std::string& data) override;
  void OnEnabled() override;
  static ComponentParts Parts();

 private:
  enum class End;     // how the login can end before the characters
  struct EndedLogin;  // the exception that says so
  struct Exit;

  void SetPopup(ePopup kind, std::string text, Callback<> confirm = {}, Callback<> cancel = {});
  void PopupMessage(int messageID, Callback<> confirm);
  void Set_networkcommunicating(bool active) { SetActive(_networkcommunicating, active); }
  void SignCharacterOut();
  void ReceivedLogoutCharacter(const std::string& command, bool result);

  void LoadId();
  void SaveId();
  void OnIdChanged(std::string text);

  Task SetServerListAsync();
  void ChooseServerGroup();
  void ShowServerPanel();
  Task GetNotice(bool force);

  Task OnLoginAsync();
  Task GetContent(std::string bundleUrl);
  Task DownLoadAssetBundle(bool hideprogress);
  void NextPage();
  void Run(Task login);
  void Leave(End end);

  std::string url_;  // of the version document
  std::optional<std::vector<ServerGroup>> serverGroupList_;
  std::optional<ServerGroup> curr_ServerGroup_;
};
