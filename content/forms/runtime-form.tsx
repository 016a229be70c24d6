import { styled } from "@mui/material";
import { type ReactNode, type Ref, useEffect, useImperativeHandle, useRef } from "react";
import { type JsonRecord, parseJsonText, readRecord } from "#base/json";
import { dataOr, failure, mapResult, type Result, success } from "#base/result";
import type { FormDataResult, LoadFormParameters } from "#forms/client";
import { LoadStatus, PrintedAlone, useLoad } from "#shell/widgets";
import { keepAttachments, openForm } from "./attachments.ts";
import { callForms, entryListeners, readInitialFormData } from "./form-service.ts";
import {
  areOnlyLeftOutFiles,
  blockingProblems,
  type FieldKind,
  handedIn,
  problemsOfEntries,
  type ReadingOptions,
  toFieldValue,
} from "./given-data.ts";

// Drop-downs and calendars open inside the form's element, so it needs room for them.
const Host = styled("div")({
  display: "grid",
  "& > *": { minHeight: 400, minWidth: 0 },
  // The page shrinks to a wide table then, which lost its last columns. The form's element has a style of its own.
  "@media print": { "& > *": { overflow: "visible !important" } },
});

/** A form of the service: by `definitionId`, or by namespace and name. Empty texts count as absent. */
export type FormChoice = Omit<LoadFormParameters, "locale" | "readOnly">;

export interface FilledForm extends FormDataResult {
  /** What `formData` was before anybody entered something. */
  initialData: JsonRecord;
}

export interface RuntimeFormHandle {
  /**
   * Waits for the form, shows its errors and goes to the first. The data is that of the form's fields: what was given to them, with
   * default values and what was entered. An emptied field is null. An untouched box is false and an untouched list empty,
   * unless somebody will go on later. Nothing if the form failed to load.
   */
  getFormData(options?: ReadingOptions): Promise<FilledForm | undefined>;
  /** The names of the fields for a day or a moment, whose data are texts. */
  getDateFields(): Promise<string[]>;
}

interface RuntimeFormProps {
  /** Id of the host element. It is fixed, so that a recorded call finds the form again. */
  id: string;
  form: FormChoice;
  /** The values to start with; later changes are ignored. */
  formData?: JsonRecord;
  onChange?(): void;
  /** Tells whether there are fields to fill in: those of the form, or else the fallback's. Stays the same function. */
  onReady?(isReady: boolean): void;
  /** Shown below the reason when the form can't be loaded. */
  fallback?: ReactNode;
  ref?: Ref<RuntimeFormHandle>;
}

/** A stored form to fill in. It leaves the form's local draft alone. */
export function RuntimeForm({ id, form, formData = {}, onChange, onReady, fallback, ref }: RuntimeFormProps) {
  const key = keyOf(form);
  const showing = useRef<Promise<Result<ShownForm>>>(null);
  const load = useLoad(key, (signal) => {
    showing.current = showForm(id, form, formData, signal);
    return showing.current;
  });
  const isReady = load.status !== "loading";
  useEffect(() => onReady?.(isReady), [isReady, onReady]);
  const localReference = load.data?.localReference;
  useEffect(() => () => void callForms("disposeRuntime", { htmlElementId: id }), [id]);
  useEffect(openForm, []);
  useEffect(() => {
    const listener = (changed: string) => changed === localReference && onChange?.();
    entryListeners.add(listener);
    return () => void entryListeners.delete(listener);
  }, [localReference, onChange]);
  useImperativeHandle(ref, () => ({
    async getFormData(options) {
      const shown = await showing.current;
      const filled = shown?.ok ? await readForm(id, shown.data, options) : undefined;
      if (filled?.problems.length === 0) keepAttachments(filled.formData);
      return filled;
    },
    async getDateFields() {
      const shown = await showing.current;
      const fields = shown?.ok ? [...shown.data.fields] : [];
      return fields.filter(([, { qvFormat }]) => isDate(qvFormat?.dataType)).map(([name]) => name);
    },
  }));
  return (
    <>
      <LoadStatus load={load} name="form" skeleton />
      {load.status === "failed" && fallback}
      <PrintedAlone shown="qz5mc-form-control" />
      <Host id={id} />
    </>
  );
}

interface LoadedForm {
  localReference: string;
  /** By name. The columns of a table are no fields of their own. */
  fields: ReadonlyMap<string, FieldKind>;
}

interface ShownForm extends LoadedForm {
  given: JsonRecord;
  /** The files that fields have refused, once the user was told so. */
  toldFiles: Set<string>;
}

const keyOf = (form: FormChoice): string => JSON.stringify(toLoadParameters(form));

/** The form that is about to show. */
let prepared: { key: string; loading: Promise<Result<LoadedForm>> } | undefined;

/** Loads the form that will show next, while the data for it is still being read. */
export function prepareForm(form: FormChoice): void {
  prepared = { key: keyOf(form), loading: loadForm(form) };
}

/** Without a version, the published one: people still work on a draft, which only shows where no other version exists. */
async function loadVersion(form: FormChoice, quiet = false): Promise<Result<string>> {
  const parameters = toLoadParameters(form);
  if (!form.versionId && !form.versionLabel && !form.status) {
    const published = await callForms("loadForm", { ...parameters, status: "PUBLISHED" }, { quiet: true });
    if (published.ok) return published;
  }
  return callForms("loadForm", parameters, { quiet });
}

