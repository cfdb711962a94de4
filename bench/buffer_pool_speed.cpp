// Buffered word transfer against plain copies of the same data in the same run.
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <span>
#include <string>
#include <vector>

#include "database/storage/buffer_pool.h"
#include "database/storage/file_catalogue.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"

using namespace quandel;

namespace {

// 8 << 20 is 8388608 words, and with eight bytes each 67108864 bytes.
constexpr std::int64_t totalWords = std::int64_t{8} << 20;  // 64 MB: fits the pool of the program

template <class Work>
double bestSeconds(Work work) {
  // The shortest of seven runs counts, since disturbances only lengthen a run.
  double best = 1e9;
  for (int i = 0; i < 7; ++i) {
    const auto start = std::chrono::steady_clock::now();
    work();
    const auto end = std::chrono::steady_clock::now();
    best = std::min(best, std::chrono::duration<double>(end - start).count());
  }
  return best;
}

}  // namespace

int main() {
  DHSPAR.IPSWAL = DHSPAR.IPSWMD = -1;
  DHSPAR.NWR = 4096;
  DHSPAR.LENEXT = 10000000;
  DHSPAR.NMDF = 1;
  // The table gets its size before the reference is taken. Resizing it later could leave the
  // reference dangling, and the handle is still read through it near the end.
  MDFILES.entries.resize(1);
  MdFileEntry& entry = MDFILES.entries[0];
  std::int64_t status = 5;
  if (ICAT00(1, DHSPAR.NWR, entry.lengthLimit, 1, "./buffer_pool_speed.tmp", status, 2) != 0) {
    return 1;
  }
  DHSPAR.IPSWMD = 0;
  BUOP01();

  // Filling both vectors touches their memory before the first measurement, so that no run pays
  // for new pages.
  std::vector<std::int64_t> source(totalWords, 7), target(totalWords, 8);
  std::printf("64 MB in the pool, relative to memcpy in the same portions\n%8s %10s %8s %8s\n",
              "words", "memcpy", "read", "write");
  // The portions reach from one word to more than a block of 4096 words.
  for (const std::int64_t portion : {1, 16, 256, 4096, 10000}) {
    // A view into the vector, so choosing the portion copies no data.
    const auto part = [&](std::vector<std::int64_t>& words, std::int64_t at) {
      return std::span(words).subspan(static_cast<std::size_t>(at),
                                      static_cast<std::size_t>(portion));
    };
    const auto secondsFor = [&](auto move) {
      return bestSeconds([&] {
        // An incomplete last portion is left out. With 10000 words there are 838 moves, and 8608
        // words stay untouched, alike for the copy, the read and the write.
        for (std::int64_t at = 0; at + portion <= totalWords; at += portion) move(at);
      });
    };
    const double copied = secondsFor([&](std::int64_t at) {
      std::memcpy(part(target, at).data(), part(source, at).data(), part(source, at).size_bytes());
    });
    // The offsets count from 0 and the addresses in the file from 1, hence at + 1. Writing comes
    // before reading, so that the words read have been written.
    const double written =
        secondsFor([&](std::int64_t at) { IBWT02(19, portion, part(source, at), at + 1); });
    const double read =
        secondsFor([&](std::int64_t at) { IBRD02(19, portion, part(target, at), at + 1); });
    std::printf("%8lld %7.1f ms %8.2f %8.2f\n", static_cast<long long>(portion), copied * 1e3,
                read / copied, written / copied);
  }

  const double plain = bestSeconds([&] {
    const std::size_t blockBytes = static_cast<std::size_t>(DHSPAR.NWR) * sizeof(std::int64_t);
    // Here the offset is in bytes, eight for each word, and the loop makes 2048 calls of one block
    // each.
    for (std::int64_t at = 0; at < totalWords; at += DHSPAR.NWR) {
      if (pwrite(static_cast<int>(entry.packet.handle), &source[at], blockBytes, at * 8) < 0) {
        std::abort();
      }
    }
  });
  const double buffered = bestSeconds([&] {
    for (std::int64_t at = 0; at < totalWords; at += 8192) {
      IBWT02(19, 8192, std::span(source).subspan(static_cast<std::size_t>(at), 8192), at + 1);
    }
    // Writing back belongs to the measured work. Otherwise data still waiting in the pool would
    // count as written, and the comparison with pwrite would be uneven.
    writeBackBlocks(19);
  });
  dropBlocks(19);
  // One call takes all the words, after the blocks of the buffered runs have been dropped.
  const double direct = bestSeconds([&] { IBWT02(19, totalWords, source, 1); });
  std::printf("64 MB to the file, relative to pwrite (%.1f ms): buffered %.2f, directly %.2f\n",
              plain * 1e3, buffered / plain, direct / plain);
  return 0;
}
