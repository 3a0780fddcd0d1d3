// Turns the sources of maps, pictures and balance into the files that the game reads.
// bake ASSETS DATA: all but the grounds.
// bake MAP DRAWINGS FILE: the ground of one map, which takes a second.

#include <fmt/format.h>

#include <filesystem>
#include <fstream>

#include "display/symbol.h"
#include "tools/bake/balance.h"
#include "tools/bake/ground.h"
#include "tools/bake/maps.h"
#include "tools/bake/pictures.h"
#include "tools/program.h"

using namespace qor;
namespace fs = std::filesystem;

namespace {

void writeFile(const fs::path& path, const amf::Bytes& bytes) {
    fs::create_directories(path.parent_path());
    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    if (!out) throw bake::SourceError(path.string() + ": can't be written");
}

void writeConfig(const fs::path& path, const std::vector<std::string>& sources) {
    const amf::Bytes bytes = writeBattleConfig(*bake::makeBattleConfig(sources));
    readBattleConfig(bytes);  // what the game would refuse must not leave here
    writeFile(path, bytes);
}

void bakePictures(const fs::path& assets, const fs::path& data) {
    setSymbolFolder(assets);
    const bake::Pictures pictures = bake::makePictures(assets / "pictures.txt");
    for (const std::string& fault : pictures.faults) fmt::print("{}\n", fault);
    writeFile(data / "graphics/bitmapDataRender/InGame", pictures.file);
}

void bakeAll(const fs::path& assets, const fs::path& data) {
    const std::string battle = assets / "balance/battle.txt", tutorial = assets / "balance/tutorial.txt";
    for (const auto& entry : fs::directory_iterator(assets / "maps"))
        if (entry.path().extension() == ".map") {
            const bake::MapSource source = bake::makeMap(entry.path());
            writeFile(data / "maps" / (source.map->mapFileName + ".mapDef"), amf::toBytes(*source.map));
        }
    bakePictures(assets, data);
    writeConfig(data / "config/Tutorial-2011-11-15.dat", {battle, tutorial});
    writeConfig(data / "config/BattleConfig-2011-12-16.dat", {battle});
}

int run(const std::vector<std::string>& arguments) {
    registerBattleAliases();
    if (arguments.size() == 2)
        bakeAll(arguments[0], arguments[1]);
    else if (arguments.size() == 3)
        writeFile(arguments[2], bake::makeGround(bake::makeMap(arguments[0]), arguments[1]));
    else
        throw ArgumentError("usage: bake ASSETS DATA\n       bake MAP DRAWINGS FILE");
    return 0;
}

}  // namespace

int main(int count, char** values) { return runProgram(count, values, run); }
