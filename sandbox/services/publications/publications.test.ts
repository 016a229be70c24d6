/*
 * Runs the publication service through HTTP calls on one sandbox that all tests share, together
 * with the content storage and metadata it depends on. Most tests upload or look up a document,
 * publish it, move the clock until processing has ended, and then check its pages, search hits or
 * exported file. Only Date is faked, so status steps pass at once while the real work in the
 * background is awaited by polling. The clock only moves forward and is not reset between tests.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import {
  A4,
  type Drawing,
  inspect,
  layOutText,
  plainText,
  readText,
  recognize,
  renderPage,
  writePdf,
} from "#sandbox/documents";
import { withSamples } from "#sandbox/samples";
import { contentMetadata } from "#sandbox/services/cms";
import { contentStorage } from "#sandbox/services/storage";
import { openSandbox } from "#sandbox/testing";
import { publications } from "./index.ts";
import type { Quad } from "./world.ts";

interface Artifact {
  name: string;
  _embedded: {
    "ac:get_artifact_content": {
      urlTemplate: string;
      contentLinks: Record<string, string>[];
      _embedded: { urlTemplate: string; "urn:quennel:page_links": Record<string, string>[] };
    };
  };
}

/**
 * Serves for a single publication and for the list answer alike, so total and p:get_publications
 * are filled only in a list.
 */
interface Published {
  id: string;
  status: string;
  total: number;
  errors: { message: string }[];
  _embedded: { "pa:get_publication_artifacts": Artifact[]; "p:get_publications": Published[] };
}

const PATH = "/publication/api/v1/publications";

let platform: Awaited<ReturnType<typeof openSandbox>>;
beforeAll(async () => {
  // Timers stay real, because expect.poll and the background work need them to run.
  vi.useFakeTimers({ toFake: ["Date"] });
  platform = await openSandbox([contentMetadata, contentStorage, publications].map(withSamples));
  // Starts a worker thread, so that no test polls for that.
  await writePdf([{ base: A4 }]);
});
afterAll(() => {
  vi.useRealTimers();
  return platform.close();
});

/**
 * Finds a sample by its file name through the metadata service and gives its download link. An
 * unknown name gives an empty string, which shows up only later, when the publication is made or
 * processed.
 */
async function sampleUrl(name: string): Promise<string> {
  const path = `/cms/instances/file/cms_file?filter=name eq '${name}'`;
  const { body } = await platform.call<{
    _embedded: { collection: { _links: Record<string, { href: string }> }[] };
  }>("GET", path);
  return body._embedded.collection[0]?._links["urn:quennel:linkrel:download-media"]?.href ?? "";
}

/**
 * Posts one source with one tag. The /pages and /output settings are sent only when given; an
 * export is asked for through the cantrixView tag.
 */
async function publish(url: string, tag: object, pages?: object[], output?: object): Promise<Published> {
  const { status, body } = await platform.call<Published>("POST", PATH, {
    publicationVersion: "1.x",
    policy: { namespace: "orvessa.publishing.cantrix", name: "ComparableCantrixView", version: "1.x" },
    tags: [tag],
    featureSettings: [
      {
        feature: { namespace: "orvessa.publishing.sources", name: "LoadSources" },
        path: "/documents",
        value: [{ url }],
      },
      ...(pages ? [{ feature: { name: "ExportPages" }, path: "/pages", value: pages }] : []),
      ...(output ? [{ feature: { name: "OutputOptions" }, path: "/output", value: output }] : []),
    ],
  });
  // The body is the failure message, so that a refused request shows its reason.
  expect(status, JSON.stringify(body)).toBe(201);
  return body;
}

/**
 * Moves the faked clock before asking, since the status depends on the publication's age at the
 * time of the call. The moves add up over successive calls.
 */
async function read({ id }: Published, secondsLater: number): Promise<Published> {
  vi.setSystemTime(Date.now() + secondsLater * 1000);
  return (await platform.call<Published>("GET", `${PATH}/${id}?embed=page_links`)).body;
}

/**
 * Each poll adds two seconds, so the age alone can no longer hold the status at Pending or Active;
 * what is left to wait for is the real processing. The last read moves nothing and returns the
 * whole body, whether Complete or Failed.
 */
async function finish(made: Published): Promise<Published> {
  await expect.poll(async () => (await read(made, 2)).status).not.toBe("Active");
  return read(made, 0);
}

/**
 * The name is letter.pdf whatever the bytes are; one test uploads a PNG this way. From the
 * returned URL, the publisher uses only the id after /v3/files/.
 */
