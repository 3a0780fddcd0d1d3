/*
 * Gives a test an empty folder of its own and deletes it with its content afterwards.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

namespace qor {

struct TemporaryFolder {
    TemporaryFolder() {
        std::string name = testing::TempDir() + "qor-server-XXXXXX";
        path = mkdtemp(name.data());
    }
    ~TemporaryFolder() { std::filesystem::remove_all(path); }

    std::string path;
};

}  // namespace qor
