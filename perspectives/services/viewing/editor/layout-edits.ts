import type { JsonRecord } from "#base/json";
import type { LayoutComponent } from "#viewer";
import {
  componentCatalogue,
  divider,
  type ExportCatalogueEntry,
  exportCatalogue,
  exportContainers,
  toolCatalogue,
} from "./catalogues.ts";
import { keysOfDialog, type LayoutDraft, type LayoutEntry, newEntry } from "./layout-draft.ts";

/** A slot with the entries of its layout. */
export interface SlotState {
  slot: LayoutComponent;
  entries: LayoutEntry[];
  /** Keys of the layout that aren't entries, such as the toolbar's. */
  otherKeys?: string[];
}

export interface SlotPlace {
  /** The name of the sidebar of the split pane around it. */
  sidebarName?: string;
  /** A tab, which carries a title. */
  isTitled?: boolean;
}

export const findEntry = (entries: LayoutEntry[], key: string | undefined): LayoutEntry | undefined =>
  entries.find((entry) => entry.key === key);

const withEntries = (entries: LayoutEntry[], ...added: LayoutEntry[]): LayoutEntry[] => [
  ...entries,
  ...added.filter(({ key }) => !findEntry(entries, key)),
];

/** Replaces the entry with the same key, or adds it. */
export const putEntry = (entries: LayoutEntry[], entry: LayoutEntry): LayoutEntry[] =>
  withEntries(entries, entry).map((other) => (other.key === entry.key ? entry : other));

/** Both kinds of stamp panes offer the same tools, so they share their entry. It stays for the other one. */
const stampPanes = ["StampPane", "StampRasterPane"];

const isShared = ({ type }: LayoutEntry): boolean => stampPanes.includes(type);

/** Puts a component of the catalogue into a slot, in place of the earlier one and its entry. */
export function pickComponent(
  state: SlotState,
  component: string,
  { sidebarName, isTitled }: SlotPlace,
): SlotState {
  const listed = componentCatalogue.find(({ value }) => value === component);
  if (!listed) return state;
  const { value, label, action, title = "", layoutKey, ...fields } = listed;
  const entries = state.entries.filter((entry) => entry.key !== state.slot.layoutKey || isShared(entry));
  const slot: LayoutComponent = { component, ...(isTitled && { title }) };
  for (const [field, given] of Object.entries(fields)) {
    const [group = field, name] = field.split("__");
    slot[group] = name ? { [name]: given } : given;
  }
  if (typeof layoutKey !== "string") return { slot, entries };
  const ownKey = stampPanes.includes(component) ? layoutKey : freeKey(entries, layoutKey);
  const key = (component === "TabContainer" && sidebarName) || ownKey;
  return { slot: { ...slot, layoutKey: key }, entries: withEntries(entries, newEntry(key, component, key)) };
}

/** A split pane inside another one would otherwise hold itself. */
function freeKey(entries: LayoutEntry[], wanted: string): string {
  let key = wanted;
  for (let number = 2; findEntry(entries, key); number++) key = wanted + number;
  return key;
}

/** Gives a slot another key. With `reuse` it takes the entry that has this key, and gives up its own. */
export function changeLayoutKey(
  state: SlotState,
  newKey: string,
  reuse: boolean,
  { sidebarName }: SlotPlace,
): SlotState {
  const { slot, entries } = state;
  if (newKey === "" || newKey === slot.layoutKey || (findEntry(entries, newKey) && !reuse)) return state;
  const own = findEntry(entries, slot.layoutKey);
  const kept = own && isShared(own) ? [own] : [];
  const renamed = own
    ? entries.flatMap((entry) => (entry === own ? [{ ...own, key: newKey }, ...kept] : entry))
    : [...entries, newEntry(newKey, slot.component, sidebarName)];
  return {
    slot: { ...slot, layoutKey: newKey },
    entries: reuse ? entries.flatMap((entry) => (entry === own ? kept : entry)) : renamed,
  };
}

