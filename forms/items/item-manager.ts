import { buildDatePlaceholder, getFractionDigitsConfig } from "#base/culture";
import { newId } from "#base/id";
import type { JsonSchema } from "#forms/definition";
import * as client from "./client-messages.ts";
import { sendMessageToUIRuntime } from "./commands.ts";
import * as commits from "./commits.ts";
import * as conditions from "./conditional-schemas.ts";
import * as dom from "./dom.ts";
import * as errors from "./errors.ts";
import * as formats from "./formats.ts";
import { ItemManagerHooks } from "./hooks.ts";
import { schemaChanged } from "./indexes.ts";
import { isMaskedProperty } from "./mask-state.ts";
import * as maskedData from "./masked-data.ts";
import { MetadataManager } from "./metadata-manager.ts";
import * as models from "./models.ts";
import * as options from "./options.ts";
import type {
  ClientAPI,
  ItemModel,
  PromiseQueue,
  PropertyError,
  RuleDefinition,
  UndoEntry,
} from "./records.ts";
import * as relations from "./relations.ts";
import { receivedMessageFromRuntime } from "./requests.ts";
import * as rows from "./rows.ts";
import * as rules from "./rules.ts";
import * as schemas from "./schemas.ts";
import { runUndoRedo } from "./undo.ts";
import { removeAllEntriesFromUndoRedoCache } from "./undo-entries.ts";
import { validateModel } from "./validation.ts";
import * as values from "./values.ts";

/** Ids come from outside, so the tables inherit no members. */
const table = <T>(): Record<string, T> => Object.create(null);

/**
 * The engine between rendered forms and their host. It holds the state; each operation is the function of the
 * same name in the module of its subject, bound to this item manager. Hosts read and write the fields directly.
 */
export class ItemManager extends ItemManagerHooks {
  promiseQueue: PromiseQueue;
  /** This item manager's name towards the controls. */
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

  readonly ModelFileState = client.ModelFileState;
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

  constructor(promiseQueue: PromiseQueue, dataSource: string, target: string, clientAPI: ClientAPI) {
    super();
    this.promiseQueue = promiseQueue;
    this.dataSource = dataSource;
    this.target = target;
    this.clientAPI = clientAPI;
  }

  // Operations that a host may replace.
  receivedMessageFromRuntime = this.#bind(receivedMessageFromRuntime);
  postMessageToClient = this.#bind(client.postMessageToClient);
  getModelsForReference = this.#bind(relations.getModelsForReference);
  getModelKeysForReference = this.#bind(relations.getModelKeysForReference);

  // Forms and models
  readonly createInstanceOfRuntime = this.#bind(dom.createInstanceOfRuntime);
  readonly createInstanceOfDialog = this.#bind(dom.createInstanceOfDialog);
  readonly sendMessageToUIRuntime = this.#bind(sendMessageToUIRuntime);
  readonly initModelAndSchemas = this.#bind(models.initModelAndSchemas);
  readonly updateModel = this.#bind(models.updateModel);
  readonly rebindModelData = this.#bind(models.rebindModelData);
  readonly generateGuid = newId;

  // Schemas
  readonly getSchemaWithId = this.#bind(schemas.getSchemaWithId);
  readonly getSchemaDefinitonByPropertyPath = this.#bind(schemas.getSchemaDefinitonByPropertyPath);
  readonly getSchemasIdsToPreload = schemas.getSchemasIdsToPreload;
  readonly isRepeatingProperty = this.#bind(schemas.isRepeatingProperty);
  readonly updateRootSchemaProperties = this.#bind(conditions.updateRootSchemaProperties);
  readonly resetSchemaProperties = this.#bind(conditions.resetSchemaProperties);
  readonly schemaChanged = this.#bind(schemaChanged);

  // Values
  readonly getValue = this.#bind(values.getValue);
  readonly navigateToConfigForPropertyPath = this.#bind(values.navigateToConfigForPropertyPath);
  readonly setValue = this.#bind(commits.setValue);
  readonly setValueInModel = this.#bind(commits.setValueInModel);
  readonly normalizeValues = this.#bind(formats.normalizeValues);
  readonly formatValue = formats.formatValue;
  readonly isEmptyValue = formats.isEmptyValue;
  readonly getRepeatingIndex = formats.getRepeatingIndex;
  readonly formatDisplayValue = formats.formatDisplayValue;
  readonly getDefaultPlaceholder = formats.getDefaultPlaceholder;
  readonly buildDatePlaceholder = buildDatePlaceholder;
  readonly getFractionDigitsConfig = getFractionDigitsConfig;

  // Rows, options and rules
  readonly addRows = this.#bind(rows.addRows);
  readonly deleteRow = this.#bind(rows.deleteRow);
  readonly openDrop = this.#bind(options.openDrop);
  readonly isPropertyDictionary = this.#bind(options.isPropertyDictionary);
  readonly findReferenceInformationByPropertyPath = this.#bind(
    relations.findReferenceInformationByPropertyPath,
  );
  readonly rebindReferences = this.#bind(relations.rebindReferences);
  readonly executeRules = this.#bind(rules.executeRules);
  readonly executeUIRules = this.#bind(rules.executeUIRules);

  // Validation
  readonly validateModel = this.#bind(validateModel);
  readonly processErrors = this.#bind(errors.processErrors);
  readonly resolveValidationErrorContext = this.#bind(errors.resolveValidationErrorContext);
  readonly filterMaskedProblems = this.#bind(errors.filterMaskedProblems);
  readonly isMyRowIndex = errors.isMyRowIndex;

  // The client and undo
  readonly initializeMessageEvents = this.#bind(client.initializeMessageEvents);
  readonly handleClientMessages = this.#bind(client.handleClientMessages);
  readonly handleUpdateFileEvent = this.#bind(client.handleUpdateFileEvent);
  readonly keepOrOverwriteModelChanges = this.#bind(client.keepOrOverwriteModelChanges);
  readonly runUndoRedo = this.#bind(runUndoRedo);
  readonly removeAllEntriesFromUndoRedoCache = this.#bind(removeAllEntriesFromUndoRedoCache);

  // Masking
  readonly isMaskedProperty = this.#bind(isMaskedProperty);
  readonly populateMaskedMetadata = this.#bind(maskedData.populateMaskedMetadata);
  readonly filterMaskedValues = this.#bind(maskedData.filterMaskedValues);
  readonly resolveValuesForValidation = this.#bind(maskedData.resolveValuesForValidation);
  readonly getMetadata = this.metadataManager.getMetadata.bind(this.metadataManager);
  readonly setMetadata = this.metadataManager.setMetadata.bind(this.metadataManager);

  #bind<Arguments extends unknown[], Result>(
    operation: (manager: ItemManager, ...args: Arguments) => Result,
  ): (...args: Arguments) => Result {
    return (...args) => operation(this, ...args);
  }
}
