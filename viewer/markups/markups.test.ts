/*
 * Tests the markups from drawing to export, through the store and against a fake service. A test
 * draws and edits in an open document, saves to the fake's stored map, and often opens a second
 * document on the same service to see what was really kept. The service's intercept can answer or
 * fail a request, and with undefined it leaves the answer to the fake. Results are read from the
 * unsaved markups, the notifications, the events for the host and the picture an export gets.
 * Places are in page units, with y upwards on a page of 612 by 792.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { readRecord } from "#base/json";
import { type ApiRequest, boxOfSize, quadOfBox, standardPage, worldToDevice } from "#viewer/services";
import {
  addPublication,
  cancelLongOperation,
  modals,
  removePublication,
  rotate,
  selectPublication,
  setCustomHeaders,
  setPageText,
  ui,
} from "#viewer/store";
import { markupsForExport } from "./export-page.ts";
import { markupSearchHits, mentions, threadsOf } from "./model/comments.ts";
import { boxAround, mapPoints, scaleOf } from "./model/geometry.ts";
import type { Markup } from "./model/markup.ts";
import { fitText, fontSizeOf, linesOf } from "./model/text-layout.ts";
import { toSvgText } from "./render/svg-node.ts";
import { activateTool } from "./state/drawing.ts";
import { loadMarkups } from "./state/loading.ts";
import {
  addMarkups,
  addRaster,
  byIdOf,
  deleteMarkups,
  markups,
  selectDeletedElsewhere,
  selectDraftMarkups,
  selectPageMarkups,
  setCommentDraft,
  takeStored,
  updateMarkups,
} from "./state/markups.ts";
import { newComment, newMarkup } from "./state/new-markup.ts";
import { redactedTerms, redactSearchTerm } from "./state/redaction.ts";
import { restoreModal, saveMarkups, startSave } from "./state/saving.ts";
import * as select from "./state/selection.ts";
import {
  beginStamp,
  deleteStamp,
  loadStamps,
  saveStamp,
  setStampName,
  setStampWidth,
  stamps,
} from "./state/stamps.ts";
import { FakeMarkupService, openDocument, pid, points } from "./testing/markup-store.ts";
import { formatMeasurement } from "./tools/measurement.ts";
import { outlineOf, renderMarkup, type ToolName, toolOf, tools } from "./tools/registry.ts";
import { type SelectionContext, selectionTool } from "./tools/selection-tool.ts";

type Document = Awaited<ReturnType<typeof openDocument>>;

const path = points([105, 150], [130, 230], [175, 205]);
const box = points([100, 100], [200, 150]);
const image = { uri: "urn:image", dataImage: "AAAA", mimeType: "image/png", name: "logo.png" };
const view = { world: standardPage, worldToDeviceMatrix: worldToDevice(standardPage, 1, 0) };
const firstPage = {
  ...view,
  pid,
  index: 0,
  width: 612,
  height: 792,
  scale: 1,
  rotation: 0,
  backgroundColor: "#ffffff",
};

/**
 * Gives left, bottom, right and top of the outline, rounded to two decimals so that toEqual
 * doesn't fail on floating-point remainders.
 */
const boundsOf = (markup: Markup) => {
  const { ll, ur } = boxAround(outlineOf(markup));
  return [ll.x, ll.y, ur.x, ur.y].map((value) => +value.toFixed(2));
};
/**
 * Looks the markup up again by its id, since the object that draw returned still shows the state
 * of that moment. In spite of the cast, an id that the store doesn't have gives undefined.
 */
const current = (document: Document, { id }: Markup) =>
  markups.select(document.getState()).byId[id] as Markup;
/**
 * An export has two steps: markupsForExport waits for what must be there and resolves to a
 * function, which then draws one page without waiting.
 */
const pictureOf = async ({ store }: Document) => (await markupsForExport(store, pid))(firstPage);

/**
 * A save sends markups in its GraphQL variables, while a load sends an input with a filter.
 */
const isSave = ({ data }: ApiRequest) => Boolean(readRecord(readRecord(data).variables).markups);

/**
 * Keeps the order of dispatch and gives texts such as "markupsSaving true". An action with another
 * name adds an empty list, which flatMap drops.
 */
const eventsOf = ({ actions }: Document, ...names: string[]) =>
  actions
    .map(readRecord)
    .flatMap(({ name, detail }) => (names.includes(String(name)) ? [`${name} ${detail}`] : []));
/**
 * True means that there is something to save, false that nothing is left, so [true, false] is one
 * round of editing and saving.
 */
const dirtyEvents = (document: Document) =>
  eventsOf(document, "markupsDirty").map((event) => event.endsWith("true"));

/**
 * The select actions name no markups and work on the selection, so the selection has to be set
 * first.
 */
function edit({ dispatch }: Document, list: Markup[], action: { type: string }) {
  dispatch(select.setSelection({ markups: list }));
  dispatch(action);
  dispatch(select.endSelectionDrag());
}

/**
 * draw leaves a text box empty, so the text goes in by a second step that fits the box to it. The
 * markup is read again because the drawn one still has no text.
 */
function drawText(document: Document, text: string, at = box) {
  const markup = document.draw("text", at);
  document.dispatch(updateMarkups([fitText(markup, text)]));
  return current(document, markup);
}

/** One saved markup, open for two people. */
async function openTwice(draw: (document: Document) => Markup): Promise<[Document, Document]> {
  // The documents share a service but not a store: what one saves reaches the other only when that
  // one loads or saves.
  const first = await openDocument();
  draw(first);
  await first.save();
  return [first, await openDocument(first.service)];
}

/**
 * Types a reply and saves without adding it first, as a save takes a typed comment along.
 */
async function commentOnFirst(document: Document, text: string): Promise<void> {
  const id = document.all()[0]?.id ?? "";
  document.dispatch(setCommentDraft({ id, draft: { kind: "reply", text } }));
  await document.save();
}

beforeEach(() => {
  vi.stubGlobal("vLogger", { info: vi.fn(), warn: vi.fn(), error: vi.fn() });
  vi.stubGlobal("localStorage", { getItem: () => null, setItem() {} });
});
// This also takes back the window that the tests of a press put in place, so it can't reach a
// later test.
afterEach(() => vi.unstubAllGlobals());

/**
 * Tools without start or without storage are left out. One that is added to the registry with both
 * gets the test below without a change here.
 */
const kinds = (Object.keys(tools) as ToolName[]).filter((type) => toolOf(type).start && toolOf(type).storage);

