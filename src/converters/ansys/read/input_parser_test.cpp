/*
 * Feeds short command decks to the ANSYS reader and checks the stores, the messages and the
 * verdict of ANCMDR. read() gives 0 here even when commands are refused, so a loss has to be
 * looked up in ANCMDR, which answers -1 for it. Stores and counts live on from one read() to the
 * next within a test; INLOGD starts the counts afresh and messages.clear() the texts.
 */
#include "converters/ansys/read/input_parser.h"

#include "converters/ansys/element_types.h"
#include "converters/ansys/growable_store.h"
#include "converters/ansys/read/reading_state.h"
#include "testing/ansys_input.h"

namespace quandel {
namespace {

using AnsysInputParser = AnsysInput;

TEST_F(AnsysInputParser, SplitsALineAtItsCommas) {
  AnsysFields fields;
  // count() is the place of the last field with text, filled() the number of fields that have any:
  // N, 5, blank, 3.5, blank, blank gives 4 and 3.
  fields.split("n, 5 ,,\t3.5 , ,");
  EXPECT_EQ(fields.count(), 4);
  EXPECT_EQ(fields.filled(), 3);
  EXPECT_EQ(fields[1], "N");
  EXPECT_EQ(fields[2], "5");
  EXPECT_EQ(fields[3], "");
  EXPECT_EQ(fields[4], "3.5");
  EXPECT_EQ(fields[0], "");
  EXPECT_EQ(fields[5], "");
  fields.split(std::string(500, ','));
  EXPECT_EQ(fields.count(), 0);
}

TEST_F(AnsysInputParser, TakesOnlyWholeNumbers) {
  // D is an exponent letter too, and the letter may be missing: 2d2 is 200, 1.25-010 is 1.25e-10.
  // A blank field is no error but gives the default, here 7.
  const std::pair<std::string_view, float> legal[] = {
      {"1.5", 1.5F}, {"-1.5E+003", -1500},    {"2d2", 200},   {".5", 0.5F},
      {"", 7},       {"1.25-010", 1.25e-10F}, {"1.e3", 1000}, {"+4", 4}};
  AnsysFields fields;
  for (const auto& [text, value] : legal) {
    fields.split(text);
    AnsysNumbers numbers(fields);
    EXPECT_FLOAT_EQ(numbers.real(1, 7), value) << text;
    EXPECT_TRUE(numbers.legal) << text;
  }
  // Expressions, parameters and names are not evaluated; the value is 0 and legal turns false. 5-1
  // is such an expression, in spite of the letterless exponent above.
  for (const std::string_view text :
       {"ALL", "1+2", "5-1", "2*3", "PI", "1 2", "%T%", "1 $ N", "E5"}) {
    fields.split(text);
    AnsysNumbers numbers(fields);
    EXPECT_EQ(numbers.real(1), 0) << text;
    EXPECT_FALSE(numbers.legal) << text;
  }
  // Only the value has to be whole, not its spelling, so 1.2E1 passes as 12. 3000000000 is whole
  // but beyond a 32-bit int, which ends at 2147483647.
  for (const auto& [text, isLegal] :
       {std::pair{"12.", true}, {"1.2E1", true}, {"1.5", false}, {"3000000000", false}}) {
    fields.split(text);
    AnsysNumbers numbers(fields);
    EXPECT_EQ(numbers.integer(1), isLegal ? 12 : 0) << text;
    EXPECT_EQ(numbers.legal, isLegal) << text;
  }
}

TEST_F(AnsysInputParser, ReadsAsFarAsTheFirstFinish) {
  EXPECT_EQ(
      read({"/prep7", "! a comment", "   ! another", "/title, N,9,1,1,1", "_X=5",
            "n,r5.3,loc,1,0,0,1.0,2.0,3.0   ! n,2", "FINISH", "/solu", "n,r5.3,loc,2,0,0,1,1,1"}),
      0);
  EXPECT_EQ(NODDAT.count(), 1);
  EXPECT_TRUE(messages.has("Commands behind the first FINISH are not read.")) << messages.text();
  EXPECT_FALSE(messages.has("End of file")) << messages.text();
  EXPECT_EQ(ANCMDR(), -1);

  INLOGD();
  // A FINISH ahead of the first section does not stop the reader, so node 2 arrives. The /solu
  // behind the second one is no loss by itself.
  EXPECT_EQ(read({"finish", "/clear", "/prep7", "n,r5.3,loc,2,0,0,1,1,1", "finish", "/solu"}), 0);
  EXPECT_NE(GNBREC(2), nullptr);
  EXPECT_EQ(ANCMDR(), 0);

  messages.clear();
  INLOGD();
  EXPECT_EQ(read({"finish", "/eof", "finish"}), 0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  EXPECT_EQ(read({"csys,0"}), 0);
  EXPECT_TRUE(messages.has("End of file detected before reaching FINISH command"));
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
}

TEST_F(AnsysInputParser, ARefusedCommandEndsNothing) {
  // A letter for the node number and a further command behind $ each refuse the whole line, so
  // node 3 is not stored either. Node 6 shows that reading goes on.
  EXPECT_EQ(read({"n,r5.3,loc,a,0,0,1,1,1", "n,r5.3,loc,3,0,0,1,1,1 $ n,4", "foo,1", " n,5,0,0,0",
                  "n,r5.3,loc,6,0,0,1,1,1", "foo,2"}),
            0);
  EXPECT_EQ(NODDAT.count(), 1);
  EXPECT_NE(GNBREC(6), nullptr);
  EXPECT_TRUE(messages.has("N command is illegal")) << messages.text();
  EXPECT_TRUE(messages.has("Error status =       -1 when parsing")) << messages.text();
  EXPECT_TRUE(messages.has("N,R5.3,LOC,A,0,0,1,1,1")) << messages.text();
  EXPECT_TRUE(messages.has("Unsupported command FOO        found")) << messages.text();
  EXPECT_EQ(errorsOf("N"), 2);
  EXPECT_EQ(countOf("N").warnings, 1);  // behind a blank it is an unknown command
  EXPECT_EQ(countOf("FOO").warnings, 2);
}

TEST_F(AnsysInputParser, BlocksOfDirectivesAreLeftOut) {
  const std::string node = "n,r5.3,loc,1,0,0,1,1,1";
  // Both branches are left out, and as they hold nothing of the model there is no message. The
  // rows up to END PREAD are data, and *if with exit opens no block, otherwise FINISH would be
  // swallowed.
  EXPECT_EQ(read({"*IF,_CDRDOFF,EQ,1,THEN     !if solid model was read in",
                  "_CDRDOFF=             !reset flag, numoffs already performed", "*ELSE",
                  "NUMOFF,NODE,      144", "*ENDIF", "*SET,_BUTTON ,  0.000000000000",
                  "*preAD,_x,3", "1.0 2.0", "END PREAD", "*if,a,gt,b,exit", "finish"}),
            0);
  EXPECT_EQ(messages.text(), "");
  EXPECT_EQ(ANCMDR(), 0);

  // A node in the branches turns the same kind of block into a loss. The indented *ENDIF has to
  // close it, or *FOO would not be noticed.
  EXPECT_EQ(read({"*IF,A,EQ,1,THEN", node, "*ELSE", node, "  *ENDIF", "*FOO,1", "finish"}), 0);
  EXPECT_EQ(NODDAT.count(), 0);
  EXPECT_TRUE(messages.has("Commands between *IF and *ENDIF")) << messages.text();
  EXPECT_TRUE(messages.has("Unknown preprocessor directive found")) << messages.text();
  EXPECT_EQ(ANCMDR(), -1);

  for (const char* const line : {"egen,2,4,1", "/input,more,inp", "type,2", "solve"}) {
    INLOGD();
    ANSCOM.notConverted = {};
    EXPECT_EQ(read({"n,1,0", "*do,i,1,2", line, "*enddo", "f,1,fx,5", "finish"}), 0);
    EXPECT_EQ(ANCMDR(), -1) << line;
  }
}

TEST_F(AnsysInputParser, DeclaresElementTypes) {
  // Options start behind the type number, so the last 2 of et,2,188,,,2 is the third one. Refused
  // are a type given by name and the numbers 1001 and 0; 1000 is still accepted.
  EXPECT_EQ(read({"ET,        1,181", "et,2,188,,,2", "et,1000,288", "et,3,beam4", "et,1001,63",
                  "et,0,63", "keyop,1,3,2", "finish"}),
            0);
  // The number stays as given, although the message tells of a conversion to 63.
  EXPECT_EQ(ANATYP(1), 181);
  EXPECT_EQ(ANATYP(2), 188);
  EXPECT_EQ(ANSYSTYPES.keyOption3[2], 2);
  EXPECT_EQ(ANATYP(3), -1);
  EXPECT_EQ(ANATYP(1000), 288);
  EXPECT_TRUE(messages.has("Ansys element type 181 converted to Ansys element type 63"));
  EXPECT_TRUE(messages.has("ET command is illegal"));
  EXPECT_EQ(errorsOf("ET"), 3) << messages.text();
}

TEST_F(AnsysInputParser, ALoadstepFileTellsItsNumber) {
  EXPECT_EQ(read({"_LSNUM=       7", "_OTHER=8"}), 0);
  EXPECT_EQ(ANSREAD.loadStep, 7);
  EXPECT_EQ(read({"_LSNUM=X", "_LSNUM=0"}), 0);
  EXPECT_EQ(ANSREAD.loadStep, 7);
}

TEST_F(AnsysInputParser, LoadsThatAreNotConvertedAreTold) {
  EXPECT_EQ(read({"OMEGA,  0.00000000    ,  0.00000000    ,  0.00000000", "ALLSEL", "TIME,1",
                  "TREF,20", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  EXPECT_EQ(read({"OMEGA,0,0,3.5", "finish"}), 0);
  EXPECT_TRUE(messages.has("Unsupported command OMEGA")) << messages.text();
  EXPECT_EQ(ANCMDR(), -1);
}

// Each of these lines has a part of the model that is not taken over.
TEST_F(AnsysInputParser, NothingIsLostWithoutAnError) {
  const auto forget = [] {
    INLOGD();
    QDREAN();
  };
  // Besides plain commands the list has spellings in which a loss could slip by: behind a $,
  // behind a leading blank, in mixed case, or cut short as omeg and /inp.
  for (const char* const line : {"csys,0 $ d,1,all", "/solu$ d,1,all",    "type,2 $ real,2",
                                 "keyop,1,3,k",      " d,1,all",          "cp,1,ux,1,2",
                                 "bfe,1,temp,1,20",  "egen,9,1,1",        "*repeat,5,1,1",
                                 "/input,mesh,cdb",  "tunif,80",          "bfuniF,temp,80",
                                 "ddele,1,ux",       "tb,bkin,1",         "m,1,ux",
                                 "cmgrp,all,a,b",    "et,1,63,2",         "seccontrols,0,0,0,12.5",
                                 "fscale,2",         "cmomega,all,0,0,5", "omeg,0,0,5",
                                 "cplgen,1,ux",      "lsread,1",          "CESG,1,1,1",
                                 "enorm,12",         "numcmp,node",       "sffun,pres,a(1)",
                                 "bfk,3,temp,50",    "csys,0 $ egen,9,1", "/prep7$ /inp,m",
                                 "tref,20$ tunif,8"}) {
    forget();
    EXPECT_EQ(read({line, "finish"}), 0);
    EXPECT_EQ(ANCMDR(), -1) << line;
  }
  forget();
  EXPECT_EQ(read({"mp,ex,1,5", "mp,reft,1,22", "finish"}), 0);
  EXPECT_EQ(ANCMDR(), -1) << "the model is colder than its material";
  forget();
  // The counterpart, where nothing is lost: d,1,all is part of the title, model and material agree
  // on 20 degrees, and the first four values of seccontrols are 0, unlike the 12.5 above.
  EXPECT_EQ(
      read({"/title,10 $ d,1,all", "csys,0 $ antype,1", "nlgeom,0", "TREF,  20.0",
            "BFUNIF,TEMP,_TINY", "bfunif,temp,20", "mp,reft,1,20", "et,1,63,,1", "keyop,1,1,0",
            "et,2,188,1", "keyop,2,1,1", "seccontrols,0,0,0,0,1,1,1", "finish"}),
      0);
  EXPECT_EQ(ANCMDR(), 1) << messages.text();
  INLOGD();
  EXPECT_EQ(read({"numstr,defa", "finish"}), 0);
  EXPECT_NE(ANCMDR(), -1) << messages.text();
  EXPECT_EQ(read({"et,1,181", "keyopt,1,1,1", "finish"}), 0);
  EXPECT_TRUE(messages.has("Shells of element type    1 have only a part")) << messages.text();
  EXPECT_EQ(ANCMDR(), -1);
}

// ANSYS would add them to those before, in a load step of its own.
TEST_F(AnsysInputParser, OnlyTheLoadsOfTheFirstSolutionAreRead) {
  EXPECT_EQ(read({"n,1,0", "/solu", "f,1,fx,5", "solve", "finish"}), 0);
  EXPECT_EQ(ANCMDR(), 1) << messages.text();
  // Each read() looks for its own first SOLVE, so the 7 is taken and replaces the value from
  // before. The two forces behind it are refused, whether SOLVE is shortened, indented or next to
  // a $.
  for (const char* const solve : {"solv", " solve", "/solu $ solve", "SOLVE $ time,2"}) {
    INLOGD();
    EXPECT_EQ(read({"f,1,fx,7", solve, "f,1,fx,9", "f,1,fy,9", "solve", "finish"}), 0);
    EXPECT_EQ(errorsOf("F"), 2) << solve;
    EXPECT_EQ(NLODATA[1].real, (std::array<float, 6>{7})) << solve;
  }
  EXPECT_TRUE(messages.has("Loads behind the first SOLVE are not read.")) << messages.text();
}

TEST_F(AnsysInputParser, FourLettersOfANameAreEnough) {
  // doma=5 begins like DOMEGA but is an assignment. The element takes the section that secn set
  // ahead of it, and fini must end the reading before node 9.
  EXPECT_EQ(read({"sect,1,beam,rect", "SECD,1,2", "seco,user,3,4", "secn,2", "e,1,2", "keyo,3,3,2",
                  "keyo,3,2,1", "et,4,21,,1", "doma=5", "mpda,ex,1,1,7", "fini", "n,9,0,0,0"}),
            0);
  EXPECT_EQ(GRCREC(1, readSection)->values, (std::vector<float>{1, 2}));
  EXPECT_EQ(GRCREC(1, readSection)->offsets, (Vector3{0, 3, 4}));
  EXPECT_EQ(GEBREC(1)->section, 2);
  EXPECT_EQ(ANSYSTYPES.keyOption3[3], 2);
  EXPECT_EQ(ANSYSTYPES.keyOption2[3], 1);
  EXPECT_EQ(ANSYSTYPES.keyOption2[4], 1);
  EXPECT_EQ(FMATRC(1)->value(slotEX), 7);
  EXPECT_EQ(GNBREC(9), nullptr);
  EXPECT_EQ(errorsOf("SECTYPE") + errorsOf("SECDATA") + errorsOf("SECOFFSET"), 0);
}

// Files of recent releases have their supports and loads in blocks.
TEST_F(AnsysInputParser, ABlockThatIsNotConvertedIsToldOnce) {
  for (const char* const name : {"DBLOCK", "fblock", "SFEBLOCK", "bfblock", "BFEB"}) {
    INLOGD();
    ANSCOM.notConverted = {};
    // Format line, rows, end mark and the row behind it all belong to the block; read as commands
    // they would be reported one by one.
    EXPECT_EQ(read({std::string(name) + ",2,1", "(3i9,6e21.13)", "        1        1  0.0",
                    "UX       2  0.0", "       -1", " -1.0E+00 2.0", "n,1,0,0,0", "finish"}),
              0);
    EXPECT_EQ(ANSCOM.notConverted, 1) << name;
    EXPECT_EQ(countOf("?").total, 1) << name;
    EXPECT_EQ(errorsOf("N"), 0) << name;
  }
  EXPECT_NE(GNBREC(1), nullptr);
}

TEST_F(AnsysInputParser, ReadsNothingBehindTheEndOfTheInput) {
  for (const char* const end : {"/eof", "/EXIT,NOSAVE"}) {
    EXPECT_EQ(read({"n,1,0,0,0", end, "n,2,0,0,0", "finish"}), 0);
    EXPECT_EQ(read({"finish", end, "n,2,0,0,0"}), 0);
  }
  EXPECT_NE(GNBREC(1), nullptr);
  EXPECT_EQ(GNBREC(2), nullptr);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  // Whether it ends here can't be told.
  EXPECT_EQ(read({"*if,a,eq,1,then", "/eof", "*endif", "n,2,0,0,0", "finish"}), 0);
  // Within *if the /eof is not obeyed, so node 2 is read after all, and the undecided block gives
  // the -1.
  EXPECT_NE(GNBREC(2), nullptr);
  EXPECT_EQ(ANCMDR(), -1);
}

// Its layers follow as lines of numbers.
TEST_F(AnsysInputParser, TheLayersOfAShellAreNoCommands) {
  // The row behind secblock would be an unknown command if it were not taken as data; its four
  // numbers become the section's values.
  EXPECT_EQ(
      read({"sectype,     1,shell,,", "secoffset,mid", "secblock,     1",
            "  0.100000000E-01,       1,  0.00000000    ,   3",
            "seccontrols,  0.00000000    ,  0.00000000    ,  0.00000000", "n,1,0,0,0", "finish"}),
      0);
  EXPECT_NE(GNBREC(1), nullptr);
  EXPECT_EQ(GRCREC(1, readSection)->values, (std::vector<float>{0.01F, 1, 0, 3}));
  EXPECT_EQ(errorsOf("N") + errorsOf("SECBLOCK"), 0) << messages.text();
}

}  // namespace
}  // namespace quandel
