#pragma once
#include "engine/widgets/InputField.h"
#include "screens/characters/CharacterMaking.h"
#include "screens/characters/CharacterSelectPage1.h"
#include "ui/Widget.h"
#include "ui/icons/SkillIcon.h"

#include <array>

namespace TBL::CharacterCostomizeTable {
struct CostomizeTable;
}

// One choice in a list of looks: a face, a colour.
class CharacterCustomizeElement : public Component {
 public:
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _selected;  // marks the chosen one
  Ref<Image> _dataObj;         // shows it

  using Action = Callback<const Ref<CharacterCustomizeElement>&>;
  void Set(std::int64_t data, Action action);
  void SetSelected(bool flag) { SetActive(_selected, flag); }
  void Click() { _buttonUIModule->OnClick(); }
  std::int64_t GetData() const { return data_; }
  static ComponentParts Parts();

 private:
  std::int64_t data_ = 0;
};

// Where the camera stands before a character's head.
struct CharacterZoomOffset {
  Vector3 pos;  // but for x
  std::string name;
  static const Type type;
};

enum class CharacterZoomType { ZoomNone = 0, ZoomOut = 1, ZoomIn = 2 };

// Where the player makes a character: chooses who it is, how it looks and what it is called. The model of the selection
// page shows each choice at once.
class CharacterMakingPanel : public Widget, public CharacterMaking {
 public:
  Ref<InputField> _nicknameInput;
  Ref<CharacterStatInfoElement> _characterStatInfoElement;
  Ref<ButtonUIModule> _createButtonUIModule, _randomNicknameButtonUIModule, _backButtonUIModule;
  Ref<ExtendSkillIcon> _skillIcon;
  std::vector<Ref<CharacterSelectButton>> CharacterMakingSelectButtons;  // of the characters from 1 on
  Ref<Text> _characterNameText, _characterDescText;
  Ref<SceneObject> _skillInfoObj;  // tells of a skill
  Ref<Text> _skillName, _skillDesc;
  Ref<Image> _skillImg;
  std::vector<Ref<SceneObject>> _tabObject;  // who it is, and its looks
  // The first button of each kind, copied for the others.
  Ref<CharacterCustomizeElement> _faceElement, _hairElement, _hairColorElement, _clothElement;
  std::vector<CharacterZoomOffset> _zoomOffset;  // of the characters from 1 on
  Ref<SceneObject> _zoomInObj, _zoomOutObj;      // hidden while the camera moves

  void Set(int characterid, Callback<int> characterObjectAction, Callback<int> action) override;
  void Init() override;

  void SetTabInfo(int idx);
  void SetZoomCamera(CharacterZoomType zoomType);
  void SaveCustomizing();
  void SetRandomNickName();
  void OnClickSkill(const SkillIcon::SkillInfo::Handle& tbl_skillinfo);
  void OnClickCloseSkillInfo() { SetActive(_skillInfoObj, false); }
  void OnCreateCharacter();

  void OnCreated() override;
  void OnDisabled() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  enum Kind { Face, Hair, HairColor, Body, kKinds };
  using Element = Ref<CharacterCustomizeElement>;

  void SetClassInfo(int characterid);
  void SetStats(int characterid, int classType);
  void SetSkills(const TBL::CharacterTable::Character& row);

  std::vector<Element> SetOptions(Kind kind, const TBL::CharacterCostomizeTable::CostomizeTable* row);
  void Choose(Kind kind, const Element& element);
  Ref<::Character> Model() const;
  Task SetCharacterPart(std::string partName, std::int64_t number);
  void ColourHair();

  void OnNameChanged(std::string name);
  void ConfirmCreation();
  void ReceivedCreateCharacter(bool result);
  void EndZoom();

  int characterid_ = -1;
  Callback<int> characterObjectAction_, action_;
  int curTabIndex_ = 0;
  std::array<std::int64_t, kKinds> createOpt_{1, 1, 0, 0};  // by kind
  std::array<Element, kKinds> selected_;

  static constexpr float kZoomSeconds = 0.5f;
  CharacterZoomType zoom_ = CharacterZoomType::ZoomNone;
  float zoomTime_ = kZoomSeconds;
  Vector3 origin_, dest_;
  std::optional<Vector3> rest_;  // where the camera stands while nobody has come nearer
};
