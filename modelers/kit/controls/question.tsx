import { useId, useLayoutEffect, useRef } from "react";

interface Props {
  readonly text: string;
  /** The verb that goes ahead. */
  readonly yes: string;
  readonly no?: string;
  onYes(): void;
  onNo(): void;
}

/** Asks before something is lost, inside the open dialog: dialogs never stand over each other. */
export function Question({ text, yes, no = "Cancel", onYes, onNo }: Props) {
  const id = useId();
  const safeButton = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    const root = safeButton.current?.getRootNode() as ShadowRoot | undefined;
    const before = root?.activeElement as HTMLElement | null | undefined;
    safeButton.current?.focus();
    return () => before?.focus();
  }, []);
  return (
    <div
      className="question"
      role="alertdialog"
      aria-labelledby={id}
      onKeyDown={(event) => {
        if (event.key !== "Escape") return;
        event.preventDefault();
        event.stopPropagation();
        onNo();
      }}
    >
      <p id={id}>{text}</p>
      <button ref={safeButton} type="button" className="btn btn-secondary" onClick={onNo}>
        {no}
      </button>
      <button type="button" className="btn btn-danger" onClick={onYes}>
        {yes}
      </button>
    </div>
  );
}
