// Makes every file that the catalogue lists: make-assets FOLDER. The build runs it when a recipe has changed.
#include <atomic>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <thread>

#include "Pictures.h"
#include "Scenes.h"
#include "Sounds.h"

using namespace Assets;

namespace {

struct Recipe {
    std::string address;
    std::function<std::string()> make;
};

const Recipe Recipes[] = {
#define LAZY_SOUND(Name, recipe) {"_" #Name ".TextAsset", [] { return recipe; }},
#define SOUND(Name, recipe) {#Name ".TextAsset", [] { return recipe; }},
#define RESOURCE(Name, hash, recipe) {hash, [] { return EncodePng(recipe); }},
#define ICON(Name, ...) {#Name ".Texture2D", [] { return EncodePng(Icon({__VA_ARGS__})); }},
#define SHAPE(Name, recipe) {#Name ".Texture2D", [] { return EncodePng(recipe); }},
#define STRIP SHAPE
#define PICTURE SHAPE
#include "Catalogue.inc"
};

void Make(const Recipe& recipe, const std::filesystem::path& folder) {
    std::ofstream file(folder / recipe.address, std::ios::binary);
    if (!(file << recipe.make()).flush()) throw std::runtime_error("cannot write the file");
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::cerr << "Usage: make-assets FOLDER\n";
        return 2;
    }
    std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);

    // Start from the catalogue's end, where the recipes are that take longest.
    std::atomic<int> left = std::size(Recipes);
    std::atomic<bool> failed = false;
    auto work = [&] {
        for (int i; (i = --left) >= 0;) {
            try {
                Make(Recipes[i], folder);
            } catch (const std::exception& error) {
                std::cerr << (Recipes[i].address + ": " + error.what() + "\n");
                failed = true;
            }
        }
    };
    {
        std::vector<std::jthread> threads;
        for (unsigned i = 0; i < std::clamp(std::thread::hardware_concurrency(), 1u, 8u); ++i) threads.emplace_back(work);
    }
    return failed;
}
