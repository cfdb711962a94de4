// What the writers of other programs' files make of a record that hangs on the number behind the
// last node or element, or in a gap of the numbers, or that has a single number other than 0: it is
// in the file, or counted, or the page of the command names its datatype as one that does not
// count.
#include <algorithm>
#include <array>
#include <regex>
#include <set>
#include <sstream>

#include "converters/ansys/shared_state.h"
#include "foundation/elements/section_records.h"
#include "kiftool/datatype_dictionary.h"
#include "kiftool/model_records.h"
#include "testing/file_commands.h"

namespace quandel {
namespace {

using Numbers = std::vector<double>;

constexpr double lastNode = 6, lastElement = 5;

// Without node 5 and element 4.
std::string frame() {
  constexpr std::array<std::array<double, 4>, 5> nodes{
      {{1, 0, 0, 0}, {2, 0, 0, 4}, {3, 6, 0, 4}, {4, 6, 0, 0}, {lastNode, 9, 0, 4}}};
  std::string text = card("IDENT", {1, 1, 3, 0});
  for (const auto& [node, x, y, z] : nodes)
    text += card("GNODE", {100 + node, node, 6, 123456}) + card("GCOORD", {node, x, y, z});
  text += card("BNBCD", {1, 6, 1, 1, 1, 1, 1, 1}) + card("BNBCD", {lastNode, 6, 1, 0, 0, 1, 0, 0}) +
          card("MISOSEL", {1, 2.1E11, 0.3, 7850, 0, 0}) +
          card("GPIPE", {1, 0.36, 0.4, 0.02, 1, 1}) + card("GELTH", {2, 0.01}) +
          card("GUNIVEC", {1, 0, 1, 0});
  for (const Numbers& beam : {Numbers{1, 1, 2}, {2, 2, 3}, {lastElement, 4, lastNode}})
    text += card("GELMNT1", {200 + beam[0], beam[0], 15, 0, beam[1], beam[2]}) +
            card("GELREF1", {beam[0], 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 1});
  return text + card("GELMNT1", {203, 3, 24, 0, 1, 2, 3, 4}) +
         card("GELREF1", {3, 1, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0});
}

// Records whose numbers mean different things: what stands in front of the values, as on cards, and
// how many values there are. Node 4 is free, 5 a beam and 3 a shell.
struct Sample {
  std::string_view datatype;
  Numbers head;
  std::size_t values;
};
const Sample samples[] = {
    {"BNBCD", {4, 6}, 6},
    {"BNDOF", {lastNode}, 2},
    {"BNMASS", {4, 6}, 6},
    {"BLDEP", {4, 3, 1, 1, 1, 1}, 1},
    {"GSETMEMB", {6, 1, 1, 1, 0}, 1},
    {"BGRAV", {1, 0, 0, 0}, 3},
    {"BRIGAC", {1, 0, 0, 0, 0, 0, 0, 0}, 6},
    {"BNLOAD", {1, 1, 0, 0, 4, 6}, 6},
    {"BNLOAD", {1, 1, 1, 0, 4, 6}, 12},
    {"BNDISPL", {1, 1, 0, 0, 4, 6}, 6},
    {"BELOAD1", {1, 1, 0, 0, 5, 0, 0, 6, 0}, 6},
    {"BELOAD1", {1, 2, 0, 0, 5, 1, 1, 6, 0}, 6},
    {"BELOAD1", {1, 3, 0, 0, 5, 1, 1, 6, 0}, 6},
    {"BELLO2", {1, 0, 0, 0, 5, 6, 0, 1, 0}, 6},
    {"BEUSLO", {1, 1, 0, 0, 3, 4, 0, 1}, 4},
    {"BEUSLO", {1, 2, 0, 0, 3, 12, 0, 1}, 12},
    {"BEISTE", {1, 1, 0, 1, 3, 4, 0}, 1},
    {"BEISTE", {1, 1, 0, 2, 3, 4, 0}, 4},
};

struct Writer {
  std::string page, command;
  std::vector<std::string> answers, files;
};
const Writer writers[] = {
    {"neutral-files.md", "WRITE PATRAN ' ' OUT", {"1 10000"}, {"OUT.OUT"}},
    {"neutral-files.md",
     "WRITE INTERGRAPH ' ' OUT",
     {"' ' OUT WRITE METRES 0.01 0.01", "1 0"},
     {"OUT.IRM"}},
    {"ansys-files.md", "WRITE ANSYS ' ' OUT 1 1", {}, {"out.cdb", "out.inp"}}};

class EdgeLosses : public FileCommands {
 protected:
  // Writes the frame with one more record. What each writer has lost, and what its files have.
  struct Outcome {
    int lost = 0;
    std::string written;
  };
  using Outcomes = std::vector<Outcome>;
  Outcomes convert(const std::string& record) {
    write("T1.FEM", frame() + record + endCard());
    EXPECT_EQ(run("READ FEM-FORMATTED ' ' T1 ALL"), 0) << record << output.text();
    Outcomes outcomes;
    for (const Writer& writer : writers) {
      ANSCOM = {};  // else a second file has numbers behind those of the first
      const LossMark mark;
      EXPECT_EQ(run(writer.command, writer.answers), 0) << record << output.text();
      outcomes.push_back({mark.count(), {}});
      for (const std::string& file : writer.files)
        outcomes.back().written += std::regex_replace(read(file), time_, "");
    }
    return outcomes;
  }
  // The paragraph of a page that begins so.
  static std::string notCounted(const std::string& page) {
    const std::string text = read(QUANDEL_SOURCE_DIR "/docs/" + page);
    const std::size_t begin = text.find("\nNot counted");
    return begin == text.npos ? "" : text.substr(begin, text.find("\n\n", begin) - begin);
  }
  void expectKept(const std::string& record, const Outcomes& without) {
    const Outcomes with = convert(record);
    for (std::size_t i = 0; i < with.size(); ++i) {
      const std::string name = "`" + record.substr(0, record.find(' ')) + "`";
      EXPECT_TRUE(with[i].lost > 0 || with[i].written != without[i].written ||
                  notCounted(writers[i].page).find(name) != std::string::npos)
          << writers[i].command << "\n"
          << record;
    }
  }

