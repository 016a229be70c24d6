import {
  bindHotkeys,
  EditorLocaleManager,
  type EditorMode,
  HtmlEditor,
  loadPlugins,
  pluginNames,
} from "../define.ts";
import { drawChart, sampleDocument } from "./document.ts";
import { listHotkeys } from "./hotkeys.ts";

/** The plugins after which the toolbar has a divider. */
const groupEnds = new Set(["alignment", "link", "table", "charts"]);
const toolbarOrder = pluginNames
  .filter((name) => name !== "toolbar-divider")
  .flatMap((name) => (groupEnds.has(name) ? [name, "toolbar-divider" as const] : [name]));

const byId = <Found extends HTMLElement>(id: string) => document.getElementById(`sample-${id}`) as Found;
const mode = byId<HTMLSelectElement>("mode");
const locale = byId<HTMLSelectElement>("locale");
const dark = byId<HTMLInputElement>("dark");
const source = byId<HTMLDetailsElement>("source");

let editor: HtmlEditor | undefined;
let lifetime = new AbortController();
let html = sampleDocument;

for (const code of new EditorLocaleManager().getAvailableLocales()) {
  locale.add(new Option(EditorLocaleManager.getLocaleLabel(code), code));
}
mode.value = new URLSearchParams(location.search).get("mode") ?? "direct";
mode.onchange = open;
locale.onchange = open;
byId("reopen").onclick = open;
dark.onchange = applyColorScheme;
source.ontoggle = showSource;
void open();

/** Replaces the editor by a new one with every plugin, and carries the document over as stored text. */
async function open(): Promise<void> {
  lifetime.abort();
  lifetime = new AbortController();
  const { signal } = lifetime;
  editor?.destroy();
  // They come back once the new editor takes them.
  byId("hotkeys").replaceChildren();
  const host = document.createElement("div");
  byId("editor").replaceChildren(host);
  const created = new HtmlEditor(host, { mode: mode.value as EditorMode });
  editor = created;
  await Promise.all([created.waitForIframeReady(), created.setLocale(locale.value), created.setHtml(html)]);
  // The history starts from the document as it is then, so the chart is drawn first.
  const historyIndex = toolbarOrder.indexOf("history");
  await loadPlugins(created, toolbarOrder.slice(0, historyIndex));
  drawChart(created);
  await loadPlugins(created, toolbarOrder.slice(historyIndex));
  if (signal.aborted) return;

  const hotkeys = created.getHotkeys();
  bindHotkeys(created, hotkeys, signal);
  byId("hotkeys").replaceChildren(...listHotkeys(created, hotkeys));
  created.subscribeToContentChange(store);
  store(created.getHtml());
  applyColorScheme();
}

function store(text: string): void {
  html = text;
  showSource();
}

/** Only while somebody can see it: after each key, the text of a long document takes its time. */
function showSource(): void {
  if (source.open) byId("html").textContent = html;
}

/** An editor in a shadow root stays light: the class doesn't reach into it. */
function applyColorScheme(): void {
  for (const { documentElement } of [document, editor?.getDOMContext().getDocument() ?? document]) {
    documentElement.classList.toggle("dark", dark.checked);
  }
}
