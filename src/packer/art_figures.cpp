/*
 * Holds a table of small drawings as text and looks them up by name. The drawings are not plain
 * SVG: besides its usual tags they use others, such as solid, tube and shine, and colours written
 * as "kit:" with a name. Some tags bear the name of another entry, as star does in the calendar,
 * eyes and muzzle in the bear, or candle in wick. A drawing therefore has to be expanded before an
 * ordinary SVG reader can show it, and an entry's name may be used inside other drawings as well
 * as by callers.
 */
#include "packer/art_figures.h"

namespace {

// clang-format off: the drawings stand as they were drawn
const Figure Figures[] = {
    // --- riches ---
    {"coin", "yellow", 4, R"svg(
      <solid circle="0 -3 42" colour="yellow" lip="7"/>
      <circle cy="-3" r="30" fill="kit:yellow.lip" opacity=".5"/><circle cy="-1.5" r="29" fill="kit:yellow"/>
      <path d="M0 -21l5.6 12 13.4 1.4 -10 9 3 13.4 -12 -6.8 -12 6.8 3 -13.4 -10 -9 13.4 -1.4z" fill="#fff6cf" stroke="#fff6cf" stroke-width="3" stroke-linejoin="round"/>
      <shine d="M-34 -14A36 36 0 0 1 -16 -35" width="5"/>)svg"},
    {"star", "yellow", 4, R"svg(
      <solid d="M0 -43C4 -43 6 -40 8 -36L14 -21C15 -19 16 -18 18 -18L35 -16C44 -15 46 -8 40 -3L27 9C25 11 25 12 25 14L29 31C31 39 25 43 18 39L4 31C1 29 -1 29 -4 31L-18 39C-25 43 -31 39 -29 31L-25 14C-25 12 -25 11 -27 9L-40 -3C-46 -8 -44 -15 -35 -16L-18 -18C-16 -18 -15 -19 -14 -21L-8 -36C-6 -40 -4 -43 0 -43z" colour="own" lip="7"/>
      <shine d="M-28 -7L-13 -9Q-9 -10 -7 -14L-2 -27" width="6"/>)svg"},
    {"gem", "pink", 4, R"svg(
      <solid d="M-22 -32H22Q26 -32 28 -29L41 -11Q43 -7 40 -4L5 35Q0 39 -5 35L-40 -4Q-43 -7 -41 -11L-28 -29Q-26 -32 -22 -32z" colour="own" lip="6"/>
      <path d="M-16 -30L0 -8 16 -30M-40 -8H40M-14 -8L0 34 14 -8" fill="none" stroke="#fff" stroke-opacity=".5" stroke-width="3.5" stroke-linejoin="round"/>)svg"},
    {"heart", "red", 4, R"svg(
      <solid d="M0 36C-62 0 -46 -36 -20 -35 -8 -34 0 -23 0 -23 0 -23 8 -34 20 -35 46 -36 62 0 0 36z" colour="own" lip="6"/>
      <shine d="M-31 -10Q-31 -23 -20 -24" width="7"/>)svg"},
    {"bolt", "lightblue", 4, R"svg(
      <solid d="M9 -45Q12 -48 15 -46T17 -40L9 -15H27Q35 -14 31 -7L-10 41Q-14 45 -17 43T-19 37L-11 9H-28Q-36 8 -31 0z" colour="own" lip="6"/>
      <shine d="M4 -29L-17 -3" width="6"/>)svg"},
    {"endless", "lightblue", 4, R"svg(
      <bolt x="-4" y="-7" radius="42" colour="own"/>
      <g transform="translate(12 27)"><tube d="M0 0C-9 -15 -27 -12 -27 0S-9 15 0 0 27 -12 27 0 9 15 0 0z" width="9"/></g>)svg"},
    {"crown", "yellow", 4, R"svg(
      <solid d="M-36 30L-42 -14Q-42 -20 -36 -18L-20 -6 -5 -30Q0 -36 5 -30L20 -6 36 -18Q42 -20 42 -14L36 30Q0 38 -36 30z" colour="own" lip="6"/>
      <solid circle="0 12 8" colour="red" lip="2"/><solid circle="-23 11 6" colour="lightblue" lip="2"/><solid circle="23 11 6" colour="lightblue" lip="2"/>)svg"},
    {"trophy", "yellow", 4, R"svg(
      <tube d="M-26 -28Q-46 -30 -42 -12 -38 4 -20 4M26 -28Q46 -30 42 -12 38 4 20 4" width="8" colour="yellow"/>
      <solid bar="-7 8 14 22 4" colour="orange" lip="2"/><solid bar="-24 26 48 13 6" colour="wood"/>
      <solid d="M-30 -40H30Q32 14 0 17 -32 14 -30 -40z" colour="own" lip="4"/><shine d="M-20 -30Q-20 -10 -12 0" width="6"/>)svg"},
    {"ticket", "orange", 4, R"svg(
      <solid d="M-38 -26H38Q42 -26 42 -22V-9Q33 -6 33 0T42 9V22Q42 26 38 26H-38Q-42 26 -42 22V9Q-33 6 -33 0T-42 -9V-22Q-42 -26 -38 -26z" colour="own" lip="5" turn="-14"/>
      <star radius="17" rim="0" colour="cream" turn="-14"/>)svg"},
    {"piggy", "pink", 4, R"svg(
      <solid bar="-26 18 13 20 5" colour="own"/><solid bar="12 18 13 20 5" colour="own"/>
      <solid d="M14 -22L32 -32 32 -12z" colour="own" lip="2"/><solid circle="0 4 39 28" colour="own" lip="5"/>
      <solid circle="36 6 11 13" colour="own" lip="3"/><circle cx="34" cy="6" r="2.5" fill="kit:pink.lip"/><circle cx="40" cy="6" r="2.5" fill="kit:pink.lip"/>
      <circle cx="18" cy="-5" r="4.5" fill="kit:ink"/><path d="M-14 -16H6" stroke="kit:pink.lip" stroke-width="6" stroke-linecap="round"/>
      <coin x="-4" y="-32" radius="17"/>)svg"},

    // --- boosters ---
    {"screw", "red", 0, R"svg(
      <solid circle="0 -3 42" colour="own" lip="7" crest="0"/><circle cy="-3" r="42" fill="url(#steel)"/>
      <circle cy="-3" r="31" fill="none" stroke="kit:own.lip" stroke-opacity=".45" stroke-width="4"/>
      <g transform="translate(0 -3) rotate(24)" stroke-linecap="round"><path d="M-18 0H18M0 -18V18" stroke="kit:own.lip" stroke-width="13"/></g>
      <shine d="M-31 -17A34 34 0 0 1 -12 -34" width="5"/>)svg"},
    {"hammer", "red", 4, R"svg(
      <solid bar="-7 -12 14 58 7" colour="wood" turn="-38" lip="4"/>
      <solid bar="-32 -37 64 30 11" colour="own" turn="-38" lip="6"/>
      <solid bar="-34 -38 16 32 7" colour="silver" turn="-38" lip="6"/><solid bar="18 -38 16 32 7" colour="silver" turn="-38" lip="6"/>
      <shine d="M-24 -17L-6 -30" width="5"/>)svg"},
    {"broom", "orange", 4, R"svg(
      <solid bar="-6 -48 12 54 6" colour="wood" turn="32" lip="4"/>
      <solid d="M-16 -2H16Q20 -2 21 2L30 34Q31 39 26 40 0 46 -26 40 -31 39 -30 34L-21 2Q-20 -2 -16 -2z" colour="yellow" turn="32" lip="5"/>
      <solid bar="-20 -7 40 14 6" colour="own" turn="32" lip="3"/>
      <path d="M-10 14L-14 36M2 14V38M13 13L18 35" transform="rotate(32)" stroke="kit:yellow.lip" stroke-width="4.5" stroke-linecap="round"/>)svg"},
    {"rocket", "red", 4, R"svg(
      <g transform="rotate(38)"><solid d="M-10 26H10Q10 38 0 47 -10 38 -10 26z" colour="yellow" lip="0"/>
      <solid d="M-14 2L-30 16Q-32 19 -32 30 -22 25 -13 25zM14 2L30 16Q32 19 32 30 22 25 13 25z" colour="own" lip="3"/>
      <solid d="M0 -48Q22 -28 19 4 18 20 14 28H-14Q-18 20 -19 4 -22 -28 0 -48z" colour="cream" lip="3"/>
      <path d="M0 -48Q13 -36 17 -20H-17Q-13 -36 0 -48z" fill="kit:own"/>
      <circle cy="-4" r="10.5" fill="kit:own.lip"/><circle cy="-4" r="7" fill="kit:lightblue"/></g>
      <shine d="M17 -25L10 -13" width="5"/>)svg"},
    {"addhole", "lightblue", 4, R"svg(
      <solid circle="-4 -4 38" colour="own" lip="7"/><circle cx="-4" cy="-4" r="24" fill="#2f2157"/><circle cx="-4" cy="-1" r="20" fill="#44337a"/>
      <shine d="M-34 -14A32 32 0 0 1 -17 -31" width="5"/>
      <plus x="25" y="23" radius="25"/>)svg"},
    {"addbox", "blue", 4, R"svg(
      <solid bar="-15 -43 22 14 6" colour="own" lip="2"/><solid bar="-44 -34 80 62 17" colour="own" lip="7"/>
      <rect x="-37" y="-14" width="66" height="28" rx="12" fill="kit:own.lip"/>
      <g fill="#2f2157"><circle cx="-24" r="8.5"/><circle cx="-4" r="8.5"/><circle cx="16" r="8.5"/></g>
      <shine d="M-30 -25H22" width="6"/><plus x="26" y="25" radius="24"/>)svg"},
    {"plus", "green", 4, R"svg(
      <solid d="M-11 -38Q-11 -42 -7 -42H7Q11 -42 11 -38V-13H36Q40 -13 40 -9V5Q40 9 36 9H11V34Q11 38 7 38H-7Q-11 38 -11 34V9H-36Q-40 9 -40 5V-9Q-40 -13 -36 -13H-11z" colour="own" lip="6"/>)svg"},

    // --- presents ---
    {"gift", "pink", 4, R"svg(
      <solid bar="-34 -8 68 46 9" colour="own" lip="6"/><solid bar="-9 -8 18 46 0" colour="yellow" lip="0"/>
      <path d="M0 -26C-10 -52 -34 -46 -28 -32 -25 -24 -8 -24 0 -26 8 -24 25 -24 28 -32 34 -46 10 -52 0 -26z" fill="none" stroke="kit:ink" stroke-width="18"/>
      <path d="M0 -26C-10 -52 -34 -46 -28 -32 -25 -24 -8 -24 0 -26 8 -24 25 -24 28 -32 34 -46 10 -52 0 -26z" fill="kit:yellow.lip" stroke="kit:yellow.face" stroke-width="10"/>
      <solid bar="-41 -26 82 22 9" colour="own" lip="4"/><solid bar="-10 -26 20 22 0" colour="yellow" lip="3"/>
      <shine d="M-31 -18H-20" width="5"/>)svg"},
    {"giftopen", "pink", 4, R"svg(
      <solid bar="-42 -42 82 20 9" colour="own" turn="-14" lip="4"/><solid bar="-10 -42 20 20 0" colour="yellow" turn="-14" lip="3"/>
      <solid bar="-34 -6 68 44 9" colour="own" lip="6"/><solid bar="-9 -6 18 44 0" colour="yellow" lip="0"/>
      <path d="M-30 -6H30L24 6H-24z" fill="#2f2157" opacity=".75"/><star y="-14" radius="20"/>)svg"},
    {"chest", "wood", 4, R"svg(
      <solid bar="-41 -6 82 44 10" colour="own" lip="5"/>
      <solid d="M-41 -4V-12Q-41 -38 -14 -38H14Q41 -38 41 -12V-4z" colour="own" lip="4"/>
      <solid d="M-28 -36H-16V38H-28zM16 -36H28V38H16z" colour="yellow" lip="3"/>
      <solid bar="-11 -10 22 24 7" colour="yellow" lip="4"/><circle cy="0" r="4.5" fill="kit:ink"/><rect x="-2" y="0" width="4" height="9" rx="2" fill="kit:ink"/>)svg"},
    {"chestopen", "wood", 4, R"svg(
      <solid d="M-41 -14V-22Q-41 -44 -14 -44H14Q41 -44 41 -22V-14z" colour="own" lip="2"/>
      <solid d="M-28 -43H-16V-14H-28zM16 -43H28V-14H16z" colour="yellow" lip="0"/>
      <path d="M-37 -16H37V2H-37z" fill="#2f2157"/>
      <coin x="-17" y="-6" radius="15" rim="2"/><coin x="17" y="-6" radius="15" rim="2"/><gem x="0" y="-12" radius="17" rim="2"/>
      <solid bar="-41 2 82 36 9" colour="own" lip="5"/><solid d="M-28 2H-16V38H-28zM16 2H28V38H16z" colour="yellow" lip="3"/>
      <solid bar="-10 0 20 19 7" colour="yellow" lip="3"/>)svg"},
    {"bag", "orange", 4, R"svg(
      <tube d="M-18 -8V-22Q-18 -38 0 -38T18 -22V-8" width="9" colour="cream"/>
      <solid d="M-36 -16H36Q41 -16 40 -11L34 32Q33 37 28 37H-28Q-33 37 -34 32L-40 -11Q-41 -16 -36 -16z" colour="own" lip="6"/><shine d="M-29 -6H10" width="6"/>)svg"},

    // --- places ---
    {"house", "red", 4, R"svg(
      <solid bar="-31 -8 62 46 8" colour="cream" lip="4"/><solid d="M-9 38V18Q-9 9 0 9T9 18V38z" colour="wood" lip="0"/>
      <solid d="M-6 -40Q0 -45 6 -40L43 -8Q47 -1 39 0H-39Q-47 -1 -43 -8z" colour="own" lip="5"/><shine d="M-24 -14L-4 -31" width="6"/>)svg"},
    {"podium", "yellow", 4, R"svg(
      <solid bar="-43 -2 28 40 7" colour="lightblue" lip="4"/><solid bar="15 8 28 30 7" colour="orange" lip="4"/>
      <solid bar="-15 -22 30 60 7" colour="own" lip="4"/><star y="-30" radius="19" colour="cream"/>)svg"},
    {"calendar", "red", 4, R"svg(
      <solid bar="-37 -32 74 70 13" colour="cream" lip="5"/><path d="M-37 -10V-20Q-37 -32 -24 -32H24Q37 -32 37 -20V-10z" fill="kit:own"/>
      <solid bar="-24 -43 11 20 5" colour="silver" lip="2"/><solid bar="13 -43 11 20 5" colour="silver" lip="2"/>
      <star y="14" radius="20" rim="0"/>)svg"},
    {"wheel", "red", 4, R"svg(
      <solid circle="0 0 40" colour="yellow" lip="6"/><g transform="scale(.32)"><path d="M0 0V-100A100 100 0 0 1 86.6 -50z" fill="kit:red"/><path d="M0 0L86.6 -50A100 100 0 0 1 86.6 50z" fill="kit:cream"/><path d="M0 0L86.6 50A100 100 0 0 1 0 100z" fill="kit:lightblue"/><path d="M0 0V100A100 100 0 0 1 -86.6 50z" fill="kit:cream"/><path d="M0 0L-86.6 50A100 100 0 0 1 -86.6 -50z" fill="kit:purple"/><path d="M0 0L-86.6 -50A100 100 0 0 1 0 -100z" fill="kit:cream"/></g>
      <solid circle="0 0 9" colour="yellow" lip="3"/><solid d="M-10 -46H10L0 -26z" colour="red" lip="2"/>)svg"},
    {"pinball", "purple", 4, R"svg(
      <solid bar="-46 6 44 15 7" turn="26" colour="own" lip="4"/><solid bar="2 6 44 15 7" turn="-26" colour="own" lip="4"/>
      <solid circle="0 -16 25" colour="silver" lip="5" crest="0"/><circle cy="-16" r="25" fill="url(#steel)"/><shine d="M-16 -22A17 17 0 0 1 -5 -33" width="5.5"/>)svg"},
    {"target", "red", 4, R"svg(
      <solid circle="0 0 40" colour="own" lip="6"/><circle r="28" fill="kit:cream"/><circle r="17" fill="kit:own"/><circle r="7" fill="kit:cream"/>)svg"},

    // --- signs on buttons: white, with the rim of letters ---
    {"pause", "white", 0,
     R"svg(<solid bar="-27 -32 20 62 9" colour="own"/><solid bar="7 -32 20 62 9" colour="own"/>)svg"},
    {"eye", "white", 0, R"svg(
      <solid d="M0 -27Q26 -27 42 -4 44 -1 42 2 26 25 0 25T-42 2Q-44 -1 -42 -4 -26 -27 0 -27z" colour="own"/>
      <circle cy="-1" r="17" fill="kit:lilac"/><circle cy="-1" r="9" fill="kit:ink"/><circle cx="5" cy="-6" r="4" fill="#fff"/>)svg"},
    {"cross", "white", 0,
     R"svg(<solid d="M-31 -20Q-36 -25 -31 -30L-29 -32Q-24 -37 -19 -32L0 -13 19 -32Q24 -37 29 -32L31 -30Q36 -25 31 -20L12 -1 31 18Q36 23 31 28L29 30Q24 35 19 30L0 11 -19 30Q-24 35 -29 30L-31 28Q-36 23 -31 18L-12 -1z" colour="own"/>)svg"},
    {"check", "white", 0,
     R"svg(<solid d="M-36 -2Q-41 -8 -35 -14T-22 -14L-10 -2 21 -31Q28 -37 34 -30T34 -17L-3 20Q-10 26 -17 19z" colour="own"/>)svg"},
    {"arrow", "white", 0,
     R"svg(<solid d="M-36 -12H0V-26Q0 -36 9 -30L38 -6Q44 0 38 6L9 30Q0 36 0 26V12H-36Q-42 12 -42 6V-6Q-42 -12 -36 -12z" colour="own"/>)svg"},
    {"chevron", "white", 0,
     R"svg(<solid d="M-16 -26Q-22 -33 -15 -39T0 -38L28 -8Q35 0 28 8L0 38Q-8 45 -15 39T-16 26L8 0z" colour="own"/>)svg"},
    {"film", "white", 0,
     R"svg(<solid bar="-42 -32 84 62 15" colour="own"/><path d="M-11 -16Q-11 -22 -6 -19L16 -5Q21 -1 16 3L-6 17Q-11 20 -11 14z" fill="kit:orange.face" stroke="kit:orange.face" stroke-width="4"/>)svg"},
    {"gear", "white", 0,
     R"svg(<solid d="M-7 -30L-7 -41L7 -41L7 -30L15 -27L23 -35L33 -25L25 -17L28 -9L39 -9L39 5L28 5L25 13L33 21L23 31L15 23L7 26L7 37L-7 37L-7 26L-15 23L-23 31L-33 21L-25 13L-28 5L-39 5L-39 -9L-28 -9L-25 -17L-33 -25L-23 -35L-15 -27z" colour="own"/><circle cy="-2" r="12" fill="kit:lightblue.lip"/>)svg"},
    {"again", "white", 0,
     R"svg(<solid d="M31 -35Q37 -38 37 -31V-8Q37 -3 32 -3H9Q2 -3 7 -9L13 -15A21 21 0 1 0 20 10Q22 4 29 6T35 15A36 36 0 1 1 24 -26z" colour="own"/>)svg"},
    {"note", "white", 0,
     R"svg(<solid d="M-14 -28Q-14 -33 -9 -34L27 -41Q33 -42 33 -36V19A14 12 0 1 1 22 8V-18L-3 -13V27A14 12 0 1 1 -14 16z" colour="own"/>)svg"},
    {"speaker", "white", 0,
     R"svg(<solid d="M-36 -14H-22L-2 -32Q6 -38 6 -28V28Q6 38 -2 32L-22 14H-36Q-42 14 -42 8V-8Q-42 -14 -36 -14z" colour="own"/><path d="M18 -14Q27 0 18 14M29 -26Q46 0 29 26" fill="none" stroke="#fff" stroke-width="9" stroke-linecap="round"/>)svg"},
    {"buzz", "white", 0,
     R"svg(<solid bar="-19 -38 38 74 10" colour="own"/><rect x="-11" y="-27" width="22" height="42" rx="3" fill="kit:lilac.face"/><path d="M-31 -18V18M31 -18V18M-43 -9V9M43 -9V9" stroke="#fff" stroke-width="7" stroke-linecap="round"/>)svg"},
    {"bell", "white", 0,
     R"svg(<solid circle="0 31 10" colour="own"/><solid d="M0 -42Q6 -42 7 -36 28 -30 28 -4 28 12 37 20 40 26 33 26H-33Q-40 26 -37 20 -28 12 -28 -4 -28 -30 -7 -36 -6 -42 0 -42z" colour="own"/>)svg"},
    {"globe", "white", 0, R"svg(<solid circle="0 -1 40" colour="own"/><path d="M0 -40V38M-39 -1H39M-33 -21H33M-33 19H33M0 -40Q-34 -1 0 38Q34 -1 0 -40" fill="none" stroke="kit:lightblue.lip" stroke-width="5"/>)svg"},
    {"mail", "white", 0,
     R"svg(<solid bar="-42 -31 84 60 12" colour="own"/><path d="M-32 -20L0 5 32 -20" fill="none" stroke="kit:lilac.face" stroke-width="8" stroke-linecap="round" stroke-linejoin="round"/>)svg"},
    {"lock", "yellow", 4, R"svg(
      <tube d="M-18 -4V-18Q-18 -36 0 -36T18 -18V-4" width="11" colour="silver"/>
      <solid bar="-32 -10 64 46 13" colour="own" lip="6"/><circle cy="9" r="7" fill="kit:ink"/><rect x="-3" y="9" width="6" height="15" rx="3" fill="kit:ink"/>)svg"},
    {"key", "yellow", 4, R"svg(
      <g transform="rotate(45)"><solid bar="-5 -6 12 50 4" colour="own" lip="3"/><solid bar="2 20 20 10 4" colour="own" lip="3"/><solid bar="2 34 16 10 4" colour="own" lip="3"/>
      <solid d="M0 -46A22 22 0 1 1 -.1 -46zM0 -33A9 9 0 1 0 .1 -33z" colour="own" lip="3"/></g>)svg"},
    {"clock", "lightblue", 4, R"svg(
      <solid bar="-8 -47 16 14 5" colour="own" lip="2"/><solid circle="0 0 38" colour="own" lip="6"/><circle r="27" fill="kit:cream"/>
      <path d="M0 -16V1L11 8" fill="none" stroke="kit:ink" stroke-width="7" stroke-linecap="round" stroke-linejoin="round"/>)svg"},
    {"info", "lightblue", 4,
     R"svg(<solid circle="0 0 40" colour="own" lip="6"/><circle cy="-19" r="7" fill="#fff"/><rect x="-6.5" y="-7" width="13" height="33" rx="6.5" fill="#fff"/>)svg"},
    {"noads", "cream", 4, R"svg(
      <solid bar="-40 -24 68 50 12" colour="own" lip="5"/><path d="M-17 -12L7 1 -17 14z" fill="kit:orange.face" stroke="kit:orange.face" stroke-width="7" stroke-linejoin="round"/>
      <nope x="21" y="17" radius="29"/>)svg"},
    {"nope", "red", 5,
     R"svg(<solid circle="0 0 42" colour="own" lip="6"/><rect x="-26" y="-8" width="52" height="16" rx="8" fill="#fff"/>)svg"},
    {"thumb", "yellow", 4, R"svg(
      <solid bar="-41 -4 20 42 7" colour="blue" lip="4"/>
      <solid d="M-16 0L-1 -18 2 -38Q5 -46 13 -42 21 -37 18 -24L15 -12H32Q43 -11 41 -1L35 28Q32 38 22 38H-6Q-16 37 -16 30z" colour="own" lip="5"/><path d="M28 3H39M26 15H37M24 27H34" stroke="kit:own.lip" stroke-width="4" stroke-linecap="round"/>)svg"},
    {"wifi", "lightblue", 4, R"svg(
      <g fill="none" stroke-linecap="round"><tube d="M-36 -10Q0 -42 36 -10M-21 8Q0 -11 21 8" width="11" colour="own"/></g>
      <solid circle="0 25 9" colour="own" lip="3"/>)svg"},
    {"hand", "cream", 4, R"svg(
      <solid d="M-10 -38Q-10 -47 -1 -47T8 -38V-12L27 -8Q38 -5 37 7L34 28Q32 43 17 43H3Q-7 43 -14 34L-33 9Q-38 1 -31 -4T-17 -3L-10 4z" colour="own" lip="5"/>
      <path d="M9 -10V4M19 -8V5M28 -5V6" stroke="kit:cream.lip" stroke-width="4" stroke-linecap="round"/>)svg"},
    {"flame", "red", 4, R"svg(
      <solid d="M2 -46Q6 -28 20 -17 37 -2 35 14 32 40 0 40T-35 14Q-36 -2 -23 -16 -20 -8 -14 -6 -12 -32 2 -46z" colour="own" lip="4"/>
      <path d="M1 -10Q4 2 13 9 20 17 17 24 14 36 0 36T-17 24Q-18 14 -9 8 -1 2 1 -10z" fill="kit:yellow"/>)svg"},
    {"imp", "red", 4, R"svg(
      <solid d="M-30 -12Q-46 -26 -38 -46 -28 -32 -12 -32zM30 -12Q46 -26 38 -46 28 -32 12 -32z" colour="cream" lip="3"/>
      <solid circle="0 4 36 34" colour="own" lip="6"/>
      <path d="M-25 -8L-7 0Q-8 14 -17 12T-25 -8zM25 -8L7 0Q8 14 17 12T25 -8z" fill="#fff"/><circle cx="-14" cy="4" r="4.5" fill="kit:ink"/><circle cx="14" cy="4" r="4.5" fill="kit:ink"/>
      <path d="M-17 18Q0 24 17 18 12 32 0 32T-17 18z" fill="kit:ink"/><path d="M-10 20L-5 27 0 21zM10 20L5 27 0 21z" fill="#fff"/>)svg"},
    {"medal", "yellow", 4, R"svg(
      <solid d="M-24 -46H-4L8 -6H-12zM24 -46H4L-8 -6H12z" colour="blue" lip="2"/>
      <solid circle="0 12 31" colour="own" lip="6"/><circle cy="13" r="21" fill="kit:own.lip" opacity=".5"/><star y="12" radius="20" rim="0" colour="own"/>
      <shine d="M-24 4A25 25 0 0 1 -13 -10" width="5"/>)svg"},
    // the game's little candle, whose face tells how things stand
    {"candle", "yellow", 0, R"svg(
      <solid bar="-25 -11 50 47 17" colour="own" lip="4"/><solid bar="-28 -4.5 56 9 4.5" y="28" turn="-5" colour="orange" lip="3"/>
      <circle cx="-17" cy="12" r="4" fill="kit:red.light" opacity=".8"/><circle cx="17" cy="12" r="4" fill="kit:red.light" opacity=".8"/>
      <solid bar="-33 35 66 11 5" colour="own" lip="3"/>)svg"},
    {"candlelight", "orange", 0, R"svg(
      <solid d="M2 -48C6 -38 15 -34 15 -23 15 -14 8 -10 0 -10S-15 -14 -15 -23C-15 -29 -11 -32 -8 -37 -6 -34 -4 -33 -3 -33 -4 -39 -2 -44 2 -48z" colour="own" lip="0"/>
      <path d="M1 -30Q2 -25 6 -21 8 -12 0 -11T-6 -20Q-1 -23 1 -30z" fill="kit:yellow.light"/>)svg"},
    {"wick", "yellow", 3.5, R"svg(
      <candlelight/><solid circle="-30 16 7" colour="own" lip="3"/><solid circle="30 14 7" colour="own" lip="3"/><candle/>
      <circle cx="-10" cy="5" r="4.6" fill="kit:ink"/><circle cx="10" cy="5" r="4.6" fill="kit:ink"/><circle cx="-8.5" cy="3.5" r="1.7" fill="#fff"/><circle cx="11.5" cy="3.5" r="1.7" fill="#fff"/>
      <path d="M-7 12Q0 21 7 12z" fill="kit:ink" stroke="kit:ink" stroke-width="2.5" stroke-linejoin="round"/>)svg"},
    {"wicksad", "yellow", 3.5, R"svg(
      <path d="M0 -12V-18" stroke="kit:ink" stroke-width="5" stroke-linecap="round"/><path d="M0 -23C-9 -28 8 -33 0 -39S5 -46 3 -48" fill="none" stroke="#b3a3dc" stroke-width="4.500" stroke-linecap="round"/>
      <solid circle="-28 24 7" colour="own" lip="3"/><solid circle="28 23 7" colour="own" lip="3"/><candle/>
      <circle cx="-10" cy="6" r="4.6" fill="kit:ink"/><circle cx="10" cy="6" r="4.6" fill="kit:ink"/><circle cx="-8.5" cy="4.5" r="1.7" fill="#fff"/><circle cx="11.5" cy="4.5" r="1.7" fill="#fff"/>
      <path d="M-16 -2L-7 -5.500M16 -2L7 -5.500M-6 18Q0 11.500 6 18" fill="none" stroke="kit:ink" stroke-width="3" stroke-linecap="round"/>
      <path d="M17 9Q22 16 17 18.500 12 16 17 9z" fill="kit:lightblue.light" stroke="kit:blue.face" stroke-width="1.500"/>)svg"},
    // the same candle as large as life, in pieces that move: body, flame, faces, and what it works with
    {"waxbody", "yellow", 0, R"svg(
      <solid bar="-84 84 168 34 16" colour="orange" lip="7"/><path d="M-70 93H-28" stroke="#fff" stroke-opacity=".6" stroke-width="6" stroke-linecap="round"/>
      <solid d="M-62 60C-66 20 -66 -10 -60 -38 -54 -62 -30 -66 0 -66S54 -62 60 -38C66 -10 66 20 62 60 60 88 40 94 0 94S-60 88 -62 60z" colour="own" lip="6"/>
      <path d="M-57 -38C-52 -60 -30 -64 0 -64S52 -60 57 -38C60 -24 52 -16 46 -20 40 -26 36 -34 28 -32 20 -30 22 -14 12 -14 2 -14 4 -30 -6 -32 -16 -34 -16 -24 -26 -24 -36 -24 -36 -34 -44 -32 -50 -30 -60 -26 -57 -38z" fill="#fff3ae"/>
      <path d="M-40 -50Q-34 -57 -20 -58" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round"/>
      <path d="M63 -4C67 30 65 60 60 76 54 88 30 93 0 93 34 86 50 66 54 30 56 16 60 6 63 -4z" fill="kit:own.lip" opacity=".38"/>
      <solid bar="-68 -8 136 16 8" y="58" turn="-5" colour="orange" lip="5"/><solid bar="-66 -8 132 16 8" y="77" turn="-5" colour="orange" lip="5"/>
      <ellipse cx="-42" cy="22" rx="11" ry="8" fill="kit:red.light" opacity=".75"/><ellipse cx="42" cy="22" rx="11" ry="8" fill="kit:red.light" opacity=".75"/>)svg"},
    {"waxflame", "orange", 0, R"svg(
      <solid d="M6 -78C14 -52 40 -40 40 -6 40 24 22 38 0 38S-40 24 -40 -4C-40 -22 -28 -32 -22 -48 -14 -40 -10 -32 -8 -30 -12 -48 -6 -66 6 -78z" colour="own" lip="0"/>
      <path d="M4 -34C8 -18 22 -10 22 8 22 26 12 34 0 34S-22 26 -20 8C-18 -2 -10 -8 -6 -14 0 -10 4 -22 4 -34z" fill="kit:yellow.light"/><path d="M2 0Q10 10 10 20 8 32 0 32T-9 20Q-8 12 2 0z" fill="#fffbe6"/>)svg"},
    {"waxlaugh", "red", 0, R"svg(
      <path d="M-17 21Q0 27 17 21 15 44 0 44T-17 21z" fill="kit:ink" stroke="kit:ink" stroke-width="4" stroke-linejoin="round"/><path d="M-10 36Q0 29 10 36 6 43 0 43T-10 36z" fill="kit:own.light"/><path d="M-12 23.5Q0 28 12 23.5L11 28Q0 31 -11 28z" fill="#fff"/>)svg"},
    {"waxglad", "yellow", 0, R"svg(
      <path d="M-34 6Q-23 -14 -12 6M12 6Q23 -14 34 6" fill="none" stroke="kit:ink" stroke-width="7" stroke-linecap="round"/><waxlaugh/>)svg"},
    {"waxawake", "yellow", 0, R"svg(
      <path d="M-34 -21Q-24 -28 -14 -23M14 -23Q24 -28 34 -21" fill="none" stroke="kit:own.lip" stroke-width="6" stroke-linecap="round"/><ellipse cx="-22" cy="2" rx="11" ry="14" fill="kit:ink"/><ellipse cx="22" cy="2" rx="11" ry="14" fill="kit:ink"/>
      <circle cx="-18" cy="-4" r="5" fill="#fff"/><circle cx="26" cy="-4" r="5" fill="#fff"/><circle cx="-26" cy="8" r="2.4" fill="#fff"/><circle cx="18" cy="8" r="2.4" fill="#fff"/><waxlaugh/>)svg"},
    {"screwdriver", "red", 0, R"svg(
      <solid bar="-5 -70 10 50 2" colour="silver" lip="0"/><path d="M-8 -66L-5 -80H5L8 -66z" fill="kit:silver.lip"/><solid bar="-11 -24 22 50 10" colour="own" lip="0"/>
      <path d="M-4 -16V14M4 -16V14" stroke="kit:own.lip" stroke-width="3.5" stroke-linecap="round"/><path d="M-7 -14V8" stroke="#fff" stroke-opacity=".5" stroke-width="3" stroke-linecap="round"/>)svg"},
    {"pointer", "red", 4, R"svg(
      <solid d="M-30 -38Q-34 -46 -24 -46H24Q34 -46 30 -38L6 38Q0 48 -6 38z" colour="own" lip="5"/><solid circle="0 -26 10" colour="yellow" lip="3"/>)svg"},

    // --- faces of players: eyes and a few shapes make an animal ---
    {"eyes", "night", 0,
     R"svg(<circle cx="-15" cy="-2" r="6" fill="kit:ink"/><circle cx="15" cy="-2" r="6" fill="kit:ink"/><circle cx="-13" cy="-4" r="2.200" fill="#fff"/><circle cx="17" cy="-4" r="2.200" fill="#fff"/>)svg"},
    {"muzzle", "cream", 0,
     R"svg(<ellipse cy="15" rx="17" ry="13" fill="kit:own"/><ellipse cy="9" rx="6" ry="4.5" fill="kit:ink"/><path d="M-8 17Q-4 22 0 17 4 22 8 17" fill="none" stroke="kit:ink" stroke-width="3" stroke-linecap="round"/>)svg"},
    {"fox", "orange", 4,
     R"svg(<solid d="M-36 6L-38 -40 -8 -26zM36 6L38 -40 8 -26z" colour="own" lip="2"/><solid d="M0 -30Q38 -30 40 4 30 32 0 38 -30 32 -40 4 -38 -30 0 -30z" colour="own"/><path d="M-38 8Q-16 4 0 20 16 4 38 8 28 32 0 37 -28 32 -38 8z" fill="kit:cream"/><eyes/><ellipse cy="20" rx="6" ry="5" fill="kit:ink"/>)svg"},
    {"bear", "wood", 4,
     R"svg(<solid circle="-27 -26 13" colour="own" lip="2"/><solid circle="27 -26 13" colour="own" lip="2"/><solid circle="0 3 38 35" colour="own"/><eyes/><muzzle/>)svg"},
    {"panda", "white", 4,
     R"svg(<solid circle="-27 -26 13" colour="night" lip="2"/><solid circle="27 -26 13" colour="night" lip="2"/><solid circle="0 3 38 35" colour="own"/><ellipse cx="-16" cy="-1" rx="11" ry="13" fill="kit:night" transform="rotate(20 -16 -1)"/><ellipse cx="16" cy="-1" rx="11" ry="13" fill="kit:night" transform="rotate(-20 16 -1)"/><circle cx="-14" cy="-2" r="4.5" fill="#fff"/><circle cx="14" cy="-2" r="4.5" fill="#fff"/><muzzle colour="white"/>)svg"},
    {"rabbit", "pink", 4,
     R"svg(<solid bar="-27 -48 19 46 9" colour="own" lip="2"/><solid bar="8 -48 19 46 9" colour="own" lip="2"/><rect x="-21" y="-40" width="7" height="28" rx="3.5" fill="kit:cream"/><rect x="14" y="-40" width="7" height="28" rx="3.5" fill="kit:cream"/><solid circle="0 8 35 30" colour="own"/><g transform="translate(0 5)"><eyes/><muzzle/></g>)svg"},
    {"cat", "gray", 4,
     R"svg(<solid d="M-36 0L-34 -40Q-20 -36 -8 -24zM36 0L34 -40Q20 -36 8 -24z" colour="own" lip="2"/><solid circle="0 4 39 33" colour="own"/><path d="M-5 -28L0 -12 5 -28zM-18 -25L-12 -13 -9 -27zM18 -25L12 -13 9 -27z" fill="kit:own.lip"/><eyes/><muzzle/>)svg"},
    {"frog", "green", 4,
     R"svg(<solid circle="-20 -24 15" colour="own" lip="2"/><solid circle="20 -24 15" colour="own" lip="2"/><solid circle="0 6 41 31" colour="own"/><circle cx="-20" cy="-25" r="9" fill="#fff"/><circle cx="20" cy="-25" r="9" fill="#fff"/><circle cx="-19" cy="-24" r="5" fill="kit:ink"/><circle cx="21" cy="-24" r="5" fill="kit:ink"/><path d="M-22 8Q0 28 22 8" fill="none" stroke="kit:ink" stroke-width="4.5" stroke-linecap="round"/><circle cx="-29" cy="8" r="6" fill="kit:pink.face" opacity=".7"/><circle cx="29" cy="8" r="6" fill="kit:pink.face" opacity=".7"/>)svg"},
    {"chick", "yellow", 4,
     R"svg(<solid d="M-4 -32Q-14 -46 0 -44 8 -52 10 -32z" colour="own" lip="2"/><solid circle="0 3 37 36" colour="own"/><eyes/><solid d="M-11 8Q0 0 11 8 6 20 0 20T-11 8z" colour="orange" lip="2"/><circle cx="-26" cy="10" r="6" fill="kit:orange.face" opacity=".6"/><circle cx="26" cy="10" r="6" fill="kit:orange.face" opacity=".6"/>)svg"},
    {"owl", "purple", 4,
     R"svg(<solid d="M-34 -44Q-14 -34 0 -34T34 -44Q42 -20 39 6 36 39 0 39T-39 6Q-42 -20 -34 -44z" colour="own"/><circle cx="-16" cy="-6" r="16" fill="kit:cream"/><circle cx="16" cy="-6" r="16" fill="kit:cream"/><circle cx="-14" cy="-6" r="7.5" fill="kit:ink"/><circle cx="14" cy="-6" r="7.5" fill="kit:ink"/><circle cx="-12" cy="-9" r="2.5" fill="#fff"/><circle cx="16" cy="-9" r="2.5" fill="#fff"/><solid d="M-7 4H7L0 17z" colour="orange" lip="2"/>)svg"},
    {"penguin",
     "blue", 4, R"svg(<solid circle="0 1 38 38" colour="own"/><path d="M0 -10Q8 -24 20 -20 32 -14 29 8 24 34 0 34T-29 8Q-32 -14 -20 -20 -8 -24 0 -10z" fill="kit:white"/><eyes/><solid d="M-10 6Q0 0 10 6 6 17 0 17T-10 6z" colour="orange" lip="2"/>)svg"},
    {"pig", "pink", 4,
     R"svg(<solid d="M-36 -4L-34 -36Q-18 -34 -8 -24zM36 -4L34 -36Q18 -34 8 -24z" colour="own" lip="2"/><solid circle="0 4 38 34" colour="own"/><eyes/><solid circle="0 14 15 11" colour="own" lip="2"/><ellipse cx="-5" cy="14" rx="3" ry="4.5" fill="kit:pink.lip"/><ellipse cx="5" cy="14" rx="3" ry="4.5" fill="kit:pink.lip"/>)svg"},
    {"robot", "lightblue", 4,
     R"svg(<solid bar="-3 -46 6 16 3" colour="silver" lip="0"/><solid circle="0 -42 7" colour="red" lip="2"/><solid bar="-45 -8 12 22 5" colour="silver" lip="2"/><solid bar="33 -8 12 22 5" colour="silver" lip="2"/><solid bar="-37 -32 74 68 20" colour="own"/><rect x="-28" y="-19" width="56" height="38" rx="14" fill="kit:night"/><circle cx="-13" cy="-3" r="6.5" fill="kit:yellow.light"/><circle cx="13" cy="-3" r="6.5" fill="kit:yellow.light"/><path d="M-8 10Q0 15 8 10" fill="none" stroke="kit:yellow.light" stroke-width="3.5" stroke-linecap="round"/>)svg"},
    {"monkey", "brown", 4,
     R"svg(<solid circle="-36 2 11" colour="own" lip="2"/><solid circle="36 2 11" colour="own" lip="2"/><solid circle="0 0 35 37" colour="own"/><path d="M0 -12Q8 -22 18 -18 30 -10 24 8 30 30 0 32 -30 30 -24 8 -30 -10 -18 -18 -8 -22 0 -12z" fill="kit:cream"/><eyes/><path d="M-12 16Q0 27 12 16" fill="none" stroke="kit:ink" stroke-width="4" stroke-linecap="round"/><ellipse cy="9" rx="4" ry="2.5" fill="kit:brown.face"/>)svg"},
};
// clang-format on

}  // namespace

// Gives a pointer into the constant table, not a copy. It stays valid as long as the program runs,
// and the caller neither frees it nor changes what it points to. The name has to match exactly,
// with small letters as in the table: "star" is found, "Star" is not.
const Figure* figureNamed(const std::string& name) {
  // Goes through the table from the top, so entries need no particular order and can be grouped by
  // theme. Each search costs up to the whole length of the table, which matters to a caller who
  // asks for the same figure again and again. The reference avoids copying an entry on each step.
  for (const Figure& figure : Figures) {
    // The first match ends the search. If a name stood in the table twice, the later drawing could
    // not be reached through here. The address is that of the table's own entry, because the loop
    // runs over references; with a copy it would point to something gone after the return.
    if (name == figure.name) return &figure;
  }
  // An unknown name, an empty one included as long as no entry is called so, gives a null pointer
  // instead of an error. The caller has to test for it before using the figure, and can thereby
  // also ask whether a name, such as that of a tag, belongs to a figure at all.
  return nullptr;
}
