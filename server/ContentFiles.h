#pragma once
#include "engine/assets/Bundle.h"

#include <filesystem>
#include <string>

// Makes what a content server serves, and what is part of the program:
//
//   TARGET/server/Android/...             a bundle for each folder of `content`/resources, and the list of sizes
//   TARGET/server/Android_Hotfix/hotfix   the scripts of `content`/hotfix
//   TARGET/server/Android_Table/eng/...   the data files of `tables`/eng
//   TARGET/server/notice.txt              `content`/notice.txt, which players read when they sign in
//   TARGET/builtin                        `content`/builtin, the texts of the login page in all languages, and the
//                                         layouts that aren't in Pages or Widgets: the theme, parts of screens, and
//                                         screens that come before the first download
//
// The same for iOS. Each folder of bundles has its manifest. On the disk a bundle's name ends in .bundle, since a
// folder may have the same name; its address doesn't. A file that ends in .json is a template, one in .png a texture,
// one in .ogg a sound, one in .mixer a mixer of sounds, one in .animator a controller, one in .glb a model or a set of
// clips, and all others are texts. Throws with the name of a file that can't be used.
void PackContent(const std::filesystem::path& content, const std::filesystem::path& tables,
                 const std::filesystem::path& target);

// A file as a bundle carries it. Controllers find in `resources` what they are like.
Engine::Bundle::Entry ReadAsset(const std::string& name, const std::filesystem::path& file,
                                const std::filesystem::path& resources = {});
