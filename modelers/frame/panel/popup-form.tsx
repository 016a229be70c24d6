import { type ComponentType, useState } from "react";
import type { Edit } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { Dialog, type DialogSize } from "../controls/dialog.tsx";
import { useModeler } from "../view/modeler-context.ts";
import type { PopupProps, PropertyEditor, PropertyEntry } from "./property-editor.ts";

export interface FormProps<Draft> {
  readonly draft: Draft;
  readonly entry: PropertyEntry;
  onChange(draft: Draft): void;
}

/** What a popup stores, or why it can't. */
export type Result = { readonly value: unknown; also?(edit: Edit): void } | { readonly problem: string };

interface PopupForm<Draft> {
  readonly size?: DialogSize;
  /** Turns the stored value into what the form works on. The value itself never changes. */
  read(value: unknown, entry: PropertyEntry): Draft;
  write(draft: Draft, entry: PropertyEntry): Result;
  readonly Form: ComponentType<FormProps<Draft>>;
}

/** An editor for values that need more room than the panel has: a form in a dialog, which writes when it is saved. */
export const inPopup = <Draft,>(form: PopupForm<Draft>): PropertyEditor["edit"] => ({
  place: "popup",
  popup: (props) => <Popup form={form} {...props} />,
});

function Popup<Draft>({ form, entry, onClose }: PopupProps & { readonly form: PopupForm<Draft> }) {
  const modeler = useModeler();
  const [draft, setDraft] = useState(() => form.read(structuredClone(entry.value), entry));
  const save = () => {
    const result = form.write(draft, entry);
    if ("problem" in result) {
      modeler.showProblem(result.problem);
      return;
    }
    entry.write(result.value, result.also);
    onClose();
  };
  const title = textOf(entry.property.title);
  return (
    <Dialog title={title} size={form.size} action="Save" onAction={save} onClose={onClose}>
      <form.Form draft={draft} entry={entry} onChange={setDraft} />
    </Dialog>
  );
}
