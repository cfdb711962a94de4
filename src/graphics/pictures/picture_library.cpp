/*
 * Keeps pictures in chained pages of direct-access files, found through directory chains by
 * picture number. LIBBGN enters a picture and gives it a first page, LIBWRT appends words to it,
 * and LIBDEL returns its pages to the free chain. Each open file's header lives in libraries.files
 * and is changed only there until LIBCLS writes it back, so a file has to be closed for its
 * directory and free chain to be found again. G1LIB puts the recorder on top of this: it lends out
 * a block of 200 words and appends the block to the current picture whenever it is full or the
 * picture ends.
 */
#include "graphics/pictures/picture_library.h"

#include <algorithm>
#include <array>
#include <cstddef>

#include "graphics/drivers/contract/word_blocks.h"
#include "graphics/kernel/driver_interface.h"
#include "graphics/kernel/graphics_errors.h"
#include "graphics/kernel/kernel_state.h"
#include "graphics/pictures/picture_recorder.h"
#include "platform/io_status.h"
#include "platform/record_files.h"

namespace quandel {
namespace {

constexpr int noPage = -1, isOpen = 33;
constexpr int failed = -1, notStored = -2, alreadyStored = -2, noPageForPicture = -3, noRoom = -4;
// Four leading words and 252 of data make 256; in a directory page, one link and 127 pairs take
// 255 and leave the last word over.
constexpr std::size_t pageWords = 256, dataWords = 252, directoryEntries = 127;

using Page = std::array<std::int32_t, pageWords>;
using Header = std::array<std::int32_t, libraryHeaderWords>;
enum DataWord { nextPage = 0, previousPage = 1, pageNumber = 2, usedWords = 3, firstData = 4 };

struct PictureLibraries {
  std::array<Header, 4> files{};  // LIBTAB
  int block = 0;                  // 200 words that the recorder fills
  int picture = 0;                // being stored
};
PictureLibraries libraries;

// The pointer leads into the table itself, so changes through it alter the header that LIBCLS will
// write. Null when the unit is not open.
Header* LIBFND(int unit) {
  const auto found = std::ranges::find_if(libraries.files, [&](const Header& file) {
    return file[libraryState] == isOpen && file[libraryUnit] == unit;
  });
  return found == libraries.files.end() ? nullptr : &*found;
}

// Pages of one file. After a failure nothing more is read or written.
class Pages {
 public:
  explicit Pages(Header& file) : file_(file) {}
  bool good() const { return good_; }

  // Page p is record p + 1, behind the header. A page number of 0 or less counts as a failure, and
  // callers must ask good() before they rely on the words.
  Page read(int page) {
    Page words{};
    good_ = good_ && page > 0 &&
            readDirectRecord(file_[libraryUnit], page + 1,
                             std::as_writable_bytes(std::span(words))) == ioSuccess;
    return words;
  }
  void write(int page, const Page& words) {
    good_ = good_ && writeDirectRecord(file_[libraryUnit], page + 1,
                                       std::as_bytes(std::span(words))) == ioSuccess;
  }
  // A page that is free or was never used; noPage when there is none.
  int allocate() {
    // Free pages go first: with the free chain 2, 3, the answer is 2 and 3 becomes its head.
    // Otherwise the next unused page is taken; with a last page of 5, handing out 5 sets the next
    // one to noPage, while a last page of 0 sets no limit.
    const int free = file_[libraryFreePage], fresh = file_[libraryNextPage];
    if (free != noPage) {
      file_[libraryFreePage] = read(free)[nextPage];
      return free;
    }
    const int last = file_[libraryLastPage];
    if (fresh != noPage) {
      file_[libraryNextPage] = last > 0 && fresh + 1 > last ? noPage : fresh + 1;
    }
    return fresh;
  }