test.each(kinds)("a %s is drawn, moved, resized, turned, saved, loaded equal and deleted", async (type) => {
  const document = await openDocument();
  document.dispatch(addRaster(image));
  // Text goes through drawText because an empty text box isn't kept. The other kinds all get the
  // raster members, so that one call does for them.
  const drawn =
    type === "text"
      ? drawText(document, "Check <this> & that")
      : document.draw(type, path, { rasterUri: image.uri, imageWidth: 80, imageHeight: 60 });
  expect(drawn).toMatchObject({ type, author: "ada", index: 0, isDirty: true });
  const [left = 0, bottom = 0, right = 0, top = 0] = boundsOf(drawn);

  edit(document, [drawn], select.translateSelection({ delta: { x: 30, y: -20 } }));
  const moved = [left + 30, bottom - 20, right + 30, top - 20];
  expect(boundsOf(current(document, drawn))).toEqual(moved.map((value) => expect.closeTo(value)));
  if (type !== "takeoffCount") {
    // The right edge should now be 40 further right than at first: 30 from the move before and 10
    // from this resize.
    edit(document, [drawn], select.resizeSelection({ handle: "right", delta: { x: 10, y: 0 } }));
    // An arc stays a part of a circle, so it doesn't stretch evenly.
    expect(Math.abs((boundsOf(current(document, drawn))[2] ?? 0) - right - 40)).toBeLessThan(
      type === "arc" ? 5 : 0.02,
    );
    // Turning is checked on the picture and not on the bounds, which may stay the same, as they do
    // for a circle.
    const upright = await pictureOf(document);
    edit(document, [drawn], select.rotateSelection({ degrees: 30 }));
    expect(await pictureOf(document)).not.toEqual(upright);
  }

  await document.save();
  expect(document.unsaved()).toEqual([]);
  const reopened = await openDocument(document.service);
  expect(reopened.unsaved()).toEqual([]);
  expect(await pictureOf(reopened)).toEqual(await pictureOf(document));
  // A markup that isn't drawn gives an empty text, which ^$ matches, so that fails too.
  expect(toSvgText(renderMarkup({ ...view, markup: current(reopened, drawn) }) ?? "")).not.toMatch(
    /NaN|undefined|^$/,
  );
  // These four may differ between the two documents and aren't compared. The rest must come back
  // equal, and toMatchObject allows the reopened markup to have more.
  const { original, source, createdTimeStamp, modifiedTimeStamp, ...kept } = current(document, drawn);
  expect(current(reopened, drawn)).toMatchObject(kept);

  edit(reopened, [drawn], select.deleteSelected());
  await reopened.save();
  // Only the drawn type is looked for, since a takeoff mark brings along a takeoff of another
  // type, which may stay.
  expect((await openDocument(document.service)).all().filter((markup) => markup.type === type)).toEqual([]);
});

test("the markups of a file keep their place and look when its page has another size than they were saved on", async () => {
  const before = await openDocument();
  before.draw("rectangle", box);
  before.draw("redaction", path);
  drawText(before, "Check that");
  before.dispatch(
    select.setSelection({ markups: [before.draw("line", path), drawText(before, "and this")] }),
  );
  before.dispatch(select.groupSelected({ toolProperties: {} }));
  await before.save();
  const half = { width: 306, height: 396 };
  const after = await openDocument(before.service, [half, half], true);
  // Draws either page so that it is 612 by 792 in the picture: the one of 306 by 396 at scale 2,
  // the whole one at scale 1. Equal output then means the same place and look relative to the
  // page.
  const shapesOf = (document: Document, scale: number) => {
    const world = boxOfSize({ width: 612 / scale, height: 792 / scale });
    const page = { world, worldToDeviceMatrix: worldToDevice(world, scale, 0) };
    return document.all().map((markup) => toSvgText(renderMarkup({ ...page, markup }) ?? ""));
  };
  expect(shapesOf(after, 2)).toEqual(shapesOf(before, 1));
  // A save makes the new places lasting.
  edit(after, after.all(), select.translateSelection({ delta: { x: 0, y: 0 } }));
  await after.save();
  // Opened afresh, so the places come from the service and not from the store that converted them.
  expect(shapesOf(await openDocument(before.service, [half, half], true), 2)).toEqual(shapesOf(before, 1));
});

describe("drawing", () => {
  test("a click draws no shape, and a polygon closes on its first point", async () => {
    const document = await openDocument();
    for (const type of ["rectangle", "sketch", "redaction", "redactionArea", "textHighlight"] as const)
      document.draw(type, points([50, 50]));
    expect(document.all()).toEqual([]);
    document.dispatch(activateTool({ toolData: { tool: "polygon" } }));
    // The fourth click is about 1.4 away from the first point, (105, 150). It closes the polygon
    // instead of adding a point, so the markup has just the three points of path.
    for (const point of [...path, { x: 106, y: 151 }]) document.drag([point]);
    expect(document.all().map((markup) => markup.points)).toEqual([path]);
  });

  // The sample text has characters 10 wide, in a line from x 100 to 180 at y 200 to 212 and one
  // from 100 to 160 at y 180 to 192. Whole characters are marked, so an underline dragged from 115
  // to 155 runs from 110 to 160.
  test("a decoration follows the text from line to line, also by a level drag, and a redaction covers the dragged area", async () => {
    const document = await openDocument();
    // Points 0 and 2 of a run are its lower left and upper right corners, which give the whole
    // box.
    const runsOf = (markup: Markup) =>
      markup.rectangles?.map((run) => [run[0]?.x, run[0]?.y, run[2]?.x, run[2]?.y]);
    expect(runsOf(document.draw("textUnderline", points([115, 205], [155, 205])))).toEqual([
      [110, 200, 160, 212],
    ]);
    // Both directions mark the same text: from 120 to the end of the first line, and from the
    // start of the second to 120.
    for (const drag of [points([125, 205], [115, 185]), points([115, 185], [125, 205])]) {
      expect(runsOf(document.draw("textHighlight", drag))).toEqual([
        [120, 200, 180, 212],
        [100, 180, 120, 192],
      ]);
    }
    // Beside the end of the last, shorter line.
    expect(runsOf(document.draw("textHighlight", points([165, 205], [175, 185])))).toEqual([
      [160, 200, 180, 212],
      [100, 180, 160, 192],
    ]);
    // A redaction takes the dragged rectangle and not the flow of the text. In both lines it
    // covers what lies between x 90 and 118, up to the end of the last character touched, at 120.
    expect(runsOf(document.draw("redaction", points([118, 185], [90, 210])))).toEqual([
      [100, 200, 120, 212],
      [100, 180, 120, 192],
    ]);
  });

  test("a decoration that starts between two paragraphs stays in its column", async () => {
    const document = await openDocument();
    const lines = [
      [100, 200],
      [100, 176],
      [100, 161],
      [300, 186],
    ] as const;
    // The list has one entry for each character of the text, with null for a line break, which has
    // no place on the page. The eight entries match "a\nb\nc\nd\n".
    const quads = lines.flatMap(([llx, lly]) => [
      quadOfBox({ llx, lly, urx: llx + 80, ury: lly + 12 }),
      null,
    ]);
    document.dispatch(setPageText({ pid, index: 0, text: { text: "a\nb\nc\nd\n", quads } }));
    // The start at y 193 is in the gap between the first line, whose bottom is 200, and the
    // second, whose top is 188. By height alone it would hit the line at x 300, which spans 186 to
    // 198, yet the mark has to take the two lower lines at x 100.
    const mark = document.draw("textHighlight", points([105, 193], [120, 166]));
    expect(mark.rectangles?.map(([corner]) => corner)).toEqual(points([100, 176], [100, 161]));
  });

  // At 90 degrees the page's y runs to the right on the screen and its x downwards. A box 20 wide
  // and 200 high on the page is then 200 wide on the screen, and the top edge of its text runs
  // level from (100, 100) to (300, 100).
  test("on a turned page, text stands upright and the handles follow the screen", async () => {
    const document = await openDocument();
    document.dispatch(rotate({ degrees: 90 }));
    const [ul, ur] = mapPoints(
      worldToDevice(standardPage, 1, 90),
      outlineOf(drawText(document, "Up", points([100, 100], [120, 300]))),
    );
    expect([ul, ur]).toEqual(points([100, 100], [300, 100]));
    // In the screen's right margin: the page is 792 wide there.
    for (const y of [700, 785]) {
      // Both points are the same, so the box has to get its size from the text. At y 785 only 7
      // are left to the edge of the screen, and still the note must end inside and be more than 40
      // wide.
      const note = outlineOf(drawText(document, "Agreed", points([100, y], [100, y])));
      const { ll, ur } = boxAround(mapPoints(worldToDevice(standardPage, 1, 90), note));
      expect(ur.x).toBeLessThan(792);
      expect(ur.x - ll.x).toBeGreaterThan(40);
    }
    const rectangle = document.draw("rectangle", box);
    // The screen's right handle pulls along the page's y. So the 50 counts, the 7 across it is
    // dropped, and the top goes from 150 to 200.
    edit(document, [rectangle], select.resizeSelection({ handle: "right", delta: { x: 7, y: 50 } }));
    expect(boundsOf(current(document, rectangle))).toEqual([100, 100, 200, 200]);
  });

  test("resizing keeps a turned rectangle's right angles and a text's letters", async () => {
    const document = await openDocument();
    const rectangle = document.draw("rectangle", box);
    edit(document, [rectangle], select.rotateSelection({ degrees: 30 }));
    edit(document, [rectangle], select.resizeSelection({ handle: "topRight", delta: { x: 80, y: 5 } }));
    // (a, b) and (c, d) are the directions of the rectangle's sides, and this sum is 0 while they
    // are at right angles. The defaults make it 2, so a markup without a matrix fails.
    const { a = 1, b = 1, c = 1, d = 1 } = current(document, rectangle).matrix ?? {};
    expect(a * c + b * d).toBeCloseTo(0);

    const text = drawText(document, "one two three\n\nfour");
    edit(document, [text], select.resizeSelection({ handle: "right", delta: { x: -50, y: 0 } }));
    // With the width down from 100 to 50 the first line wraps, while the typed breaks and the
    // empty line stay.
    expect([text, current(document, text)].map(linesOf)).toEqual([
      ["one two three", "", "four"],
      ["one two", "three", "", "four"],
    ]);
    // The box grows downwards from its top at 150. Its four lines take 4.5 times the font size
    // from before the resize, so the letters have kept their size.
    expect(boundsOf(current(document, text))[1]).toBeCloseTo(150 - 4.5 * fontSizeOf(text));
  });

  test("a text box that is left empty is never saved", async () => {
    const document = await openDocument();
    document.draw("text", box);
    await document.save();
    // The empty box is gone from the document as well, not just held back from the service.
    expect([document.all(), document.service.stored.size]).toEqual([[], 0]);
  });

  test("marks add up in the units and at the scale of their takeoff", async () => {
    const document = await openDocument();
    const marks = [
      document.draw("takeoffRectangle", points([0, 0], [72, 144])),
      document.draw("takeoffPolygon", points([0, 0], [72, 0], [0, 72])),
    ];
    // Both marks belong to one takeoff, which drawing them has added. The cast only tells
    // TypeScript that there is one; the next check makes sure that there are no more.
    const [definition, ...others] = document.all().filter(({ type }) => type === "takeoff") as [Markup];
    expect(others).toEqual([]);
    // At 72 units to the inch, the rectangle has 2 square inches and the triangle half a one. At
    // scale 24 an inch stands for 2 feet and a square inch for 4 ft², so 2.5 of them give 10.0
    // ft².
    expect(formatMeasurement({ ...definition, system: "imperial", units: "ft", scale: 24 }, marks)).toBe(
      "10.0 ft²",
    );
    // The circle is an inch across, which is 25.4 m at a scale of 1000, and π × 12.7² is 506.71.
    const circle = document.draw("takeoffEllipse", points([0, 0], [72, 72]));
    expect(formatMeasurement({ ...definition, units: "m", scale: 1000, precision: 2 }, [circle])).toBe(
      "506.71 m²",
    );

    // A line needs a takeoff that measures length, which the areas before didn't make. The new one
    // has to take over units, precision and scale from what is there.
    const ofPlan = { units: "m", precision: 3, scale: 100 };
    document.dispatch(updateMarkups([{ ...definition, ...ofPlan }]));
    document.draw("takeoffCount", path);
    document.draw("takeoffLine", points([0, 0], [72, 0]));
    expect(document.all().findLast(({ type }) => type === "takeoff")).toMatchObject({
      measureType: "length",
      ...ofPlan,
    });
  });
});

