import { Box } from "@mui/material";
import { DetailsPanel, type DetailsPanelProps } from "./details/details-panel.tsx";
import { EditorGroupContext } from "./guard/unsaved-work.ts";
import { ListTable, type ListTableProps } from "./list/list-table.tsx";

interface ListScreenProps<Row extends object, Scope> extends ListTableProps<Row, Scope> {
  /** What the panel beside the list shows of the selected row. */
  details(row: Row): Pick<DetailsPanelProps, "icon" | "title" | "actions" | "tabs">;
}

/** A screen that consists of a list and the details of its selected row. */
export function ListScreen<Row extends object, Scope>({ details, ...table }: ListScreenProps<Row, Scope>) {
  const { list } = table;
  const row = list.useState((state) => state.selectedRow);
  return (
    <Box sx={{ display: "flex", flex: 1, minWidth: 0 }}>
      <ListTable {...table} />
      <EditorGroupContext value={list.details}>
        {row && <DetailsPanel {...details(row)} onClose={() => list.select(null)} />}
      </EditorGroupContext>
    </Box>
  );
}
