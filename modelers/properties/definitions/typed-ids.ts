import { type JsonRecord, readList, readRecord, readText, storedValue } from "#base/json";
import type { Plugin } from "#diagram/editor";
import { type DiagramJson, type Edit, Shape } from "#diagram/shapes";
import { readRows } from "../lists/stored-list.ts";

/** The property that refers to a definition, and the canvas's list of these definitions. */
const definitionReferences: Readonly<Record<string, string>> = {
  "diagram-signalref": "diagram-signaldefinitions",
  "diagram-messageref": "diagram-messagedefinitions",
  "diagram-escalationref": "diagram-escalationdefinitions",
};

const natureKey = "diagram-tasknature";

/**
 * Users type the ids of activities, messages, signals and escalations. What refers to one keeps it when the id is changed,
 * and when shapes are copied into another model.
 */
export const typedIds: Plugin = {
  name: "TypedIds",
  start(editor) {
    editor.diagram.editRules.push(followTypedIds);
    editor.registerOnEvent("shapespasted", ({ source }) =>
      editor.apply("Paste", (edit) => addPastedDefinitions(edit, source)),
    );
  },
};

export function followTypedIds(edit: Edit): void {
  const { canvas, changes } = edit;
  const replace = (key: string, from: string, to: string) => {
    for (const shape of canvas.getChildShapes(true))
      if (shape.properties.get(key) === from) edit.setProperty(shape, key, to);
  };
  for (const [reference, list] of changes.has(canvas, "properties")
    ? Object.entries(definitionReferences)
    : []) {
    const before = readRows(changes.before(canvas, "properties").get(list)) ?? [];
    const after = readRows(canvas.properties.get(list)) ?? [];
    for (const [from, to] of findRenamed(before, after)) replace(reference, from, to);
  }

  for (const shape of [...changes.targets]) {
    // A new shape is another one, also with the id of one that is gone.
    if (!(shape instanceof Shape && changes.has(shape, "properties") && changes.before(shape, "parent")))
      continue;
    const idIn = (values: Shape["properties"]) =>
      readText(values.get("diagram-overrideid")) || shape.resourceId;
    const [from, to] = [idIn(changes.before(shape, "properties")), idIn(shape.properties)];
    if (from === to) continue;
    replace("diagram-activityref", from, to);
    for (const task of canvas.getChildShapes(true)) {
      const nature = readRecord(storedValue(task.properties.get(natureKey)));
      if (readList(nature.linkedTask)[0] === from)
        edit.setProperty(task, natureKey, { ...nature, linkedTask: [to] });
    }
  }
}

/** The old and the new ids of definitions that stayed in their place, with their names. */
function findRenamed(before: readonly JsonRecord[], after: readonly JsonRecord[]): [string, string][] {
  if (before.length !== after.length) return [];
  const hasId = (rows: readonly JsonRecord[], id: unknown) => rows.some((row) => row.id === id);
  return before.flatMap(({ id, name }, index): [string, string][] => {
    const next = after[index];
    const isRenamed = next && next.name === name && !hasId(after, id) && !hasId(before, next.id);
    return isRenamed && id ? [[readText(id), readText(next.id)]] : [];
  });
}

/**
 * Copies the definitions that the pasted, now selected shapes refer to from the model that they come from. One whose id
 * has another name here gets a new id.
 */
export function addPastedDefinitions(edit: Edit, { properties = {} }: DiagramJson): void {
  const { canvas } = edit;
  const pasted = edit.selection.flatMap((shape) => [shape, ...shape.getChildShapes(true)]);
  for (const [reference, list] of Object.entries(definitionReferences)) {
    const present = readRows(canvas.properties.get(list));
    if (!present || !canvas.stencil.properties.has(list)) continue;
    const rows = [...present];
    for (const row of readRows(properties[list.replace("diagram-", "")]) ?? []) {
      const users = pasted.filter((shape) => row.id && shape.properties.get(reference) === row.id);
      if (users.length === 0) continue;
      let id = readText(row.id);
      for (let number = 2; rows.some((other) => other.id === id && other.name !== row.name); number++)
        id = `${row.id}_${number}`;
      if (!rows.some((other) => other.id === id)) rows.push({ ...row, id });
      for (const shape of users) edit.setProperty(shape, reference, id);
    }
    if (rows.length > present.length) edit.setProperty(canvas, list, rows);
  }
}