async function upload(content: Uint8Array): Promise<string> {
  const form = new FormData();
  form.set("file", new Blob([new Uint8Array(content)]), "letter.pdf");
  const { body } = await platform.call<{ id: string }>("POST", "/v3/files/fromStream", form);
  return `http://css.localhost/v3/files/${body.id}/stream`;
}

function search({ id }: Published, query: string) {
  const path = `/highlight/search/api/v1/publications/${id}/text?${query}`;
  return platform.call<{ pageIndex: number; highlights: Quad[]; context: { termHit: string } }[]>(
    "GET",
    path,
  );
}

/** An empty page, then a letter that lies sideways. */
function letter(): Promise<Buffer> {
  // The fifty letters at the end are there for the search with (a*)*!: no exclamation mark follows
  // them, so a backtracking matcher would try exponentially many ways to split them.
  const [page] = layOutText([
    { text: `Our client Brightwater (Kiel) is bright\nand punctual\n${"a".repeat(50)}`, size: 14 },
  ]);
  // With the empty page first, the letter has index 1, so a mix-up of page numbers would show.
  return writePdf([{ base: A4 }, { base: A4, ...page, rotation: 90 }]);
}

test("a publication is complete after a while, is found by its tag, and shows its pages", async () => {
  const made = await publish(await sampleUrl("Accident report.pdf"), { objectId: "o-1" });
  expect(made.status).toBe("Pending");
  // At exactly 1000 ms the age is no longer below one step, so Pending has turned into Active. It
  // stays Active until 2000 ms even if the work is already done.
  expect((await read(made, 1)).status).toBe("Active");
  const done = await finish(made);
  expect(done.status).toBe("Complete");

  const found = await platform.call<Published>("GET", `${PATH}?contains(tags,objectId=o-1)`);
  expect(found.body).toMatchObject({ total: 1, _embedded: { "p:get_publications": [{ id: made.id }] } });
  // The other tag value must find nothing, which shows that the filter is applied at all.
  expect((await platform.call<Published>("GET", `${PATH}?contains(tags,objectId=o-2)`)).body.total).toBe(0);

  const thumbnails = done._embedded["pa:get_publication_artifacts"].find(({ name }) => name === "thumbnails");
  const links = thumbnails?._embedded["ac:get_artifact_content"]._embedded;
  // The page links are there because read asks for embed=page_links.
  const page = links?.["urn:quennel:page_links"][0]?.page ?? "";
  const image = await fetch(
    links?.urlTemplate.replace("{page}", page).replace("localhost", "127.0.0.1") ?? "",
  );
  expect((await inspect(new Uint8Array(await image.arrayBuffer()))).format).toBe("jpeg");
  expect((await platform.call("GET", `${PATH}/${made.id}/pages/0`)).body).toMatch(
    /viewBox="0 0 595 842"><image /,
  );
  const text = await platform.call("GET", `${PATH}/${made.id}/text/0`);
  // Text positions count from the bottom of the page, so 741 is near the top of 842. A precision
  // of -1 allows a difference of up to 5 points.
  expect(text.body).toHaveProperty("lines.1.words.0.quad.ll", { x: 56, y: expect.closeTo(741, -1) });
  expect(await platform.call("DELETE", `${PATH}/${made.id}`)).toMatchObject({ status: 204 });
});

test("the links of a page are areas of its drawing, and its text says where they lead", async () => {
  const link = (place: string, target: string) => `<</Type/Annot/Subtype/Link/Rect[${place}]${target}>>`;
  // There is no cross-reference table, so the reader has to find the objects by itself. The page
  // is 100 by 200 and turned by 90 degrees.
  const pdf = `%PDF-1.4
    1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
    2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 100 200]>> endobj
    3 0 obj <</Type/Page/Parent 2 0 R/Rotate 90/Annots[
      ${link("10 20 30 60", "/A<</S/URI/URI(https://a.test/?b&c)>>")} ${link("0 0 9 9", "/Dest[3 0 R/Fit]")}]>> endobj
    trailer <</Root 1 0 R>>`;
  const { id } = await finish(await publish(await upload(Buffer.from(pdf)), {}));
  const drawing = await platform.call("GET", `${PATH}/${id}/pages/0`);
  // Turned clockwise, the page's lower left corner comes to the upper left, so x and y change
  // places: the area from 10,20 to 30,60 starts at x 20, y 10 and is 40 wide and 20 high.
  expect(drawing.body).toContain('<rect id="link-0" x="20" y="10" width="40" height="20"');
  // A hotspot's referenceId is the key of its link. The web link has type 1, with the ampersand
  // escaped in its label but not in its uri; the link within the document has type 2 and a page
  // index from 0.
  expect((await platform.call("GET", `${PATH}/${id}/text/0`)).body).toMatchObject({
    hotspots: [{ id: "link-0", referenceId: "0" }, { id: "link-1" }],
    links: {
      0: { type: 1, uri: "https://a.test/?b&c", label: "https://a.test/?b&amp;c" },
      1: { type: 2, uri: "0" },
    },
  });
});

