/*
 * Lets the user pick a saved search from a table and opens it. The list loads its pages with a
 * filter that admits only saved searches, and adds the user's own sorting and column filters to
 * it. The row action and the main button of the dialog both end in the same open function.
 */
import { Box } from "@mui/material";
import { ArrowSquareOutIcon, MagnifyingGlassIcon } from "@phosphor-icons/react";
import { buildCmsFilterExpression, cmsCondition } from "#content/cms";
import {
  type ContentObject,
  joinFilters,
  principalName,
  readContentObject,
  readPage,
} from "#content/objects";
import { DialogFrame, type HeadCell, ListTable, type RowAction, useList } from "#shell/widgets";
import { openSavedSearch, savedSearches, searchDescription } from "./saved-search.ts";

/**
 * Used twice: as the heads of the table, and in load to turn the user's filters into a filter
 * expression.
 */
const columns: HeadCell<ContentObject>[] = [
  { id: "name", label: "Name", sorting: true, filter: true, filterFunc: "all" },
  { id: "update_time", label: "Updated", date: true, sorting: true },
  { id: "updated_by", label: "Updated by", renderItem: ({ updated_by }) => principalName(updated_by) },
];

/** Picks a saved search. */
export default function OpenSearchDialog({ onClose }: { onClose(): void }) {
  const list = useList<ContentObject>({
    sort: "update_time",
    order: "desc",
    // Saved searches are told from other objects by their description. The conditions are part of
    // the request, so a page is not thinned out after loading.
    load: ({ filters, ...query }) =>
      readPage(
        savedSearches,
        {
          ...query,
          filter: joinFilters(
            "latest eq 'true'",
            cmsCondition("description", "eq", searchDescription),
            buildCmsFilterExpression(filters, columns),
          ),
        },
        readContentObject,
      ),
  });
  const selected = list.useState(({ selectedRow }) => selectedRow);
  // The dialog closes only if the search was opened; otherwise it stays, and another one can be
  // picked.
  const open = async ({ id }: ContentObject) => {
    if (await openSavedSearch(id)) onClose();
  };
  const openAction: RowAction<ContentObject> = {
    id: "openSearch",
    label: "Open",
    icon: ArrowSquareOutIcon,
    place: "row",
    opens: true,
    run: open,
  };
  return (
    <DialogFrame
      open
      title="Open search"
      onClose={onClose}
      main={{ label: "Open", disabled: !selected, run: () => selected && open(selected) }}
    >
      <Box sx={{ display: "flex", height: "min(400px, 60vh)" }}>
        <ListTable
          list={list}
          headCells={columns}
          actions={[openAction]}
          icon={MagnifyingGlassIcon}
          names={{ one: "saved search", many: "saved searches" }}
          emptyHint="A search that you save appears here."
        />
      </Box>
    </DialogFrame>
  );
}
