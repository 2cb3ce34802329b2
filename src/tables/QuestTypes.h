#pragma once

// What a quest's type says of its objectives, for the server, which counts them, and for the client, which names them.
// Below these they are monsters to kill.
enum QuestType { kItemQuest = 200, kClassQuest = 210, kStageQuest = 300, kCompanionQuest = 301, kOtherQuest = 500 };
