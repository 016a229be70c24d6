import { styled, Tooltip } from "@mui/material";
import type { ComponentProps } from "react";
import { BusyButton, type ListAction, ListTable, type ToolbarAction } from "#shell/widgets";

/** The list reaches the edges of the panel, which it hasn't room to stay away from. */
const Narrow = styled("div")({
  margin: "0 -16px",
  "& > .buttons": { display: "flex", flexWrap: "wrap", gap: 8, padding: "0 16px 10px" },
  // What stands in place of missing rows needs some height.
  "& > section:has([role=status], [role=alert])": { minHeight: 160 },
});

const isToolbarAction = <Row,>(action: ListAction<Row>): action is ToolbarAction =>
  action.place === "toolbar";

type PanelListProps<Row extends object, Scope> = ComponentProps<typeof ListTable<Row, Scope>> & {
  /** The panel has room for a table with all that belongs to it. */
  wide: boolean;
};

/** A list in a tab of the details panel. While the panel is narrow, rows are all that it shows below its buttons. */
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
