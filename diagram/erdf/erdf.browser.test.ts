/*
 * Runs the eRDF modules against a real browser's DOM, from reading and writing triples to
 * exchanging shapes with a server. Most tests build a page from markup, act on it, and compare the
 * store's triples as short texts. Network, windows and downloads are replaced by spies, with
 * `serve` as a small server in memory.
 */
import { afterEach, expect, test, vi } from "vitest";
import { diagramOf, flow, model, task } from "#diagram/testing";
import {
  DataManager,
  doTransform,
  getRDFFromDOM,
  getSerializedDOM,
  graft,
  Literal,
  MetaTagHandler,
  openDownloadWindow,
  openXMLWindow,
  RESOURCE_CREATED,
  RESOURCE_RELOADED,
  RESOURCE_REMOVED,
  Resource,
  ResourceManager,
  serialize,
  TRIPLE_ADD,
  TRIPLE_SAVE,
  Triple,
  TripleCommand,
  TripleCommandHandler,
  XMLNS,
} from "./index.ts";

// The spies replace functions of the window that all tests share, so each test must give them
// back.
afterEach(() => vi.restoreAllMocks());

function open(xhtml: string): DataManager {
  const data = new DataManager(new DOMParser().parseFromString(xhtml, "application/xhtml+xml"));
  // Queries read the store, which is empty until the page has been parsed.
  data.init();
  return data;
}

/**
 * The profile stands beside another word because the attribute is a list. `MODEL.tool` shows that
 * prefixes match in any case.
 */
const page = (body: string, profile: string = XMLNS.ERDF) =>
  open(`<html xmlns="${XMLNS.XHTML}"><head profile="other ${profile}">
    <link rel="schema.model" href="urn:model#"/><link rel="model.collection" href="/shapes"/>
    <meta name="MODEL.tool" content="pen"/></head><body>${body}</body></html>`);

/**
 * Keeps the store's order, so comparisons with `toEqual` also check the order of reading.
 */
const about = (data: DataManager, subject: string) =>
  data.query(new Resource(subject)).map(({ predicate, object }) => `${predicate.name} ${object.value}`);

const sample = () =>
  diagramOf(model(task("a", 0, 0, { properties: { name: '<R&D> "1"' } }), task("b", 200, 0), flow("a", "b")));

test("triples are read from the head and the body, with known prefixes and the profile only", () => {
  // Each part has its own case: a title wins over the text, `other-name` has an unknown prefix, an
  // empty span says nothing, and the foreign `g` hides even the XHTML inside it.
  const body = `<div id="a" class="-model-task"><span class="model-name other-name" title="Pay">no</span>
    <span class="model-empty"/><a rel="model-next" href="#b">B</a><img class="model-icon" src="i.png" alt="I"/>
    <g xmlns="urn:other"><span xmlns="${XMLNS.XHTML}" class="model-hidden">x</span></g></div>`;
  const data = page(body);
  expect(about(data, "")).toEqual(["model urn:model#", "collection /shapes", "tool pen"]);
  expect(about(data, "#a")).toEqual(["type urn:model#task", "name Pay", "next #b", "icon i.png"]);
  // Labels describe the link's target and the image's source, so they don't appear under `#a`.
  expect([about(data, "#b"), about(data, "i.png")]).toEqual([["label B"], ["label I"]]);
  expect(page(body, "").query()).toEqual([]);
});

test("setObject replaces only its own predicate, and refuses subjects that aren't in the page", () => {
  // `model-names` with the same text guards against matching only the start of a class.
  const data = page('<div id="a"><span class="model-name">x</span><span class="model-names">x</span></div>');
  const name = (subject: Resource | Literal) =>
    new Triple(subject, { prefix: "model", name: "name" }, new Literal("y"));
  data.setObject(name(new Resource("#a")));
  // `setObject` changes the page only. The new span is appended, so `name` now follows `names`.
  data.init();
  expect(about(data, "#a")).toEqual(["names x", "name y"]);
  expect(() => data.addTriple(name(new Resource("#z")))).toThrow('the subject "z" is not in the document.');
  // A div with the id `a` exists, so the refusal comes from the kind of subject alone.
  expect(() => data.removeTriple(name(new Literal("a")))).toThrow("the subject is not a resource.");
});

