#include "screens/ScreenTypes.h"
#include "screens/friends/UserInfoWidget.h"

void RegisterFriendsScreens() {
  RegisterComponent<RedisCompanionElement>();
  RegisterComponent<UserInfoWidget, Widget>();
}