// A row has the pressed target, whether Ctrl is held, and the one call that should follow, with
// undefined for none.
test.each([
  ["a part selects its markup", "box-2", false, "setSelection"],
  ["a child with Ctrl toggles its group", "child", true, "addToOrRemoveFromSelection"],
  ["the box around several with Ctrl selects behind it", "link,box", true, "selectBehindSelectionBox"],
  ["a link with Ctrl opens it", "link", true, "open"],
  ["a script link with Ctrl does nothing", "script", true, undefined],
  ["nothing clears the selection", "", false, "clearSelection"],
])("a press on %s", (_, target, ctrlKey, expected) => {
  // Pads a readable name to 36 characters, the length of a UUID.
  const idOf = (name: string) => name.padEnd(36, "0");
  const markup = (name: string, fields?: Partial<Markup>) => ({
    id: idOf(name),
    type: "line",
    pid,
    ...fields,
  });
  const list = [
    markup("box"),
    markup("group", { markups: [markup("child")] }),
    markup("link", { hyperlink: "https://example.test/" }),
    markup("script", { hyperlink: "javascript:alert(1)" }),
  ];
  const calls: string[] = [];
  const known = { markups: byIdOf(list), isSelectable: () => true, setStartPoint() {} };
  // Members of known answer as they are, and a read of another name gives a function that notes
  // the name when it is called. So a wrong action of the tool shows up in calls instead of
  // throwing.
  const context = new Proxy(known, {
    get: (_, name: string) => Reflect.get(known, name) ?? (() => calls.push(name)),
  });
  // The same recorder serves as window, so that opening a link is noted as "open".
  vi.stubGlobal("window", context);
  const hit = { pagePid: pid, pageIndex: 0, point: { x: 0, y: 0 } };
  // Each name in the target becomes an id, while "-2" and the comma stay: "link,box" gives two ids
  // with a comma between them.
  selectionTool.start(
    { targetId: target.replace(/[a-z]+/g, idOf), ctrlKey },
    hit,
    context as unknown as SelectionContext,
  );
  expect(calls).toEqual(expected ? [expected] : []);
});