test("a search follows its flags, and refuses expressions that are invalid or never end", async () => {
  const published = await finish(await publish(await upload(await letter()), {}));
  // Each query is paired with the hits it must give, in order, or with the status 400. "bright
  // and" runs over a line break, %C2%AD is a soft hyphen that must be ignored, and the empty
  // matches of x* must not count as hits.
  const cases: [string, string[] | 400][] = [
    ["term=bright", ["Bright", "bright"]],
    ["term=Bright&matchCase=true", ["Bright"]],
    ["term=bright&wholeWord=true", ["bright"]],
    ["term=(kiel)", ["(Kiel)"]],
    ["term=bright and", ["bright and"]],
    ["term=bri%C2%ADght and", ["bright and"]],
    ["term=p.*l|x*&regularExpression=true", ["punctual"]],
    ["term=(&regularExpression=true", 400],
    ["term=(a*)*!&regularExpression=true", 400],
  ];
  for (const [query, expected] of cases) {
    const { status, body } = await search(published, query);
    expect(status === 200 ? body.map(({ context }) => context.termHit) : status, query).toEqual(expected);
  }
});

test("a term is found where it is hyphenated, and on a scan although its accent or its I is misread", async () => {
  const text =
    "The rent is paid by Mr Mül-\nler and by Ms Miller.\nAny questions go to Mr Müller in Hamburg.\nIan Illing has no plan for the land.\nZoë Ott signs.";
  const pages = layOutText([{ text, size: 12 }]);
  // Drawing the page as a picture drops its text, so the copy can be searched only by recognizing
  // the letters.
  const { bytes } = await renderPage(await writePdf(pages), 0, { format: "png" });
  const scan = await writePdf([
    { base: A4, drawings: [{ kind: "image", bytes, box: { left: 0, top: 0, ...A4 } }] },
  ]);
  // A footer of its own doesn't keep a scan from being read, and is found as well.
  const footer = `${"a copy of it ".repeat(5)}for Müller`;
  const drawings = [{ kind: "text" as const, text: footer, x: 50, y: 800 }];
  const file = await writePdf([...pages, { base: { source: scan, index: 0 }, drawings }]);
  const published = await finish(await publish(await upload(file), {}));
  const { body } = await search(published, "term=Müller");
  // Page 0 has real text and gives the hyphenated and the plain Müller, but not Miller. The scan
  // gives those two and the footer, which leaves Miller as the fourth: its i may be a misread ü.
  expect(body.map(({ pageIndex }) => pageIndex)).toEqual([0, 0, 1, 1, 1, 1]);
  // One hit a page is exact: "plan" and "land" contain "lan", which looks like Ian with a misread
  // I, and must not be found.
  for (const term of ["Ian", "Ian Illing", "Zoë"])
    expect((await search(published, `term=${term}`)).body.map(({ pageIndex }) => pageIndex)).toEqual([0, 1]);
});

test("a search without options finds a name in the boxes of a scanned form", async () => {
  // Each letter gets a cell 14.7 wide at steps of 14, so neighbours overlap by 0.7. The white
  // rectangle inside leaves a frame 0.7 thick, and the lines stand close to the letters as on a
  // printed form.
  const drawings = [..."BRIGHTWATER"].flatMap((text, index): Drawing[] => {
    const left = 100 + 14 * index;
    return [
      { kind: "rectangle", box: { left, top: 100, width: 14.7, height: 17 } },
      {
        kind: "rectangle",
        box: { left: left + 0.7, top: 100.7, width: 13.3, height: 15.6 },
        color: "#ffffff",
      },
      { kind: "text", text, x: left + 3, y: 113 },
    ];
  });
  const { bytes } = await renderPage(await writePdf([{ base: A4, drawings }]), 0, { format: "png" });
  const published = await finish(await publish(await upload(bytes), {}));
  expect((await search(published, "term=Brightwater")).body).not.toEqual([]);
});

