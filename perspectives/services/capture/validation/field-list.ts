/** Changes of the host's copy of a document's values. Each gives a new list. */
import type { TypedValue, WidgetEvents } from "#capture/widget";
import { type ExtractionNode, type NodeValue, scaleRectangle, widgetUnitsPerPixel } from "./payloads.ts";

export type FieldList = readonly ExtractionNode[];

/** A plain field, with the row -1, or a table cell. */
export interface Place {
  name: string;
  row: number;
}

export const rowCount = (nodes: FieldList): number =>
  Math.max(0, ...nodes.map(({ isArray, data }) => (isArray ? data.length : 0)));

export const valueAt = (nodes: FieldList, { name, row }: Place): NodeValue | undefined =>
  nodes.find((node) => node.name === name)?.data[Math.max(row, 0)];

/** The values whose text their field doesn't take. */
export const placesWithError = (nodes: FieldList): Place[] =>
  nodes.flatMap(({ name, isArray, data }) =>
    data.flatMap(({ error }, row) => (error ? [{ name, row: isArray ? row : -1 }] : [])),
  );

/** What the widget reports of a value, in the list's units. An empty rectangle is none. */
export const fromWidget = ({
  value,
  pageIndex,
  rectangle,
  error = "",
}: Partial<TypedValue>): Partial<NodeValue> => ({
  value: String(value ?? ""),
  pageId: (pageIndex ?? 0) + 1,
  error,
  ...(rectangle && {
    locationRect:
      rectangle.width && rectangle.height ? scaleRectangle(rectangle, 1 / widgetUnitsPerPixel) : null,
  }),
});

/** Adds the field, and the rows up to the place, where the list lacks them. */
export function updateValue(nodes: FieldList, { name, row }: Place, change: Partial<NodeValue>): FieldList {
  const index = Math.max(row, 0);
  const updated = withNode(nodes, name, row >= 0).map((node) => {
    if (node.name !== name) return node;
    const data = padded(node.data, index + 1);
    return { ...node, data: data.map((value, each) => (each === index ? { ...value, ...change } : value)) };
  });
  return changeColumns(updated, (data) => data);
}

/** Adds the columns that the list lacks, with an empty value in each row. */
export const withColumns = (nodes: FieldList, names: readonly string[]): FieldList =>
  changeColumns(
    names.reduce((list, name) => withNode(list, name, true), nodes),
    (data) => data,
  );

/** A negative index appends. */
export const insertRows = (nodes: FieldList, index: number, count: number): FieldList =>
  changeColumns(nodes, (data) => data.toSpliced(index < 0 ? data.length : index, 0, ...padded([], count)));

export const deleteRows = (nodes: FieldList, index: number, count: number): FieldList =>
  index < 0 ? nodes : changeColumns(nodes, (data) => data.toSpliced(index, count));

/** The rows that the widget has found replace those from `rowIndex` on. */
export function mergeCompletedRows(
  nodes: FieldList,
  { rowIndex, resultRows }: WidgetEvents["tableAutoCompleted"],
): FieldList {
  if (rowIndex < 0 || resultRows.length === 0) return nodes;
  return changeColumns(nodes, (data, name) => [
    ...padded(data, rowIndex).slice(0, rowIndex),
    ...resultRows.map((cells) => ({
      ...emptyValue,
      ...fromWidget(cells.find(({ column }) => column === name) ?? {}),
    })),
  ]);
}

const emptyValue: NodeValue = { arrayIndex: 0, value: "", pageId: 1, locationRect: null };

const padded = (data: readonly NodeValue[], length: number): NodeValue[] =>
  Array.from({ length: Math.max(length, data.length) }, (_, index) => data[index] ?? emptyValue);

const withNode = (nodes: FieldList, name: string, isArray: boolean): FieldList =>
  nodes.some((node) => node.name === name) ? nodes : [...nodes, { name, isArray, data: [] }];

/** Brings all columns to one length, as the widget does, then changes and renumbers them. */
function changeColumns(
  nodes: FieldList,
  change: (data: NodeValue[], name: string) => NodeValue[],
): FieldList {
  const rows = rowCount(nodes);
  return nodes.map((node) => {
    if (!node.isArray) return node;
    const data = change(padded(node.data, rows), node.name);
    return { ...node, data: data.map((value, arrayIndex) => ({ ...value, arrayIndex })) };
  });
}
