/** Writes the schema and design of a sample form from a list of its fields. */
import type { FormVersion } from "#sandbox/services/forms";

export interface Field {
  /**
   * Serves as the property's name in the schema, as the control's propertyPath and, in lower case,
   * as the end of the control's id. It must be unique within a form: a second field of the same
   * name would replace the first in the schema but still get a control.
   */
  name: string;
  /** In English and German. */
  titles: [en: string, de: string];
  /**
   * Picks a pair from `kinds`: its first element goes into the schema, its second into the
   * control.
   */
  kind: keyof typeof kinds;
  required?: boolean;
  /** Further keywords of its schema. */
  keywords?: Record<string, unknown>;
  /** The source of its options: a `dictionaryId` or a `dataSource`. */
  target?: Record<string, string>;
}

export interface SampleForm {
  id: string;
  name: string;
  titles: [en: string, de: string];
  description: string;
  aclId?: string;
  /** The rows of its grid; the fields of a row share its width. */
  rows: Field[][];
}

export const namespace = "claims";

const schemaIds = "https://schemas.lumetry.example/kzr/mirn/ui";
/**
 * A row divides these columns evenly among its fields, so one, two or four fields give whole
 * widths, while three would give 1.33.
 */
const columnCount = 4;

const format = (qvFormat: object) => ({ type: "string", qvFormat });
const font = { alignment: "", color: "", decoration: "", family: "", size: "", style: "", weight: "" };

/** The schema of each kind of field, and the settings of its control. */
const kinds = {
  text: [{ type: "string" }, { type: "text-box", dataType: "string" }],
  notes: [format({ presentationType: "textarea" }), { type: "text-area" }],
  number: [
    { type: "number" },
    { type: "text-box", dataType: "number", input: { ...font, alignment: "end" } },
  ],
  date: [format({ dataType: "date" }), { type: "datetime", dataType: "date", useDefaultPlaceholder: true }],
  choice: [{ type: "string" }, { type: "select-box" }],
  flag: [{ type: "boolean" }, { type: "check-box" }],
  user: [
    format({ dataType: "user", presentationType: "user" }),
    { type: "user-control", dataType: "user", user: { showGroups: false, showUsers: true } },
  ],
} as const;

/**
 * Gives "claim-notice-v2" for version 2. Process models build their references with it too, so
 * stored versions and references agree.
 */
export const versionIdOf = ({ id }: SampleForm, number: number): string => `${id}-v${number}`;

/**
 * Flattens the rows for the schema, where the layout doesn't matter, and leaves the rows
 * themselves to controlsOf for the design. The parts are returned as JSON text.
 */
export function writeContent(form: SampleForm): FormVersion["content"] {
  const fields = form.rows.flat();
  // Used for both languages, which gives the German texts exactly the property names of the
  // schema.
  const propertiesOf = (describe: (field: Field) => object) =>
    Object.fromEntries(fields.map((field) => [field.name, describe(field)]));
  // Fields without a target yield an empty list and vanish. If none has one, the spread below adds
  // no qvExternalReferences key at all.
  const references = fields.flatMap(({ name, target }) => (target ? [{ propertyPath: name, target }] : []));
  const schema = {
    $id: `https://nw.example/forms/${form.name}`,
    type: "object",
    properties: propertiesOf(({ kind, titles, keywords }) => ({
      ...kinds[kind][0],
      title: titles[0],
      ...keywords,
    })),
    required: fields.filter(({ required }) => required).map(({ name }) => name),
    ...(references.length > 0 && { qvExternalReferences: references }),
  };
  const german = { properties: propertiesOf(({ titles }) => ({ title: titles[1] })) };
  return {
    schema: JSON.stringify({ defaultLocale: "en", schema, localizations: {} }),
    design: JSON.stringify({ controls: controlsOf(form, schema.$id) }),
    designSchemaId: `${schemaIds}/2.0.0/Design`,
    localizations: [{ locale: "de", schema: JSON.stringify(german), design: "{}" }],
  };
}

/**
 * Returns a flat list in which parentId forms the tree: the canvas holds the form, the form holds
 * the grid, and the grid holds the fields. Every field's control also carries the schema's $id,
 * which ties the design to its schema.
 */
function controlsOf({ id, rows }: SampleForm, schemaId: string): object[] {
  const [canvas, form, grid] = [`${id}-canvas`, `${id}-form`, `${id}-grid`];
  const frame = {
    isContainer: true,
    grid: { inheritParentColumnCount: true, numberOfColumns: columnCount, numberOfRows: 0 },
  };
  const rearranged = { rearrangeControlsForSmallScreens: true };
  const controls = [
    control(canvas, frame, { type: "canvas", displayName: "Canvas", ...rearranged }),
    control(form, frame, {
      type: "form-container",
      displayName: "Form control",
      parentId: canvas,
      ...rearranged,
    }),
    control(
      grid,
      { isContainer: true },
      {
        type: "responsive-form-grid",
        displayName: "Grid container",
        parentId: form,
        grid: { gap: 16, numberOfColumns: columnCount, padding: 16 },
      },
    ),
  ];
  let gridRowStart = 1;
  for (const fields of rows) {
    // One notes field is enough to make the row tall, and its neighbours then lose their limit of
    // one snap row as well.
    const isTall = fields.some(({ kind }) => kind === "notes");
    // Despite their names, both values are spans, not end lines. Two fields in a row span 2
    // columns each and start at columns 1 and 3; a tall row that starts at 4 moves the next one to
    // 6.
    const [gridRowEnd, gridColumnEnd] = [isTall ? 2 : 1, columnCount / fields.length];
    for (const [
      index,
      {
        name,
        kind,
        titles: [text],
        required = false,
        keywords,
        target,
      },
    ] of fields.entries()) {
      const designer = {
        allowHeightToBeResized: isTall,
        ...(kind === "choice" && { disableTypeAhead: !target }),
      };
      const position = kind === "flag" ? "row-reverse" : "column";
      // The plain font comes before the settings of the kind, so that a number field can replace
      // it with one aligned to the end.
      controls.push(
        control(`${id}-${name.toLowerCase()}`, designer, {
          input: font,
          ...kinds[kind][1],
          ...(!isTall && { maxSnapRows: 1 }),
          displayName: text,
          label: { alignment: "start", font, position, show: true, text, width: "" },
          parentId: grid,
          propertyPath: name,
          schemaId,
          required,
          readOnly: keywords?.readOnly === true,
          gridChild: { gridRowStart, gridRowEnd, gridColumnStart: 1 + index * gridColumnEnd, gridColumnEnd },
        }),
      );
    }
    gridRowStart += gridRowEnd;
  }
  return controls;
}

/**
 * Merges one level deep, with the caller's values last. A nested object such as `user` replaces
 * its default whole, so it has to name all its settings.
 */
function control(id: string, designer: object, runtime: object) {
  const texts = ["backgroundColor", "parentId", "placeholder", "propertyPath", "schemaId", "sort", "tooltip"];
  const flags = ["readOnly", "repeating", "required", "scrollToSection"];
  const defaults = {
    ...Object.fromEntries([...texts.map((name) => [name, ""]), ...flags.map((name) => [name, false])]),
    controls: [],
    themes: {},
    user: { showGroups: false, showUsers: false },
    width: { unit: "%", value: "100" },
    height: { unit: "px", value: "52" },
  };
  return {
    id,
    schemaId: `${schemaIds}/1.0.0/designerControls`,
    data: {
      id,
      designer: { allowHeightToBeResized: true, isContainer: false, ...designer },
      runtime: { ...defaults, ...runtime },
    },
  };
}