test("a term is found where the font doesn't tell which letters it has joined", async () => {
  // The byte 1 draws the joined glyph f_f, so the first word looks like "office" while its text
  // doesn't say so. The plain "oice" is there to show that a word merely lacking the letters is no
  // hit.
  const text = "BT /F1 12 Tf 50 50 Td (The o\x01ice is no oice) Tj ET";
  const pdf = `%PDF-1.4
    1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
    2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]/MediaBox[0 0 300 100]>> endobj
    3 0 obj <</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources<</Font<</F1<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[1/f_f]>>>>>>>>>> endobj
    4 0 obj <</Length ${text.length}>> stream\n${text}\nendstream endobj
    trailer <</Root 1 0 R>>`;
  const published = await finish(await publish(await upload(Buffer.from(pdf, "latin1")), {}));
  expect((await search(published, "term=office")).body).toHaveLength(1);
});

test("a search without options, as for a redaction, also finds letters apart, in pictures or outside the page", async () => {
  const size = { width: 300, height: 80 };
  const drawing = { kind: "text" as const, text: "Agent Falcon", x: 20, y: 50, size: 36 };
  const { bytes } = await renderPage(await writePdf([{ base: size, drawings: [drawing] }]), 0, {
    format: "png",
  });
  // Fills the page with real text, so that the picture has to be read although the page is no mere
  // scan.
  const [letter] = layOutText([{ text: "This is a letter of some length. ".repeat(60), size: 12 }]);
  const picture = { kind: "image" as const, bytes, box: { left: 56, top: 700, ...size } };
  const apart = { kind: "text" as const, text: "F A L C O N – B A Y Ridge", x: 50, y: 800 };
  const outside = { kind: "text" as const, text: "Falcon's file", x: 50, y: 900 };
  // As a scanner's software may have read the picture.
  const misread = [
    ["Agent", 70],
    ["Fa1con", 170],
  ].map(([text, left]) => ({
    kind: "hidden-text" as const,
    text: String(text),
    box: { left: Number(left), top: 720, width: 100, height: 40 },
    rotation: 0 as const,
  }));
  const drawings = [...(letter?.drawings ?? []), picture, ...misread, apart, outside];
  const file = await writePdf([{ base: A4, drawings }]);
  const published = await finish(await publish(await upload(file), {}));
  // Asking for context leaves the search as wide as without options, whereas matchCase=false below
  // narrows it.
  const { body } = await search(published, "term=Falcon&context=true");
  // Drawings count y from the top and hits from the bottom. The picture's baseline is at 700 + 50
  // = 750, and the text at 900 ends up at -58, below the page's edge.
  expect(body.map(({ highlights }) => highlights[0]?.ll.y)).toEqual([
    expect.closeTo(842 - 750, -1),
    expect.closeTo(842 - 800, -1),
    expect.closeTo(842 - 900, -1),
  ]);
  expect((await search(published, "term=Agent Falcon")).body).toHaveLength(1);
  // Agent stands both in the picture and in the hidden text over it, but must be reported once.
  expect((await search(published, "term=Agent")).body).toHaveLength(1);
  // The hyphen must match the en dash, and the term must match letters set apart by spaces.
  expect((await search(published, "term=Falcon-Bay Ridge")).body).toHaveLength(1);
  expect((await search(published, "term=Falcon&matchCase=false")).body).toEqual([]);
  expect((await search(published, "term=Falcon’s")).body).toHaveLength(1);
});

test.each(["pdfExport", "tiffExport"])(
  "%s removes a redacted search hit and draws the overlay",
  async (cantrixView) => {
    const url = await upload(await letter());
    // The document is first published for viewing, because the hit's corners are needed as the
    // area to redact in the export.
    const [hit] = (await search(await finish(await publish(url, {})), "term=Brightwater")).body;
    const { ll, ur } = hit?.highlights[0] ?? expect.fail("There is no hit");
    const redactions = [{ llx: ll.x, lly: ll.y, urx: ur.x + 1 / 3, ury: ur.y, color: "#ffffff" }];
    // It hides the lines after the first.
    const overlay =
      '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 842 595"><path d="M0 0h760v595H0z" fill="#fff"/></svg>';
    // The page's own 90 degrees and these 270 make a full turn, so the result is upright and 595
    // wide. Only the listed page is exported, hence the single page expected below.
    const done = await finish(
      await publish(url, { cantrixView }, [{ index: 1, redactions, overlay, rotation: 270 }]),
    );
    const content = done._embedded["pa:get_publication_artifacts"][0]?._embedded["ac:get_artifact_content"];
    const file = `${platform.folder}/blobs/${content?.contentLinks[0]?.id}`;
    expect((await inspect(file)).pages).toMatchObject([{ width: expect.closeTo(595, 0) }]);
    expect(await readText(file)).toMatch(/^Our client \(Kiel\)/);
    // Recognizing reads what can be seen, so this checks the overlay as well, and not just the
    // file's text.
    expect(plainText((await recognize(file, 0)).lines)).toBe("Our client (Kiel) is bright");
  },
);

