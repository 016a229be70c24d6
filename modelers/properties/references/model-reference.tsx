/*
 * Turns a short table of reference kinds into property popups that share one radio list form. A
 * popup reads the stored reference into a draft, the form loads the repository's models and
 * replaces the draft on a choice, and the write step compares the result with the stored value.
 * The stored reference is looked up in the list by id and then by key, so one with an outdated id
 * can still appear as its current model. For decision tables the form adds the buttons that lead
 * to the table editor.
 */
import { isSameJson, type JsonRecord, readList, readRecord, readText } from "#base/json";
import { failure, success } from "#base/result";
import {
  type FormProps,
  type PropertyPopup,
  popupEditor,
  type ReferencedKind,
  useHostRepository,
} from "#modelers/frame";
import { LoadStatus, RadioGroup, useLoad } from "#modelers/kit";
import { DecisionTableActions, toTableReference } from "./decision-table.tsx";
import { readReference, referencedModels } from "./reference-value.ts";

interface Picker {
  readonly type: keyof typeof referencedModels;
  readonly kind: ReferencedKind;
  /** The members of a list entry that are stored. */
  toReference(model: JsonRecord): JsonRecord;
}

const idAndName = ({ id, name }: JsonRecord) => ({ id, name });

/**
 * Only decision table references store the key. For the other two, an id that the list lacks has
 * to go through `findKey`, unless the stored value happens to have a key.
 */
const pickers: readonly Picker[] = [
  { type: "process-reference", kind: "process", toReference: idAndName },
  { type: "case-reference", kind: "case", toReference: idAndName },
  {
    type: "decisiontable-reference",
    kind: "decisionTable",
    toReference: toTableReference,
  },
];

function labelOf({ id, name, key }: JsonRecord): string {
  // The key is added only if it differs from the name: "Payout" with the key "payout" gives
  // "Payout (payout)". Without a name the id stands in.
  const text = readText(name) || readText(id);
  return key && key !== name ? `${text} (${readText(key)})` : text;
}

function PickerForm({
  picker,
  draft,
  entry,
  onChange,
}: FormProps<JsonRecord | null> & { readonly picker: Picker }) {
  const { type, kind, toReference } = picker;
  const noun = referencedModels[type];
  const repository = useHostRepository();
  // Taken from the entry and not from the draft, so the stored reference stays on offer after
  // another model is chosen.
  const stored = readReference(entry.value);
  const isStored = ({ id }: JsonRecord) => readText(id) === readText(stored?.id);
  const load = useLoad(async (signal) => {
    if (!repository) return failure("This page has no model repository.");
    // Entries without an id are dropped, because the empty value belongs to the "None" option.
    const listed = readList(await repository.listModels(kind, signal))
      .map(readRecord)
      .filter(({ id }) => readText(id) !== "");
    if (!stored || listed.some(isStored)) return success({ listed, latest: undefined });
    const key = readText(stored.key) || (await repository.findKey?.(kind, readText(stored.id), signal));
    // The test for a key comes first, since a missing key would otherwise equal that of a model
    // without one.
    const latest = listed.find((model) => key && model.key === key);
    return success({ listed, latest: latest && toReference(latest) });
  });
  const { listed, latest } = load.data ?? { listed: [], latest: undefined };
  // A reference to an older version stands for the model.
  const selection = draft && latest && isStored(draft) ? latest : draft;
  // A stored reference that the list lacks stays available.
  const models = stored && !latest && !listed.some(isStored) ? [stored, ...listed] : listed;
  const choose = (id: string) => {
    const model = models.find((other) => readText(other.id) === id);
    // "None" matches no model and gives null. The stored reference is passed on whole, because
    // `toReference` would drop its other members.
    onChange(model === undefined ? null : model === stored ? stored : toReference(model));
  };
  // Only the stored reference put in front of the list is the same object as `stored`. Its note
  // waits for a finished load, as its absence means nothing before that.
  const options = models.map((model) => ({
    value: readText(model.id),
    label:
      model === stored && load.status === "ready"
        ? `${labelOf(model)}, not in the current list`
        : labelOf(model),
  }));
  return (
    <>
      <RadioGroup
        label={`Choose a ${noun}`}
        isList
        value={readText(selection?.id)}
        options={[{ value: "", label: "None" }, ...options]}
        onChange={choose}
        onRepeat={() => onChange(null)}
      />
      <LoadStatus
        load={load}
        loadingText={`Loading ${noun}s`}
        failedText={`The ${noun}s couldn't be loaded.`}
      />
      {load.status === "ready" && listed.length === 0 && <p className="value-note">There are no {noun}s.</p>}
      {kind === "decisionTable" && repository?.decisionTables && (
        <DecisionTableActions access={repository.decisionTables} entry={entry} selection={selection} />
      )}
    </>
  );
}

/** Pickers for the process, case or decision table that a shape calls. */
export const modelReferencePopups: readonly PropertyPopup[] = pickers.map((picker) => ({
  type: picker.type,
  ...popupEditor<JsonRecord | null>({
    size: "small",
    read: readReference,
    // If the value already reads as this reference, it is returned untouched and keeps the form in
    // which it was stored.
    write: (reference, { value }) => ({
      value: isSameJson(reference, readReference(value)) ? value : reference,
    }),
    // biome-ignore lint/correctness/noComponentHookFactories: created once for each editor, not in a render
    Form: (props) => <PickerForm picker={picker} {...props} />,
  }),
}));
