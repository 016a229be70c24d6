/** Opens forms for `forms.bench.mjs`, which measures them. */
import { nextFrame, nextPaint, timeWork } from "#base/frames";
import "../define.ts";
import { ROW_ID } from "#forms/protocol";
import { descendantControls, type InputControlElement } from "../core/index.ts";
import type { DataGrid } from "../grid/index.ts";
import { column, deleteColumn, rowsOf, table } from "../grid/sample.ts";
import { createSampleForm, field, type SampleForm } from "../sample/sample-form.ts";

/**
 * `type` names the form control, while `input` is the native input type that stands for it in the
 * plain form. A text box on a string must stay first: `commit` writes strings to p0, and the rules
 * below hang on the properties at multiples of this array's length.
 */
const kinds = [
  { type: "text-box", schema: { type: "string", maxLength: 40 }, value: "Some text", input: "text" },
  { type: "text-box", schema: { type: "integer", maximum: 1e9 }, value: 1200, input: "text" },
  { type: "select-box", schema: { type: "string", qvEnum: ["a", "b", "c"] }, value: "b", input: "text" },
  { type: "check-box", schema: { type: "boolean" }, value: true, input: "checkbox" },
];

/**
 * The kinds repeat in order: with four of them, p0, p4 and p8 are string text boxes and p3 and p7
 * are check boxes.
 */
const properties = (count: number) =>
  Array.from({ length: count }, (_, index) => ({
    name: `p${index}`,
    ...(kinds[index % kinds.length] as (typeof kinds)[0]),
  }));

/** Every fourth property has a rule that disables the next control. */
function createForm(count: number): SampleForm {
  const all = properties(count);
  // The rule on p0 disables p1 while p0 is "off", and the one on p4 does the same to p5. A count
  // that is a multiple of four ensures that each target exists. The starting value "Some text"
  // leaves the conditions unmet.
  const rule = (propertyPath: string, index: number) => ({
    propertyPath,
    operator: "===",
    value: "off",
    action: "disable" as const,
    targetPropertyPath: `p${index + 1}`,
  });
  return {
    schema: { type: "object", properties: Object.fromEntries(all.map(({ name, schema }) => [name, schema])) },
    data: Object.fromEntries(all.map(({ name, value }) => [name, value])),
    rules: all.flatMap(({ name }, index) => (index % kinds.length === 0 ? [rule(name, index)] : [])),
    controls: all.map(({ name, type, schema }) =>
      field(type, name, `Field ${name}`, { dataType: schema.type }),
    ),
  };
}

/** Resolves when every control has its value and the page is laid out. */
async function show(form: SampleForm) {
  const { root } = await createSampleForm(form);
  document.body.append(root);
  // The controls are awaited together, after the root is in the document, so the time runs until
  // the slowest of them has loaded.
  await Promise.all([...descendantControls(root)].map((control) => control.loaded));
  // Reading the box makes the browser lay out the page now, so that this cost falls within the
  // measured time.
  root.getBoundingClientRect();
  return root;
}

/** The page's milliseconds from the definition to a usable form. */
async function openForm(count: number): Promise<number> {
  // The definition is built before the clock starts, so only creating and showing the form counts.
  const form = createForm(count);
  const time = await timeWork(() => show(form));
  // Emptying the page after the clock stops keeps one form from adding to the layout work of the
  // next.
  document.body.replaceChildren();
  return time;
}

async function openPlainForm(count: number): Promise<number> {
  // The baseline has the same number of labelled fields, but native inputs only. Its markup is put
  // together ahead of the clock, which then covers parsing, insertion and layout.
  const fields = properties(count).map(
    ({ name, input, value }) =>
      `<div><label for="${name}">Field ${name}</label><input id="${name}" type="${input}" value="${value}"></div>`,
  );
  const form = document.createElement("form");
  form.style.cssText = "display: grid; grid-template-columns: 1fr 1fr; gap: 16px";
  const time = await timeWork(() => {
    form.innerHTML = fields.join("");
    document.body.append(form);
    form.getBoundingClientRect();
  });
  form.remove();
  return time;
}

