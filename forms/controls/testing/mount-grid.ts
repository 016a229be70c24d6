import { readList, readRecord } from "#base/json";
import { type ControlDefinition, ROW_ID } from "#forms/protocol";
import type { DataGrid } from "../grid/index.ts";
import { column, deleteColumn, rowsOf, table } from "../grid/sample.ts";
import type { SampleForm } from "../sample/sample-form.ts";
import { inside, mountForm } from "./mount-form.ts";

export const orderColumns = [
  column(10, "row-dragger", "", "Move", { id: "move" }),
  column(35, "text-box", "orders.code", "Code"),
  column(30, "text-box", "orders.count", "Count", { dataType: "integer" }),
  column(15, "check-box", "orders.paid", "Paid"),
  deleteColumn("orders"),
];

export const order = (key: string, more = {}) => ({
  [ROW_ID]: key,
  code: key.toUpperCase(),
  count: 1200,
  paid: false,
  ...more,
});

/** A form with a grid of the orders "a", "b" and "c". A code has at most three letters. */
export const orderForm = (settings: ControlDefinition = {}, more: Partial<SampleForm> = {}): SampleForm => ({
  schema: { type: "object", properties: { orders: rowsOf("order") } },
  additionalSchemas: [
    {
      $id: "order",
      properties: {
        code: { type: "string", maxLength: 3 },
        count: { type: "integer" },
        paid: { type: "boolean" },
        card: { type: "string", qvFormat: { masked: true } },
        tags: { type: "array", items: { type: "string" }, qvEnum: ["new", "late"] },
        parts: rowsOf("order"),
      },
    },
  ],
  data: { orders: ["a", "b", "c"].map((key) => order(key)) },
  controls: [table("orders", "Orders", { allowAdd: true, columns: orderColumns, ...settings })],
  ...more,
});

export async function mountGrid(...settings: Parameters<typeof orderForm>) {
  const form = await mountForm(orderForm(...settings));
  const grid = form.control<DataGrid>("orders");
  return {
    ...form,
    grid,
    row: (key: string) => inside(grid, `.kzr-table-row[data-row-index="${key}"]`),
    cell: (key: string, name: string) =>
      inside(grid, `[data-row-index="${key}"] [data-element-id="orders.${name}"]`),
    shownKeys: () => grid.rowElements.map(({ dataset }) => dataset.rowIndex).join(" "),
    stored: () => readList(form.host.getData().orders).map(readRecord),
  };
}
