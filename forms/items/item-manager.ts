/*
 * Gathers the operations of the subject modules on one object, so that whoever holds the manager
 * needs neither their imports nor a state argument. A call to a bound member runs the module's
 * function with this instance in front of the caller's arguments, and the function works on the
 * tables and hooks inherited from the base classes. Functions that take no form state are assigned
 * as they are. The base constructors finish before the fields here are set, so the shared state
 * exists by the time the members are bound.
 */
import { buildDatePlaceholder, getFractionDigitsConfig } from "#base/culture";
import { newId } from "#base/id";
import * as commits from "./changes/commits.ts";
import * as options from "./changes/options.ts";
import * as relations from "./changes/relations.ts";
import * as rows from "./changes/rows.ts";
import * as rules from "./changes/rules.ts";
import { runUndoRedo } from "./changes/undo.ts";
import { removeAllEntriesFromUndoRedoCache } from "./changes/undo-entries.ts";
import * as client from "./client/client-messages.ts";
import * as dom from "./client/dom.ts";
import * as models from "./client/models.ts";
import { receivedMessageFromRuntime } from "./client/requests.ts";
import { sendMessageToUIRuntime } from "./commands.ts";
import { FormState } from "./form-state.ts";
import * as maskedData from "./masking/masked-data.ts";
import { schemaChanged } from "./schemas/indexes.ts";
import * as schemas from "./schemas/schemas.ts";
import * as conditions from "./validation/conditional-schemas.ts";
import * as errors from "./validation/errors.ts";
import { rewordErrors, validateModel } from "./validation/validation.ts";
import * as formats from "./values/formats.ts";
import { isMaskedProperty } from "./values/mask-state.ts";
import * as values from "./values/values.ts";

/**
 * The engine between rendered forms and their host. Each operation is the function of the same name in the module
 * of its subject, bound to this form state. Hosts read and write the fields directly.
 */
export class ItemManager extends FormState {
  /**
   * These four implement the abstract members of `FormState` and, unlike the rest, can be
   * reassigned. Code that calls them through the state, as the masking functions do with
   * `postMessageToClient`, then reaches the replacement. They are still undefined while the
   * `FormState` constructor runs.
   */
  receivedMessageFromRuntime = this.#bind(receivedMessageFromRuntime);
  postMessageToClient = this.#bind(client.postMessageToClient);
  getModelsForReference = this.#bind(relations.getModelsForReference);
  getModelKeysForReference = this.#bind(relations.getModelKeysForReference);

  readonly ModelFileState = client.ModelFileState;

  // Forms and models
  readonly createInstanceOfRuntime = this.#bind(dom.createInstanceOfRuntime);
  readonly createInstanceOfDialog = this.#bind(dom.createInstanceOfDialog);
  readonly sendMessageToUIRuntime = this.#bind(sendMessageToUIRuntime);
  /**
   * `createFormHost` calls this before it fills in defaults, because that step looks up each
   * `$ref` through `getSchemaWithId`. The finished data go in afterwards with `updateModel`.
   */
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
  /**
   * Assigned without `#bind`, like the members below it: a bound form state would arrive as the
   * first argument and push the caller's own one place on.
   */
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
  /**
   * The function behind this member has a different name in its module, so a search for
   * `rebindReferences` there finds nothing.
   */
  readonly rebindReferences = this.#bind(relations.rebindRelatedReferences);
  readonly executeRules = this.#bind(rules.executeRules);
  readonly executeUIRules = this.#bind(rules.executeUIRules);

  // Validation
  readonly validateModel = this.#bind(validateModel);
  readonly rewordErrors = this.#bind(rewordErrors);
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
  /**
   * Needs the item's model and schemas in place, since the schema and the model's mode decide what
   * counts as masked. With mode "clear" no property does, and the call marks nothing.
   */
  readonly populateMaskedMetadata = this.#bind(maskedData.populateMaskedMetadata);
  readonly filterMaskedValues = this.#bind(maskedData.filterMaskedValues);
  /**
   * Callers may pass their own set as the last argument; it collects the paths of the values that
   * were hidden.
   */
  readonly resolveValuesForValidation = this.#bind(maskedData.resolveValuesForValidation);
  /**
   * These are methods that rely on their own `this`, so they are bound to the metadata manager
   * instead of receiving the form state. That manager is created by a field of the base class and
   * therefore exists already.
   */
  readonly getMetadata = this.metadataManager.getMetadata.bind(this.metadataManager);
  readonly setMetadata = this.metadataManager.setMetadata.bind(this.metadataManager);

  /**
   * Drops the state from the parameter list and keeps the types of the others: `(state, values,
   * hidden, itemId)` becomes `(values, hidden, itemId)`. The field initializers above can call it
   * because private methods are installed before fields are set.
   */
  #bind<Arguments extends unknown[], Result>(
    operation: (state: FormState, ...args: Arguments) => Result,
  ): (...args: Arguments) => Result {
    // The arrow function keeps `this`, so a member also works when it is passed on detached as a
    // callback. Fields are read at the time of the call, so hooks that a host assigns after
    // construction still take effect.
    return (...args) => operation(this, ...args);
  }
}
