import type { JsonRecord } from "#base/json";
import type { JsonSchema } from "#forms/definition";
import type { CommandType, PropertyErrors, RuntimeRequest } from "#forms/protocol";

export interface ItemModel {
  id: string;
  data: JsonRecord;
  schemaId?: string;
  serviceName?: string;
  /** The masking state, laid out like `data`. */
  metadata?: JsonRecord;
  /** "clear" switches masking off; with "masked", the values of masked properties are loaded hidden. */
  mode?: string;
}

/** Which row and entry a property path means. For a control it is the data of its request. */
export interface RowContext {
  /** The ids of the grid rows on the path, outermost first, joined by ".". */
  rowIndex?: string;
  /** The entry of a repeating property; absent for the whole list. */
  repeatIndex?: number;
  value?: unknown;
  propertyPath?: string;
}

/** One value of one model. */
export interface Address {
  itemId: string;
  propertyPath: string;
  rowIndex?: string;
  repeatIndex?: number;
}

export interface SchemaDefinition {
  /** The schema that the property refers to; without a reference, the one that declares it. */
  schema: JsonSchema;
  properties: JsonSchema["properties"];
  /** The property's own schema. */
  schemaRoot?: JsonSchema;
  /** The schema that declares the property, whether or not the property refers to another. */
  owner: JsonSchema;
}

/** What a rule needs of the request that sets it off. Undo has no more than this. */
export type RuleTrigger = Partial<RuntimeRequest> & Pick<RuntimeRequest, "data">;

export interface RuleDefinition {
  /** The property whose value is compared. */
  propertyPath: string;
  /** "===" or "!=="; with any other the rule is never due. */
  operator?: string;
  value?: unknown;
  action?: CommandType;
  targetPropertyPath?: string;
  /** The new control type, for "change-presentation". */
  type?: string;
  innerPropertyPath?: string;
  additionalPropertyChanges?: JsonRecord;
  setFocus?: boolean;
  /** Runs instead of a command when `value` is unset or matches. */
  functionToRun?: (request: RuleTrigger, value: unknown, itemId: string) => unknown;
}

export interface ModelProblem {
  /** The JSON pointer of the offending value, such as "/orders/2/code". */
  propertyPath?: string;
  message?: string;
  /** Without them, people read the message as it is. */
  keyword?: string;
  params?: JsonRecord;
}

export interface PropertyError extends PropertyErrors {
  itemId: string;
  propertyPath: string;
  rowIndex: string;
  repeatIndex: number | "";
}

export interface UndoEntry {
  itemId: string;
  propertyPath: string;
  /** The value to put back. */
  value: unknown;
  /** The row context of the change, as JSON text. */
  data: string;
  transactionId: string;
  rowId?: string;
  preventRebind?: boolean;
  /** For a text that a host shows in several languages: the one in which it was changed. */
  locale?: string;
  /** For a masked property: which parts of `value` are hidden forms. */
  maskState?: MaskEntry | MaskEntry[];
}

export interface MaskEntry {
  /** The model holds the hidden form. */
  masked?: boolean;
  /** The hidden form, kept while the plain value shows. */
  maskedValue?: unknown;
  /** The plain value of a hidden entry, kept while another entry of its list is edited. */
  unmaskedValue?: unknown;
}

/** A message between the item manager and its client, in either direction. */
export interface ClientMessage {
  type?: string;
  transactionId?: string;
  source?: string;
  request?: boolean;
  response?: boolean;
  data?: unknown;
  [member: string]: unknown;
}

/** The `data` of the message "getProblemsInModelData". Without a property path it is about the whole model. */
export interface ProblemRequest {
  model: ItemModel | undefined;
  itemId: string;
  propertyPath?: string | null;
  propertyRowIndex?: string | null;
  propertyRepeatIndex?: number;
}

export interface ClientAPI {
  postMessage(message: ClientMessage, targetOrigin?: string): void;
  setState?(state: unknown): void;
  getState?(): unknown;
}

/** The answers that the client still owes, by transaction id. */
export type PromiseQueue = Record<string, { resolve(answer: ClientMessage): void }>;

/** A candidate of a relation, as a drop-down lists it. */
export interface ModelKey {
  id: string;
  /** The display text. */
  primaryKey: string;
  additionalProperties?: JsonRecord;
}
