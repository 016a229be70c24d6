/*
 * Tests charts in a browser, from single pictures to whole visits to the dialog. The first tests
 * call the factory directly and check pixel sizes, the places of texts and that nothing throws.
 * The later ones use an editor with the plugin: they press its buttons, fill in fields and then
 * compare the stored data, the HTML or a short sketch of the document. The helpers act on the
 * popup or chart that is there at that moment, so each test has to open or insert one first.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { HtmlEditor } from "#richtext/core";
import {
  createEditor,
  findButton,
  modes,
  openPopup,
  pressKeys,
  readSketch,
  reopen,
  selectText,
  setCaretAfter,
  writeSketch,
} from "#richtext/testing";
import { ChartFactory } from "./chart-factory.ts";
import type { ChartType } from "./chart-model.ts";
import { chartTypeKeys } from "./chart-tables.ts";
import { ChartsPlugin } from "./charts-plugin.ts";

/**
 * The factory needs nothing of the editor but translation, so returning the key is enough.
 */
const factory = new ChartFactory({ t: (key) => key });
const chartOf = (editor: HtmlEditor) =>
  editor.getContainer().querySelector(".chart-container") as HTMLElement;
/**
 * Reads what the chart itself stores, not what the dialog still holds.
 */
const dataOf = (editor: HtmlEditor) => JSON.parse(chartOf(editor).dataset.chartData ?? "");

function fill(editor: HtmlEditor, selector: string, value: string): void {
  const field = Object.assign(openPopup(editor)?.querySelector(selector) as HTMLInputElement, { value });
  // Setting a value from a script sends no events, so both are sent here for fields that listen to
  // either.
  for (const type of ["input", "change"]) field.dispatchEvent(new Event(type, { bubbles: true }));
}

function chooseFromMenu(editor: HtmlEditor, item: string): void {
  chartOf(editor).dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
  findButton(editor, item).click();
}

test("a picture has as many pixels as the screen shows", async () => {
  // Fixes the ratio, so the expected 1600 by 800 pixels don't depend on the screen that runs the
  // test.
  vi.stubGlobal("devicePixelRatio", 2);
  onTestFinished(() => void vi.unstubAllGlobals());
  const picture = factory.createChart("bar", [{ label: "a", value: 1 }], { width: 800, height: 400 });
  // The natural size can be relied on once the picture is decoded.
  await picture.decode();
  expect([picture.naturalWidth, picture.naturalHeight, picture.width]).toEqual([1600, 800, 800]);
});

// Each list is one series. Values in the millions need wide labels beside an axis, and the pie has
// slices of 3, 2 and 1 percent whose labels come close together.
test.each<[ChartType, ...number[][]]>([
  ["bar", [1234567, 5], [8, 1234567]],
  ["line", [1234567, 900], [1204567, 920]],
  ["pie", [80, 14, 3, 2, 1]],
])("no text of a %s chart is cut off or covers another one", (type, ...lists) => {
  let boxes: DOMRect[] = [];
  // Notes the box of each text instead of drawing it.
  const spy = vi.spyOn(CanvasRenderingContext2D.prototype, "fillText").mockImplementation(function (
    this: CanvasRenderingContext2D,
    text,
  ) {
    // The place is taken from the transform alone, where e and f are the origin in canvas pixels
    // and a is the scale. With a scale of 2, an e of 200 and a text that reaches 10 to the left,
    // the box starts at 200 / 2 - 10 = 90.
    const { a, b, e, f } = this.getTransform();
    const box = this.measureText(text);
    const [left, top] = [box.actualBoundingBoxLeft, box.actualBoundingBoxAscent];
    const height = top + box.actualBoundingBoxDescent;
    // A b other than 0 means turned text, which this upright box wouldn't fit, so it is left out.
    if (!b) boxes.push(new DOMRect(e / a - left, f / a - top, left + box.actualBoundingBoxRight, height));
  });
  onTestFinished(() => spy.mockRestore());
  const series = lists.map((values) => ({
    name: "2027",
    data: values.map((value, index) => ({ label: `Office ${index}`, value })),
  }));
  for (const orientation of ["vertical", "horizontal"] as const) {
    // Emptied for each orientation, or texts of two different pictures would be compared.
    boxes = [];
    const title = "Revenue of all offices by year";
    factory.createChart(type, series, { width: 500, height: 300, orientation, title, yAxis: { title } });
    // Takes the distance of each text from the left and right edges and allows less than one pixel
    // beyond them. A text that ends at 500.5 gives -0.5 and passes; one that ends at 502 gives -2
    // and fails.
    expect(Math.min(...boxes.flatMap(({ left, right }) => [left, 500 - right]))).toBeGreaterThan(-1);
    // Looks at each pair once. Two boxes count as covering when they share more than one pixel
    // both across and down, so texts that merely touch are accepted.
    const covering = boxes.flatMap((one, index) =>
      boxes
        .slice(index + 1)
        .filter(
          (other) =>
            Math.min(one.right, other.right) - Math.max(one.left, other.left) > 1 &&
            Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top) > 1,
        ),
    );
    expect(covering).toEqual([]);
  }
});

