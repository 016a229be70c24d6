import { type KeyboardEvent, useCallback, useContext, useLayoutEffect, useRef, useState } from "react";
import { PendingEditsContext } from "./pending-edits.ts";

interface Props {
  readonly id?: string;
  readonly value: string;
  /** Enter begins a new line. Without this, it keeps the text, and long texts are broken only where they are shown. */
  readonly hasLines?: boolean;
  readonly isCode?: boolean;
  /** Says so when the field was left empty. */
  readonly isRequired?: boolean | undefined;
  readonly placeholder?: string;
  /** Puts a text in order before it is kept. */
  tidy?(text: string): string;
  /** Hears of each change while the user types, and of nothing when the user has given it up. */
  onType?(text: string | undefined): void;
  /** Gets the text when the field is left. */
  onKeep(text: string): void;
}

/**
 * Keeps what is typed until the field is left. The text is not lost either when the field vanishes before that, or
 * when the host reads the model. Escape brings the old text back.
 */
export function TextField(props: Props) {
  const { id, value, hasLines = false, isCode = false, isRequired, placeholder, onType } = props;
  const pendingEdits = useContext(PendingEditsContext);
  const field = useRef<HTMLTextAreaElement>(null);
  const isTyped = useRef(false);
  const [wasLeft, setLeft] = useState(false);
  const isMissing = isRequired === true && wasLeft && value === "";
  const latest = useRef(props);
  useLayoutEffect(() => {
    latest.current = props;
  });
  useLayoutEffect(() => {
    if (field.current) field.current.value = value;
  }, [value]);
  const commit = useCallback((element: HTMLTextAreaElement) => {
    if (!isTyped.current) return;
    isTyped.current = false;
    const { tidy, onKeep } = latest.current;
    if (tidy) element.value = tidy(element.value);
    onKeep(element.value);
  }, []);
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

  const press = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    const hasModifier = event.ctrlKey || event.metaKey;
    if (event.key === "Enter" && (!hasLines || hasModifier)) {
      event.preventDefault();
      commit(event.currentTarget);
    } else if (event.key === "Escape" && isTyped.current) {
      event.preventDefault();
      event.stopPropagation();
      isTyped.current = false;
      event.currentTarget.value = value;
      onType?.(undefined);
    }
    // What is being typed has a history of its own.
    if (hasModifier && isTyped.current) event.stopPropagation();
  };
  return (
    <>
      <textarea
        ref={field}
        id={id}
        className={isCode ? "form-control text-form-control code" : "form-control text-form-control"}
        rows={1}
        defaultValue={value}
        placeholder={placeholder}
        spellCheck={!isCode}
        aria-invalid={isMissing}
        onBlur={() => setLeft(true)}
        onInput={(event) => {
          isTyped.current = true;
          onType?.(event.currentTarget.value);
        }}
        onKeyDown={press}
      />
      {isMissing && <p className="field-problem">This is a required field</p>}
    </>
  );
}
