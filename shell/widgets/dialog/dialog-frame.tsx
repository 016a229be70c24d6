import { Button, type ButtonProps, Dialog, IconButton, styled } from "@mui/material";
import { XIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, type ReactNode, useId, useState } from "react";
import { tokens } from "#shell/theme";
import { BusyButton } from "../busy-button.tsx";

const widths = {
  small: tokens.width.dialogSmall,
  medium: tokens.width.dialog,
  large: tokens.width.dialogLarge,
} as const;

export type DialogWidth = keyof typeof widths;

const Panel = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  minHeight: 0,
  "& header": { display: "flex", alignItems: "center", gap: 8, padding: "10px 12px 2px 20px" },
  "& h2": { ...theme.typography.h2, flex: 1, minWidth: 0, margin: 0, overflowWrap: "anywhere" },
  "& .body": { padding: "6px 20px", overflow: "auto" },
  "& .body > p": { margin: "0 0 4px" },
  "& footer": { display: "flex", justifyContent: "flex-end", gap: 8, padding: "20px 20px 16px" },
  // The focus starts there without a key, where the browser would hide it.
  "& footer .close:focus": { outline: `2px solid ${theme.vars.palette.here}`, outlineOffset: 2 },
  "& footer .MuiButton-root": { height: tokens.height.controlInForm, padding: "0 14px" },
}));

export interface MainAction {
  /** A verb, the one of the title. */
  label: string;
  /** The button is busy until the promise settles. */
  run(): unknown;
  disabled?: boolean;
  /** It deletes or ends something: the button is red, and the focus starts on "Cancel". */
  danger?: boolean;
}

interface DialogFrameProps {
  open: boolean;
  title: ReactNode;
  width?: DialogWidth;
  /** Called by "Cancel", Esc, the cross and, until something is entered, a click beside the dialog. */
  onClose(): void;
  closeLabel?: string;
  main?: MainAction;
  children: ReactNode;
}

/** Enter in a field with one line. What opens over the dialog, such as a filter, has an Enter of its own. */
function endsEntry({ target, currentTarget, nativeEvent }: KeyboardEvent): boolean {
  const isField = target instanceof HTMLInputElement && /^(text|number|password|url)$/.test(target.type);
  return isField && target.role !== "combobox" && !nativeEvent.isComposing && currentTarget.contains(target);
}

/** A dialog whose title and buttons stay while its content scrolls. Enter in a field, or Ctrl Enter, runs the main action. */
export function DialogFrame({
  open,
  title,
  width = "medium",
  onClose,
  closeLabel = "Cancel",
  main,
  children,
}: DialogFrameProps) {
  const titleId = useId();
  const [busy, setBusy] = useState(false);
  /** Something was entered, which a click that misses the dialog must not throw away. */
  const [isEdited, setIsEdited] = useState(false);

  const run = async () => {
    if (!main || main.disabled || busy) return;
    setBusy(true);
    try {
      await main.run();
    } finally {
      setBusy(false);
    }
  };

  const press = (event: KeyboardEvent) => {
    if (event.key !== "Enter" || event.defaultPrevented) return;
    if (!event.ctrlKey && !event.metaKey && !endsEntry(event)) return;
    event.preventDefault();
    run();
  };

  const mainLook: Partial<ButtonProps> = { variant: "contained", color: main?.danger ? "error" : "primary" };
  return (
    <Dialog
      open={open}
      onClose={(_, reason) => {
        if (reason !== "backdropClick" || !isEdited) onClose();
      }}
      onKeyDown={press}
      onChange={() => setIsEdited(true)}
      aria-labelledby={titleId}
      slotProps={{ paper: { sx: { width: widths[width], maxWidth: "calc(100% - 32px)", m: 2 } } }}
    >
      <Panel>
        <header>
          <h2 id={titleId}>{title}</h2>
          <IconButton aria-label="Close" onClick={onClose}>
            <XIcon size={16} />
          </IconButton>
        </header>
        <div className="body">{children}</div>
        <footer>
          <Button className="close" onClick={onClose} autoFocus={main?.danger}>
            {closeLabel}
          </Button>
          {main && (
            <BusyButton {...mainLook} busy={busy} disabled={main.disabled} onClick={run}>
              {main.label}
            </BusyButton>
          )}
        </footer>
      </Panel>
    </Dialog>
  );
}
