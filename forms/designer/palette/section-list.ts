/** The list of one section: its entries as item models, shown by a runtime form. */
import { newId } from "#base/id";
import { readList, readRecord } from "#base/json";
import type { HeadingList } from "#forms/controls";
import type { JsonSchema } from "#forms/definition";
import type { ItemModel } from "#forms/items";
import type { ControlDefinition } from "#forms/protocol";
import type { GhostControls } from "../canvas/index.ts";
import { schemaIdOf } from "../schema/index.ts";
import type { ContextWith, DesignerContext, SectionName } from "../services/index.ts";
import type { Entry } from "./entries.ts";
import { addFacetFilterProperties, buildFacets, getSelectedFacets } from "./facets.ts";

/**
 * The item models, the $id of the list schema and the target of its child_items reference must
 * name the same schema, so they share this constant.
 */
const listSchemaId = schemaIdOf("designer/1.0.0", "DesignerList");

const newItemId = (): string => `ct-${newId().replaceAll("-", "")}`;

/** What the user has chosen for a section, kept in the personalization. */
export class SectionSettings {
  constructor(
    private readonly context: ContextWith<"configurationManager" | "personalization">,
    private readonly name: SectionName,
  ) {}

  /**
   * Reads the personalization at each call, so a value stored through another instance for the
   * same section shows up here too.
   */
  get(key: SettingName): unknown {
    return this.context.personalization.getPersonalizationProperty(this.#path(key));
  }

  set(key: SettingName, value: unknown): void {
    this.context.personalization.setPersonalizationProperty(this.#path(key), value);
  }

  /**
   * The user's stored choice wins over the configured default: a stored false keeps the section
   * open even when the default is true. A section that isn't collapsible counts as open whatever
   * has been stored.
   */
  get isCollapsed(): boolean {
    const { collapsible, collapsedByDefault } = this.context.configurationManager.getSection(this.name);
    return collapsible && (this.get("collapsedByDefault") ?? collapsedByDefault) === true;
  }

  /**
   * For the models section and "facetsSelected" this gives
   * designer.mainWindow.controlPalette.sections.models.facetsSelected. Changing the pattern would
   * lose the choices that users have already stored.
   */
  #path(key: SettingName): string {
    return `designer.mainWindow.controlPalette.sections.${this.name}.${key}`;
  }
}

type SettingName = "maxHeight" | "collapsedByDefault" | "facetsSelected" | "facetsCollapsed";

/**
 * Goes through fixed stages: the constructor registers the item models, createForm builds the form
 * that shows them, and initializeSection connects the list once the form is in the page. After
 * that recalculateUsedFields keeps the inUse marks in step with the canvas.
 */
export class SectionList {
  /**
   * Undefined until createForm has finished; until then #list is undefined too, and the methods
   * that need it do nothing.
   */
  root: HTMLElementTagNameMap["qz5mc-form-control"] | undefined;

  readonly #settings: SectionSettings;
  /** By item id. */
  readonly #items = new Map<string, { entry: Entry; data: Record<string, unknown> }>();
  /**
   * The section itself as an item: its child_items are the ids of the top entries. It is in #items
   * like the others.
   */
  readonly #folder: ItemModel;
  /**
   * Chosen before the form exists, because the configuration gives it to the list and #list later
   * finds the component by it.
   */
  readonly #listId = newItemId();

