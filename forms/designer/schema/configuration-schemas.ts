/** The JSON Schemas of the designer's configuration. They refer to each other by `$id`. */
import type { JsonSchema } from "#forms/definition";
import { closedObject, flag, listOf, schemaIdOf, text } from "./schema-builders.ts";

type Members = Record<string, JsonSchema>;

/**
 * `define` and `part` both go through this, so a reference finds its schema when the two names are
 * spelt alike, including the case of the letters.
 */
const idOf = (name: string) => schemaIdOf("ui/1.0.0", name);
const part = (name: string): JsonSchema => ({ $ref: idOf(name) });
/**
 * The names are separated by single spaces: "cut copy" gives the members `cut` and `copy`, and a
 * doubled space would add one with an empty name. The members share one schema object, so altering
 * it through one of them alters the others.
 */
const each = (names: string, schema: JsonSchema): Members =>
  Object.fromEntries(names.split(" ").map((name) => [name, schema]));
/**
 * Names no members, so the content of such an object isn't described any further.
 */
const record = (): JsonSchema => ({ type: "object" });
const names = () => listOf(text());

function define(name: string, title: string, members: Members, keywords?: JsonSchema): JsonSchema {
  // `keywords` is spread last and can therefore replace the defaults before it. No member is
  // required unless it says so, which lets a host give just the settings that it wants to change.
  return closedObject(members, { $id: idOf(name), title, required: [], ...keywords });
}

/** The first describes the whole configuration. */
export function getConfigurationSchemas(): JsonSchema[] {
  // After the first, the order is free, since the others are found by `$id`. The toolbar mixes two
  // kinds of switch: `preview` and the template buttons take `shown`, while `cut`, `undo` and
  // their like take `hide`, so the same boolean has opposite meanings.
  return [
    define(
      "Configuration",
      "Designer config",
      { designer: part("designerConfiguration") },
      { $schema: "http://json-schema.org/draft-07/schema#" },
    ),
    define("designerConfiguration", "designer", {
      mainWindow: part("mainWindowConfiguration"),
      supportedThemes: names(),
      previewWindow: part("previewWindowConfiguration"),
    }),
    define("mainWindowConfiguration", "design", {
      canvas: part("canvasConfiguration"),
      controlPalette: part("controlPaletteConfiguration"),
      properties: part("propertiesConfiguration"),
      toolbar: part("toolbarConfiguration"),
    }),
    define("canvasConfiguration", "Canvas", {
      ...each("leftSplitter rightSplitter leftCollapse rightCollapse", part("enabledConfiguration")),
      supportedThemes: names(),
    }),
    define("toolbarConfiguration", "Toolbar", {
      ...each("addTemplate preview saveLayoutTemplate saveTemplate", part("shownConfiguration")),
      ...each("cut copy paste delete redo undo", part("hideConfiguration")),
      themes: record(),
    }),
    define("propertiesConfiguration", "Properties", {
      startingWidth: text(),
      showAsSection: flag(true),
      ...each("controlProperties fieldProperties", part("sectionConfiguration")),
      ...each("controlConfigs link iframe fileUpload numericInputAlignment constraints themes", record()),
    }),
    ...getPaletteSchemas(),
    ...getPreviewSchemas(),
    define("enabledConfiguration", "Enabled", { enabled: flag() }),
    define("shownConfiguration", "Shown", { shown: flag() }),
    define("hideConfiguration", "Hide", { hide: flag() }),
  ];
}

/**
 * Control settings are keyed by a name such as "text-box", and each entry may hold further entries
 * of the same shape: { "text-box": { shown: true, date: { shown: false } } } fits. The section
 * schema is also used by the properties pane, so a change to it affects both.
 */
function getPaletteSchemas(): JsonSchema[] {
  // Has to be a reference, because the control schema uses it for its own further members; an
  // object nested in itself would have no end.
  const control = part("controlConfiguration");
  return [
    define("controlPaletteConfiguration", "Control palette configuration", {
      startingWidth: text({ default: "260px" }),
      excludeEncryptedFields: flag(false),
      sections: closedObject(each("components models templates", part("sectionConfiguration"))),
      modelsFacets: closedObject(
        each("isInUse required readonly repeating typeOf controlType", part("enabledConfiguration")),
      ),
      controls: part("controlPatternConfiguration"),
      themes: record(),
    }),
    define(
      "controlPatternConfiguration",
      "Control configuration",
      {},
      { patternProperties: { "^[a-z][-a-z0-9_]*$": control } },
    ),
    // The further members are the entries for single data types.
    define(
      "controlConfiguration",
      "Control configuration",
      { configName: text({ default: "" }), shown: flag(true), supported: flag(true) },
      { additionalProperties: control },
    ),
    define("sectionConfiguration", "Section configuration", {
      collapsible: flag(true),
      collapsedByDefault: flag(false),
      facets: flag(true),
      maxHeight: { type: "number", default: 40 },
      search: flag(false),
      shown: flag(true),
      type: text({ default: "list" }),
      title: part("titlePatternConfiguration"),
      ...each("listItemStyle headerStyle imageStyle", text()),
    }),
    define("titlePatternConfiguration", "Titles", {}, { additionalProperties: part("titleConfiguration") }),
    text({ $id: idOf("titleConfiguration"), title: "Title" }),
  ];
}

function getPreviewSchemas(): JsonSchema[] {
  // Limits the entries, not the list: for `resolution`, ["desktop", "mobile"] fits and ["watch"]
  // doesn't.
  const actions = (...allowed: string[]) => listOf(text({ enum: allowed }));
  return [
    define("previewWindowConfiguration", "Preview window", {
      uiPreview: part("previewToolbarDefinition"),
      schema: part("schemaToolbarDefinition"),
      formdefinition: part("previewFormDefinition"),
    }),
    define("previewToolbarDefinition", "Preview toolbar", {
      previewToolbar: part("previewOptionsDefinition"),
      supportedThemes: names(),
    }),
    define("previewOptionsDefinition", "Preview options", {
      resolution: actions("desktop", "laptop", "tablet", "mobile"),
      visualState: actions("editable", "readOnly", "disabled"),
    }),
    define("schemaToolbarDefinition", "Schema toolbar", {
      schemaToolbar: actions("model", "form", "merged"),
    }),
    define("previewFormDefinition", "Form definition toolbar", {
      formdefinitionToolbar: actions("design", "runtime"),
    }),
  ];
}