/** Milliseconds for one commit, with its rule, its check and the commands that follow. */
async function commit(count: number): Promise<number> {
  const root = await show(createForm(count));
  const control = root.getComponentModel("p0") as InputControlElement;
  const commits = 200;
  // This commit stays outside the measurement, so work that happens only on the first one doesn't
  // weigh on the average.
  await control.commit("first");
  const time = await timeWork(async () => {
    // Even turns write "on 0", "on 2" and so on, odd turns "off". So each commit changes the value
    // and flips the rule that disables p1. Each is awaited before the next starts, which lets the
    // total be divided by 200.
    for (let index = 0; index < commits; index++) await control.commit(index % 2 ? "off" : `on ${index}`);
  });
  root.remove();
  return time / commits;
}

async function openAndRemove(times: number): Promise<void> {
  for (let round = 0; round < times; round++) {
    const root = await show(createForm(40));
    // Each form is edited before it goes, so that whatever a commit sets up is also there when the
    // form is removed.
    await (root.getComponentModel("p0") as InputControlElement).commit("edited");
    root.remove();
  }
}

/**
 * Four kinds, two of them again and two more make eight columns, c0 to c7. `kind` is spread last,
 * so its own `dataType` wins over the schema's type: c6 is a "date" and c7 a "decimal", though
 * both schemas say "string".
 */
const gridColumns = [
  ...kinds,
  ...kinds.slice(0, 2),
  { type: "datetime", schema: { type: "string" }, dataType: "date", value: "2024-05-01" },
  { type: "text-box", schema: { type: "string" }, dataType: "decimal", value: "1234.50" },
].map((kind, index) => ({ name: `c${index}`, dataType: kind.schema.type, ...kind }));

/** The page's milliseconds until the element is on the screen: the browser lays out a long grid's first rows only for a frame. */
async function timeUntilPainted(create: () => Promise<HTMLElement>): Promise<number> {
  // Waiting for a frame first gives each run a similar starting point in the browser's frame
  // cycle.
  await nextFrame();
  const time = await timeWork(async () => {
    await create();
    await nextPaint();
  });
  document.body.replaceChildren();
  return time;
}

/** The check column and the delete column put two controls into each row. */
function openGrid(rowCount: number, hasRowControls = false): Promise<number> {
  // One set of values serves each row, and one set of schemas describes them. Rows differ only in
  // their id, r0, r1 and so on.
  const row = Object.fromEntries(gridColumns.map(({ name, value }) => [name, value]));
  const cells = Object.fromEntries(gridColumns.map(({ name, schema }) => [name, schema]));
  const columns = gridColumns.map(({ type, name, dataType }) =>
    column(12.5, type, `rows.${name}`, name, { dataType }),
  );
  // The flag adds this column and, further down, turns on the check column, so both extra controls
  // come together.
  if (hasRowControls) columns.push(deleteColumn("rows"));
  return timeUntilPainted(async () => {
    const root = await show({
      schema: { type: "object", properties: { rows: rowsOf("row") } },
      additionalSchemas: [{ $id: "row", properties: cells }],
      data: { rows: Array.from({ length: rowCount }, (_, index) => ({ [ROW_ID]: `r${index}`, ...row })) },
      controls: [table("rows", "Rows", { columns, showCheckColumn: hasRowControls })],
    });
    // The time is only worth comparing if each row has its element. A grid that made fewer would
    // seem fast, so a difference in the count fails the run.
    const shown = (root.getComponentModel("rows") as DataGrid).rowElements.length;
    if (shown !== rowCount) throw new Error(`The grid shows ${shown} rows.`);
    return root;
  });
}

/**
 * The baseline for the grid: the same values as bare text cells, with the row's markup repeated
 * `rowCount` times and parsed in one go.
 */
function openPlainTable(rowCount: number): Promise<number> {
  const row = `<tr>${gridColumns.map(({ value }) => `<td>${value}</td>`).join("")}</tr>`;
  return timeUntilPainted(async () =>
    document.body.appendChild(
      Object.assign(document.createElement("table"), { innerHTML: row.repeat(rowCount) }),
    ),
  );
}

// The benchmark calls these by name on `window` from outside the page, so a renamed function must
// be renamed there too.
Object.assign(window, { openGrid, openPlainTable, openForm, openPlainForm, commit, openAndRemove });