 private:
  const std::regex time_{"[0-9]{2}:[0-9]{2}(:[0-9]{2})?"};
};

bool isNodeOrElement(const DatatypeKey& key) {
  return (key.kind == referenceKind::node || key.kind == referenceKind::element) &&
         key.position > 0;
}

// A record, and what the files have without its single number.
struct Edge {
  std::string record, ofZeros;
};

// The edges of a datatype of models or loads.
std::vector<Edge> edgesOf(const Datatype& datatype) {
  std::vector<DatatypeKey> keys;
  for (const auto some : {datatype.keys, datatype.crossReferences})
    std::ranges::copy_if(some, std::back_inserter(keys), isNodeOrElement);
  const bool isLoad = datatype.category == "LOAD" && datatype.name != "TDLOAD";
  if (!isLoad && (datatype.category != "MODL" || keys.empty())) return {};
  constexpr std::string_view frameItself[] = {"GNODE", "GCOORD", "GELMNT1", "GELMNT2", "GELREF1"};
  if (std::ranges::count(frameItself, datatype.name) > 0) return {};

  // Cards begin with the second number of a record, unless that has a count.
  const int first = datatype.flag1 == 1 ? 1 : 2;
  Numbers usual(12);
  if (first == 1) usual[0] = 12;
  for (const DatatypeKey& key : datatype.keys) usual[key.position - first] = 1;
  for (const DatatypeKey& key : keys) usual[key.position - first] = 3;
  const auto cardOf = [&](const Numbers& record) {
    return datatype.flag2 == 0 ? card(datatype.name, record)
                               : card(datatype.name, {4, record[1], 104, 0}) + "        NAME\n";
  };
  std::vector<Edge> edges;
  for (const DatatypeKey& key : keys) {
    const double last = key.kind == referenceKind::node ? lastNode : lastElement;
    for (const double missing : {last + 1, last - 1}) {
      Numbers record(12, 1);
      if (first == 1) record[0] = 12;
      if (key.conditionAt > 0) record[key.conditionAt - first] = key.conditionIs;
      record[key.position - first] = missing;
      edges.push_back({cardOf(record), ""});
    }
  }
  if (datatype.flag2 != 0) return edges;
  std::vector<Sample> ofDatatype;
  std::ranges::copy_if(samples, std::back_inserter(ofDatatype),
                       [&](const Sample& sample) { return sample.datatype == datatype.name; });
  if (ofDatatype.empty()) ofDatatype.push_back({datatype.name, usual, 1});
  for (const auto& [name, head, values] : ofDatatype) {
    Numbers record = head;
    record.resize(head.size() + values);
    const std::string ofZeros = card(name, record);
    for (std::size_t place = head.size(); place < record.size(); ++place) {
      record[place] = 1;
      edges.push_back({card(name, record), ofZeros});
      record[place] = 0;
    }
  }
  return edges;
}

TEST_F(EdgeLosses, EachDatatypeIsKeptOrCountedOrNamedOnThePage) {
  const Outcomes plain = convert("");
  for (const Outcome& outcome : plain) EXPECT_EQ(outcome.lost, 0);
  for (const Datatype& datatype : KIFDICT()) {
    std::string before;
    Outcomes without = plain;
    for (const auto& [record, ofZeros] : edgesOf(datatype)) {
      if (std::exchange(before, ofZeros) != ofZeros) without = convert(ofZeros);
      expectKept(record, without);
    }
  }
}

// Commands that store records as they are: all of them at once, but of each datatype one in a file.
using Cards = std::multiset<std::string>;  // without the zeros behind the last number

Cards recordsIn(const std::string& text) {
  Cards records;
  std::istringstream lines(text);
  std::string record;
  const auto end = [&] {
    while (record.ends_with("  0.00000000E+00")) record.resize(record.size() - 16);
    if (!record.empty()) records.insert(std::exchange(record, ""));
  };
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with(' ')) end();
    record += line.starts_with(' ') ? line.substr(8) : line;
  }
  end();
  return records;
}

