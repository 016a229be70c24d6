import { Button, IconButton, Menu, MenuItem, styled, Tooltip } from "@mui/material";
import { ArrowClockwiseIcon, CaretDownIcon, DotsThreeIcon } from "@phosphor-icons/react";
import { type MouseEvent, type ReactElement, type ReactNode, useState } from "react";
import { useAppContext } from "#shell/context";
import { tokens } from "#shell/theme";
import { BusyButton, busyBorder } from "../busy-button.tsx";
import type { ToolbarAction } from "./list-action.ts";
import type { List } from "./list-store.ts";

const Bar = styled("div")({
  display: "flex",
  alignItems: "center",
  gap: 8,
  flex: "none",
  minHeight: tokens.height.bar,
  padding: "0 12px",
  "& .left": { flex: 1, minWidth: 0 },
});

const colors = { main: "primary", danger: "error", success: "success" } as const;

interface ActionProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  action: ToolbarAction;
}

const run = <Row extends object, Scope>(list: List<Row, Scope>, action: ToolbarAction) =>
  list.during(action.id, action.run);

interface ActionMenuProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  actions: readonly ToolbarAction[];
  /** Draws the button that opens the menu. */
  opener(open: (event: MouseEvent<HTMLElement>) => void): ReactElement;
}

function ActionMenu<Row extends object, Scope>({ list, actions, opener }: ActionMenuProps<Row, Scope>) {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  return (
    <>
      <Tooltip title="More">{opener((event) => setAnchor(event.currentTarget))}</Tooltip>
      <Menu anchorEl={anchor} open={anchor !== null} onClose={() => setAnchor(null)}>
        {actions.map((action) => (
          <MenuItem
            key={action.id}
            disabled={action.off?.() !== undefined}
            onClick={() => {
              setAnchor(null);
              run(list, action);
            }}
          >
            <action.icon size={16} />
            {action.label}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}

const Split = styled("span")({
  display: "flex",
  "& > :first-of-type .MuiButton-root": { borderTopRightRadius: 0, borderBottomRightRadius: 0 },
  "& > .MuiButton-root": {
    width: tokens.height.control,
    padding: 0,
    marginLeft: 1,
    borderTopLeftRadius: 0,
    borderBottomLeftRadius: 0,
  },
});

function ToolbarButton<Row extends object, Scope>({
  list,
  action,
  iconOnly,
}: ActionProps<Row, Scope> & { iconOnly: boolean }) {
  const busy = list.useState((state) => state.busy.includes(action.id));
  const reason = action.off?.();
  const { tone, label, choices = [] } = action;
  const look = {
    variant: tone === "main" ? "contained" : "outlined",
    color: tone ? colors[tone] : "inherit",
  } as const;
  const button = (
    <Tooltip title={reason ?? (iconOnly ? label : "")}>
      <span>
        <BusyButton
          {...look}
          busy={busy}
          disabled={reason !== undefined}
          aria-label={label}
          startIcon={iconOnly ? undefined : <action.icon size={16} />}
          sx={iconOnly ? { width: tokens.height.control, px: 0 } : undefined}
          onClick={() => run(list, action)}
        >
          {iconOnly ? <action.icon size={16} /> : label}
        </BusyButton>
      </span>
    </Tooltip>
  );
  if (choices.length === 0) return button;
  return (
    <Split>
      {button}
      <ActionMenu
        list={list}
        actions={choices}
        opener={(open) => (
          <Button {...look} aria-label={`${label}: more options`} aria-haspopup="menu" onClick={open}>
            <CaretDownIcon size={14} />
          </Button>
        )}
      />
    </Split>
  );
}

/** Below these widths button texts become hints, and then the buttons a menu. */
const iconsBelow = 960;
const menuBelow = 480;

interface ListToolbarProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  actions: readonly ToolbarAction[];
  width: number;
  /** Path, switches or the title of the list. */
  children: ReactNode;
}

/** The bar above the list. */
export function ListToolbar<Row extends object, Scope>({
  list,
  actions,
  width,
  children,
}: ListToolbarProps<Row, Scope>) {
  const showBorder = useAppContext((appCtx) => appCtx.showBorder);
  const hasBorder = list.useState(({ loading }) => showBorder && loading === "reload");
  return (
    <Bar>
      <div className="left">{children}</div>
      <Tooltip title="Reload">
        <IconButton aria-label="Reload" sx={hasBorder ? busyBorder : undefined} onClick={list.reload}>
          <ArrowClockwiseIcon size={16} />
        </IconButton>
      </Tooltip>
      {width < menuBelow && actions.length > 0 ? (
        <ActionMenu
          list={list}
          actions={actions.flatMap((action) => [action, ...(action.choices ?? [])])}
          opener={(open) => (
            <IconButton aria-label="More" aria-haspopup="menu" onClick={open}>
              <DotsThreeIcon size={16} />
            </IconButton>
          )}
        />
      ) : (
        actions.map((action) => (
          <ToolbarButton
            key={action.id}
            list={list}
            action={action}
            iconOnly={width < iconsBelow && action.tone !== "main"}
          />
        ))
      )}
    </Bar>
  );
}