describe("loading and saving", () => {
  test("images are split off, and what the viewer doesn't know goes back unchanged", async () => {
    const service = new FakeMarkupService();
    const base = { source: "object-1", page: 0, createdTimeStamp: 1700000001 };
    // This is a record as the service stores it, and it hides the points that are also named box.
    // All its members, status included, must be there again after a save.
    const box = { ...base, id: "box", type: "rectangle", matrix: [1, 2, 3, 4, 5, 6], status: "accepted" };
    // Plain objects inherit a member named constructor, so a careless lookup by type would find
    // something that is no tool.
    for (const markup of [
      box,
      { ...base, id: "odd", type: "constructor" },
      { ...base, id: "data", type: "rasterData", urn: "u", dataImage: "AA" },
    ])
      service.stored.set(markup.id, markup);
    const document = await openDocument(service);
    // Two of the three records count as markups. The rasterData goes to the rasters, under its
    // urn.
    expect(document.actions).toContainEqual({ type: "app/EVENT", name: "markupsLoaded", detail: 2 });
    expect(Object.keys(markups.select(document.getState()).rasters)).toEqual(["u"]);
    // The service counts seconds, the viewer milliseconds. A stored matrix goes row by row: 1, 2,
    // 3 are a, c, e and 4, 5, 6 are b, d, f.
    expect(document.all()[0]).toMatchObject({
      index: 0,
      createdTimeStamp: 1700000001000,
      matrix: { a: 1, c: 2, e: 3, b: 4, d: 5, f: 6 },
    });
    document.dispatch(updateMarkups(document.all()));
    await document.save();
    expect(service.stored.get("box")).toMatchObject(box);
    expect(document.unsaved()).toEqual([]);
  });

  test("loading a page again keeps its unsaved changes", async () => {
    const document = await openDocument();
    const [kept, changed] = [document.draw("ellipse", box), document.draw("rectangle", box)];
    await document.save();
    document.dispatch(updateMarkups([{ ...changed, title: "Mine" }]));
    // The answer has a new title for both markups. It is made of copies, so the stored records
    // don't change.
    const theirs = [...document.service.stored.values()].map((markup) => ({
      ...markup,
      title: "Theirs",
      isDirty: false,
    }));
    document.service.intercept = () => ({ data: { markupsFiltering: theirs } });
    await loadMarkups(document.store, { pid, index: 0 });
    expect(document.service.requests.at(-1)?.data).toMatchObject({
      variables: { input: { filter: { pageRange: { first: 0, last: 0 } } } },
    });
    // Only the markup without unsaved changes takes the title from the service.
    expect([kept, changed].map((markup) => current(document, markup).title)).toEqual(["Theirs", "Mine"]);
  });

  // A redaction that can't be read weighs as much as a failed request, since an export without it
  // would show what it should hide.
  test.each([
    ["a failed request", () => Promise.reject("Service down")],
    ["GraphQL errors", () => ({ errors: [{ message: "Service down" }] })],
    [
      "a redaction without a page",
      () => ({ data: { markups: [{ id: "a", type: "redaction", rectangles: [] }] } }),
    ],
    [
      "an invalid redaction",
      () => ({ data: { markups: [{ id: "a", type: "redaction", page: 0, rectangles: [[{ x: "1" }]] }] } }),
    ],
  ])("after %s the user is told, and nothing is exported until the markups load", async (_, answer) => {
    // The intercept is in place before the document opens, so that its very first load fails.
    const service = Object.assign(new FakeMarkupService(), { intercept: answer as () => unknown });
    const document = await openDocument(service);
    expect(document.notifications()).toMatchObject([{ status: "error" }]);
    await expect(pictureOf(document)).rejects.toThrow("couldn't all be loaded");
    // The export loads again by itself: nothing else comes between the failure and this success.
    service.intercept = () => undefined;
    expect((await pictureOf(document)).redactions).toEqual([]);
  });

  test("markups that an expired token kept away load with the next one", async () => {
    const service = new FakeMarkupService();
    service.stored.set("a", { id: "a", type: "redaction", source: "object-1", page: 0 });
    service.intercept = () => Promise.reject("HTTP 401");
    const document = await openDocument(service);
    service.intercept = () => undefined;
    // The new headers alone start the load, and there is no promise to await, so the result is
    // polled.
    document.dispatch(setCustomHeaders({ headers: { authorization: "Bearer new" } }));
    await expect.poll(document.all).toMatchObject([{ type: "redaction" }]);
    expect(document.notifications()).toEqual([]);
  });

  test("a save that is asked for during another one follows it", async () => {
    const document = await openDocument();
    document.draw("line", box);
    // This isn't awaited, so the second line and the second request to save come while the first
    // save is under way.
    const first = document.save();
    document.draw("line", box);
    document.dispatch(saveMarkups());
    await first;
    await expect.poll(document.unsaved).toEqual([]);
  });

  test("a comment that isn't added yet counts as unsaved while its markup exists", async () => {
    const document = await openDocument();
    const line = document.draw("line", box);
    await document.save();
    document.dispatch(setCommentDraft({ id: line.id, draft: { kind: "reply", text: "Which" } }));
    expect(dirtyEvents(document)).toEqual([true, false, true]);
    document.dispatch(deleteMarkups({ markups: [line] }));
    await document.save();
    // A draft on a deleted markup no longer counts, or the last event would be missing.
    expect(dirtyEvents(document)).toEqual([true, false, true, false]);
  });

  test("a save takes along a comment that is still being typed", async () => {
    const document = await openDocument();
    const line = document.draw("line", box);
    document.dispatch(setCommentDraft({ id: line.id, draft: { kind: "reply", text: "Which" } }));
    await document.save();
    // The text was never added as a comment. The save has made a comment markup of it, and no
    // second save is needed.
    expect([...document.service.stored.values()].map(({ comment }) => comment)).toContain("Which");
    expect(dirtyEvents(document)).toEqual([true, false]);
  });

  // startSave with restores writes the line back to the service, while takeStored accepts what the
  // service has.
  test.each([
    ["restores it", () => startSave({ restores: true }), false, ["Which", "This"]],
    ["leaves it deleted", (markups: Markup[]) => takeStored({ markups }), true, []],
  ])(
    "a comment on a markup that someone else has deleted waits until the user %s",
    async (_, answer, isDeleted, comments) => {
      const [editor, other] = await openTwice((document) => document.draw("line", box));
      await commentOnFirst(editor, "Which");
      // The other has to know the first comment before the line is deleted, so that there is one
      // more to bring back than the comment typed later.
      await loadMarkups(other.store, { pid });
      edit(editor, editor.all().slice(0, 1), select.deleteSelected());
      await editor.save();

      // This save meets a line that is deleted at the service. It asks by a modal instead of
      // deciding, and the question names the line alone, not its comments.
      await commentOnFirst(other, "This");
      expect(modals.select(other.getState())[restoreModal]).toBe(true);
      const asked = selectDeletedElsewhere(other.getState());
      expect(asked.map(({ type }) => type)).toEqual(["line"]);

      other.dispatch(answer(asked));
      await expect.poll(other.unsaved).toEqual([]);
      const stored = [...editor.service.stored.values()];
      expect(stored.find(({ type }) => type === "line")?.deleted).toBe(isDeleted);
      // A deleted markup stays in the store of the service with a flag, so comments count only
      // without it.
      expect(stored.flatMap(({ comment, deleted }) => (comment && !deleted ? comment : []))).toEqual(
        comments,
      );
    },
  );

  test("a markup that someone else has commented on meanwhile isn't deleted, nor are its comments", async () => {
    const [editor, other] = await openTwice((document) => document.draw("line", box));
    await commentOnFirst(editor, "Which");
    // From here on the other knows of one comment, and the next one is written behind its back.
    await loadMarkups(other.store, { pid });
    await commentOnFirst(editor, "This");
    edit(other, other.all().slice(0, 1), select.deleteSelected());
    await other.save();
    expect([...editor.service.stored.values()].filter(({ deleted }) => deleted)).toEqual([]);
    // The delete is given up as a whole, and the other's document has the line again with both
    // comments.
    expect(other.all().map(({ type }) => type)).toEqual(["line", "comment", "comment"]);
  });

  test.each([
    ["restores it", () => startSave({ restores: true }), false],
    ["leaves it deleted", (markups: Markup[]) => takeStored({ markups }), true],
  ])(
    "a markup that someone else has deleted isn't saved again until the user %s",
    async (_, answer, isDeleted) => {
      const [editor, other] = [await openDocument(), await openDocument()];
      // Each document was opened with a service of its own. Passing the other's requests on makes
      // both work on what the editor's service stores.
      other.service.intercept = (request) => editor.service.client(request);
      const line = editor.draw("line", box);
      await editor.save();
      await other.save();
      await loadMarkups(other.store, { pid });
      edit(editor, [line], select.deleteSelected());
      await editor.save();

      other.dispatch(updateMarkups([{ ...current(other, line), title: "Mine" }]));
      // This line is new and goes through in the same save, while the deleted one has to wait for
      // the answer.
      const added = other.draw("line", box);
      await other.save();
      expect(modals.select(other.getState())[restoreModal]).toBe(true);
      const stored = (markup: Markup) => editor.service.stored.get(markup.id)?.deleted;
      expect([stored(line), stored(added)]).toEqual([true, false]);

      other.dispatch(answer(selectDeletedElsewhere(other.getState())));
      await expect.poll(other.unsaved).toEqual([]);
      // If the line stays deleted, it leaves the other's document too, which then has just the
      // added one.
      expect([stored(line), other.all().length]).toEqual([isDeleted, isDeleted ? 1 : 2]);
    },
  );

  // The two changes touch different members and so can be joined. In the second row the move takes
  // the line's y from 100 and 150 to 150 and 200.
  test.each([
    [
      "other members of a markup",
      "rectangle" as const,
      (markup: Markup) => ({ ...markup, title: "Theirs" }),
      (markup: Markup) => ({ ...markup, strokeColor: "#0000ff" }),
      { title: "Theirs", strokeColor: "#0000ff" },
    ],
    [
      "its place and its looks",
      "line" as const,
      (markup: Markup) => toolOf("line").translate?.(markup, { x: 0, y: 50 }) ?? markup,
      (markup: Markup) => ({ ...markup, strokeStyle: "dot" }),
      { points: points([100, 150], [200, 200]), strokeStyle: "dot" },
    ],
  ])("two people who change %s both have their way", async (_, tool, first, second, expected) => {
    const [editor, other] = await openTwice((document) => document.draw(tool, box));
    // The second person saves without having loaded the first change, so the save itself has to
    // find it and join the two.
    for (const [document, change] of [
      [editor, first],
      [other, second],
    ] as const) {
      document.dispatch(updateMarkups(document.all().map(change)));
      await document.save();
    }
    expect(other.all()).toMatchObject([expected]);
    expect((await openDocument(editor.service)).all()).toMatchObject([expected]);
  });

  test("a redaction that two people move, or one of them deletes, covers what either does", async () => {
    const [editor, other] = await openTwice((document) => document.draw("redactionArea", box));
    const move = async (document: typeof editor, x: number, y: number) => {
      edit(document, document.all(), select.translateSelection({ delta: { x, y } }));
      await document.save();
    };
    // Both moves start from the corner (100, 100): one goes to (100, 300), the other to (300,
    // 100). Neither replaces the other, so two places are covered afterwards.
    await move(editor, 0, 200);
    await move(other, 200, 0);
    const covered = async (document: typeof editor) =>
      (await pictureOf(document)).redactions.map(({ llx, lly }) => [llx, lly]);
    expect(await covered(other)).toEqual(
      expect.arrayContaining([
        [100, 300],
        [300, 100],
      ]),
    );

    // The editor loads before the other's next move and so deletes a state that is out of date.
    // The delete gives way, and both redactions stay.
    await loadMarkups(editor.store, { pid });
    await move(other, 50, 0);
    edit(editor, editor.all(), select.deleteSelected());
    await editor.save();
    expect(await covered(editor)).toEqual(await covered(other));
    expect(await covered(editor)).toHaveLength(2);
  });

  test("nothing is saved while what others have changed can't be read", async () => {
    const document = await openDocument();
    document.draw("line", box);
    // Saves would go through, but all other requests fail. A save first reads what others have
    // changed and must not write without that, or it could overwrite their work.
    document.service.intercept = (request) => (isSave(request) ? undefined : Promise.reject("Service down"));
    await document.save();
    expect([document.service.stored.size, document.unsaved().length]).toEqual([0, 1]);
  });

  test("what is invalid, is refused, lacks its image or changes during the save stays unsaved", async () => {
    const document = await openDocument();
    document.dispatch(addRaster(image));
    // The line has no name because it is the one that gets saved.
    const [, refused, changed] = [
      document.draw("line", box),
      document.draw("ellipse", box),
      document.draw("rectangle", box),
    ];
    const picture = document.draw("raster", box, { rasterUri: image.uri });
    // NaN has no form in JSON, where it would turn into null.
    const invalid = document.draw("polyline", box, { strokeWidth: Number.NaN });
    // With its rasterData refused, the raster would point to an image that isn't stored, so it is
    // held back as well.
    document.service.refuses = ({ type }) => type === "ellipse" || type === "rasterData";
    // The rectangle changes with each request, so the store has a newer state than the one that
    // was sent when the answer comes.
    document.service.intercept = () => document.dispatch(updateMarkups([{ ...changed, title: "Late" }]));
    await document.save();
    expect(document.unsaved().map(({ id }) => id)).toEqual([refused.id, changed.id, picture.id, invalid.id]);
    expect(document.notifications()).toMatchObject([{ status: "error", details: "Refused" }]);
    expect(dirtyEvents(document)).toEqual([true]);
  });

  test("after a lost answer, the next save stores nothing twice and deletes what has arrived", async () => {
    const document = await openDocument();
    const { service } = document;
    document.dispatch(addRaster(image));
    document.draw("raster", box, { rasterUri: image.uri });
    const line = document.draw("line", box);
    // The save arrives, but its answer is lost. The intercept takes itself out first, so that the
    // request it passes on, and those after it, get the fake's own answers.
    service.intercept = async (request) => {
      if (!isSave(request)) return;
      service.intercept = () => undefined;
      await service.client(request);
      throw "Connection lost";
    };
    await document.save();
    // The image, the raster and the line are stored. The unsaved list has only the two markups,
    // not the image.
    expect([service.stored.size, document.unsaved().length]).toEqual([3, 2]);
    edit(document, [line], select.deleteSelected());
    await document.save();
    // Had the viewer taken the line for one that never arrived, it would have dropped it here and
    // left it at the service.
    expect([service.stored.size, service.stored.get(line.id)?.deleted]).toEqual([3, true]);
    expect(document.notifications()).toMatchObject([{ status: "success" }]);
  });

  // When others have changed a redaction, its places add up. The viewer's own save, which may have
  // arrived without an answer, must not be taken for such a change, or the old place at (100, 100)
  // would stay covered too.
  test.each([
    ["never arrives", false],
    ["arrives, but isn't confirmed", true],
  ])("a redaction stays where it was moved to if the save %s", async (_, arrives) => {
    const document = await openDocument();
    const { service } = document;
    document.draw("redactionArea", box);
    await document.save();
    const place = async () => (await pictureOf(document)).redactions.map(({ llx, lly }) => [llx, lly]);
    const move = async () => {
      edit(document, document.all(), select.translateSelection({ delta: { x: 0, y: 200 } }));
      await document.save();
    };
    service.intercept = async (request) => {
      if (!isSave(request)) return;
      service.intercept = () => undefined;
      if (arrives) await service.client(request);
      throw "Connection lost";
    };
    await move();
    await document.save();
    expect(document.unsaved()).toEqual([]);
    expect((await openDocument(service)).all()).toMatchObject([{ points: document.all()[0]?.points }]);
    expect(await place()).toEqual([[100, 300]]);
    await move();
    expect(await place()).toEqual([[100, 500]]);
  });

  test("a publication that is added again loads its new source, and each markup stays in its own", async () => {
    const document = await openDocument();
    const { service, dispatch, getState } = document;
    document.draw("line", box);
    await document.save();
    // Put straight into the service under another source, so that only a load can bring it in.
    service.stored.set("other", { id: "other", type: "line", source: "object-2", page: 0, points: box });
    const publication = selectPublication(getState(), pid) ?? expect.unreachable();
    // The id is the same but the markupId is new, which has to start a load of the new source
    // while the first line stays.
    dispatch(addPublication({ publication: { ...publication, markupId: "object-2" } }));
    await expect.poll(document.all).toHaveLength(2);
    dispatch(updateMarkups(document.all()));
    await document.save();
    expect([...service.stored.values()].map(({ source }) => source)).toEqual(["object-1", "object-2"]);
  });

  test("markups of other programs show and redact, and an invalid one is reported", async () => {
    const service = new FakeMarkupService();
    const area = points([10, 10], [30, 10], [30, 20], [10, 20]);
    // The group's matrix doubles and then adds 100 to x. So x 10 to 30 becomes 120 to 160, and y
    // 10 to 20 becomes 20 to 40. The export has to find the redaction inside the group and place
    // it there.
    const redaction = { id: "child", type: "redaction", rectangles: [area] };
    for (const markup of [
      { id: "note", type: "text", version: "1-1-0", text: "Newer", size: 0.1, points: area },
      { id: "line", type: "polyline", points: box, stroke: { color: "#0000ff" } },
      { id: "group", type: "group", matrix: [2, 0, 100, 0, 2, 0], markups: [redaction] },
      { id: "broken", type: "polygon", points: [null] },
    ])
      service.stored.set(markup.id, { ...markup, source: "object-1", page: 0 });
    const document = await openDocument(service);
    const { overlay, redactions } = await pictureOf(document);
    // The note names no color and is drawn in solid black, and the polyline takes its color from
    // stroke. The two must come in the order of the records.
    expect(overlay).toMatch(/fill="#000000" fill-opacity="1".*>Newer<.*stroke="#0000ff"/);
    expect(redactions).toMatchObject([{ llx: 120, lly: 20, urx: 160, ury: 40 }]);
    expect(document.notifications()).toMatchObject([{ status: "warning" }]);
  });

  // A save goes out in parts of 500, so the messages count down what is left: 1200, 700, 200.
  test.each([
    ["goes on to the end", 0, ["1200", "700", "200"], 0],
    ["stops when it is canceled", 2, ["1200", "700"], 200],
  ])("a save of 1200 markups %s", async (_, cancelAt, totals, left) => {
    const document = await openDocument();
    const many = Array.from({ length: 1200 }, () => ({
      ...newMarkup(document.getState(), "line", firstPage),
      points: box,
    }));
    document.dispatch(addMarkups({ markups: many }));
    const shown: string[] = [];
    document.service.intercept = (request) => {
      if (!isSave(request)) return;
      // push returns the new length, so cancelAt is the number of the save request at which to
      // cancel, and 0 never comes up. Of the message only the digits are kept.
      if (shown.push(document.notifications()[0]?.message.replace(/\D/g, "") ?? "") === cancelAt)
        document.dispatch(cancelLongOperation());
    };
    await document.save();
    // The part that is under way when the user cancels still counts as saved, so 200 are left and
    // not 700.
    expect([shown, document.unsaved().length, ui.select(document.getState()).longOperation]).toEqual([
      totals,
      left,
      undefined,
    ]);
    expect(document.notifications().map(({ status }) => status)).toEqual(left ? [] : ["success"]);
    // The host hears of one save, which ends after its markups count as saved.
    expect(eventsOf(document, "markupsDirty", "markupsSaving")).toEqual([
      "markupsDirty true",
      "markupsSaving true",
      ...(left ? [] : ["markupsDirty false"]),
      "markupsSaving false",
    ]);
  });
});

