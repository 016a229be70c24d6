/*
 * Builds the list popups for event parameters: variables to the event, event fields to variables,
 * and correlation parameters. The first two share `payloadList`, and so one form and the same
 * rules: both names are filled, and no variable name occurs twice. `validatePayload` checks a row
 * of the list, while the form's `onLeave` handlers pass the same messages to `onError` as soon as
 * a field is left. The correlation list has neither rule.
 */
import { type JsonRecord, readText } from "#base/json";
import type { EditorVariant, PropertyPopup } from "#modelers/frame";
import { type DetailsProps, listPopup } from "../lists/list-popup.tsx";
import { RequiredRowText, type RowProps, RowSelect, RowText, textColumn } from "../lists/row-fields.tsx";
import type { RowValidator } from "../lists/stored-list.ts";

const requiredError = "Each parameter needs a variable name and an event name.";
const duplicateError = "Each variable name can be used only once.";

const typeOptions = ["string", "integer", "long", "double", "boolean", "json"].map((value) => ({
  value,
  label: value,
}));

const eventColumn = textColumn("eventName", "Event name");
const variableColumn = textColumn("variableName", "Variable name");

/**
 * Skips the row itself by identity, so `row` has to be the very object in `rows`; a copy would
 * count as its own duplicate. Names are compared exactly, so "Order" and "order" differ.
 */
const isDuplicate = (row: JsonRecord, rows: readonly JsonRecord[]) =>
  rows.some((other) => other !== row && other.variableName === row.variableName);

const validatePayload: RowValidator = (row, index, rows) => {
  // Has to come before the search for duplicates, which would treat two empty names as equal.
  if (!readText(row.variableName) || !readText(row.eventName)) return requiredError;
  // Only earlier rows are searched: of the names a, b, a, the third row is reported and not the
  // first.
  return isDuplicate(row, rows.slice(0, index)) ? duplicateError : undefined;
};

function PayloadDetails({ row, rows, onChange, onError }: DetailsProps) {
  const field = { row, onChange };
  // Searches the whole list, so either row of a repeated pair is marked in the form.
  const hasDuplicate = isDuplicate(row, rows);
  return (
    <>
      <RequiredRowText
        {...field}
        groupClassName="selected-parameter"
        member="variableName"
        label="Variable name"
        isInvalid={hasDuplicate}
        onLeave={(text) =>
          (text === "" || hasDuplicate) && onError(text === "" ? requiredError : duplicateError)
        }
      />
      <RequiredRowText
        {...field}
        groupClassName="selected-parameter"
        member="eventName"
        label="Event name"
        onLeave={(text) => text === "" && onError(requiredError)}
      />
      <RowSelect {...field} member="eventType" label="Event type" options={typeOptions} />
    </>
  );
}

/** What the two lists that pair event fields with variables have in common. */
const payloadList = {
  ownsErrors: true,
  validate: validatePayload,
  validatesOnAdd: true,
  leavingError: (row: JsonRecord, rows: readonly JsonRecord[]) =>
    isDuplicate(row, rows) ? duplicateError : undefined,
  Details: PayloadDetails,
};

const CorrelationDetails = ({ row, onChange }: RowProps) => (
  <>
    <RowText row={row} member="name" label="Name" onChange={onChange} />
    <RowSelect row={row} member="type" label="Type" options={typeOptions} onChange={onChange} />
    <RowText row={row} member="value" label="Value" onChange={onChange} />
  </>
);

/** The parameters of events that are exchanged through the event registry. */
export const eventParameterPopups = ({ firstOutParameterColumn }: EditorVariant): PropertyPopup[] => [
  listPopup("event-in-parameters", {
    ...payloadList,
    label: "From variables to the event",
    columns: [variableColumn, eventColumn],
    // Both names start empty, so a new row fails `validatePayload` until the user has filled them.
    create: () => ({ variableName: "", eventName: "", eventType: "string" }),
  }),
  listPopup("event-out-parameters", {
    ...payloadList,
    label: "From the event to variables",
    columns:
      firstOutParameterColumn === "eventName" ? [eventColumn, variableColumn] : [variableColumn, eventColumn],
    create: () => ({ eventName: "", eventType: "string", variableName: "" }),
    validatesOnRemove: true,
  }),
  listPopup("event-correlation-parameters", {
    label: "Parameters",
    columns: [textColumn("name", "Name"), textColumn("type", "Type")],
    create: () => ({ name: "", type: "string", value: "" }),
    Details: CorrelationDetails,
  }),
];
