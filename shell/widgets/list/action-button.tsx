import { CircularProgress, IconButton, ListItemIcon, MenuItem, Tooltip } from "@mui/material";
import { flushSync } from "react-dom";
import { isSecondClick } from "#base/clicks";
import { useAppContext } from "#shell/context";
import { busyBorder } from "../busy-button.tsx";
import { focusIfLost } from "../focus.ts";
import { confirmLeave } from "../guard/unsaved-work.ts";
import type { RowAction } from "./list-action.ts";
import type { List } from "./list-store.ts";

const busyKey = <Row extends object>(
  list: Pick<List<Row>, "rowKey">,
  action: { id: string },
  row: Row,
): string => `${action.id}${row[list.rowKey]}`;

/**
 * Runs an action on a row, which becomes the selected row; a second click ends what can be stopped. Resolves with the
 * action, or at once if unsaved changes hold it up.
 */
export async function runRowAction<Row extends object, Scope>(
  list: List<Row, Scope>,
  action: RowAction<Row>,
  row: Row,
): Promise<void> {
  const run = () => {
    const key = busyKey(list, action, row);
    if (list.state().busy.includes(key)) action.stop?.(row);
    else if (action.off?.(row) === undefined) return list.during(key, () => action.run(row));
  };
  if (list.state().selectedRow?.[list.rowKey] === row[list.rowKey]) await run();
  else
    await confirmLeave(() => {
      list.select(row);
      return run();
    }, list.details);
}

interface RowActionProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  action: RowAction<Row>;
  row: Row;
}

function useRowAction<Row extends object, Scope>({ list, action, row }: RowActionProps<Row, Scope>) {
  const busy = list.useState((state) => state.busy.includes(busyKey(list, action, row)));
  const showBorder = useAppContext((appCtx) => appCtx.showBorder);
  const reason = action.off?.(row);
  return {
    busy,
    reason,
    disabled: reason !== undefined || (busy && !action.stop),
    border: busy && showBorder ? busyBorder : undefined,
  };
}

/** An action in the strip over its row. */
export function RowActionButton<Row extends object, Scope>(props: RowActionProps<Row, Scope>) {
  const { list, action, row } = props;
  const { busy, reason, disabled, border } = useRowAction(props);
  return (
    <Tooltip title={reason ? `${action.label}: ${reason}` : action.label}>
      <span>
        <IconButton
          aria-label={action.label}
          aria-busy={busy}
          disabled={disabled}
          sx={border}
          onClick={async (event) => {
            // A double click neither stops what it has started nor starts again what it has stopped.
            if (action.stop && isSecondClick(event)) return;
            const { currentTarget } = event;
            const rows = currentTarget.closest("tbody");
            await runRowAction(list, action, row);
            // While it is busy, the button loses the focus and goes with its strip.
            focusIfLost(rows?.querySelector<HTMLElement>(':scope > tr[tabindex="0"]'));
          }}
        >
          {busy ? <CircularProgress size={14} color="inherit" /> : <action.icon size={16} />}
        </IconButton>
      </span>
    </Tooltip>
  );
}

/** The same action in the row's menu. */
export function RowActionItem<Row extends object, Scope>({
  onDone,
  ...props
}: RowActionProps<Row, Scope> & { onDone(): void }) {
  const { list, action, row } = props;
  const { busy, reason, disabled, border } = useRowAction(props);
  return (
    <MenuItem
      disabled={disabled}
      aria-busy={busy}
      title={reason}
      sx={border}
      onClick={() => {
        // The closing menu gives the focus back, which an action may then take.
        flushSync(onDone);
        runRowAction(list, action, row);
      }}
    >
      <ListItemIcon sx={{ "&&": { minWidth: 0 } }}>
        <action.icon size={16} />
      </ListItemIcon>
      {action.label}
    </MenuItem>
  );
}