TEST_F(EdgeLosses, CommandsThatStoreKeepEachDatatype) {
  for (std::size_t round = 0;; ++round) {
    std::string records;
    for (const Datatype& datatype : KIFDICT()) {
      const std::vector<Edge> edges = edgesOf(datatype);
      if (round < edges.size()) records += edges[round].record;
    }
    if (records.empty()) break;
    Cards wanted = recordsIn(records);
    write("PLAIN.KIF", frame() + endCard());
    write("EDGE.KIF", frame() + records + endCard());
    // Behind a command whose messages are in the output.
    const auto expectAll = [&](bool isMerged = false) {
      const std::string told = std::regex_replace(output.text(), std::regex("DATA [A-Z0-9]+"), "");
      EXPECT_EQ(run("WRITE KIF ' ' OUT ALL"), 0) << output.text();
      const Cards there = recordsIn(read("OUT.KIF"));
      Cards missing, kept;
      std::ranges::set_difference(wanted, there, std::inserter(missing, missing.end()));
      for (const std::string& one : missing) {
        const std::string name = one.substr(0, one.find(' '));
        const Datatype& datatype = *datatypeNamed(name);
        // MERGE leaves the model as it is, and adds no masses and the like to it.
        const bool isOfModel = datatype.owner == RecordOwner::Model && !datatype.addsUp;
        EXPECT_TRUE((isMerged && isOfModel) || told.find(name) != told.npos) << told << one;
      }
      std::ranges::set_intersection(wanted, there, std::inserter(kept, kept.end()));
      return kept;
    };
    EXPECT_EQ(run("READ KIF ' ' EDGE ALL"), 0) << output.text();
    wanted = expectAll();
    for (const std::string kind : {"KIU ' ' T1 ALL", "FEM ' ' T1 1"}) {
      EXPECT_EQ(run("WRITE " + kind), 0) << output.text();
      EXPECT_EQ(run("READ " + kind), 0) << output.text();
      (void)expectAll();
    }
    EXPECT_EQ(run("OPEN KIN ' ' SOURCE NEW"), 0) << output.text();
    EXPECT_EQ(run("READ KIF ' ' EDGE ALL"), 0) << output.text();
    EXPECT_EQ(run("OPEN KIN ' ' COPY NEW"), 0) << output.text();
    EXPECT_EQ(run("SET COPY SOURCE-FILE ' ' SOURCE END"), 0) << output.text();
    EXPECT_EQ(run("COPY ALL ALL"), 0) << output.text();
    (void)expectAll();
    EXPECT_EQ(run("READ KIF ' ' PLAIN ALL"), 0) << output.text();
    EXPECT_EQ(run("MERGE KIF ' ' EDGE ALL"), 0) << output.text();
    (void)expectAll(true);
    EXPECT_EQ(run("OPEN KIN ' ' ' ' SCRATCH"), 0) << output.text();
  }
}

// Elements know a section by its number alone.
TEST_F(EdgeLosses, ASectionOfAnotherShapeWithItsNumberIsTold) {
  std::string_view before = "GPIPE";
  for (const SectionRecord& section : SECTIONRECORDS) {
    if (section.name == GBEAMG::datatype) continue;  // which stands beside a shape
    Numbers dimensions(14, 1), others(14, 2);
    dimensions[0] = others[0] = 7;
    write("T1.FEM", card("IDENT", {1, 1, 3, 0}) + card(before, dimensions) +
                        card(section.name, others) + endCard());
    EXPECT_EQ(run("READ FEM-FORMATTED ' ' T1 ALL"), 0) << output.text();
    EXPECT_TRUE(output.has("RECORDS DEFINED TWICE")) << before << section.name << output.text();
    before = section.name;
  }
}

}  // namespace
}  // namespace quandel
