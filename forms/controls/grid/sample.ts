/*
 * Builds a sample form around three grids: damaged items, repairs with a grid of materials nested
 * in each row, and an empty list of witnesses. Small helpers wrap `field` to make tables and
 * columns, and the form object joins them with a schema and rows. A data column's path repeats its
 * grid's path, as in "jobs.parts.count", so renaming a schema property means changing the rows and
 * the paths too. The rows are computed from their index without randomness, so each load gives the
 * same data.
 */
import type { JsonSchema } from "#forms/definition";
import { type ControlDefinition, ROW_ID } from "#forms/protocol";
import { field, type SampleForm } from "../sample/sample-form.ts";

/** The schema of a list of rows. */
export const rowsOf = ($ref: string): JsonSchema => ({
  type: "array",
  items: { $ref },
  qvFormat: { presentationType: "datagrid" },
});

/**
 * The arguments after the width go to `field` unchanged. In each grid below the widths add up to
 * 100, for example 60 + 30 + 10 for the materials, so widening one column means narrowing another.
 */
export const column = (width: number, ...control: Parameters<typeof field>) => ({
  width,
  controlData: field(...control),
});

/**
 * Takes 10 of the grid's width. The path is made from the grid's own, nested or not: "jobs.parts"
 * gives "jobs.parts.delete-action".
 */
export const deleteColumn = (gridPath: string) =>
  column(10, "image-button", `${gridPath}.delete-action`, "Delete", {
    label: { text: "Delete", alignment: "center" },
  });

/**
 * `more` is spread last, so a title or `gridColumnEnd` given there replaces the default.
 */
export const table = (path: string, text: string, more: ControlDefinition): ControlDefinition =>
  field("table", path, text, { title: { text }, gridColumnEnd: 2, ...more });

/**
 * The stored value is the text in lower case: "Hall" becomes { value: "hall", text: "Hall" }. Rows
 * must hold the lower-case form, as the trades of the jobs do.
 */
const options = (...texts: string[]) => texts.map((text) => ({ value: text.toLowerCase(), text }));
const rooms = options("Kitchen", "Hall", "Bathroom", "Cellar");
const things = [
  "Floor tiles",
  "Ceiling lamp",
  "Cabinet",
  "Dishwasher",
  "Carpet",
  "Door frame",
  "Shelf",
  "Dryer",
];

/**
 * Row 13 is a "Door frame" in the hall, bought 2023-05-15, and row 14 starts again at 2010. The
 * month stays between 1 and 9, which the literal zero before it relies on. Only the first three
 * rooms occur, so "Cellar" is an option without rows, and the rows without a receipt are exactly
 * those in the hall.
 */
const items = Array.from({ length: 24 }, (_, index) => ({
  [ROW_ID]: `item${index}`,
  name: things[index % things.length],
  room: rooms[index % 3]?.value,
  bought: `20${10 + (index % 14)}-0${1 + (index % 9)}-15`,
  value: (85 + ((index * 397) % 1500)).toFixed(2),
  receipt: index % 3 !== 1,
}));

/**
 * The ids job0 to job2 follow the order of this list. Parts carry their own ids, because this
 * mapping numbers only the outer rows.
 */
const jobs = [
  { task: "Dry the walls", trade: "plumber", parts: [{ [ROW_ID]: "fan", name: "Fan heater", count: 2 }] },
  { task: "Replace the wiring", trade: "electrician", parts: [] },
  { task: "Paint the ceiling", trade: "painter", parts: [] },
].map((job, index) => ({ [ROW_ID]: `job${index}`, ...job }));

/**
 * The invalid data keeps all 24 items and their ids, but blanks the required name of the first and
 * gives the second three decimals where the schema's scale is 2.
 */
export const gridSample: SampleForm = {
  schema: {
    type: "object",
    properties: { items: rowsOf("item"), jobs: rowsOf("job"), witnesses: rowsOf("witness") },
  },
  additionalSchemas: [
    {
      $id: "item",
      required: ["name"],
      properties: {
        name: { type: "string" },
        room: { type: "string", qvOptions: rooms },
        bought: { type: "string", qvFormat: { dataType: "date" } },
        value: {
          type: "string",
          qvFormat: { dataType: "currency", currencyCode: "USD", precision: 9, scale: 2 },
        },
        receipt: { type: "boolean" },
      },
    },
    {
      $id: "job",
      properties: {
        task: { type: "string" },
        trade: { type: "string", qvOptions: options("Plumber", "Electrician", "Painter") },
        parts: rowsOf("part"),
      },
    },
    { $id: "part", properties: { name: { type: "string" }, count: { type: "integer" } } },
    { $id: "witness", properties: { name: { type: "string" }, phone: { type: "string" } } },
  ],
  data: { items, jobs, witnesses: [] },
  invalidData: { items: [{ ...items[0], name: "" }, { ...items[1], value: "12.345" }, ...items.slice(2)] },
  controls: [
    table("items", "Damaged items", {
      allowAdd: true,
      allowFacetedFiltering: true,
      allowShowHideColumns: true,
      allowHorizontalScroll: false,
      showCheckColumn: true,
      showPagination: true,
      columns: [
        column(26, "text-box", "items.name", "Item", { required: true, tooltip: "As on the receipt" }),
        column(18, "select-box", "items.room", "Room"),
        column(18, "datetime", "items.bought", "Bought", { dataType: "date" }),
        column(16, "text-box", "items.value", "Value", { dataType: "currency" }),
        column(12, "check-box", "items.receipt", "Receipt", { dataType: "boolean" }),
        deleteColumn("items"),
      ],
    }),
    table("jobs", "Repairs, in order", {
      allowHorizontalScroll: true,
      showPagination: true,
      variableHeightTable: true,
      columns: [
        column(12, "row-dragger", "", "Order", { id: "order" }),
        column(44, "text-box", "jobs.task", "Task"),
        column(30, "radio-group", "jobs.trade", "Trade"),
        column(14, "table", "jobs.parts", "Materials", {
          title: { text: "Materials" },
          allowAdd: true,
          columns: [
            column(60, "text-box", "jobs.parts.name", "Material"),
            column(30, "text-box", "jobs.parts.count", "Count", { dataType: "integer" }),
            deleteColumn("jobs.parts"),
          ],
        }),
      ],
    }),
    table("witnesses", "Witnesses", {
      allowAdd: true,
      noRecordsFoundMessage: "No one saw the damage happen.",
      columns: [
        column(50, "text-box", "witnesses.name", "Name"),
        column(40, "text-box", "witnesses.phone", "Phone"),
        deleteColumn("witnesses"),
      ],
    }),
  ],
};
