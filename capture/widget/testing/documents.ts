/** Small documents without real images, and a widget without a view. Pages have 96 pixels an inch. */
import type { CaptureDocument } from "#capture/library";
import type { WidgetEventName, WidgetEvents } from "../api/host.ts";
import type { FieldValueInput, PageInput, WidgetDocumentInput } from "../api/input.ts";
import { AppComponent } from "../session/app-component.ts";

/** The box of characters in a grid of 10 by 20 pixels. */
export const cells = (line: number, column: number, length: number) => ({
  left: 10 * column,
  top: 20 * line,
  width: 10 * length,
  height: 10,
});

/**
 * Each line also gets its closing newline as a character of its own, so "ab" as the second line
 * gives "a" at left 0, "b" at 10 and the newline at 20, with top 20. Without arguments the page
 * has no characters.
 */
export const imagePage = (...lines: string[]): PageInput => ({
  imageUrl: "page.png",
  ocrData: {
    characters: lines.flatMap((text, line) =>
      [...`${text}\n`].map((value, column) => ({ value, rectangle: cells(line, column, 1) })),
    ),
  },
});

const column = { isArray: true, sectionName: "Items" };
const amount = { indexFieldType: "Number", indexFieldSubtype: "Amount" };
/**
 * The defaults come before the spread of the field, so an entry of the field's own wins: "Item"
 * stays an array although the default is false.
 */
const fields = [
  { name: "Name" },
  { name: "Address", uiControlInfo: { multiLine: true } },
  { name: "Date", indexFieldType: "DateTime" },
  { name: "Total", ...amount },
  { name: "Count", indexFieldType: "Number", indexFieldSubtype: "Integer" },
  { name: "Item", ...column },
  { name: "Price", ...column, ...amount },
].map((field) => ({ isArray: false, isReadOnly: false, isRequired: false, ...field }));

/** Its table has three rows unless `values` has more. */
export function sampleDocument(
  values: Record<string, FieldValueInput | FieldValueInput[]> = {},
  pages = [imagePage()],
): WidgetDocumentInput {
  // Wrapping and then flattening lets a test pass one value or a list: two values for "Item" give
  // two rows. A name that isn't in `values` gets blanks, three for a column and one for other
  // fields.
  const nodeList = fields.map(({ name, isArray }) => ({
    name,
    isArray,
    data: [values[name] ?? Array(isArray ? 3 : 1).fill({ value: "" })].flat(),
  }));
  return { uimData: { nodeList }, docType: { name: "Invoice", locale: "en-US", fields }, pages };
}

/**
 * The listeners are looked up by name when an event comes, so a test can assign them on the
 * returned object at any time. What is emitted before the return finds no listener, but is in the
 * log.
 */
export function openWidget(...documents: WidgetDocumentInput[]) {
  const log: [WidgetEventName, unknown][] = [];
  const listeners: { [Name in WidgetEventName]?: (detail: WidgetEvents[Name]) => void } = {};
  const app = new AppComponent((name, detail) => {
    // Logging comes first, so that events which a listener causes stand after the one it reacted
    // to.
    log.push([name, detail]);
    listeners[name]?.(detail);
  });
  app.setData(documents.length ? documents : [sampleDocument()]);
  // Read from the store at each call, so the functions below follow the viewer that is current
  // then, and cope with there being none.
  const viewer = () => app.store.getState().pageViewer;
  return {
    app,
    listeners,
    /** Those since the last call. */
    events: () => log.splice(0),
    document: () => app.store.getState().selectedDoc?.document as CaptureDocument,
    shown: () => viewer()?.displayPage?.page,
    url: () => viewer()?.state.pageUrl,
    // A page without a file gives an empty string, which keeps the positions equal to those of the
    // pages. Without a viewer the list is empty.
    urls: () => viewer()?.pages.map(({ file }) => file?.url ?? "") ?? [],
  };
}
