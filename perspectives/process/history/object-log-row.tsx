import { IconButton, TableCell, TableRow, Typography } from "@mui/material";
import { CaretDownIcon, CaretRightIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { JsonViewer } from "#shell/json";

/** What was done to one object of a tree. */
interface ObjectLog {
  /** One part for each level of depth, joined by "-". */
  indent: string;
  name?: string;
  objectId: string;
  type: string;
  category: string;
  status: string;
  log: readonly string[];
  createPayload?: unknown;
}

/** A row of a table with four columns. It expands to the object's log. No screen has such a table. */
export function ObjectLogRow({ row }: { row: ObjectLog }) {
  const [isOpen, setOpen] = useState(false);
  const FoldIcon = isOpen ? CaretDownIcon : CaretRightIcon;
  return (
    <>
      <TableRow>
        <TableCell>
          <IconButton
            title={isOpen ? "Shrink" : "Expand"}
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
          >
            <FoldIcon size={12} />
          </IconButton>
          {`${"= ".repeat(row.indent.split("-").length)}> ${row.name || row.objectId}`}
        </TableCell>
        <TableCell>{row.type}</TableCell>
        <TableCell>{row.category}</TableCell>
        <TableCell>{row.status}</TableCell>
      </TableRow>
      {isOpen && (
        <TableRow>
          <TableCell colSpan={4}>
            <Typography variant="h3">Log</Typography>
            <Typography sx={{ whiteSpace: "pre-wrap" }}>{row.log.join("\n")}</Typography>
            {row.createPayload !== undefined && <JsonViewer jsonValue={row.createPayload} />}
          </TableCell>
        </TableRow>
      )}
    </>
  );
}
