import { type KeyboardEvent, useLayoutEffect, useRef } from "react";
import { useModeler } from "../view/modeler-context.ts";

interface Props {
  readonly id?: string;
  readonly value: string;
  /** Enter begins a new line. Without this, it keeps the text, and long texts are broken only where they are shown. */
  readonly hasLines?: boolean;
  readonly isCode?: boolean;
  readonly placeholder?: string;
  /** Hears of each change while the user types, and of nothing when the user has given it up. */
  onType?(text: string | undefined): void;
  /** Gets the text when the field is left. */
  onKeep(text: string): void;
}

/**
 * Keeps what is typed until the field is left. The text is not lost either when the field vanishes before that, or
 * when the host reads the model. Escape brings the old text back.
 */
export function TextField({ id, value, hasLines = false, isCode, placeholder, onType, onKeep }: Props) {
  const { drafts } = useModeler();
  const field = useRef<HTMLTextAreaElement>(null);
  const isTyped = useRef(false);
  const latestKeep = useRef(onKeep);
  useLayoutEffect(() => {
    latestKeep.current = onKeep;
  });
  useLayoutEffect(() => {
    if (field.current) field.current.value = value;
  }, [value]);
  useLayoutEffect(() => {
    const element = field.current;
    if (!element) return;
    const keep = () => {
      if (!isTyped.current) return;
      isTyped.current = false;
      latestKeep.current(hasLines ? element.value : element.value.replace(/\s*\n\s*/g, " "));
    };
    drafts.add(keep);
    element.addEventListener("blur", keep);
    return () => {
      drafts.delete(keep);
      element.removeEventListener("blur", keep);
      keep();
    };
  }, [drafts, hasLines]);

  const press = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    const { currentTarget } = event;
    if (event.key === "Enter" && (!hasLines || event.ctrlKey || event.metaKey)) {
      event.preventDefault();
      currentTarget.blur();
    } else if (event.key === "Escape" && isTyped.current) {
      event.stopPropagation();
      isTyped.current = false;
      currentTarget.value = value;
      onType?.(undefined);
    }
  };
  return (
    <textarea
      ref={field}
      id={id}
      className={isCode ? "form-control text-form-control code" : "form-control text-form-control"}
      rows={1}
      defaultValue={value}
      placeholder={placeholder}
      spellCheck={!isCode}
      onInput={(event) => {
        isTyped.current = true;
        onType?.(event.currentTarget.value);
      }}
      onKeyDown={press}
    />
  );
}
