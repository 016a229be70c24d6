/*
 * Draws an inline alert with a cancel and a confirm button, which takes the focus on mounting and
 * gives it back on unmounting. It never hides itself: the parent has to stop rendering it after
 * `onConfirm` or `onCancel`.
 */
import { useId, useLayoutEffect, useRef } from "react";
import { takeEscape } from "#base/layers";
import { Icon } from "../icons/icon.tsx";

export interface ConfirmationTexts {
  readonly text: string;
  readonly confirmLabel: string;
  readonly cancelLabel?: string;
}

interface Props extends ConfirmationTexts {
  onConfirm(): void;
  onCancel(): void;
}

/** Confirms a destructive action inside the open dialog, so that dialogs never stack. */
export function Confirmation({ text, confirmLabel, cancelLabel = "Cancel", onConfirm, onCancel }: Props) {
  const id = useId();
  const cancelButton = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    // In a shadow tree `document.activeElement` is only the host, so the button's own root is
    // asked.
    const root = cancelButton.current?.getRootNode() as ShadowRoot | undefined;
    // Must be read before the next line moves the focus, or the cleanup would return it to the
    // cancel button.
    const previousFocus = root?.activeElement as HTMLElement | null | undefined;
    cancelButton.current?.focus();
    return () => previousFocus?.focus();
  }, []);
  return (
    <div
      className="confirmation"
      role="alertdialog"
      aria-labelledby={id}
      onKeyDown={(event) => takeEscape(event) && onCancel()}
    >
      <Icon name="notification_warning" />
      <p id={id}>{text}</p>
      <button ref={cancelButton} type="button" className="btn btn-secondary" onClick={onCancel}>
        {cancelLabel}
      </button>
      <button type="button" className="btn btn-danger" onClick={onConfirm}>
        {confirmLabel}
      </button>
    </div>
  );
}
