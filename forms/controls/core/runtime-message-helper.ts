import { generateTransactionId } from "#base/id";
import { isRecord } from "#base/json";
import { stripAllTags } from "#base/sanitize";
import {
  type Acknowledgement,
  type CommandData,
  isWithin,
  type Option,
  type RequestHandler,
  type RequestPayload,
  type RuntimeCommand,
  type RuntimeResponse,
  UI_RUNTIME,
} from "#forms/protocol";
import type { ControlElement } from "./control-element.ts";
import type { InputControlElement } from "./input-control-element.ts";
import type { OwnLocalization } from "./localization.ts";

export interface RequestQueueEntry {
  propertyPath: string;
  target: ControlElement;
  rowIndex: string;
  itemId: string;
  dataSource: string;
}

interface Registration extends RequestQueueEntry {
  /** Counts up with each new control. */
  order: number;
  /** The property path whose commands it hears, or `ANY_PATH`. */
  heardPath: string;
}

/** Stands for every property path, in commands as in the index of registrations. */
const ANY_PATH = "*";

/** The message bus of one form: carries the controls' requests to the item manager, and its commands back. */
export class RuntimeMessageHelper {
  /** The control that the root marks as focused. */
  focusedQueueEntry: RequestQueueEntry | undefined;

  /** Controls whose work outlasts them: they may have left the page, such as with a grid row that is no longer selected. */
  readonly busyControls = new Set<InputControlElement>();

  /** What was typed and left without a choice, by the ids of the controls, which may also have left the page. */
  readonly unchosenTexts = new Map<string, string>();

  /** By element, in registration order. Ids don't serve: a definition may repeat or omit them. */
  readonly #entries = new Map<ControlElement, Registration>();

  /** The same by `heardPath`, so that no command has to ask all controls. */
  readonly #entriesByPath = new Map<string, Set<Registration>>();

  #registrationCount = 0;

  /** Without `localization` the form's controls use the page's locale. */
  constructor(
    public sendMessageToFormClient: RequestHandler,
    readonly localization?: OwnLocalization,
  ) {}

  get requestQueue(): RequestQueueEntry[] {
    return [...this.#entries.values()];
  }

  registerForIncomingRequests(target: ControlElement): void {
    const { config, rowIndex, itemId, dataSource } = target;
    const { propertyPath } = config;
    const order = this.#entries.get(target)?.order ?? ++this.#registrationCount;
    // Grids and controls of several values pick their commands themselves.
    const hearsAll = target.processMultiplePropertyPaths || target.otherItemChanged;
    const heardPath = hearsAll ? ANY_PATH : propertyPath;
    const entry = { propertyPath, target, rowIndex, itemId, dataSource, order, heardPath };
    this.#removeFromPath(target);
    this.#entries.set(target, entry);
    this.#entriesByPath.set(heardPath, (this.#entriesByPath.get(heardPath) ?? new Set()).add(entry));
  }

  unregisterForIncomingRequests(target: ControlElement): void {
    if (this.focusedQueueEntry?.target === target) this.focusedQueueEntry = undefined;
    this.#removeFromPath(target);
    this.#entries.delete(target);
  }

  getRequestEntry(propertyPath: string, itemId: string, id: string, dataSource: string, rowIndex = "") {
    return this.requestQueue.find(
      (entry) =>
        (entry.target.id === id || entry.target.config.id === id) &&
        entry.propertyPath === propertyPath &&
        entry.itemId === itemId &&
        entry.dataSource === dataSource &&
        entry.rowIndex === rowIndex,
    );
  }

  async sendMessage(
    sender: ControlElement,
    payload: RequestPayload,
    transactionId = generateTransactionId(),
  ): Promise<RuntimeResponse | undefined> {
    const { config, repeatIndex } = sender;
    const answer = await this.sendMessageToFormClient({
      propertyPath: config.propertyPath,
      transactionId,
      tagName: sender.tagName,
      source: UI_RUNTIME,
      target: sender.dataSource,
      data: {
        ...(sender.isInGrid && { rowIndex: sender.rowIndex }),
        ...(repeatIndex !== undefined && { repeatIndex }),
        ...payload,
        propertyPath: payload.propertyPath ?? config.propertyPath,
        config,
      },
      request: true,
      id: sender.id,
      itemId: sender.itemId,
    });
    return answer && XSSFilterData(answer);
  }

  /** Serves the addressed controls one after another; the acknowledgement says that all are done. */
  async messageReceivedFromFormClient(command: RuntimeCommand): Promise<Acknowledgement | undefined> {
    const { data, dataSource, transactionId } = command;
    if (command.target !== UI_RUNTIME || !data?.type) return undefined;
    const closesPopups = data.type === "closeAllDropDowns";
    const addressed = this.#getListeners(closesPopups ? ANY_PATH : data.propertyPath).filter(
      (entry) => entry.dataSource === dataSource && (closesPopups || isAddressed(entry, data)),
    );
    for (const entry of addressed) {
      const { target } = entry;
      // An earlier control may have removed this one.
      if (this.#entries.get(target) !== entry) continue;
      if (closesPopups) {
        if (target.isPopupOpen) await target.openDrop?.();
        continue;
      }
      if (target.processMultiplePropertyPaths) await target.processMultiplePropertyPaths(command);
      if (hasPath(entry, data)) await target.processMessage(data);
    }
    if (data.type === "rebind" && data.itemId) await this.#announceItemChange(data.itemId, dataSource);
    return command.request
      ? { transactionId, target: dataSource, source: UI_RUNTIME, response: true }
      : undefined;
  }

  async #announceItemChange(itemId: string, dataSource: string | undefined): Promise<void> {
    for (const entry of this.#getEntriesOf(ANY_PATH)) {
      if (entry.itemId !== itemId && entry.dataSource === dataSource)
        await entry.target.otherItemChanged?.(itemId);
    }
  }

