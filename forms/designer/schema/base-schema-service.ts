/*
 * Builds the JSON Schemas for a stored design, for the settings of its controls and for their
 * translations. The schemas don't nest each other but point to each other: `part` makes a `$ref`
 * from a name and `define` gives a schema the `$id` for the same name, so the referenced schemas
 * have to be registered together. The small helpers at the end produce the recurring property
 * shapes. The texts of translated choices are read while a getter runs, so a schema that was built
 * earlier keeps its old language.
 */
import { readText } from "#base/json";
import { getNestedProperty, type JsonSchema, type SchemaOption } from "#forms/definition";
import { closedObject, flag, integer, listOf, schemaIdOf, text } from "./schema-builders.ts";

/**
 * Accepts "en", "de-CH" and "zh-Hant-TW", but not "EN" or "en_US". It also serves as the key
 * pattern for the localizations of a design.
 */
const localePattern = "^[a-z]{2,4}(-[A-Za-z]{2,4})?(-[A-Z]{2})?$";
/**
 * An id starts with a small letter, so "text-box_2" fits while "2nd" and "Name" don't.
 * Translations are keyed by the same pattern; a wider one here therefore widens both.
 */
const controlIdPattern = "^[a-z][-a-z0-9_]*$";
/**
 * The last alternative accepts an empty text, so a field that was cleared still passes.
 */
const urlPattern = "(http|https)://[a-zA-Z0-9-.]+\\.[a-zA-Z0-9-/.]{2,}|^$";
const localizationId = schemaIdOf("ui/1.0.0", "localization");
const localizationObjectId = schemaIdOf("ui/1.0.0", "localizationObject");

/**
 * Kept without a unit because they are used in two ways: the font schema turns "14" into "14px",
 * and the dimension schema lists the bare numbers after "1".
 */
const fontSizes = ["8", "10", "12", "14", "16", "20", "24", "32", "48", "64"];
const fontFamilies = [
  "Arial, sans-serif",
  "brush script ms, cursive",
  "Courier New, monospace",
  "Garamond, serif",
  "Georgia, serif",
  "Tahoma, sans-serif",
  "Trebuchet MS, sans-serif",
  "Verdana, sans-serif",
];
/**
 * Each name is both the stored value and the last part of its text key, as in
 * `borderStyles.dotted`. A new style therefore needs a string of the same name, or its bare name
 * is shown.
 */
const borderStyles = "dotted dashed solid double groove ridge inset outset none hidden".split(" ");

/** A group of file types that an upload control can be limited to. */
export interface UploadPreset {
  /**
   * The value that the choice stores, so renaming a preset leaves forms with a value that is no
   * longer offered.
   */
  name: string;
  /**
   * An empty one counts as absent, and the name is shown instead.
   */
  displayName?: string;
  /**
   * Doesn't reach the schema, whose choices have just a value and a text.
   */
  extensions: string[];
}

/** The schemas of a design and of the parts of a control. Each getter builds a new one, which callers may alter. */
export class BaseSchemaService {
  /**
   * A function instead of the strings themselves, so each schema is built with the strings that
   * are current at that moment.
   */
  readonly #getTexts: () => unknown;

  /** `getTexts` gives the section "schemaData" of the current strings. */
  constructor(getTexts: () => unknown) {
    this.#getTexts = getTexts;
  }

  /** What the panes of a control need in the schema cache; the runtime schema comes first. */
  getAllSchemas(presets?: readonly UploadPreset[]): JsonSchema[] {
    // Has a target for each reference that the runtime and designer schemas make. The schemas for
    // the whole design, for a single control and for translations aren't in it; `getControlSchema`
    // brings the latter two along as definitions.
    return [
      this.getRuntimeSchema(),
      this.getDesignerSchema(),
      this.getRuntimeBorderSchema(),
      this.getRuntimeFileUploadSchema(presets),
      this.getRuntimeFlexLayoutSchema(),
      this.getRuntimeGridSchema(),
      this.getRuntimeGridChildSchema(),
      this.getRuntimeDimensionSchema(),
      this.getRuntimeFontSchema(),
      this.getRuntimeLabelSchema(),
      this.getRuntimeSectionSchema(),
      this.getRuntimeUrlControlSchema(),
      this.getRuntimeLinkColorSchema(),
      this.getRuntimeTableSchema(),
      this.getRuntimeTitleSchema(),
      this.getRuntimeUserSchema(),
      this.getRuntimeTableHeaderSchema(),
      this.getDesignerGridSchema(),
      this.getRuntimeTableColumnsSchema(),
      this.getDesignerRTF(),
    ];
  }

