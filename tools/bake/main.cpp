// Converts the sources of maps, pictures and the balance into the files that the game reads.
// bake ASSETS DATA: everything apart from the ground pictures.
// bake MAP DRAWINGS DATA: the ground pictures of one map, which takes some seconds.

#include <filesystem>

#include "base/files.h"
#include "display/bitmap_helper.h"
#include "display/symbol.h"
#include "stage/pictures/bitmap_cache.h"
#include "stage/pictures/ground.h"
#include "tools/bake/balance.h"
#include "tools/bake/maps.h"
#include "tools/bake/pictures.h"
#include "tools/program.h"

using namespace qor;
namespace fs = std::filesystem;

namespace {

// Replaces the file, so that a running game can still use the old one.
void writeFile(const fs::path& path, const amf::Bytes& bytes) {
    fs::create_directories(path.parent_path());
    // The bytes go to the function of the same name in namespace qor as plain characters, with
    // their exact length, so zero bytes inside the data don't end it early.
    qor::writeFile(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

void writePicture(const BitmapData& picture, const fs::path& path) {
    fs::create_directories(path.parent_path());
    writePng(picture, path);
}

void writeConfig(const fs::path& path, const std::vector<std::string>& sources) {
    const amf::Bytes bytes = writeBattleConfig(*bake::makeBattleConfig(sources));
    readBattleConfig(bytes);  // fails if the game couldn't read the file
    // Reached only if the trial read above didn't throw, so a configuration that fails there
    // leaves the old file in place.
    writeFile(path, bytes);
}

void bakePictures(const fs::path& assets, const fs::path& data) {
    const bake::Pictures pictures = bake::makePictures(assets / "pictures.txt");
    writeFile(data / "graphics/bitmapDataRender/InGame", pictures.file);
    for (const auto& [file, picture] : pictures.bases) {
        writePicture(picture, data / file);
        // The half-size copy has the same relative path below "half" as the full one below the
        // data folder.
        writePicture(*halved(picture), data / "half" / file);
    }
}

void bakeGround(const bake::MapSource& map, const std::string& drawings, const fs::path& data) {
    constexpr int QUALITY = 92;
    // The palette is a subfolder of the drawings: "drawings" and "wasteland" give
    // "drawings/wasteland". The counter starts at 0 and hands groundFile the position of each
    // strip in the result of paintGround.
    for (int i = 0; const auto& strip : paintGround(*map.map, drawings + "/" + map.palette))
        writeFile(data / groundFile(map.map->mapFileName, i++),
                  BitmapDataHelper::_toByteArrayJPG(*strip, QUALITY));
}

// Writes half-size copies of pictures, for small windows.
void bakeHalves(const fs::path& assets, const fs::path& data) {
    for (const fs::path folder : {"sheets", "symbols/parts"}) {
        for (const auto& entry : fs::directory_iterator(assets / folder)) {
            const fs::path half = data / "half" / folder / entry.path().filename();
            // A half is skipped only if it is strictly newer than its source. Equal times count as
            // outdated, so the copy is made again.
            if (entry.path().extension() != ".png" ||
                (fs::exists(half) && fs::last_write_time(half) > entry.last_write_time()))
                continue;
            writePicture(*halved(*readPng(entry.path())), half);
        }
    }
}

void bakeAll(const fs::path& assets, const fs::path& data) {
    // Has to come before bakePictures, which looks up its drawings by name.
    setSymbolFolder(assets);
    const std::string battle = assets / "balance/battle.txt", tutorial = assets / "balance/tutorial.txt";
    for (const auto& entry : fs::directory_iterator(assets / "maps"))
        if (entry.path().extension() == ".map") {
            // An error in one map ends the whole run, because nothing here catches it. Maps that
            // were handled before it are already written.
            const bake::MapSource source = bake::makeMap(entry.path());
            writeFile(data / "maps" / (source.map->mapFileName + ".mapDef"), amf::toBytes(*source.map));
        }
    bakeHalves(assets, data);
    bakePictures(assets, data);
    amf::Output practice;
    // The practice settings come from battle.txt alone; values in tutorial.txt don't affect them.
    bake::makeHumanSettings(battle).write(practice);
    writeFile(data / "config/Practice.dat", practice.take());
    // The order matters: tutorial.txt comes second, so its values win over those of battle.txt.
    // The normal configuration below is built without it.
    writeConfig(data / "config/Tutorial-2011-11-15.dat", {battle, tutorial});
    writeConfig(data / "config/BattleConfig-2011-12-16.dat", {battle});
}

int run(const std::vector<std::string>& arguments) {
    // Done before either branch, so that the aliases exist when bakeAll writes maps and
    // configurations.
    registerBattleAliases();
    if (arguments.size() == 2)
        bakeAll(arguments[0], arguments[1]);
    else if (arguments.size() == 3)
        bakeGround(bake::makeMap(arguments[0]), arguments[1], arguments[2]);
    else
        throw ArgumentError("usage: bake ASSETS DATA\n       bake MAP DRAWINGS DATA");
    return 0;
}

}  // namespace

int main(int count, char** values) { return runProgram(count, values, run); }
