import { type KeyboardEvent, useCallback, useContext, useLayoutEffect, useRef, useState } from "react";
import { classNames } from "#base/class-names";
import { keysOf } from "#base/keys";
import { takeEscape } from "#base/layers";
import { FieldError } from "./form-field.tsx";
import { PendingEditsContext } from "./pending-edits.ts";

interface Props {
  readonly id?: string;
  readonly value: string;
  /** Enter inserts a line break. Otherwise it commits, and long texts only wrap on screen. */
  readonly isMultiline?: boolean;
  readonly isCode?: boolean;
  /** Shows an error once the user has emptied the field or left it empty. The text is committed anyway. */
  readonly isRequired?: boolean | undefined;
  readonly placeholder?: string;
  /** Applied to the text before it is committed. */
  normalize?(text: string): string;
  /** Called for each keystroke, and with `undefined` when Escape reverts the text. */
  onInput?(text: string | undefined): void;
  onCommit(text: string): void;
}

/** A panel field that commits on Enter, on blur, on unmount and when `PendingEdits` asks. Escape reverts. */
export function TextField(props: Props) {
  const { id, value, isMultiline = false, isCode = false, isRequired, placeholder, onInput } = props;
  const pendingEdits = useContext(PendingEditsContext);
  const field = useRef<HTMLTextAreaElement>(null);
  const isDirty = useRef(false);
  const [isTouched, setTouched] = useState(false);
  const [isEmpty, setEmpty] = useState(value === "");
  const isMissing = isRequired === true && isTouched && isEmpty;
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  const setText = useCallback((text: string) => {
    if (field.current) field.current.value = text;
    setEmpty(text === "");
  }, []);
  useLayoutEffect(() => setText(value), [setText, value]);
  // An undo that commits the text first gives the same value again.
  useLayoutEffect(() => {
    if (!isDirty.current) setText(value);
  });
  const commit = useCallback(
    (element: HTMLTextAreaElement) => {
      if (!isDirty.current) return;
      isDirty.current = false;
      const { normalize, onCommit } = latest.current;
      const text = normalize ? normalize(element.value) : element.value;
      setText(text);
      onCommit(text);
    },
    [setText],
  );
  useLayoutEffect(() => {
    const element = field.current;
    if (!element) return;
    const commitText = () => commit(element);
    const unregister = pendingEdits?.register(commitText);
    element.addEventListener("blur", commitText);
    return () => {
      unregister?.();
      element.removeEventListener("blur", commitText);
      commitText();
    };
  }, [pendingEdits, commit]);

  const handleKey = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    const hasModifier = event.ctrlKey || event.metaKey;
    if (event.key === "Enter" && (!isMultiline || hasModifier)) {
      event.preventDefault();
      commit(event.currentTarget);
    } else if (isDirty.current && takeEscape(event)) {
      isDirty.current = false;
      setText(value);
      onInput?.(undefined);
    }
    // Uncommitted text uses the browser's undo, not the diagram's. Saving is the host's, which reads the text too.
    if (hasModifier && isDirty.current && keysOf(event) !== "mod+S") event.stopPropagation();
  };
  return (
    <>
      <textarea
        ref={field}
        id={id}
        className={classNames(
          "form-control",
          isMultiline && "text-form-control",
          isCode && "code",
          isMissing && "input-error-div",
        )}
        rows={1}
        defaultValue={value}
        placeholder={placeholder}
        spellCheck={!isCode}
        aria-invalid={isMissing}
        onBlur={() => setTouched(true)}
        onInput={({ currentTarget }) => {
          isDirty.current = true;
          setTouched(true);
          setEmpty(currentTarget.value === "");
          onInput?.(currentTarget.value);
        }}
        onKeyDown={handleKey}
      />
      {isRequired && <FieldError>{isMissing && "This is a required field"}</FieldError>}
    </>
  );
}
