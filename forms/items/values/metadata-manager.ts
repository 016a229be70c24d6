import { readList } from "#base/json";
import { getMember, isValidObject } from "#forms/definition";
import { lastSegment } from "#forms/protocol";
import type { FormState } from "../form-state.ts";
import type { RowContext } from "../records.ts";
import { getPropertySchema, holdsRows, isRepeatingProperty, type SchemaTables } from "../schemas/schemas.ts";
import { type Location, locate, rowIdOf, withoutDeleteAction } from "./paths.ts";

type Tables = SchemaTables & Pick<FormState, "models">;

/**
 * The metadata of each model: a tree laid out like the model's data, with objects for objects, rows with
 * their ids for grids, and one entry for each value of a repeating property.
 */
export class MetadataManager {
  readonly #state: Tables;

  constructor(state: Tables) {
    this.#state = state;
  }

  setMetadata(path: string, value: unknown, context: RowContext, itemId: string): void {
    const { config, lastProp } = this.traverseMetadataPath(path, context, itemId, true);
    if (config) config[lastProp] = value;
  }

  /** The empty text when there is none; nothing when the item has no model. */
  getMetadata(path: string, context: RowContext, itemId: string): unknown {
    if (!this.#state.models[itemId]) return undefined;
    const { config, lastProp } = this.traverseMetadataPath(path, context, itemId, false);
    return getMember(config, lastProp) ?? "";
  }

  /** Deletes `key` from the property's metadata; of a repeating property from the context's entry, or from `all`. */
  removeMetadata(path: string, key: string, context: RowContext, itemId: string, all = false): void {
    for (const [index, entry] of [this.getMetadata(path, context, itemId)].flat().entries()) {
      const isMeant = all || index === context.repeatIndex || !isRepeatingProperty(this.#state, path, itemId);
      if (isMeant && isValidObject(entry)) delete entry[key];
    }
  }

  clearMetadataForRow(gridPath: string, context: RowContext, itemId: string): void {
    const rows = readList(this.getMetadata(withoutDeleteAction(gridPath), context, itemId));
    const position = rows.findIndex((row) => rowIdOf(row) === lastSegment(context.rowIndex));
    if (position >= 0) rows.splice(position, 1);
  }

  addMetadataForRepeatingEntry(
    path: string,
    context: RowContext,
    itemId: string,
    index: number,
    entry: object,
  ): void {
    const entries = readList(this.getMetadata(path, context, itemId));
    while (entries.length < index) entries.push({});
    entries.splice(index, 0, entry);
  }

  clearMetadataForRepeatingEntry(path: string, context: RowContext, itemId: string, index: number): void {
    readList(this.getMetadata(path, context, itemId)).splice(index, 1);
  }

  /** With `create`, what is missing on the way is made. */
  traverseMetadataPath(path: string, context: RowContext, itemId: string, create: boolean): Location {
    const model = this.#state.models[itemId];
    if (model && create) model.metadata ??= {};
    const holdsEntries = (walked: string) => isRepeatingProperty(this.#state, walked, itemId);
    const createMember = (walked: string) =>
      holdsEntries(walked) || holdsRows(getPropertySchema(this.#state, walked, itemId)) ? [] : {};
    return locate(model?.metadata, path, context, {
      holdsEntries,
      create: create ? createMember : undefined,
    });
  }
}
