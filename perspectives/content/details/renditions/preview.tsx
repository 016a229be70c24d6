/*
 * Draws the frame around a preview: a bar with the title and two buttons, and below it a scrolling
 * area for whatever the caller passes as children. It holds no state of its own. `wide` comes in
 * as a prop, and a press on the size button only asks for the opposite through `onResize`, so the
 * icon and the label change once the caller passes the new value.
 */
import { IconButton, styled, Tooltip } from "@mui/material";
import { ArrowsInSimpleIcon, ArrowsOutSimpleIcon, XIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { tokens } from "#shell/theme";
import { ScrollArea } from "#shell/widgets";

const Frame = styled("section")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  minWidth: 0,
  minHeight: 0,
  "& > .head": { display: "flex", alignItems: "center", flex: "none", height: tokens.height.bar },
  "& h3": {
    ...theme.typography.h3,
    flex: 1,
    margin: 0,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
  },
  "& > .shown": {
    flex: 1,
    minHeight: 0,
    padding: 8,
    border: `1px solid ${theme.vars.palette.line}`,
    borderRadius: tokens.radius.panel,
  },
  // A document has a frame and scroll bars of its own.
  "& > .shown:has(> iframe)": { padding: 0, overflow: "hidden" },
}));

/**
 * As one constant function, this ref runs when the frame is mounted and, with null, when it is
 * removed. An inline function would be a new ref in each render and would scroll every time.
 * "nearest" moves nothing if the frame is already in view.
 */
const bringIntoView = (preview: HTMLElement | null) => preview?.scrollIntoView({ block: "nearest" });

interface PreviewProps {
  title: string;
  wide: boolean;
  onResize(wide: boolean): void;
  onClose(): void;
  children: ReactNode;
}

/** A preview inside the details panel, which can be enlarged. */
export function Preview({ title, wide, onResize, onClose, children }: PreviewProps) {
  const size = wide ? "Show smaller" : "Show larger";
  return (
    <Frame aria-label={title} ref={bringIntoView}>
      <div className="head">
        <h3 title={title}>{title}</h3>
        <Tooltip title={size}>
          <IconButton aria-label={size} onClick={() => onResize(!wide)}>
            {wide ? <ArrowsInSimpleIcon size={16} /> : <ArrowsOutSimpleIcon size={16} />}
          </IconButton>
        </Tooltip>
        <Tooltip title="Close the preview">
          <IconButton aria-label="Close the preview" onClick={onClose}>
            <XIcon size={16} />
          </IconButton>
        </Tooltip>
      </div>
      <ScrollArea className="shown">{children}</ScrollArea>
    </Frame>
  );
}
