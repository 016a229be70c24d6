import { Divider, IconButton, styled, Tooltip } from "@mui/material";
import { DotsThreeIcon } from "@phosphor-icons/react";
import { Fragment, type MouseEvent, useRef, useState } from "react";
import { isSecondClick } from "#base/clicks";
import { tokens } from "#shell/theme";
import { RowActionButton } from "./action-button.tsx";
import type { RowActions } from "./list-action.ts";
import type { List } from "./list-store.ts";
import { RowMenu } from "./row-menu.tsx";

const buttonWidth = tokens.height.iconButton;

const Strip = styled("div")(({ theme }) => ({
  position: "absolute",
  top: "50%",
  zIndex: 1,
  display: "flex",
  height: tokens.height.listRow,
  padding: "0 1px",
  alignItems: "center",
  transform: "translateY(-50%)",
  borderRadius: tokens.radius.panel,
  background: theme.vars.palette.raised,
  boxShadow: tokens.shadow.row,
  ...tokens.forcedFrame,
  animation: `row-strip ${tokens.motion.rowStrip}`,
  "@keyframes row-strip": { from: { opacity: 0, transform: "translate(24px, -50%)" } },
  // It comes under a pointer that was on its way to the row. Until people can have seen it, a click is meant for the row.
  // "More" alone does no harm.
  "&:has(> span)": {
    animation: `row-strip ${tokens.motion.rowStrip}, row-strip-unseen 0s var(--unseen) backwards`,
  },
  "@keyframes row-strip-unseen": { from: { pointerEvents: "none" } },
  // It covers the row's last cells.
  "@media print": { display: "none" },
}));

/** People who run an action on row after row know where the next button comes. */
const knownFor = 3000;
let lastClick = -knownFor;

interface RowActionStripProps<Row extends object, Scope> {
  list: List<Row, Scope>;
  row: Row;
  actions: RowActions<Row>;
  /** The button "More" while its menu is open. The row keeps it, since the strip must stay as long. */
  menuAt: HTMLElement | null;
  onMenu(button: HTMLElement | null): void;
  /** Whether a click is meant for the row, and not for the button that has come there. */
  isForRow(click: MouseEvent): boolean;
}

/** The buttons that float over a row while the pointer or the focus is there. */
export function RowActionStrip<Row extends object, Scope>({
  list,
  row,
  actions,
  menuAt,
  onMenu,
  isForRow,
}: RowActionStripProps<Row, Scope>) {
  const isClicked = useRef(false);
  const [isKnown] = useState(() => performance.now() - lastClick < knownFor);
  const hasLine = (index: number) => index > 0 && actions.strip[index]?.divider === true;
  const lines = actions.strip.filter((_, index) => hasLine(index)).length;
  const width = (actions.strip.length + (actions.more.length > 0 ? 1 : 0)) * buttonWidth + lines + 2;
  return (
    <Strip
      // Rows that scroll sideways say which part of them shows.
      style={{
        left: `calc(var(--scrolled, 0px) + min(0.7 * var(--seen, 100%), var(--seen, 100%) - ${width + 8}px))`,
        width,
        ["--unseen" as string]: isKnown ? "0s" : "400ms",
      }}
      onClickCapture={(event) => isForRow(event) && event.stopPropagation()}
      onClick={(event) => {
        event.stopPropagation();
        lastClick = event.timeStamp;
        if (!isSecondClick(event)) isClicked.current = true;
      }}
      // A double click that began before the strip came under the pointer opens the row.
      onDoubleClick={(event) => isClicked.current && event.stopPropagation()}
    >
      {actions.strip.map((action, index) => (
        <Fragment key={action.id}>
          {hasLine(index) && <Divider orientation="vertical" flexItem />}
          <RowActionButton list={list} action={action} row={row} />
        </Fragment>
      ))}
      {actions.more.length > 0 && (
        <Tooltip title="More">
          <IconButton aria-label="More" aria-haspopup="menu" onClick={(event) => onMenu(event.currentTarget)}>
            <DotsThreeIcon size={16} />
          </IconButton>
        </Tooltip>
      )}
      {menuAt && (
        <RowMenu list={list} row={row} actions={actions.more} at={menuAt} onClose={() => onMenu(null)} />
      )}
    </Strip>
  );
}
