import { joinPath, type ReadOnlyRow, type RequestPayload, ROW_ID } from "#forms/protocol";
import type { ControlElement } from "../core/index.ts";
import type { GridConfig } from "./columns.ts";

const getRows: RequestPayload = { event: "pre-render", type: "getRows" };

/**
 * Keeps a grid's `config.rows` in step with the item manager. Rows are replaced, never changed, and no answer
 * replaces a newer state. The callers render.
 */
export class RowStore {
  /** True when the rows are related items, each with an item id of its own. */
  isRelationship = false;
  isLoaded = false;

  #latestLoad = 0;
  /** Counts changes to single rows, which an earlier request for all rows may have missed. */
  #revision = 0;
  /** The newest request for each row that is being read again. */
  readonly #refreshes = new Map<string, symbol>();

  constructor(private readonly grid: ControlElement<GridConfig>) {}

  get all(): readonly ReadOnlyRow[] {
    return this.grid.config.rows;
  }

  get keys(): Set<string> {
    return new Set(this.all.map((row) => row[ROW_ID]));
  }

  find(key: string): ReadOnlyRow | undefined {
    return this.all.find((row) => row[ROW_ID] === key);
  }

  pathOf(key: string): string {
    return joinPath(this.grid.rowIndex, key);
  }

  /** Reads all rows. False if a later call has taken over. */
  async load(): Promise<boolean> {
    const load = ++this.#latestLoad;
    const revision = this.#revision;
    this.#refreshes.clear();
    const answer = await this.grid.sendMessage(getRows);
    if (load !== this.#latestLoad) return false;
    if (revision !== this.#revision) return this.load();
    this.isLoaded = true;
    if (answer?.action === "setRows") {
      this.isRelationship = answer.isRelationship === true;
      this.grid.config.rows = answer.value;
    }
    return true;
  }

  /** A row has changed in the item manager, so a `load` that is under way has to ask again. */
  invalidate(): void {
    this.#revision++;
  }

  /** Reads one row again. The item manager masks its revealed values when it answers. */
  async refresh(key: string): Promise<void> {
    const request = Symbol();
    this.#refreshes.set(key, request);
    const answer = await this.grid.sendMessage({ ...getRows, rowIndex: this.pathOf(key) });
    if (this.#refreshes.get(key) !== request) return;
    this.#refreshes.delete(key);
    const fresh = answer?.action === "setRows" && answer.value.find((row) => row[ROW_ID] === key);
    if (fresh) this.replace((row) => (row[ROW_ID] === key ? withDataTypes(fresh, row) : row));
  }

  /** Gives the new row's key, or nothing when the host adds the row in another way. */
  async add(): Promise<string | undefined> {
    const { itemId } = this.grid;
    const answer = await this.grid.sendMessage({ event: "addRow", rows: [...this.all] });
    const row = answer?.action === "setRows" ? answer.value[0] : undefined;
    if (!row || itemId !== this.grid.itemId) return undefined;
    // A rebind may have brought it already.
    if (!this.find(row[ROW_ID])) this.#set([...this.all, row]);
    return row[ROW_ID];
  }

  /** For another item. */
  clear(): void {
    this.isLoaded = false;
    this.#set([]);
  }

  remove(key: string): void {
    this.#set(this.all.filter((row) => row[ROW_ID] !== key));
  }

  replace(change: (row: ReadOnlyRow) => ReadOnlyRow): void {
    this.#set(this.all.map(change));
  }

  /** The item manager answers with a rebind of the grid. */
  async swap(key: string, otherKey: string): Promise<void> {
    const paths = { oldRowIndex: this.pathOf(key), newRowIndex: this.pathOf(otherKey) };
    await this.grid.sendMessage({ event: "change-grid-row-position", ...paths });
  }

  #set(rows: ReadOnlyRow[]): void {
    this.#revision++;
    this.grid.config.rows = rows;
  }
}

/** A data type that a rule has given a cell isn't in the item manager's rows. */
function withDataTypes(fresh: ReadOnlyRow, old: ReadOnlyRow): ReadOnlyRow {
  const row = { ...fresh };
  for (const [key, cell] of Object.entries(fresh)) {
    const oldCell = old[key];
    if (typeof cell !== "object" || typeof oldCell !== "object" || !("dataType" in oldCell)) continue;
    row[key] = Object.assign({ dataType: oldCell.dataType }, cell);
  }
  return row;
}
