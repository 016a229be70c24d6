import { type ComponentType, useEffect, useState } from "react";
import type { Edit } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { Dialog, type DialogSize } from "#modelers/kit";
import { useModeler } from "../view/modeler-context.ts";
import type { PopupEdit, PopupProps, PropertyEntry } from "./property-editor.ts";
import { ValueDialog } from "./value-dialog.tsx";

export interface FormProps<Draft> {
  readonly draft: Draft;
  readonly entry: PropertyEntry;
  onChange(draft: Draft): void;
}

/** What a popup stores, or why it can't; then it can also lead to the place, by a draft with that entry selected. */
export type Result<Draft> =
  { readonly value: unknown; also?(edit: Edit): void } | { readonly problem: string; readonly draft?: Draft };

interface PopupForm<Draft> {
  readonly size?: DialogSize;
  /**
   * Turns the stored value into what the form works on. The value itself never changes. Nothing for one that the
   * form would damage: it only shows.
   */
  read(value: unknown, entry: PropertyEntry): Draft | undefined;
  /** Changes nothing itself. */
  write(draft: Draft, entry: PropertyEntry): Result<Draft>;
  readonly Form: ComponentType<FormProps<Draft>>;
}

/** An editor for values that need more room than the panel has: a form in a dialog, which writes when it is saved. */
export const inPopup = <Draft,>(form: PopupForm<Draft>): PopupEdit => ({
  place: "popup",
  popup: (props) => <Popup form={form} {...props} />,
});

function Popup<Draft>({ form, entry, onClose }: PopupProps & { readonly form: PopupForm<Draft> }) {
  const modeler = useModeler();
  const [first] = useState(() => form.read(structuredClone(entry.value), entry));
  const [draft, setDraft] = useState(first);
  const { signal } = entry.editor;
  useEffect(() => {
    // The host has opened another model: there is nothing left to write to.
    signal.addEventListener("abort", onClose);
    return () => signal.removeEventListener("abort", onClose);
  }, [signal, onClose]);
  if (first === undefined || draft === undefined) return <ValueDialog entry={entry} onClose={onClose} />;

  const save = () => {
    const result = form.write(draft, entry);
    if ("problem" in result) {
      modeler.showProblem(result.problem);
      setDraft(result.draft ?? draft);
      return;
    }
    entry.write(result.value, result.also);
    onClose();
  };
  /** What is merely selected in the form makes no difference. */
  const storedBy = (state: Draft) => {
    const result = form.write(state, entry);
    return JSON.stringify("problem" in result ? state : result.value);
  };
  return (
    <Dialog
      title={textOf(entry.property.title)}
      size={form.size}
      action="Save"
      isChanged={() => draft !== first && storedBy(draft) !== storedBy(first)}
      onAction={save}
      onClose={onClose}
    >
      <form.Form draft={draft} entry={entry} onChange={setDraft} />
    </Dialog>
  );
}