  /**
   * Describes a whole stored design. The definitions carry ids of their own, through which the
   * references to a control and to a localization resolve. The control in turn refers to the
   * designer and runtime schemas, which aren't embedded here and have to come from
   * `getAllSchemas`.
   */
  getControlSchema(): JsonSchema {
    // With an empty name, `part` points to the control itself, which `getDesignerControl` defines
    // under the same empty name.
    const model = { type: "object", properties: { id: text(), schemaId: text(), data: part("") } };
    const controls = listOf({ ...model, required: ["id", "schemaId", "data"] });
    // The localizations have no fixed members: their keys are locales that fit the pattern, such
    // as "de".
    return closedObject(
      {
        defaultLocale: text({ pattern: localePattern }),
        design: { type: "object", properties: { controls } },
        designSchemaId: text(),
        localizations: closedObject({}, { patternProperties: { [localePattern]: { $ref: localizationId } } }),
      },
      {
        $schema: "http://json-schema.org/draft-07/schema#",
        $id: schemaIdOf("ui/1.0.0", "Design"),
        title: "Definition",
        required: ["defaultLocale", "design"],
        definitions: {
          localization: this.getLocalizationSchema(),
          localizationObject: this.getLocalizationObjectSchema(),
          designerControls: this.getDesignerControl(),
        },
      },
    );
  }

  getDesignerControl(): JsonSchema {
    const properties = {
      id: text({ pattern: controlIdPattern }),
      designer: part("Designer"),
      runtime: part("Runtime"),
    };
    // All three are required, so a control without designer settings still needs an empty
    // `designer` object.
    return define("", "DesignControl", properties, ["id", "designer", "runtime"]);
  }

  getDesignerSchema(): JsonSchema {
    return define("Designer", "Designer", {
      ...flags("allowHeightToBeResized", "disableTypeAhead", "isContainer"),
      grid: part("DesignerGrid"),
    });
  }

  getDesignerGridSchema(): JsonSchema {
    return define("DesignerGrid", "Designer grid", {
      inheritParentColumnCount: flag(true),
      numberOfColumns: columnCount(),
      numberOfRows: integer({ default: 0, qvMinimum: 0 }),
    });
  }

