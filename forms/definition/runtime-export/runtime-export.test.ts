/*
 * Builds small designs in memory, converts them and compares the parts of the runtime record that
 * each rule decides. `control` makes one control with settings laid over its defaults, and
 * `convert` links the children to the root before it runs the conversion with the default upload
 * presets. The root comes first in the list and so takes the canvas's place, whatever its type.
 * Border texts are the exception: they are tested directly on the style function.
 */
import { expect, test } from "vitest";
import {
  createFormControlConfig,
  type DesignControl,
  type RuntimeSettings,
} from "../record/design-control.ts";
import { toModel } from "../record/design-tree.ts";
import {
  getBorderConfig,
  getGridChildConfig,
  getLabelConfig,
  getUploadConfig,
} from "../record/forms-config.ts";
import { defaultUploadPresets } from "./control-record.ts";
import { convertControlsToRuntime, getRuntimeBorderStyles } from "./export-json-to-runtime.ts";

/**
 * The frame is listed too, so that its missing children are due to its type and not to a missing
 * container flag.
 */
const containers = ["canvas", "responsive-form-grid", "table", "iframe", "section"];

function control(id: string, type: string, settings: Partial<RuntimeSettings> = {}): DesignControl {
  const created = { ...createFormControlConfig(type, containers.includes(type), id), id };
  // Replaces whole members, so a nested setting such as `gridChild` has to be given complete.
  Object.assign(created.runtime, settings);
  return created;
}

/** The controls after the first are its children. */
function convert(root: DesignControl, ...children: DesignControl[]) {
  // Changes the controls passed in, so a control used in a second call moves to the new root.
  for (const { runtime } of children) runtime.parentId = root.id;
  const configuration = { controls: { upload: { presets: defaultUploadPresets } } };
  return convertControlsToRuntime([root, ...children].map(toModel), configuration);
}

test("only rows of one-row controls shrink to their content", () => {
  const at = (type: string, row: number, span: number) =>
    control(`${type}${row}`, type, { gridChild: getGridChildConfig(row, 1, 1, span) });
  // Row 1 holds only a one-row control and gets "auto". The text area spans rows 2 and 3, which
  // overrules the one-row text box in row 3. Row 4 is empty, and the section in row 5 is a
  // container, so rows 2 to 5 keep the canvas height.
  const children = [at("text-box", 1, 1), at("text-area", 2, 2), at("text-box", 3, 1), at("section", 5, 1)];
  const { grid, controls } = convert(control("grid", "responsive-form-grid"), ...children);
  expect(grid).toEqual({ gridTemplateRows: `auto ${"minmax(52px, auto) ".repeat(4)}` });
  // `gridRowEnd` holds the span: this control starts in row 2 and covers two rows.
  expect(controls?.[1]).toMatchObject({ gridRowStart: 2, gridRowEnd: 2 });
  expect(controls?.[1]).not.toHaveProperty("height");
});

test("a table's columns go by their index, and its delete column gets the path of the action", () => {
  // The children are listed against their index order, so the result shows the sorting. The width
  // "10" is a text here and a number in the column.
  const { columns } = convert(
    control("t", "table", { propertyPath: "items" }),
    control("t_delete_column_action", "image-button", { panelIndex: 2, width: { unit: "%", value: "10" } }),
    control("b", "text-box", { panelIndex: 1 }),
    control("a", "text-box", { panelIndex: 0 }),
  );
  expect(columns).toMatchObject([
    { controlData: { id: "a" } },
    { controlData: { id: "b" } },
    { width: 10, controlData: { propertyPath: "items.delete-action" } },
  ]);
});

test("a label that is bound to itself shows its text, also as a column", () => {
  const label = control("l", "label", { propertyPath: "l", label: getLabelConfig("Call us") });
  const unbound = { propertyPath: "", label: { text: "Call us" } };
  // The text box also has its own id as path but keeps it, because only labels and links give it
  // up.
  const others = [
    control("b", "label", { propertyPath: "total" }),
    control("name", "text-box", { propertyPath: "name" }),
  ];
  expect(convert(control("s", "section"), label, ...others).controls).toMatchObject([
    unbound,
    { propertyPath: "total" },
    { propertyPath: "name" },
  ]);
  expect(convert(control("t", "table"), label).columns).toMatchObject([{ controlData: unbound }]);
});

test("a frame has its address and no children, and a container that is its own parent ends the walk", () => {
  const urlControl = {
    useFreeText: true,
    freeTextUrl: "https://a.example",
    pickerUrl: "x",
    sandboxOptions: [],
  };
  const frame = convert(control("f", "iframe", { urlControl }), control("a", "text-box"));
  expect([frame.url, frame.sandbox, frame.controls]).toEqual(["https://a.example", "", undefined]);
  // The walk leaves a container out of the list it searches below it, so this section finds no
  // children instead of itself.
  expect(convert(control("s", "section", { parentId: "s" })).controls).toEqual([]);
});

test.each(["text-box", "upload", "table", "iframe"])("null settings of a %s count as absent", (type) => {
  const names = ["label", "border", "input", "title", "fileUpload", "table", "urlControl", "gridChild"];
  const nulls = Object.fromEntries(names.map((name) => [name, null]));
  const grid = control("grid", "responsive-form-grid");
  // With a null `gridChild`, start and span count as 0, so the last row is -1, the row count stays
  // 0 and the grid falls back to a single "auto" row.
  expect(convert(grid, control("a", type, nulls))).toEqual(convert(grid, control("a", type)));
});

// A colour alone is enough for a declaration, and width and style fall back to 1px and solid. No
// "border: 0;" precedes the single sides, since getBorder adds that and is not called here.
test.each<[object, string | null]>([
  [{}, ""],
  [{ color: "red" }, "border: 1px solid red;"],
  [
    { color: "red", onRight: false, onBottom: false },
    "border-top: 1px solid red;border-inline-start: 1px solid red;",
  ],
  [{ onTop: false, onLeft: false, onRight: false, onBottom: false }, null],
])("the border %j gives %j", (border, styles) => {
  expect(getRuntimeBorderStyles(control("s", "section"), { ...getBorderConfig(), ...border })).toBe(styles);
});

test("an upload keeps only what differs from the control's defaults, and expands its presets", () => {
  const fileUpload = {
    ...getUploadConfig(),
    presets: ["spreadsheets"],
    allowedFileExtensions: ["csv", "zip"],
  };
  // The comparison is exact, so it also shows that the default count, unit and drag and drop are
  // left out. The label has no text but must exist, or both styles would be missing.
  expect(convert(control("u", "upload", { label: getLabelConfig(""), fileUpload })).fileUpload).toEqual({
    maxFileSize: 2,
    border: "",
    dragAndDropTextStyle: "font-size: 12px;",
    buttonStyle: "font-size: 14px;",
    supportedFileTypes: "csv, ods, xls, xlsx, zip",
  });
});
