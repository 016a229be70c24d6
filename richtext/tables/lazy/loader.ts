import { messageOf } from "#base/result";
import { readCsv } from "../data/csv.ts";
import { textsOfHtmlTable, textsOfRecords, textsOfRows } from "../data/sources.ts";
import { createCell, createRow, errorRowClass, rowsOf, type TableTexts, writeRows } from "../structure.ts";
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
  /** What the table showed before the first of overlapping loads. */
  previousRows: HTMLElement[];
}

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
    const overtaken = this.#loads.get(table);
    overtaken?.request.abort();
    const request = new AbortController();
    const { signal } = request;
    const previousRows = overtaken?.previousRows ?? rowsOf(table);
    this.#loads.set(table, { request, previousRows });
    table.replaceChildren(createStatusRow(status.pending));
    try {
      const texts = await ("format" in settings
        ? readData(settings, signal)
        : this.#readPage(settings, signal));
      if (!signal.aborted) writeRows(table, texts);
    } catch (error) {
      const message = status.failed + (messageOf(error) || statusTexts.unknownError);
      if (!signal.aborted) table.replaceChildren(createErrorRow(message), ...previousRows);
    }
    if (!signal.aborted) this.#loads.delete(table);
  }

  /** Ends all loads. Their tables get their rows back. */
  destroy(): void {
    this.#isDestroyed = true;
    for (const [table, { request, previousRows }] of this.#loads) {
      request.abort();
      if (previousRows.length > 0) table.replaceChildren(...previousRows);
    }
    this.#loads.clear();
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
    return texts.rows.length > 0 ? texts : { rows: [[statusTexts.noTable]] };
  }
}

async function readData(settings: DataSettings, signal: AbortSignal): Promise<TableTexts> {
  const text = await fetchText(settings.url, signal);
  if (settings.format === "json") return textsOfRecords(JSON.parse(text)) ?? { rows: [[statusTexts.noData]] };
  return textsOfRows(parseCSV(text, settings.delimiter || ","), settings.hasHeaders);
}

/** Unlike a file import, this trims every field. */
function parseCSV(text: string, delimiter: string): string[][] {
  return readCsv(text, delimiter).map((fields) => fields.map((field) => field.trim()));
}

async function fetchText(url: string, signal: AbortSignal): Promise<string> {
  const response = await fetch(url, { signal });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.text();
}

function createStatusRow(text: string, color = ""): HTMLElement {
  const row = createRow([]);
  Object.assign(row.appendChild(createCell(false, text)).style, { textAlign: "center", color });
  return row;
}

function createErrorRow(text: string): HTMLElement {
  const row = createStatusRow(text, "#e74c3c");
  row.classList.add(errorRowClass);
  return row;
}
