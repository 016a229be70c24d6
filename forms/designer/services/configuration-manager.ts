/*
 * Merges the host's settings into the built-in default and answers the designer's questions about
 * the result. `setConfiguration` starts from a fresh default, keeps control entries and panes out
 * of the general merge and leaves them to `mergeControlConfigurations`, which replaces them one by
 * one. `applyChanges` then edits the same object in place, until the next `setConfiguration` puts
 * a new one there. The getters read at the time of the call, so a result that a caller keeps can
 * be outdated after a new configuration.
 */
import {
  deepCopy,
  getMember,
  getNestedProperty,
  getPropertyObject,
  isValidObject,
  mergeObjects,
} from "#forms/definition";
import { lastSegment, parentPath } from "#forms/protocol";
import type { ThemeInformation } from "#forms/themes";
import {
  type ConfigurationChange,
  type ControlEntry,
  type DesignerConfiguration,
  getDefaultConfiguration,
  type PanelName,
  type PartialConfiguration,
  type SectionEntry,
  type SectionName,
} from "./configuration.ts";

/** Holds the active configuration: the built-in default with the host's merged into it. Callers only read it. */
export class ConfigurationManager {
  #configuration = getDefaultConfiguration();
  #markLoaded = () => {};

  /** Settles when the host has set a configuration for the first time. */
  readonly loaded = new Promise<void>((resolve) => {
    // The executor runs at once, so `#markLoaded` has to be declared above: assigning a private
    // field that does not exist yet throws.
    this.#markLoaded = resolve;
  });

  getConfiguration(): DesignerConfiguration {
    return this.#configuration;
  }

  get mainWindow() {
    return this.#configuration.designer.mainWindow;
  }

  /** What `configuration` leaves out, or has as null, returns to its default. */
  setConfiguration(configuration?: PartialConfiguration | null): void {
    const given = withoutNulls(configuration ?? {});
    const excludeKeys = ["controls", "controlConfigs"];
    // The new object has to be in place before the next step, which works on `mainWindow`.
    this.#configuration = mergeObjects(getDefaultConfiguration(), given, { excludeKeys });
    this.mergeControlConfigurations(given);
    // Only the first call settles `loaded`; resolving it again has no effect.
    this.#markLoaded();
  }

  /** Entries and panes are replaced whole. Entries for unknown control types are ignored. */
  mergeControlConfigurations(configuration: PartialConfiguration): void {
    // The copy keeps later edits, such as those of `applyChanges`, out of the caller's object.
    const given = deepCopy(configuration.designer?.mainWindow);
    const { controlPalette, properties } = this.mainWindow;
    for (const [type, entry] of Object.entries(given?.controlPalette?.controls ?? {}))
      if (entry && Object.hasOwn(controlPalette.controls, type)) controlPalette.controls[type] = entry;

    const entries = Object.values(controlPalette.controls).flatMap((entry) => [
      entry,
      ...Object.values(entry),
    ]);
    // Collected after the entries were replaced, so that panes which only a replaced entry named
    // can go. If a host gives text-box just `{ configName: "plain" }`, the built-in names
    // "integer", "number" and "currency" are no longer in use, and stored panes of these names are
    // dropped unless this call brings them.
    const names = new Set(entries.map((entry) => getMember(entry, "configName")));
    const panes = Object.entries({ ...properties.controlConfigs, ...given?.properties?.controlConfigs });
    // A host's new pane stays, since a later merge may bring the entry that names it.
    const isKept = (name: string) => names.has(name) || getMember(given?.properties?.controlConfigs, name);
    properties.controlConfigs = Object.fromEntries(
      panes.filter(([name]) => isKept(name)),
    ) as typeof properties.controlConfigs;
  }

  /** A switch flips, whatever value the change names. A section's height takes the new value. */
  applyChanges(changes: readonly ConfigurationChange[]): void {
    for (const { propertyPath, newValue } of changes) {
      const holder = getNestedProperty(this.#configuration, parentPath(propertyPath));
      const name = lastSegment(propertyPath);
      // A path that leads nowhere is skipped and creates nothing. That includes `shown` on an
      // entry that leaves it out, as the built-in "integer" entry of text-box does.
      if (!isValidObject(holder) || !Object.hasOwn(holder, name)) continue;
      // With `hide` at false, one change makes it true; the same path twice in one list ends at
      // false again.
      if (["enabled", "shown", "hide"].includes(name)) holder[name] = !holder[name];
      else if (name === "maxHeight" && typeof newValue === "number") holder[name] = newValue;
    }
  }

  /**
   * One entry with both flags is enough. The built-in text-box entry thus shows its "integer"
   * variant too, though that entry has no flags, and `shown: false` on a data type does not hide
   * it while the type's entry is shown.
   */
  isControlToBeShown(type: string, dataType?: string): boolean {
    return this.#getEntries(type, dataType).some(
      (entry) => entry?.shown === true && entry.supported === true,
    );
  }