describe("redaction", () => {
  test("a search covers every hit, and the export removes it all, also under a peek", async () => {
    const document = await openDocument();
    const boxes = [10, 50, 90].map((llx) => ({ llx, lly: 700, urx: llx + 30, ury: 712 }));
    document.service.intercept = () => [
      { pageIndex: 0, highlights: boxes.slice(0, 2).map(quadOfBox) },
      { pageIndex: 1, highlights: boxes.slice(2).map(quadOfBox) },
    ];
    document.dispatch(activateTool({ toolData: { tool: "redaction", props: { reasons: ["A&B"] } } }));
    // The second search finds the same, which is redacted once.
    await redactSearchTerm(document.store, "A&B", pid);
    await redactSearchTerm(document.store, "A&B", pid);
    // The & of the term has to be encoded, or it would end the parameter.
    expect(document.service.requests.at(-1)?.url).toContain("/text?term=A%26B&");
    document.service.intercept = () => undefined;
    // Each page gets one redaction, with a rectangle for each hit on it.
    expect(document.all().map(({ index, rectangles }) => [index, rectangles?.length])).toEqual([
      [0, 2],
      [1, 1],
    ]);

    // The peek overlaps the first hit, at x 10 to 40 and y 700 to 712, and is kept in that page's
    // redaction. It must leave no hole in the export.
    document.draw("peekRectangle", points([0, 690], [30, 720]));
    expect(document.all().map(({ peeks }) => peeks?.length)).toEqual([1, 0]);
    // The drag goes from the upper right to the lower left, and "url(x)" is no color. The export
    // still gets a box with its corners in order, in black.
    document.draw("redactionArea", points([200, 150], [100, 100]), { redactionColor: "url(x)" });
    const { redactions, redactionOverlay } = await pictureOf(document);
    expect(redactions).toEqual(
      [...boxes.slice(0, 2), { llx: 100, lly: 100, urx: 200, ury: 150 }].map((area) => ({
        ...area,
        color: "#000000",
      })),
    );
    expect(redactionOverlay).toContain("A&#38;B");
    expect(redactionOverlay).not.toContain("mask");
  });

  test("an export holds back all that is redacted at the service, whatever this viewer has loaded or changed", async () => {
    const [editor, viewer] = [await openDocument(), await openDocument()];
    viewer.service.intercept = (request) => editor.service.client(request);
    const redact = (...area: [number, number][]) => editor.draw("redactionArea", points(...area));
    const exported = async (id = pid) =>
      (await markupsForExport(viewer.store, id))({ ...firstPage, pid: id }).redactions.map(({ llx }) => llx);

    const first = redact([100, 150], [200, 100]);
    await editor.save();
    // The viewer hasn't loaded the redaction, so the export has to fetch it itself.
    expect(viewer.all()).toEqual([]);
    expect(await exported()).toEqual([100]);

    // Changes that aren't saved take nothing back, and neither do those of others.
    viewer.dispatch(deleteMarkups({ markups: viewer.all() }));
    edit(editor, [first], select.translateSelection({ delta: { x: 50, y: 0 } }));
    await editor.save();
    // all() is read before the export runs. The redaction is deleted only in the viewer's store
    // and is exported all the same, at its new left edge of 150.
    expect([viewer.all(), await exported()]).toEqual([[], [150]]);
    // One that others have moved since it was deleted here stays.
    expect(viewer.all()).toHaveLength(1);

    // A second document with the same markups takes none from the first.
    const opened = selectPublication(viewer.getState(), pid) ?? expect.unreachable();
    viewer.dispatch(addPublication({ publication: { ...opened, id: "second" } }));
    redact([300, 150], [400, 100]);
    await editor.save();
    expect([await exported("second"), await exported()]).toEqual([
      [150, 300],
      [150, 300],
    ]);
    expect(selectPageMarkups(viewer.getState(), firstPage)).toHaveLength(2);

    // A document that closes takes its markups along, but not from an export that has begun.
    const begun = await markupsForExport(viewer.store, pid);
    for (const closed of ["second", pid]) viewer.dispatch(removePublication({ pid: closed }));
    // The publication is gone from the store by now, so the function must hold all that it draws.
    expect(begun(firstPage).redactions).toHaveLength(2);
    viewer.dispatch(addPublication({ publication: opened }));

    viewer.service.intercept = () => Promise.reject("Service down");
    await expect(exported()).rejects.toThrow("couldn't all be loaded");
  });

  // In each case nothing is redacted and one message says so. A search without a hit is told as
  // well, or the user might take the term for redacted.
  test.each([
    ["fails", () => Promise.reject("Service down"), { status: "error", details: "Service down" }],
    ["gets no list", () => "<html>", { status: "error" }],
    ["finds nothing", () => [], { status: "warning", message: 'Nothing matches "lease".' }],
  ])("a search that %s is reported", async (_, answer, expected) => {
    const document = await openDocument();
    document.service.intercept = answer;
    await redactSearchTerm(document.store, "lease", pid);
    expect([document.all(), document.notifications()]).toMatchObject([[], [expected]]);
  });

  test("an export that waits for matches to be redacted fails with their search, and can be repeated", async () => {
    const document = await openDocument();
    document.service.intercept = ({ url }) =>
      url.includes("/text?") ? Promise.reject("Service down") : undefined;
    // The search isn't awaited, so the export begins while it runs. The export has to wait for it,
    // since the matches would be missing from the picture.
    const search = redactSearchTerm(document.store, "lease", pid);
    await expect(pictureOf(document)).rejects.toThrow("Nothing was redacted");
    // The search reports its failure by a message and doesn't reject, or this would throw.
    await search;
    expect((await pictureOf(document)).redactions).toEqual([]);
  });

  test("a search can be canceled, which is told, also to an export that waits for it", async () => {
    const document = await openDocument();
    // The search never ends by itself and rejects only once its signal is aborted.
    document.service.intercept = ({ url, signal }) =>
      url.includes("/text?")
        ? new Promise((_, reject) => signal?.addEventListener("abort", () => reject(signal.reason)))
        : undefined;
    const search = redactSearchTerm(document.store, "lease", pid);
    // This is set up before the cancel, so that the rejection finds a handler. Awaiting it here
    // would hang, as nothing has been canceled yet.
    const exported = expect(pictureOf(document)).rejects.toThrow("canceled");
    const [progress] = document.notifications();
    document.dispatch(progress?.cancelOpAction ?? expect.unreachable());
    await Promise.all([search, exported]);
    expect(document.notifications()).toMatchObject([{ status: "warning" }]);
  });

  const rent = { llx: 100, lly: 200, urx: 140, ury: 212 };
  // The service's answer isn't taken at its word. A hit at x 120 to 160 covers "nt d" and leaves
  // the first two letters of "rent" readable, which must not be told as a success.
  test.each([
    ["is covered", [rent], "success"],
    ["was missed", [], "warning"],
    ["lies beside its redaction", [{ ...rent, llx: 120, urx: 160 }], "warning"],
  ])("the pages are read again, and a term that %s is told", async (_, places, status) => {
    const document = await openDocument();
    document.service.intercept = ({ url }) =>
      url.includes("/text?")
        ? places.map((place) => ({ pageIndex: 0, highlights: [quadOfBox(place)] }))
        : undefined;
    await redactSearchTerm(document.store, "rent", pid);
    const message = status === "success" ? /Redacted matches/ : /may still be readable on these pages: 1\./;
    expect(document.notifications()).toMatchObject([{ status, message: expect.stringMatching(message) }]);
    const signal = document.store.documentSignal();
    // The terms are read from the text that the redactions cover, not from what was searched for.
    // Without a redaction the list is empty.
    expect(await redactedTerms(document.store, pid, signal)).toEqual(
      places.includes(rent) ? ["rent"] : places.map(() => "nt d"),
    );
  });

  test("a note that shows the term is told, until a redaction covers it", async () => {
    const document = await openDocument();
    // The service finds nothing, as the term stands in a markup, where the viewer has to look
    // itself.
    document.service.intercept = ({ url }) => (url.includes("/text?") ? [] : undefined);
    const messages = () => document.notifications().map(({ message }) => message);
    const { ll, ur } = boxAround(outlineOf(drawText(document, "Ask Ms Hoffmann")));
    await redactSearchTerm(document.store, "Hoffmann", pid);
    expect(messages()).toEqual([expect.stringContaining("these pages: 1.")]);
    document.draw("redactionArea", [
      { x: ll.x - 5, y: ll.y - 5 },
      { x: ur.x + 5, y: ur.y + 5 },
    ]);
    await redactSearchTerm(document.store, "Hoffmann", pid);
    // The new message takes the place of the warning, so the list has just this one.
    expect(messages()).toEqual(['Nothing matches "Hoffmann".']);
  });

  test("what the search misses is redacted where it is surely the term, also in an export that begins meanwhile", async () => {
    const document = await openDocument();
    const text = "DDuuee";
    // Each letter of the term stands twice in this text, from x 0 to 60, and the service doesn't
    // find it. The redaction has to reach from the first D to the last e.
    const quads = [...text].map((_, n) => quadOfBox({ llx: 10 * n, lly: 200, urx: 10 * n + 10, ury: 212 }));
    document.dispatch(setPageText({ pid, index: 0, text: { text, quads } }));
    document.service.intercept = ({ url }) => (url.includes("/text?") ? [] : undefined);
    const search = redactSearchTerm(document.store, "Due", pid);
    // The search is still running here, so its redaction is in the picture only if the export
    // waits for it.
    const { redactions } = await pictureOf(document);
    await search;
    expect(document.notifications()).toMatchObject([{ status: "success" }]);
    expect(redactions).toMatchObject([{ llx: 0, lly: 200, urx: 60, ury: 212 }]);
  });

  test("of a long publication, only the pages are read again that may still show the term", async () => {
    const document = await openDocument();
    const opened = selectPublication(document.getState(), pid) ?? expect.unreachable();
    document.dispatch(addPublication({ publication: { ...opened, pageCount: 500 } }));
    const urls: string[] = [];
    document.service.intercept = ({ url }) => {
      urls.push(url);
      if (!url.includes("/text?")) return undefined;
      // Only the search by regular expression has a hit, on the first page, so that page alone may
      // still show the term.
      return url.includes("regularExpression=true") ? [{ pageIndex: 0, highlights: [quadOfBox(rent)] }] : [];
    };
    await redactSearchTerm(document.store, "rent", pid);
    expect(document.notifications()).toMatchObject([{ message: expect.stringContaining("pages: 1.") }]);
    // Two requests do for 500 pages; there is none for each page.
    expect(urls).toHaveLength(2);

    // A term may go on on the next page.
    for (const [index, text] of ["Ms Anna", "Hoffmann left"].entries()) {
      const quads = [...text].map((_, n) => quadOfBox({ llx: 10 * n, lly: 0, urx: 10 * n + 10, ury: 12 }));
      document.dispatch(setPageText({ pid, index, text: { text, quads } }));
    }
    await redactSearchTerm(document.store, "Anna Hoffmann", pid);
    // The first message stays in the list, and {} matches it whatever it says.
    expect(document.notifications()).toMatchObject([{}, { message: expect.stringContaining("pages: 1.") }]);
  });
});

