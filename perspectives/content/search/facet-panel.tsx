/*
 * Lists the facets of the shared search beside its results and lets the user add, remove and use
 * them. Two kinds of change start here, and both run the search at once: show replaces the list of
 * facet fields, while a chosen value goes to chooseFacet, which rewrites the conditions. The
 * counts come from the results, the labels from the loaded attributes.
 */
import { IconButton, styled, Tooltip } from "@mui/material";
import { PlusIcon, XIcon } from "@phosphor-icons/react";
import { tokens } from "#shell/theme";
import { AttributePicker } from "./attribute-picker.tsx";
import { FacetList } from "./facet-list.tsx";
import { chooseFacet } from "./full-text-search.ts";
import { facetField, facetValue, isFacetOf } from "./query/index.ts";
import { runSearch, useFacets } from "./results.ts";
import { useSearchAttributes } from "./search-attributes.ts";
import { changeSearch, useShownSearch } from "./search-store.ts";

/**
 * The remove button lies over the right end of the heading, so the facet is the box that it is
 * positioned in.
 */
const Panel = styled("aside")(({ theme }) => ({
  flex: "none",
  width: tokens.width.rail,
  overflow: "auto",
  borderTop: `1px solid ${theme.vars.palette.line}`,
  borderRight: `1px solid ${theme.vars.palette.line}`,
  "& .facet": { position: "relative" },
  "& .remove": { position: "absolute", top: 0, right: 4, ...tokens.hiddenFromAfar },
  "& .facet:hover > .remove, & .remove:focus-visible": { opacity: 1 },
  "& .add": { padding: 8 },
}));

/** The facets of the results. Choosing a value adds a condition. */
export function FacetPanel() {
  const search = useShownSearch();
  const { columns } = useSearchAttributes();
  const { facets } = useFacets();
  // The queries get a list of their own if there are any. It belongs to no column, so facetValue
  // and chooseFacet are called without one.
  const { facetFields, queryArray } = search;
  // The fields are stored first, because runSearch takes no arguments and can only use what the
  // search already holds. The picker leaves out columns that have a facet, so a field is not added
  // twice and can serve as the key.
  const show = (fields: readonly string[]) => {
    changeSearch({ facetFields: fields });
    runSearch();
  };
  return (
    <Panel aria-label="Facets">
      {facetFields.map((field) => {
        // There is no column while the attributes are not loaded, or if none of them fits the
        // field. The facet then shows the bare field name with nothing selected, and a click on a
        // value does nothing.
        const column = columns.find((one) => isFacetOf(field, one));
        const label = column?.label ?? field;
        return (
          <div key={field} className="facet">
            <FacetList
              name={field}
              label={label}
              values={facets[field] ?? {}}
              selected={column ? facetValue(search, column) : ""}
              onSelect={(_, __, value) => column && chooseFacet(value, column)}
            />
            <Tooltip title="Remove">
              <IconButton
                className="remove"
                aria-label={`Remove the facet ${label}`}
                onClick={() => show(facetFields.filter((one) => one !== field))}
              >
                <XIcon />
              </IconButton>
            </Tooltip>
          </div>
        );
      })}
      {queryArray.length > 0 && (
        <FacetList
          name="facet_queries"
          label="Queries"
          values={facets.facet_queries ?? {}}
          selected={facetValue(search)}
          onSelect={(_, __, value) => chooseFacet(value)}
        />
      )}
      <div className="add">
        <AttributePicker
          aria-label="Add facet"
          placeholder="Add facet"
          icon={<PlusIcon size={16} />}
          offers={(column) => column.filter && !facetFields.some((field) => isFacetOf(field, column))}
          onPick={(column) => show([...facetFields, facetField(column)])}
        />
      </div>
    </Panel>
  );
}
