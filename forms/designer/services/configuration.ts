/** The document with which a host shapes the designer, and its built-in default. */
import { defaultUploadPresets } from "#forms/definition";
import type { ControlDefinition } from "#forms/protocol";
import { type ThemeInformation, themeNames } from "#forms/themes";
import type { UploadPreset } from "../schema/index.ts";
import type { Choice } from "./designer-element.ts";

/**
 * The complete document. Readers such as `ConfigurationManager` go down these paths without
 * checks, which works because a host's part is merged into a full default. A new required member
 * therefore needs a value in `getDefaultConfiguration`.
 */
export interface DesignerConfiguration {
  designer: {
    supportedThemes: string[];
    mainWindow: {
      canvas: Record<CanvasSwitch, { enabled: boolean }> & { supportedThemes: string[] };
      controlPalette: PaletteConfiguration;
      properties: PropertiesConfiguration;
      toolbar: ToolbarConfiguration;
    };
    previewWindow: {
      uiPreview: {
        previewToolbar: { resolution: string[]; visualState: string[] };
        supportedThemes: string[];
      };
      schema: { schemaToolbar: string[] };
      formdefinition: { formdefinitionToolbar: string[] };
    };
  };
}

/** What a host gives: any part of the configuration. */
export type PartialConfiguration<T = DesignerConfiguration> = T extends unknown[]
  ? T
  : { [Key in keyof T]?: PartialConfiguration<T[Key]> };

/**
 * One edit for `ConfigurationManager.applyChanges`. The last segment of the path decides what
 * happens: "enabled", "shown" and "hide" flip, "maxHeight" is set, and other names are ignored.
 */
export interface ConfigurationChange {
  /** Such as "designer.mainWindow.toolbar.undo.hide". */
  propertyPath: string;
  /**
   * Read only for "maxHeight", and there only if it is a number.
   */
  newValue?: unknown;
}

export type CanvasSwitch = "leftSplitter" | "rightSplitter" | "leftCollapse" | "rightCollapse";
/**
 * Each name has to be a member of `mainWindow` that has `themes`, since `getDesignerPanelTheme`
 * uses it as the key.
 */
export type PanelName = "toolbar" | "controlPalette" | "properties";
/**
 * These are keys of `controlPalette.sections`. `getTitleByLocale` looks them up in one object
 * together with the members of `properties`, so a section must not share a name with one of those.
 */
export type SectionName = "components" | "models" | "templates";
export type FacetName = "isInUse" | "required" | "readonly" | "repeating" | "typeOf" | "controlType";

export interface Panel {
  /** Variables that replace those of a theme within the panel, by theme name. */
  themes: ThemeInformation;
}

/**
 * The two groups have opposite senses: a button of the first is on with `shown: true`, one of the
 * second with `hide: false`. A flip of the default turns either kind off.
 */
type ToolbarConfiguration = Panel &
  Record<"addTemplate" | "preview" | "saveLayoutTemplate" | "saveTemplate", { shown: boolean }> &
  Record<"cut" | "copy" | "paste" | "delete" | "redo" | "undo", { hide: boolean }>;

export interface PaletteConfiguration extends Panel {
  startingWidth: string;
  excludeEncryptedFields: boolean;
  sections: Record<SectionName, SectionEntry>;
  modelsFacets: Record<FacetName, { enabled: boolean }>;
  /** By control type. */
  controls: Record<string, ControlEntry>;
}

/**
 * What palette sections and the two property panes have in common, so `getTitleByLocale` can treat
 * them alike.
 */
interface Collapsible {
  collapsible: boolean;
  collapsedByDefault: boolean;
  shown: boolean;
  /** By locale. */
  title: Record<string, string>;
}

export interface SectionEntry extends Collapsible {
  facets: boolean;
  /** In percent of the palette's height. */
  maxHeight: number;
  search: boolean;
  type: string;
  listItemStyle: string;
  headerStyle: string;
  imageStyle: string;
}

/**
 * Settings and data types are members of the same object. The index signature therefore has to
 * admit strings and booleans as well, and code that reads a data type's entry must narrow or cast
 * it. No data type can be called "configName", "shown" or "supported".
 */
export interface ControlEntry {
  /** The name of the control's pane in `controlConfigs`. */
  configName?: string;
  /**
   * Counts only together with `supported` in the same entry; either one missing is the same as
   * false.
   */
  shown?: boolean;
  supported?: boolean;
  /** Further entries, by data type. */
  [dataType: string]: ControlEntry | string | boolean | undefined;
}

/**
 * Shared by links and iframes, which each have their own lists.
 */
interface AddressSettings {
  urls: { url: string; displayName: string }[];
  referrerPolicies: Choice[];
  /** The user may type an address. */
  allowText: boolean;
}

/**
 * A host's lists, such as `urls` or `presets`, are typed as whole arrays even in a
 * `PartialConfiguration`, whereas objects may be given in part.
 */
export interface PropertiesConfiguration extends Panel {
  startingWidth: string;
  /** The host's pane definitions by name. They come before the built-in ones. */
  controlConfigs: Record<string, ControlDefinition>;
  showAsSection: boolean;
  controlProperties: Collapsible;
  fieldProperties: Collapsible;
  link: AddressSettings;
  iframe: AddressSettings & { sandboxOptions: Choice[] };
  fileUpload: { presets: UploadPreset[] };
  /** "start" or "end", by data type. */
  numericInputAlignment: Record<string, string>;
  /** Constraints offer only `supportedExpressionKeys`, unless that is empty. */
  constraints: { enabled: boolean; supportedExpressionKeys: string[] };
}

