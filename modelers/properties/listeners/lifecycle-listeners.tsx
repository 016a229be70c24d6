import type { JsonRecord } from "#base/json";
import type { PropertyEditor } from "#modelers/frame";
import { listPopup } from "../lists/list-popup.tsx";
import { type RowProps, RowSelect, textColumn } from "../lists/row-fields.tsx";
import { FieldList, ImplementationInputs } from "./listener-inputs.tsx";
import { implementationOf, readListener } from "./listener-record.ts";

/** The states of a plan item in CMMN. */
const states = [
  "available",
  "enabled",
  "disabled",
  "active",
  "suspended",
  "failed",
  "completed",
  "terminated",
].map((value) => ({ value, label: value }));

function Details(props: RowProps) {
  const listenerDetailsChanged = (next: JsonRecord) =>
    props.onChange({ ...next, implementation: implementationOf(next) });
  return (
    <>
      <RowSelect {...props} member="sourceState" label="Source state" options={states} />
      <RowSelect {...props} member="targetState" label="Target state" options={states} />
      <ImplementationInputs row={props.row} onChange={listenerDetailsChanged} />
      <FieldList row={props.row} onChange={props.onChange} />
    </>
  );
}

const { display, edit } = listPopup({
  member: "planItemLifecycleListeners",
  noun: "lifecycle listener",
  label: "Listeners",
  size: "large",
  className: "properties-listeners-popup",
  columns: [
    textColumn("sourceState", "Source state"),
    textColumn("targetState", "Target state"),
    textColumn("implementation", "Implementation"),
  ],
  isReorderable: true,
  create: () => ({
    sourceState: "available",
    targetState: "active",
    implementation: "",
    className: "",
    expression: "",
    delegateExpression: "",
    fields: [],
  }),
  readRow: readListener,
  Details,
});

/** Listeners for a plan item's change of state. Only a host's stencil set has such a property. */
export const lifecycleListeners: PropertyEditor = {
  type: "plan-item-lifecycle-listeners",
  display: (value, entry) => display(value, entry) ?? "No lifecycle listeners",
  edit,
};
