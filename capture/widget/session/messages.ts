/** What the message handler reports, and its translation into the host's units and formats. */
import { readDecimal } from "#base/culture";
import type { CaptureDocument } from "#capture/library";
import { WidgetError, WidgetErrorCode } from "../api/errors.ts";
import type { FieldValue, TableRows, WidgetEventName, WidgetEvents } from "../api/host.ts";
import type { MeasurementUnit, Rectangle } from "../api/input.ts";
import { text } from "../services.ts";

/** Values are as the model holds them, and rectangles in page coordinates. */
interface MessageData {
  WidgetDocumentActivated: { index: number };
  WidgetPageActivated: { index: number };
  WidgetFieldActivated: WidgetEvents["fieldActivated"];
  WidgetCellActivated: WidgetEvents["cellActivated"];
  WidgetFieldValueChanged: RawValue & { name: string; mustConfirm: boolean };
  WidgetCellValueChanged: RawCell & { table: string };
  WidgetTableRowsInserted: TableRows;
  WidgetTableRowsDeleted: TableRows;
  WidgetTableAutoCompleted: { rowIndex: number; resultRows: RawCell[][]; lacksPlaces?: boolean };
  // Requests of the user, which the root component carries out.
  WidgetAutoCompleteTable: Omit<TableRows, "count">;
  WidgetInsertTableRows: TableRows;
  WidgetDeleteTableRows: TableRows;
  DeleteTableTrailingRows: { tableName: string };
  WidgetActivateFieldFinished: Record<string, never>;
}

export interface RawValue {
  value: unknown;
  pageIndex: number;
  rectangle: Rectangle;
}

type RawCell = RawValue & { column: string; row: number };

/**
 * Indexing the mapped type by its own keys gives a union with one member per message, so a check
 * of messageId also narrows data to the matching shape.
 */
export type WidgetMessage = {
  [Id in keyof MessageData]: { messageId: Id; data: MessageData[Id] };
}[keyof MessageData];

/** The host's units for each pixel at 96 per inch. */
export const unitsPerPixel = (unit: MeasurementUnit) => (unit === "TenthOfMm" ? 254 / 96 : 1);

type HostEvent = { [Name in WidgetEventName]: [Name, WidgetEvents[Name]] }[WidgetEventName];

/** The event that tells the host of a message; nothing for a message that stays inside the widget. */
export function toHostEvent(
  { messageId, data }: WidgetMessage,
  document: CaptureDocument | undefined,
  unit: MeasurementUnit,
): HostEvent | undefined {
  // Copies the raw value and replaces only value and rectangle, so extra properties such as row or
  // table travel on. The name picks the field definition that decides the format.
  const forHost = <Value extends RawValue>(raw: Value, name: string) => ({
    ...raw,
    value: _formatFieldValue(raw.value, name, document),
    rectangle: _scaleRectangle(raw.rectangle, unit),
  });
  switch (messageId) {
    case "WidgetDocumentActivated":
      return ["documentActivated", data.index];
    case "WidgetPageActivated":
      return ["pageActivated", data.index];
    case "WidgetFieldActivated":
      return ["fieldActivated", data];
    case "WidgetCellActivated":
      return ["cellActivated", data];
    case "WidgetFieldValueChanged": {
      // The confirmation flag is taken out here because the spread in forHost would otherwise
      // carry it to the host.
      const { mustConfirm: _, ...change } = data;
      return ["fieldValueChanged", forHost(change, data.name)];
    }
    case "WidgetCellValueChanged":
      return ["cellValueChanged", forHost(data, data.column)];
    case "WidgetTableRowsInserted":
      return ["tableRowsInserted", data];
    case "WidgetTableRowsDeleted":
      return ["tableRowsDeleted", data];
    case "WidgetTableAutoCompleted": {
      // Each cell is formatted by its own column, since the columns of one row can differ in type.
      const resultRows = data.resultRows.map((cells) => cells.map((cell) => forHost(cell, cell.column)));
      return ["tableAutoCompleted", { rowIndex: data.rowIndex, resultRows }];
    }
    // Messages without a case, such as WidgetInsertTableRows, end here, so a new host event needs
    // its own case above.
    default:
      return undefined;
  }
}

function _scaleRectangle({ left, top, width, height }: Rectangle, unit: MeasurementUnit): Rectangle {
  // Each length is rounded by itself. In tenths of a millimeter, 48 pixels become 127, but a left
  // and a width of 1 both become 3, so their sum is 6 although a right edge at 2 would round to 5.
  const scale = (length: number) => Math.round(length * unitsPerPixel(unit));
  return { left: scale(left), top: scale(top), width: scale(width), height: scale(height) };
}

function _formatFieldValue(value: unknown, name: string, document?: CaptureDocument): FieldValue {
  const definition = document?.getField(name)?.docTypeField;
  // Without a definition the value keeps its type, as there is nothing to format it by. Undefined
  // turns into null, while an empty string stays one.
  if (value === null || value === undefined || value === "" || !definition)
    return (value ?? null) as FieldValue;
  const { control, indexFieldType, indexFieldSubtype } = definition;
  const line = control.multiLine ? String(value) : String(value).replace("\n", " ");
  // Ten characters hold a date written as yyyy-mm-dd, so a time behind it is cut off.
  if (indexFieldType === "DateTime") return line.slice(0, 10);
  // The pattern looks for a point with at least two characters behind it, so 12.5 goes on to
  // become 12.50, while 12.345 stays as it is and isn't rounded.
  const lacksDecimals = indexFieldType === "Number" && indexFieldSubtype === "Amount" && !/\.../s.test(line);
  // NaN marks a text to return without padding, which covers other field types and amounts that
  // can't be parsed.
  const amount = lacksDecimals ? (readDecimal(line) ?? Number.parseFloat(line)) : Number.NaN;
  return Number.isNaN(Number(amount)) ? line : amount.toFixed(2);
}

export const missingParameter = (name: string) =>
  new WidgetError(`${text("missingParameter")} : ${name}`, WidgetErrorCode.MissingData);

export function invalidParameter(name: string, value: unknown): WidgetError {
  const shown = typeof value === "number" ? value.toLocaleString() : String(value);
  return new WidgetError(text("invalidParamaterMessage", name, shown), WidgetErrorCode.InvalidData);
}

export const invalidDataObject = () =>
  new WidgetError(text("invalidDataObject"), WidgetErrorCode.InvalidDataObject);

export const invalidField = (name: string) =>
  new WidgetError(text("invalidFieldMessage") + name, WidgetErrorCode.InvalidField);