test.each(chartTypeKeys)("a %s chart survives the smallest size, zeros and negative values", (type) => {
  // Zeros leave no range for an axis and no total for a pie, -1 and -2 add up to less than
  // nothing, and a single point gives a line no length.
  for (const values of [[0, 0], [-1, 2], [-1, -2], [3]]) {
    const data = values.map((value) => ({ label: "a", value, x: value, y: value, r: value }));
    for (const mode of ["default", "stacked"] as const) {
      // At 50 pixels, a padding of at least 40 on both sides leaves less than no room for the
      // plot.
      for (const size of [50, 300]) {
        expect(() => factory.createChart(type, data, { width: size, height: size, mode })).not.toThrow();
      }
    }
  }
});

test("Insert at once gives a bar chart of three points, which takes no text and which Delete removes", async () => {
  const editor = createEditor({ plugins: [new ChartsPlugin()] });
  findButton(editor, "Insert Chart").click();
  findButton(editor, "Insert").click();
  expect(
    chartOf(editor).matches('.chart-wrapper > [data-chart-type="bar"]:has(> .svg-chart[width="800"])'),
  ).toBe(true);
  // Nothing was entered, so these are the data editor's own samples.
  expect(dataOf(editor)).toMatchObject([{ label: "Point 1", value: 10 }, { value: 20 }, { value: 15 }]);
  // The key must land in the line below the chart, which is why the chart's own text is still
  // empty afterwards.
  await pressKeys("x");
  expect(chartOf(editor).textContent).toBe("");
  chooseFromMenu(editor, "Delete");
  expect(chartOf(editor)).toBeNull();
  // The second chart goes with the Delete key, the first went through the menu.
  editor.triggerEvent("charts");
  findButton(editor, "Insert").click();
  await userEvent.click(chartOf(editor));
  await pressKeys("{Delete}");
  expect(chartOf(editor)).toBeNull();
  expect(editor.getContainer().textContent).toBe("x");
});

test("a chart replaces the text of selected cells, and goes with Backspace after the empty line below it", async () => {
  const row = (...texts: string[]) =>
    `<div class="table-row">${texts.map((text) => `<div class="table-cell">${text}</div>`).join("")}</div>`;
  const html = `<div class="html-editor-table">${row("one", "two")}${row("three", "four")}</div><p>end</p>`;
  const editor = createEditor({ html, plugins: [new ChartsPlugin()] });
  const sketch = () => writeSketch(readSketch(editor));
  // The selection starts within "one", covers "two" and ends within "three", so it spans three
  // cells and two rows.
  selectText(editor, "netwoth");
  editor.triggerEvent("charts");
  findButton(editor, "Insert").click();
  // The bar stands for the chart and the upright line for the caret. The first cell keeps "o" and
  // gets the chart, the second is empty, the third keeps "ree", and no cell is lost.
  expect(sketch()).toBe("{[o¶▬¶¶|][][ree][four]}¶end");

  editor.replaceContent("<p>one</p><p>two</p>");
  setCaretAfter(editor, "one");
  editor.triggerEvent("charts");
  findButton(editor, "Insert").click();
  expect(sketch()).toBe("one¶▬¶¶|¶two");
  // The first press takes the empty line, and only the next one takes the chart.
  await pressKeys("{Backspace}");
  expect(sketch()).toBe("one¶▬¶|¶two");
  await pressKeys("{Backspace}");
  expect(sketch()).toBe("one¶|¶two");
});

