#include "database/storage/md_file_table.h"

#include "database/storage/storage_parameters.h"

namespace quandel {

MdFileControlTable MDFILES;

MdFileEntry* mdFile(std::int64_t IFILE) {
  const std::int64_t number = fileNumber(IFILE);
  if (number < 1 || number > DHSPAR.NMDF || number > std::ssize(MDFILES.entries)) return nullptr;
  return &MDFILES.entries[number - 1];
}

bool hasShortIntegers(std::int64_t IFILE) {
  const MdFileEntry* file = mdFile(IFILE);
  return file != nullptr && file->integerType() == 1;
}

CatalogueEntry* catalogueEntry(std::int64_t INDU) {
  if (INDU < 1 || INDU > entryLength * std::ssize(MDFILES.entries)) return nullptr;
  return &MDFILES.entries[(INDU - 1) / entryLength].packet;
}

}  // namespace quandel
