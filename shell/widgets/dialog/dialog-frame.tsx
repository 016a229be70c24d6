import { Button, type ButtonProps, Dialog, FormHelperText, IconButton, styled } from "@mui/material";
import { XIcon } from "@phosphor-icons/react";
import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type SyntheticEvent,
  useEffect,
  useId,
  useRef,
  useState,
} from "react";
import { getFocusedElement } from "#base/layers";
import { tokens } from "#shell/theme";
import { BusyButton } from "../busy-button.tsx";
import { dragHandle } from "./drag-handle.ts";
import { guardDialog } from "./entries.ts";
import { bringToFront } from "./front-dialog.ts";
import { type DialogAction, useDialogAction } from "./running-dialog.ts";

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
  "& > header": { display: "flex", alignItems: "center", gap: 8, padding: "10px 12px 2px 20px" },
  "& > header > h2": {
    ...theme.typography.h2,
    flex: 1,
    minWidth: 0,
    margin: 0,
    overflowWrap: "anywhere",
    // A name in the title can be of any length.
    display: "-webkit-box",
    WebkitBoxOrient: "vertical",
    WebkitLineClamp: 3,
    overflow: "hidden",
  },
  "& > .body": { padding: "6px 20px", overflow: "auto", overflowWrap: "anywhere" },
  "& > .body > p": { margin: "0 0 4px" },
  "& > footer": { display: "flex", justifyContent: "flex-end", gap: 8, padding: "20px 20px 16px" },
  // Shows the initial focus, which the browser hides unless a key was pressed.
  "& > footer .close:focus": { outline: `2px solid ${theme.vars.palette.here}`, outlineOffset: 2 },
  "& .question, & .problem": { alignSelf: "center", margin: "0 auto 0 0" },
  "& .question": { fontWeight: 600 },
  "& > footer .MuiButton-root": { height: tokens.height.controlInForm, padding: "0 14px" },
}));

export interface MainAction {
  /** A verb, the one of the title. */
  label: string;
  /** The button is busy until the promise settles. Until then only "Cancel" closes the dialog. */
  run: DialogAction;
  disabled?: boolean;
  /** It deletes or ends something: the button is red, and the focus starts on "Cancel". */
  danger?: boolean;
  /** The user has asked for it and can take it back: the focus starts on its button, so Enter is enough. */
  undoable?: boolean;
  /** Why it wasn't carried out. It stands beside the buttons, where a long content can't hide it. */
  problem?: string;
}

interface DialogFrameProps {
  open: boolean;
  title: string;
  width?: DialogWidth;
  /**
   * Whether the dialog holds entries that closing would lose. By default it does once a text or a file has been entered.
   */
  hasEntries?: boolean;
  /**
   * Called with true once the main action was carried out, and with false by "Cancel". Esc, the cross and a click outside
   * cancel too, but ask first if there are entries. So does a button "Close", which doesn't say that they go.
   */
  onClose(isDone: boolean): void;
  closeLabel?: string;
  /** It can be dragged by its title bar, to uncover what it is about. */
  draggable?: boolean;
  main?: MainAction;
  children: ReactNode;
}

/** Enter in a field with one line. What opens over the dialog, such as a filter, has an Enter of its own. */
function endsEntry({ target, currentTarget }: KeyboardEvent): boolean {
  const isField = target instanceof HTMLInputElement && /^(text|number|password|url)$/.test(target.type);
  return isField && currentTarget.contains(target);
}

/** A change of a text or file field of the dialog itself. Check boxes and the fields of popovers don't count. */
function isEntry({ target, currentTarget }: SyntheticEvent): boolean {
  const field = target as Element;
  return currentTarget.contains(field) && field.matches("textarea, input:not([type=checkbox], [type=radio])");
}

/** A press beside the dialog leaves the focus in its field, to which "Keep editing" returns. */
const keepFocus = (event: MouseEvent) =>
  (event.target as Element).matches(".MuiDialog-container") && event.preventDefault();

/** The second click of a double click lands beside the dialog that the first one has opened. */
const isRepeatedClick = (event: object): boolean => "detail" in event && Number(event.detail) > 1;

