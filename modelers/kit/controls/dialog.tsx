import { XIcon } from "@phosphor-icons/react";
import { type KeyboardEvent, type ReactNode, useId, useLayoutEffect, useRef, useState } from "react";
import { Question } from "./question.tsx";

export type DialogSize = "small" | "medium" | "large";

interface Props {
  readonly title: string;
  readonly size?: DialogSize | undefined;
  /** The verb of the main button; a dialog that only shows something has none. */
  readonly action?: string | undefined;
  readonly isActionDisabled?: boolean;
  readonly children: ReactNode;
  /** Whether something would be lost. Then Escape, which is soon pressed by mistake, asks first. */
  isChanged?(): boolean;
  onAction?(): void;
  onClose(): void;
}

/** Stands over the whole page. A press beside it doesn't close it, and the focus goes back to where it was. */
export function Dialog(props: Props) {
  const { title, size = "medium", action, isActionDisabled, isChanged, children, onAction, onClose } = props;
  const dialog = useRef<HTMLDialogElement>(null);
  const body = useRef<HTMLDivElement>(null);
  const [isAsking, setAsking] = useState(false);
  const titleId = useId();
  useLayoutEffect(() => {
    const element = dialog.current;
    element?.showModal();
    body.current?.querySelector<HTMLElement>(fields)?.focus();
    // Only a dialog that is closed while it is still in the page gives the focus back.
    return () => element?.close();
  }, []);
  const leave = () => (isChanged?.() ? setAsking(true) : onClose());
  const press = (event: KeyboardEvent) => {
    const hasModifier = event.ctrlKey || event.metaKey;
    if (event.key === "Escape") leave();
    else if (!hasModifier || !["Enter", "s"].includes(event.key)) return;
    else if (action && !isActionDisabled) onAction?.();
    // The host has keys of its own for the same.
    event.preventDefault();
    event.stopPropagation();
  };
  return (
    <dialog
      ref={dialog}
      className={`modal-content ${size}`}
      aria-labelledby={titleId}
      onCancel={(event) => {
        event.preventDefault();
        leave();
      }}
      onKeyDown={press}
    >
      <header className="modal-header">
        <h2 id={titleId}>{title}</h2>
        <button type="button" className="closeModel" aria-label="Close" onClick={onClose}>
          <XIcon size={16} />
        </button>
      </header>
      <div ref={body} className="modal-body">
        {children}
      </div>
      <footer className="modal-footer">
        {isAsking ? (
          <Question
            text="Your changes aren't saved."
            yes="Discard"
            no="Keep editing"
            onYes={onClose}
            onNo={() => setAsking(false)}
          />
        ) : (
          <>
            <button type="button" className="btn btn-secondary" onClick={onClose}>
              {action ? "Cancel" : "Close"}
            </button>
            {action && (
              <button
                type="button"
                className="btn btn-primary"
                disabled={isActionDisabled}
                onClick={onAction}
              >
                {action}
              </button>
            )}
          </>
        )}
      </footer>
    </dialog>
  );
}

/** What the focus begins at: the first thing that can be filled in or opened. */
const fields = ":is(input, select, textarea, button):not(:disabled), [tabindex='0']";
