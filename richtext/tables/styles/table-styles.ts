import { breakpoints } from "../look/presets.ts";
import breakpointCards from "./breakpoint-cards.css?inline";
import dialogs from "./dialogs.css?inline";
import hostMarkup from "./host-markup.css?inline";
import mergedCells from "./merged-cells.css?inline";
import responsive from "./responsive.css?inline";
import table from "./table.css?inline";

/** A media query can't read a class or a custom property, so each breakpoint gets its own copy of the rules. */
const cards = [...breakpoints.keys()].map(
  (width) =>
    `@media (max-width: ${width}px) { ${breakpointCards.replaceAll("breakpoint-n", `breakpoint-${width}`)} }`,
);

export const tableStyles = [table, responsive, mergedCells, hostMarkup, ...cards, dialogs].join("\n");
