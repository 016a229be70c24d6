// A minimal host: it keeps its own copy of the values, answers requests for pages, and lists the events.
import { openPageViewer, ScriptEngine, widgetEventNames } from "../define.ts";
import { createClaim, createInvoice } from "./invoice.ts";

const widget = document.querySelector("pxw-image-widget");
const byId = (id) => document.getElementById(id);
const invoice = createInvoice();
const { input } = invoice;
/**
 * Even indexes give the first page of the invoice and odd ones the second, so two images serve any
 * number of pages.
 */
const pageAt = (index) => input.pages[index % 2];
const withPages = (...pages) => [{ ...input, pages }];

/**
 * The keys are both the labels of the batch list and the way back to the documents. The 200 pages
 * carry thumbnails only, and their images come through `getPages`.
 */
const batches = {
  Invoice: [input],
  "Invoice, and a claim with an address block": [input, createClaim(invoice)],
  "200 pages on demand": withPages(
    ...Array.from({ length: 200 }, (_, index) => ({ thumbnailUrl: pageAt(index).thumbnailUrl })),
  ),
  "Damaged image, PDF file, broken OCR": withPages(
    { imageUrl: "data:image/png;base64,AAAA" },
    { imageUrl: "scan.pdf" },
    { ...pageAt(0), ocrData: "<sce><characterdetails>" },
  ),
  "Field without a name": [{ ...input, docType: { name: "Invoice", fields: [{}] } }],
  Empty: [],
};

/** The host's copy of the batch. */
let batch = [];
let documentIndex = 0;
let pageIndex = 0;
/**
 * The selected field, or the column and row of the selected cell. Empty while nothing is selected,
 * so no button is marked.
 */
let active = {};

const fields = () => batch[documentIndex]?.uimData.nodeList ?? [];
const columns = () => fields().filter(({ isArray }) => isArray);
function log(line) {
  const events = document.querySelector("textarea");
  events.value = `${line}\n${events.value}`;
}

/**
 * Runs a widget method and logs an error's code and message instead of passing it on. The result
 * tells whether the call went through, which `open` needs.
 */
function call(method, ...args) {
  try {
    widget[method](...args);
    return true;
  } catch (error) {
    log(`${method} failed with code ${error.code}: ${error.message}`);
    return false;
  }
}

function open(documents) {
  // The handlers change the host's copy, so it is cloned and the entries in `batches` stay as they
  // were. It is in place before `setData`, because events during the call already read it, and the
  // old one returns if the widget refuses the documents.
  const before = batch;
  batch = structuredClone(documents);
  if (!call("setData", batch)) batch = before;
  show();
}

/**
 * Stores a change under the names that the input uses: `pageIndex` becomes `pageId`, and
 * `rectangle` becomes `locationRect`. The entry is replaced whole, and the field must exist in the
 * active document.
 */
function setValue(name, row, { value, pageIndex: pageId, rectangle: locationRect }) {
  fields().find((field) => field.name === name).data[row] = { value, pageId, locationRect };
}

/**
 * Keyed by event name. The listener below logs an event, runs its handler if there is one, and
 * then redraws.
 */
const handlers = {
  documentActivated(index) {
    documentIndex = index;
    active = {};
  },
  pageActivated(index) {
    pageIndex = index;
  },
  fieldActivated({ name }) {
    active = { name, row: 0 };
  },
  cellActivated({ column, row }) {
    active = { name: column, row };
  },
  fieldValueChanged: (change) => setValue(change.name, 0, change),
  cellValueChanged: (change) => setValue(change.column, change.row, change),
  // Every column gets the rows, since the table is drawn by row number across the columns. The new
  // entries share one object, so an entry must be replaced, as `setValue` does, and not changed in
  // place.
  tableRowsInserted({ rowIndex, count }) {
    for (const { data } of columns()) data.splice(rowIndex, 0, ...Array(count).fill({ value: "" }));
  },
  tableRowsDeleted({ rowIndex, count }) {
    for (const { data } of columns()) data.splice(rowIndex, count);
  },
  // Rows from `rowIndex` on give way to the result: with 2, rows 0 and 1 stay, and the found cells
  // are written by their own row numbers.
  tableAutoCompleted({ rowIndex, resultRows }) {
    for (const { data } of columns()) data.length = rowIndex;
    for (const cell of resultRows.flat()) setValue(cell.column, cell.row, cell);
  },
  getPages({ pageIndex, pageCount }) {
    const pages = Array.from({ length: pageCount }, (_, offset) => pageAt(pageIndex + offset));
    // The delay stands for a slow host, so the widget's waiting can be seen. The answer repeats
    // the requested `pageIndex`.
    setTimeout(() => call("setPages", { pageIndex, pages }), 300);
  },
};

