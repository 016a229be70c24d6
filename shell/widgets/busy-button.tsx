import { Button, type ButtonProps } from "@mui/material";
import { useEffect, useRef } from "react";
import { useAppContext } from "#shell/context";
import { focusIfLost } from "./focus.ts";

/** Outline of a control whose request is running, when `showBorder` is on. */
export const busyBorder = { outline: "1px solid red", outlineOffset: -1 };

interface BusyButtonProps extends ButtonProps {
  busy: boolean;
}

/** A button that shows a spinner while its request runs, keeps its width, and gets the focus back afterwards. */
export function BusyButton({ busy, sx = [], onClick, ...rest }: BusyButtonProps) {
  const showBorder = useAppContext((appCtx) => appCtx.showBorder);
  const pressed = useRef<HTMLElement>(null);
  useEffect(() => {
    if (busy) return;
    focusIfLost(pressed.current);
    pressed.current = null;
  }, [busy]);
  return (
    <Button
      {...rest}
      loading={busy}
      onClick={(event) => {
        pressed.current = event.currentTarget;
        onClick?.(event);
      }}
      sx={[busy && showBorder && busyBorder, ...(Array.isArray(sx) ? sx : [sx])]}
    />
  );
}
