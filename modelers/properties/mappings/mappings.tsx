/*
 * Describes the popups for call parameters, variable aggregations and exceptions to `listPopup`. A
 * description gives the columns, the record that a new row starts with and the form for one row,
 * whose fields hand a changed record to `onChange`. The call parameter popups are built anew for a
 * variant because their labels contain its subject; the other two are shared constants.
 */
import type { EditorVariant, PropertyPopup } from "#modelers/frame";
import { listPopup } from "../lists/list-popup.tsx";
import { RequiredRowText, type RowProps, RowSwitch, RowText, textColumn } from "../lists/row-fields.tsx";

/**
 * The order here is the order of both the columns and the fields. The ending "Expression" matters
 * as well: `ParameterDetails` sets `isCode` for such members.
 */
const parameterLabels = Object.entries({
  source: "Source",
  sourceExpression: "Source expression",
  target: "Target",
  targetExpression: "Target expression",
});

const ParameterDetails = ({ row, onChange }: RowProps) =>
  parameterLabels.map(([member, label]) => (
    <RowText
      key={member}
      row={row}
      member={member}
      label={label}
      isCode={member.endsWith("Expression")}
      onChange={onChange}
    />
  ));

/** The variables that a call hands to the called model ("in") or takes back from it ("out"). */
const callParameters = (direction: "in" | "out", label: string): PropertyPopup =>
  listPopup(`${direction}-parameters`, {
    label,
    size: "large",
    columns: parameterLabels.map(([member, title]) => textColumn(member, title)),
    isReorderable: true,
    // Has the same members as `parameterLabels`. One added there belongs here too, or new rows are
    // stored without it until it is edited.
    create: () => ({ source: "", sourceExpression: "", target: "", targetExpression: "" }),
    Details: ParameterDetails,
  });

const AggregationDetails = ({ row, onChange }: RowProps) => (
  <>
    <RequiredRowText row={row} member="target" label="Target" onChange={onChange} />
    <RequiredRowText
      row={row}
      member="delegateExpression"
      label="Delegate expression"
      isCode
      onChange={onChange}
    />
  </>
);

/**
 * An empty list can be saved. If there are rows but `selected` points at none of them,
 * `items[selected]` is undefined and saving is refused.
 */
const variableAggregations = listPopup("variable-aggregations", {
  label: "Aggregations",
  columns: [textColumn("target", "Target"), textColumn("delegateExpression", "Delegate expression")],
  isReorderable: true,
  create: () => ({ target: "", delegateExpression: "" }),
  // Only the selected row has to be complete.
  canSave: ({ items, selected }) =>
    items.length === 0 || Boolean(items[selected]?.target && items[selected].delegateExpression),
  Details: AggregationDetails,
});

const ExceptionDetails = ({ row, onChange }: RowProps) => (
  <>
    <RowText row={row} member="code" label="Error code" onChange={onChange} />
    <RowText row={row} member="class" label="Exception class" isCode onChange={onChange} />
    <RowSwitch row={row} member="children" label="Include subclasses" onChange={onChange} />
  </>
);

const exceptions = listPopup("exceptions", {
  label: "Mappings",
  columns: [textColumn("code", "Error code"), textColumn("class", "Exception class")],
  isReorderable: true,
  // `children` starts as a boolean, which is also what `RowSwitch` writes.
  create: () => ({ code: "", class: "", children: false }),
  Details: ExceptionDetails,
});

/** Lists that map one thing to another: call parameters, variable aggregations and exceptions. */
export const mappingPopups = ({ subject }: EditorVariant): PropertyPopup[] => [
  callParameters("in", `From this ${subject.toLowerCase()} to the called model`),
  callParameters("out", `From the called model to this ${subject.toLowerCase()}`),
  variableAggregations,
  exceptions,
];
