// The source of a lazy or imported table, and its stored form in the table's attributes.

/** JSON or delimited text. */
export interface DataSettings {
  url: string;
  format: "json" | "csv";
  hasHeaders: boolean;
  /** Empty means a comma. */
  delimiter: string;
  tableId: string;
}

/** A table in an HTML page. */
export interface PageSettings {
  url: string;
  /** Empty means the first table. */
  selector: string;
  tableId: string;
}

export type LazyTableSettings = DataSettings | PageSettings;

export function readDataSettings({ dataset, id }: HTMLElement): DataSettings {
  return {
    url: dataset.lazyUrl ?? "",
    format: (dataset.lazyFormat ?? "json") === "json" ? "json" : "csv",
    hasHeaders: dataset.lazyHeaders !== "false",
    delimiter: dataset.lazyDelimiter || ",",
    tableId: id,
  };
}

/** An empty delimiter or id leaves the old one. Of a page's settings, only the address and the id apply. */
export function writeDataSettings(table: HTMLElement, settings: LazyTableSettings): void {
  const { dataset } = table;
  if (settings.tableId) table.id = settings.tableId;
  // An address with blanks around it would be dropped on reopening.
  dataset.lazyUrl = settings.url.trim();
  if (!("format" in settings)) return;
  dataset.lazyFormat = settings.format;
  if (settings.delimiter) dataset.lazyDelimiter = settings.delimiter;
  dataset.lazyHeaders = String(settings.hasHeaders);
}

export function readPageSettings({ dataset, id }: HTMLElement): PageSettings {
  return { url: dataset.importUrl ?? "", selector: dataset.importSelector ?? "", tableId: id };
}

export function writePageSettings({ dataset }: HTMLElement, { url, selector }: PageSettings): void {
  dataset.importUrl = url.trim();
  if (selector) dataset.importSelector = selector;
}
