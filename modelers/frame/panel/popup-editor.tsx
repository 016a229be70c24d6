import { type ComponentType, useEffect, useRef, useState } from "react";
import type { JsonRecord } from "#base/json";
import { textOf } from "#diagram/stencilsets";
import { Dialog, type DialogStyle, ErrorBanner } from "#modelers/kit";
import { useModeler } from "../view/modeler-context.ts";
import type { PopupEdit, PopupProps, PropertyEntry, RelatedEdits } from "./property-editor.ts";
import { ValueDialog } from "./value-dialog.tsx";

export interface FormProps<Draft> {
  readonly draft: Draft;
  readonly entry: PropertyEntry;
  onChange(draft: Draft): void;
  /** Reports a refused action like a validation error. `draft` replaces the current one. */
  onError(error: string, draft?: Draft): void;
}

/** The value to store, or a validation error. An error's `draft` replaces the current one, to select the culprit. */
type WriteResult<Draft> =
  | {
      readonly value: unknown;
      /** Values of other properties of the same shape, by id. */
      readonly otherProperties?: JsonRecord;
      readonly relatedEdits?: RelatedEdits;
    }
  | { readonly error: string; readonly draft?: Draft };

interface PopupDefinition<Draft> extends DialogStyle {
  /** Shows validation errors in a banner with this class instead of the modeler's alert. */
  readonly errorBannerClass?: string | undefined;
  /** Errors show in the banner, or as a toast that closes with the popup, even if the host shows errors itself. */
  readonly ownsErrors?: boolean | undefined;
  /** Turns a copy of the stored value into a draft. `undefined` for an unreadable value, which opens read-only. */
  read(value: unknown, entry: PropertyEntry): Draft | undefined;
  /** Must be pure: it is also called to detect unsaved changes. */
  write(draft: Draft, entry: PropertyEntry): WriteResult<Draft>;
  /** "Save" is disabled while this is false. */
  canSave?(draft: Draft, entry: PropertyEntry): boolean;
  readonly Form: ComponentType<FormProps<Draft>>;
}

/** A property editor that edits a draft in a dialog and writes it on "Save". */
export const popupEditor = <Draft,>(definition: PopupDefinition<Draft>): PopupEdit => ({
  place: "popup",
  popup: (props) => <Popup definition={definition} {...props} />,
});

function Popup<Draft>({
  definition,
  entry,
  onClose,
}: PopupProps & { readonly definition: PopupDefinition<Draft> }) {
  const { read, write, Form, errorBannerClass, ownsErrors, canSave, ...style } = definition;
  const modeler = useModeler();
  const [initial] = useState(() => read(structuredClone(entry.value), entry));
  const [draft, setDraft] = useState(initial);
  const [error, setError] = useState<string>();
  const removeToast = useRef<() => void>(undefined);
  useEffect(() => () => removeToast.current?.(), []);
  const { signal } = entry.editor;
  useEffect(() => {
    // Closes when the host opens another model.
    signal.addEventListener("abort", onClose);
    return () => signal.removeEventListener("abort", onClose);
  }, [signal, onClose]);
  if (initial === undefined || draft === undefined) return <ValueDialog entry={entry} onClose={onClose} />;

  /** Compares stored forms, so that a change of selection alone doesn't count. */
  const serialize = (state: Draft) => {
    const result = write(state, entry);
    return JSON.stringify("error" in result ? state : [result.value, result.otherProperties]);
  };
  const showError = (text: string, next: Draft = draft) => {
    if (errorBannerClass && (ownsErrors || !modeler.hostShowsErrors)) setError(text);
    else if (ownsErrors) {
      removeToast.current?.();
      removeToast.current = modeler.toastService.error(text);
    } else modeler.showProblem(text);
    setDraft(next);
  };
  const save = () => {
    const result = write(draft, entry);
    if ("error" in result) return showError(result.error, result.draft);
    entry.write(result.value, (edit) => {
      for (const [id, value] of Object.entries(result.otherProperties ?? {})) {
        edit.setProperty(entry.shape, `diagram-${id}`, value);
      }
      result.relatedEdits?.(edit);
    });
    onClose();
  };
  const change = (next: Draft) => {
    setDraft(next);
    setError(undefined);
  };
  return (
    <Dialog
      {...style}
      title={textOf(entry.property.title)}
      action="Save"
      isActionDisabled={canSave?.(draft, entry) === false}
      isDirty={() => draft !== initial && serialize(draft) !== serialize(initial)}
      onAction={save}
      onClose={onClose}
    >
      {error && errorBannerClass && <ErrorBanner text={error} className={errorBannerClass} />}
      <Form draft={draft} entry={entry} onChange={change} onError={showError} />
    </Dialog>
  );
}