/**
 * Splits at any run of white space, line breaks included, so the lists below can wrap and be
 * indented freely. An empty text would give one empty word, not an empty list.
 */
const words = (text: string) => text.trim().split(/\s+/);
/**
 * The value doubles as its label: "origin" becomes `{ value: "origin", text: "origin" }`.
 */
const choices = (text: string) => words(text).map((value) => ({ value, text: value }));

/**
 * The types that the palette shows by default. A type that is neither here nor among the two
 * hidden ones has no entry, and `mergeControlConfigurations` then ignores what a host gives for
 * it.
 */
const offeredTypes = words(`accordion action-bar button check-box combo-box control-container datetime h-flex
  iframe image image-button label link multi-select radio-group responsive-form-grid richtext-editor section
  select-box separator simple-list table tabs text-area text-box toggle-switch upload user-control v-flex`);

/** The panes of the numeric text boxes, by data type. */
const numericPanes = () => ({
  integer: { configName: "integer" },
  bigint: { configName: "integer" },
  numeric: { configName: "integer" },
  number: { configName: "number" },
  decimal: { configName: "number" },
  currency: { configName: "currency" },
});

/** Every other pane bears the name of its control's type. */
function getDefaultControls(): Record<string, ControlEntry> {
  // Makes a name and value pair for `Object.fromEntries`. Only text-box gets entries by data type:
  // its "decimal" opens the pane "number", its "bigint" the pane "integer".
  const entry = (type: string, shown: boolean) => [
    type,
    { configName: type, shown, supported: true, ...(type === "text-box" && numericPanes()) },
  ];
  // The canvas and the form container are not shown in the palette, but still need entries:
  // `getConfigName` finds their panes through these, and a host can replace them.
  return Object.fromEntries([
    ...offeredTypes.map((type) => entry(type, true)),
    ...["canvas", "form-container"].map((type) => entry(type, false)),
  ]);
}

/**
 * Builds every object and list anew at each call. `ConfigurationManager` changes its configuration
 * in place, so a shared constant would carry those changes into the next default. For the same
 * reason, imported lists such as `themeNames` are copied.
 */
export function getDefaultConfiguration(): DesignerConfiguration {
  const on = () => ({ enabled: true });
  // The empty `title` makes `getTitleByLocale` return the caller's fallback until a host gives a
  // text for the locale.
  const collapsible = () => ({ collapsible: true, collapsedByDefault: false, shown: true, title: {} });
  // A function, not a constant, so that a new `maxHeight` for one section leaves the other two at
  // 40.
  const section = (): SectionEntry => ({
    ...collapsible(),
    facets: true,
    maxHeight: 40,
    search: false,
    type: "list",
    listItemStyle: "",
    headerStyle: "",
    imageStyle: "",
  });
  // Called once for links and once for iframes, so neither shares its arrays with the other.
  const addresses = () => ({
    urls: [],
    // Without a list to pick from, an address is always typed.
    allowText: false,
    referrerPolicies: choices(`no-referrer no-referrer-when-downgrade origin origin-when-cross-origin
      same-origin strict-origin strict-origin-when-cross-origin unsafe-url`),
  });
  // The top-level `supportedThemes` starts empty, while the lists of the canvas and the preview
  // start with all of `themeNames`. The three are separate, and changing one does not affect the
  // others.
  return {
    designer: {
      supportedThemes: [],
      mainWindow: {
        canvas: {
          leftSplitter: on(),
          rightSplitter: on(),
          leftCollapse: on(),
          rightCollapse: on(),
          supportedThemes: [...themeNames],
        },
        controlPalette: {
          startingWidth: "260px",
          excludeEncryptedFields: false,
          sections: { components: section(), models: section(), templates: section() },
          modelsFacets: {
            isInUse: on(),
            required: on(),
            readonly: on(),
            repeating: on(),
            typeOf: on(),
            controlType: on(),
          },
          controls: getDefaultControls(),
          themes: {},
        },
        properties: {
          startingWidth: "300px",
          controlConfigs: {},
          showAsSection: true,
          controlProperties: collapsible(),
          fieldProperties: collapsible(),
          link: addresses(),
          iframe: {
            ...addresses(),
            sandboxOptions: choices(`allow-downloads allow-forms allow-modals allow-popups
              allow-presentation allow-same-origin allow-scripts`),
          },
          fileUpload: {
            presets: defaultUploadPresets.map(({ name, extensions }) => ({
              name,
              displayName: name.replace(/^./, (letter) => letter.toUpperCase()),
              extensions: [...extensions],
            })),
          },
          numericInputAlignment: {},
          constraints: { enabled: true, supportedExpressionKeys: [] },
          themes: {},
        },
        toolbar: {
          addTemplate: { shown: true },
          preview: { shown: true },
          saveLayoutTemplate: { shown: true },
          saveTemplate: { shown: true },
          cut: { hide: false },
          copy: { hide: false },
          paste: { hide: false },
          delete: { hide: false },
          redo: { hide: false },
          undo: { hide: false },
          themes: {},
        },
      },
      previewWindow: {
        uiPreview: {
          previewToolbar: {
            resolution: ["tablet", "desktop", "laptop", "mobile"],
            visualState: ["editable", "readOnly", "disabled"],
          },
          supportedThemes: [...themeNames],
        },
        schema: { schemaToolbar: ["merged", "model", "form"] },
        formdefinition: { formdefinitionToolbar: ["design", "runtime"] },
      },
    },
  };
}
