import { styled, Tooltip } from "@mui/material";
import type { ComponentProps } from "react";
import { BusyButton } from "../busy-button.tsx";
import { isToolbarAction } from "../list/list-action.ts";
import { ListTable } from "../list/list-table.tsx";

/** The narrow panel has no room for margins around the list. */
const Narrow = styled("div")({
  margin: "0 -16px",
  "& > .buttons": { display: "flex", flexWrap: "wrap", gap: 8, padding: "0 16px 10px" },
  // The empty and error states need some height.
  "& > section:has([role=status], [role=alert])": { minHeight: 160 },
});

type PanelListProps<Row extends object, Scope> = ComponentProps<typeof ListTable<Row, Scope>> & {
  /** The panel has room for a table with all that belongs to it. */
  wide: boolean;
};

/** A list in a tab of the details panel. A narrow panel shows only buttons and rows. */
export function PanelList<Row extends object, Scope>({ wide, ...table }: PanelListProps<Row, Scope>) {
  const busy = table.list.useState((state) => state.busy);
  if (wide) return <ListTable {...table} />;
  const { actions = [] } = table;
  const buttons = actions.filter(isToolbarAction);
  return (
    <Narrow>
      <div className="buttons">
        {buttons.map(({ id, label, icon: ActionIcon, off, run }) => (
          <Tooltip key={id} title={off?.() ?? ""}>
            <span>
              <BusyButton
                busy={busy.includes(id)}
                disabled={off?.() !== undefined}
                startIcon={<ActionIcon size={16} />}
                onClick={() => table.list.during(id, run)}
              >
                {label}
              </BusyButton>
            </span>
          </Tooltip>
        ))}
      </div>
      <ListTable {...table} plain actions={actions.filter((action) => !isToolbarAction(action))} />
    </Narrow>
  );
}