  /** Open to other keys, since a host's panes may store settings of their own. */
  getRuntimeSchema(): JsonSchema {
    // The `part` entries need a schema of the same name in `getAllSchemas`. When you add one here,
    // add its getter there too, or the reference has no target.
    const properties = {
      type: text({ qvMinLength: 1, ...openChoice() }),
      dataType: text(openChoice()),
      ...texts("displayName", "parentId", "propertyPath", "schemaId", "placeholder", "tooltip", "sort"),
      ...texts("backgroundColor", "autoCompleteToken"),
      ...flags("readOnly", "repeating", "required", "disabled", "isHidden", "useDefaultPlaceholder"),
      ...flags("noBorder", "noMargin", "autoHeight", "allowMultiExpand", "showHorizontal", "scrollToSection"),
      rearrangeControlsForSmallScreens: flag(),
      layoutTextStyle: text({
        qvMinLength: 1,
        qvOptions: this.#options({
          "kzrd-label-h1": "layoutTextStyle.title",
          "kzrd-label-p": "layoutTextStyle.normalText",
        }),
      }),
      maxSnapRows: integer(),
      minValue: { type: "number" },
      maxValue: { type: "number" },
      panelIndex: integer(),
      tabs: integer({ qvMinimum: 1, qvMaximum: 100 }),
      controls: { type: "array" },
      themes: { type: "object" },
      width: size(),
      height: size(),
      label: part("RuntimeLabel"),
      input: part("RuntimeFont"),
      flexLayout: part("RuntimeFlexLayout"),
      urlControl: part("RuntimeURLControl"),
      table: part("RuntimeTable"),
      rtf: part("RuntimeRTF"),
      title: part("RuntimeTitle"),
      border: part("RuntimeBorder"),
      grid: part("RuntimeGrid"),
      gridChild: part("RuntimeGridChild"),
      section: part("RuntimeSection"),
      fileUpload: part("RuntimeFileUpload"),
      user: part("RuntimeUser"),
    };
    // `additionalProperties` has to come after the spread, because it replaces what `closedObject`
    // has set. Of the known keys just `type` is required.
    return { ...define("Runtime", "Runtime", properties, ["type"]), additionalProperties: true };
  }

  getRuntimeFlexLayoutSchema(): JsonSchema {
    // Both axes share these; `justifyContent` also takes the two kinds of spacing, which
    // `alignItems` doesn't.
    const alignments = ["flex-end", "center", "flex-start"];
    return define("RuntimeFlexLayout", "Flex layout", {
      alignItems: choice(alignments, "flex-start"),
      justifyContent: choice([...alignments, "space-between", "space-around"], "flex-start"),
      showSplitters: flag(true),
    });
  }

  getRuntimeDimensionSchema(): JsonSchema {
    return define("RuntimeDimension", "Dimensions", {
      unit: text({ default: "px", qvEnum: ["px", "em", "rem", "%"] }),
      value: text({ default: 0, qvEnum: ["1", ...fontSizes] }),
      width: { type: "number" },
    });
  }

  getRuntimeFontSchema(): JsonSchema {
    // Inputs offer just the two sides, while the labels in `#labelAlignments` can also be
    // centered.
    const qvOptions = this.#options({ start: "inputAlignment.start", end: "inputAlignment.end" });
    const properties = {
      alignment: text({ default: "", qvMinLength: 1, qvOptions }),
      color: text({ default: "" }),
      decoration: choice(["none", "underline"]),
      family: choice(fontFamilies, "Arial, sans-serif"),
      size: choice(
        fontSizes.map((size) => `${size}px`),
        "14px",
      ),
      style: choice(["normal", "italic"]),
      weight: choice(["normal", "bold"]),
    };
    return define("RuntimeFont", "Font", properties, ["alignment"]);
  }

  getRuntimeLabelSchema(): JsonSchema {
    // The left side is the stored value and the right side its text key. They differ for
    // "row-reverse", whose key is written without the hyphen.
    const positions = this.#options({
      column: "labelPosition.column",
      row: "labelPosition.row",
      "row-reverse": "labelPosition.rowreverse",
    });
    const properties = {
      alignment: text({ default: "start", qvMinLength: 1, qvOptions: this.#labelAlignments() }),
      font: part("RuntimeFont"),
      position: text({ default: "column", qvMinLength: 1, qvOptions: positions }),
      show: flag(),
      ...texts("text", "width"),
    };
    return define("RuntimeLabel", "Label", properties, ["alignment", "position"]);
  }

  getRuntimeUrlControlSchema(): JsonSchema {
    // Both URLs may be present at once, and nothing in the schema ties either of them to
    // `useFreeText`.
    return define("RuntimeURLControl", "URL control", {
      freeTextUrl: text({ pattern: urlPattern }),
      pickerUrl: text({ pattern: urlPattern }),
      useFreeText: flag(false),
      referrerPolicy: text(),
      sandboxOptions: listOf(text()),
      link: part("RuntimeLinkColor"),
    });
  }

  getRuntimeLinkColorSchema(): JsonSchema {
    return define("RuntimeLinkColor", "Link colors", texts("unvisited", "visited", "hover", "active"));
  }

  getRuntimeTableSchema(): JsonSchema {
    // The entries of `columns` are checked against their own schema, while `rows` may hold
    // anything.
    return define("RuntimeTable", "table", {
      allowAdd: flag(true),
      allowFacetedFiltering: flag(false),
      allowMultipleSelection: flag(false),
      allowSearch: flag(true),
      allowShowHideColumns: flag(false),
      columns: listOf(part("RuntimeTableColumns")),
      header: part("RuntimeTableHeader"),
      noRecordsFoundMessage: text(),
      rows: { type: "array" },
      showCheckColumn: flag(false),
      showMobile: flag(false),
      showPagination: flag(false),
      variableHeightTable: flag(false),
    });
  }

  getRuntimeTableColumnsSchema(): JsonSchema {
    // A label of its own instead of `RuntimeLabel`, which would demand an alignment and a
    // position. Here the alignment is optional, but `show` and `text` are required.
    const label = { show: flag(), text: text(), alignment: text({ qvOptions: this.#labelAlignments() }) };
    const controlData = closedObject(
      {
        label: closedObject(label, { required: ["show", "text"] }),
        propertyPath: text(),
        ...flags("isInGrid", "show", "required"),
        type: text({ qvMinLength: 1, pattern: "^[a-z]*(-[a-z]*)*$" }),
        dataType: text({ pattern: "^[-a-zA-Z0-9]*$" }),
        id: text({ pattern: controlIdPattern }),
      },
      { required: ["label", "propertyPath", "isInGrid", "type", "show", "required", "id"] },
    );
    const properties = { show: flag(true), controlData, width: integer() };
    // Takes the required names from the object itself, so a member added to `properties` becomes
    // required at once, and columns stored without it no longer fit.
    return define("RuntimeTableColumns", "Table Column", properties, Object.keys(properties));
  }

  getRuntimeTableHeaderSchema(): JsonSchema {
    return define("RuntimeTableHeader", "Table header", { show: flag(false) });
  }

  getRuntimeBorderSchema(): JsonSchema {
    // Gives pairs such as "dotted" and "borderStyles.dotted", the form that `#options` expects.
    const styles = Object.fromEntries(borderStyles.map((style) => [style, `borderStyles.${style}`]));
    return define("RuntimeBorder", "Border", {
      ...texts("borderRadius", "color"),
      ...flags("onBottom", "onLeft", "onRight", "onTop"),
      style: text({ qvOptions: this.#options(styles) }),
      width: size(),
    });
  }

  getRuntimeFileUploadSchema(presets: readonly UploadPreset[] = []): JsonSchema {
    // A size of 0 is refused because the minimum is exclusive, while 0.5 passes; the file count
    // starts at 1. Without presets the list of choices is empty.
    return define("RuntimeFileUpload", "File upload", {
      allowedFileExtensions: listOf(text(), { qvFormat: { repeating: true } }),
      browseButtonBorder: part("RuntimeBorder"),
      button: part("RuntimeLabel"),
      dragAndDropText: part("RuntimeLabel"),
      enableDragAndDrop: flag(true),
      maxFileCount: integer({ default: 1, qvMinimum: 1 }),
      maxFileSize: { type: "number", default: 2, exclusiveMinimum: 0 },
      maxFileSizeUnit: text({ default: "MB", qvMinLength: 1, qvEnum: ["KB", "MB", "GB"] }),
      presets: listOf(text(), {
        qvOptions: presets.map(({ name, displayName }) => ({ value: name, text: displayName || name })),
      }),
    });
  }

  getRuntimeGridSchema(): JsonSchema {
    // Gap and padding may be 0, but there is at least one column.
    return define("RuntimeGrid", "Grid", {
      gap: integer({ default: 16, qvMinimum: 0 }),
      numberOfColumns: columnCount(),
      padding: integer({ default: 16, qvMinimum: 0 }),
    });
  }

  getRuntimeGridChildSchema(): JsonSchema {
    const names = ["gridRowStart", "gridRowEnd", "gridColumnStart", "gridColumnEnd"];
    // `integer` is handed over uncalled and runs without arguments, so the four positions get
    // neither a default nor limits from here.
    return define("RuntimeGridChild", "Grid child", each(names, integer));
  }

  getRuntimeSectionSchema(): JsonSchema {
    return define("RuntimeSection", "Section", {
      isCollapsed: flag(false),
      rowsToDisplay: integer({ default: 4, qvMinimum: 1 }),
    });
  }

  getRuntimeTitleSchema(): JsonSchema {
    return define("RuntimeTitle", "Title", { ...texts("base64Image", "text"), show: flag(true) });
  }

  getRuntimeUserSchema(): JsonSchema {
    return define("RuntimeUser", "User", flags("showGroups", "showUsers"));
  }

  /**
   * Its id is "RuntimeRTF", the name that `rtf` in the runtime schema refers to.
   */
  getDesignerRTF(): JsonSchema {
    const plugins = ["alignment", "font", "color", "typography", "lists", "link"];
    // The text key is the plugin's name with a suffix, so "font" looks up `fontPlugin` at the top
    // level of the strings.
    const qvOptions = this.#options(Object.fromEntries(plugins.map((name) => [name, `${name}Plugin`])));
    return define("RuntimeRTF", "RTF", { enabledPlugins: listOf(text(), { qvOptions }) }, ["enabledPlugins"]);
  }

  /**
   * Repeats the nesting of the runtime settings, but just for texts that can be translated: a
   * label's text is at `label.text` in both.
   */
  getLocalizationObjectSchema(): JsonSchema {
    // A function, so that its four uses get separate objects and altering one leaves the others as
    // they are.
    const withText = () => closedObject(texts("text"));
    const properties = {
      ...texts("displayName", "placeholder", "tooltip"),
      label: withText(),
      title: withText(),
      table: closedObject(texts("noRecordsFoundMessage")),
      fileUpload: closedObject({ button: withText(), dragAndDropText: withText() }),
    };
    return closedObject(properties, { $id: localizationObjectId, title: "localizationObject" });
  }

  getLocalizationSchema(): JsonSchema {
    // Together with the design schema this gives the path locale, control id, texts: "de", then
    // "claimant", then `label.text`.
    const patternProperties = { [controlIdPattern]: { $ref: localizationObjectId } };
    return closedObject({}, { $id: localizationId, title: "localization", patternProperties });
  }

  /**
   * Shared by the labels of controls and of table columns, so both offer the same three values.
   */
  #labelAlignments(): SchemaOption[] {
    return this.#options({
      start: "labelAlignment.start",
      center: "labelAlignment.center",
      end: "labelAlignment.end",
    });
  }

  /** `keys` has the dotted key of each value's text. */
  #options(keys: Record<string, string>): SchemaOption[] {
    // Read once per call, so that the choices of one list come from the same strings. A choice
    // whose text is missing or empty shows its value.
    const strings = this.#getTexts();
    return Object.entries(keys).map(([value, key]) => ({
      value,
      text: readText(getNestedProperty(strings, key)) || value,
    }));
  }
}

/** The id of the schema "DesignControl" or of one of its parts, such as "RuntimeLabel". */
const designControlSchemaId = (name: string): string => schemaIdOf("ui/2.0.0", `DesignControl${name}`);

const part = (name: string): JsonSchema => ({ $ref: designControlSchemaId(name) });

/**
 * Without `required` the key is left out altogether instead of being set to undefined. An empty
 * array would be kept, since it is truthy.
 */
const define = (name: string, title: string, properties: Record<string, JsonSchema>, required?: string[]) =>
  closedObject(properties, { $id: designControlSchemaId(name), title, ...(required && { required }) });

/**
 * Calls `build` anew for each name, so no two properties share a schema object that a caller may
 * alter.
 */
const each = (names: string[], build: () => JsonSchema) =>
  Object.fromEntries(names.map((name) => [name, build()]));
/**
 * `flag` gets no argument here, so a property that needs a default has to be written out, as
 * `showSplitters` is.
 */
const flags = (...names: string[]) => each(names, flag);
const texts = (...names: string[]) => each(names, text);

/** One of `values`, or none. */
const choice = (values: string[], initial?: string) =>
  text({ qvEnum: [...values, ""], ...(initial && { default: initial }) });

/** The properties window fills in the choices for one control; they don't limit the others. */
const openChoice = () => ({ qvOptions: [], qvFormat: { presentationType: "combobox" } });

/**
 * Value and unit are free texts, not limited to the units that the dimension schema lists.
 */
const size = () => closedObject(texts("value", "unit"));

/**
 * Used by the designer grid and the runtime grid, which keeps their default and their range of 1
 * to 12 the same.
 */
const columnCount = () => integer({ default: 4, qvMinimum: 1, qvMaximum: 12 });
