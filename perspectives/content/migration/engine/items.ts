import type { JsonRecord } from "#base/json";

export type ItemStatus = "PENDING" | "READ" | "CREATED" | "ERROR";

/** A folder, case, file, version, rendition, relation or other object of the source, and how far its copy is. */
export interface MigrationItem {
  objectId: string;
  /** The source folder; of a rendition its version. */
  parentId: string;
  caseId: string;
  type: string;
  category: string;
  name: string;
  /** The id in the destination; "" until the object is created or found there. */
  newId: string;
  /** The tree key, such as "0003-5000": the parent's key and the position in the parent's listing. */
  indent: string;
  status: ItemStatus;
  waitAction: string;
  /** The source folders that link to the object. */
  links: string[];
  /** Those of them whose link is still to be written. */
  writeLinks: string[];
  log: string[];
  caseInstance?: { id: string; case_model_strictness: string; type: string };
  caseNode?: { name: string };
  prevVersionId?: string;
  versionNo?: string;
  latest?: boolean;
  /** The start of a relation; of a rendition its storage source. */
  source?: string;
  target?: string;
  renditionType?: string;
  mimeType?: string;
  contentSize?: number;
  blobId?: string;
  traits?: JsonRecord;
  primaryFileName?: string;
  downloadLink?: string;
  publicationId?: string;
  updated?: boolean;
  hasWarning?: boolean;
  /** What the copy lacks, or has otherwise. They outlast a new attempt, which doesn't repeat finished steps. */
  warnings?: string[];
  skipped?: boolean;
  createPayload?: JsonRecord;
  /**
   * The destination object is this migration's own, so finding it there is no conflict. It is set before the
   * creating call, whose answer may get lost.
   */
  owned?: boolean;
  /** Which children have been listed. */
  listed?: "folders" | "all";
  /** Why the item has the status "ERROR". */
  failure?: string;
}

export type NewItem = Pick<MigrationItem, "objectId" | "type" | "category" | "name"> & Partial<MigrationItem>;

export const isContainer = ({ category }: { category: string }): boolean =>
  category === "folder" || category === "case";

/** The key of the parent; "" at the top level. */
export const parentKey = (key: string): string => key.slice(0, Math.max(key.lastIndexOf("-"), 0));

const positionOf = ({ indent }: MigrationItem): number => Number(indent.slice(indent.lastIndexOf("-") + 1));

interface ItemState {
  objectsArray: MigrationItem[];
  idMap: Record<string, string>;
  readRootId: string;
  writeRootId: string;
}

/** The items of a state, indexed. Items are only appended, so the indexes that call records hold stay valid. */
export class ItemList {
  readonly #state: ItemState;
  readonly #onStatusChange: () => void;
  readonly #indexes = new Map<string, number>();
  /** By the parent's key, then by source id. */
  readonly #children = new Map<string, Map<string, MigrationItem>>();
  readonly #bySourceId = new Map<string, MigrationItem>();
  readonly #claimedIds = new Set<string>();
  readonly #unconfirmed = new Set<MigrationItem>();

  constructor(state: ItemState, onStatusChange: () => void) {
    this.#state = state;
    this.#onStatusChange = onStatusChange;
    for (const [index, item] of state.objectsArray.entries()) this.#register(item, index);
  }

  /** Adds an item below the one with the key `parent`, unless an earlier listing has added it. */
  add(parent: string, position: number, fields: NewItem): void {
    if (this.#children.get(parent)?.has(fields.objectId)) return;
    const keyAt = (number: number) => (parent && `${parent}-`) + String(number).padStart(4, "0");
    // The ranges of folders, objects and relations overlap in listings of several thousand entries.
    let free = position;
    while (this.#indexes.has(keyAt(free))) free++;
    const item: MigrationItem = {
      parentId: "",
      caseId: "",
      newId: "",
      indent: keyAt(free),
      status: "PENDING",
      waitAction: "",
      links: [],
      writeLinks: [],
      log: [],
      ...fields,
    };
    this.#register(item, this.#state.objectsArray.push(item) - 1);
  }

  updateItem(item: MigrationItem, changes: Partial<MigrationItem>, logLine?: string): void {
    Object.assign(item, changes);
    if (logLine) item.log.push(logLine);
    if (changes.newId && item.category !== "file") this.#state.idMap[item.objectId] = changes.newId;
    this.#trackDestination(item);
    if (changes.status) this.#onStatusChange();
  }

  /** -1 for an unknown key. */
  indexOf(key: string): number {
    return this.#indexes.get(key) ?? -1;
  }

  withKey(key: string): MigrationItem | undefined {
    return this.#state.objectsArray[this.indexOf(key)];
  }

  /** For the id of a file this is the item of its latest version. */
  withSourceId(id: string): MigrationItem | undefined {
    return this.#bySourceId.get(id);
  }

  parentOf({ indent }: MigrationItem): MigrationItem | undefined {
    return this.withKey(parentKey(indent));
  }

  /** In key order; "" gives the top level. */
  childrenOf(key: string): MigrationItem[] {
    return [...(this.#children.get(key)?.values() ?? [])].sort((a, b) => positionOf(a) - positionOf(b));
  }

  hasChildren(key: string): boolean {
    return this.#children.has(key);
  }

  /** The id of a source object's copy, once it exists. */
  destinationId(sourceId: string): string | undefined {
    const { readRootId, writeRootId, idMap } = this.#state;
    return sourceId === readRootId ? writeRootId : idMap[sourceId];
  }

  /** Whether a destination object already stands for an item. Objects of one folder may share a name. */
  isClaimed(destinationId: string): boolean {
    return this.#claimedIds.has(destinationId);
  }

  /** Items whose creating call got no answer. */
  unconfirmed(): MigrationItem[] {
    return [...this.#unconfirmed];
  }

  #register(item: MigrationItem, index: number): void {
    const parent = parentKey(item.indent);
    this.#indexes.set(item.indent, index);
    this.#children.set(parent, (this.#children.get(parent) ?? new Map()).set(item.objectId, item));
    this.#bySourceId.set(item.objectId, item);
    this.#trackDestination(item);
  }

  #trackDestination(item: MigrationItem): void {
    if (item.newId) this.#claimedIds.add(item.newId);
    if (item.owned && !item.newId) this.#unconfirmed.add(item);
    else this.#unconfirmed.delete(item);
  }
}