  /** The name of the control's pane. The entry for its data type wins. */
  getConfigName(type: string, dataType?: string): string | undefined {
    // An empty name counts as missing: "currency" in a text-box gives "currency", while a data
    // type without an entry gives "text-box".
    const [ofType, ofDataType] = this.#getEntries(type, dataType);
    return ofDataType?.configName || ofType?.configName;
  }

  getSection(name: SectionName): SectionEntry {
    return this.mainWindow.controlPalette.sections[name];
  }

  /** The configured title of a palette section or property pane. */
  getTitleByLocale(
    name: SectionName | "controlProperties" | "fieldProperties",
    locale: string,
    fallback: string,
  ): string {
    const { controlPalette, properties } = this.mainWindow;
    const title = getMember({ ...controlPalette.sections, ...properties }[name].title, locale);
    return typeof title === "string" ? title : fallback;
  }

  getDesignerPanelTheme(panel: PanelName): ThemeInformation {
    return this.mainWindow[panel].themes;
  }

  getNumericInputAlignment(_type: string, dataType = ""): string {
    return getMember(this.mainWindow.properties.numericInputAlignment, dataType) === "start"
      ? "start"
      : "end";
  }

  /**
   * Arrow functions keep their `this` when passed on alone, and look up the configuration anew at
   * each call.
   */
  readonly getModelsFacets = () => this.mainWindow.controlPalette.modelsFacets;
  readonly getCanvasSupportedThemes = () => this.mainWindow.canvas.supportedThemes;
  readonly toShowAsSection = () => this.mainWindow.properties.showAsSection;
  readonly isFieldPropertiesSectionEnabled = () => this.mainWindow.properties.fieldProperties.shown;
  readonly getLinkUrlList = () => this.mainWindow.properties.link.urls;
  readonly getIFrameUrlList = () => this.mainWindow.properties.iframe.urls;
  readonly getLinkReferrerPoliciesList = () => this.mainWindow.properties.link.referrerPolicies;
  readonly getIFrameReferrerPoliciesList = () => this.mainWindow.properties.iframe.referrerPolicies;
  readonly getIFrameSandboxOptions = () => this.mainWindow.properties.iframe.sandboxOptions;
  readonly getLinkSectionAllowText = () => this.mainWindow.properties.link.allowText;
  readonly getIframeSectionAllowText = () => this.mainWindow.properties.iframe.allowText;
  readonly presetsForFileUpload = () => this.mainWindow.properties.fileUpload.presets;
  readonly getConstraintsEnabled = () => this.mainWindow.properties.constraints.enabled === true;
  readonly getSupportedExpressionKeys = () => this.mainWindow.properties.constraints.supportedExpressionKeys;
  readonly getPreviewToolbar = () => this.#configuration.designer.previewWindow.uiPreview.previewToolbar;
  readonly getPreviewSchemaToolbar = () => this.#configuration.designer.previewWindow.schema;
  readonly getPreviewFormDefinitionToolbar = () => this.#configuration.designer.previewWindow.formdefinition;

  /**
   * The order is fixed, type first and data type second, since `getConfigName` takes them by
   * position. Either may be undefined.
   */
  #getEntries(type: string, dataType: string | undefined): (ControlEntry | undefined)[] {
    const entry = getPropertyObject(this.mainWindow.controlPalette.controls, type);
    return [entry, getPropertyObject(entry, dataType) as ControlEntry | undefined];
  }
}

/**
 * A reviver that returns undefined removes the member, so the merge finds nothing there and the
 * default stays. The round trip through JSON also makes a copy.
 */
const withoutNulls = <T>(json: T): T =>
  JSON.parse(JSON.stringify(json), (_name, value) => (value === null ? undefined : value));
