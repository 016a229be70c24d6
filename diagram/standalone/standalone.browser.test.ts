/*
 * Exercises the standalone entry points in a real page: plugin configuration, cookie polling,
 * resizing, address parameters, gradients, opening a model by its address, and callbacks at page
 * load. Cookies, timers, `fetch` and the ready state are replaced where a test needs to control
 * them, while editors are built for real from the BPMN stencil set. Tests that change the page's
 * address put it back before they check anything, so that a failure doesn't carry over.
 */
import { afterEach, expect, test, vi } from "vitest";
import { readStencilSet } from "#diagram/core";
import { Editor, type EditorOptions, type Plugin } from "#diagram/editor";
import { bpmnNamespace, bpmnStencilSet } from "#diagram/stencilsets";
import { model, task } from "#diagram/testing";
import {
  _loadPlugins,
  adjustGradient,
  Cookie,
  createByUrl,
  getParamFromUrl,
  init,
  PageStart,
  resizeFix,
} from "./index.ts";

// Runs after a failed test too, so that fake timers or a mocked `fetch` don't reach the next one.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const options = (variant: Partial<EditorOptions["variant"]> = {}): EditorOptions => ({
  host: document.createElement("div"),
  stencilSet: readStencilSet(bpmnStencilSet),
  variant: {
    canvasSize: { width: 800, height: 600 },
    keepsStructure: true,
    plugins: [],
    navigateToProcess() {},
    ...variant,
  },
  showProblem() {},
});

/**
 * The first two entries lack a name or a source. "Needs" asks for the BPMN namespace without its
 * last character, which shows that a prefix isn't enough, and "First" lists a foreign namespace
 * beside the right one, which shows that one match will do.
 */
const configuration = `<config><plugins>
  <plugin name="" source="x"/><plugin name="NoSource"/>
  <plugin name="Second" source="x" size="2"><requires namespace=""/><property own="1"/><property/></plugin>
  <plugin name="Broken" source="x"/>
  <plugin name="First" source="x"><requires namespace="other#"/><requires namespace="${bpmnNamespace}"/></plugin>
  <plugin name="Needs" source="x"><requires namespace="${bpmnNamespace.slice(0, -1)}"/></plugin>
  <plugin name="Shuns" source="x"><notUsesIn namespace="${bpmnNamespace}"/></plugin>
  <plugin name="Later" source="x" engaged="false"/>
</plugins><properties><property group="File"/></properties></config>`;

test("a configuration decides which plugins start and in which order; others are activated by name", () => {
  const errors = vi.spyOn(console, "error").mockImplementation(() => {});
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const availablePlugins = _loadPlugins(configuration);
  expect(errors).toHaveBeenCalledTimes(2);
  // "Second" is first in the list because the two entries before it were dropped. Its own property
  // precedes the shared one, and the `property` without attributes is gone.
  expect(availablePlugins[0]).toMatchObject({ size: "2", properties: [{ own: "1" }, { group: "File" }] });

  const onSelectionChanged = vi.fn();
  // "First" stands before "Second" here but after it in the configuration, so the result tells
  // which order counts. "Unlisted" has no entry there, and "Part" belongs to "Later".
  const plugins = ["First", "Second", "Broken", "Needs", "Shuns", "Later", "Unlisted", "Part"].map(
    (name): Plugin => ({
      name,
      ...(name === "Part" && { partOf: "Later" }),
      start() {
        if (name === "Broken") throw new Error(name);
        return { onSelectionChanged };
      },
    }),
  );
  const editor = new Editor(options({ plugins, availablePlugins }));
  const engaged = () => editor.getAvailablePlugins().flatMap((each) => (each.engaged ? each.name : []));
  expect(engaged()).toEqual(["Second", "First"]);
  // The arguments that the callback gets for each name: false with a reason, or just true.
  const answers = {
    Unlisted: [false, "NOTFOUND"],
    First: [false, "YETACTIVATED"],
    Needs: [false, "REQUIRESTENCILSET"],
    Shuns: [false, "NOTUSEINSTENCILSET"],
    Broken: [false, "INITFAILED"],
    Later: [true],
  };
  for (const [name, answer] of Object.entries(answers)) {
    const callback = vi.fn();
    editor.activatePluginByName(name, callback);
    expect(callback.mock.calls, name).toEqual([answer]);
  }
  expect(engaged()).toEqual(["Second", "First", "Later"]);
  // Activating "Later" has also started its part, which comes last among the loaded plugins.
  expect(editor.loadedPlugins.at(-1)?.type).toBe("Part");
  onSelectionChanged.mockClear();
  editor.updateSelection();
  // One call each for "Second", "First", "Later" and "Part". The calls made while plugins started
  // were cleared above.
  expect(onSelectionChanged).toHaveBeenCalledTimes(4);
  expect(() => _loadPlugins("<config>")).toThrow(SyntaxError);
  editor.dispose();
});