function element(tag, ...children) {
  const created = document.createElement(tag);
  created.append(...children);
  return created;
}

function valueButton({ name, isArray, data }, row = 0) {
  const value = data[row]?.value ?? "";
  const button = element("button", value);
  button.ariaLabel = `${isArray ? `${name} ${row + 1}` : name} ${value}`.trim();
  button.ariaCurrent = active.name === name && active.row === row;
  button.onclick = () => {
    if (isArray) call("activateCell", name, row);
    else call("activateField", name);
    // The click has put the focus on the button, so it is moved into the widget for the keys that
    // follow.
    widget.querySelector("[role=application]")?.focus();
  };
  return button;
}

function show() {
  const plain = fields().filter(({ isArray }) => !isArray);
  byId("fields").replaceChildren(
    ...plain.flatMap((field) => [element("span", field.name), valueButton(field)]),
  );
  // The first column sets the number of rows, so the columns have to be of equal length.
  const rows = (columns()[0]?.data ?? []).map((_, row) =>
    element("tr", ...columns().map((column) => element("td", valueButton(column, row)))),
  );
  const head = element("tr", ...columns().map(({ name }) => element("th", name)));
  document.querySelector("table").replaceChildren(head, ...rows);
}

/** An edited image no longer fits its OCR, so the result opens as a document of its own. */
async function edit(pages, type) {
  const result = await openPageViewer(byId("editor"), pages, type, ["Unreadable", "Incomplete"]);
  if (!result?.length) return;
  const flags = result.map((page) => page.flags.join(", ") || "none");
  log(`openPageViewer: flags ${flags.join("; ")}`);
  const edited = result.map(({ imageUrl }) => ({ imageUrl, thumbnailUrl: imageUrl }));
  // Opens the whole batch again from the host's copy, which holds the values changed so far, with
  // the edited pages at its end.
  open([...batch, { uimData: { nodeList: [] }, docType: { name: "Edited", fields: [] }, pages: edited }]);
  call("activateDocument", "Last");
}

/** Keeps the total in step with the amounts. */
ScriptEngine.register("Invoice", ({ fields }) => {
  // An amount that isn't a number counts as 0, and a sum of 0 leaves the total alone. Rounding to
  // two places removes remainders such as that of 0.1 + 0.2.
  const total = fields.Amount.reduce((sum, { value }) => sum + (Number(value) || 0), 0);
  if (total) fields.Total.setValue(Number(total.toFixed(2)), true);
});
// Marks the amounts before the first batch is cloned and opened. Batches that share this `docType`
// get the mark too.
for (const field of input.docType.fields) field.isPopulationTrigger = field.name === "Amount";

for (const name of widgetEventNames) {
  widget.addEventListener(name, ({ detail }) => {
    log(`${name} ${JSON.stringify(detail)}`);
    handlers[name]?.(detail);
    show();
  });
}
byId("batch").append(...Object.keys(batches).map((name) => element("option", name)));
byId("batch").onchange = ({ target }) => open(batches[target.value]);
byId("filmstrip").onchange = ({ target }) => call("showFilmstrip", target.value);
byId("add-row").onclick = () => call("insertTableRows", "Items", -1, 1);
byId("complete").onclick = () => call("autoCompleteTable", "Items", active.row ?? 0);
byId("edit-page").onclick = () => edit([pageAt(pageIndex)], "Edit");
byId("edit-all").onclick = () => edit(input.pages, "View");

// The listeners are attached by now, so the events of the first batch reach the handlers.
await widget.init("en-US");
open(batches.Invoice);
