export interface Embeddable {
  /** Built as `build/elements/<name>.js`, with the sample page `<name>.html`. */
  name: string;
  /** Holds the entry `define.ts` and the sample page `sample/index.html`. */
  folder: string;
  /** One of the tags that the entry registers. An entry that only exports classes has none. */
  tag?: string;
  /** Finds the embeddable on its sample page, where the tag doesn't. */
  selector?: string;
  /** The entry loads and registers the tag only when it first shows the element. */
  isLazy?: boolean;
  /** The type that gives each event of the element, or its detail. React takes the names as they are. */
  events?: string;
  /** Attributes that React can't know: they have neither a property nor a hyphen. */
  attributes?: string[];
  /** Limit for the script that importing the entry loads, in compressed kilobytes. */
  maxSize: number;
  /** A stylesheet in the folder for the page that hosts the element. The build keeps its name. */
  pageStyles?: string;
  /** A script in the folder that adds the element to the page, built as `<name>-page.js`. */
  pageScript?: string;
}

/** The elements and libraries that a foreign page can import. A row is all that the build and `journeys/elements.test.ts` need. */
export const embeddables: Embeddable[] = [
  {
    name: "workflow-modeler",
    folder: "modelers/workflow",
    tag: "workflow-modeler",
    events: 'import("./workflow-modeler.js").ModelerEvents',
    attributes: ["vscode"],
    maxSize: 400,
  },
  {
    name: "case-modeler",
    folder: "modelers/case",
    tag: "case-modeler",
    events: 'import("./case-modeler.js").ModelerEvents',
    attributes: ["vscode"],
    maxSize: 400,
  },
  {
    name: "decision-modeler",
    folder: "modelers/decision",
    tag: "decision-modeler",
    events: '{ change: import("./decision-modeler.js").DecisionChange }',
    maxSize: 200,
    pageStyles: "decision-modeler.css",
  },
  {
    name: "drd-modeler",
    folder: "modelers/drd",
    tag: "drd-modeler",
    events: '{ change: import("./drd-modeler.js").DrdChange }',
    maxSize: 200,
    pageScript: "page.ts",
  },
  { name: "diagram-editor", folder: "diagram", selector: ".DIAGRAM_Editor svg", maxSize: 110 },
  { name: "form-controls", folder: "forms/controls", tag: "qz5mc-form-control", maxSize: 200 },
  { name: "forms-library", folder: "forms/items", selector: "input", maxSize: 165 },
  {
    name: "forms-designer",
    folder: "forms/designer",
    tag: "kzrd-designer",
    selector: "kzrd-designer-canvas",
    events: 'import("./forms-designer.js").DesignerEvents',
    maxSize: 400,
  },
  { name: "forms-client", folder: "forms/client", tag: "qz5mc-form-control", isLazy: true, maxSize: 200 },
  {
    name: "image-widget",
    folder: "capture/widget",
    tag: "pxw-image-widget",
    events: 'import("./image-widget.js").WidgetEvents',
    maxSize: 250,
  },
  { name: "capture-library", folder: "capture/library", selector: "input", maxSize: 200 },
  { name: "richtext-editor", folder: "richtext", selector: ".editor-toolbar ~ .html-editor", maxSize: 54.5 },
  { name: "viewer", folder: "viewer", selector: ".qv-SvgPage", maxSize: 200 },
];
