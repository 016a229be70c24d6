import { breakpoints } from "../look/presets.ts";
import breakpointCards from "./breakpoint-cards.css?inline";
import dialogs from "./dialogs.css?inline";
import hostMarkup from "./host-markup.css?inline";
import mergedCells from "./merged-cells.css?inline";
import responsive from "./responsive.css?inline";
import table from "./table.css?inline";

/** A media query can't read a class or a custom property, so each breakpoint gets its own copy of the rules. Paper keeps the table. */
const cards = [...breakpoints.keys()].map(
  (width) =>
    `@media screen and (max-width: ${width}px) { ${breakpointCards.replaceAll("breakpoint-n", `breakpoint-${width}`)} }`,
);

/** Not every browser can calculate with the position or the attributes of an element, so each number has its rules. */
const places = Array.from(
  { length: 100 },
  (_, number) => `
    .table-row:nth-child(100n + ${number}), .table-header-row:nth-child(100n + ${number}) { --row-units: ${number}; }
    .table-row:nth-child(n + ${number}00), .table-header-row:nth-child(n + ${number}00) { --row-hundreds: ${number}00; }
    [data-colspan="${number + 1}"] { grid-column-end: span ${number + 1}; }
    [data-rowspan="${number + 1}"] { grid-row-end: span ${number + 1}; }`,
);

export const tableStyles = [table, responsive, ...places, mergedCells, hostMarkup, ...cards, dialogs].join(
  "\n",
);