test.each(modes)(
  "a line chart reopens with its own data and title, also after a resize, in mode %s",
  async (mode) => {
    const first = createEditor({ mode, html: "<p>one two</p>", plugins: [new ChartsPlugin()] });
    setCaretAfter(first, "one");
    first.triggerEvent("charts");
    fill(first, ".template-select", "line-visitors");
    // The label holds a closing style tag and the end of a comment, which must come back as plain
    // text. Its own "(1)" looks like the value that a line chart adds to labels, and must not be
    // mistaken for it.
    fill(first, ".label-input", "</style>--> (1)");
    fill(first, ".meta-input", "<b>Visitors</b>");
    findButton(first, "Insert").click();
    expect(dataOf(first)[0].data.slice(0, 2)).toMatchObject([
      { label: "</style>--> (1) (100)" },
      { label: "Tue (120)" },
    ]);
    // One entry in the set means that all results of reopening are equal.
    expect(new Set(await reopen(first)).size).toBe(1);

    const editor = createEditor({ mode, html: first.getHtml(), plugins: [new ChartsPlugin()] });
    const chart = chartOf(editor);
    // The click attaches the handles. The drag then starts at 0, 0 and goes 300 to the left and 50
    // up, which makes 500 by 350 out of 800 by 400.
    chart.click();
    chart.querySelector(".resize-handle")?.dispatchEvent(new MouseEvent("mousedown"));
    chart.ownerDocument.dispatchEvent(new MouseEvent("mousemove", { clientX: -300, clientY: -50 }));
    chart.ownerDocument.dispatchEvent(new MouseEvent("mouseup"));
    const resized = editor.getHtml();
    // Drawn afresh from the stored data with the expected size and title. Finding the same PNG in
    // the HTML shows that the resize drew the chart again and didn't just stretch it.
    const titled = factory.createChart("line", dataOf(first), {
      width: 500,
      height: 350,
      title: "<b>Visitors</b>",
    });
    expect(resized.includes(titled.src)).toBe(true);
    chooseFromMenu(editor, "Edit");
    findButton(editor, "Insert").click();
    // Insert without any change must give back the very same HTML.
    expect(editor.getHtml() === resized).toBe(true);
    chooseFromMenu(editor, "Edit");
    fill(editor, ".value-input", "$7.00");
    findButton(editor, "Insert").click();
    // "$7.00" is read as 7, and r follows the value. In the label, "(7)" takes the place of the
    // added "(100)", while the "(1)" that was typed stays.
    expect(dataOf(editor)[0].data[0]).toMatchObject({ label: "</style>--> (1) (7)", value: 7, r: 7 });
  },
);

test("a chart keeps its data when its type changes", () => {
  const editor = createEditor({ plugins: [new ChartsPlugin()] });
  const insertAs = (...types: string[]) => {
    // Several types are clicked in turn before Insert, so the data passes through each of their
    // editors.
    for (const type of types) openPopup(editor)?.querySelector<HTMLElement>(`[data-type=${type}]`)?.click();
    findButton(editor, "Insert").click();
    return dataOf(editor);
  };
  editor.triggerEvent("charts");
  fill(editor, ".label-input", "Mine");
  const series = insertAs("line");
  // The first bar, "Mine" with the value 10, becomes a point with x 1 and y 10, and the label
  // shows the value.
  expect(series[0].data[0]).toMatchObject({ label: "Mine (10)", x: 1, y: 10 });
  chooseFromMenu(editor, "Edit");
  // The pie takes a plain list of points, yet the series must come back whole for the area chart.
  expect(insertAs("pie", "area")).toEqual(series);
  chooseFromMenu(editor, "Edit");
  // When inserted as a pie, the label loses its added value and the 10 is a plain value again.
  expect(insertAs("pie")[0]).toMatchObject({ label: "Mine", value: 10 });
});

test("Export PNG saves the chart's picture", async () => {
  using createUrl = vi.spyOn(URL, "createObjectURL");
  // Keeps the browser from really saving a file. Both spies are undone when the test ends, through
  // using.
  using _download = vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(() => {});
  const { outerHTML } = factory.createChart("pie", [{ label: "a", value: 1 }], { width: 200, height: 150 });
  // This chart has a picture but no stored data, as export needs only the picture.
  const html = `<div class="chart-container">${outerHTML}</div>`;
  chooseFromMenu(createEditor({ html, plugins: [new ChartsPlugin()] }), "Export PNG");
  // The blob given to createObjectURL is the file to be saved, so its real pixels can be counted:
  // 400 across at a ratio of 2.
  const picture = await createImageBitmap(createUrl.mock.calls[0]?.[0] as Blob);
  expect(picture.width).toBe(200 * devicePixelRatio);
});
