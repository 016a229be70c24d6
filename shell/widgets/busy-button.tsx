import { Button, type ButtonProps } from "@mui/material";
import { useAppContext } from "#shell/context";

/** Look of a control whose request is running, for developers who want to see what a control calls. */
export const busyBorder = { outline: "1px solid red", outlineOffset: -1 };

interface BusyButtonProps extends ButtonProps {
  busy: boolean;
}

/** A button that started a request: it turns while the request runs, and keeps its width. */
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
