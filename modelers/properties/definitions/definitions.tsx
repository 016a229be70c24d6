/*
 * Builds the popups that edit a model's signals, messages and escalations. All of them come from
 * `listPopup`; signals add a scope to the id and name that the others share, so they have their
 * own columns, details and new row.
 */
import type { EditorVariant, PropertyPopup } from "#modelers/frame";
import { listPopup } from "../lists/list-popup.tsx";
import { type RowProps, RowSelect, RowText, textColumn } from "../lists/row-fields.tsx";

/**
 * The values are what is stored in a definition; the labels appear only in the dropdown.
 */
const scopes = [
  { value: "global", label: "Global" },
  { value: "processInstance", label: "Process instance" },
];

const columns = [textColumn("id", "Id"), textColumn("name", "Name")];

const DefinitionDetails = ({ row, onChange }: RowProps) => (
  <>
    <RowText row={row} member="id" label="Id" onChange={onChange} />
    <RowText row={row} member="name" label="Name" onChange={onChange} />
  </>
);

const SignalDetails = ({ row, onChange }: RowProps) => (
  <>
    <DefinitionDetails row={row} onChange={onChange} />
    <RowSelect row={row} member="scope" label="Scope" options={scopes} onChange={onChange} />
  </>
);

/** The signal, message and escalation definitions of a model. */
export const definitionPopups = ({ subject }: EditorVariant): PropertyPopup[] => [
  listPopup("signal-definitions", {
    label: `All signals of the ${subject.toLowerCase()}`,
    columns: [...columns, textColumn("scope", "Scope")],
    // A new signal starts with a scope, which must be one of the values in `scopes`.
    create: () => ({ id: "", name: "", scope: "global" }),
    Details: SignalDetails,
  }),
  ...(["message", "escalation"] as const).map((noun) =>
    listPopup(`${noun}-definitions`, {
      label: `All ${noun}s of the ${subject.toLowerCase()}`,
      columns,
      // Without a `scope`, since these details offer no field to change it.
      create: () => ({ id: "", name: "" }),
      Details: DefinitionDetails,
    }),
  ),
];
