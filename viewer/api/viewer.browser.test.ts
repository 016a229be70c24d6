/*
 * Drives a whole viewer in a real browser, through its handle and through the buttons and keys
 * that a reader uses, and checks what then stands on the page. Each test starts with a new element
 * and a new viewer, and with a `fetch` that records requests to the fake host and answers them
 * itself. A test reassigns `answer` to change what the service says, even halfway through. Drawing
 * and loading go on after a method of the handle has returned, so most expectations poll until
 * they hold.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { fileToBase64 } from "#base/file";
import { newId } from "#base/id";
import hebrew from "#locales/viewer.he.json";
import { quadOfBox, quadsOfRange, readPageText } from "#viewer/services";
import type { ViewerLayout } from "#viewer/store";
import { answerArtifact, host, pageText, recordOf } from "../testing/fake-service.ts";
import { cyrillicPdf, helveticaPdf, smallPhoto, smallTiff, twoPagePdf } from "../testing/files.ts";
import { ViewerEntry } from "./entry.tsx";
import type { ViewerHandle } from "./handle.ts";

let viewer: ViewerHandle;
let element: HTMLElement;
/**
 * Requests to the fake host in the order they were sent. Those to other addresses aren't recorded.
 */
let requests: { url: string; headers: Record<string, string>; body?: string }[];
/** Answers before the fake service does. */
let answer: (url: string, method: string) => Response | Promise<Response> | undefined;

/**
 * The document "new" differs from the others in one word, 135 in place of 120. The comparisons
 * build on that, and so does the saved redaction, which covers 120.
 */
const linesOf = (id: string, index: number) => [
  `Page ${index + 1}`,
  `A&B pays ${id === "new" ? 135 : 120} a month`,
];

beforeEach(async () => {
  await page.viewport(1200, 700);
  requests = [];
  answer = () => undefined;
  // Kept before the stub replaces it, because blob and data addresses and the browser's own files
  // still have to be fetched.
  const realFetch = fetch;
  vi.stubGlobal("vLogger", { info() {}, warn() {}, error() {} });
  vi.stubGlobal(
    "fetch",
    async (url: string, init: RequestInit & { headers: Record<string, string>; body?: string }) => {
      if (!url.startsWith(host)) return realFetch(url, init);
      requests.push({ url, headers: init.headers, body: init.body });
      // The test's own answer comes first, then the artifacts of the fake service. What neither
      // knows gets a 503 with "Service is down", a text that several tests expect to see again.
      return (
        answer(url, init.method ?? "") ??
        answerArtifact(url, linesOf) ??
        Response.json({ message: "Service is down" }, { status: 503 })
      );
    },
  );
  element = document.body.appendChild(document.createElement("div"));
  element.id = "ny-view-root";
  // The element fills a window of fixed size, so the number of pages in view doesn't depend on the
  // machine that runs the tests.
  element.style.cssText = "position: fixed; inset: 0";
  viewer = ViewerEntry({ isolated: true, options: { searchHost: host, publishingHost: host } });
  viewer.setHttpHeaders({ Authorization: "Bearer token" });
});