test("grafted elements serialize as well-formed XML, without transient ones", () => {
  // Numbers and booleans become text and null is skipped. `?` is no valid tag, so a span takes its
  // place. The transient element is built, but left out when serializing.
  const div = graft(XMLNS.XHTML, null, [
    "div.a",
    { title: '"<' },
    1,
    false,
    null,
    ["i.transient"],
    ["?", "&"],
  ]);
  expect(serialize(div, true)).toBe('<div class="a" title="&quot;&lt;">1false<span>&amp;</span></div>');
  // A date is neither content nor a plain record of attributes.
  expect(() => graft(XMLNS.XHTML, null, ["div", new Date()])).toThrow("inscrutable");
});

test("a diagram's XHTML parses back to its triples, and converts to RDF", () => {
  const data = open(getSerializedDOM(sample()));
  expect(about(data, "#a")).toEqual(
    expect.arrayContaining(['name <R&D> "1"', "bounds 0,0,100,80", "outgoing #a-b", "parent #canvas"]),
  );
  expect(about(data, "#a-b")).toEqual(expect.arrayContaining(["dockers 50 40 50 40  # ", "target #b"]));
  expect(data.query(new Resource("#canvas"), { name: "render" })).toHaveLength(3);
  const rdf = new DOMParser().parseFromString(getRDFFromDOM(sample()), "text/xml");
  // The attribute is `rdf:about`, so the selector has to accept any namespace.
  expect(rdf.querySelector('[*|about="#a"] > name')?.textContent).toBe('<R&D> "1"');
  expect(rdf.querySelector('[*|about="#a-b"] > target')?.getAttributeNS(XMLNS.RDF, "resource")).toBe("#b");
});

test("doTransform applies a stylesheet, and gives -1 for a faulty one", async () => {
  const stylesheet = `<stylesheet version="1.0" xmlns="http://www.w3.org/1999/XSL/Transform">
    <template match="/"><value-of select="a/@n"/></template></stylesheet>`;
  // A `data:` URL lets `fetch` load the stylesheet without a server. Encoding keeps characters
  // such as `#` from ending the URL early.
  const transform = (text: string) => doTransform('<a n="7"/>', `data:,${encodeURIComponent(text)}`);
  expect(await transform(stylesheet)).toBe('<?xml version="1.0" encoding="UTF-8"?>7');
  // This loads without trouble but isn't XML, so the failure arises while parsing, not while
  // fetching.
  expect(await transform("<broken")).toBe(-1);
});

test("XML opens as plain text, so that its scripts can't run, and downloads under its name", async () => {
  const opened = vi.spyOn(window, "open").mockReturnValue(null);
  openXMLWindow("<script/>");
  // The blob's URL can still be read, because it is revoked only after a minute.
  const shown = await fetch(String(opened.mock.lastCall?.[0]));
  expect([shown.headers.get("content-type"), await shown.text()]).toEqual([
    "text/plain;charset=utf-8",
    "<script/>",
  ]);
  // Stops the real download; the mock's context is the anchor that was clicked.
  const clicked = vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(() => {});
  openDownloadWindow("a.xml", "<a/>");
  expect(clicked.mock.contexts).toMatchObject([{ download: "a.xml" }]);
});

test("a command passes along the chain until a handler takes it", () => {
  class Adder extends TripleCommandHandler {
    override process = ({ action }: TripleCommand) => action === TRIPLE_ADD;
  }
  const chain = new MetaTagHandler(new Adder());
  const triple = new Triple(new Resource(""), { prefix: "model", name: "tool" }, new Literal(true));
  // `Adder` takes nothing but additions, so the save reaches the end of the chain and gives false.
  const taken = [TRIPLE_ADD, TRIPLE_SAVE].map((action) => chain.handle(new TripleCommand(action, triple)));
  expect(taken).toEqual([true, false]);
});