test("an export fits the paper, scales redactions from the caller's units, and names what it didn't apply", async () => {
  const url = await upload(await letter());
  const [hit] = (await search(await finish(await publish(url, {})), "term=Brightwater")).body;
  const { ll, ur } = hit?.highlights[0] ?? expect.fail("There is no hit");
  // The size is twice the page's 842 by 595, so the corners are doubled too and must be halved
  // again to cover the name.
  const page = {
    index: 1,
    size: { width: 1684, height: 1190 },
    redactions: [{ llx: ll.x * 2, lly: ll.y * 2, urx: ur.x * 2, ury: ur.y * 2, color: "#ffffff" }],
  };
  const done = await finish(
    await publish(url, { cantrixView: "pdfExport" }, [page], { pageSize: "a5", isoConformance: "a1b" }),
  );
  const content = done._embedded["pa:get_publication_artifacts"][0]?._embedded["ac:get_artifact_content"];
  const file = `${platform.folder}/blobs/${content?.contentLinks[0]?.id}`;
  expect(done).toMatchObject({ warnings: [{ message: expect.stringContaining("isoConformance") }] });
  // A5 lies sideways here because the page does.
  expect((await inspect(file)).pages).toMatchObject([{ width: 595, height: 420 }]);
  expect(await readText(file)).toMatch(/^Our client \(Kiel\)/);
});

// Both requests are accepted with 201, and the reason appears only after processing. finish works
// for them too, since it waits for any status other than Active.
test("a publication of what can't be rendered fails with the reason", async () => {
  const cases: [string, RegExp][] = [
    [await sampleUrl("Settlement letter draft.docx"), /not supported/],
    ["http://css.localhost/v3/files/none/stream", /not in the content storage/],
  ];
  for (const [url, reason] of cases) {
    const errors = [{ message: expect.stringMatching(reason) }];
    expect(await finish(await publish(url, {}))).toMatchObject({ status: "Failed", errors });
  }
});

test("markups are saved, read by source and page, and hidden once deleted", async () => {
  const query = async (text: string, variables: object) =>
    (
      await platform.call<{ data: Record<string, unknown>; errors?: unknown }>(
        "POST",
        "/markup/api/v1/graphql",
        { operationName: null, query: text, variables },
      )
    ).body;
  const save = (markups: object[]) =>
    query(
      "mutation ($markups: [JSON!]!) { saveMarkups(input: {markups: $markups}) { saved { id } errors { markup { id } error } } }",
      { markups },
    );
  const shape = { id: "m1", type: "rectangle", source: "s", page: 2, matrix: [1, 0, 5, 0, 1, 6] };
  const group = { id: "m2", type: "group", source: "s", page: 0, markups: [{ ...shape, id: "m3" }] };
  // m4 has no type, source or page. It is reported by itself, and the others are saved all the
  // same.
  expect(await save([shape, group, { id: "m4" }])).toMatchObject({
    data: { saveMarkups: { saved: [{ id: "m1" }, { id: "m2" }], errors: [{ markup: { id: "m4" } }] } },
  });
  const all =
    "query ($source: String!) { markups(source: $source, includeDeleted: false) { id matrix ... on Group { markups { id } } } }";
  // matrix is null for the group, which has none, and m1 has no markups field because the fragment
  // applies to groups only.
  expect(await query(all, { source: "s" })).toEqual({
    data: {
      markups: [
        { id: "m1", matrix: shape.matrix },
        { id: "m2", matrix: null, markups: [{ id: "m3" }] },
      ],
    },
  });
  const paged = "query ($input: MarkupInput) { markupsFiltering(input: $input) { id } }";
  const input = { filter: { source: "s", pageRange: { first: 2, last: 2 } } };
  // m2 lies on page 0 and stays out, although the shape inside it is on page 2.
  expect(await query(paged, { input })).toEqual({ data: { markupsFiltering: [{ id: "m1" }] } });
  // Deleting is a save of the same id with the deleted flag set.
  await save([{ ...shape, deleted: true }]);
  expect(await query(all, { source: "s" })).toMatchObject({ data: { markups: [{ id: "m2" }] } });
  // Without a source the query must be refused rather than list everything.
  expect(await query("{ markups { id } }", {})).toHaveProperty("errors");
});