/** How a form shows a field. */
export interface FieldLook {
  label: string | undefined;
  isReadOnly: boolean;
  /** How many files it takes, if it is for files. */
  maxFiles: number | undefined;
}

/** By the fields' names. None if the form can't be read. */
export async function readFieldLooks(form: FormChoice): Promise<ReadonlyMap<string, FieldLook>> {
  const loaded = await loadVersion(form, true);
  const draft = loaded.ok
    ? await callForms("getForm", { localReference: loaded.data }, { quiet: true })
    : loaded;
  const controls = (draft.ok && draft.data.data.content.design?.controls) || [];
  return new Map(
    controls.map(({ data: { runtime } }) => {
      const { propertyPath, label, title, readOnly, fileUpload } = runtime;
      const maxFiles = fileUpload && Number(fileUpload.maxFileCount ?? 1);
      return [propertyPath, { label: label?.text || title?.text, isReadOnly: Boolean(readOnly), maxFiles }];
    }),
  );
}

async function loadForm(form: FormChoice): Promise<Result<LoadedForm>> {
  const loaded = await loadVersion(form);
  if (!loaded.ok) return failure(loaded.reason || describeFailure(form));
  const localReference = loaded.data;
  const included = await callForms("getIncludedFields", { localReference });
  return mapResult(included, ({ includedFields }) => ({
    localReference,
    fields: new Map(
      includedFields
        .filter(({ propertyName }) => !propertyName.includes("."))
        .map((field): [string, FieldKind] => [field.propertyName, field]),
    ),
  }));
}

async function showForm(
  htmlElementId: string,
  form: FormChoice,
  given: JsonRecord,
  signal: AbortSignal,
): Promise<Result<ShownForm>> {
  const begun = prepared?.key === keyOf(form) ? prepared.loading : undefined;
  prepared = undefined;
  const loaded = await (begun ?? loadForm(form));
  if (!loaded.ok) return loaded;
  const { localReference, fields } = loaded.data;
  const shown = { localReference, given, fields, toldFiles: new Set<string>() };
  if (signal.aborted) return success(shown);
  // Fields hold the digits of a long number as a text.
  const values = Object.entries(readRecord(parseJsonText(JSON.stringify(given))));
  const formData = Object.fromEntries(
    values.map(([name, value]) => [name, toFieldValue(value, fields.get(name) ?? {})]),
  );
  // The region in which the rest of the app writes numbers and days.
  const { locale } = new Intl.NumberFormat().resolvedOptions();
  const parameters = { localReference, htmlElementId, formData, locale };
  return mapResult(await callForms("renderForm", parameters, { quiet: true }), () => shown);
}

async function readForm(
  htmlElementId: string,
  { given, fields, toldFiles }: ShownForm,
  options: ReadingOptions = {},
): Promise<FilledForm | undefined> {
  const parameters = {
    htmlElementId,
    keepMaskedValues: true,
    // Nobody could correct a property that has no field.
    validateMissingFields: false,
    triggerFormValidation: !options.isUnfinished,
  };
  const form = document.getElementById(htmlElementId)?.querySelector("qz5mc-form-control");
  const unchosen = (await form?.finishChoices()) ?? [];
  const result = dataOr(await callForms("getFormData", parameters), undefined);
  if (!result) return undefined;
  const shown = readInitialFormData(htmlElementId);
  const blocking = blockingProblems(result.problems, shown, result.formData);
  const problems = options.isUnfinished ? problemsOfEntries(blocking, result.formData) : blocking;
  if (problems.length > 0) form?.focusError();
  // Told once, so that the form can be submitted without them.
  if (areOnlyLeftOutFiles(problems))
    for (const { propertyPath } of problems)
      await callForms("dispatchFormAction", {
        htmlElementId,
        type: "clearErrors",
        propertyPath: propertyPath.slice(1),
      });
  const refused = (result.refusedFiles ?? []).filter((name) => !toldFiles.has(name));
  if (problems.length === 0 && refused.length > 0) {
    for (const name of refused) toldFiles.add(name);
    problems.push({ keyword: "refusedFiles", propertyPath: "", message: refused.join(", "), params: {} });
  }
  if (unchosen.length > 0)
    problems.push({ keyword: "unchosen", propertyPath: "", message: unchosen.join(", "), params: {} });
  return { problems, ...handedIn(fields, { given, shown, entered: result.formData }, options) };
}

const isDate = (dataType: string | undefined): boolean => dataType === "date" || dataType === "datetime";

function toLoadParameters({ definitionId, versionId, namespace, name, versionLabel, status }: FormChoice) {
  const given = definitionId ? { definitionId, versionId } : { namespace, name, versionLabel, status };
  return { ...Object.fromEntries(Object.entries(given).filter(([, value]) => value)), readOnly: true };
}

function describeFailure({
  versionId,
  definitionId,
  namespace,
  name,
  versionLabel,
  status,
}: FormChoice): string {
  const parts = [
    versionId && ` version ID: ${versionId}`,
    definitionId && ` definition ID: ${definitionId}`,
    namespace && ` ${namespace}_`,
    name,
    versionLabel && ` version: ${versionLabel}`,
    status && ` status: ${status}`,
  ];
  return `Error loading runtime form${parts.filter(Boolean).join("")}, check logs.`;
}
