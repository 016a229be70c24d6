/*
 * Checks in a real browser where a popup ends up. The first test calls the placer directly in an
 * empty form of fixed height, which leaves set amounts of room around an input. The second opens
 * the date picker of a form that can grow, and expects the added room to go away again on closing.
 */
import { expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { field } from "../sample/sample-form.ts";
import { inside, mountForm } from "../testing/mount-form.ts";
import { PopupPlacer } from "./popup-placer.ts";

test.each([
  // The input is 30 px high and the popup 200 px.
  { place: "below", above: 20, below: 300, top: 50, height: 200, scale: 1 },
  { place: "above", above: 300, below: 20, top: 100, height: 200, scale: 1 },
  { place: "above", above: 300, below: 20, top: 100, height: 200, scale: 0.5 },
  { place: "below", above: 100, below: 150, top: 130, height: 200, scale: 1 },
  { place: "above", above: 150, below: 100, top: 0, height: 150, scale: 1 },
])("with $above px above and $below px below at scale $scale, a popup opens $place", async (expected) => {
  const { above, below, scale } = expected;
  const { root } = await mountForm({ schema: {}, controls: [] });
  // The fixed height keeps the root from growing, so with 100 px above and 150 px below the popup
  // fits nowhere and takes the larger side.
  Object.assign(root.style, { height: `${above + 30 + below}px`, scale: `${scale}` });
  const [input, popup] = [document.createElement("div"), document.createElement("div")];
  input.style.cssText = `position: absolute; top: ${above}px; left: 700px; width: 100px; height: 30px`;
  popup.className = "kzr-select-option-container";
  popup.style.cssText = "height: 200px; min-width: 150px";
  root.shadowRoot.append(input, popup);
  const placer = new PopupPlacer();
  // Closing also removes the placer's listeners on the document and the window, which outlive the
  // form.
  onTestFinished(() => placer.closePopup());

  placer.positionPopup(popup, input);
  const [rect, origin] = [popup.getBoundingClientRect(), root.getBoundingClientRect()];
  expect(popup.classList.contains("kzr-drop-up")).toBe(expected.place === "above");
  // Screen distances are divided by the scale to compare them in the root's own pixels;
  // `scrollTop` undoes the scrolling that brings the popup into view.
  expect((rect.top - origin.top) / scale + root.scrollTop).toBeCloseTo(expected.top, 0);
  expect(rect.height / scale).toBeCloseTo(expected.height, 0);
  // The popup's minimum of 150 px exceeds the input's 100 px, so it moves left to 650 px and both
  // end at 800 px.
  expect(rect.right).toBeCloseTo(input.getBoundingClientRect().right, 0);
});

test.each(["first", "second", "third"])(
  "a form that is only as high as its content makes room for the popup of its %s field",
  async (name) => {
    const names = ["first", "second", "third"];
    const { root, control } = await mountForm({
      schema: { properties: Object.fromEntries(names.map((path) => [path, { type: "string" }])) },
      controls: names.map((path) => field("datetime", path, path)),
    });
    root.style.height = "auto";
    const before = root.offsetHeight;
    const due = control(name);
    await userEvent.click(inside(due, "button"));
    const popup = inside(due, ".kzr-date-picker-container");
    expect(root.scrollHeight).toBe(root.clientHeight);
    expect(popup.getBoundingClientRect().bottom).toBeLessThanOrEqual(root.getBoundingClientRect().bottom + 1);
    // The popup shows its whole content, so it wasn't shortened to fit.
    expect(popup.scrollHeight).toBe(popup.clientHeight);
    await userEvent.keyboard("{Escape}");
    await expect.poll(() => root.offsetHeight).toBe(before);
  },
);
