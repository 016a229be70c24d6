import type { JsonRecord } from "#base/json";
import type { ExternalReference, JsonSchema } from "#forms/definition";
import type { CommandHandler, Option, ReadOnlyRow, RequestData, RuntimeRequest } from "#forms/protocol";
import type { ModelProblem, PropertyError, SchemaDefinition } from "./records.ts";

/** A hook that may answer with a `T`. Any other result counts as no answer. */
type Hook<Arguments extends unknown[], T> = (...args: Arguments) => T | undefined | Promise<T | undefined>;

export type ValueChange = [
  propertyPath: string,
  oldValue: unknown,
  newValue: unknown,
  itemId: string,
  isUndoRedo: boolean,
  transactionId: string,
  elementId: string | undefined,
  rowId: string | undefined,
];

type RowDeletion = [gridPath: string, elementId: string, rowIndex: string];

export interface NewRow {
  id: string;
  data: JsonRecord;
}

interface CellContext {
  data: { row: JsonRecord; propertyPath: string };
  colData: ReadOnlyRow;
  currentRowIndex: string;
}

export interface MaskAnswer {
  isMasked?: boolean;
  value?: unknown;
  error?: unknown;
}

/** `repeatIndex` is given only when the entries of a list are masked one by one. */
export type MaskHook = Hook<
  [
    propertyPath: string,
    value: unknown,
    pattern: unknown,
    itemId: string,
    rowIndex: string | undefined,
    repeatIndex: number | undefined,
  ],
  MaskAnswer
>;

const doNothing = async () => undefined;

/** The members that a host replaces. A hook that isn't set is skipped. */
export class ItemManagerHooks {
  sendMessageToRuntime: CommandHandler = doNothing;

  /** May replace the value that is about to be stored. Not called for masked properties. */
  beforeValueChangeCallback?: Hook<ValueChange, { returnValue?: unknown; errorHandler?: () => unknown }>;
  afterValueChangeCallback: (...change: ValueChange) => unknown = doNothing;
  unsavedChangesCallback?: (propertyPath: string, elementId: string, value: unknown) => unknown;

  /** Whether the changes to an item enter the undo history. */
  isUndoable: (itemId: string) => boolean = () => true;

  afterPressCallback?: (name: string | undefined, tagName: string | undefined) => unknown;
  executeActionInterceptor?: (data: RequestData) => unknown;

  /** Supplies the id and values of a new row. Without it no row is added. */
  addRowInterceptor?: Hook<[rowSchemaId: string | undefined, gridPath: string], NewRow>;
  addRowToManyInterceptor: () => unknown = doNothing;
  afterAddRowCallback: (path: string, elementId: string, rowIndex: string, itemId: string) => unknown =
    doNothing;
  /** Cancels the deletion by answering exactly false. */
  beforeDeleteRowCallback?: (...deletion: RowDeletion) => unknown;
  afterDeleteRowCallback: (...deletion: RowDeletion) => unknown = doNothing;
  /** Any answer takes the cell over: it gets neither options nor a currency code. */
  readOnlyDataInterceptor: (cell: CellContext, itemId: string) => unknown = doNothing;

  beforeOpenDropdownInterceptor?: Hook<
    [request: RuntimeRequest, itemId: string, options: Option[]],
    Option[]
  >;
  fetchFromExternalReference: Hook<
    [
      reference: ExternalReference,
      propertyPath: string,
      schema: JsonSchema | undefined,
      event: string | undefined,
      query: string,
    ],
    Option[]
  > = doNothing;

  /** Whether a list position in a problem's path is a repeat entry, where the schema doesn't say. */
  isRepeatingCallback?: (
    propertyPath: string,
    rowIndex: string,
    problem: ModelProblem,
    errors: PropertyError[],
    itemId: string,
    definition: SchemaDefinition | undefined,
  ) => unknown;

  maskDataCallback?: MaskHook;
  unmaskDataCallback?: MaskHook;
  /** Gets a newly committed value, and answers with `isMasked` and its hidden form. */
  onMaskedFieldChangeCallback?: MaskHook;
}
