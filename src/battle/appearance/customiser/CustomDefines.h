#pragma once
#include "engine/ComponentType.h"
#include "engine/graphics/Material.h"
#include "protocol/Appearance.h"

#include <array>
#include <vector>

// What shaping a face defines, some of it for tools and content that aren't there yet.
namespace CustomDefines {

inline constexpr const char *BASIC_PATH = "Assets/Bundles/BundleResources/Custom/", *FACENAME = "face_000",
                            *FACETYPE_NAME = "_face_", *BASE_SKININFO = "_BaseSkinInfo",
                            *CUSTOM_SKININFO = "_CustomSkinInfo";
inline constexpr int MAX_CHARACTERS = 4, PRESET_TYPE_MAX = 4, RANDOM_REGION_MAX = 5, MAX_FACETYPE = 3;

// Usual limits of a bone: in metres, as a factor, in degrees.
inline constexpr float Default_MoveRangeMin = -0.01f, Default_MoveRangeMax = 0.01f, Default_ScaleRangeMin = 0.1f,
                       Default_ScaleRangeMax = 2, Default_RotRangeMin = -45, Default_RotRangeMax = 45;

}  // namespace CustomDefines

enum class CUMSTOM_STATE {
  NONE,
  LARGE,
  DETAIL,
  MOVE,
  SCALE,
  ROTATE,
  RESET,
  FACE_SKIN_0,
  FACE_SKIN_1,
  FACE_SKIN_2,
  FACE_PRESET_0,
  FACE_PRESET_1,
  FACE_PRESET_2,
  COLOR,
  RANDOM,
  START,
  END,
  BACK,
  FACE_CHANGE
};
enum class BONE_TYPE { DETAIL, LARGE };
enum class RANDOM_MENU { NONE, SAVE_DATA, SAVE_FILE };
enum class DATA_TYPE { BONE_CONTROLLER, BONE_TRANSFORM };
enum class UI_EFFECT { TWEEN_UNDER, TWEEN_UPPER };
enum class UI_TAB { NONE, WEIGHT, SKINTYPE, SKINCOLOR, PRESET, CUSTOMIZE, TOTAL };
enum class RANDOM_REGION { TopHead, DownHead, Eyes, Nose, Cheek, MAX_REGION };

// Places of the bones of one part of a face.
struct RandomData {
  RANDOM_REGION region = RANDOM_REGION::TopHead;
  std::vector<std::shared_ptr<Custom::TransformData>> datalist;
};

// Samples of faces: objects of the scene whose tags are the names of their regions.
struct CustomRadom {
  std::array<RandomData, CustomDefines::RANDOM_REGION_MAX> randomData;

  void Init();
  void SetData();
  void SetData(RANDOM_REGION region);  // keeps what it has where the scene has no sample
};

// What a scene brings along for shaping faces.
class CustomResources : public Component {
 public:
  std::vector<Ref<Texture>> faceTexture, uiFaceSkin, uiFacePreset;
  Ref<Material> maskMaterial;
  std::vector<Ref<SceneObject>> faceObjects;
  static ComponentParts Parts();
};
