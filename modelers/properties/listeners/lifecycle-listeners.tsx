/*
 * Defines the popup for listeners that have a source and a target state and name their code by
 * class, expression or delegate expression. Rows are read through `readListener` and edited in
 * `Details`. An edit of the code's name also derives `implementation`, the text that the table
 * shows, while edits of states and fields are handed on as they come.
 */
import type { JsonRecord } from "#base/json";
import { listPopup } from "../lists/list-popup.tsx";
import { type RowProps, RowSelect, textColumn } from "../lists/row-fields.tsx";
import { FieldList, ImplementationInputs } from "./listener-inputs.tsx";
import { stateTriggers } from "./listener-kinds.ts";
import { implementationOf, initialTriggers, readListener } from "./listener-record.ts";

function Details(props: RowProps) {
  // Derives the text from `next`, since `props.row` still holds the values from before the edit.
  const listenerDetailsChanged = (next: JsonRecord) =>
    props.onChange({ ...next, implementation: implementationOf(next) });
  return (
    <>
      {stateTriggers.map(({ member, title, values }) => (
        <RowSelect
          {...props}
          key={member}
          member={member}
          label={title}
          options={values.map((value) => ({ value, label: value }))}
        />
      ))}
      <ImplementationInputs row={props.row} onChange={listenerDetailsChanged} />
      <FieldList row={props.row} onChange={props.onChange} />
    </>
  );
}

/** Listeners for a plan item's change of state that only call code. In workflows, only a host's stencil set has them. */
export const plainLifecyclePopup = listPopup("plan-item-lifecycle-listeners", {
  label: "Listeners",
  size: "large",
  className: "properties-listeners-popup shape-control-modal",
  columns: [
    ...stateTriggers.map(({ member, title }) => textColumn(member, title)),
    textColumn("implementation", "Implementation"),
  ],
  isReorderable: true,
  // Takes its states from the same `stateTriggers` as the columns and the selects, so a trigger
  // added there appears in all three.
  create: () => ({
    ...initialTriggers(stateTriggers),
    implementation: "",
    className: "",
    expression: "",
    delegateExpression: "",
    fields: [],
  }),
  readRow: readListener,
  Details,
});
