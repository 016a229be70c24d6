import type { DesignLocalizations, FormDefinition } from "#forms/definition";
import { type ClientMessage, ItemManager } from "#forms/items";
import { FormSchemaDocument } from "../schema/index.ts";

/** The name of the designer's item manager towards the controls. */
export const DATA_SOURCE = "kzrd-designer";

/**
 * The form that a designer edits: its record, its texts, and what it says about each property. The functions of this
 * folder take it as their first argument.
 */
export class FormDocument {
  /** Holds the models of the controls and of their properties, with the undo history. */
  readonly itemManager: ItemManager = new ItemManager({}, DATA_SOURCE, "kzrd-designer-client", {
    postMessage: async (message) => {
      if (!message.request) return;
      const data = { transactionId: message.transactionId, response: true, data: await this.answer(message) };
      await this.itemManager.initializeMessageEvents({ data });
    },
  });
  /** Answers a question of the item manager. Unless a channel to the host replaces it, all data is valid. */
  answer: (message: ClientMessage) => Promise<unknown> = async () => [];

  /** Its model schema and locales are always current, its design and form schema as of the last `setActiveForm`. */
  record: FormDefinition | undefined;
  /** The form locales that the host offers. */
  supportedLocales = ["en"];
  /** The controls' texts by locale, then by control id. Those of deleted controls stay, for undo. */
  texts: DesignLocalizations = {};

  /** What the loaded form schema says about properties that no control has claimed. */
  unclaimed: FormSchemaDocument = new FormSchemaDocument({});
  /** Property path to the id of its model. */
  readonly propertyModelIds: Map<string, string> = new Map();
  /** The model that each control has ever had under a path, so that undo brings a property back with its control. */
  readonly modelIdsOfControls: Map<string, string> = new Map();
  /** The ids of controls from another form that have lost a constraint, until that is reported. */
  readonly lostConstraints: Set<string> = new Set();
  /** Edits of properties wait for each other. */
  lastPropertyEdit: Promise<unknown> = Promise.resolve();
}
