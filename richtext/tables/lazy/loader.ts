import { textOfFile } from "#base/file";
import { messageOf } from "#base/result";
import { readCsv } from "../data/csv.ts";
import { textsOfHtmlTable, textsOfRecords, textsOfRows } from "../data/sources.ts";
import {
  createCell,
  createRow,
  errorRowClass,
  loadingRowClass,
  rowsOf,
  type TableTexts,
  writeRows,
} from "../structure.ts";
import {
  type DataSettings,
  type LazyTableSettings,
  type PageSettings,
  readDataSettings,
  readPageSettings,
} from "./settings.ts";

/** These texts become part of the document, and are the same in every locale. */
const statusTexts = {
  load: { pending: "Загрузка данных...", failed: "Ошибка загрузки: " },
  import: { pending: "Импорт таблицы...", failed: "Ошибка импорта: " },
  noData: "Нет данных",
  noTable: "Таблица не найдена",
  noMatch: "Таблица не найдена по селектору: ",
  unknownError: "Неизвестная ошибка",
};

interface Load {
  request: AbortController;
  statusRow: HTMLElement;
}

/** The source has answered, but with nothing that could replace a table's rows. */
class NoRowsError extends Error {}

/** Writes the rows that an address delivers into a table, as text. The latest load of a table wins. */
export class LazyTableLoader {
  readonly #loads = new Map<HTMLElement, Load>();
  #isDestroyed = false;

  /** @param proxyUrl Goes before the encoded address of an HTML page. */
  constructor(private readonly proxyUrl = "") {}

  loadLazyTable(table: HTMLElement): Promise<void> {
    return this.load(table, readDataSettings(table));
  }

  loadImportedTable(table: HTMLElement): Promise<void> {
    return this.load(table, readPageSettings(table), statusTexts.import);
  }

  /** Never rejects: a failure is shown in a row above the rows that the table had. */
  async load(table: HTMLElement, settings: LazyTableSettings, status = statusTexts.load): Promise<void> {
    if (this.#isDestroyed) return;
    this.#end(table);
    const request = new AbortController();
    const { signal } = request;
    const statusRow = createStatusRow(status.pending);
    // The rows stay in the table, hidden, so that a document saved meanwhile has them.
    if (rowsOf(table).length > 0) statusRow.classList.add(loadingRowClass);
    table.replaceChildren(statusRow, ...rowsOf(table));
    this.#loads.set(table, { request, statusRow });
    try {
      const texts = await ("format" in settings
        ? readData(settings, signal)
        : this.#readPage(settings, signal));
      if (!signal.aborted) writeRows(table, texts);
    } catch (error) {
      if (!signal.aborted) table.prepend(createErrorRow(error, status.failed));
    }
    if (!signal.aborted) this.#end(table);
  }

  /** Ends all loads. Their tables show their rows again. */
  destroy(): void {
    this.#isDestroyed = true;
    for (const table of this.#loads.keys()) this.#end(table);
  }

  #end(table: HTMLElement): void {
    const load = this.#loads.get(table);
    load?.request.abort();
    load?.statusRow.remove();
    this.#loads.delete(table);
  }

  async #readPage(settings: PageSettings, signal: AbortSignal): Promise<TableTexts> {
    const url = this.proxyUrl ? this.proxyUrl + encodeURIComponent(settings.url) : settings.url;
    const selector = settings.selector || "table";
    // A parsed document has no window, so it runs and loads nothing.
    const page = new DOMParser().parseFromString(await fetchText(url, signal), "text/html");
    const source = page.querySelector(selector);
    if (!source) throw new Error(statusTexts.noMatch + selector);
    for (const code of source.querySelectorAll("script, style")) code.remove();
    const texts = textsOfHtmlTable(source);
    if (texts.rows.length === 0) throw new NoRowsError(statusTexts.noTable);
    return texts;
  }
}

async function readData(settings: DataSettings, signal: AbortSignal): Promise<TableTexts> {
  const text = await fetchText(settings.url, signal);
  if (settings.format === "json") return readJson(text);
  if (text.trim() === "") throw new NoRowsError(statusTexts.noData);
  // Such as a sign-in page in place of the file.
  if (/^\s*<(!doctype )?html\b/i.test(text)) throw new Error("Invalid CSV format");
  return textsOfRows(parseCSV(text, settings.delimiter || ","), settings.hasHeaders);
}

/** An empty list is a result, and replaces the rows. */
function readJson(text: string): TableTexts {
  const data: unknown = JSON.parse(text);
  if (Array.isArray(data) && data.length === 0) return { rows: [[statusTexts.noData]] };
  const texts = textsOfRecords(data, textOfValue);
  if (!texts) throw new NoRowsError(statusTexts.noData);
  return texts;
}

/** A list's items are joined by commas; an object is shown as JSON. */
function textOfValue(value: unknown): string {
  if (Array.isArray(value)) return value.map((item) => textOfValue(item ?? "")).join(",");
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}

/** Unlike a file import, this trims every field. */
function parseCSV(text: string, delimiter: string): string[][] {
  return readCsv(text, delimiter).map((fields) => fields.map((field) => field.trim()));
}

async function fetchText(url: string, signal: AbortSignal): Promise<string> {
  const response = await fetch(url, { signal });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return textOfFile(await response.blob());
}

function createStatusRow(text: string, color = ""): HTMLElement {
  const row = createRow([]);
  Object.assign(row.appendChild(createCell(false, text)).style, { textAlign: "center", color });
  return row;
}

function createErrorRow(error: unknown, prefix: string): HTMLElement {
  const row =
    error instanceof NoRowsError
      ? createRow([error.message])
      : createStatusRow(prefix + (messageOf(error) || statusTexts.unknownError), "#e74c3c");
  row.classList.add(errorRowClass);
  return row;
}
