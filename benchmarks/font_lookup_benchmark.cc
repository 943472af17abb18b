// Finding a font among many: the first look-up of a process lists every font file, the next ones cost nothing.
// The yardstick reads the first block of the same files.
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <unistd.h>

#include <filesystem>
#include <string>
#include <vector>

#include "fonts/font_collection.h"

namespace tavix {
namespace {

constexpr int kFileCount = 500;

// A folder with links to the installed fonts, over and over.
class ManyFonts {
 public:
  ManyFonts() {
    char name[] = "/tmp/tavix_fonts_XXXXXX";
    folder_ = mkdtemp(name);
    std::vector<std::string> fonts;
    for (const std::string& path : ListFontFiles(SystemFontSource())) {
      if (!ScanFaces(path).empty()) fonts.push_back(path);
    }
    for (int i = 0; i < kFileCount && !fonts.empty(); ++i) {
      std::filesystem::create_symlink(fonts[i % fonts.size()], folder_ / std::to_string(i));
    }
  }
  ~ManyFonts() { std::filesystem::remove_all(folder_); }

  FontSource Source() const { return {{folder_}}; }

 private:
  std::filesystem::path folder_;
};

const ManyFonts& Fonts() {
  static ManyFonts fonts;
  return fonts;
}

void Yardstick(benchmark::State& state) {
  std::vector<std::string> files = ListFontFiles(Fonts().Source());
  char block[4096];
  for (auto _ : state) {
    for (const std::string& path : files) {
      int file = open(path.c_str(), O_RDONLY);
      benchmark::DoNotOptimize(read(file, block, sizeof block));
      close(file);
    }
  }
}

void FirstLookup(benchmark::State& state) {
  for (auto _ : state) {
    FontCollection fonts({Fonts().Source()});
    benchmark::DoNotOptimize(fonts.FindFont(u"Arial", FontStyle::Bold));
  }
}

void SecondLookup(benchmark::State& state) {
  FontCollection fonts({Fonts().Source()});
  for (auto _ : state) benchmark::DoNotOptimize(fonts.FindFont(u"Arial", FontStyle::Bold));
}

void MeasureWidth(benchmark::State& state) {
  auto face = FontCollection::GetInstance().GetFontOrFallback(u"Arial", FontStyle::Regular);
  for (auto _ : state) benchmark::DoNotOptimize(face->MeasureWidth(u"(01) 0950110153000 3", 12));
}

BENCHMARK(Yardstick)->Unit(benchmark::kMillisecond);
BENCHMARK(FirstLookup)->Unit(benchmark::kMillisecond);
BENCHMARK(SecondLookup);
BENCHMARK(MeasureWidth);

}  // namespace
}  // namespace tavix

BENCHMARK_MAIN();
