import { newId } from "#base/id";
import type { JsonSchema } from "#forms/definition";
import type { RequestHandler } from "#forms/protocol";
import { ItemManagerHooks } from "./hooks.ts";
import type {
  Address,
  ClientAPI,
  ClientMessage,
  ItemModel,
  ModelKey,
  PromiseQueue,
  PropertyError,
  RuleDefinition,
  UndoEntry,
} from "./records.ts";
import { MetadataManager } from "./values/metadata-manager.ts";

/** Ids come from outside, so the tables inherit no members. */
const table = <T>(): Record<string, T> => Object.create(null);

/** What rendered forms share, and the operations that a host may replace. The other operations take it as an argument. */
export abstract class FormState extends ItemManagerHooks {
  promiseQueue: PromiseQueue;
  /** The item manager's name towards the controls. */
  dataSource: string;
  /** The name of the hosting client. */
  target: string;
  clientAPI: ClientAPI;

  /** By item id, like the three tables that follow. */
  models = table<ItemModel>();
  /** With the conditional clauses applied. */
  rootSchemas = table<JsonSchema>();
  unmodifiedRootSchemas = table<JsonSchema>();
  rules = table<RuleDefinition[]>();
  /** Referenced schemas, by `$id`. */
  schemaCache = table<JsonSchema>();
  primaryItemId = "";
  /** Counts the changes to all models, by which an answer about older data is recognized. */
  revision = 0;
  errors: PropertyError[] = [];
  readonly metadataManager: MetadataManager = new MetadataManager(this);

  undoCache: UndoEntry[] = [];
  redoCache: UndoEntry[] = [];
  /** The transaction of the latest change request; a host's change without an id of its own joins it. */
  undoTransactionId = newId();

  modelUri = "";
  isModelDirty = false;
  hasModelChangedInFsWhenDirty = false;
  /** The file's changed model, until the form is reloaded from it. */
  modelOnDisk?: ItemModel;

  locale = "en";
  /** An emptied optional value stays empty instead of becoming null. */
  whenValueEmptySetToEmpty = false;
  /** A repeating property is masked as a whole, not entry by entry. */
  maskAtArrayLevel = true;

  abstract receivedMessageFromRuntime: RequestHandler;
  /** Posts a message and resolves with the client's answer. */
  abstract postMessageToClient: (
    message: ClientMessage,
    targetOrigin?: string,
  ) => Promise<ClientMessage | undefined>;
  /** The candidates of a relation. */
  abstract getModelsForReference: (address: Address) => Promise<{ content: ItemModel }[]>;
  abstract getModelKeysForReference: (address: Address) => Promise<ModelKey[]>;

  constructor(promiseQueue: PromiseQueue, dataSource: string, target: string, clientAPI: ClientAPI) {
    super();
    this.promiseQueue = promiseQueue;
    this.dataSource = dataSource;
    this.target = target;
    this.clientAPI = clientAPI;
  }
}
