import { type ComponentType, useEffect, useRef, useState } from "react";
import { isSameJson, type JsonRecord } from "#base/json";
import { Shape, writeProperties } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { Dialog, type DialogStyle, ErrorBanner } from "#modelers/kit";
import { useModeler } from "../modeler-context.ts";
import type { PopupEdit, PopupProps, PropertyEntry, RelatedEdits } from "./property-editor.ts";
import { setOtherProperties } from "./property-entry.ts";
import { ValueDialog } from "./value-dialog.tsx";

export interface FormProps<Draft> {
  readonly draft: Draft;
  readonly entry: PropertyEntry;
  onChange(draft: Draft): void;
  /**
   * Reports a refused action like a validation error. `draft` replaces the current one.
   * @param duration milliseconds after which the error leaves the banner
   */
  onError(error: string, draft?: Draft, duration?: number): void;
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

/** Where "Next" and "Back" lead from a step of a wizard. The step without `next` has "Save". */
interface WizardStep<Draft> {
  next?(): { readonly draft: Draft; readonly error?: string };
  back?(): Draft;
}

interface PopupDefinition<Draft> extends DialogStyle {
  /** Shows validation errors in a banner with this class instead of the modeler's alert. */
  readonly errorBannerClass?: string | undefined;
  /** Errors show in the banner, or as a toast until the next action, even if the host shows errors itself. */
  readonly ownsErrors?: boolean | undefined;
  /** Turns a copy of the stored value into a draft. `undefined` for an unreadable value, which opens read-only. */
  read(value: unknown, entry: PropertyEntry): Draft | undefined;
  /** Must be pure: it is also called to detect unsaved changes. */
  write(draft: Draft, entry: PropertyEntry): WriteResult<Draft>;
  /**
   * Adds to the draft what has changed in the stored value since the popup opened. Without it, or if it gives nothing,
   * such a change is reported, and only the next "Save" replaces it.
   */
  merge?(draft: Draft, opened: Draft, stored: Draft): Draft | undefined;
  /** "Save" is disabled while this is false. */
  canSave?(draft: Draft, entry: PropertyEntry): boolean;
  stepOf?(draft: Draft): WizardStep<Draft>;
  readonly Form: ComponentType<FormProps<Draft>>;
}

/** A property editor that edits a draft in a dialog and writes it on "Save". */
export const popupEditor = <Draft,>(definition: PopupDefinition<Draft>): PopupEdit => ({
  place: "popup",
  popup: (props) => <Popup definition={definition} {...props} />,
});

function Popup<Draft>({
  definition,
  entry: openedEntry,
  onClose,
}: PopupProps & { readonly definition: PopupDefinition<Draft> }) {
  const { read, write, merge, Form, errorBannerClass, ownsErrors, canSave, stepOf, ...style } = definition;
  const modeler = useModeler();
  /** The stored values that the draft takes into account, and the draft without an edit. */
  const [{ entry, properties, initial }, setBase] = useState(() => ({
    entry: openedEntry,
    properties: writeProperties(openedEntry.shape),
    initial: read(structuredClone(openedEntry.value), openedEntry),
  }));
  const [draft, setDraft] = useState(initial);
  const [error, setError] = useState<string>();
  const removeToast = useRef<() => void>(undefined);
  useEffect(() => () => removeToast.current?.(), []);
  const { signal } = entry.editor;
  useEffect(() => {
    // Closes when the host opens another model, which can also happen while the popup's code is loaded.
    if (signal.aborted) onClose();
    signal.addEventListener("abort", onClose);
    return () => signal.removeEventListener("abort", onClose);
  }, [signal, onClose]);
  if (initial === undefined || draft === undefined) return <ValueDialog entry={entry} onClose={onClose} />;

  /** Compares stored forms, so that a change of selection alone doesn't count. */
  const serialize = (state: Draft) => {
    const result = write(state, entry);
    return JSON.stringify("error" in result ? state : [result.value, result.otherProperties]);
  };
  const showError = (text: string, next: Draft = draft, duration?: number) => {
    if (errorBannerClass && (ownsErrors || !modeler.hostShowsErrors)) {
      setError(text);
      if (duration) setTimeout(() => setError((shown) => (shown === text ? undefined : shown)), duration);
    } else if (ownsErrors || !modeler.hostShowsErrors) {
      removeToast.current?.();
      removeToast.current = modeler.toastService.error(text);
    } else modeler.showProblem(text);
    setDraft(next);
  };
  const isDirty = () => draft !== initial && serialize(draft) !== serialize(initial);
  /** Whether others have changed what "Save" would replace. */
  const isOutdated = (latest: PropertyEntry, now: JsonRecord) => {
    if (!isSameJson(latest.value, entry.value)) return true;
    const result = write(draft, entry);
    const written = "error" in result ? [] : Object.keys(result.otherProperties ?? {});
    return written.some((id) => !isSameJson(now[id], properties[id]));
  };
  const save = () => {
    const { shape, property, editor } = entry;
    if (shape instanceof Shape && editor.diagram.shapes.find(shape.resourceId) !== shape)
      return showError("This element was deleted while you edited it, so nothing can be saved.");
    const latest = { ...entry, value: shape.properties.get(property.key) };
    const now = writeProperties(shape);
    if (!isOutdated(latest, now)) return store(draft, entry);
    if (!isDirty()) return onClose();
    const stored = read(structuredClone(latest.value), latest);
    setBase({ entry: latest, properties: now, initial: stored ?? initial });
    const merged = stored && merge?.(draft, initial, stored);
    if (merged) return store(merged, latest);
    showError("This value was changed while you edited it. Save again to replace that change.");
  };
  const store = (next: Draft, target: PropertyEntry) => {
    const result = write(next, target);
    if ("error" in result) return showError(result.error, result.draft ?? next);
    target.write(result.value, (edit) => {
      setOtherProperties(edit, target, result.otherProperties ?? {});
      result.relatedEdits?.(edit);
    });
    onClose();
  };
  const change = (next: Draft) => {
    setDraft(next);
    setError(undefined);
    removeToast.current?.();
  };
  const { next, back } = stepOf?.(draft) ?? {};
  const advance = (result: { draft: Draft; error?: string }) =>
    result.error ? showError(result.error, result.draft) : change(result.draft);
  return (
    <Dialog
      {...style}
      title={textOf(entry.property.title)}
      action={next ? "Next" : "Save"}
      isActionDisabled={canSave?.(draft, entry) === false}
      isDirty={isDirty}
      onAction={next ? () => advance(next()) : save}
      onBack={back && (() => change(back()))}
      onClose={onClose}
    >
      {error && errorBannerClass && <ErrorBanner text={error} className={errorBannerClass} />}
      <Form draft={draft} entry={entry} onChange={change} onError={showError} />
    </Dialog>
  );
}