 private:
  Header& file_;
  bool good_ = true;
};

struct DirectoryEntry {
  int page = 0;              // 0: none
  std::size_t position = 0;  // of the picture's number; its first page follows
  int lastPage = 0;          // of the chain, when there is none
};

std::int32_t& chainOf(Header& file, int picture) {
  // With 16 chains, bits 4 to 7 of the number choose: 1 to 15 share chain 0, 16 to 31 chain 1, and
  // 256 is back at chain 0. The result is a reference so that freeEntry can start an empty chain.
  const int chain = file[libraryChains] == 1 ? (picture >> 4) & 15 : picture % 2;
  return file[libraryDirectory + chain];
}

// The entry with this number, 0 for a free one, in the chain that starts at the page.
DirectoryEntry findEntry(Pages& pages, int page, int number) {
  DirectoryEntry entry;
  while (page != 0 && pages.good()) {
    const Page words = pages.read(page);
    for (std::size_t i = 1; i < 2 * directoryEntries; i += 2) {
      if (words[i] == number) return {page, i};
    }
    entry.lastPage = page;
    page = words[0];
  }
  return entry;
}

// A free entry for the picture, in a new page when all are taken.
DirectoryEntry freeEntry(Header& file, Pages& pages, int picture) {
  std::int32_t& chain = chainOf(file, picture);
  const DirectoryEntry free = findEntry(pages, chain, 0);
  if (free.page != 0) return free;
  const int added = pages.allocate();
  if (added == noPage) return {};
  // A reused page still holds old words, which would pass for entries. It is cleared before the
  // chain leads to it.
  pages.write(added, {});
  if (free.lastPage == 0) {
    chain = added;
  } else {
    Page words = pages.read(free.lastPage);
    words[0] = added;
    pages.write(free.lastPage, words);
  }
  return {added, 1};
}

// Answers 0 both for an unknown picture and after a failed read; callers tell them apart by
// good().
int firstPageOf(Header& file, Pages& pages, int picture) {
  const DirectoryEntry entry = findEntry(pages, chainOf(file, picture), picture);
  return entry.page == 0 ? 0 : pages.read(entry.page)[entry.position + 1];
}

}  // namespace

int openPictureLibrary(int unit, std::string_view name, int lastPage) {
  const auto file = std::ranges::find(libraries.files, 0,
                                      [](const Header& header) { return header[libraryState]; });
  if (LIBFND(unit) || file == libraries.files.end()) return ioOpenFailure;
  const int status = openUnit(unit, name, OpenMode::Unknown, RecordForm::Unformatted,
                              static_cast<int>(pageWords * sizeof(std::int32_t)));
  if (status != ioSuccess) return status;
  Page header{};
  *file = {};
  // A readable first record means the file exists, and its own page limit and chains then apply;
  // lastPage counts only for a new file. State and unit are set afresh in both cases, since the
  // stored ones come from the last use.
  if (readDirectRecord(unit, 1, std::as_writable_bytes(std::span(header))) == ioSuccess) {
    std::copy_n(header.begin(), file->size(), file->begin());
  } else {
    (*file)[libraryLastPage] = lastPage;
    (*file)[libraryChains] = (*file)[libraryNextPage] = 1;
    (*file)[libraryFreePage] = noPage;
  }
  (*file)[libraryState] = isOpen;
  (*file)[libraryUnit] = unit;
  return ioSuccess;
}

int LIBBGN(int UNIT, int PICTURE) {
  Header* const file = LIBFND(UNIT);
  if (!file) return failed;
  Pages pages(*file);
  if (findEntry(pages, chainOf(*file, PICTURE), PICTURE).page != 0) return alreadyStored;
  const DirectoryEntry entry = freeEntry(*file, pages, PICTURE);
  const int first = entry.page == 0 ? noPage : pages.allocate();
  // noPage stands for a full file as well as for a failed access, so good() decides which answer
  // is given.
  if (first == noPage) return pages.good() ? noPageForPicture : failed;
  Page directory = pages.read(entry.page);
  directory[entry.position] = PICTURE;
  directory[entry.position + 1] = first;
  pages.write(entry.page, directory);
  pages.write(first, {noPage, noPage, 1, 0});
  if (!pages.good()) return failed;
  ++(*file)[libraryPictures];
  return 0;
}

int LIBWRT(int UNIT, int PICTURE, std::span<const std::int32_t> WORDS) {
  Header* const file = LIBFND(UNIT);
  if (!file) return failed;
  if (WORDS.empty()) return noRoom;
  Pages pages(*file);
  const int firstNumber = firstPageOf(*file, pages, PICTURE);
  if (firstNumber == 0) return pages.good() ? notStored : failed;
  Page first = pages.read(firstNumber);
  const int length = first[usedWords];
  int number = first[previousPage] == noPage ? firstNumber : first[previousPage];
  Page page = number == firstNumber ? first : pages.read(number);
  std::size_t used = static_cast<std::size_t>(page[usedWords]);
  const std::size_t total = WORDS.size();
  // The first page is held back in memory because its second and fourth words describe the whole
  // picture; it is written once, at the very end. Later pages get their own count of words and are
  // written as they fill up.
  const auto finishPage = [&] {
    if (number == firstNumber) {
      first = page;
    } else {
      page[usedWords] = static_cast<int>(used);
      pages.write(number, page);
    }
  };
  while (!WORDS.empty() && pages.good()) {
    // A new page is taken only when words are left for it: 300 words put 252 on the first page and
    // 48 on a second, while exactly 252 leave no empty page behind.
    if (used >= dataWords) {
      const int next = pages.allocate();
      if (next == noPage) return noRoom;
      page[nextPage] = next;
      finishPage();
      page = {noPage, number, page[pageNumber] + 1, 0};
      number = next;
      used = 0;
    }
    const std::size_t count = std::min(dataWords - used, WORDS.size());
    std::ranges::copy(WORDS.first(count), page.begin() + firstData + static_cast<long>(used));
    WORDS = WORDS.subspan(count);
    used += count;
  }
  finishPage();
  first[previousPage] = number;
  first[usedWords] = length + static_cast<int>(total);
  pages.write(firstNumber, first);
  return pages.good() ? 0 : failed;
}

int readLibraryPicture(int unit, int picture, std::vector<std::int32_t>& words) {
  words.clear();
  Header* const file = LIBFND(unit);
  if (!file) return failed;
  Pages pages(*file);
  int number = firstPageOf(*file, pages, picture);
  if (number == 0) return pages.good() ? notStored : failed;
  std::size_t left = 0;
  for (bool first = true; number != noPage && pages.good(); first = false) {
    const Page page = pages.read(number);
    if (first) left = static_cast<std::size_t>(std::max(page[usedWords], 0));
    // Only the first page's length decides how much is taken, 252 and then 48 of 300 words. A
    // chain that ends before the length is used up counts as a failure.
    const std::size_t count = std::min(left, dataWords);
    words.insert(words.end(), page.begin() + firstData,
                 page.begin() + firstData + static_cast<long>(count));
    left -= count;
    number = left == 0 ? noPage : page[nextPage];
  }
  return pages.good() && left == 0 ? 0 : failed;
}

int LIBDEL(int UNIT, int PICTURE) {
  Header* const file = LIBFND(UNIT);
  if (!file) return failed;
  Pages pages(*file);
  const DirectoryEntry entry = findEntry(pages, chainOf(*file, PICTURE), PICTURE);
  if (entry.page == 0) return pages.good() ? notStored : failed;
  Page directory = pages.read(entry.page);
  const int firstNumber = directory[entry.position + 1];
  directory[entry.position] = directory[entry.position + 1] = 0;
  const Page first = pages.read(firstNumber);
  const int lastNumber = first[nextPage] == noPage ? firstNumber : first[previousPage];
  Page last = pages.read(lastNumber);
  // The whole chain goes in front of the free pages with one link, as data pages and free pages
  // both chain by their first word. For pages 2 and 3, page 3 gets the old head and 2 becomes the
  // new one; longer chains need no change in between.
  last[nextPage] = (*file)[libraryFreePage];
  pages.write(lastNumber, last);
  pages.write(entry.page, directory);
  if (!pages.good()) return failed;
  (*file)[libraryFreePage] = firstNumber;
  --(*file)[libraryPictures];
  return 0;
}

int LIBCLS(int UNIT) {
  Header* const file = LIBFND(UNIT);
  if (!file) return failed;
  // The slot is cleared and the unit closed even when the header could not be written, so the unit
  // can be opened again; either failure shows in the answer.
  const int written = writeDirectRecord(UNIT, 1, std::as_bytes(std::span(*file)));
  *file = {};
  const int closed = closeUnit(UNIT);
  return written == ioSuccess && closed == ioSuccess ? 0 : failed;
}

namespace {

constexpr int stagedWords = 200;

// Hands the staged words to the file. A last word that is half full stays for the next time.
int appendStaged(int count) {
  // Nothing staged is no error here, whereas LIBWRT answers noRoom for an empty span.
  return count < 1 ? 0
                   : LIBWRT(KRNSTA.picture.library, libraries.picture,
                            wordBlock(libraries.block).first(static_cast<std::size_t>(count)));
}

// The recorder counts from the word before the staged ones, which takes the place of a length.
void giveStagingBuffer(int used) {
  constexpr int onFile = 3;
  FUNBLK[1] = 0;
  FUNBLK[2] = stagedWords + 1;
  FUNBLK[3] = used + 1;
  FUNBLK[4] = onFile;
  FUNBLK[5] = libraries.block;
  FUNBLK[6] = 0;
}

int beginOnFile(int picture) {
  constexpr int exists = 102, cannotBegin = 373;
  const int unit = KRNSTA.picture.library;
  int status = LIBBGN(unit, picture);
  if (status == alreadyStored) {
    ERRREC(exists, picture);
    status = LIBDEL(unit, picture);
    if (status == 0) status = LIBBGN(unit, picture);
  }
  // A 0 here makes endOnFile skip the staged words when the picture could not be begun.
  libraries.picture = status == 0 ? picture : 0;
  if (status != 0) {
    ERRREC(cannotBegin, unit);
    return -1;
  }
  if (libraries.block == 0) libraries.block = WRDALO(stagedWords);
  wordBlock(libraries.block)[0] = KRNSTA.device.number;
  giveStagingBuffer(1);
  KRNSTA.picture.recordAndSend = true;
  return 0;
}

int storageFailed() {
  constexpr int cannotStore = 384;
  ERRREC(cannotStore, KRNSTA.picture.library);
  return -1;
}

int continueOnFile() {
  const std::span<std::int32_t> block = wordBlock(libraries.block);
  // With used at 201 there are 200 staged words. If the last is half free, 199 are appended and
  // the last one moves to the front, where the recorder goes on filling it. The move must follow
  // the append, or it would overwrite the first word before that is on file.
  const int used = PICSEG.used - 1, kept = PICSEG.halfFree ? 1 : 0;
  if (appendStaged(used - kept) != 0) return storageFailed();
  if (kept == 1) block[0] = block[used - 1];
  giveStagingBuffer(kept);
  SNDFUN(6, DriverFunction::takeBuffer);
  return 0;
}

int endOnFile() {
  KRNSTA.picture.recordAndSend = false;
  const int status = libraries.picture == 0 ? 0 : appendStaged(FUNBLK[1] - 1);
  libraries.picture = 0;
  return status == 0 ? 0 : storageFailed();
}

int deleteOnFile(int picture) {
  constexpr int noSuchPicture = 92, fileFailed = 352;
  const int status = LIBDEL(KRNSTA.picture.library, picture);
  if (status == failed) ERRREC(fileFailed, KRNSTA.picture.library);
  if (status == notStored) ERRREC(noSuchPicture, picture);
  return status;
}

int closeLibraries() {
  int status = 0;
  for (const Header& file : libraries.files) {
    if (file[libraryState] == isOpen && LIBCLS(file[libraryUnit]) != 0) status = failed;
  }
  return status;
}

}  // namespace

// The codes match BufferOperation only for 2 and 3: continuing is 4 here, not 6, and 5 closes the
// files. Any code without a case of its own, 1 included, begins a picture.
int G1LIB(int CODE, int ARGUMENT) {
  switch (CODE) {
    case 2:
      return endOnFile();
    case 3:
      return deleteOnFile(ARGUMENT);
    case 4:
      return continueOnFile();
    case 5:
      return closeLibraries();
    case 6:
      ERRLIN(" G1LIB: Illegal code", 0);
      return 0;
    default:
      return beginOnFile(ARGUMENT);
  }
}

}  // namespace quandel
