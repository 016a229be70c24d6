/*
 * Defines the popup that edits an agent's input parameters as a reorderable list of names and
 * values, with the fields of one row below in `InputParameter`.
 */
import type { PropertyPopup } from "#modelers/frame";
import { listPopup } from "../lists/list-popup.tsx";
import { type RowProps, RowText, textColumn } from "../lists/row-fields.tsx";

const InputParameter = (props: RowProps) => (
  <>
    <RowText {...props} member="name" label="Name" isRequired />
    <RowText {...props} member="value" label="Value or expression" lines={3} isCode />
  </>
);

export const agentInput: PropertyPopup = listPopup("agent-input-mapping", {
  label: "What the agent receives",
  columns: [textColumn("name", "Name"), textColumn("value", "Value")],
  isReorderable: true,
  create: () => ({ name: "", value: "" }),
  // A new row starts without a name, so it has to be filled in; an empty value is accepted.
  validate: ({ name }) => (name === "" ? "Give each input parameter a name." : undefined),
  Details: InputParameter,
});