describe("groups, comments and stamps", () => {
  test("a group scales as one, survives a save, and hands its comments on", async () => {
    const document = await openDocument();
    const { dispatch, getState, all } = document;
    const parts = [document.draw("rectangle", box), document.draw("line", points([200, 150], [300, 200]))];
    const comment = newComment(getState(), parts[1] as Markup, "Why?");
    // The reply is added before the comment it answers, so the order in the list can't be what
    // ties them together.
    dispatch(addMarkups({ markups: [newComment(getState(), comment, "Because"), comment] }));
    dispatch(select.selectPolygon({ pid, index: 0, polygon: points([0, 0], [250, 250]) }));
    dispatch(select.groupSelected({ toolProperties: {} }));
    // The group is 200 by 100 and grows by as much again, so everything in it doubles.
    edit(
      document,
      all().slice(-1),
      select.resizeSelection({ handle: "topRight", delta: { x: 200, y: 100 } }),
    );
    await document.save();

    const reopened = await openDocument(document.service);
    // Searching is blind to case. A hit in a comment gives the markup that has the comment, which
    // is the group here.
    const hits = () =>
      markupSearchHits(markups.select(reopened.getState()).byId, (markup) => mentions(markup, "BECAUSE"), [
        firstPage,
      ]);
    expect(hits().map(({ type }) => type)).toEqual(["group"]);
    expect(threadsOf(hits()[0]?.comments ?? [])).toMatchObject([
      { comment: "Why?", replies: [{ comment: "Because", path: "0.0" }] },
    ]);
    // Without the g elements and the ids, the shapes of a group can be compared as text with those
    // of its former parts.
    const shapesOf = async () => (await pictureOf(reopened)).overlay.replace(/<\/?g[^>]*>| id="[^"]*"/g, "");
    const grouped = await shapesOf();
    // The stroke doubles too: 0.002 of the page height of 792 is 1.584, and twice that is 3.168.
    expect(grouped).toContain(`stroke-width="${2 * 0.002 * 792}"`);
    edit(reopened, hits(), select.ungroupSelected());
    expect(await shapesOf()).toBe(grouped);
    expect(
      reopened
        .all()
        .filter(({ groupable }) => groupable)
        .map(boundsOf),
    ).toEqual([
      [100, 100, 300, 200],
      [300, 200, 500, 300],
    ]);
    // The comment was made on the line, but the rectangle has it once the group is taken apart. So
    // the rectangle is deleted along with the comments, and the line is left.
    edit(reopened, hits(), select.deleteSelected());
    expect(reopened.all().map(({ type }) => type)).toEqual(["line"]);
  });

  test("two people who edit a stamp's name and its drawing both have their way", async () => {
    const maker = await openDocument();
    beginStamp(maker.store);
    maker.draw("rectangle", box);
    maker.dispatch(setStampName({ stampName: "Seen" }));
    await saveStamp(maker.store);

    const people = [await openDocument(maker.service), await openDocument(maker.service)] as const;
    let stampName = "";
    const rename = ({ dispatch }: Document) => dispatch(setStampName({ stampName }));
    const draw = (document: Document) => void document.draw("ellipse", box);
    // The second round swaps the two, so that either change is once the first to be saved and once
    // the last.
    for (const [count, edits] of [
      [rename, draw],
      [draw, rename],
    ].entries()) {
      stampName = `Checked ${count}`;
      // Both people begin from the same stored stamp before either of them saves.
      for (const { store } of people) {
        await loadStamps(store);
        beginStamp(store, Object.values(stamps.select(store.getState()).byId)[0]);
      }
      for (const [index, document] of people.entries()) {
        edits[index]?.(document);
        await saveStamp(document.store);
      }
      const stored = [...maker.service.stored.values()];
      expect(stored).toMatchObject([{ stampName }]);
      // To the maker's rectangle each round adds one ellipse, which makes 2 and then 3.
      expect(stored[0]?.markups).toHaveLength(count + 2);
    }
  });

  test("a stamp's text that was drawn to wrap in a frame stays in it", async () => {
    const document = await openDocument();
    const { store, dispatch } = document;
    beginStamp(store);
    const frame = points([90, 100], [190, 180]);
    document.draw("rectangle", frame);
    drawText(document, "{user} on page {page} of {pages}", frame);
    dispatch(setStampName({ stampName: "Seen" }));
    await saveStamp(store);
    await loadStamps(store);
    const stamp = Object.values(stamps.select(store.getState()).byId)[0];
    dispatch(activateTool({ toolData: { tool: "stamp", stamp } }));
    document.drag(points([300, 300]));
    // The frame of 100 by 80 is centered on the click. Filled-in text that stuck out of it would
    // make these bounds larger.
    expect(boundsOf(document.all().at(-1) as Markup)).toEqual([250, 260, 350, 340]);

    dispatch(activateTool({ toolData: { tool: "stamp", stamp } }));
    document.drag(points([600, 10]));
    // Centered on the click, the stamp would reach from x 550 to 650 and from y -30 to 50. It is
    // pushed in until it is 4 away from the right and the bottom edge of the page.
    expect(boundsOf(document.all().at(-1) as Markup)).toEqual([508, 4, 608, 84]);
  });

  test("a stamp keeps its printed size on a larger page, and its placeholders while it is edited", async () => {
    const large = { width: 1224, height: 1584 };
    const maker = await openDocument();
    beginStamp(maker.store);
    maker.draw("rectangle", points([90, 100], [306, 160]), { tags: ["legal"] });
    const text = drawText(maker, "{user} on page {page}");
    maker.dispatch(setStampName({ stampName: "Seen" }));
    // The drawing of a stamp isn't listed among the unsaved markups, but the host still hears of
    // it through markupsDirty.
    expect(maker.unsaved()).toEqual([]);
    await saveStamp(maker.store);
    expect([maker.all(), dirtyEvents(maker)]).toEqual([[], [true, false]]);

    const user = await openDocument(maker.service, [large, large]);
    await loadStamps(user.store);
    const templates = () => Object.values(stamps.select(user.getState()).byId);
    const place = () => {
      user.dispatch(activateTool({ toolData: { tool: "stamp", stamp: templates()[0] } }));
      user.drag(points([500, 500]), 1);
      return user.all().at(-1) as Markup;
    };
    const stamp = place();
    const [frame, label] = stamp.markups as [Markup, Markup];
    // The stamp is 216 by 60 as it was drawn, though this page is twice as wide and high.
    expect(boundsOf(stamp)).toEqual([392, 470, 608, 530]);
    // Placing the stamp fills in the user and the page, which is counted from 1. The tag was given
    // with the rectangle, and the label has it as well.
    expect([label.text, linesOf(label).length, label.tags]).toEqual(["ada on page 2", 1, ["legal"]]);
    expect(fontSizeOf(label) * scaleOf(stamp.matrix ?? view.worldToDeviceMatrix)).toBeCloseTo(
      fontSizeOf(text),
    );
    expect([frame.pageExtents, frame.strokeWidth]).toEqual([boxOfSize(large), 0.1]);

    beginStamp(user.store);
    expect(selectDraftMarkups(user.getState())).toEqual([]);

    user.dispatch(rotate({ degrees: 90, page: firstPage }));
    beginStamp(user.store, templates()[0]);
    expect(user.all().at(-1)?.text).toBe("{user} on page {page}");
    // The width is in inches: 6 are 432 units, twice the 216 from before, so the height goes from
    // 60 to 120.
    user.dispatch(setStampWidth({ stampWidth: "6" }));
    await saveStamp(user.store);
    // Saving an edited stamp replaces it, so there is still one template.
    expect([templates().length, boundsOf(place())]).toEqual([1, [284, 440, 716, 560]]);
    await deleteStamp(user.store, templates()[0] as Markup);
    await loadStamps(user.store);
    expect(templates()).toEqual([]);
  });
});