  /** The models and the form last until `signal` aborts. */
  constructor(
    private readonly context: DesignerContext,
    private readonly name: SectionName,
    private readonly title: string,
    entries: Entry[],
    private readonly signal: AbortSignal,
  ) {
    this.#settings = new SectionSettings(context, name);
    // getItem registers the entries as it goes, so #items is complete when the constructor
    // returns.
    this.#folder = this.getItem({ text: title, value: title, imageCss: "", children: entries });
    signal.addEventListener("abort", () => {
      for (const id of this.#items.keys()) context.itemManagerHelper.deleteModel(id);
    });
  }

  /**
   * Leaves out the section's own folder: three plain entries make four items, and the count is 3.
   * Folders further down are counted.
   */
  get entryCount(): number {
    return this.#items.size - 1;
  }

  async createForm(): Promise<void> {
    const schema = getListSchema();
    // Done before the form is created, so the first rendering already has the inUse values.
    this.#markUsedFields();
    const helper = this.context.itemManagerHelper;
    const { root, sendMessageToRuntime } = await helper.createInstanceOfRuntime({
      itemId: this.#folder.id,
      model: this.#folder,
      config: this.getModelListConfig(),
      schema,
      additionalSchemas: [schema],
      cssClass: "kzrd-sidebar-section",
      panel: "controlPalette",
      signal: this.signal,
    });
    this.root = root;
    // Registers the form under each folder's id, the same ids that recalculateUsedFields rebinds
    // later.
    for (const id of this.#folderIds) helper.addRuntimeCallback(sendMessageToRuntime, id, this.signal);
  }

  /** To be called once the form is in the page. */
  initializeSection(expandedChanged: (isExpanded: boolean) => void): void {
    const list = this.#list;
    if (!list) return;
    const options = { signal: this.signal };
    const storeSelection = () => this.#settings.set("facetsSelected", getSelectedFacets(list.facets));
    // The header of the filter has no property name, so it is stored as "Header" among the
    // collapsed facets. #setFacets looks for the same word when it restores the state.
    const storeCollapsed = () =>
      this.#settings.set("facetsCollapsed", [
        ...list.facets.filter(({ isCollapsed }) => isCollapsed).map(({ propertyName }) => propertyName),
        ...(list.facetedFilter?.isHeaderCollapsed ? ["Header"] : []),
      ]);
    list.addEventListener("qz5mc-onchange-expanded", () => expandedChanged(list.isExpanded), options);
    list.addEventListener("qz5mc-onchange-facets", storeSelection, options);
    list.addEventListener("qz5mc-onchange-facet-collapse", storeCollapsed, options);
    this.#setFacets();
  }

