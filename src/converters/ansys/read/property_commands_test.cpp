/*
 * Feeds short ANSYS inputs, given as lists of lines, to the reader and checks what the commands
 * for materials, real constants and sections leave behind. Each test calls read first, since that
 * fills the stores which FMATRC, RCDATA and GRCREC then look into. Refused or unconverted input is
 * checked through the text of the messages and the number of errors counted for a command.
 */
#include "converters/ansys/read/property_commands.h"

#include "testing/ansys_input.h"

namespace quandel {
namespace {

using AnsysPropertyCommands = AnsysInput;
using Values = std::vector<float>;

// UIMP pairs labels with values by position: in uimp,3,ex,,dens,2e5,,7 the labels are EX, none,
// DENS and the values 2e5, none, 7. MP,EX,1 has no value and must leave the 210000 of material 1
// alone.
TEST_F(AnsysPropertyCommands, MaterialsComeInThreeForms) {
  EXPECT_EQ(read({"MPTEMP,R5.0, 1, 1,  0.000000000    ,",
                  "MPDATA,R5.0, 1,EX  ,        1, 1,  210000.00    ,",
                  "MPDATA,UNBL,1,PRXY,1,1,0.3,0.0,0.0", "mpdata,dens,1,1,7.85-009", "mp,nuxy,2,.25",
                  "uimp,3,ex,,dens,2e5,,7", "uimp,3,reft,,,22", "tref,22", "MP,EX,1", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  EXPECT_FLOAT_EQ(FMATRC(1)->value(slotEX), 210000);
  EXPECT_FLOAT_EQ(FMATRC(1)->value(slotPRXY), 0.3F);
  // The input 7.85-009 has no E; the sign inside the number begins the exponent.
  EXPECT_FLOAT_EQ(FMATRC(1)->value(slotDENS), 7.85e-9F);
  EXPECT_FLOAT_EQ(FMATRC(2)->value(slotNUXY), 0.25F);
  EXPECT_FLOAT_EQ(FMATRC(3)->value(slotEX), 2e5F);
  EXPECT_FLOAT_EQ(FMATRC(3)->value(slotDENS), 7);
}

TEST_F(AnsysPropertyCommands, PropertiesThatNoStructureNeedsArePassedOver) {
  EXPECT_EQ(read({"mp,ey,1,5", "mp,kxx,1,60.5", "mp,prxz,1,0.2", "MPDATA,R5.0,1,C,1,1,434",
                  "MPDATA,R5.0,1,MURX,1,1,1000", "mp,lssm,1,0.1", "mp,cvh,1,500",
                  "MPDATA,UNBL,1,UVID,1,1,4", "MP,UMID,1,16,", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  // The labels that are passed over must not cost material 1 the stiffness given beside them.
  EXPECT_EQ(FMATRC(1)->value(slotEY), 5);
  EXPECT_TRUE(messages.has("Thermal, electric and magnetic properties"));
}

// ALPX has 3 at both temperatures and the first DENS has only zeros after its constant term, so
// neither varies. That leaves the two EX lines and the DENS with 0.1 for the counts below.
TEST_F(AnsysPropertyCommands, OnlyTheFirstOfSeveralTemperaturesCounts) {
  EXPECT_EQ(read({"MPDATA,R5.0,5,EX,1,1,200,190,180", "MPDATA,R5.0,5,EX,1,4,170,160",
                  "mpdata,r5.0,2,alpx,1,1,3,3", "mp,dens,1,5,0,0", "mp,dens,2,5,0.1", "finish"}),
            0);
  // The second EX line starts at temperature 4, so its 170 must not replace the 200 of temperature
  // 1.
  EXPECT_EQ(FMATRC(1)->value(slotEX), 200);
  EXPECT_TRUE(messages.has("Temperature dependence of EX     is not converted")) << messages.text();
  EXPECT_EQ(errorsOf("MPDATA"), 2);
  EXPECT_EQ(errorsOf("MP"), 1);
}

TEST_F(AnsysPropertyCommands, BadPropertiesAreRefused) {
  EXPECT_EQ(
      read({"mp,prxx,1,0.3", "mp,ex,1,e_mod", "mpdata,r5.0,1,foo,1,1,5", "mp,ex,-1,5", "r,1,12.5",
            "r,r5.0,1,loc,0,5", "r,r5.0,1,loc,199,1,2,3", "r,r5.0,1,foo,1,1", "r,r5.0,1,loc,1,t",
            "r,r5.0,1,loc,2000000000,1", "r,r5.0,1,loc,1,1,2,3,4", "finish"}),
      0);
  // A refused command must not leave an empty material or set behind.
  EXPECT_EQ(MATDATA.count() + RCDATA.count(), 0);
  EXPECT_TRUE(messages.has("Illegal material label PRXX   used!!")) << messages.text();
  EXPECT_TRUE(messages.has("The data of real constant      1 are lost."));
  EXPECT_EQ(errorsOf("MP"), 3);
  EXPECT_EQ(errorsOf("MPDATA"), 1);
  // Each R line counts once. Place 0 is below the first place, and three values from 199 on would
  // reach 201, past the last place, 200.
  EXPECT_EQ(errorsOf("R"), 7);
}

TEST_F(AnsysPropertyCommands, RealConstantsTakeTheirPlaces) {
  EXPECT_EQ(read({"r,r5.0,      3,loc,      4,             1.0,             2.0,             3.0",
                  "R,UNBL,3,LOC,1,,7", "R,R5.0,3,LOC,200,9", "finish"}),
            0);
  ASSERT_EQ(RCDATA.count(), 1) << messages.text();
  // The three commands fill one set: LOC 4 puts 1, 2, 3 at places 4 to 6, and the empty field
  // after LOC 1 moves the 7 to place 2. Places that no command names are 0.
  Values expected{0, 7, 0, 1, 2, 3};
  expected.resize(200);
  expected[199] = 9;
  EXPECT_EQ(GRCREC(3, readRealConstants)->values, expected);
  EXPECT_EQ(RCDATA[1].code, readSetCode);
}

TEST_F(AnsysPropertyCommands, SectionsHaveDataAndOffsets) {
  EXPECT_EQ(read({"SECTYPE,     1, BEAM, I, W360, 0", "SECOFFSET, USER, 0.1, 0.2",
                  "SECDATA, 300, 200, 100, 20, 10, 8", "SECTYPE, 2, BEAM, CTUBE", "SECDATA, 40, 50",
                  "sectype,3,pipe,,leg", "secdata,100,10", "secoffset,1,-2", "sectype,0,beam,rect",
                  "secdata,5,6", "secoffset,origin", "secoffset,cent", "secoffset,user,,3",
                  "sectype,1,beam,l,angle", "secdata,9", "finish"}),
            0);
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  ASSERT_EQ(RCDATA.count(), 4);
  // A second SECTYPE with the same number starts afresh: the six dimensions and the USER offset of
  // the first section 1 must be gone.
  const RealConstantSet& redefined = *GRCREC(1, readSection);
  EXPECT_EQ(redefined.code, sectionL);
  EXPECT_EQ(redefined.name, "ANGLE");
  EXPECT_EQ(redefined.values, Values{9});
  EXPECT_EQ(redefined.offsetText, "");
  EXPECT_EQ(GRCREC(2, readSection)->values, (Values{40, 50}));
  const RealConstantSet& pipe = *GRCREC(3, readSection);
  EXPECT_EQ(pipe.code, sectionOfPipe);
  EXPECT_EQ(pipe.offsetText, "USER");
  // SECOFFSET with numbers alone counts as USER; they are the y and z offsets, so x stays 0.
  EXPECT_EQ(pipe.offsets, (Vector3{0, 1, -2}));
  // SECTYPE with number 0 takes the next free one, here 4 after sections 1 to 3.
  EXPECT_EQ(GRCREC(4, readSection)->code, sectionRectangle);
  // Of several SECOFFSET commands the last one holds.
  EXPECT_EQ(GRCREC(4, readSection)->offsets, (Vector3{0, 0, 3}));
}

TEST_F(AnsysPropertyCommands, ASectionCanHaveItsNodesAtItsOrigin) {
  EXPECT_EQ(read({"sectype,1,beam,i", "secdata,2,2,4,1,1,1", "secoffset,origin", "finish"}), 0);
  EXPECT_EQ(GRCREC(1, readSection)->offsetText, "ORIGIN");
  // The short form ORIG must be stored as the full word, because later code compares offsetText
  // with whole words.
  EXPECT_EQ(read({"sectype,1,beam,rectangle", "secdata,2,2", "secoffset,orig", "finish"}), 0);
  EXPECT_EQ(GRCREC(1, readSection)->offsetText, "ORIGIN");
  EXPECT_EQ(ANCMDR(), 0) << messages.text();
  EXPECT_EQ(read({"sectype,1,beam,i", "secdata,2,2,4,1,1,1", "secoffset,corner", "finish"}), 0);
  EXPECT_TRUE(messages.has("unknown location CORNER")) << messages.text();
  EXPECT_EQ(errorsOf("SECOFFSET"), 1);
}

TEST_F(AnsysPropertyCommands, ShellsHaveLayers) {
  EXPECT_EQ(read({"sectype,1,shell,,deck", "secdata,0.01,2,0,3", "secdata,0.02,2,45",
                  "secoffset,top", "sectype,2,shell", "secblock,2", " 0.5E-02  3   0.0  5",
                  "0.7E-2,3", "secblock,1", "mp,ex,1,5", "finish"}),
            0);
  const RealConstantSet& deck = *GRCREC(1, readSection);
  // A layer has four values: thickness, material, angle and number of points. Those missing at the
  // end become 0, so that the next layer still begins at a multiple of four.
  EXPECT_EQ(deck.values, (Values{0.01F, 2, 0, 3, 0.02F, 2, 45, 0}));
  EXPECT_EQ(deck.offsetText, "TOP");
  EXPECT_EQ(GRCREC(2, readSection)->values, (Values{0.005F, 3, 0, 5, 0.007F, 3, 0, 0}));
  // The line after secblock,1 is a command and no layer. It must end the block and still be read
  // as MP, which is why MP has no error.
  EXPECT_EQ(errorsOf("SECBLOCK"), 1) << "the last one has no layer";
  EXPECT_EQ(errorsOf("MP"), 0);
}

TEST_F(AnsysPropertyCommands, UnsupportedSectionsAreKeptAndTold) {
  EXPECT_EQ(read({"secdata,1", "sectype,2,beam,csolid", "secdata,7", "sectype,5,gens", "sectype",
                  "secoffset,user,1,1", "sectype,a,beam,i", "finish"}),
            0);
  EXPECT_TRUE(messages.has("Error in APSECD : No current section")) << messages.text();
  EXPECT_TRUE(messages.has("Error in APSECO : No current section"));
  EXPECT_TRUE(messages.has("Unsupported section type used CSOLID !!"));
  EXPECT_TRUE(messages.has("Unsupported section type used GENS"));
  // A section of unsupported shape is still stored as a plain set, so its SECDATA has a place to
  // go.
  EXPECT_EQ(GRCREC(2, readSection)->code, plainSet);
  EXPECT_EQ(GRCREC(2, readSection)->values, Values{7});
  EXPECT_EQ(errorsOf("SECTYPE"), 3);
}

}  // namespace
}  // namespace quandel
