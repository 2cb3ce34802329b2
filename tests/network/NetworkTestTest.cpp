/*
 * Writes a guild to a file in a temporary folder and reads it back with its class and name; a file
 * that isn't there reads as null.
 */
#include "network/NetworkTest.h"

#include "engine/World.h"
#include "protocol/GuildLists.h"

#include <filesystem>
#include <gtest/gtest.h>

TEST(NetworkTestTest, AnInstanceComesBackFromItsFile) {
  World world;
  world.files.dataFolder = std::filesystem::temp_directory_path() / "client-object-file";
  GameSlice::GuildInfo guild;
  guild.guild_name = "Mina's";
  NetworkTest::WriteFile("guild", guild);
  // The cast succeeds only if the file kept the class.
  const auto read = std::dynamic_pointer_cast<GameSlice::GuildInfo>(NetworkTest::ReadFile("guild"));
  ASSERT_TRUE(read);
  EXPECT_EQ(read->guild_name, "Mina's");
  EXPECT_EQ(NetworkTest::ReadFile("nothing"), nullptr);
  std::filesystem::remove_all(world.files.dataFolder);
}
