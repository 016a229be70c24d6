import type { ErrorCause, Option, PropertyErrors, ReadOnlyRow, SystemConfig } from "./records.ts";

/** The name of the controls' side: the source of every request and the target of every command. */
export const UI_RUNTIME = "ui-runtime";

/** What a control asks of the item manager. `event` or `type` says which request it is. */
export interface RequestPayload {
  event?: string;
  type?: string;
  /** Another path than the control's own. */
  propertyPath?: string;
  /** The ids of the enclosing grid rows, outermost first, joined by ".". */
  rowIndex?: string;
  repeatIndex?: number;
  value?: unknown;
  withOptions?: boolean;
  withErrors?: boolean;
  isRebind?: boolean;
  schemaPath?: string;
  /** The entry of a repeating property that was added or removed. */
  controlIndex?: number;
  oldRowIndex?: string;
  newRowIndex?: string;
  rows?: ReadOnlyRow[];
  openPopup?: boolean;
  name?: string;
  tagName?: string;
  actionName?: string;
  groupName?: string;
  locale?: string;
  systemConfig?: SystemConfig;
  data?: FormatRequest;
}

export interface FormatRequest {
  propertyPath?: string;
  value: unknown;
  dataType: string;
  locale: string;
  systemConfig: SystemConfig;
}

/** The payload with the members that the message bus adds. */
export interface RequestData extends RequestPayload {
  propertyPath: string;
  /** The configuration of the sending control. */
  config?: object;
}

export interface RuntimeRequest {
  /** The path of the sending control, also when `data` names another. */
  propertyPath: string;
  /** 32 hexadecimal digits. Changes that share one are undone together. */
  transactionId: string;
  tagName: string;
  source: string;
  /** The item manager's data source. */
  target: string;
  data: RequestData;
  request: boolean;
  /** The id of the sending element. */
  id: string;
  itemId: string;
}

/** The answer to `getProp`. */
export interface ValueAnswer {
  action: "setValue";
  value: unknown;
  /** The empty text unless options were asked for. */
  options: Option[] | "";
  isDictionary?: boolean;
  isMaskedProperty?: boolean;
  isInMaskedState?: boolean;
  errors?: PropertyErrors;
  disableMasking?: boolean;
}

export type ResponseData =
  | ValueAnswer
  | { action: "setOptions"; options: Option[]; isDictionary?: boolean; value?: undefined }
  | { action: "setRows"; value: ReadOnlyRow[]; isRelationship?: boolean }
  | { action: "deleteRow" | "setDefaultPlaceholder"; value: string }
  | { action: "setMaskedState"; value: boolean }
  | { action: "setValueForPropertyPath" | "setFormattedValue" | "setSchemaValue"; value: unknown }
  /** The answer to a change has the value as stored; the one to a new row of a relation has none. */
  | { action: ""; value?: unknown };

export interface RuntimeResponse {
  transactionId: string;
  target: typeof UI_RUNTIME;
  source: string;
  response: true;
  data?: ResponseData;
  /** What the rules say of the asking control; only in the answer to a `getProp` that is no rebind. */
  ruleResults?: CommandData[];
}

export type CommandType =
  | "rebind"
  | "validate"
  | "validateColumn"
  | "clearErrors"
  | "deleteRow"
  | "hide"
  | "show"
  | "enable"
  | "disable"
  | "change-presentation"
  | "closeAllDropDowns";

export interface CommandData {
  type: CommandType;
  itemId?: string;
  /** "*" addresses every control of the item. */
  propertyPath?: string;
  /** Empty or absent outside grid rows; "*" addresses every row. */
  rowIndex?: string;
  repeatIndex?: number | "";
  /** The part of the control that a rule changes, such as a grid column. */
  innerPropertyPath?: string;
  errorCollection?: string[];
  causes?: ErrorCause[];
  newType?: string;
  setFocus?: boolean;
  additionalPropertyChanges?: Record<string, unknown>;
  columnPropertyPath?: string;
  disableMasking?: boolean;
}

export interface RuntimeCommand {
  target: string;
  dataSource: string;
  transactionId?: string;
  /** Asks for an acknowledgement, which comes when the command has taken effect. */
  request?: boolean;
  data?: CommandData;
}

export interface Acknowledgement {
  transactionId: string | undefined;
  target: string;
  source: typeof UI_RUNTIME;
  response: true;
}

/** How controls reach the item manager. A request that isn't meant for it gets no answer. */
export type RequestHandler = (request: RuntimeRequest) => Promise<RuntimeResponse | undefined>;

/** How the item manager and its host reach the controls. */
export type CommandHandler = (command: RuntimeCommand) => Promise<Acknowledgement | undefined>;