/** A server that keeps divs by their URLs. */
function serve(): Map<string, string> {
  const divs = new Map<string, string>();
  vi.spyOn(window, "fetch").mockImplementation(async (url, { method, body } = {}) => {
    // Numbered by the divs stored so far, so successive POSTs yield r1, r2 and r3. Other methods
    // ignore the id.
    const id = `r${divs.size + 1}`;
    const created = `<div xmlns="${XMLNS.XHTML}" id="${id}"><a rel="model-entry" href="/shapes/${id}"/></div>`;
    if (method === "POST") return new Response(divs.set(`/shapes/${id}`, created) && created);
    if (method === "PUT") divs.set(String(url), String(body));
    // Read after a PUT has stored its body and before a DELETE drops the div, so both answer with
    // the div. An unknown URL gives 404.
    const div = divs.get(String(url));
    if (method === "DELETE") divs.delete(String(url));
    return new Response(div, { status: div ? 200 : 404 });
  });
  return divs;
}

test("syncGlobal gives shapes the server's ids, and saves each value once however often it runs", async () => {
  const [divs, diagram] = [serve(), sample()];
  const resources = new ResourceManager(page(""));
  await resources.syncGlobal(diagram);
  // A copy, because the server changes its map in place and would otherwise be compared with
  // itself.
  const first = new Map(divs);
  expect(diagram.canvas.children.map(({ resourceId }) => resourceId)).toEqual(["r1", "r2", "r3"]);
  // The flow was created third and its target `b` second, so references must follow the new ids.
  expect(divs.get("/shapes/r3")).toContain('<a rel="model-target" href="#r2"/>');
  // The divs now exist, so nothing is created, and old values are replaced rather than repeated.
  await resources.syncGlobal(diagram);
  expect(divs).toEqual(first);
});

test("resources are reloaded and removed, listeners hear what they asked for, and failures reject", async () => {
  const [divs, data] = [serve(), page("")];
  const resources = new ResourceManager(data);
  const heard: number[] = [];
  // The combined mask lets both events through, but not the creation below.
  resources.addListener(({ action }) => heard.push(action), RESOURCE_RELOADED | RESOURCE_REMOVED);
  // Removed at once by its token; otherwise the creation would add a 0 to `heard`.
  resources.removeListener(resources.addListener(() => heard.push(0), RESOURCE_CREATED));
  const resource = await resources.__createResource();
  // This version lacks the `model-entry` link, so removing the resource later relies on the URL it
  // already holds.
  divs.set(resource.url, `<div xmlns="${XMLNS.XHTML}" id="r1"><span class="model-name">New</span></div>`);
  await resource.reload();
  expect(about(data, "#r1")).toEqual(["name New"]);
  await resource.remove();
  expect([data.findDiv("r1"), heard]).toEqual([null, [RESOURCE_RELOADED, RESOURCE_REMOVED]]);
  // The server has dropped the div, so the same URL now answers 404.
  await expect(resource.reload()).rejects.toThrow("The server responded with an error: 404");
  expect(() => resources.getResource("#z")).toThrow("There is no model:entry URL.");
});

test("a general request appends its parameters, and tells if it can't be sent", async () => {
  const fetched = vi.spyOn(window, "fetch").mockResolvedValue(new Response());
  const resources = new ResourceManager(page(""));
  await new Promise((onSuccess) => resources.request("/a?b=1", { parameters: { c: "&" }, onSuccess }));
  // The address already has a query, so the parameter is joined with `&`, and its own `&` is
  // escaped as `%26`.
  expect(fetched.mock.lastCall?.[0]).toMatchObject({ url: `${location.origin}/a?b=1&c=%26` });
  // A method can't contain a space, so building the request throws before anything is sent.
  expect(resources.request("/a", { method: "no method" })).toBe(false);
});
