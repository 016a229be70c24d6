import { getSeparator } from "#base/culture";
import { readTypedDate } from "#base/date";
import { textOfFile } from "#base/file";
import { cleanUpText } from "#base/intl";
import type { HtmlEditor } from "#richtext/core";
import { createButtonElement, createDivElement, createInputElement, createSelectElement } from "#richtext/ui";
import type { TableCommand } from "../commands/table-command.ts";
import { labeled, openDialog } from "../dialog.ts";
import { cellText, gridOf, isHeaderRow, rowsOf } from "../structure.ts";
import { ensureLineAfter } from "../table-builder.ts";
import { delimiterOf } from "./csv.ts";
import { fileFormats, TableExportService } from "./export-service.ts";

const service = new TableExportService();

export class ExportTableCommand implements TableCommand {
  constructor(
    private readonly editor: HtmlEditor,
    private readonly table: HTMLElement,
  ) {}

  execute(): void {
    const { editor } = this;
    const format = createSelectElement(fileFormats, "csv");
    openDataDialog(editor, "export", editor.t("Export Table"), {
      fields: [labeled(editor.t("Format"), format)],
      label: editor.t("Export"),
      run: () => this.#export(format.value),
    });
  }

  #export(format: string): void {
    try {
      const fileName = `table${service.getFileExtension(format)}`;
      service.downloadFile(this.#convert(format), fileName, service.getMimeType(format));
    } catch (error) {
      console.error("Export failed:", error);
      this.editor.showErrorNotification(this.editor.t("The table could not be exported."));
    }
  }

  #convert(format: string): string {
    if (format === "csv") {
      // Excel takes the delimiter of the user's region, and a text without a mark for one that isn't UTF-8.
      const delimiter = getSeparator(navigator.language, "group") === "," ? "," : ";";
      return `\ufeff${service.exportToCSV(this.table, { delimiter })}`;
    }
    if (format === "json") return service.exportToJSON(this.table);
    return format === "html" ? service.exportToHTML(this.table) : service.exportToExcel(this.table);
  }
}

/** Appends a file to the document as a new table. The chosen format decides how it is read, not its name. */
export class ImportTableCommand implements TableCommand {
  constructor(private readonly editor: HtmlEditor) {}

  execute(): void {
    const { editor } = this;
    const formats = fileFormats.filter(({ value }) => value === "csv" || value === "json");
    const format = createSelectElement(formats, "csv");
    const chooser = Object.assign(createInputElement("file"), { accept: ".csv,.json,.html,.txt" });
    openDataDialog(editor, "import", editor.t("Import Table"), {
      fields: [labeled(editor.t("Format"), format), labeled(editor.t("File"), chooser)],
      label: editor.t("Import"),
      canRun: () => Boolean(chooser.files?.length),
      run: () => {
        for (const file of chooser.files ?? []) void this.#import(file, format.value);
      },
    });
  }

  async #import(file: File, format: string): Promise<void> {
    const { editor } = this;
    try {
      const text = await textOfFile(file);
      if (text === "") return;
      const table =
        format === "csv"
          ? service.importFromCSV(text, { delimiter: delimiterOf(text) })
          : service.importFromJSON(text);
      editor.getContainer().append(table);
      ensureLineAfter(table);
      table.scrollIntoView({ block: "nearest" });
    } catch (error) {
      console.error("Import failed:", error);
      editor.showErrorNotification(editor.t("The file could not be imported. Check its content and format."));
    }
  }
}

export class SortTableCommand implements TableCommand {
  constructor(
    private readonly editor: HtmlEditor,
    private readonly table: HTMLElement,
  ) {}

  execute(): void {
    const { editor, table } = this;
    const [firstRow] = gridOf(table);
    const columns = Array.from(firstRow ?? [], (area, index) => ({
      value: String(index),
      label:
        (area?.column === index && area.cell.matches(".table-header-cell") && cellText(area.cell).trim()) ||
        `Column ${index + 1}`,
    }));
    const directions = [
      { value: "asc", label: editor.t("Ascending") },
      { value: "desc", label: editor.t("Descending") },
    ];
    const [column, direction] = [createSelectElement(columns, "0"), createSelectElement(directions, "asc")];
    const action = {
      fields: [labeled(editor.t("Column"), column), labeled(editor.t("Direction"), direction)],
      label: editor.t("Sort"),
      run: () =>
        sortRows(table, Number(column.value), direction.value === "asc" ? 1 : -1, editor.getLocale()),
    };
    openDataDialog(editor, "sort", editor.t("Sort Table"), firstRow && action);
  }
}

/**
 * Stable; by number or date where the column holds nothing else, else by text. Rows that share a merged cell move
 * together, and those without the column keep their places.
 */
