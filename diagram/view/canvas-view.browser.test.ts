/*
 * Checks the drawn diagram by measurement, so it needs a page with real layout: text boxes,
 * computed styles and scrolling come from the browser. A test opens an editor on a small model,
 * changes it through `editor.apply` or moves the view, and then reads the SVG in the document.
 * `open` puts the editor into the shared variable that the other helpers use, so it has to run
 * before them. Drawings are found by `svg-` and the resource id, which holds only while a shape is
 * really drawn, not while it is out of view or an outline.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { Bounds, readStencilSet } from "#diagram/core";
import { Editor, type EditorOptions } from "#diagram/editor";
import { type DiagramJson, Node } from "#diagram/shapes";
import { bpmnStencilSet, formsNamespace, type StencilSetJson } from "#diagram/stencilsets";
import { flow, hostStencilSet, model, node, svgView, task } from "#diagram/testing";

let editor: Editor;

/**
 * Values in `more` are spread last and so replace the defaults, the stencil set included. A
 * problem reported to the user fails the test, because `expect.unreachable` throws when it is
 * called.
 */
function open(set: StencilSetJson, json: DiagramJson, more: Partial<EditorOptions> = {}): void {
  const host = document.createElement("div");
  // The window is smaller than the 800 by 600 canvas, so there is something to scroll. The tests
  // of the starting view count on these 400 by 300 pixels.
  host.style.cssText = "width: 400px; height: 300px; overflow: auto";
  document.body.replaceChildren(host);
  editor = new Editor({
    host,
    stencilSet: readStencilSet(set),
    variant: {
      canvasSize: { width: 800, height: 600 },
      keepsStructure: true,
      plugins: [],
      navigateToProcess() {},
    },
    model: json,
    showProblem: expect.unreachable,
    ...more,
  });
}

/**
 * Looks the shape up again on each call, so that no test holds on to an object from before an
 * undo. An unknown id or an edge throws here instead of failing later in a less clear way.
 */
function nodeOf(id: string): Node {
  const shape = editor.diagram.shapes.find(id);
  if (!(shape instanceof Node)) throw new Error(`No node ${id}`);
  return shape;
}

/**
 * Gives an empty array when the shape isn't drawn. That is why callers use `?.` and pick fallback
 * numbers with which their expectation fails.
 */
const all = (id: string, selector: string) => [
  ...document.querySelectorAll<SVGGraphicsElement>(`#svg-${id} ${selector}`),
];
/**
 * One `tspan` stands for one wrapped line. The id is matched by its end only, since the beginning
 * differs from drawing to drawing.
 */
const lines = (id: string) => all(id, "[id$=text_name] tspan");
const machine = (name: string) => node("Machine", "a", [10, 10, 100, 60], { properties: { name } });
const rename = (id: string, key: string, text: string) =>
  editor.apply("Rename", (edit) => edit.setProperty(nodeOf(id), key, text));

afterEach(() => editor.dispose());

