/*
 * Turns a viewer layout, where settings lie under freely named keys, into a draft with a flat list
 * of entries, and back. `readLayout` follows the keys from the root pane, the toolbar and the
 * export dialogs, and makes an entry for each; what it doesn't reach goes to `others`.
 * `writeLayout` walks the edited entries with the same `keysInUse`, so both directions agree on
 * what belongs to the layout. `toEntry` and `toValue` undo each other and have to change together.
 */
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import type { LayoutComponent, ViewerLayout } from "#viewer";
import { defaultOptions, optionKeys } from "../layouts/export-options.ts";

/** A control's settings can have members of the same names as an entry's own. */
const ownSettings = Symbol("`key` and `type` of the settings");

/** An entry of a layout as the editor keeps it. `type` is the component that owns the key. */
export interface LayoutEntry {
  key: string;
  type: string;
  /**
   * Spreading an entry copies this member too, so it survives edits that build a new entry from
   * the old one.
   */
  [ownSettings]?: JsonRecord;
  [field: string]: unknown;
}

export const toolbarSections = ["left", "center", "right"] as const;

/** A layout while it is edited. */
export interface LayoutDraft {
  root: LayoutComponent;
  /**
   * "" if the layout names no toolbar; `writeLayout` then chooses a name once there are sections.
   */
  topToolbar: string;
  toolbar: Partial<Record<(typeof toolbarSections)[number], LayoutComponent[]>>;
  entries: LayoutEntry[];
  exportDialogs: string[];
  /** What the editor doesn't know, and writes back as it is. */
  others: JsonRecord;
}

type EntryKey = Pick<LayoutEntry, "key" | "type">;

export const emptyPane: LayoutComponent = { component: "" };

export const paletteTypes = ["MarkupPane", "TakeoffPane", "StampRasterPane", "StampPane", "RasterPane"];

/** The field under which an entry keeps a value that is a list, by its type. */
const listFields = new Map<string, string>([
  ...paletteTypes.map((type) => [type, "items"] as const),
  ["SearchTextInput", "searchOptions"],
  ["NavigationPane", "filters"],
  ["ExportActions", "actions"],
  ["ExportOptions", "options"],
]);

const mainContainerKey = "mainContainerLayoutKey";

/**
 * Each slot comes out as a new object with a text for `component`, and its other fields stay as
 * they are.
 */
export const readSlots = (list: unknown): LayoutComponent[] =>
  readList(list)
    .map(readRecord)
    .map((slot) => ({ ...slot, component: readText(slot.component) }));

export function readLayout(layout: ViewerLayout): LayoutDraft {
  // The clone keeps the draft apart from the caller's layout. The defaults taken out here are left
  // out again on writing while they are empty.
  const { container, mainContainer, topToolbar = "", exportDialogs = [], ...given } = structuredClone(layout);
  const values: JsonRecord = given;
  let [root = { component: "PageContainer" }] = readSlots(container && [container]);
  if (!container && mainContainer) {
    const panes = readSlots(mainContainer);
    // The last tab container counts as the sidebar. With panes PageContainer and TabContainer
    // "side", the new split pane gets `sidebarName` "side"; without a tab container it gets its
    // own key.
    const sidebarName = panes.findLast(({ component }) => component === "TabContainer")?.layoutKey;
    root = { component: "FullSizeSplitPane", layoutKey: mainContainerKey };
    // The split pane goes into `values` like a given one, so that `keysInUse` below finds it and
    // its panes.
    values[mainContainerKey] = { primary: "first", sidebarName: sidebarName ?? mainContainerKey, panes };
  }
  const sections = Object.entries(readRecord(values[topToolbar]));
  const toolbar = Object.fromEntries(sections.map(([section, slots]) => [section, readSlots(slots)]));
  const keys = keysInUse({ root, toolbar, exportDialogs }, values);
  // The toolbar has its own member in the draft. If its key weren't known here, it would also end
  // up in `others`.
  const known = [topToolbar, ...keys.map(({ key }) => key)];
  return {
    root,
    topToolbar,
    toolbar,
    entries: keys.map(({ key, type }) => toEntry(key, type, values[key])),
    exportDialogs,
    others: Object.fromEntries(Object.entries(values).filter(([key]) => !known.includes(key))),
  };
}