function sortRows(table: HTMLElement, column: number, sign: 1 | -1, locale: string): void {
  const rows = rowsOf(table);
  const groups = groupRows(table).filter(([first]) => first && !isHeaderRow(first));
  const grid = gridOf(table);
  const keys = new Map<HTMLElement[], string>();
  for (const group of groups) {
    const area = group[0] && grid[rows.indexOf(group[0])]?.[column];
    if (area) keys.set(group, cellText(area.cell));
  }
  const compare = comparisonOf([...keys.values()], locale);
  const sorted = [...keys].sort(([, a], [, b]) => sign * compare(a, b)).values();
  table.append(...rows.filter(isHeaderRow));
  for (const group of groups) table.append(...((keys.has(group) && sorted.next().value?.[0]) || group));
}

/**
 * Numbers count as such if all have the same unit, as in "R 1 250,00", and are written as in the user's region, in the
 * editor's language, or in English, which is also how files write them.
 */
function comparisonOf(texts: string[], locale: string): (a: string, b: string) => number {
  const filled = texts.map((text) => cleanUpText(text).trim()).filter(Boolean);
  const [before = ""] = /^\D*[\p{L}\p{Sc}]\D*/u.exec(filled[0] ?? "") ?? [];
  const [after = ""] = /\D*$/.exec(filled[0] ?? "") ?? [];
  const hasUnit = (text: string) => text.startsWith(before) && text.endsWith(after);
  const withoutUnit = (text: string) => text.slice(before.length, text.length - after.length);
  const notation = [navigator.language, locale, "en"].find((name) =>
    filled.every((text) => hasUnit(text) && readNumber(withoutUnit(text), name) !== undefined),
  );
  if (!notation) {
    // "de" for days that come before their month.
    const region = [navigator.language, locale, "de"].find((name) =>
      filled.every((text) => readMoment(text, name)),
    );
    // The text tells the seconds.
    const keyOf = (text: string) => (region ? readMoment(text, region) : "") + text;
    return (a, b) => keyOf(a).localeCompare(keyOf(b));
  }
  const numberOf = (text: string) =>
    readNumber(withoutUnit(cleanUpText(text).trim()), notation) ?? -Number.MAX_VALUE;
  return (a, b) => numberOf(a) - numberOf(b);
}

/** "9:30", "9h30", "5 PM", "14:00 Uhr" and "5:00 – 6:30 PM" are moments of the same day. */
const timeOfDay =
  /^(?=.*[:ahpu])(\d{1,2})(?: ?[:h] ?(\d\d)?)? ?([ap]\.?m\.?)?(?: ?[–-] ?(\d{1,2})[:h\d ]*([ap]\.?m\.?)?)?(?: uhr)?$/i;

/** A date or a time of day in a form that can be compared; "" for other texts. */
function readMoment(text: string, locale: string): string {
  const [, hour, minutes = "00", half, lastHour, lastHalf = ""] =
    timeOfDay.exec(cleanUpText(text).trim()) ?? [];
  if (!hour) return readTypedDate(text, true, locale);
  // "11:00 – 1:00 PM" starts in the morning.
  const isEarlierHalf = Number(hour) % 12 > Number(lastHour) % 12;
  const firstHalf = isEarlierHalf
    ? lastHalf.replace(/^./, (letter) => (/p/i.test(letter) ? "a" : "p"))
    : lastHalf;
  return readTypedDate(`2027-01-01 ${hour}:${minutes} ${half ?? firstHalf}`, true, "en");
}

/** Groups must be complete, so that "1,5" isn't read as 15. */
function readNumber(text: string, locale: string): number | undefined {
  const [group, decimal] = [getSeparator(locale, "group"), getSeparator(locale, "decimal")].map(cleanUpText);
  const latin = text.replaceAll(group || "_", "_").replaceAll(decimal || ".", ".");
  const digits = latin.replaceAll("\u066c", "_").replaceAll("\u066b", ".");
  const isNumber = /^[+-]?(\d+|[1-9]\d{0,2}(_\d{2,3})*_\d{3})(\.\d+)?$/.test(digits);
  return isNumber ? Number(digits.replaceAll("_", "")) : undefined;
}

/** Neighboring rows that a merged cell holds together. */
function groupRows(table: HTMLElement): HTMLElement[][] {
  const groups: HTMLElement[][] = [];
  const grid = gridOf(table);
  for (const [index, row] of rowsOf(table).entries()) {
    const isJoined = grid[index]?.some((area) => area && area.row < index);
    if (isJoined) groups.at(-1)?.push(row);
    else groups.push([row]);
  }
  return groups;
}

interface DialogAction {
  fields: HTMLElement[];
  /** Of the button. */
  label: string;
  /** While this is false, the button leaves the dialog open. */
  canRun?(): boolean;
  run(): void;
}

function openDataDialog(editor: HtmlEditor, name: string, title: string, action?: DialogAction): void {
  const content = createDivElement("space-y-4");
  if (action) {
    const button = createButtonElement(action.label, () => {
      if (action.canRun?.() === false) return;
      dialog.hide();
      action.run();
    });
    button.classList.add("w-full");
    content.append(...action.fields, button);
  }
  const dialog = openDialog(editor, {
    title,
    className: `${name}-dialog-popup`,
    items: [{ type: "custom", id: `${name}-options`, content }],
    buttons: [{ label: editor.t("Cancel"), onClick: () => dialog.hide() }],
  });
}
