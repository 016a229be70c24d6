/*
 * Binds one property of one shape to a snapshot of its value and a way to store a new one. Related
 * edits run in the callback of the same `editor.apply`, where `setOtherProperties` can change
 * further properties of that shape.
 */
import { isSameJson, type JsonRecord } from "#base/json";
import type { Property } from "#diagram/core";
import type { Editor } from "#diagram/editor";
import type { AbstractShape, Edit } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import type { ModelerConfig } from "../modeler-config.ts";
import type { PropertyEntry } from "./property-editor.ts";

export function propertyEntry(
  config: ModelerConfig,
  editor: Editor,
  shape: AbstractShape,
  property: Property,
): PropertyEntry {
  return {
    config,
    editor,
    shape,
    property,
    value: shape.properties.get(property.key),
    write(next, relatedEdits) {
      // The diagram may be previewing the typed text.
      editor.diagram.cancelPreview();
      // Compares with what the shape holds now, not with `value`, which may be stale by the time
      // of the write.
      const isEqual = isSameJson(next, shape.properties.get(property.key));
      // Related edits may still change something else, so an equal value alone doesn't stop them.
      if (isEqual && !relatedEdits) return;
      editor.apply(`Change ${textOf(property.title).toLowerCase()}`, (edit) => {
        if (!isEqual) edit.setProperty(shape, property.key, next);
        relatedEdits?.(edit);
      });
    },
  };
}

/** Sets other properties of the entry's shape, by id. Those that its stencil lacks are skipped. */
export function setOtherProperties(edit: Edit, { shape }: PropertyEntry, values: JsonRecord): void {
  // Walks the stencil because values come by id but are stored by key.
  for (const { id, key } of shape.stencil.properties.values())
    if (Object.hasOwn(values, id)) edit.setProperty(shape, key, values[id]);
}
