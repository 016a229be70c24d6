import { ButtonBase, IconButton, styled, Tooltip } from "@mui/material";
import { ArrowLeftIcon, CaretRightIcon } from "@phosphor-icons/react";
import { type ReactNode, useEffect, useRef } from "react";
import { useAppContext } from "#shell/context";
import { tokens } from "#shell/theme";
import { focusIfLost } from "../focus.ts";

const Bar = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 8,
  flex: "none",
  minHeight: tokens.height.bar,
  padding: "0 12px 0 8px",
  "& .path": { display: "flex", alignItems: "center", gap: 6, flex: 1, minWidth: 0 },
  "& .path > svg": { flex: "none", color: theme.vars.palette.faint },
  "& .list": { ...theme.typography.body2, flex: "none", color: theme.vars.palette.soft },
  "& strong": theme.typography.button,
  "& .list:hover": { color: theme.vars.palette.ink },
  "& h1": {
    ...theme.typography.h2,
    margin: "0 4px 0 0",
    outline: "none",
  },
  "& strong, & h1": { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap" },
  // The arrow leads back, too.
  [`@media (width < ${tokens.oneColumnBelow}px)`]: { "& .path > .list, & .path > svg": { display: "none" } },
}));

interface OpenedBarProps {
  /** Name of the list that the object comes from. */
  listName: string;
  name: string;
  /** Show the object's state. */
  tags?: ReactNode;
  /** Leads back to the list. */
  onClose(): void;
  /** The object's actions. */
  children?: ReactNode;
}

/** The bar above an object that is open in place of its list. */
export function OpenedBar({ listName, name, tags, onClose, children }: OpenedBarProps) {
  const heading = useRef<HTMLHeadingElement>(null);
  // An open canvas folds the sidebar, which names the tenant otherwise.
  const tenantId = useAppContext((appCtx) => appCtx.tenantId);
  // The list and the object replace each other, and the focused element goes with them.
  useEffect(() => {
    focusIfLost(heading.current);
    return focusListIfLost;
  }, []);
  return (
    <Bar>
      <Tooltip title={`Back to ${listName}`}>
        <IconButton aria-label={`Back to ${listName}`} onClick={onClose}>
          <ArrowLeftIcon size={16} />
        </IconButton>
      </Tooltip>
      <div className="path">
        <strong>{tenantId}</strong>
        <CaretRightIcon size={12} />
        <ButtonBase className="list" onClick={onClose}>
          {listName}
        </ButtonBase>
        <CaretRightIcon size={12} />
        <h1 ref={heading} tabIndex={-1} title={name}>
          {name}
        </h1>
        {tags}
      </div>
      {children}
    </Bar>
  );
}

const currentRow = "[data-region=screen] tbody tr[tabindex='0']";

/** Gives the focus to the screen's list, if the next frame has removed the element that had it. */
export function focusListIfLost(): void {
  requestAnimationFrame(() => focusIfLost(document.querySelector(currentRow)));
}
