import { useRef, useState } from "react";
import { failure, type Result, success } from "#base/result";
import { callForms, useAutoSave } from "#content/forms";
import {
  type FormDefinition,
  findSchemaOfProperty,
  findSchemaWithId,
  getSchemaProperties,
  getSchemaProperty,
  type JsonSchema,
} from "#forms/definition";
import { joinPath } from "#forms/protocol";
import { notify } from "#shell/context";
import { useLoad } from "#shell/widgets";
import { type FormSettings, splitLabels } from "../form-settings.tsx";
import type { Schemas } from "../schema/schema-edits.ts";

/** What the schema and settings tabs have changed, and the draft doesn't have yet. */
interface Edits {
  settings?: FormSettings;
  schemas?: Schemas;
  /** The schema's JSON text is broken, so `schemas` is older than what shows. */
  isSchemaBroken?: boolean;
}

/** The open draft, and the edits to it. The designer's changes reach the draft by themselves. */
export function useDraft(localReference: string) {
  const [edits, setEdits] = useState<Edits>({});
  const autoSave = useAutoSave();
  // The automatic save that the loaded record includes.
  const [readSave, setReadSave] = useState(autoSave);
  /** Text typed in the designer reaches the draft only when its field is left. */
  const [isTyping, setTyping] = useState(false);
  const load = useLoad(localReference, () => {
    setReadSave(useAutoSave.getState());
    setTyping(false);
    return readDraft(localReference);
  });
  const form = load.data;
  const isOwnSave = autoSave.localReference === localReference;
  const hasEdits = Boolean(edits.settings || edits.schemas || edits.isSchemaBroken);

  const applying = useRef<{ edits: Edits; result: Promise<boolean> }>(undefined);

  /** Writes the edits into the draft, and reads it again. False when they were refused, and stay. */
  async function applyEdits(): Promise<boolean> {
    // Renaming twice could take the controls of another property, so a second click waits for the first.
    if (applying.current?.edits === edits) return applying.current.result;
    const result = writeEdits();
    applying.current = { edits, result };
    try {
      return await result;
    } finally {
      if (applying.current?.result === result) applying.current = undefined;
    }
  }

  async function writeEdits(): Promise<boolean> {
    if (edits.isSchemaBroken) {
      notify("error", "The schema isn't valid.|Correct its JSON text first.");
      return false;
    }
    if (form && hasEdits && !(await updateDraft(localReference, form, edits))) return false;
    await load.reload();
    setEdits((present) => (present === edits ? {} : present));
    return true;
  }

  return {
    load,
    settings: form && (edits.settings ?? settingsOf(form)),
    schemas: form && (edits.schemas ?? schemasOf(form)),
    hasEdits,
    hasUnsavedChanges:
      hasEdits || isTyping || form?.hasUnsavedChanges === true || (isOwnSave && autoSave !== readSave),
    /** Why the latest design change couldn't be stored, unless it has reached the service since. */
    writeFailure:
      isOwnSave && (autoSave !== readSave || form?.hasUnsavedChanges) ? autoSave.failure : undefined,
    markTyping: () => setTyping(true),
    edit: (changes: Edits) => setEdits((present) => ({ ...present, ...changes })),
    discardEdits: () => setEdits({}),
    applyEdits,
  };
}

async function readDraft(localReference: string): Promise<Result<FormDefinition>> {
  const record = await callForms("getForm", { localReference });
  if (!record.ok) return failure("Form not found!");
  return record.data.data.name ? success(record.data.data) : failure("Version of form not found!");
}

async function updateDraft(localReference: string, form: FormDefinition, edits: Edits): Promise<boolean> {
  const { defaultLocale, versionLabels, ...texts } = edits.settings ?? settingsOf(form);
  const { drawnPaths: _, ...schemas } = edits.schemas ?? schemasOf(form);
  const changes = {
    ...texts,
    displayName: texts.displayName || texts.name,
    versionLabels: splitLabels(versionLabels),
    // No translations are given, so the draft keeps its own.
    schema: edits.schemas && { defaultLocale, localizations: {}, ...schemas },
  };
  const updated = await callForms("updateForm", { localReference, form: changes }, { quiet: true });
  if (!updated.ok) notify("error", `updateForm error, check console!|${updated.reason}`);
  return updated.ok;
}

function settingsOf(form: FormDefinition): FormSettings {
  const {
    namespace = "",
    name = "",
    displayName = "",
    description = "",
    defaultLocale = "en",
    versionLabels = [],
  } = form;
  return {
    namespace,
    name,
    displayName,
    description,
    defaultLocale,
    versionLabels: versionLabels.join(", "),
  };
}

function schemasOf({ content }: FormDefinition): Schemas {
  const { schema, additionalSchemas = [], formSchema, additionalFormSchemas } = content;
  const drawnIn = (own: JsonSchema | undefined, model: JsonSchema | undefined, grid = "") =>
    getSchemaProperties(own)
      .filter(([name]) => !getSchemaProperty(model, name))
      .map(([name]) => joinPath(grid, name));
  const columns = getSchemaProperties(schema).flatMap(([grid, property]) => {
    const rows = findSchemaOfProperty(property, additionalSchemas);
    return drawnIn(findSchemaWithId(rows?.$id, additionalFormSchemas), rows, grid);
  });
  return { schema, additionalSchemas, drawnPaths: [...drawnIn(formSchema, schema), ...columns] };
}
