-- The sample of a hot fix: from now on the client calls itself by another version.
hotfix("DataManager", "__HotFix0_GetAppVersion", function(self) return "1.0.0 with its first hot fix" end)
