/*
 * Takes one label through a table of depths, drawing into the same detached text element and
 * comparing its children's texts with the expected lines.
 */
import { expect, test } from "vitest";
import { svgNamespace } from "#diagram/core";
import { LabelView } from "./label-view.ts";
import { TextMeter } from "./text-meter.ts";

test("a name that is too long for its shape ends with an ellipsis", () => {
  const element = document.createElementNS(svgNamespace, "text");
  const given = { text: "one\ntwo\nthree\nfour", fontSize: 12 };
  const label = new LabelView(
    element,
    given as ConstructorParameters<typeof LabelView>[1],
    new TextMeter("serif"),
  );
  const point = { x: 0, y: 0 };
  const place = { at: point, around: point, rotation: 0, vertical: "middle", horizontal: "center" } as const;
  // A function, so that the children are read afresh after each draw.
  const lines = () => Array.from(element.children, ({ textContent }) => textContent);
  // At 60 all four lines are expected, at 59 three with the last cut short, and even 5 expects
  // one.
  for (const [depth, expected] of [
    [undefined, ["one", "two", "three", "four"]],
    [60, ["one", "two", "three", "four"]],
    [59, ["one", "two", "thre…"]],
    [5, ["on…"]],
  ] as const) {
    label.place = { ...place, depth };
    label.draw();
    expect(lines()).toEqual(expected);
  }
});