  /** Whom a command about the path may concern, in registration order. */
  #getListeners(propertyPath = ""): RequestQueueEntry[] {
    return propertyPath === ANY_PATH ? this.requestQueue : this.#getEntriesOf(propertyPath, ANY_PATH);
  }

  #getEntriesOf(...paths: string[]): Registration[] {
    const entries = paths.flatMap((path) => [...(this.#entriesByPath.get(path) ?? [])]);
    return entries.sort((a, b) => a.order - b.order);
  }

  #removeFromPath(target: ControlElement): void {
    const entry = this.#entries.get(target);
    if (!entry) return;
    const entries = this.#entriesByPath.get(entry.heardPath);
    entries?.delete(entry);
    if (entries?.size === 0) this.#entriesByPath.delete(entry.heardPath);
  }
}

const hasPath = (entry: RequestQueueEntry, { propertyPath }: CommandData): boolean =>
  propertyPath === ANY_PATH || propertyPath === entry.propertyPath;

function isAddressed(entry: RequestQueueEntry, data: CommandData): boolean {
  if (entry.itemId !== data.itemId) return false;
  const rowIndex = data.rowIndex ?? "";
  // A grid shows most of its cells itself, so it hears of all rows and paths and picks its own.
  if (entry.target.processMultiplePropertyPaths && isGridAddressed(entry, data)) return true;
  if (!hasPath(entry, data)) return false;
  return rowIndex === entry.rowIndex || (entry.propertyPath !== "" && (rowIndex === "*" || !entry.rowIndex));
}

function isGridAddressed({ propertyPath, rowIndex: row }: RequestQueueEntry, data: CommandData): boolean {
  const rowIndex = data.rowIndex ?? "";
  if (rowIndex === row) return true;
  const isInRows = !row || rowIndex === "*" || rowIndex.startsWith(`${row}.`);
  return isInRows && isWithin(data.propertyPath, propertyPath);
}

/**
 * Strips markup from option texts, without changing the item manager's records; error messages lose theirs when they
 * are worded. Values pass as they are: they are data, and templates insert them as text.
 */
function XSSFilterData(answer: RuntimeResponse): RuntimeResponse {
  const { data } = answer;
  if (data?.action === "setValue" || data?.action === "setOptions")
    return { ...answer, data: filterTexts(data) };
  if (data?.action !== "setRows" || !Array.isArray(data.value)) return answer;
  // The cells of a column share their options.
  const optionLists: OptionLists = new Map();
  const rows = data.value.filter(isRecord).map((row) => XSSFilterObject(row, optionLists));
  return { ...answer, data: { ...data, value: rows } };
}

/** Lists of options, each with its filtered copy. */
type OptionLists = Map<Option[], Option[]>;

function XSSFilterObject<Row extends object>(row: Row, optionLists: OptionLists): Row {
  const cells = Object.entries(row).map(([key, cell]) => [
    key,
    isRecord(cell) ? filterTexts(cell, optionLists) : cell,
  ]);
  return Object.fromEntries(cells);
}

function filterTexts<Holder extends { options?: Option[] | "" }>(
  holder: Holder,
  optionLists: OptionLists = new Map(),
): Holder {
  const { options } = holder;
  const filtered = { ...holder };
  if (Array.isArray(options)) {
    const list =
      optionLists.get(options) ??
      options.filter(isRecord).map((option) => ({ ...option, text: stripAllTags(option.text) }));
    optionLists.set(options, list);
    filtered.options = list;
  }
  return filtered;
}