describe("a host's view", () => {
  test("resizes its shapes and places its texts, whatever their order and ids", () => {
    open(hostStencilSet, model(machine("one\ntwo\nthree")));
    // `Bounds` takes two corners, unlike the position and size given to `node`: from 10, 10 to
    // 210, 130 is 200 by 120.
    editor.apply("Resize", (edit) => edit.setBounds(nodeOf("a"), new Bounds(10, 10, 210, 130)));
    expect(all("a", "[id$=body]")[0]?.getBBox()).toMatchObject({ width: 180, height: 120 });
    // Lines are 12 apart and spread evenly around the middle one at 5, so the block stays centered
    // however many there are.
    expect(lines("a").map((line) => line.getAttribute("dy"))).toEqual(["-7", "5", "17"]);
    const unnamed = all("a", "text:not([id])")[0]?.getBBox();
    // The right edge keeps 4 units from the new width of 200. A missing text would give 0 and
    // fail.
    expect((unnamed?.x ?? 0) + (unnamed?.width ?? 0)).toBeCloseTo(196, 0);
  });

  test("wraps to a group in the text's own font, and cuts nothing off", () => {
    const name = "illi illi illi illi illi illi illi illi illi illi illi illi illi illi";
    open(hostStencilSet, model(machine(name)));
    // Without any lines the maximum would be -Infinity and pass; the comparison of the joined text
    // that follows rules that out.
    expect(Math.max(...lines("a").map((line) => line.getBBox().width))).toBeLessThanOrEqual(80);
    expect(
      lines("a")
        .map(({ textContent }) => textContent)
        .join(" "),
    ).toBe(name);
  });

  test("wraps spaced capitals, strokes no text, and finds what `use` refers to", () => {
    // Spacing and capitals make the text wider than its stored characters, so a measurement that
    // ignores the style would wrap too late. The stroke of the group would be inherited by the
    // text unless the view resets it.
    const view = svgView(`<g stroke="black" stroke-width="3">
      <rect id="box" x="0" y="0" width="100" height="60"/><use xlink:href="#box"/>
      <text id="text_name" ed:fittoelem="box" style="letter-spacing: 3px; text-transform: uppercase"/></g>`);
    const stencils = hostStencilSet.stencils.map((each) =>
      each.id === "Machine" ? { ...each, view } : each,
    );
    open({ ...hostStencilSet, stencils }, model(machine("do not feed the animals")));
    expect(Math.max(...lines("a").map((line) => line.getBBox().width))).toBeLessThanOrEqual(100);
    expect(lines("a").map((line) => getComputedStyle(line).strokeWidth)).toContain("0px");
    // A `use` whose reference leads nowhere has an empty box, so a width of 100 shows that it
    // found the rectangle.
    expect(all("a", "use")[0]?.getBBox().width).toBe(100);
  });

  test("keeps its style sheet to itself", () => {
    open(hostStencilSet, model(machine("")));
    const outside = document.body.appendChild(document.createElement("button"));
    const widths = [all("a", "rect")[0], outside].map((each) => each && getComputedStyle(each).strokeWidth);
    // 1px is the initial value of `stroke-width`, which the button keeps if the stencils' rules
    // don't reach it.
    expect(widths).toEqual(["7px", "1px"]);
  });

  test("has one vertex at each bend, for a marker there", () => {
    const pipe = flow("a", "b", { stencil: "Pipe", bends: [{ x: 300, y: 40 }] });
    open(hostStencilSet, model(machine(""), node("Valve", "b", [290, 200, 20, 20]), pipe));
    // The machine's center is at height 40 and the valve's at x 300, so the bend is the corner
    // between them. A doubled point or a curve would not match, and a marker would then be drawn
    // twice or not at the bend.
    expect(all("a-b", "path")[0]?.getAttribute("d")).toMatch(/^M[\d. ]+L300 40L[\d. ]+$/);
  });
});

test("the name of a flow wraps between its shapes", () => {
  // Tasks are 100 wide, which leaves a gap from 100 to 180 for the name. The flow is the third
  // child, hence the index 2.
  const json = model(task("a", 0, 100), task("b", 180, 100), flow("a", "b"));
  Object.assign(json.childShapes?.[2] ?? {}, { properties: { name: "amount is above the limit" } });
  open(bpmnStencilSet, json);
  const name = all("a-b", "text")[0]?.getBBox();
  expect((name?.x ?? 0) + (name?.width ?? Infinity)).toBeLessThan(180);
});

test("a name with no room between its shapes stands above them", () => {
  // Here the gap is only 30 wide, and the tasks begin at 100, so the lower edge of the name may
  // not pass 100.
  const json = model(task("a", 0, 100), task("b", 130, 100), flow("a", "b"));
  Object.assign(json.childShapes?.[2] ?? {}, { properties: { name: "approved" } });
  open(bpmnStencilSet, json);
  const name = all("a-b", "text")[0]?.getBBox();
  expect((name?.y ?? 0) + (name?.height ?? Infinity)).toBeLessThanOrEqual(100);
});