/** A dialog whose title and buttons stay while its content scrolls. Enter in a field, or Ctrl Enter, runs the main action. */
export function DialogFrame({
  open,
  title,
  width = "medium",
  hasEntries,
  onClose,
  closeLabel = "Cancel",
  draggable = false,
  main,
  children,
}: DialogFrameProps) {
  const titleId = useId();
  const body = useRef<HTMLDivElement>(null);
  const [panel, setPanel] = useState<HTMLElement | null>(null);
  useEffect(() => {
    const dialog = panel?.closest("[role=dialog]");
    return open && dialog ? bringToFront(dialog) : undefined;
  }, [open, panel]);
  const action = useDialogAction(title, open, onClose);
  const { busy, cancel } = action;
  const [wasTyped, setWasTyped] = useState(false);
  const [isAsking, setIsAsking] = useState(false);
  if (!open && (wasTyped || isAsking)) {
    setWasTyped(false);
    setIsAsking(false);
  }
  const isGuarded = open && (hasEntries ?? wasTyped);
  useEffect(() => (isGuarded ? guardDialog() : undefined), [isGuarded]);
  const focusBeforeAsking = useRef<HTMLElement>(undefined);
  const keepEditing = () => {
    setIsAsking(false);
    focusBeforeAsking.current?.focus();
  };
  const dismiss = () => {
    // Whoever has just pressed the main button, and goes on beside the dialog, doesn't mean to cancel.
    if (busy) return;
    if (isAsking) return keepEditing();
    if (!isGuarded) return cancel();
    focusBeforeAsking.current = getFocusedElement();
    setIsAsking(true);
  };

  const run = () => {
    if (!main || main.disabled || busy || isAsking) return;
    void action.run(main.run, body.current);
  };

  const press = (event: KeyboardEvent) => {
    // A key that is held since it opened the dialog repeats here.
    if (event.key !== "Enter" || event.repeat || event.defaultPrevented) return;
    if (!event.ctrlKey && !event.metaKey && !endsEntry(event)) return;
    event.preventDefault();
    run();
  };

  const mainLook: Partial<ButtonProps> = { variant: "contained", color: main?.danger ? "error" : "primary" };
  return (
    <Dialog
      open={open}
      onClose={(event) => isRepeatedClick(event) || dismiss()}
      onKeyDown={press}
      onMouseDown={keepFocus}
      onChange={(event) => isEntry(event) && setWasTyped(true)}
      aria-labelledby={titleId}
      // The focus starts on a button, below the text.
      aria-describedby={main?.danger || main?.undoable ? `${titleId}body` : undefined}
      slotProps={{ paper: { sx: { width: widths[width], maxWidth: "calc(100% - 32px)", m: 2 } } }}
    >
      <Panel ref={setPanel}>
        <header {...(draggable && dragHandle)}>
          <h2 id={titleId}>{title}</h2>
          <IconButton aria-label="Close" disabled={busy} onClick={dismiss}>
            <XIcon size={16} />
          </IconButton>
        </header>
        <div className="body" id={`${titleId}body`} ref={body}>
          {children}
        </div>
        {isAsking && (
          <footer>
            <span className="question" role="alert">
              Discard what you entered?
            </span>
            <Button className="close" autoFocus onClick={keepEditing}>
              Keep editing
            </Button>
            <Button variant="contained" color="error" onClick={cancel}>
              Discard
            </Button>
          </footer>
        )}
        {!isAsking && (
          <footer>
            {main?.problem && (
              <FormHelperText className="problem" error role="alert">
                {main.problem}
              </FormHelperText>
            )}
            <Button
              className="close"
              onClick={closeLabel === "Close" && !busy ? dismiss : cancel}
              autoFocus={main?.danger}
            >
              {busy ? "Cancel" : closeLabel}
            </Button>
            {main && (
              <BusyButton
                {...mainLook}
                busy={busy}
                disabled={main.disabled}
                autoFocus={main.undoable}
                onClick={run}
              >
                {main.label}
              </BusyButton>
            )}
          </footer>
        )}
      </Panel>
    </Dialog>
  );
}
