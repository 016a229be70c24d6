/*
 * Lets a property refer to another plan item of the same diagram through a dropdown of all named
 * ones, found by searching the canvas.
 */
import { readRecord, readText, storedValue } from "#base/json";
import { Node, type Shape } from "#diagram/shapes";
import type { FieldProps, PropertyEditor } from "#modelers/frame";
import { Select } from "#modelers/kit";

/** Criteria sit on borders, and the plan model is no item of its own plan. */
const isPlanItem = (shape: Shape): boolean =>
  shape instanceof Node && !shape.stencil.figure.docker && shape.stencil.idWithoutNs !== "CasePlanModel";

function PlanItemField({ entry, id }: FieldProps) {
  // A reference without an id is identified by its name.
  const stored = readRecord(storedValue(entry.value));
  const value = readText(stored.id) || readText(stored.name);
  const others = entry.editor.diagram.canvas
    .getChildShapes(true)
    .filter((shape) => shape !== entry.shape && isPlanItem(shape))
    .map((shape) => ({ id: shape.resourceId, name: readText(shape.properties.get("diagram-name")) }))
    .filter(({ name }) => name !== "");
  // A reference whose id matches no listed shape gets an option of its own. If "Review" was
  // deleted, the dropdown still shows "Review" instead of losing the stored choice; listed items
  // show their current name.
  const isListed = value === "" || others.some((other) => other.id === value);
  const options = [
    { value: "", label: "None" },
    ...(isListed ? [] : [{ value, label: readText(stored.name) || value }]),
    ...others.map((other) => ({ value: other.id, label: other.name })),
  ];
  return (
    <Select
      id={id}
      value={value}
      options={options}
      onChange={(next) => entry.write(others.find((other) => other.id === next) ?? "")}
    />
  );
}

/** A reference to another named plan item, stored as `{ id, name }`. */
export const planItem: PropertyEditor = {
  type: "planitem-dropdown",
  edit: { place: "panel", Field: PlanItemField },
};
