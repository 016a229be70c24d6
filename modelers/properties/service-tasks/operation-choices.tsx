import { readText } from "#base/json";
import type { Property } from "#diagram/core";
import type { AbstractShape } from "#diagram/shapes";
import type { FieldProps, PropertyEditor } from "#modelers/frame";
import { Select } from "#modelers/kit";
import { contentChanges, isContentFieldVisible } from "./content-task.ts";
import type { TaskChanges, TaskValues, VisibilityRule } from "./task-values.ts";

/** A dropdown that may set, empty, show or hide other properties of its task. */
interface Choice {
  /** Labels by stored value, in the order of the menu. */
  readonly options: readonly (readonly [value: string, label: string])[];
  /** What else changes in the same undo step. `values` holds the new choice already. */
  readonly changes?: (values: TaskValues) => TaskChanges;
  readonly isVisible?: VisibilityRule;
}

/** By property type, since content and capture tasks both store their operation as "operation". */
const choices: Readonly<Record<string, Choice>> = {
  "workflow-category-option": {
    options: [
      ["file", "File"],
      ["folder", "Folder"],
    ],
    changes: contentChanges,
  },
  "category-operation": {
    options: [
      ["GET", "Get"],
      ["GET_CONTENT", "Get content"],
      ["CREATE", "Create"],
      ["UPDATE", "Update"],
      ["DELETE", "Delete"],
      ["UPDATE_ACL", "Update access list"],
    ],
    changes: contentChanges,
    isVisible: isContentFieldVisible,
  },
};

function ChoiceField({ entry, id }: FieldProps) {
  const { shape, property } = entry;
  const { options = [], changes } = choices[property.type] ?? {};
  const choose = (value: string) => {
    const others = Object.entries(changes?.(new Map(shape.properties).set(property.key, value)) ?? {});
    entry.write(value, (edit) => {
      for (const [key, other] of others)
        if (shape.stencil.properties.has(key)) edit.setProperty(shape, key, other);
    });
  };
  return (
    <Select
      id={id}
      value={readText(entry.value)}
      options={options.map(([value, label]) => ({ value, label }))}
      onChange={choose}
    />
  );
}

export const operationEditors: readonly PropertyEditor[] = Object.keys(choices).map((type) => ({
  type,
  edit: { place: "panel", Field: ChoiceField },
}));

/** Whether the operation of a service task uses this property. `undefined` if no operation has a say. */
export function isUsedByOperation({ key }: Property, shape: AbstractShape): boolean | undefined {
  for (const { type } of shape.stencil.properties.values()) {
    const isVisible = choices[type]?.isVisible;
    if (isVisible) return isVisible(key, shape.properties);
  }
  return undefined;
}