test("cookie listeners hear of each change once, and window resizes are merged", () => {
  vi.useFakeTimers();
  const cookies = vi.spyOn(document, "cookie", "get").mockReturnValue("a=1");
  const [watcher, listener] = [new Cookie(), vi.fn()];
  watcher.onChange(listener, 50);
  // Three polls fit into 150 ms, but just the first finds a difference. The value of "b" is cut at
  // its second "=", which leaves "x".
  cookies.mockReturnValue("a=2; b=x=y");
  vi.advanceTimersByTime(150);
  watcher.stop();
  // This change comes after the stop, so the listener must not hear of it.
  cookies.mockReturnValue("");
  vi.advanceTimersByTime(150);
  expect(listener.mock.calls).toEqual([[{ a: "2", b: "x" }]]);

  const resize = vi.spyOn(window, "resizeBy").mockImplementation(() => {});
  // The second call falls into the wait of the first and merges with it; the third comes after
  // that wait has ended. Two runs with two resizes each make four.
  for (const wait of [0, 100, 100]) {
    resizeFix();
    vi.advanceTimersByTime(wait);
  }
  expect(resize).toHaveBeenCalledTimes(4);
});

test("a parameter is found after any ? or & of the address, and a gradient takes one color", () => {
  const address = location.href;
  // "ap" must not pass for "p". "q" stands in the fragment and is found with an empty value, while
  // "x" has no "=" and isn't found.
  history.replaceState(null, "", "?ap=5&p=a%20b&list[]=2#x&q=");
  const found = ["p", "list[]", "q", "x"].map(getParamFromUrl);
  history.replaceState(null, "", address);
  expect(found).toEqual(["a%20b", "2", "", undefined]);

  const gradient = document.createElement("div");
  gradient.innerHTML = '<stop stop-color="red"></stop><stop stop-color="blue"></stop>';
  const colors = () => Array.from(gradient.children, (stop) => stop.getAttribute("stop-color"));
  const [first] = gradient.children;
  if (first) adjustGradient(gradient, first);
  expect(colors()).toEqual(["red", "blue"]);
  if (first) adjustGradient(gradient, first, true);
  expect(colors()).toEqual(["red", "red"]);
});

test("a page opens the model that its address names, and nothing if the request fails", async () => {
  const address = location.href;
  const [json, fetched] = [model(task("a", 0, 0)), vi.spyOn(window, "fetch")];
  fetched.mockResolvedValueOnce(Response.json({ modelId: "7", model: json }));
  // The slash in the id has to be encoded, or the request would leave the `model` path.
  history.replaceState(null, "", "?id=../7");
  // `init` reads the address before it first waits, so the address can be restored while the
  // request is still open.
  const opening = init(options());
  history.replaceState(null, "", address);
  const editor = await opening;
  expect(fetched).toHaveBeenCalledWith("./service/model/..%2F7/json");
  expect(editor?.diagram.shapes.find("a")).toBeDefined();
  expect(editor?.diagram.canvas.resourceId).toBe("7");
  editor?.dispose();
  // Here the answer is the model itself with an id, not a record around it.
  fetched.mockResolvedValueOnce(Response.json({ ...json, id: "8" }));
  const other = await createByUrl("/8", options());
  expect([other?.diagram.canvas.resourceId, other?.diagram.shapes.size]).toEqual(["8", 1]);
  other?.dispose();
  // The first answer is valid JSON with a failing status, the second succeeds but isn't JSON.
  for (const answer of [new Response("{}", { status: 404 }), new Response("<html>")]) {
    fetched.mockResolvedValueOnce(answer);
    expect(await createByUrl("/missing", options())).toBeUndefined();
  }
});

test("callbacks wait for the page's load and run in order; a required script is added once", async () => {
  // The test page has loaded already, and without this the callbacks would run at once instead of
  // being queued.
  vi.spyOn(document, "readyState", "get").mockReturnValue("loading");
  const start = new PageStart();
  const order: number[] = [];
  for (const number of [1, 2]) start.register(() => order.push(number));
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(order).toEqual([]);
  // The first call empties the queue, so the second one runs nothing again.
  start.kick();
  start.kick();
  start.register(() => order.push(3));
  await vi.waitFor(() => expect(order).toEqual([1, 2, 3]));
  expect([start.require("data:,"), start.require("data:,")]).toEqual([true, false]);
  expect(document.querySelectorAll('script[src="data:,"]')).toHaveLength(1);
});