const fixedKeys = ["topToolbar", "container", "mainContainer", "exportDialogs"];

/** Why a slot can't have a typed key; "" if it can. */
export function checkLayoutKey(
  { slot, entries, otherKeys = [] }: SlotState,
  key: string,
  { sidebarName }: SlotPlace,
): string {
  if (key === "") return "layoutKey cannot be empty";
  if ([...fixedKeys, ...otherKeys].includes(key) || (key !== slot.layoutKey && findEntry(entries, key)))
    return "layoutKey already exists, choose another";
  if (slot.component !== "TabContainer") return "";
  if (sidebarName)
    return key === sidebarName
      ? ""
      : `layoutKey for TabContainer needs to match the parent sidebarName: ${sidebarName}`;
  const own = findEntry(entries, slot.layoutKey)?.sidebarName;
  return !own || key === own ? "" : `layoutKey for TabContainer needs to match the sidebarName: ${own}`;
}

export interface Tool {
  tool: string;
  props?: JsonRecord;
}

/** Changes a property that a tool has. Any other takes the place of `previousName`, with its default value. */
export function editToolProp(tool: Tool, name: string, value: unknown, previousName = name): Tool {
  const defaults = toolCatalogue.get(tool.tool) ?? {};
  if (!Object.hasOwn(defaults, name)) return tool;
  const { props = {} } = tool;
  if (Object.hasOwn(props, name)) return { ...tool, props: { ...props, [name]: value } };
  const kept = Object.entries(props).filter(([other]) => other !== previousName);
  return { ...tool, props: { ...Object.fromEntries(kept), [name]: defaults[name] } };
}

/** The title of an entry's settings; "" for an entry that has none. */
export function propsEditorTitle({ key, type }: LayoutEntry): string {
  return ["CustomButton", "CustomDropdown", "SearchTextInput"].includes(type)
    ? `Edit layout props ${key} (${type})`
    : "";
}

export const styleEditorTitle = ({ component }: LayoutComponent): string => `Edit style for ${component}`;

/** Puts an export dialog at a position of the list, or with "remove" takes it out. Its two entries follow. */
export function chooseExportDialog(draft: LayoutDraft, name: string, position: number): LayoutDraft {
  const { exportDialogs, entries } = draft;
  if (exportDialogs.includes(name)) {
    console.log(`Cannot select ${name} as it is already defined.`);
    return draft;
  }
  const old = exportDialogs[position];
  const isOld = ({ key, type }: LayoutEntry) => Boolean(old) && key === old + type;
  if (name === "remove")
    return {
      ...draft,
      exportDialogs: exportDialogs.toSpliced(position, 1),
      entries: entries.filter((entry) => !isOld(entry)),
    };
  const renamed = entries.map((entry) => (isOld(entry) ? { ...entry, key: name + entry.type } : entry));
  return {
    ...draft,
    exportDialogs: exportDialogs.toSpliced(position, 1, name),
    entries: withEntries(renamed, ...keysOfDialog(name), newEntry("pdfExportActions", "ExportActions")),
  };
}

/** Adds the list that a field of an export form offers, unless the layout has it. */
export function addExportOptionEntry(entries: LayoutEntry[], value: string): LayoutEntry[] {
  const list = exportCatalogue.find((entry) => entry.value === value)?.list;
  if (!list) return entries;
  return withEntries(entries, newEntry(list, "ExportOptions"));
}

/** What a slot of an export form can hold. */
export function exportFormChoices(
  nested: boolean,
  currentValue: string,
  parentComponent?: string,
): ExportCatalogueEntry[] {
  const fits = ({ value, components }: ExportCatalogueEntry) =>
    !components || !parentComponent || components.includes(parentComponent) || value === currentValue;
  return [...(nested ? [] : [...exportContainers, divider]), ...exportCatalogue.filter(fits)];
}
