/*
 * Starts the built client as a process of its own and judges it by its exit code and by what it
 * prints. Each test has a temporary folder, which holds the client's data and, where needed, a
 * small content folder. Run hands the arguments to a shell, reads the output to its end and can
 * interrupt the client at a given phrase. The cases cover wrong settings, the download of content,
 * signing in with different platforms and a whole scripted day.
 */
#include "server/ContentServer.h"
#include "server/StandInServer.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string_view>
#include <sys/wait.h>

namespace {

// Runs the program that was built beside these tests.
class ClientTest : public testing::Test {
 protected:
  struct Result {
    int exitCode;
    std::string output;
  };

  // The process id in the name keeps test programs that run at the same time out of each other's
  // folders.
  ClientTest() : folder_(std::filesystem::temp_directory_path() / ("client-app-test-" + std::to_string(getpid()))) {
    std::filesystem::create_directories(folder_ / "scenes");
  }
  ~ClientTest() override { std::filesystem::remove_all(folder_); }

  // With `lastWords` the client is stopped, as by Ctrl-C, once it has said them.
  Result Run(const std::string& arguments, std::string_view lastWords = {}) const {
    // The link /proc/self/exe names the running test program, so the client is found whatever the
    // working directory is. This needs Linux.
    const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "client";
    // The shell prints its own process id and is then replaced by the client through exec, which
    // keeps that id. So the first line tells which process to signal. Errors go into the same pipe
    // as the normal output.
    FILE* pipe = popen(
        ("echo $$; exec " + program.string() + " --set data=" + (folder_ / "data").string() + " " + arguments + " 2>&1")
            .c_str(),
        "r");
    int process = 0;
    EXPECT_EQ(std::fscanf(pipe, "%d\n", &process), 1);
    std::string output;
    // Reading by single characters lets the signal go out as soon as the last words are complete,
    // even if no line end follows. Reading then goes on until the client closes its output, so its
    // parting words are caught too.
    for (int c = std::fgetc(pipe); c != EOF; c = std::fgetc(pipe)) {
      output += static_cast<char>(c);
      if (!lastWords.empty() && output.ends_with(lastWords)) kill(process, SIGINT);
    }
    // pclose waits for the client to end and gives its wait status, from which the exit code is
    // taken.
    return {WEXITSTATUS(pclose(pipe)), output};
  }

  const std::filesystem::path folder_;
};

TEST_F(ClientTest, ItsExitCodeTellsWhetherItRan) {
  struct Case {
    const char* scene;  // the first one, of a content folder of its own; null for the game's
    const char* arguments;
    int exitCode;
    const char* output;
  };
  const Case cases[] = {
      {nullptr, "--frames 2 --headless", 0, "The client ends after 3 frames."},
      {nullptr, "--frames 2 --requests", 1, "The client ends after"},
      {nullptr, "--headless --server http://127.0.0.1:1/version", 1, "/version tells nothing about this version"},
      {nullptr, "--frames 2 --headless --set GameManagerSetting.Speed=1", 1, "GameManagerSetting: no field 'Speed'"},
      {nullptr, "--frames 2 --headless --set Peer.StringModulus=0", 1, "Peer.StringModulus is 0, but must be"},
      {nullptr, "--frames 2 --headless --picture last.png", 1, "--picture needs --frames, without --headless"},
      {nullptr, "--frames 2 --headless --set speed=1", 1, "There is no setting speed."},
      {nullptr, "--frames 2 --headless --set content=/nowhere", 1, "There is no scenes/Start.json in /nowhere."},
      {"[]", "--frames 2 --headless", 1, "It ran without its managers"},
  };
  for (const Case& test : cases) {
    std::string arguments = test.arguments;
    if (test.scene) {
      // The stream is a temporary, so the file is written and closed at the end of this statement,
      // before the client starts.
      std::ofstream(folder_ / "scenes/Start.json") << test.scene;
      arguments += " --set content=" + folder_.string();
    }
    const Result result = Run(arguments);
    // The output is given with each failure, as it is the one trace of what the client did.
    EXPECT_EQ(result.exitCode, test.exitCode) << result.output;
    EXPECT_NE(result.output.find(test.output), std::string::npos) << result.output;
  }
}

TEST_F(ClientTest, TheContentIsDownloadedOnce) {
  // Both runs need the same address, which a server of their own can't promise while other clients run.
  const auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "data/server";
  ContentServer server(built.string());
  StandInServer silent;  // whoever signs in waits for it until he is stopped
  silent.Behave({.greeting = FrameFault::Missing});
  server.ServeVersion(silent.port());
  // The first run may name any size, as the words match after every number. The second must name
  // exactly 0.0 KB, because both runs share the data folder of this test and the content is
  // already there.
  for (const char* size : {"KB to download", "Content: 0.0 KB to download"}) {
    const std::string_view lastWords = "The tables are read. Version 1.0.0, after the hot fixes 1.0.0 with its first";
    const Result result =
        Run("--headless --set NetworkManagerSetting.DevelopmentLogin=true --server " + server.Url() + "/version",
            lastWords);
    EXPECT_EQ(result.exitCode, 0) << result.output;
    for (const std::string_view words : {std::string_view(size), lastWords}) {
      EXPECT_NE(result.output.find(words), std::string::npos) << result.output;
    }
  }
}

TEST_F(ClientTest, OneServerTakesSeveralAccounts) {
  for (const char* arguments : {"--headless", "--headless --set platform=android"}) {
    // The client is interrupted once it is signed in, and must still end with 0.
    EXPECT_EQ(Run(arguments, " is signed in.\n").exitCode, 0) << arguments;
  }
}

TEST_F(ClientTest, ItPlaysADay) {
  // The quotes are escaped twice, for C++ and for the shell: the shell receives \"PLUGIN\" and the
  // client reads ["PLUGIN"].
  const Result result = Run("--requests --set platform=android --set LogManagerSetting.printedLogs=[\\\"PLUGIN\\\"]");
  EXPECT_EQ(result.exitCode, 0) << result.output;
  for (const char* line : {"The stage is won.\n", "  m_t_character.exp: 0 -> ", "One of them is bought.\n",
                           "The character is signed out."}) {
    EXPECT_NE(result.output.find(line), std::string::npos) << result.output;
  }
  int reports = 0;  // the platform hears when the character is made, enters and leaves
  // Stepping one character on after each hit keeps the search from finding the same one again.
  for (std::size_t at = 0; (at = result.output.find("kqUpLoadUserInfo", at)) != std::string::npos; ++at) ++reports;
  EXPECT_EQ(reports, 3) << result.output;
}

}  // namespace