afterEach(() => {
  // The viewer goes first, while its element and the stubbed `fetch` are still there for whatever
  // it does as it closes.
  viewer.clearViewer(true);
  element.remove();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * The viewer draws inside a shadow root, which a query on the document doesn't enter. Before it
 * has rendered the list is empty, so a poll can begin early.
 */
const all = (selector: string) => [
  ...(element.firstElementChild?.shadowRoot?.querySelectorAll<HTMLElement>(selector) ?? []),
];
const find = (selector: string) => vi.waitUntil(() => all(selector)[0], 20_000);
/**
 * Each page's drawing has a shadow root of its own within that of the viewer, hence the two waits.
 * The index counts from 0.
 */
const drawingOf = async (index: number) => {
  const frame = await find(`[data-page-index="${index}"] .qv-SvgPage`);
  return vi.waitUntil(() => frame.shadowRoot?.querySelector("svg"), 20_000);
};
const click = (name: string) => page.getByRole("button", { name, exact: true }).click();
/**
 * Turns "RotateButton ExportButton" into two layout entries, one for each name.
 */
const slots = (names: string) => names.split(" ").map((component) => ({ component }));
/**
 * The field counts from 1 and holds text, so the page with the index 200 reads "201".
 */
const pageNumber = () => (all(".qv-ny-page-selector input")[0] as HTMLInputElement).value;
/**
 * In window coordinates, so places inside different shadow roots and drawings can be compared with
 * each other.
 */
const middleOf = (shown: Element) => {
  const { left, top, width, height } = shown.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
};
const distance = (one: { x: number; y: number }, other: typeof one) =>
  Math.hypot(one.x - other.x, one.y - other.y);

/**
 * Has to be called before the step that raises the event. The array it returns goes on filling
 * while the test runs, and the listener goes when the test ends.
 */
function eventsOf(name: string): unknown[] {
  const details: unknown[] = [];
  const listener = (event: Event) => details.push((event as CustomEvent).detail);
  addEventListener(`cantrixView-${name}`, listener);
  onTestFinished(() => removeEventListener(`cantrixView-${name}`, listener));
  return details;
}

test("scrolling moves the page number and the thumbnail, a zoom keeps the place, and closing frees the pages", async () => {
  // Both spies still call the real functions. They only note the addresses, which are matched at
  // the end of the test.
  const [created, revoked] = [vi.spyOn(URL, "createObjectURL"), vi.spyOn(URL, "revokeObjectURL")];
  viewer.addPublication(recordOf("long", 500), true, null);
  await click("View pages");
  // Drawings without a size of their own, of which Firefox would draw a part on a canvas.
  await find("img.thumbnail-image");
  const pages = await find(".qv-ny-pages");
  // Four tenths of 500 pages of equal height is the top of the page with the index 200, whose
  // number is 201.
  pages.scrollTop = pages.scrollHeight * 0.4;
  await expect.poll(pageNumber).toBe("201");
  await expect.poll(() => all('[aria-selected="true"]')[0]?.textContent).toBe("201");
  // Of 500 pages only those near the view are in the document. Without that limit a long file
  // would be slow to scroll and to zoom.
  expect(all(".qv-ny-page").length).toBeLessThan(6);

  const line = (await drawingOf(200)).querySelector("text") as Element;
  // Moves the line to the middle of the pane, since that is the point a zoom should keep in place.
  pages.scrollTop += middleOf(line).y - middleOf(pages).y;
  await expect.poll(() => all(".qv-ny-text-layer").length).toBeGreaterThan(1);
  const width = line.getBoundingClientRect().width;
  await click("Zoom in");
  expect(line.getBoundingClientRect().width / width).toBeCloseTo(1.2, 1);
  expect(Math.abs(middleOf(line).y - middleOf(pages).y)).toBeLessThan(12);
  pages.focus();
  await userEvent.keyboard("{End}");
  await drawingOf(499);
  // The host moves the viewer within its page.
  const places = () => [pages, ...all(".qv-ny-list")].map(({ scrollTop }) => scrollTop);
  // An element that is moved within the document loses the scroll positions inside it, so the
  // viewer has to put them back, for the pages and for the list.
  const before = places();
  document.body.append(element);
  await expect.poll(places).toEqual(before);
  await expect.poll(() => all(".thumbnail-shimmer").length).toBe(0);

  // No thumbnail is asked for twice, although the list was scrolled, moved and scrolled again.
  const thumbnails = requests.filter(({ url }) => url.includes("/thumbnails/")).map(({ url }) => url);
  expect(new Set(thumbnails).size).toBe(thumbnails.length);
  expect(requests.length).toBeLessThan(80);
  // The header was set as "Authorization" and is recorded with a small first letter, which is the
  // same header in HTTP.
  expect(requests.every(({ headers }) => headers.authorization === "Bearer token")).toBe(true);
  viewer.clearAllPublications();
  await find(".qv-ny-NoPages");
  // Thumbnails that are SVG have data addresses, which hold nothing.
  const freed = revoked.mock.calls.flat().filter((url) => url.startsWith("blob:"));
  // Each object address that was created must be released once, neither forgotten nor released
  // twice. Both lists are sorted because the order of release doesn't matter.
  expect(freed.sort()).toEqual(created.mock.results.map(({ value }) => value).sort());
});

test("a Hebrew viewer runs from right to left in any page, and the left key widens its pane on the right", async () => {
  // Set before the viewer is made, because a store resolves its texts when it is created.
  vi.stubGlobal("___NY_VIEWER_LOCALE___", "he");
  viewer = ViewerEntry({ isolated: true });
  viewer.addPublication(recordOf("p", 1));
  await click(hebrew["PagesTabButton.ariaLabel"]);
  const splitter = await find(".qv-ny-splitter");
  const width = () => splitter.parentElement?.offsetWidth ?? 0;
  const before = width();
  splitter.focus();
  // The pane lies on the right here, so moving its border to the left makes it wider. In a viewer
  // that runs from left to right the same key would make it narrower.
  await userEvent.keyboard("{ArrowLeft}");
  await expect.poll(width).toBeGreaterThan(before);
});

test("a hit lies on its word at every zoom and rotation, and a failed search is told", async () => {
  // The box of "A&B" in page units, with y counted from the bottom. Its middle, (64 + 83.8) / 2 =
  // 73.9, falls on the "&", which is why the loop below compares it with the second character.
  const highlights = [quadOfBox({ llx: 64, urx: 83.8, lly: 753.25, ury: 765.35 })];
  const hits = [1, 3].map((pageIndex) => ({
    pageIndex,
    highlights,
    context: { before: "", termHit: "A&B", after: ` on ${pageIndex}` },
  }));
  // Matches only a term whose "&" is encoded. Sent as it is, the sign would end the parameter, and
  // the search would get the 503 instead.
  answer = (url) => (url.includes("/text?term=A%26B&") ? Response.json(hits) : undefined);
  viewer.addPublication(recordOf("p", 5));
  await click("Search document");
  await userEvent.keyboard("A&B{Enter}");
  await page.getByRole("option", { name: /on 3/ }).click();
  expect(pageNumber()).toBe("4");
  // The steps add up: the page is checked upright, at 90 degrees, at 90 and fitted, at 180 and at
  // 270. The name of the button goes into the message, so a failure tells the step.
  for (const button of ["Zoom out", "Rotate clockwise", "Fit page", "Rotate clockwise", "Rotate clockwise"]) {
    await click(button);
    const text = (await drawingOf(3)).querySelectorAll("text")[1] as SVGTextElement;
    const { x, y, width, height } = text.getExtentOfChar(1);
    // The matrix carries zoom, rotation and scroll position, so the middle of the glyph comes out
    // in the same window coordinates as the mark.
    const glyph = new DOMPoint(x + width / 2, y + height / 2).matrixTransform(
      text.getScreenCTM() ?? undefined,
    );
    expect(distance(middleOf(await find('[data-hit="selected"]')), glyph), button).toBeLessThan(3);
  }
  // The term has no answer, so it gets the 503. The marks of the earlier search must go as well,
  // or they would pass for hits of this one.
  viewer.search("other");
  await expect.element(page.getByRole("alert")).toHaveTextContent("The search failed.");
  expect(all("[data-hit]")).toEqual([]);
});

test("a page can't run script or load from elsewhere, and only safe links open", async () => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  // Markup that a page might carry: a script, an event handler, style rules with outside addresses
  // in several spellings, a frame, and a link around a local reference. The three transparent
  // rectangles at the end are the areas to which the hotspots below refer by id.
  const more = `<script>window.ran = 1</script><image href="https://evil.test/a" onerror="window.ran = 1"/>
    <style>@import "https://evil.test/b"; text { fill: u\\72l(https://evil.test/c); cursor: url( //evil.test/d) }</style>
    <foreignObject><iframe src="https://evil.test"></iframe></foreignObject><a href="javascript:evil()"><use href="#l0"/></a>
    ${[0, 1, 2].map((id) => `<rect id="l${id}" x="${100 * id}" y="70" width="90" height="30" fill="transparent"/>`).join("")}`;
  // The type comes as a number or as text. Types 1 and "1" hold an address, while type 2 holds a
  // page index, so "3" leads to the page with the number 4.
  const links = [
    { type: 1, uri: "javascript:evil()" },
    { type: "1", uri: "https://a.test/", label: "A &amp; B" },
    { type: 2, uri: "3" },
  ];
  // Spreading the array gives an object with the keys 0, 1 and 2, which the `referenceId` of each
  // hotspot points to.
  const hotspots = {
    hotspots: links.map((_, id) => ({ id: `l${id}`, referenceId: id })),
    links: { ...links },
  };
  answer = (url) => answerArtifact(url, linesOf, more, hotspots);
  viewer.addPublication(recordOf("p", 5));
  const drawing = await drawingOf(0);
  expect(drawing.outerHTML).not.toMatch(
    /script|onerror|iframe|\\|(?:url\(\s*|@import "|href=")(?:https:)?\/\//,
  );
  // A reference within the drawing has to survive, as drawings use it to repeat their own shapes.
  expect(drawing.querySelector("use")?.getAttribute("href")).toBe("#l0");
  await expect.poll(() => drawing.querySelectorAll(".qv-SvgPage-link").length).toBe(3);
  // Sent to the element itself, so the event arrives whatever lies on top of it.
  const send = (id: string, type: string) => drawing.getElementById(id)?.dispatchEvent(new MouseEvent(type));
  send("l1", "mouseenter");
  expect((await find(".qv-ny-HotSpotPopovers-visible")).textContent).toBe("A & B");
  for (const id of ["l0", "l1", "l2"]) send(id, "click");
  // Three clicks make one call: the script address opens nothing and the page link moves within
  // the viewer.
  expect(open.mock.calls).toEqual([["https://a.test/", "_blank", "noopener,noreferrer"]]);
  await expect.poll(pageNumber).toBe("4");
});

test("a link under a redaction neither tells its address nor opens it", async () => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  const redaction = savedRedaction();
  const [[corner, , opposite] = []] = redaction.rectangles;
  // The corners run from lower left to lower right, upper right and upper left, so the third one
  // has the upper edge. Page units count y from the bottom and the drawing counts from the top,
  // hence 842, the height of the page, minus that value.
  const top = 842 - (opposite?.y ?? 0);
  const links = [0, 1].map((id) => ({ type: 1, uri: `https://${id}.test/`, label: `Link ${id}` }));
  // The first link starts at the upper left corner of the redaction, and the second lies 200 units
  // lower, clear of it.
  const more = links
    .map((_, id) => `<rect id="l${id}" x="${corner?.x}" y="${top + 200 * id}" width="90" height="10"/>`)
    .join("");
  const hotspots = {
    hotspots: links.map((_, id) => ({ id: `l${id}`, referenceId: id })),
    links: { ...links },
  };
  answer = (url) =>
    url.endsWith("/graphql")
      ? Response.json({ data: { markups: [redaction] } })
      : answerArtifact(url, linesOf, more, hotspots);
  viewer.setMarkupHost(host);
  await viewer.enableMarkups();
  viewer.addPublication(recordOf("old", 1), true, "object");
  const drawing = await drawingOf(0);
  await expect.poll(() => drawing.querySelectorAll(".qv-SvgPage-link").length).toBe(2);
  // The check runs on a turned page, where the cover and the link must still be compared in the
  // same coordinates.
  await click("Rotate clockwise");
  for (const id of ["l0", "l1"])
    for (const type of ["mouseenter", "click"])
      drawing.getElementById(id)?.dispatchEvent(new MouseEvent(type));
  // Both links get the same events, so what is seen here can come only from the one that isn't
  // covered.
  expect((await find(".qv-ny-HotSpotPopovers-visible")).textContent).toBe("Link 1");
  expect(open.mock.calls).toEqual([["https://1.test/", "_blank", "noopener,noreferrer"]]);
});

test("a layout's controls and panes raise their events, and Escape closes the menu", async () => {
  const [clicks, choices, panes, available] = [
    "customButtonClick",
    "sizeSelect",
    "notesPaneLoaded",
    "markupFeaturesAvailable",
  ].map(eventsOf);
  // Entries refer to each other by key: `topToolbar` names `bar`, and a `layoutKey` names the
  // entry with its settings. Two of them are odd on purpose: a component with an unknown name, and
  // a tab container that names its own entry. The viewer has to show the rest of the layout in
  // spite of both.
  const layout: ViewerLayout = {
    topToolbar: "bar",
    bar: {
      right: [
        ...slots("Unknown MoreAction"),
        { component: "CustomButton", layoutKey: "customButton" },
        { component: "CustomDropdown", layoutKey: "size" },
      ],
    },
    customButton: { label: "Get viewer config" },
    size: { label: "Size", options: ["small", "large"] },
    mainContainer: [{ component: "PageContainer" }, { component: "TabContainer", layoutKey: "side" }],
    side: {
      tabs: [
        { component: "CustomPane", title: "Notes", props: { eventKey: "notes" } },
        { component: "TabContainer", title: "Loop", layoutKey: "side" },
      ],
    },
    moreActionMenuList: "menu",
    menu: slots("SwitchToMenuItem"),
  };
  viewer.setLayout(layout);
  viewer.addPublication(recordOf("p", 1));
  viewer.setMarkupHost(host);
  // Setting the host has already asked for the modules. The single `markupFeaturesAvailable` event
  // expected below shows that this second request joined the first load.
  await viewer.enableMarkups();
  for (const name of ["Get viewer config", "Loop", "Notes", "More actions"]) await click(name);
  await find(".switchto-title");
  await userEvent.keyboard("{Escape}");
  expect(all(".more-action-menu-items")).toEqual([]);
  await page.getByRole("region", { name: "Notes" }).getByRole("button", { name: "Close" }).click();
  // Closing the pane gives the focus back to the button that opened it, so someone on the keyboard
  // doesn't start again from the top.
  expect(element.firstElementChild?.shadowRoot?.activeElement?.ariaLabel).toBe("Notes");
  await page.getByRole("combobox", { name: "Size" }).selectOptions("large");
  // Lists are compared with their length, so each event must have come exactly once. An event that
  // was raised without a detail carries null.
  expect([clicks, choices, panes, available]).toMatchObject([
    [{ pid: "p", layout }],
    [{ value: "large" }],
    [{ component: "CustomPane" }],
    [null],
  ]);
});

test("the markups of a file that opens by its source are kept under its address, and cover its text", async () => {
  const address = `${host}/lease.pdf`;
  const [x, y] = [160, 700];
  // A box of 24 by 12 units from the point (160, 700), with the corners in the order that saved
  // markups use. It lies over the word "is" on the first page.
  const overIs = [
    { x, y },
    { x: x + 24, y },
    { x: x + 24, y: y + 12 },
    { x, y: y + 12 },
  ];
  const redaction = { ...savedRedaction(), source: address, rectangles: [overIs] };
  answer = (url) => {
    if (url.endsWith("/graphql")) return Response.json({ data: { markups: [redaction] } });
    return url === address ? new Response(twoPagePdf) : undefined;
  };
  viewer.setMarkupHost(host);
  await viewer.enableMarkups();
  await viewer.addCsrDocBySource(address, "application/pdf", "lease.pdf");
  const { body = "" } = await vi.waitUntil(() => requests.find(({ url }) => url.endsWith("/graphql")));
  // The file gets a new id each time it opens, so its markups are looked up by its address, which
  // stays the same.
  expect(JSON.parse(body).variables).toEqual({ source: address });
  // One block stands for each covered letter, two for "is", so the positions of the characters
  // after it don't move.
  await expect.poll(() => all(".qv-ny-text-layer")[0]?.textContent).toContain("Rent ██ due");
  const found = () => all('[data-testid^="search-hit"]').map(({ textContent }) => textContent);
  viewer.search("rent");
  // Both pages are found by "rent". The passage from the first one shows the blocks, and the
  // second page has no redaction.
  await expect.poll(found).toEqual([expect.stringContaining("Rent ██ due"), "Rent is due"]);
  viewer.search("is");
  // A covered word can't be found, for a hit would tell what lies under the cover. Only the second
  // page is left.
  await expect.poll(found).toEqual(["Rent is due"]);
});

/**
 * Closes what is open, then opens the content through an object address, which goes to the real
 * `fetch`. The name has no extension, so the viewer has only the type and the content to go by.
 */
const show = (content: BlobPart, type: string) => {
  viewer.clearAllPublications();
  return viewer.addCsrDocBySource(URL.createObjectURL(new Blob([content])), type, "file");
};

test("files open by their source, and one that can't be shown says why", async () => {
  const ratio = async (index: number) => {
    const { width, height } = (await drawingOf(index)).viewBox.baseVal;
    return width / height;
  };
  // Empty content for each kind of file. "image/TIFF" also shows that the case of a type makes no
  // difference.
  for (const type of ["application/pdf", "image/TIFF", "image/png"]) {
    // The result goes to the host and the message to the reader, and a failure has to reach both.
    expect(await show("", type), type).toEqual({ success: false, error: "The file is empty or damaged." });
    await expect.element(page.getByText("The file is empty or damaged.")).toBeVisible();
  }
  expect(await show("words", "text/plain")).toMatchObject({ success: false });
  await find(".qv-ny-notification-error");

  await show(smallTiff(6), "image/tiff");
  await expect.poll(() => ratio(0)).toBe(0.5);
  const canvas = new OffscreenCanvas(30, 10);
  // Without a context, some browsers refuse to turn the canvas into a file.
  canvas.getContext("2d");
  // The type may be a short name such as "png", not just a full media type. The canvas is 30 by
  // 10, hence the ratio of 3.
  await show(await canvas.convertToBlob(), "png");
  await expect.poll(() => ratio(0)).toBe(3);

  await show(await smallPhoto(6), "jpg");
  // The size comes from the resolution in the photo: 48 pixels at 300 to the inch, with 72 points
  // to the inch, make 11.52 points.
  await expect.poll(async () => (await drawingOf(0)).viewBox.baseVal.width).toBeCloseTo((48 / 300) * 72);
});

test("a search in a file marks the hit on its page, and works again after a failed one", async () => {
  await show(twoPagePdf, "application/pdf");
  viewer.search("rent");
  await page.getByRole("option", { name: /Page 2/ }).click();
  // The link on the second page lies on the same word, so it serves as a measure that doesn't
  // depend on the search.
  const link = await vi.waitUntil(async () => (await drawingOf(1)).querySelector(".qv-SvgPage-link"), 20_000);
  const hit = await find('[data-page-index="1"] [data-hit]');
  expect(distance(middleOf(hit), middleOf(link))).toBeLessThan(6);
  // A mark that is taller than it is wide shows that the text runs up or down this page, so the
  // hit must have been turned with it.
  expect(hit.getBoundingClientRect().height).toBeGreaterThan(hit.getBoundingClientRect().width);

  await click("Regular expression");
  // Forty open-ended repeats before a sign that the text lacks make the expression try a vast
  // number of ways to match. The search has to give up and say so, without blocking the one that
  // follows.
  viewer.search(`${".*".repeat(40)}!`);
  await expect.element(page.getByRole("alert")).toHaveTextContent("The search failed.");
  await click("Regular expression");
  viewer.search("ada");
  await page.getByRole("option", { name: /Page 1/ }).click();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("a search in a long file finds its first and its last page, beside a damaged one", async () => {
  // The remainder of 399 is 0 for the indexes 0 and 399 alone, so "Rent" stands on the pages 1 and
  // 400.
  const pages = Array.from({ length: 400 }, (_, index) => (index % 399 ? "(Page) Tj" : "(Rent) Tj"));
  // Sends the second page to an object that doesn't exist. The hits on the other pages must still
  // be listed, beside the message that part of the search failed.
  await show(helveticaPdf(...pages).replace("Kids[3 0 R 5 0 R", "Kids[3 0 R 9999 0 R"), "application/pdf");
  viewer.search("rent");
  for (const name of [/Page 1\b/, /Page 400/])
    await expect.element(page.getByRole("option", { name })).toBeVisible();
  await expect.element(page.getByRole("alert")).toHaveTextContent("The search failed.");
});

test("a word of a file is found however it is written, and keeps its place while other pages are shown", async () => {
  // Writes "headed" letter by letter, each with a position of its own, as some files do. `step` is
  // the distance between letters, and `x` serves as the height of the line too.
  const letters = (x: number, step: number) =>
    [..."headed"].map((letter, index) => `1 0 0 1 ${x + index * step} ${x} Tm (${letter}) Tj`).join(" ");
  // The same word three times, each copy one unit further along, the way a shadow or a heavier
  // weight can be drawn. It has to be found as one word.
  const shadow = [50, 51, 52].map((x) => letters(x, 12)).join(" ");
  // On the first page a single character code stands between "o" and "ice", yet the search for
  // "office" below must find the word. The second page spaces its letters widely, and the third
  // overlaps its copies.
  await show(
    helveticaPdf("(we must hear the headed o\\202ice) Tj", letters(50, 17), shadow, "(\\201) Tj"),
    "application/pdf",
  );
  viewer.search("office");
  const place = async () => (await find('[data-page-index="0"] [data-hit]')).getBoundingClientRect().left;
  const first = await place();
  viewer.search("headed");
  // Clicks from the last hit to the first, so that all three pages are drawn before the view goes
  // back.
  for (const name of [/Page 3/, /Page 2/, /Page 1/]) await page.getByRole("option", { name }).click();
  await click("Next page");
  viewer.search("office");
  // The mark must come back to exactly the same place, although other pages were read and drawn in
  // between.
  await expect.poll(place).toBe(first);
});

/** The darkest pixel of the first such canvas in a column at a share of its width. */
function darkestAt(share: number, selector: string): number {
  const [canvas] = all(selector) as HTMLCanvasElement[];
  // Without a canvas the column stays white and the result is 255, so a poll simply goes on until
  // something has been drawn.
  const height = canvas?.height || 1;
  const column = new OffscreenCanvas(1, height).getContext("2d") ?? expect.unreachable();
  column.fillStyle = "white";
  column.fillRect(0, 0, 1, height);
  // Shifts the drawing to the left by the share of its width, which puts the wanted column on the
  // single column of this canvas.
  if (canvas) column.drawImage(canvas, -canvas.width * share, 0);
  // Pixels come as four bytes, red first, so every fourth byte is enough to judge how dark black
  // text is.
  return Math.min(...column.getImageData(0, 0, 1, height).data.filter((_, byte) => byte % 4 === 0));
}

test("each file that opens after another shows its pages", async () => {
  // The first file opens again at the end, after one with other fonts, so anything left over from
  // the file before would show. The index in the message tells which turn failed.
  for (const [index, file] of [twoPagePdf, cyrillicPdf, twoPagePdf].entries()) {
    await show(file, "application/pdf");
    await expect
      .poll(() => darkestAt(0.4, "canvas[data-drawn]"), { message: `file ${index}` })
      .toBeLessThan(99);
  }
});

test("a file's thumbnails show its text, and a missing page leaves the others", async () => {
  await show(twoPagePdf, "application/pdf");
  await click("View pages");
  await expect.poll(() => darkestAt(0.4, ".thumbnail-image")).toBe(0);
  await show(cyrillicPdf, "application/pdf");
  await expect.poll(() => darkestAt(0.4, ".thumbnail-image")).toBeLessThan(99);

  // The first page now refers to an object that isn't in the file. It must show its error while
  // the second page can still be found and opened.
  const firstPageMissing = twoPagePdf.replace("Kids[3 0 R", "Kids[9 0 R");
  await show(firstPageMissing, "application/pdf");
  await find('[data-page-index="0"] [data-issue="pageError"]');
  viewer.search("rent");
  await page.getByRole("option", { name: /Page 2/ }).click();
});

/** What the first such canvas shows of `smallPhoto`. */
function squaresOf(selector: string): string {
  const [canvas] = all(selector) as HTMLCanvasElement[];
  const squares = new OffscreenCanvas(3, 2).getContext("2d") ?? expect.unreachable();
  // A canvas that is missing or stands on end isn't drawn. The pixels then stay empty with a red
  // value of 0, which reads as "######" and never equals the expected picture.
  if (canvas && canvas.width > canvas.height) squares.drawImage(canvas, 0, 0, 3, 2);
  const reds = squares.getImageData(0, 0, 3, 2).data.filter((_, byte) => byte % 4 === 0);
  // The photo measures 48 by 32, so each of the six pixels stands for a square of 16. Dark ones
  // become "#" and light ones ".", the upper row first.
  return Array.from(reds, (red) => (red < 128 ? "#" : ".")).join("");
}

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  "a photo with the orientation %i stands upright as a file, on a published page and as a thumbnail",
  async (orientation) => {
    const photo = await smallPhoto(orientation);
    const address = `data:image/jpeg;base64,${await fileToBase64(photo)}`;
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 32"><image width="48" height="32" href="${address}"/></svg>`;
    // The same photo arrives in two ways: by itself as the thumbnail, and inside a drawing as the
    // page. The browser and the viewer must not both turn it.
    answer = (url) => {
      if (url.includes("/thumbnails/")) return new Response(photo);
      return url.includes("/pages/") ? new Response(svg) : undefined;
    };
    const isUpright = async () => {
      for (const place of ["canvas[data-drawn]", ".thumbnail-image"])
        await expect.poll(() => squaresOf(place), { message: place }).toBe("##.#..");
    };
    await show(photo, "image/jpeg");
    await click("View pages");
    await isUpright();
    viewer.clearAllPublications();
    viewer.addPublication(recordOf("p", 1));
    await isUpright();
  },
);

test("a page that can't be fetched or decoded says so, and shows at the next try", async () => {
  const damaged = `<svg viewBox="0 0 595 842"><image width="595" height="842" href="data:image/png;base64,AAAA"/></svg>`;
  // Two ways to fail: the request itself, and a drawing that arrives but holds an image that can't
  // be decoded. The second would otherwise pass for a page that is merely blank.
  for (const failure of [() => new Response("", { status: 500 }), () => new Response(damaged)]) {
    answer = (url) => (url.includes("/pages/") ? failure() : undefined);
    viewer.clearAllPublications();
    viewer.addPublication(recordOf("p", 1));
    await find('.qv-ny-page [data-issue="pageError"]');
    answer = () => undefined;
    await click("Try again");
    await drawingOf(0);
    // The button that was clicked goes away with the message, so the focus has to move to
    // something else in the viewer and not be lost.
    expect(all(":focus")).toHaveLength(1);
  }
});

test("a thumbnail that can't be fetched shows at the next try", async () => {
  // Only the thumbnails fail, so the issue has to show in the list while the page itself can be
  // drawn.
  answer = (url) => (url.includes("/thumbnails/") ? new Response("", { status: 500 }) : undefined);
  viewer.addPublication(recordOf("p", 1));
  await click("View pages");
  await find('.qv-ny-thumbnail [data-issue="pageError"]');
  answer = () => undefined;
  await click("Try again");
  await find(".thumbnail-image");
});

test("a text that couldn't be read is asked for again once the view has moved", async () => {
  const textRequests = () => requests.filter(({ url }) => url.includes("/text/")).length;
  answer = (url) => (url.includes("/text/") ? new Response("", { status: 500 }) : undefined);
  viewer.addPublication(recordOf("p", 1));
  // Still one request after the failure: the text isn't asked for again until something moves the
  // view.
  await expect.poll(textRequests).toBe(1);
  answer = () => undefined;
  await click("Zoom in");
  await find(".qv-ny-text-layer span");
  // Exactly two, so the zoom led to one new request and not to a series of them.
  expect(textRequests()).toBe(2);
});

test("a failed publication is published again once", async () => {
  const failed = { ...recordOf("bad", 0), status: "Failed", errors: [{ message: "The PDF is damaged" }] };
  // Publishing again is accepted as pending, and reading the new publication then says that it
  // failed too. With the second failure the viewer shows the reason from the record.
  answer = (_, method) =>
    Response.json({ ...failed, id: "again", status: method === "POST" ? "Pending" : "Failed" });
  viewer.addPublication(failed);
  await click("Try again");
  await expect.element(page.getByTestId("status-message")).toHaveTextContent("This document can't be shown");
  await expect.element(page.getByText("The PDF is damaged")).toBeVisible();
});

test("the host's status offers the download of a file that can't be rendered", async () => {
  const file = { downloadUrl: `${host}/letter.docx`, title: "letter.docx" };
  // The host gives its status before the file is tried, and the offer of a download has to outlast
  // the failure to open it.
  viewer.setStatus({ issueType: "documentError", docInfo: file });
  expect(
    await viewer.addCsrDocBySource(file.downloadUrl, "application/msword", file.title, []),
  ).toMatchObject({
    success: false,
  });
  await click("Download");
  // The download goes through the stubbed `fetch`, so it appears as the last request.
  await expect.poll(() => requests.at(-1)?.url).toBe(file.downloadUrl);
});

test("a publication that couldn't be read is read again, and isn't published twice", async () => {
  let isDown = true;
  const record = recordOf("p", 1);
  answer = (url) => (url.includes("/p?") && !isDown ? Response.json(record) : undefined);
  // The record has no links to its pages, so the viewer must read the publication first, and that
  // request fails while `isDown` is true.
  viewer.addPublication({ id: "p", status: "Complete" });
  await expect.element(page.getByText("Service is down")).toBeVisible();
  isDown = false;
  await click("Try again");
  await drawingOf(0);
  // Publishing would send a body. None was sent, so trying again only repeated the reading.
  expect(requests.filter(({ body }) => body)).toEqual([]);
});

test("a text comparison marks the changed word in both versions", async () => {
  viewer.compare(recordOf("old", 1), recordOf("new", 2), "text");
  await expect.element(page.getByText("Changes: 2")).toBeVisible();
  // The two changes are the replaced number, with a line for each version, and the page that only
  // the new version has.
  expect(all("del, ins").map(({ textContent }) => textContent)).toEqual([
    "− 120",
    "+ 135",
    "+ Page 2 A&B pays 135 a month",
  ]);
  for (const [side, word] of [
    ["removed", "120 "],
    ["added", "135 "],
  ]) {
    // The mark is drawn on the page and the word lies in the text layer. Both must meet, or the
    // mark would point to another word.
    const mark = await find(`rect[data-side="${side}"]`);
    const shown = await vi.waitUntil(
      () => all(".qv-ny-text-layer span").find(({ textContent }) => textContent === word),
      20_000,
    );
    expect(distance(middleOf(mark), middleOf(shown))).toBeLessThan(5);
  }

  // The search asks for both versions and each gets one hit, which makes two.
  answer = (url) => (url.includes("/text?") ? Response.json([{ pageIndex: 0, highlights: [] }]) : undefined);
  viewer.search("pays");
  await expect.poll(() => all('[data-testid^="search-hit"]').length).toBe(2);

  // Answers one text with a web page, as a service might once a session has ended. That must be
  // told as unreadable, and not be compared as if the page were empty.
  answer = (url) => (url.endsWith("new/text/1") ? new Response("<html>Sign in</html>") : undefined);
  viewer.compare(recordOf("old", 1), recordOf("new", 2), "text");
  await expect.element(page.getByRole("alert")).toHaveTextContent("could not be read");
});

test("the passages of a change stand beside each other after a page that only one version has", async () => {
  // The second version has a page in front, so the passage about the rent is on its second page
  // and on the first page of the other.
  const [first, second] = [["Rent is 120"], ["Pets are allowed", "Rent is 135"]];
  answer = (url) => {
    // Takes the id and the page index from the address: "old/text/0" gives "old" and "0". Other
    // addresses don't match and are left to the fake service.
    const [, id, index] = /(\w+)\/text\/(\d)/.exec(url) ?? [];
    return id === undefined
      ? undefined
      : Response.json(pageText([(id === "old" ? first : second)[Number(index)] ?? ""]));
  };
  viewer.compare(recordOf("old", 1), recordOf("new", 2), "text");
  await page.getByRole("option", { name: "135" }).click();
  // In the first row nothing is selected. The second holds both marks, which means that the old
  // first page stands beside the new second one.
  await expect
    .poll(() => all(".qv-ny-page-row").map((row) => row.querySelectorAll('[data-selected="true"]').length))
    .toEqual([0, 2]);
});

test("Ctrl A selects all changes, also those that don't show yet", async () => {
  const rents = (rent: number) =>
    Array.from({ length: 50 }, (_, flat) => `Flat ${flat} pays ${rent + 7 * flat}`);
  answer = (url) =>
    url.includes("/text/") ? Response.json(pageText(rents(url.includes("new") ? 1700 : 600))) : undefined;
  viewer.compare(recordOf("old", 1), recordOf("new", 1), "text");
  await expect.element(page.getByText("Changes: 50")).toBeVisible();
  // The list draws only the changes near its view, so the selection has to reach those that aren't
  // in the document yet.
  expect(all("ins").length).toBeLessThan(50);
  (await find(".qv-ny-changes .qv-ny-list")).focus();
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}");
  await expect.poll(() => all("ins").length).toBe(50);
});

/** A saved redaction of "120" in the first page of "old". */
function savedRedaction() {
  // The place is worked out from the same text that the fake service sends, so it stays right if
  // the lines change.
  const text = readPageText(pageText(linesOf("old", 0)));
  const start = text.text.indexOf("120");
  // The corners go in the order lower left, lower right, upper right, upper left, which other
  // tests rely on when they take them apart.
  const rectangles = quadsOfRange(text, start, start + 3).map(({ ll, lr, ur, ul }) => [ll, lr, ur, ul]);
  return { id: newId(), type: "redaction", version: "1-0-0", source: "object", page: 0, rectangles };
}

test("while a document's markups are missing, it neither shows nor is exported, and the export can be canceled", async () => {
  /** Answers the requests for markups, in their order. */
  const answers: ((response: Response) => void)[] = [];
  // A response can be read once only, and this one answers a single request.
  const markups = Response.json({ data: { markups: [savedRedaction()] } });
  answer = (url, method) =>
    url.endsWith("/graphql")
      ? new Promise((resolve) => answers.push(resolve))
      : method === "POST"
        ? Response.json({ id: "export", status: "Complete" })
        : undefined;
  const exports = () => requests.filter(({ body = "" }) => body.includes("pdfExport"));
  viewer.setMarkupHost(host);
  viewer.addPublication(recordOf("old", 1), true, "object");
  await click("View pages");
  await expect.poll(() => requests.map(({ url }) => url.split("/").at(-2))).toContain("thumbnails");
  // Not awaited, because the export can't go on until the test has answered its request for the
  // markups.
  const exported = viewer.exportDocument();
  // The first request comes from the view and the second from the export. The test holds both and
  // decides when and how each is answered.
  await expect.poll(() => answers.length).toBe(2);
  const shown = () => all(".qv-SvgPage, .qv-ny-text-layer, .thumbnail-image");
  answers[0]?.(new Response("", { status: 500 }));
  await find('[data-issue="markupError"]');
  // With the markups unknown nothing may show or be sent, since a redaction might be among them.
  expect([shown(), exports()]).toEqual([[], []]);

  answers[1]?.(markups);
  await exported;
  expect(exports()[0]?.body).toMatch(/"redactions":\[\{"llx".*"rasterize":true/);
  // The answer to the export serves the view too: the page, its text layer and the thumbnail
  // appear without another try.
  await expect.poll(() => shown().length).toBe(3);
  // One cover on the page and one on the thumbnail.
  await expect.poll(() => all('path[fill="#000000"]').length).toBe(2);

  // A second export asks for the markups anew. That request is left without an answer, so the
  // export is still waiting when it is canceled.
  const stopped = viewer.exportDocument();
  await expect.poll(() => answers.length).toBe(3);
  await click("Cancel");
  expect(await stopped).toMatchObject({ success: false });
});

test.each([
  ["(She pays 120 a month) Tj", "still shows text that is redacted elsewhere"],
  ["(She pays a month) Tj", undefined],
  [undefined, "couldn't be checked"],
])("an exported file is read again before it is handed over: %s", async (content, warning) => {
  const redaction = savedRedaction();
  const file = `${host}/export.pdf`;
  // The way from a finished export to its file: the viewer looks up the artifact named "pdf" and
  // follows the address of its content.
  const _embedded = {
    "pa:get_publication_artifacts": [
      { name: "pdf", _embedded: { "ac:get_artifact_content": { urlTemplate: file } } },
    ],
  };
  answer = (url, method) => {
    if (url.endsWith("/graphql"))
      return Response.json({ data: { markups: [{ ...redaction, adds: redaction.rectangles }] } });
    // The redacted number stands on the second page in another sentence, so it is found by its
    // text and not by its place. Without `content` the file falls through to the 503 and can't be
    // checked.
    if (url === file && content) return new Response(helveticaPdf("(Page 1) Tj", content));
    return method === "POST" || url.includes("/export?")
      ? Response.json({ id: "export", status: "Complete", _embedded })
      : undefined;
  };
  viewer.setMarkupHost(host);
  await viewer.enableMarkups();
  viewer.addPublication(recordOf("old", 1), true, "object");
  // The export succeeds in all three cases. What the check finds is told to the reader as a
  // warning and doesn't hold the file back.
  expect(await viewer.exportDocument()).toMatchObject({ success: true });
  const shown = () => all(".qv-ny-notifications")[0]?.textContent;
  if (warning) await expect.poll(shown).toContain(warning);
  else expect((await find(".qv-ny-notifications")).textContent).toBe("");
});

test("what a redaction covers on its page is covered in thumbnails, comparisons and search results too", async () => {
  const redaction = savedRedaction();
  answer = (url) => {
    if (url.endsWith("/graphql")) {
      // A request is recorded before it is answered, so the last one in the list is the one being
      // answered now. Only the source "object" has a redaction.
      const { source } = JSON.parse(requests.at(-1)?.body ?? "").variables;
      return Response.json({ data: { markups: source === "object" ? [redaction] : [] } });
    }
    if (url.includes("/text?")) return Response.json(hits);
  };
  const text = readPageText(pageText(linesOf("old", 0)));
  // One hit on the covered number and one on a word beside it, both with a passage that gives the
  // number away.
  const hits = ["120", "month"].map((word) => {
    const start = text.text.indexOf(word);
    const context = { before: "pays 120 a", termHit: word, after: "" };
    return { pageIndex: 0, highlights: quadsOfRange(text, start, start + word.length), context };
  });
  viewer.setMarkupHost(host);
  await viewer.enableMarkups();
  /** As shares of the page or thumbnail. */
  const coveredPlace = async (frame: string) => {
    const { x, y } = middleOf(await find(`${frame} path[fill="#000000"]`));
    const { left, top, width, height } = (await find(frame)).getBoundingClientRect();
    // Shares with two decimals make a page and its small thumbnail comparable, although they
    // differ in size.
    return [(x - left) / width, (y - top) / height].map((share) => share.toFixed(2));
  };
  viewer.addPublication(recordOf("old", 1), true, "object");
  await click("View pages");
  const place = await coveredPlace(".qv-ny-page");
  expect(await coveredPlace(".qv-ny-thumbnail")).toEqual(place);
  // What is copied or read aloud.
  await expect.poll(() => all(".qv-ny-text-layer")[0]?.textContent).toContain("pays ███ a");

  viewer.search("any");
  await expect
    .poll(() => all('[data-testid^="search-hit"]').map(({ textContent }) => textContent))
    .toEqual([expect.stringMatching(/pays ███ a month$/)]);

  // The shorter document is the one with the redaction.
  viewer.compare(recordOf("old", 1), recordOf("new", 2), "text", ["object"]);
  await expect.poll(() => all("del").map(({ textContent }) => textContent)).toEqual(["− ███"]);
  expect(await coveredPlace(".qv-ny-page")).toEqual(place);
  viewer.compare(recordOf("old", 1), recordOf("new", 2), "graphical", ["object"]);
  expect(await coveredPlace('.qv-ny-page[data-overlay="0"]')).toEqual(place);
  // The same publication on both sides, each with its markups, must give two covers.
  viewer.compare(recordOf("old", 1), recordOf("old", 1), "text", ["object", "object"]);
  await expect.poll(() => all('.qv-ny-page path[fill="#000000"]').length).toBe(2);
});

test("selected text is copied from any number of pages, once it is known what redactions cover", async () => {
  let answerMarkups = (_: Response) => {};
  // Stays open until the test calls `answerMarkups`, so copying can begin while the redactions are
  // still unknown.
  const markups = new Promise<Response>((resolve) => {
    answerMarkups = resolve;
  });
  answer = (url) => (url.endsWith("/graphql") ? markups : undefined);
  const write = vi.spyOn(navigator.clipboard, "write").mockResolvedValue();
  /** What isn't there yet is written later. */
  async function copy(): Promise<string[]> {
    const clipboardData = new DataTransfer();
    const event = new ClipboardEvent("copy", { bubbles: true, cancelable: true });
    // Firefox doesn't take the data from the options.
    Object.defineProperty(event, "clipboardData", { value: clipboardData });
    document.body.dispatchEvent(event);
    // Text that is ready goes into the event itself. Text that has to wait is handed to `write` as
    // an item that is filled later, and in that case it is read from there.
    const written = await write.mock.lastCall?.[0][0]?.getType("text/plain");
    // Cleared after each copy, so the next one doesn't take this call for its own.
    write.mockClear();
    return (written ? await written.text() : clipboardData.getData("text/plain")).split("\n");
  }
  viewer.setMarkupHost(host);
  await viewer.enableMarkups();
  viewer.addPublication(recordOf("old", 30), true, "object");
  const pages = await find(".qv-ny-pages");
  pages.focus();
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}");
  const whole = copy();
  answerMarkups(Response.json({ data: { markups: [savedRedaction()] } }));
  const lines = Array.from({ length: 30 }, (_, index) => linesOf("old", index)).flat();
  // The second of the 60 lines is the covered one. `with` returns a changed copy, so `lines` keeps
  // the plain text for the last check.
  expect(await whole).toEqual(lines.with(1, "A&B pays ███ a month"));

  const textAt = async (index: number, word: number) =>
    (await find(`[data-page-index="${index}"] .qv-ny-text-layer span:nth-of-type(${word})`))
      .childNodes[0] as Text;
  // The fourth word of the first page is "pays", after "Page", "1" and "A&B". The characters from
  // 1 up to 3 are "ay".
  const start = await textAt(0, 4);
  getSelection()?.setBaseAndExtent(start, 1, start, 3);
  expect(await copy()).toEqual(["ay"]);
  // Its page is kept from the next frame on.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  // A tenth of 30 pages brings the page with the index 3 into view, where the selection is to end.
  pages.scrollTop = pages.scrollHeight / 10;
  getSelection()?.setBaseAndExtent(start, 1, await textAt(3, 1), 3);
  // Six lines: the rest of one line on the first page, two lines from each of the next two pages,
  // and the start of the fourth.
  await expect.poll(async () => (await copy()).length).toBe(6);
  pages.scrollTop = pages.scrollHeight;
  await drawingOf(29);
  // The view is now at the other end of the document, yet the copy is complete, with the cover
  // still in its place.
  expect(await copy()).toEqual(["ays ███ a month", ...lines.slice(2, 6), "Pag"]);
});

test("the blanks of a Hebrew line lie left of their words, so that a selection from its right end takes all", async () => {
  const words = ["אב", "12", "גד"].map((text, word) => ({
    characters: [...text].map((value, at) => {
      // Words go from right to left in steps of 40. Within a word the Hebrew letters go on to the
      // left, at 200 and 190, while the digits of "12" run to the right, at 160 and 170.
      const left = 200 - 40 * word + (text === "12" ? 10 * at : -10 * at);
      const [low, high] = [500, 512];
      const [ll, ul] = [low, high].map((y) => ({ x: left, y }));
      const [lr, ur] = [low, high].map((y) => ({ x: left + 10, y }));
      return { value, quad: { ll, lr, ur, ul } };
    }),
  }));
  answer = (url) => (url.includes("/text/") ? Response.json({ lines: [{ words }] }) : undefined);
  viewer.addPublication(recordOf("hebrew", 1));
  await find(".qv-ny-text-layer span");
  const placeOf = (word: Element, start: number, end: number) => {
    const range = new Range();
    range.setStart(word.childNodes[0] as Text, start);
    range.setEnd(word.childNodes[0] as Text, end);
    return range.getBoundingClientRect().left;
  };
  // Each word has two characters, so the range from 2 to 3 is the blank behind it. The last word
  // of the line is left out, as no word follows it.
  for (const word of all(".qv-ny-text-layer span").slice(0, 2))
    expect(placeOf(word, 2, 3)).toBeLessThan(placeOf(word, 0, 2));
});

test("the export dialog sends the chosen pages with their banners and hands over the result", async () => {
  const [results, failures] = ["exportSuccess-newVersion", "exportFailure"].map(eventsOf);
  const running = eventsOf("exporting");
  // The export is pending when it is sent and complete when it is read again, so the viewer has to
  // ask at least once more.
  answer = (url, method) =>
    method === "POST" || url.includes("/export?")
      ? Response.json({ id: "export", status: method === "POST" ? "Pending" : "Complete" })
      : undefined;
  viewer.setLayout({
    topToolbar: "bar",
    bar: { left: slots("RotateButton ExportButton") },
    exportDialogs: ["tiff"],
    tiffExportDefaults: { colorConversion: "convertGrayscale", banners: { TopLeft: { text: "<{page}>" } } },
    pdfExportActions: [{ id: "newVersion" }],
  });
  viewer.addPublication(recordOf("p", 5));
  await click("Rotate clockwise");
  await click("Export");
  await page.getByRole("combobox", { name: /^Pages/ }).selectOptions("range");
  const submit = page.getByRole("dialog").getByRole("button", { name: "Export" });
  // A range was chosen but not filled in yet, so there is nothing to export.
  await expect.element(submit).toBeDisabled();
  await page.getByRole("textbox", { name: "Page range" }).fill("2, 4");
  await submit.click();
  await expect.poll(() => results).toEqual([{ id: "export", status: "Complete" }]);
  // Pages 2 and 4 become the indexes 1 and 3, each with the turn of the view. The banner
  // "<{page}>" gets the page number, and its angle brackets are escaped because it goes into
  // markup.
  expect(JSON.parse(requests.find(({ body }) => body)?.body ?? "")).toMatchObject({
    tags: [{ cantrixView: "tiffExport" }],
    featureSettings: [
      { path: "/documents" },
      {
        value: [1, 3].map((index) => ({
          index,
          rotation: 90,
          overlay: expect.stringContaining(`>&#60;${index + 1}&#62;</text>`),
        })),
      },
      { value: { dpi: 200, color: "gray" } },
    ],
  });

  // From here on the service refuses every export, so the same steps can be followed through a
  // failure.
  answer = () => undefined;
  expect(await viewer.exportDocument({ orientation: "portrait" })).toEqual({
    success: false,
    error: "Service is down",
  });
  // The event comes in pairs around each export, also around the one that failed, so a host can
  // show and hide its own sign of progress.
  expect(running).toEqual([true, false, true, false]);
  // Turned once more, its pages would stand on their heads.
  expect(requests.findLast(({ body }) => body)?.body).toContain('"rotation":0');
  // A failed call through the handle raises the event as well. It names "download", the action
  // used when none is given.
  expect(failures).toEqual([{ action: "download", error: "Service is down" }]);

  viewer.setLayout({
    topToolbar: "bar",
    bar: { left: slots("ExportButton") },
    pdfExportActions: [{ id: "download" }, { id: "newVersion" }],
  });
  await click("Export");
  await page.getByRole("combobox", { name: "Format" }).selectOptions("tiff");
  await page.getByRole("combobox", { name: "Result" }).selectOptions("newVersion");
  await submit.click();
  // The service is still down, so the choice made in the dialog ends in a second failure.
  await expect.poll(() => failures).toHaveLength(2);
  await click("Export");
  const chosen = all("[role=dialog] select").map((field) => (field as HTMLSelectElement).value);
  // The dialog opens again with the format and the result that were chosen last, although that
  // export failed.
  expect(chosen.slice(0, 2)).toEqual(["tiff", "newVersion"]);
});
