/*
 * Holds the table of files and turns file numbers and entry indexes into pointers, which adding or
 * removing entries can make invalid.
 */
#include "database/storage/md_file_table.h"

#include "database/storage/storage_parameters.h"

namespace quandel {

MdFileControlTable MDFILES;

MdFileEntry* mdFile(std::int64_t file) {
  const std::int64_t number = fileNumber(file);
  if (number < 1 || number > DHSPAR.NMDF || number > std::ssize(MDFILES.entries)) return nullptr;
  return &MDFILES.entries[number - 1];
}

bool hasShortIntegers(std::int64_t fileNumber) {
  const MdFileEntry* file = mdFile(fileNumber);
  return file != nullptr && file->integerType() == 1;
}

CatalogueEntry* catalogueEntry(std::int64_t entryIndex) {
  if (entryIndex < 1 || entryIndex > entryLength * std::ssize(MDFILES.entries)) return nullptr;
  // Indexes 20 to 38 all lead to the second entry, as (38 - 1) / 19 is 1.
  return &MDFILES.entries[(entryIndex - 1) / entryLength].packet;
}

}  // namespace quandel
