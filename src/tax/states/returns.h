// The income tax returns of the states, one procedure each in a file of its own.
//
// A return is written like its form, over the steps of state_return.h and steps.h:
//
//     src/tax/states/illinois.cpp           the return; its first lines name the form, and what the
//                                           return leaves out or the planner enters
//     data/states/illinois.tsv              rates, limits and amounts by year
//                                           (core/tables/year_tables.h)
//     tests/tax/states/returns/illinois.tsv returns worked by hand
//
// It is declared below, and named in the state's row of jurisdictions.cpp. Planners choose the
// state from the list "state" in data/choice-lists.tsv. What they read of it: data/state-groups.tsv
// names the inputs (lines 243 to 253; list only those that the return reads) and results,
// data/help/state-notes.tsv tells what is computed, and F9 finds that by the topic of the state in
// entry/input_form_help.cpp, which data/help/topics.tsv leads to the state's heading.
//
// A return starts with all its results at 0, is computed anew in every pass, and keeps nothing but
// what it hands on by StateReturn::CarryOn. It leaves the tax on Line::StateIncomeTax, a local one
// on Line::LocalIncomeTax, and the state's income on the line that its row names.
#pragma once

namespace zintra {

struct StateReturn;

void ComputeAlabamaTax(StateReturn& state);
void ComputeArizonaTax(StateReturn& state);
void ComputeArkansasTax(StateReturn& state);
void ComputeCaliforniaTax(StateReturn& state);
void ComputeColoradoTax(StateReturn& state);
void ComputeConnecticutTax(StateReturn& state);
void ComputeDelawareTax(StateReturn& state);
void ComputeDistrictOfColumbiaTax(StateReturn& state);
void ComputeGeorgiaTax(StateReturn& state);
void ComputeHawaiiTax(StateReturn& state);
void ComputeIdahoTax(StateReturn& state);
void ComputeIllinoisTax(StateReturn& state);
void ComputeIndianaTax(StateReturn& state);
void ComputeIowaTax(StateReturn& state);
void ComputeKansasTax(StateReturn& state);
void ComputeKentuckyTax(StateReturn& state);
void ComputeLouisianaTax(StateReturn& state);
void ComputeMaineTax(StateReturn& state);
void ComputeMarylandTax(StateReturn& state);
void ComputeMassachusettsTax(StateReturn& state);
void ComputeMichiganTax(StateReturn& state);
void ComputeMinnesotaTax(StateReturn& state);
void ComputeMississippiTax(StateReturn& state);
void ComputeMissouriTax(StateReturn& state);
void ComputeMontanaTax(StateReturn& state);
void ComputeNebraskaTax(StateReturn& state);
void ComputeNewJerseyTax(StateReturn& state);
void ComputeNewMexicoTax(StateReturn& state);
void ComputeNewYorkTax(StateReturn& state);
void ComputeNorthCarolinaTax(StateReturn& state);
void ComputeNorthDakotaTax(StateReturn& state);
void ComputeOhioTax(StateReturn& state);
void ComputeOklahomaTax(StateReturn& state);
void ComputeOregonTax(StateReturn& state);
void ComputePennsylvaniaTax(StateReturn& state);
void ComputeRhodeIslandTax(StateReturn& state);
void ComputeSouthCarolinaTax(StateReturn& state);
void ComputeTennesseeTax(StateReturn& state);
void ComputeUtahTax(StateReturn& state);
void ComputeVermontTax(StateReturn& state);
void ComputeVirginiaTax(StateReturn& state);
void ComputeWestVirginiaTax(StateReturn& state);
void ComputeWisconsinTax(StateReturn& state);

}  // namespace zintra
