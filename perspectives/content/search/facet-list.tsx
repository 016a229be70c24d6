/*
 * Draws one facet as a heading that unfolds a list of values with their counts. Whether it is
 * unfolded is its own state; the selection belongs to the caller, who learns of a click through
 * onSelect and must pass the new value back in selected for it to show.
 */
import { ButtonBase, styled } from "@mui/material";
import { CaretDownIcon, CaretRightIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { tokens } from "#shell/theme";

const Facet = styled("section")(({ theme }) => ({
  "& button": {
    ...theme.typography.body1,
    justifyContent: "flex-start",
    width: "100%",
    minHeight: tokens.height.menuItem,
    padding: "0 12px",
    textAlign: "left",
    "&:hover": { background: theme.vars.palette.hover },
  },
  "& .head": { gap: 6 },
  "& .head svg": { flex: "none" },
  "& .head b": { fontWeight: 600 },
  "& .head i": { flexShrink: 99, overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
  "& ul": { margin: 0, padding: 0, listStyle: "none" },
  "& li button": { paddingLeft: 30, color: theme.vars.palette.soft, overflowWrap: "anywhere" },
  "& li button[aria-pressed=true]": {
    background: theme.vars.palette.hereSoft,
    color: theme.vars.palette.ink,
    fontWeight: 500,
  },
}));

interface FacetListProps {
  name: string;
  /**
   * Handed back unchanged as the second argument of onSelect, as "" if it is not given.
   */
  subName?: string;
  /**
   * The name stands in for a label that is missing or empty.
   */
  label?: string;
  /** How often each value was found. */
  values: Readonly<Record<string, number>>;
  /** "" for none. */
  selected: string;
  /** Called with "" when the selected value is clicked. */
  onSelect(name: string, subName: string, value: string): void;
}

/** The values of an attribute among the results, each with its count. */
export function FacetList({ name, subName = "", label, values, selected, onSelect }: FacetListProps) {
  const [expanded, setExpanded] = useState(false);
  const Caret = expanded ? CaretDownIcon : CaretRightIcon;
  // A selected value that is not among the results is added with 0, or there would be no entry to
  // click to undo the selection: { a: 2 } with "b" selected becomes { a: 2, b: 0 }. A count that
  // is present is kept.
  const counts = selected && !(selected in values) ? { ...values, [selected]: 0 } : values;
  // Values without results are hidden, except for the selected one and those of facet_queries: {
  // a: 2, b: 0 } with nothing selected leaves only a.
  const shown = Object.entries(counts).filter(
    ([value, count]) => count > 0 || name === "facet_queries" || value === selected,
  );
  return (
    <Facet>
      <ButtonBase className="head" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
        <Caret size={12} />
        <b>{label || name}</b>
        {selected && <i>({selected})</i>}
      </ButtonBase>
      {expanded && (
        <ul>
          {shown.map(([value, count]) => (
            <li key={value}>
              <ButtonBase
                aria-pressed={value === selected}
                onClick={() => onSelect(name, subName, value === selected ? "" : value)}
              >
                {value} ({count})
              </ButtonBase>
            </li>
          ))}
        </ul>
      )}
    </Facet>
  );
}