/** The inverse of `readLayout`. Entries that no component names any more are left out. */
export function writeLayout(draft: LayoutDraft): ViewerLayout {
  const { root, toolbar, entries, exportDialogs, others } = draft;
  // Later entries win if two have the same key.
  const values = Object.fromEntries(entries.map((entry) => [entry.key, toValue(entry)]));
  // A list entry without its list has the value `undefined` and is dropped here, so the layout
  // gets no key for it.
  const used = keysInUse({ root, toolbar, exportDialogs }, values).filter(
    ({ key }) => values[key] !== undefined,
  );
  // A layout that had no toolbar gets the key "toolbar" as soon as the draft has a section, even
  // one with an empty list.
  const topToolbar = draft.topToolbar || (Object.keys(toolbar).length > 0 ? "toolbar" : "");
  return {
    ...others,
    ...(topToolbar && { topToolbar, [topToolbar]: toolbar }),
    container: root,
    ...(exportDialogs.length > 0 && { exportDialogs }),
    ...Object.fromEntries(used.map(({ key }) => [key, values[key]])),
  };
}

/** The keys of the panes from the root down, of the toolbar's controls, and of the export. */
function keysInUse(
  { root, toolbar, exportDialogs }: Pick<LayoutDraft, "root" | "toolbar" | "exportDialogs">,
  values: JsonRecord,
): EntryKey[] {
  const keys = new Map<string, EntryKey>();
  function visit({ component, layoutKey: key }: LayoutComponent) {
    // A key counts once, with the component that names it first. As it is noted before its panes
    // and tabs are visited, containers that hold each other end here and don't recurse forever.
    if (!key || keys.has(key)) return;
    keys.set(key, { key, type: component || "unknown" });
    const { panes, tabs } = readRecord(values[key]);
    [panes, tabs].flatMap(readSlots).forEach(visit);
  }
  [root, ...Object.values(toolbar).flat()].forEach(visit);
  return [...keys.values(), ...exportKeys(exportDialogs, (key) => values[key] !== undefined)];
}

/** The keys of the export section, in its order. */
export function exportKeys(exportDialogs: string[], exists: (key: string) => boolean): EntryKey[] {
  const keys = [
    ...exportDialogs.flatMap(keysOfDialog),
    ...optionKeys.map((key) => ({ key, type: "ExportOptions" })),
    { key: "pdfExportActions", type: "ExportActions" },
  ];
  // An "Export" entry is listed for each dialog even without a value, the others only if they
  // exist: ["pdf"] with no values gives just "pdfExport".
  return keys.filter(({ key, type }) => type === "Export" || exists(key));
}

export const keysOfDialog = (name: string): EntryKey[] =>
  ["Export", "ExportDefaults"].map((type) => ({ key: name + type, type }));

function toEntry(key: string, type: string, value: unknown): LayoutEntry {
  const field = listFields.get(type);
  // A value that isn't a list leaves the field unset, and `toValue` then returns `undefined`.
  if (field) return { key, type, ...(Array.isArray(value) && { [field]: value }) };
  const settings = readRecord(value);
  // Settings { label: "Go", key: "g" } under "customButton" become an entry with the key
  // "customButton", and { key: "g" } is kept under the symbol until `toValue` puts it back.
  const shadowed = Object.entries(settings).filter(([name]) => name === "key" || name === "type");
  return {
    ...settings,
    key,
    type,
    ...(shadowed.length > 0 && { [ownSettings]: Object.fromEntries(shadowed) }),
  };
}

function toValue({ key, type, [ownSettings]: shadowed, ...fields }: LayoutEntry): unknown {
  const field = listFields.get(type);
  // `shadowed` comes last and restores the settings' own `key` and `type`, which were taken off as
  // the entry's.
  return field ? fields[field] : { ...fields, ...shadowed };
}

const paletteTitles: Record<string, string> = {
  MarkupPane: "toolPalette.shapes",
  TakeoffPane: "toolPalette.takeoff",
  StampRasterPane: "toolPalette.annotations",
  StampPane: "toolPalette.annotations",
};

/** The entry that a component starts with. */
export function newEntry(key: string, type: string, sidebarName = ""): LayoutEntry {
  // RasterPane has no title here and so starts without `items`; it isn't written until it gets
  // some.
  const title = paletteTitles[type];
  if (title) return { key, type, items: [{ title, tools: [] }] };
  const fields: Record<string, JsonRecord> = {
    TabContainer: { sidebarName, tabs: [] },
    FullSizeSplitPane: { primary: "first", sidebarName: "", activeTab: "", panes: [emptyPane, emptyPane] },
    NavigationPane: { filters: [] },
    ExportActions: { actions: [] },
    ExportOptions: { options: defaultOptions(key) },
  };
  // A type without fields above gets a bare entry, since spreading `undefined` adds nothing.
  return { key, type, ...fields[type] };
}
