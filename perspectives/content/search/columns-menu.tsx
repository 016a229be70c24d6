/*
 * Lets the user add, move and remove the columns of the search results in a popover. The list is
 * the `headCells` of the shown search, and each action writes a new array back through
 * `changeSearch`, so it takes effect at once and there is nothing to confirm. The picker leaves
 * out the columns that are already shown.
 */
import { Button, IconButton, Popover, styled, Tooltip } from "@mui/material";
import { ArrowDownIcon, ArrowUpIcon, ColumnsIcon, PlusIcon, XIcon } from "@phosphor-icons/react";
import { useState } from "react";
import { tokens } from "#shell/theme";
import { AttributePicker } from "./attribute-picker.tsx";
import type { SearchColumn } from "./query/index.ts";
import { changeSearch, useShownSearch } from "./search-store.ts";

const List = styled("div")(({ theme }) => ({
  width: tokens.width.sidePanel,
  padding: 8,
  "& ol": { margin: "4px 0 0", padding: 0, listStyle: "none" },
  "& li": {
    display: "flex",
    alignItems: "center",
    height: tokens.height.listRow,
    paddingLeft: 10,
    borderRadius: tokens.radius.control,
    "&:hover": { background: theme.vars.palette.hover },
  },
  "& .name": { flex: 1, overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
}));

/**
 * The `id` alone may occur in several traits, so the trait and its instance belong to the key:
 * "clause", "1" and "town" give "clause 1 town". It serves as the React key and keeps a column
 * from being added twice.
 */
const keyOf = ({ id, trait, traitInstance }: SearchColumn): string => `${trait} ${traitInstance} ${id}`;

/** Chooses the columns of the results, and their order. */
export function ColumnsMenu() {
  const { headCells } = useShownSearch();
  // The button that was clicked, which also says whether the popover is open: null means closed.
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const show = (columns: readonly SearchColumn[]) => changeSearch({ headCells: columns });
  // Takes the column out and puts it back at its new place. With A, B, C, moving B by 1 leaves A,
  // C and inserts at 2, which gives A, C, B.
  const move = (column: SearchColumn, by: number) => {
    // `indexOf` compares by identity, so `column` has to be an object from the present
    // `headCells`, as it is in the rows below.
    const position = headCells.indexOf(column);
    // The buttons at both ends are disabled because a negative position counts from the end:
    // moving A up in A, B, C would insert it at -1 and give B, A, C.
    show(headCells.toSpliced(position, 1).toSpliced(position + by, 0, column));
  };
  // The last remaining column can't be removed, so the results keep at least one. The spans around
  // the icon buttons are there for the tooltips, since a disabled button fires no events that
  // could open one.
  return (
    <>
      <Button
        variant="text"
        startIcon={<ColumnsIcon size={16} />}
        aria-haspopup="dialog"
        onClick={(event) => setAnchor(event.currentTarget)}
      >
        Columns
      </Button>
      <Popover
        open={anchor !== null}
        anchorEl={anchor}
        onClose={() => setAnchor(null)}
        anchorOrigin={{ vertical: "bottom", horizontal: "left" }}
        slotProps={{
          paper: {
            role: "dialog",
            "aria-label": "Columns",
            sx: { boxShadow: tokens.shadow.dialog, borderRadius: `${tokens.radius.panel}px` },
          },
        }}
      >
        <List>
          <AttributePicker
            aria-label="Add column"
            placeholder="Add column"
            icon={<PlusIcon size={16} />}
            offers={(column) => !headCells.some((one) => keyOf(one) === keyOf(column))}
            onPick={(column) => show([...headCells, column])}
          />
          <ol>
            {headCells.map((column, position) => (
              <li key={keyOf(column)}>
                <span className="name">{column.label}</span>
                <Tooltip title="Up">
                  <span>
                    <IconButton
                      aria-label={`Move ${column.label} up`}
                      disabled={position === 0}
                      onClick={() => move(column, -1)}
                    >
                      <ArrowUpIcon />
                    </IconButton>
                  </span>
                </Tooltip>
                <Tooltip title="Down">
                  <span>
                    <IconButton
                      aria-label={`Move ${column.label} down`}
                      disabled={position === headCells.length - 1}
                      onClick={() => move(column, 1)}
                    >
                      <ArrowDownIcon />
                    </IconButton>
                  </span>
                </Tooltip>
                <Tooltip title="Remove">
                  <span>
                    <IconButton
                      aria-label={`Remove ${column.label}`}
                      disabled={headCells.length === 1}
                      onClick={() => show(headCells.filter((one) => one !== column))}
                    >
                      <XIcon />
                    </IconButton>
                  </span>
                </Tooltip>
              </li>
            ))}
          </ol>
        </List>
      </Popover>
    </>
  );
}
