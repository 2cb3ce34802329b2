#include "server/Rules.h"

void Player::CountDuty(GameSlice::eDutiesType, int) {}  // there are no missions yet
