import { Divider, Menu, type PopoverProps } from "@mui/material";
import { RowActionItem } from "./action-button.tsx";
import type { RowAction } from "./list-action.ts";
import type { List } from "./list-store.ts";

interface RowMenuProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  row: Row;
  actions: readonly RowAction<Row>[];
  /** The button that opened it, or the place of the pointer. */
  at: HTMLElement | { top: number; left: number };
  onClose(): void;
}

/** The actions of a row by name. */
export function RowMenu<Row extends object, Scope>({
  list,
  row,
  actions,
  at,
  onClose,
}: RowMenuProps<Row, Scope>) {
  const place: Partial<PopoverProps> =
    at instanceof HTMLElement ? { anchorEl: at } : { anchorReference: "anchorPosition", anchorPosition: at };
  return (
    <Menu {...place} open onClose={onClose}>
      {actions.flatMap((action, position) => [
        action.divider && position > 0 && <Divider key={`${action.id} line`} />,
        <RowActionItem key={action.id} list={list} action={action} row={row} onDone={onClose} />,
      ])}
    </Menu>
  );
}
