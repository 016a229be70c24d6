import { Button, type ButtonProps } from "@mui/material";
import { useAppContext } from "#shell/context";

/** Outline of a control whose request is running, when `showBorder` is on. */
export const busyBorder = { outline: "1px solid red", outlineOffset: -1 };

interface BusyButtonProps extends ButtonProps {
  busy: boolean;
}

/** A button that shows a spinner while its request runs, and keeps its width. */
export function BusyButton({ busy, sx = [], ...rest }: BusyButtonProps) {
  const showBorder = useAppContext((appCtx) => appCtx.showBorder);
  return (
    <Button
      {...rest}
      loading={busy}
      sx={[busy && showBorder && busyBorder, ...(Array.isArray(sx) ? sx : [sx])]}
    />
  );
}