test("flows that leave a gateway on the same side keep their names apart", () => {
  // The bend lies straight below the gateway's center at x 20, level with the middle of the
  // target. Both flows therefore share the line down to 140, where their names could collide.
  const named = (target: string, y: number) =>
    Object.assign(flow("split", target, { bends: [{ x: 20, y }] }), { properties: { name: target } });
  const split = node("ExclusiveGateway", "split", [0, 20, 40, 40]);
  open(
    bpmnStencilSet,
    model(split, task("a", 90, 100), task("b", 90, 210), named("a", 140), named("b", 250)),
  );
  const [a, b] = ["split-a", "split-b"].map((id) => all(id, "text")[0]?.getBBox());
  expect(b?.y).toBeGreaterThan((a?.y ?? Infinity) + (a?.height ?? 0));
});

test.for([
  ["UserTask", "name", 80],
  ["TextAnnotation", "text", 40],
] as const)(
  "a stored %s that is too small shows all its text inside, and keeps its size",
  ([stencil, key, height]) => {
    const text =
      "Check the claim against the policy, the earlier claims of the customer and the report of the assessor";
    open(bpmnStencilSet, model(node(stencil, "a", [10, 100, 100, height], { properties: { [key]: text } })));
    const drawn = all("a", "[id$=text_name]")[0]?.getBoundingClientRect();
    // At zoom 1 client pixels equal canvas units, so the two can be compared; 2 units are allowed
    // for rounding and font metrics.
    expect(drawn?.height).toBeLessThanOrEqual(height + 2);
    expect(
      lines("a")
        .map(({ textContent }) => textContent)
        .join(" "),
    ).toBe(text);
    expect(nodeOf("a").bounds.height).toBe(height);
  },
);

test("a form element is as high as its labels, or as its minimum size", () => {
  const view = svgView(`<g ed:minimumSize="50 40">
    <rect x="0" y="0" width="100" height="60" ed:resize="vertical"/><text id="name" ed:align="top left"/></g>`);
  const stencils = [
    { type: "node", id: "Form", title: "Form", mayBeRoot: true, view },
    { type: "node", id: "Field", title: "Field", view, properties: [{ id: "name", refToView: "name" }] },
  ] satisfies StencilSetJson["stencils"];
  open({ namespace: formsNamespace, stencils }, model(node("Field", "a", [0, 0, 100, 60])));
  // The stored height of 60 isn't kept: without a name, the minimum of 40 counts. Six lines then
  // need 75, more than either.
  expect(nodeOf("a").bounds.height).toBe(40);
  rename("a", "diagram-name", "1\n2\n3\n4\n5\n6");
  expect(nodeOf("a").bounds.height).toBe(75);
});

