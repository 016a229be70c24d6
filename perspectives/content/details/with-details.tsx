import { Box } from "@mui/material";
import type { ReactNode } from "react";
import type { ContentObject } from "#perspectives/content/objects";
import type { List } from "#shell/widgets";
import { ObjectDetails } from "./object-details.tsx";

interface WithDetailsProps<Scope> {
  list: List<ContentObject, Scope>;
  /** The table of the list. */
  children: ReactNode;
}

/** A list of objects with the details of the selected one beside it. */
export function WithDetails<Scope>({ list, children }: WithDetailsProps<Scope>) {
  const selected = list.useState((state) => state.selectedRow);
  return (
    <Box sx={{ display: "flex", flex: 1, minWidth: 0, minHeight: 0 }}>
      {children}
      {selected && <ObjectDetails object={selected} onClose={() => list.select(null)} />}
    </Box>
  );
}
