import { readText } from "#base/json";
import type { Property } from "#diagram/core";
import type { AbstractShape } from "#diagram/shapes";
import {
  type EditorVariant,
  type FieldProps,
  type PropertyEditor,
  setOtherProperties,
  useEditorVariant,
} from "#modelers/frame";
import { Select } from "#modelers/kit";
import {
  captureOperationChanges,
  isCaptureFieldVisible,
  routingKindChanges,
  taskLevelChanges,
} from "./capture-task.ts";
import { contentChanges, isContentFieldVisible } from "./content-task.ts";
import { isSignatureFieldVisible } from "./signature-task.ts";
import { type TaskChanges, type TaskValues, valuesOf } from "./task-values.ts";

/** A dropdown that may set, empty, show or hide other properties of its task. */
interface Choice {
  /** Labels by stored value, in the order of the menu. */
  readonly options: readonly (readonly [value: string, label: string])[];
  /** What else changes in the same undo step. `values` holds the new choice already. */
  readonly changes?: (values: TaskValues) => TaskChanges;
  /** The values that a modeler offers, in its order. The default is all. */
  readonly offered?: (variant: EditorVariant) => readonly string[];
  readonly isVisible?: (id: string, values: TaskValues, variant: EditorVariant) => boolean | undefined;
}

const none = ["", "None"] as const;
const classifyAndExtract = ["CLASSIFY_EXTRACT", "Classify and extract"] as const;
const classify = ["CLASSIFY", "Classify"] as const;
const extract = ["EXTRACT", "Extract"] as const;

const category: Choice = {
  options: [
    ["file", "File"],
    ["folder", "Folder"],
  ],
  changes: contentChanges,
};

/** By property type, since content and capture tasks both store their operation as "operation". */
const choices: Readonly<Record<string, Choice>> = {
  "workflow-category-option": category,
  "case-category-option": category,
  "category-operation": {
    options: [
      ["GET", "Get"],
      ["GET_CONTENT", "Get content"],
      ["CREATE", "Create"],
      ["UPDATE", "Update"],
      ["DELETE", "Delete"],
      ["UPDATE_ACL", "Update access list"],
    ],
    offered: ({ contentOperations }) => contentOperations,
    changes: contentChanges,
    isVisible: isContentFieldVisible,
  },
  "signature-operation": {
    options: [
      ["getdocument", "Get document"],
      ["getsignature", "Get signature"],
      ["createdocument", "Create document"],
      ["deletedocument", "Delete document"],
      ["sendforsignature", "Send for signature"],
    ],
    isVisible: isSignatureFieldVisible,
  },
  "capture-operation": {
    options: [
      classifyAndExtract,
      classify,
      ["CREATE_TASK", "Create task"],
      ["EXPORT_BATCH", "Export batch"],
      extract,
      ["IMAGE_ENHANCEMENT", "Image enhancement"],
    ],
    changes: captureOperationChanges,
    isVisible: isCaptureFieldVisible,
  },
  "capture-tasklevel": {
    options: [["1", "Document level"], ["2", "Batch level"], none],
    changes: taskLevelChanges,
  },
  "capture-parentactiontype": { options: [classifyAndExtract, classify, extract, none] },
  "capture-routingkind": {
    options: [["all", "All"], ["owner", "Owner"], ["users", "Users"], none],
    changes: routingKindChanges,
  },
};

function ChoiceField({ entry, id }: FieldProps) {
  const { shape, property } = entry;
  const variant = useEditorVariant();
  const { options = [], offered, changes } = choices[property.type] ?? {};
  const labels = new Map(options);
  const values = offered?.(variant) ?? [...labels.keys()];
  const choose = (value: string) => {
    const otherProperties = changes?.({ ...valuesOf(shape), [property.id]: value }) ?? {};
    entry.write(value, (edit) => setOtherProperties(edit, entry, otherProperties));
  };
  return (
    <Select
      id={id}
      value={readText(entry.value)}
      options={values.map((value) => ({ value, label: labels.get(value) ?? value }))}
      onChange={choose}
    />
  );
}

export const operationEditors: readonly PropertyEditor[] = Object.keys(choices).map((type) => ({
  type,
  edit: { place: "panel", Field: ChoiceField },
}));

/** Whether the operation of a service task uses this property. `undefined` if no operation has a say. */
export function isUsedByOperation(
  { id }: Property,
  shape: AbstractShape,
  variant: EditorVariant,
): boolean | undefined {
  for (const { type } of shape.stencil.properties.values()) {
    const isVisible = choices[type]?.isVisible;
    if (isVisible) return isVisible(id, valuesOf(shape), variant);
  }
  return undefined;
}