describe("a model too large to be drawn whole", () => {
  // A grid of 30 by 30. The last task, `t899`, begins at 4350, 3480, far outside the window.
  const large = () =>
    model(
      ...Array.from({ length: 900 }, (_, at) => task(`t${at}`, (at % 30) * 150, Math.floor(at / 30) * 120)),
    );

  test("lets any shape be reached, and keeps its mark through redraws", () => {
    open(bpmnStencilSet, large());
    const { view } = editor;
    const badges = () => all("t899", ".badge").map(({ textContent }) => textContent);
    // The mark shows the width at the time of drawing, so a stale one is noticed, and a clean-up
    // that didn't run would leave two. A `desc` element isn't rendered and doesn't disturb the
    // measurements.
    const remove = view.decorate("t899", ({ shape, root }) => {
      const badge = root.appendChild(document.createElementNS(root.namespaceURI, "desc"));
      badge.classList.add("badge");
      badge.textContent = `${shape.bounds.width}`;
      return () => badge.remove();
    });
    expect(document.getElementById("svg-t899")).toBeNull();
    view.reveal(nodeOf("t899"));
    expect(badges()).toEqual(["100"]);

    // A task is now 5 pixels wide, and outlines replace the drawings. These have no id, so their
    // marks are sought by `.outline`.
    view.zoom = 0.05;
    expect(document.getElementById("svg-t899")).toBeNull();
    const outlined = () =>
      Array.from(document.querySelectorAll(".outline .badge"), (each) => each.textContent);
    expect(outlined()).toEqual(["100"]);
    editor.apply("Resize", (edit) => edit.setBounds(nodeOf("t899"), nodeOf("t899").bounds.widen(5)));
    expect(outlined()).toEqual(["110"]);
    editor.diagram.undo();
    // Revealing zooms back in to 1, since outlines don't count as drawings.
    const root = view.reveal(nodeOf("t899"));
    expect(outlined()).toEqual([]);
    // Loaded fonts make labels wrap again, which must keep the element that `reveal` returned in
    // the page.
    document.fonts.dispatchEvent(new Event("loadingdone"));
    expect(root?.isConnected).toBe(true);
    editor.apply("Resize", (edit) => edit.setBounds(nodeOf("t899"), nodeOf("t899").bounds.widen(10)));
    expect(badges()).toEqual(["120"]);
    editor.apply("Delete", (edit) => edit.remove(nodeOf("t899")));
    editor.diagram.undo();
    expect(badges()).toEqual(["120"]);
    remove();
    expect(badges()).toEqual([]);
  });

  test("is copied whole as SVG, at its own scale", () => {
    open(bpmnStencilSet, large());
    editor.view.zoom = 0.5;
    const copy = editor.view.getSVGRepresentation();
    expect(copy.querySelectorAll("g[id^=svg-]")).toHaveLength(900);
    // The last task ends at 4450, 3560, and the copy reaches 50 further on both sides. The zoom of
    // 0.5 has no part in it.
    expect([copy.getAttribute("width"), copy.getAttribute("height")]).toEqual(["4500", "3610"]);
    expect(copy.querySelector("[transform^='scale(0.5']")).toBeNull();
  });
});

test.for([
  ["beside the first shapes", [200, 90], { left: 150, top: 0 }],
  ["beside and above them, where the last one is out of view", [200, 400], { left: 150, top: 350 }],
] as const)("the view starts %s", ([, [x, y], corner]) => {
  open(bpmnStencilSet, model(task("a", x, y), task("b", 700, y + 20)));
  editor.view.scrollToContent();
  expect(editor.view.visible).toMatchObject(corner);
});

test("the SVG copy has no hidden elements, absolute image addresses and, if asked, escaped text", () => {
  open(
    hostStencilSet,
    model(machine("a<b"), node("Valve", "b", [200, 0, 20, 20]), flow("a", "b", { stencil: "Pipe" })),
  );
  const copy = editor.view.getSVGRepresentation(true);
  expect(copy.querySelector("#svg-a tspan")?.textContent).toBe("a&lt;b");
  expect(copy.querySelectorAll("#svg-a-b path")).toHaveLength(1);
  expect(copy.querySelector("image")?.href.baseVal).toBe(`${location.origin}/icons/valve.png`);
});

test("a model brings the extensions that it names, and writes them back", () => {
  const definitions = ["tanks", "meta"].map((name) => ({
    namespace: `http://example.com/${name}#`,
    extends: "http://example.com/plant#",
    definition: `${name}.json`,
  }));
  // Answers from memory by the end of the address, and records which definitions were asked for.
  const fetchText = vi.fn((url: string) => {
    const definition = definitions.find((each) => url.endsWith(each.definition));
    return JSON.stringify({
      ...definition,
      stencils: [{ type: "node", id: "Tank", title: "Tank", superId: "Valve" }],
    });
  });
  const json = { ...model(node("Tank", "a", [0, 0, 20, 20])), ssextensions: ["http://example.com/tanks#"] };
  open(hostStencilSet, json, {
    stencilSet: readStencilSet(hostStencilSet, { fetchText }),
    ss_extensions_def: { extensions: definitions },
  });
  // `flat` also shows that each call had a single argument. The model names only `tanks`, yet both
  // definitions are fetched, while only the named one is written back.
  expect(fetchText.mock.calls.flat()).toEqual(
    ["tanks", "meta"].map((name) => `editor/stencilsets/extensions/${name}.json`),
  );
  expect(editor.getJSON().ssextensions).toEqual(json.ssextensions);
});
