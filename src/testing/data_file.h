// data_file.h: data base files for tests of the storage layer, without opening routines.
#pragma once
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "database/storage/file_catalogue.h"
#include "database/storage/md_file_table.h"
#include "database/storage/storage_parameters.h"
#include "testing/temporary_folder.h"

namespace quandel {

// The 8-byte words of a file on disk.
inline std::vector<std::int64_t> wordsOnDisk(const std::string& path) {
  std::vector<std::int64_t> words(std::filesystem::file_size(path) / 8);
  std::ifstream(path, std::ios::binary)
      .read(reinterpret_cast<char*>(words.data()), static_cast<std::streamsize>(words.size() * 8));
  return words;
}

// Catalogues a direct file as data base file NUMBER (the table grows) and answers its INDX, or the
// failure. `mode` as for ICAT00.
inline std::int64_t establishFile(std::int64_t number, const std::string& name, std::int64_t mode,
                                  std::int64_t sectorSize = 1) {
  if (std::ssize(MDFILES.entries) < number)
    MDFILES.entries.resize(static_cast<std::size_t>(number));
  DHSPAR.NMDF = std::ssize(MDFILES.entries);
  MdFileEntry& entry = MDFILES.entries[number - 1];
  const std::int64_t result =
      ICAT00(entryLength * (number - 1) + 1, sectorSize, entry.lengthLimit, number, name, mode, 2);
  entry.sectorSize = 1;
  entry.precision = 2001;
  return result < 0 ? result : entryLength * number;
}

}  // namespace quandel