  /** Counts again which properties are on the canvas. */
  async recalculateUsedFields(): Promise<void> {
    // With no mark changed, the rebinding and the new facets are skipped.
    if (!this.#markUsedFields()) return;
    await Promise.all(this.#folderIds.map((id) => this.context.itemManagerHelper.rebind("child_items", id)));
    this.#setFacets();
  }

  getEntry(itemId: string): Entry | undefined {
    return this.#items.get(itemId)?.entry;
  }

  isSelected(itemId: string): boolean {
    return this.#list?.getSelectedItemIds().includes(itemId) === true;
  }

  /** New controls for the selected entries, or for the pressed one if it isn't among them. */
  loadSelectedElementsIntoDragContainer(pressedId: string): GhostControls | undefined {
    // Pressing a selected entry drags the whole selection; pressing another one drags just that
    // entry and leaves the selection out of it.
    const ids = this.isSelected(pressedId) ? (this.#list?.getSelectedItemIds() ?? []) : [pressedId];
    const entries = ids.flatMap((id) => this.#items.get(id)?.entry ?? []);
    const type = this.#items.get(pressedId)?.entry.type;
    // One set for the whole drag, passed to each createModels call, so that controls made together
    // can take account of one another's new property paths.
    const newPaths = new Set<string>();
    // The type comes from the pressed entry even when several are dragged. An unknown id or an
    // entry without a type, such as the section's folder, gives undefined and so no drag. Entries
    // without createModels add nothing.
    return type && { type, models: entries.flatMap((entry) => entry.createModels?.(newPaths) ?? []) };
  }

  /**
   * Works depth first: the children are registered while child_items is being built, before their
   * parent. An entry with an empty children array still counts as a folder.
   */
  private getItem(entry: Entry): ItemModel {
    const { text, value, imageCss, width = "", extendedInformation, type, children, facets } = entry;
    const id = newItemId();
    const data = {
      ...{ text, value, imageCss, width, type },
      tooltip: extendedInformation ?? "",
      isFolder: children !== undefined,
      child_items: children?.map((child) => this.getItem(child).id) ?? [],
      ...addFacetFilterProperties(this.context, facets ?? {}),
    };
    const model = { id, schemaId: listSchemaId, data };
    // The map holds the same data object that goes into the model; #markUsedFields writes inUse
    // into it.
    this.#items.set(id, { entry, data });
    this.context.itemManagerHelper.addModelToItemState(model);
    return model;
  }

  private getModelListConfig(): ControlDefinition {
    const section = this.context.configurationManager.getSection(this.name);
    // Entries of the models section keep the order they come in, the other sections are sorted
    // ascending. The collapsed state comes from SectionSettings, so a user's earlier choice
    // already applies when the list is first drawn.
    const list = {
      type: "ul-list",
      id: this.#listId,
      propertyPath: "child_items",
      label: { show: false, text: this.title },
      display: section.type,
      sort: this.name === "models" ? "" : "asc",
      allowSearch: section.search,
      isCollapsible: section.collapsible,
      collapsedByDefault: this.#settings.isCollapsed,
      allowFacetedFiltering: this.#hasFacets,
      // A finger scrolls the list up and down, and drags an item out of it sideways.
      listItemStyle: `touch-action: pan-y; ${section.listItemStyle}`,
      headerStyle: section.headerStyle,
      imageStyle: section.imageStyle,
    };
    return { type: "form-container", id: newItemId(), controls: [list] };
  }

  get #list(): HeadingList | undefined {
    return this.root?.getComponentModel(this.#listId) as HeadingList | undefined;
  }

  /**
   * The empty array makes flatMap drop items that aren't folders. The section's own folder is
   * among the results.
   */
  get #folderIds(): string[] {
    return [...this.#items].flatMap(([id, { entry }]) => (entry.children ? id : []));
  }

  get #hasFacets(): boolean {
    return this.name === "models" && this.context.configurationManager.getSection(this.name).facets;
  }

  /** True when an item has changed. */
  #markUsedFields(): boolean {
    const { configurationManager, formSchemaManager } = this.context;
    // Without facets, or with the inUse facet disabled, nothing is marked, and the false result
    // spares the caller a rebind.
    if (!this.#hasFacets || configurationManager.getModelsFacets().isInUse.enabled !== true) return false;
    const used = new Set(formSchemaManager.getBoundControls().map(({ runtime }) => runtime.propertyPath));
    // Compares before writing, so the result tells whether anything changed. An inUse that isn't
    // set yet differs from both true and false and counts as a change. Items without a type are
    // passed over.
    const changed = [...this.#items.values()].filter(
      ({ entry, data }) => entry.type && data.inUse !== used.has(entry.value),
    );
    for (const { entry, data } of changed) data.inUse = used.has(entry.value);
    return changed.length > 0;
  }

  #setFacets(): void {
    const list = this.#list;
    if (!list || !this.#hasFacets) return;
    const items = Array.from(this.#items.values(), ({ data }) => data);
    // Restores what initializeSection stored. This runs again after each recount, so the user's
    // selected and collapsed facets survive the new numbers.
    const collapsed = readList(this.#settings.get("facetsCollapsed"));
    if (list.facetedFilter) list.facetedFilter.isHeaderCollapsed = collapsed.includes("Header");
    list.setFacets(
      buildFacets(this.context, items, readRecord(this.#settings.get("facetsSelected")), collapsed),
    );
  }
}

function getListSchema(): JsonSchema {
  // Turns a list of names into entries for Object.fromEntries: "required readonly" with boolean
  // becomes required and readonly, each with { type: "boolean" }.
  const ofType = (type: string, names: string) => names.split(" ").map((name) => [name, { type }]);
  return {
    $id: listSchemaId,
    title: "DesignerList",
    type: "object",
    qvReferences: [
      {
        label: "definitionOfChildItems",
        propertyPath: "child_items",
        target: { schemaId: listSchemaId },
        cardinality: "toMany",
        preventCircularity: "any",
      },
    ],
    properties: {
      child_items: { type: "array", uniqueItems: true, items: { type: "string" } },
      ...Object.fromEntries([
        ...ofType("string", "text value type typeOf imageCss width controlType tooltip"),
        ...ofType("boolean", "required readonly repeating inUse isFolder"),
      ]),
    },
  };
}
