/*
 * Holds the data behind the style popup: which elements it accepts, and which properties and
 * values its lists offer. Small helpers expand strings of words into arrays once, when the module
 * loads. Order matters in the property table, since the lists show the entries as they stand and a
 * row without a value starts at the first one.
 */
import { FontFamilyList } from "#richtext/styles";

/**
 * Splits at runs of whitespace, line breaks included, so a long list can wrap in the source. The
 * text must not start or end with whitespace, which would add an empty entry.
 */
const words = (text: string) => text.split(/\s+/);
/**
 * Turns "8 9" into "8px" and "9px". Fractions such as 13.5px aren't in the tables, and the form
 * adds them to a row when an element has them.
 */
const pixels = (text: string) => words(text).map((size) => `${size}px`);

/** The elements that can be styled. Inline ones count too, so this is nearly every HTML element. */
export const BlockElementTags = new Set(
  words(`DIV P H1 H2 H3 H4 H5 H6 SECTION ARTICLE HEADER FOOTER NAV ASIDE MAIN FIGURE FIGCAPTION BLOCKQUOTE UL OL LI DL
    DT DD PRE HR ADDRESS TABLE THEAD TBODY TFOOT TR TH TD CAPTION FORM FIELDSET LEGEND DETAILS SUMMARY MENU DIALOG
    IFRAME CANVAS VIDEO AUDIO PICTURE SOURCE TRACK MAP OBJECT PARAM EMBED NOSCRIPT PROGRESS METER TIME MARK RUBY RT RP
    BDI BDO WBR INS DEL CODE KBD SAMP VAR CITE Q ABBR DFN SMALL STRONG EM I B U S STRIKE SUB SUP SPAN BR IMG A BUTTON
    INPUT TEXTAREA SELECT OPTION OPTGROUP LABEL OUTPUT DATALIST KEYGEN ISINDEX BASE LINK META STYLE SCRIPT TITLE HEAD
    BODY HTML`),
);

/**
 * Red comes first and is therefore what a newly added color row starts with. The background list
 * puts transparent before these.
 */
const colors =
  words(`red blue green yellow black white orange purple pink brown gray lightblue lightgreen lightyellow
  lightgray darkblue darkgreen darkred darkgray cyan magenta lime maroon navy olive teal silver gold indigo violet`);
/**
 * The zero is added by hand to stay without a unit. The margin, padding and border-radius entries
 * all share this one array, so changing it in place would change the lists of every one of them.
 */
const spacing = ["0", ...pixels("1 2 3 4 5 6 7 8 9 10 12 14 16 18 20 24 28 32 40 48 56 64 72")];
/**
 * Appends the three CSS-wide keywords after the property's own, so the first entry stays one of
 * its own: "visible hidden" gives visible, hidden, inherit, initial, unset.
 */
const keywords = (text: string) => words(`${text} inherit initial unset`);
/**
 * Makes an object to spread into the table: "margin" gives margin-top, margin-bottom, margin-left
 * and margin-right, in this order. The shorthand itself gets no entry, so an element's "margin: 0
 * auto" shows up as an addition to its row's lists.
 */
const sides = (property: string) =>
  Object.fromEntries(words("top bottom left right").map((side) => [`${property}-${side}`, spacing]));

/** The properties that the editor offers, each with its values. */
export const BlockStyleValueTable = new Map<string, string[]>(
  Object.entries({
    color: colors,
    "font-size": pixels("8 9 10 11 12 13 14 15 16 17 18 19 20 22 24 26 28 30 32 36 40 48 56 64 72"),
    "font-weight": words("normal bold bolder lighter 100 200 300 400 500 600 700 800 900"),
    "text-align": keywords("left center right justify start end"),
    "background-color": ["transparent", ...colors],
    "border-style": words("none solid dashed dotted double groove ridge inset outset hidden"),
    "border-width": [...pixels("1 2 3 4 5 6 7 8 9 10"), "thin", "medium", "thick"],
    "border-color": colors,
    ...sides("margin"),
    ...sides("padding"),
    "line-height": words("normal 1 1.2 1.4 1.5 1.6 1.8 2 2.2 2.4 2.6 2.8 3"),
    "font-family": FontFamilyList,
    "text-decoration": keywords("none underline overline line-through blink"),
    "text-transform": keywords("none capitalize uppercase lowercase full-width"),
    "font-style": keywords("normal italic oblique"),
    "border-radius": spacing,
    "box-shadow": [
      "none",
      "0 1px 3px rgba(0,0,0,0.12)",
      "0 1px 2px rgba(0,0,0,0.24)",
      "0 3px 6px rgba(0,0,0,0.16)",
      "0 3px 6px rgba(0,0,0,0.23)",
      "0 10px 20px rgba(0,0,0,0.19)",
      "0 6px 6px rgba(0,0,0,0.23)",
      "0 14px 28px rgba(0,0,0,0.25)",
      "0 10px 10px rgba(0,0,0,0.22)",
      "0 19px 38px rgba(0,0,0,0.30)",
      "0 15px 12px rgba(0,0,0,0.22)",
      ...pixels("1 2 3 4 5").map((spread) => `0 0 0 ${spread} rgba(0,0,0,0.1)`),
    ],
    opacity: words("0 0.1 0.2 0.3 0.4 0.5 0.6 0.7 0.8 0.9 1"),
    "z-index": words("auto 0 1 2 3 4 5 10 20 30 40 50 100 1000 9999"),
    display:
      keywords(`none block inline inline-block flex inline-flex grid inline-grid table inline-table table-row
      table-cell table-column table-column-group table-header-group table-footer-group table-row-group table-caption`),
    position: keywords("static relative absolute fixed sticky"),
    overflow: keywords("visible hidden scroll auto"),
    cursor: keywords(
      "auto default pointer text move not-allowed help wait crosshair progress grab grabbing zoom-in zoom-out",
    ),
    transition: [
      "none",
      ...words("0.3s 0.5s 0.7s 1s").map((duration) => `all ${duration} ease`),
      ...words("opacity transform background-color color border").map((property) => `${property} 0.3s ease`),
    ],
    transform: [
      "none",
      "translateX(10px)",
      "translateY(10px)",
      "translate(10px, 10px)",
      "scale(1.1)",
      "scaleX(1.1)",
      "scaleY(1.1)",
      "rotate(45deg)",
      "rotateX(45deg)",
      "rotateY(45deg)",
      "skew(10deg, 10deg)",
      "skewX(10deg)",
      "skewY(10deg)",
      "matrix(1, 0, 0, 1, 10, 10)",
    ],
  }),
);
