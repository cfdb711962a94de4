// picture_library.h: kept pictures on files of pages, in place of the buffers in memory.
//
// KRNSTA.picture.bufferSelected 2 and KRNSTA.picture.library choose a file that openPictureLibrary
// opened. No entry routine does: pictures are kept in memory.
//
// The file has records of 256 words of 32 bits. Record 1 is the header (LibraryWord), record p + 1
// is page p. A directory page: the next one of its chain (0 none), 127 pairs of picture number (0
// free) and first page. A data page: next page (-1 none), page before, its number in the picture
// from 1, words used, 252 words. In a first page the second word is the last page and the fourth
// the length of the whole picture. Free pages are chained by their first words.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace quandel {

enum LibraryWord {   // from 0
  libraryState = 0,  // 33 open
  libraryUnit = 1,
  libraryLastPage = 7,  // highest page allowed, 0 no limit
  libraryPictures = 12,
  libraryChains = 13,     // 1: 16 directory chains, else 2
  libraryFreePage = 14,   // -1 none
  libraryNextPage = 15,   // never used before; -1 none
  libraryDirectory = 16,  // first page of each chain, 0 none
  libraryHeaderWords = 32,
};

// Opens or creates the file on this unit; an IoStatus. At most 4 are open at once.
[[nodiscard]] int openPictureLibrary(int unit, std::string_view name, int lastPage = 0);

// Each answers 0, -1 when the file is not open or could not be read or written, and:
[[nodiscard]] int LIBBGN(int UNIT, int PICTURE);  // -2 it exists, -3 no page is left
[[nodiscard]] int LIBWRT(int UNIT, int PICTURE, std::span<const std::int32_t> WORDS);  // appends;
// -2 no such picture, -4 no words or no page left
[[nodiscard]] int LIBDEL(int UNIT, int PICTURE);  // -2 no such picture
[[nodiscard]] int LIBCLS(int UNIT);
[[nodiscard]] int readLibraryPicture(int unit, int picture, std::vector<std::int32_t>& words);

// Does for the recorder on a file what MBFMGR does in memory. 5 closes all files.
int G1LIB(int CODE, int ARGUMENT);

}  // namespace quandel
